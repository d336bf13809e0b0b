/** Short-lived tokens by which other services, such as the one for notifications, recognise the signed-in user. */
import { InvalidParameterError } from '../../core/errors';
import { keyStringForUserID } from '../../core/ids';
import { createLogger } from '../../core/logger';
import { MILLIS_IN_ONE_DAY } from '../../core/time';
import type { Trace } from '../../core/trace';
import { TKsvcTokenType } from '../../protocol/service';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import { retrieveAuthorizedToken, validateDB } from '../engine/surface/requestContext';
import { operation, schemaToGraphQLType } from '../engine/surface/types';
import { decodeAuthData } from '../service/auth/authData';

/**
 * Hands out tokens by type and reuses each one until it expires. The query settles the type and
 * the current user, turns away users of disallowed domains, then looks in the plugin's
 * TokenStorage and calls getToken only if nothing usable is there. The storage lives in memory, is
 * shared by all queries of one plugin instance and is emptied when storage access is defined anew.
 */
const logger = createLogger('vellora:ksvc');

interface KsvcToken {
  token: string | null;
  /** In milliseconds since the epoch. */
  expiresAt: number | null;
}
export class TokenStorage {
  private readonly tokens = new Map<string, KsvcToken>();
  /**
   * An unknown key gives a token made of nulls, which valid() refuses, so callers need no check of
   * their own. An expired token is returned as it is; pass the result to valid() before using it.
   */
  load(key: string): KsvcToken {
    if (!key) logger.error(`TokenStorage: invalid token type ${key}`);
    return this.tokens.get(key) ?? { token: null, expiresAt: null };
  }
  /**
   * A token without an expiry time counts as invalid, so it is fetched anew on each query. One
   * that expires at this very millisecond is refused as well.
   */
  valid({ expiresAt }: KsvcToken): boolean {
    return expiresAt !== null && expiresAt > Date.now();
  }
  save(token: KsvcToken, key: string): void {
    this.tokens.set(key, token);
  }
  clear(): void {
    this.tokens.clear();
  }
}

type TokenTypeName = keyof typeof TKsvcTokenType;
/**
 * A missing or null type means NOTIFICATIONS. Names are case-sensitive, and inherited ones such as
 * "toString" are refused.
 */
function validateTokenTypeArg({ tokenType }: { tokenType?: string | null }): TokenTypeName {
  const name = tokenType ?? 'NOTIFICATIONS';
  if (!Object.hasOwn(TKsvcTokenType, name)) throw new InvalidParameterError(`Unknown token type ${name}`);
  return name as TokenTypeName;
}

/**
 * Always asks the service and stores nothing; saving is up to the caller. The auth string carries
 * both the token to send and the address of the utility store.
 */
export async function getToken(
  trc: Trace,
  thriftComm: ThriftComm,
  authString: string,
  tokenType: TokenTypeName,
): Promise<KsvcToken> {
  const { token, urls } = decodeAuthData(authString);
  const made = await thriftComm
    .getUtilityStore(urls.utilityUrl)
    .getKsvcThirdPartyAuthorizationTokenByType(trc, token, TKsvcTokenType[tokenType]);
  return { token: made.token ?? null, expiresAt: made.expiresAt ?? null };
}

/** Users whose email address is in one of these domains get no token. */
export function getQDKsvcAuthzToken(disallowedDomains: readonly string[] = []): Plugin {
  const storage = new TokenStorage();
  const disallowedEmailDomain = (email: string) =>
    disallowedDomains.includes(email.slice(email.lastIndexOf('@') + 1).toLowerCase());
  const KsvcAuthzToken: ResolverEntry = operation(
    schemaToGraphQLType({ token: 'string?', expiresAt: 'number?' }, 'KsvcAuthzToken'),
    { tokenType: 'string?' },
    async (args, context) => {
      const tokenType = validateTokenTypeArg(args);
      const db = validateDB(context);
      const auth = await retrieveAuthorizedToken(context);
      if (!auth) return null;
      const user = await db.getUserNode(context);
      if (!user) throw new Error('No current user');
      const { email, internal_userID: userID } = user.NodeFields;
      // This comes before the storage is read, so such users cause no token request. The answer is
      // built anew for each query and isn't saved.
      if (disallowedEmailDomain(email ?? '')) return { token: '', expiresAt: Date.now() + MILLIS_IN_ONE_DAY };
      // The key holds both user and type. Tokens of different types don't replace each other, and
      // an answer that arrives after an account change is stored under the user who asked for it.
      const key = `${keyStringForUserID(userID)}:${tokenType}`;
      const known = storage.load(key);
      if (storage.valid(known)) return known;
      const made = await getToken(context.trc, context.thriftComm, auth, tokenType);
      storage.save(made, key);
      return made;
    },
  );
  return {
    name: 'QDKvscAuthzToken',
    defineQueries: () => ({ KsvcAuthzToken }),
    // Tokens are dropped when the current account changes.
    defineStorageAccess: async () => storage.clear(),
  };
}
