/** Who is signed in on this device, and switching between accounts. */
import { GraphQLList, GraphQLString } from 'graphql';
import { NotFoundError } from '../../../core/errors';
import { userIDForKeyString } from '../../../core/ids';
import { recordEvent } from '../../../core/telemetry';
import { getSessionBlock } from '../../../core/time';
import { PERSONAL_USER_REF } from '../../contracts/constants';
import type { Plugin, ResolverContext, TypeRegistry } from '../../contracts/plugins';
import { LazyNode } from '../../engine/surface/lazyNode';
import { GenericMutationResult } from '../../engine/surface/results';
import type { RequestContext } from '../../engine/surface/schema';
import { always, operation, schemaToGraphQLType } from '../../engine/surface/types';
import { getDefaultNotebook, readerOver } from '../../model/containers';
import { urlToNativeCache } from '../resources/cacheUrl';

const UserInfoType = schemaToGraphQLType(
  {
    userID: 'string',
    username: 'string',
    email: 'string',
    fullName: 'string',
    photoUrl: 'string',
    businessName: 'string',
  },
  'UserInfo',
);
const SessionType = schemaToGraphQLType({ latestSessionBlock: 'number' }, 'RecordSessionResult', false);
/**
 * Key of the per-user setting in which recordSession keeps the last counted block.
 */
const LATEST_SESSION = 'latestSessionBlock';

export const accountsPlugin: Plugin = {
  name: 'Accounts',
  // The entries that need node types are functions of the type registry; the others are plain
  // entries, as they use only types known when this module loads.
  defineQueries: () => ({
    me: ({ NodeGraphQLTypes }: TypeRegistry) => ({
      type: NodeGraphQLTypes.User!,
      args: {},
      resolve(_parent, _args, context: ResolverContext) {
        const { store, watcher } = context as RequestContext;
        // Without a store this stays empty, and the optional access below turns that into null.
        // The node is built from a fixed reference, so building it says nothing about whether the
        // user is present.
        const node = store && new LazyNode(store.combined, watcher, PERSONAL_USER_REF);
        // A LazyNode is an object even when nothing stands behind it, so exists has to be asked to
        // give null for a missing user.
        return node?.exists ? node : null;
      },
    }),
    'User.defaultNotebook': ({ NodeGraphQLTypes }: TypeRegistry) => ({
      type: NodeGraphQLTypes.Notebook!,
      args: {},
      async resolve(_parent, _args, context: ResolverContext) {
        const { store, trc, watcher } = context as RequestContext;
        // The lookup reads through the same combined store and watcher that the returned node
        // uses, so both see the same data.
        const node = store && (await getDefaultNotebook(trc, readerOver(store.combined, watcher)));
        // With no store or no default notebook the empty value passes through, and the field is
        // empty rather than an error.
        return node && new LazyNode(store.combined, watcher, node);
      },
    }),
    currentUserID: {
      type: GraphQLString,
      args: {},
      async resolve(_parent, _args, { trc, watcher, multiUserProvider }) {
        const userID = await multiUserProvider.getCurrentUserID(trc, watcher);
        // Only null means that nobody is current. Converting it without the check would give the
        // text "null", which a client would take for an id.
        return userID === null ? null : String(userID);
      },
    },
    userInfoList: {
      type: new GraphQLList(UserInfoType),
      ...always,
      args: {},
      resolve: async (_parent, _args, { trc, watcher, multiUserProvider }) =>
        [...(await multiUserProvider.getUsers(trc, watcher)).values()].map((user) => ({
          ...user,
          // Each account's picture is fetched with its own authorisation.
          photoUrl: urlToNativeCache('UPP', null, user.photoUrl, user.userID),
        })),
    },
  }),
  defineMutators: () => ({
    SetCurrentUser: operation(
      GenericMutationResult,
      { userID: 'string' },
      async (args, { trc, multiUserProvider }) => {
        // Takes what follows the last colon, so both "User:7" and a plain "7" give "7". A missing
        // argument gives an empty key, which is refused below.
        const key = args.userID?.split(':').at(-1) ?? '';
        const userID = userIDForKeyString(key);
        // The empty key is tested first, so hasUser isn't asked about it. Both cases must fail
        // before setCurrentUser, or an unknown id would become the current one.
        if (!key || !(await multiUserProvider.hasUser(trc, userID)))
          throw new NotFoundError(key, 'Unknown account');
        await multiUserProvider.setCurrentUser(trc, userID, true);
        return { success: true };
      },
    ),
    /** Prepares another sign-in. The present accounts stay as they are. */
    NewCurrentUser: {
      type: GenericMutationResult,
      args: {},
      async resolve(_parent, _args, { trc, multiUserProvider }) {
        // Null makes no account current, after which currentUserID answers null.
        await multiUserProvider.setCurrentUser(trc, null, true);
        return { success: true };
      },
    },
    recordSession: {
      type: SessionType,
      args: {},
      // Counts at most one session per user and block when calls follow one another; the answer is
      // the latest block known for the user.
      async resolve(_parent, _args, { trc, localSettings, multiUserProvider }) {
        const block = getSessionBlock(Date.now());
        const userID = await multiUserProvider.getCurrentUserID(trc, null);
        // With nobody signed in there is no user to store the block under, so it is returned
        // without being saved or reported.
        if (userID === null) return { latestSessionBlock: block };
        // A setting that reads as null becomes 0, and one that reads as undefined becomes NaN.
        // Neither is at or above a positive block, so a first session is recorded.
        const last = Number(await localSettings.getVelloraValue(trc, userID, LATEST_SESSION));
        // With 12 stored, a call in block 12 returns 12 and writes nothing, while block 13 goes
        // on. If the clock was set back to block 11, the answer is still 12 and the stored value
        // doesn't go down.
        if (last >= block) return { latestSessionBlock: last };
        // Saved before the event is recorded, so a failed write reports no session and the next
        // call can try again.
        await localSettings.setVelloraValue(trc, userID, LATEST_SESSION, String(block));
        recordEvent({ category: 'account', action: 'session' });
        return { latestSessionBlock: block };
      },
    },
  }),
};
