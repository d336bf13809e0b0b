/** Queries and mutations that call the service's stores directly, without a mutator. */
import { GraphQLList, GraphQLNonNull, GraphQLObjectType } from 'graphql';
import {
  AuthError,
  InvalidOperationError,
  MissingParameterError,
  NotFoundError,
  NoUserError,
  RetryError,
} from '../../../core/errors';
import { NullUserID } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { Trace } from '../../../core/trace';
import { TServiceProvider as ServiceProvider, type TNote, TWorkspaceType } from '../../../protocol/service';
import { AuthState } from '../../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type { GraphTransaction } from '../../contracts/graph';
import type {
  FileUploader,
  OfflineContentStrategy,
  Plugin,
  ResolverContext,
  ResolverEntry,
} from '../../contracts/plugins';
import { NoteConverter } from '../../convert/note';
import { makeConverterParams } from '../../convert/params';
import { convertProfileGuidFromService } from '../../convert/profileIds';
import { validateDB } from '../../engine/surface/requestContext';
import { GenericMutationResult } from '../../engine/surface/results';
import { operation, schemaToGraphQLType } from '../../engine/surface/types';
import { decodeAuthData } from '../../service/auth/authData';
import { fetchNote } from '../../sync/shared';
import { resolveContent } from '../fields/blobs';
import { addSyncStateMutators, addSyncStateQueries, type CurrentSync } from '../syncState';
import { addMarkedForOfflineMutators } from './offline';

const logger = createLogger('vellora:thrift');
type Entries = Record<string, ResolverEntry>;

/** The parameters for converting what a resolver has just fetched. */
export async function converterParamsOf(
  { trc, localSettings }: ResolverContext,
  tx: GraphTransaction,
  offlineContentStrategy: OfflineContentStrategy,
) {
  // A context without metadata, such as the vault's for an account that has none, yields
  // NullUserID instead of an error.
  const userOf = async (context: string) =>
    (await tx.getSyncContextMetadata(trc, null, context))?.userID ?? NullUserID;
  // The result holds the transaction itself, so it has to be made inside the transaction that
  // converts with it and is of no use after that one ends.
  return makeConverterParams({
    trc,
    graphTransaction: tx,
    personalUserId: await userOf(PERSONAL_USER_CONTEXT),
    vaultUserId: await userOf(VAULT_USER_CONTEXT),
    localSettings,
    offlineContentStrategy,
  });
}

function addUserMutators(mutators: Entries): void {
  mutators.userAssociateWithOpenID = operation(
    GenericMutationResult,
    { provider: Object.keys(ServiceProvider), tokenPayload: 'string' },
    async (args, context) => {
      const record = await validateDB(context).getAuthTokenAndState(context.trc, null);
      if (!args) throw new MissingParameterError('No args');
      // A token alone isn't enough: the record also has a state, and in any state but Authorized
      // the user counts as not logged in.
      if (!record?.token || record.state !== AuthState.Authorized)
        throw new NoUserError('Not currently logged in');
      const { tokenPayload, provider } = args;
      if (!tokenPayload) throw new MissingParameterError('No token payload');
      // The schema accepts each key of ServiceProvider, but only GOOGLE gets past this check. A
      // missing provider passes as well and is treated as GOOGLE below.
      if (provider && provider !== 'GOOGLE')
        throw new InvalidOperationError('Only google supported as service provider for now');
      const { urls, token } = decodeAuthData(record.token);
      const credential = { tokenPayload, serviceProvider: ServiceProvider.GOOGLE };
      await context.thriftComm
        .getUtilityStore(urls.utilityUrl)
        .associateOpenIDWithUser(context.trc, token, credential);
      return { success: true };
    },
    { provider: 'ServiceProvider' },
  );
}

function addNoteMutators(mutators: Entries, strategy: OfflineContentStrategy): void {
  // Asks the service for the note and stores the answer only if it is newer than the local copy.
  // didUpdate tells whether that happened, and isOffline whether the service was out of reach.
  // These are separate because false for didUpdate alone would look like "up to date".
  mutators.noteCheckForUpdates = operation(
    schemaToGraphQLType({ didUpdate: 'boolean', isOffline: 'boolean' }, 'NoteCheckForUpdatesResult', false),
    { id: 'ID', fetchContent: 'boolean?' },
    async (args, context) => {
      const db = validateDB(context);
      const { trc } = context;
      if (!args?.id) throw new MissingParameterError('missing args');
      const { id } = args;
      const ref = { id, type: CoreEntityTypes.Note };
      const { node, syncContext } = await db.getNodeWithContext(context, ref);
      if (!node || !syncContext) throw new NotFoundError(id, 'Note not found in local DB');
      // A note without a version hasn't reached the service, so there is nothing to compare it
      // with and no request is made.
      if (!node.version) {
        logger.debug(`noteCheckForUpdates: Note ${id} not upsynced to service yet`);
        return { didUpdate: false, isOffline: false };
      }
      // The credentials come from the note's own sync context and not from the account, since a
      // note in a shared notebook is read with the token of that share.
      const metadata = await db.getSyncContextMetadata(context, syncContext);
      if (!metadata?.authToken) throw new NotFoundError(syncContext, 'Sync context not found');
      const auth = decodeAuthData(metadata.authToken);
      // A shared notebook may lie in another store than the one its token names, so its own
      // address goes first. An empty address falls back to the token's as well.
      const url = metadata.sharedNotebookNoteStoreUrl || auth.urls.noteStoreUrl;
      let note: TNote;
      try {
        note = await fetchNote(trc, context.thriftComm, auth, id, url);
      } catch (error) {
        // Being offline is an ordinary result here and not a failure. It ends the call, so the
        // content isn't fetched either, even if fetchContent is set.
        if (error instanceof RetryError) return { didUpdate: false, isOffline: true };
        // The share may have ended. Then the note leaves the device now, not with the next reading of all shares.
        if (error instanceof AuthError) await db.handleAuthError(trc, error);
        // The error is passed on even after handleAuthError has dealt with it, so the caller still
        // learns that the check failed.
        throw error;
      }
      // With a local version of 12, an answer of 15 is newer and gets stored, while another 12 is
      // not. An answer without a number counts as 0 and so never replaces a note that has passed
      // the version check above.
      const isNewer = node.version < (note.updateSequenceNum ?? 0);
      if (isNewer) {
        await db.transactSyncedStorage(trc, 'updateNoteOnDemand', async (tx) =>
          NoteConverter.convertFromService(
            trc,
            await converterParamsOf(context, tx, strategy),
            syncContext,
            note,
          ),
        );
        // This waits for the transaction to end. If the cache were cleared earlier, a reading in
        // between could put the old node back into it.
        db.clearNodeFetchCache(context, ref);
      }
      if (args.fetchContent) await resolveContent(context, undefined, node, 'content');
      return { didUpdate: isNewer, isOffline: false };
    },
  );
}

