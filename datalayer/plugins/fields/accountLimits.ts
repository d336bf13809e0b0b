/** How much of its limits an account uses, and how many shares a new account may still send. */
import { InvalidOperationError, NotFoundError } from '../../../core/errors';
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import { ACCOUNT_LIMITS_REF, CoreEntityTypes } from '../../contracts/constants';
import type { ResolverContext, ResolverEntry } from '../../contracts/plugins';
import { validateDB } from '../../engine/surface/requestContext';
import { schemaToGraphQLType } from '../../engine/surface/types';
import { decodeAuthData } from '../../service/auth/authData';

/**
 * A marker and not a count, so compare with it before calculating. An allowance of 0 is a real
 * value and is kept, since ?? replaces only null and undefined.
 */
export const UNLIMITED_SHARES = -1;
/**
 * The same string names the cached field, the key in the returned values and the GraphQL field, so
 * all three change together.
 */
const ALLOWANCE = 'noteAndNotebookSharesAllowance';
const NEW_ACCOUNT_MS = 7 * MILLIS_IN_ONE_DAY;

/**
 * Fills the cached field for getShareAllowance. It uses the token of the given sync context, and
 * throws before any request if that context has none.
 */
async function fetchShareAllowance(context: ResolverContext, syncContext: string): Promise<number> {
  const { trc, thriftComm } = context;
  const db = validateDB(context);
  const metadata = await db.getSyncContextMetadataWithoutGraphQLContext(trc, syncContext);
  if (!metadata?.authToken) throw new InvalidOperationError('not authorized');
  const { token, urls } = decodeAuthData(metadata.authToken);
  const restrictions = await thriftComm.getUtilityStore(urls.utilityUrl).getUserRestrictions(trc, token);
  const allowance = restrictions.noteAndNotebookSharesAllowance ?? UNLIMITED_SHARES;
  // The sent count is read in the transaction that stores the allowance, so the two belong to the
  // same state. A missing limits node or count is stored as 0.
  await db.transactSyncedStorage(trc, 'cacheShareAllowance', async (tx) => {
    const limits = await tx.getNode(trc, null, ACCOUNT_LIMITS_REF);
    const counts = limits?.NodeFields.Counts;
    await tx.setNodeCachedField(trc, ACCOUNT_LIMITS_REF, ALLOWANCE, allowance, {
      'Counts.userNoteAndNotebookSharesSentCount': counts?.userNoteAndNotebookSharesSentCount ?? 0,
    });
  });
  return allowance;
}

export async function getShareAllowance(context: ResolverContext): Promise<number> {
  const db = validateDB(context);
  const created = (await db.getUserNode(context))?.NodeFields.created;
  // Only accounts younger than seven days get past this line. One created eight days ago, or one
  // with no user or creation time, gets -1 without a request.
  if (!created || created <= Date.now() - NEW_ACCOUNT_MS) return UNLIMITED_SHARES;
  const cached = await db.getNodeCachedField(context, ACCOUNT_LIMITS_REF, ALLOWANCE, (_node, syncContext) =>
    fetchShareAllowance(context, syncContext),
  );
  return (cached?.values[ALLOWANCE] as number | null) ?? UNLIMITED_SHARES;
}

/**
 * Rounds to two decimals: 1 of 3 gives 33.3, then 33, then 0.33. A missing count is 0, and a limit
 * that is missing or 0 gives null, which avoids dividing by zero. The result exceeds 1 when the
 * count is above the limit.
 */
const ratioOf = (count: number | undefined, limit: number | undefined): number | null =>
  limit ? Math.round((100 * (count ?? 0)) / limit) / 100 : null;
/**
 * Each pair names a field of Counts and the field of Limits to divide it by. A null limit means
 * that the share allowance takes its place.
 */
const ratios = {
  userNoteRatio: ['userNoteCount', 'userNoteCountMax'],
  userNotebookRatio: ['userNotebookCount', 'userNotebookCountMax'],
  userLinkedNotebookRatio: ['userLinkedNotebookCount', 'userLinkedNotebookMax'],
  userTagRatio: ['userTagCount', 'userTagCountMax'],
  userSavedSearchesRatio: ['userSavedSearchesCount', 'userSavedSearchesMax'],
  userDeviceRatio: ['userDeviceCount', 'userDeviceLimit'],
  userWorkspaceRatio: ['userWorkspaceCount', 'userWorkspaceCountMax'],
  userUploadedRatio: ['userUploadedAmount', 'uploadLimit'],
  userNoteAndNotebookSharesSentRatio: ['userNoteAndNotebookSharesSentCount', null],
} as const;

export const AccountLimitsResolver = (): Record<string, ResolverEntry> =>
  Object.fromEntries(
    Object.entries(ratios).map(([field, [count, limit]]) => [
      `AccountLimits.${field}`,
      {
        type: schemaToGraphQLType('number?'),
        args: {},
        async resolve({ id }: { id: string }, _args: never, context) {
          const ref = { id, type: CoreEntityTypes.AccountLimits };
          const node = await validateDB(context).getNode(context, ref);
          if (!node) throw new NotFoundError(id, 'Missing AccountLimits node');
          const { Limits, Counts } = node.NodeFields;
          if (limit) return ratioOf(Counts?.[count], Limits?.[limit]);
          const allowance = await getShareAllowance(context);
          // The marker has to be caught here. It is truthy, so ratioOf would accept it as a limit
          // and turn 5 sent shares into -5.
          return allowance === UNLIMITED_SHARES ? null : ratioOf(Counts?.[count], allowance);
        },
      } satisfies ResolverEntry,
    ]),
  );
export const ShareAllowanceResolver = (): Record<string, ResolverEntry> => ({
  [`AccountLimits.${ALLOWANCE}`]: {
    type: schemaToGraphQLType('number', '', false),
    args: {},
    // Gives out the allowance itself, so a client can receive the -1 marker.
    resolve: (_parent, _args, context) => getShareAllowance(context),
  },
});
