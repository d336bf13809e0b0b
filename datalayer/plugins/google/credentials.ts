/** Gets access to a connected Google account. The service keeps the grant, and issues short-lived tokens. */
import { GraphQLList, GraphQLNonNull, GraphQLObjectType } from 'graphql';
import { InternalError, InvalidParameterError, MissingParameterError } from '../../../core/errors';
import { deployment } from '../../../protocol/deployment';
import type { HttpClient } from '../../../protocol/zir';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { retrieveAuthorizedToken, validateDB } from '../../engine/surface/requestContext';
import { enumType, operation, schemaToGraphQLType } from '../../engine/surface/types';
import {
  getScopedGoogleOAuthCredential,
  type OAuthCredential,
  setOAuthCredential,
} from '../../service/auth/googleCredential';

/**
 * Turns the signed-in user's authorization into a Google credential for one service at a time. The
 * query checks its input, then fetchGoogleCredential sends the scope text of that service, and
 * transformOAuthToServiceCredential reshapes the answer into the flat form that the GraphQL type
 * exposes. Revoking takes the same route with the same scope text, but writes instead of reading.
 * Nothing is cached here, so each call goes to the credential functions again.
 */
export const GoogleServicesEnum = { DRIVE: 'DRIVE', CALENDAR: 'CALENDAR', CONTACTS: 'CONTACTS' } as const;
type GoogleService = keyof typeof GoogleServicesEnum;

const { apiUrl, webUrl } = deployment.google;
/** `scope` is what the service is asked for, `scopeUri` what a credential lists. */
export const GoogleScopes = {
  drive: { enum: 'DRIVE', scope: '/auth/drive', scopeUri: `${apiUrl}/auth/drive` },
  calendar: { enum: 'CALENDAR', scope: '/auth/calendar', scopeUri: `${webUrl}/calendar/feeds` },
  contacts: { enum: 'CONTACTS', scope: '/m8/feeds', scopeUri: `${webUrl}/m8/feeds` },
} as const satisfies Record<string, { enum: GoogleService; scope: string; scopeUri: string }>;

/**
 * A credential in which missing values are already replaced: an empty string for the token, 0 for
 * the numbers. `services` and `scopeUris` run in parallel, so the entries at one index belong to
 * the same scope.
 */
export interface GoogleCredential {
  accessToken: string;
  oAuthVersion: number;
  services: GoogleService[];
  scopeUris: string[];
  /** Times in milliseconds since the epoch, or 0 if the service doesn't tell them. */
  refreshAfter: number;
  /**
   * Taken from the field that the service's credential calls `expires`.
   */
  expiresAfter: number;
}
/**
 * Splits the scope string at spaces and keeps the known scopes that occur in each piece. For
 * example, "x/auth/drive y/m8/feeds" gives the services DRIVE and CONTACTS, in that order, with
 * their two scopeUris.
 */
export function transformOAuthToServiceCredential(credential: OAuthCredential): GoogleCredential {
  // A credential without a scope gives empty lists, and a piece that matches no known scope adds
  // nothing.
  const scopes = (credential.scope?.split(' ') ?? []).flatMap((text) =>
    Object.values(GoogleScopes).filter(({ scope }) => text.includes(scope)),
  );
  return {
    accessToken: credential.accessToken ?? '',
    oAuthVersion: credential.oAuthVersion ?? 0,
    services: scopes.map((scope) => scope.enum),
    scopeUris: scopes.map(({ scopeUri }) => scopeUri),
    refreshAfter: credential.refreshAfter ?? 0,
    expiresAfter: credential.expires ?? 0,
  };
}

/**
 * Expects a key of GoogleScopes in lower case, not the upper-case name that the enum shows. Errors
 * of the credential call reach the caller, and drive.ts relies on this function for its access
 * token.
 */
export async function fetchGoogleCredential(
  context: ResolverContext,
  service: keyof typeof GoogleScopes,
): Promise<GoogleCredential> {
  const auth = (await retrieveAuthorizedToken(context)) ?? '';
  const { scope } = GoogleScopes[service];
  return transformOAuthToServiceCredential(
    await getScopedGoogleOAuthCredential(context.trc, context.thriftComm, auth, scope),
  );
}
/** The service forgets a grant when it is given a credential without a token. */
export async function revokeGoogleAccess(
  context: ResolverContext,
  service: keyof typeof GoogleScopes,
): Promise<void> {
  const auth = (await retrieveAuthorizedToken(context)) ?? '';
  const { scope } = GoogleScopes[service];
  await setOAuthCredential(context.trc, context.thriftComm, auth, { scope });
}

const text = schemaToGraphQLType('string');
const number = schemaToGraphQLType('number');
/**
 * The defaults set in transformOAuthToServiceCredential keep the non-null promises of this type.
 * If one of those fields came back null, GraphQL would reject the whole credential and not just
 * the field.
 */
const GoogleAuthCredential = new GraphQLObjectType({
  name: 'GoogleAuthCredential',
  fields: {
    accessToken: { type: new GraphQLNonNull(text) },
    oAuthVersion: { type: new GraphQLNonNull(number) },
    services: { type: new GraphQLList(enumType('GoogleScopesEnum', Object.keys(GoogleServicesEnum))) },
    scopeUris: { type: new GraphQLList(text) },
    refreshAfter: { type: number },
    expiresAfter: { type: new GraphQLNonNull(number) },
  },
});
export const getGoogleAuthCredential = (http: HttpClient | null): ResolverEntry =>
  operation(GoogleAuthCredential, { service: 'string' }, async ({ service }, context) => {
    validateDB(context, 'Must be authenticated to retrieve Google API credentials.');
    if (!http) throw new InternalError('Unable to retrieve credentials without an HttpTransport instance.');
    if (!service) throw new MissingParameterError('Missing argument for getGoogleAuthCredential query');
    // Callers may write the name in either case: "DRIVE" becomes "drive", which is the key in
    // GoogleScopes.
    const name = service.toLowerCase();
    // Looks at own keys only. A plain lookup or `in` would also accept inherited names such as
    // "constructor", which have no scope.
    if (!Object.hasOwn(GoogleScopes, name))
      throw new InvalidParameterError(`Unknown Google service ${service}`);
    // The cast holds only because the check above has refused names that aren't keys of
    // GoogleScopes.
    return fetchGoogleCredential(context, name as keyof typeof GoogleScopes);
  });