const WorkspaceResult = schemaToGraphQLType(
  {
    id: 'ID',
    label: 'string',
    description: 'string?',
    type: 'int',
    contact: 'ID?',
    created: 'number',
    updated: 'number',
  },
  'WorkspaceResult',
  false,
);
/**
 * The list itself can't be null, so a search that finds nothing has to answer with an empty list.
 */
const WorkspacePublicList = new GraphQLObjectType({
  name: 'workspacePublicList',
  fields: { workspaces: { type: new GraphQLNonNull(new GraphQLList(WorkspaceResult)) } },
});

/**
 * Null, undefined and false mean the same: the kind isn't asked for.
 */
interface PublicSpaces {
  includeDiscoverableWorkspaces?: boolean | null;
  includeOpenWorkspaces?: boolean | null;
}
/** The spaces that members of the business can find. The service returns all of them if no kind is given. */
export async function fetchPublicSpaces(trc: Trace, context: ResolverContext, kinds: PublicSpaces) {
  const record = await validateDB(context).getAuthTokenAndState(trc, null);
  if (!record?.token) throw new NoUserError('Not logged in');
  // The spaces belong to the business, so both the address and the token come from the vault part
  // of the login. An account without that part gets an error and not an empty list.
  const { vaultAuth } = decodeAuthData(record.token);
  if (!vaultAuth) throw new InvalidOperationError('No vault user');
  const workspaceTypes = [
    ...(kinds.includeDiscoverableWorkspaces ? [TWorkspaceType.DISCOVERABLE] : []),
    ...(kinds.includeOpenWorkspaces ? [TWorkspaceType.OPEN] : []),
  ];
  // With only includeOpenWorkspaces set, the filter is { workspaceTypes: [OPEN] }. With neither
  // set, or both false, the types are left out altogether, so a caller who passes false twice gets
  // all kinds and not none.
  const filter = workspaceTypes.length ? { workspaceTypes } : {};
  const found = await context.thriftComm
    .getUtilityStore(vaultAuth.urls.utilityUrl)
    .listWorkspacesWithResultSpec(trc, vaultAuth.token, filter, { includeAccessInfo: true });
  // An entry without a workspace is dropped. In the others the access info stays next to the
  // workspace, and the rebuilt object lets the type say that the workspace is present.
  return found.flatMap(({ workspace, ...access }) => (workspace ? [{ ...access, workspace }] : []));
}

function addWorkspaceQueries(queries: Entries): void {
  queries.workspacePublicList = operation(
    new GraphQLNonNull(WorkspacePublicList),
    {
      includeDiscoverableWorkspaces: 'boolean?',
      includeOpenWorkspaces: 'boolean?',
    },
    async (args, context) => {
      // The access info isn't part of the result and is left behind here. A missing description or
      // contact becomes null, and a contact's ID is converted from the service's form into a
      // profile ID.
      const spaces = await fetchPublicSpaces(context.trc, context, args);
      return {
        workspaces: spaces.map(({ workspace: space }) => ({
          id: space.guid,
          label: space.name,
          description: space.descriptionText ?? null,
          type: space.workspaceType,
          contact: space.contactId ? convertProfileGuidFromService('USR', space.contactId) : null,
          created: space.serviceCreated,
          updated: space.serviceUpdated,
        })),
      };
    },
  );
}

/**
 * The engine is handed on as a function and isn't called while the plugin is built. A mutation
 * asks for it when it runs and so gets the engine of that moment, or null.
 */
export const getThriftPlugin = (
  sync: CurrentSync,
  strategy: OfflineContentStrategy,
  noteUploader: FileUploader,
): Plugin => ({
  name: 'ThriftPlugins',
  defineMutators() {
    // The helpers fill one shared record by name, so two entries with the same name would silently
    // leave only the later one.
    const mutators: Entries = {};
    addUserMutators(mutators);
    addSyncStateMutators(mutators, sync);
    addNoteMutators(mutators, strategy);
    addMarkedForOfflineMutators(mutators, sync);
    return mutators;
  },
  defineQueries() {
    const queries: Entries = {};
    addWorkspaceQueries(queries);
    addSyncStateQueries(queries, sync);
    return queries;
  },
  defineFileUploaderOverrides: () => ({ Note: noteUploader }),
});
