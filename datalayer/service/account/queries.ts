/** Mails that the service sends on request, and what its web pages need to know about the account. */
import { NotFoundError, NoUserError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { TMarketingEmailType } from '../../../protocol/service';
import type { AuthData } from '../../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type { GraphDatabase, ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { retrieveAuthorizedToken, validateDB } from '../../engine/surface/requestContext';
import { GenericMutationResult } from '../../engine/surface/results';
import { operation, schemaToGraphQLType } from '../../engine/surface/types';
import { decodeAuthData } from '../auth/authData';
import { acquireSessionToken } from '../auth/login';

/**
 * Exported as a value because the names for the GraphQL enum and the numbers for the wire are both
 * read from it at run time.
 */
export const MarketingEmailType = TMarketingEmailType;
type MarketingEmailName = keyof typeof MarketingEmailType;

/**
 * Reads the personal context's stored record without needing a GraphQL context. The missingID goes
 * only into the NotFoundError, so callers choose which id is reported; a stored text that can't be
 * decoded fails with decodeAuthData's own error instead.
 */
async function personalAuth(trc: Trace, db: GraphDatabase, missingID: string): Promise<AuthData> {
  const metadata = await db.getSyncContextMetadataWithoutGraphQLContext(trc, PERSONAL_USER_CONTEXT);
  if (!metadata?.authToken) throw new NotFoundError(missingID, 'Sync context metadata not found');
  return decodeAuthData(metadata.authToken);
}

export const sendMarketingEmailPlugin: ResolverEntry = {
  type: GenericMutationResult,
  args: {
    marketingEmailType: {
      type: schemaToGraphQLType(Object.keys(MarketingEmailType), 'MarketingEmailType', false, true),
    },
  },
  async resolve(_parent, args: { marketingEmailType: MarketingEmailName }, context) {
    const { trc, thriftComm } = context;
    // The token and the utility store's address come from the same record, so the mail is
    // requested where that token belongs.
    const { token, urls } = await personalAuth(trc, validateDB(context), PERSONAL_USER_CONTEXT);
    // The query passes the name and the service expects the number, for example CLIPPER_UPSELL
    // becomes 2.
    const marketingEmailType = MarketingEmailType[args.marketingEmailType];
    await thriftComm.getUtilityStore(urls.utilityUrl).sendMarketingEmail(trc, token, { marketingEmailType });
    return { success: true };
  },
};

export const sendVerificationEmailPlugin: ResolverEntry = {
  type: GenericMutationResult,
  args: {},
  async resolve(_parent, _args, context) {
    const { trc, thriftComm } = context;
    const db = validateDB(context);
    const user = await db.getUserNode(context);
    if (!user) throw new NotFoundError('', 'user node not found');
    // A null or zero value, or a node without Attributes, counts as unconfirmed and lets the mail
    // go out. The check comes before the token is read, so a confirmed account fails without
    // touching its credentials.
    if (user.NodeFields.Attributes?.emailAddressLastConfirmed)
      throw new Error('User email already confirmed');
    const { token, urls } = await personalAuth(trc, db, user.id);
    await thriftComm.getUtilityStore(urls.utilityUrl).sendVerificationEmail(trc, token);
    return { success: true };
  },
};

/**
 * Unlike personalAuth, this goes through retrieveAuthorizedToken and turns a missing token into
 * NoUserError, so callers can tell "nobody signed in" from "record not found".
 */
async function signedInAuth(context: ResolverContext): Promise<AuthData> {
  const token = await retrieveAuthorizedToken(context);
  if (!token) throw new NoUserError('Nobody is signed in');
  return decodeAuthData(token);
}

export const ceDataForTemplatesPlugin: ResolverEntry = operation(
  schemaToGraphQLType(
    { noteGuid: 'string?', shard: 'string', authToken: 'string', userId: 'number' },
    'CEDataForTemplates',
    false,
  ),
  { noteID: 'ID?' },
  async ({ noteID }, context) => {
    const { trc, watcher, thriftComm } = context;
    const db = validateDB(context);
    // Runs before the note is looked up, so a signed-out user gets NoUserError whether or not the
    // note exists.
    const { userID, shard } = await signedInAuth(context);
    // A web page gets a short-lived token, never the account's own. It is only fetched if the query asks for it.
    const authToken = async () =>
      acquireSessionToken(trc, thriftComm, await db.getAuthTokenAndState(trc, watcher));
    // With no note, or an empty ID, the page is about the account itself, so both shard and userId
    // come from the signed-in record.
    if (!noteID) return { noteGuid: null, shard, authToken, userId: userID };
    const ref = { id: noteID, type: CoreEntityTypes.Note };
    const { node, syncContext } = await db.getNodeWithContext(context, ref);
    if (!node) throw new NotFoundError(noteID, 'Note not found');
    // The two reads don't depend on each other and run together. A note without a sync context
    // gives null here and ends in the error below.
    const [own, personal] = await Promise.all([
      syncContext ? db.getSyncContextMetadata(context, syncContext) : null,
      db.getSyncContextMetadata(context, PERSONAL_USER_CONTEXT),
    ]);
    // The shard needs the note's context to have a token, while the personal context only has to
    // exist, because nothing but its userID is used.
    if (!own?.authToken || !personal) throw new NotFoundError(noteID, 'Bad syncContext for note');
    // The two halves may name different accounts: for a note in a vault on s2 opened by user 7,
    // the result is shard s2 with userId 7. Taking the shard from the signed-in record would point
    // the page at the wrong place for such notes.
    return {
      noteGuid: noteID,
      shard: decodeAuthData(own.authToken).shard,
      authToken,
      userId: personal.userID,
    };
  },
);

export const dashboardsDataPlugin: ResolverEntry = {
  type: schemaToGraphQLType({ businessShard: 'string' }, 'DashboardsData', false),
  args: {},
  async resolve(_parent, _args, context) {
    // The business record is nested in the personal one, so no second context has to be read.
    const { vaultAuth } = await signedInAuth(context);
    // An account without a business fails here, because the schema declares businessShard as a
    // plain string rather than an optional one.
    if (!vaultAuth) throw new NoUserError('no vault user');
    return { businessShard: vaultAuth.shard };
  },
};
