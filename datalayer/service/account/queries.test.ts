/*
 * Runs the four account resolvers against a hand-built context in which the database, the remote
 * stores and the table of sync contexts are stubs. setUp makes a new context and new mail mocks on
 * every call, so a test can tell which setup sent a mail. The ask function it returns calls
 * resolve directly, with no GraphQL engine between, so a lazily computed field comes back as a
 * function. The tests then check which token, shard and user id each resolver picks out of the
 * encoded records.
 */
import { expect, test, vi } from 'vitest';
import { createTraceContext } from '../../../core/trace';
import type { NewAuthData } from '../../contracts/auth';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { encodeAuthData } from '../auth/authData';
import {
  ceDataForTemplatesPlugin,
  dashboardsDataPlugin,
  sendMarketingEmailPlugin,
  sendVerificationEmailPlugin,
} from './queries';

const host = 'https://a.example';
const personal: NewAuthData = {
  token: 'long-lived',
  userID: 7,
  businessID: null,
  userSlot: null,
  serviceLevel: 1,
  thriftHost: host,
  urlHost: host,
  shard: 's1',
  urls: {},
};
/**
 * Differs from the personal record in user id and shard, so an answer of s2 proves that the
 * vault's record was read.
 */
const vault = { ...personal, userID: 8, shard: 's2' };

/**
 * The auth given here is what both the personal context and getAuthTokenAndState return in encoded
 * form; the vault context keeps the fixed vault record.
 */
function setUp({ confirmed = null as number | null, auth = personal } = {}) {
  const sendMarketingEmail = vi.fn();
  const sendVerificationEmail = vi.fn();
  const contexts: Record<string, object> = {
    [PERSONAL_USER_CONTEXT]: { userID: 7, authToken: encodeAuthData(auth) },
    [VAULT_USER_CONTEXT]: { userID: 8, authToken: encodeAuthData(vault) },
  };
  const context = {
    trc: createTraceContext('test'),
    watcher: null,
    thriftComm: {
      getUtilityStore: () => ({ sendMarketingEmail, sendVerificationEmail }),
      getUserStore: () => ({ createSessionAuthenticationToken: async () => 'short' }),
    },
    db: {
      getUserNode: async () => ({
        id: 'me',
        NodeFields: { Attributes: { emailAddressLastConfirmed: confirmed } },
      }),
      getAuthTokenAndState: async () => ({ token: encodeAuthData(auth), state: 'Authorized', userID: 7 }),
      // The one note that exists sits in the vault context, so its shard has to differ from the
      // account's own.
      getNodeWithContext: async (_context: unknown, { id }: { id: string }) =>
        id === 'known' ? { node: {}, syncContext: VAULT_USER_CONTEXT } : { node: null, syncContext: null },
      getSyncContextMetadata: async (_context: unknown, name: string) => contexts[name],
      getSyncContextMetadataWithoutGraphQLContext: async (_trc: unknown, name: string) => contexts[name],
    },
  } as unknown as ResolverContext;
  const ask = async (entry: ResolverEntry, args = {}) => entry.resolve(null as never, args as never, context);
  return { ask, sendMarketingEmail, sendVerificationEmail };
}

test('mails go out at the service, a confirmation only once', async () => {
  const { ask, sendMarketingEmail, sendVerificationEmail } = setUp();
  await ask(sendMarketingEmailPlugin, { marketingEmailType: 'CLIPPER_UPSELL' });
  // The name CLIPPER_UPSELL has to arrive as its enum number 2, along with the stored token rather
  // than a session token.
  expect(sendMarketingEmail).toHaveBeenCalledWith(expect.anything(), 'long-lived', { marketingEmailType: 2 });
  await expect(ask(sendVerificationEmailPlugin)).resolves.toEqual({ success: true });
  const confirmed = setUp({ confirmed: 1 });
  await expect(confirmed.ask(sendVerificationEmailPlugin)).rejects.toThrow('User email already confirmed');
  // One call from the unconfirmed account, and none from the confirmed one, whose resolver has to
  // stop before it reaches the store.
  expect(sendVerificationEmail).toHaveBeenCalledTimes(1);
  expect(confirmed.sendVerificationEmail).not.toHaveBeenCalled();
});

test('pages learn where a note lives, and get a token that soon ends', async () => {
  const { ask } = setUp();
  const own = { authToken: expect.any(Function), userId: 7 };
  // Here authToken is still a function, because without the engine nothing has asked for that
  // field yet.
  const page = (await ask(ceDataForTemplatesPlugin)) as { authToken(): Promise<string> };
  expect(page).toEqual({ ...own, noteGuid: null, shard: 's1' });
  await expect(page.authToken()).resolves.toBe('short');
  // The shard comes from the vault record, while userId stays 7, the personal account's.
  await expect(ask(ceDataForTemplatesPlugin, { noteID: 'known' })).resolves.toEqual({
    ...own,
    noteGuid: 'known',
    shard: 's2',
  });
  await expect(ask(ceDataForTemplatesPlugin, { noteID: 'gone' })).rejects.toThrow('Note not found');
});

test('dashboards are those of the business', async () => {
  // The default record has no vaultAuth, which the resolver reports as an error rather than as an
  // empty shard.
  await expect(setUp().ask(dashboardsDataPlugin)).rejects.toThrow('no vault user');
  // Encoding nests the vault's record inside the personal one, so this also covers its way back
  // through decoding.
  const member = setUp({ auth: { ...personal, vaultAuth: vault } });
  await expect(member.ask(dashboardsDataPlugin)).resolves.toEqual({ businessShard: 's2' });
});
