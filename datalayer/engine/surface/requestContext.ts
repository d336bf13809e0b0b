/** What most resolvers need first: the graph and the auth string. */
import { NotFoundError, NoUserError } from '../../../core/errors';
import type { NodeRecord } from '../../contracts/graph';
import type { GraphDatabase, ResolverContext } from '../../contracts/plugins';
import type { GraphStore } from '../graph/store';

/** The account's graph. Throws if no user is signed in. */
export function validateDB(
  context: ResolverContext | null | undefined,
  message = 'No signed-in account',
): GraphDatabase {
  if (!context?.db) throw new NoUserError(message);
  return context.db;
}
/** Its store. Throws like `validateDB`. */
export const storeOf = (context: ResolverContext): GraphStore => validateDB(context).storage as GraphStore;
export async function getCurrentUserNode(context: ResolverContext): Promise<NodeRecord<'User'>> {
  const user = await validateDB(context).getUserNode(context);
  if (!user) throw new NotFoundError('Current User');
  return user;
}
/** The auth string of the signed-in user, null when there is none. */
export const retrieveAuthorizedToken = async (context: ResolverContext): Promise<string | null> =>
  (await validateDB(context).getAuthTokenAndState(context.trc, context.watcher))?.token ?? null;
