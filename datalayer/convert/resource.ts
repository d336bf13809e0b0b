/*
 * Translates files between the service's resources and the graph's Attachment nodes, and downloads
 * their recognition and alternate data on demand. What the service sends is built into a node, its
 * texts are cached, and the node replaces the former one; for a note kept offline, the comparison
 * of the two tells what to download. Local changes are sent first and stored with the version that
 * the service answers. A download on demand stores its result through the same conversion, and a
 * map of running downloads, keyed by file id, lets simultaneous callers share one.
 */
import { AuthError, InvalidOperationError, NotFoundError } from '../../core/errors';
import { NullUserID } from '../../core/ids';
import { logger } from '../../core/logger';
import { sleep } from '../../core/promises';
import { type Trace, traceAsync, traceEventEndWhenSettled, traceEventStart } from '../../core/trace';
import type { TResource, TResourceAttributes } from '../../protocol/service';
import type { AuthData } from '../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { GraphStorage, LocalSettings, NodeChange, NodeRecord, RemoteCommand } from '../contracts/graph';
import type { OfflineContentStrategy } from '../contracts/plugins';
import type { ThriftComm } from '../contracts/stores';
import {
  type BlobFields,
  convertBlobFieldsFromService,
  fillBlobCache,
  hasBlobChanged,
  type ServiceData,
} from './blobs';
import { connect, generateResourceUrl } from './contexts';
import { OfflineEntityDownloadState, type PendingOfflineNoteRecord } from './offline';
import { makeConverterParams } from './params';
import { convertHashFromService, edge, nodeFromService, port, storeUpdate } from './shared';
import type { ConverterParams, NodeConverter } from './types';

/**
 * Like the service's type, except that data may also carry the url that convertFromService adds.
 */
type Resource = Omit<TResource, 'data'> & { data?: ServiceData | null };

/**
 * Gives every node the same fields, whatever the service left out. An empty text or a timestamp of
 * 0 becomes null because of `||`, while `??` keeps a latitude of 0. A file without a name is
 * labelled with its type.
 */
function resourceObjectFromService(resource: Resource): NodeRecord {
  const attributes = resource.attributes ?? {};
  const ref = { id: resource.guid ?? '', type: CoreEntityTypes.Attachment };
  // A missing flag counts as hidden, which puts the file under the note's inactiveAttachments.
  const isActive = resource.active ?? false;
  // Without a note's guid the node gets no parent edge.
  const note = resource.noteGuid && { id: resource.noteGuid, type: CoreEntityTypes.Note };
  return nodeFromService(
    ref,
    {
      version: resource.updateSequenceNum,
      label: attributes.fileName || ref.type,
      NodeFields: {
        mime: resource.mime ?? '',
        width: resource.width ?? 0,
        height: resource.height ?? 0,
        isActive,
        filename: attributes.fileName ?? '',
        data: convertBlobFieldsFromService(resource.data),
        recognition: convertBlobFieldsFromService(resource.recognition),
        alternateData: convertBlobFieldsFromService(resource.alternateData),
        applicationDataKeys: [...(attributes.applicationData?.keysOnly ?? [])],
        Attributes: {
          // 0 is a place like any other.
          Location: {
            latitude: attributes.latitude ?? null,
            longitude: attributes.longitude ?? null,
            altitude: attributes.altitude ?? null,
          },
          sourceURL: attributes.sourceURL || null,
          timestamp: attributes.timestamp || null,
          cameraMake: attributes.cameraMake || null,
          cameraModel: attributes.cameraModel || null,
          clientWillIndex: attributes.clientWillIndex ?? false,
        },
      },
    },
    {
      parent: note ? port(edge(note, isActive ? 'attachments' : 'inactiveAttachments', ref, 'parent')) : {},
    },
  );
}

/**
 * The cast isn't checked at run time: the name has to be data, recognition or alternateData.
 */
const blobOf = (node: NodeRecord, name: string): BlobFields => node.NodeFields[name] as BlobFields;

/**
 * Returns true if the graph didn't have the file before. The pending record is only changed in
 * place, so the caller has to store it.
 */
async function convertFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  resource: Resource,
  /** Given if the note is kept on the device: takes what this file lacks there. */
  pending?: PendingOfflineNoteRecord,
): Promise<boolean> {
  const tx = params.graphTransaction;
  let given = resource;
  // The url is made from the metadata of the sync context, so missing metadata is an error only
  // for a resource that has data.
  if (resource.data) {
    const metadata = await tx.getSyncContextMetadata(trc, null, syncContext);
    if (!metadata) throw new NotFoundError(syncContext, 'Missing syncContextMetadata');
    const url = generateResourceUrl(metadata, 'res', resource.guid ?? '');
    // Makes a copy, so that the caller's resource stays as the service sent it.
    given = { ...resource, data: { ...resource.data, url } };
  }
  const node = resourceObjectFromService(given);
  // A blob without a body is passed on as well: the cached text stays valid if its hash is the
  // same, and no longer counts if the hash is another. A blob that is missing altogether is
  // skipped.
  for (const name of ['recognition', 'alternateData'] as const)
    if (given[name]) await fillBlobCache(trc, tx, node, name, blobOf(node, name), given[name].body);
  const previous = await tx.replaceNodeAndEdges(trc, syncContext, node);

  if (pending) {
    // For a file that is new here, everything counts as changed.
    const hasChanged = (name: string) =>
      !previous || hasBlobChanged(blobOf(previous, name), blobOf(node, name));
    // Recognition and alternate data share the single flag for the note's content, whereas the
    // file's own data is tracked by its id.
    if (hasChanged('recognition') || hasChanged('alternateData')) pending.fetchContent = true;
    if (hasChanged('data')) {
      // Keeps the entries of the note's other files, which may have been added before.
      pending.resources ??= {};
      pending.resources[node.id] = OfflineEntityDownloadState.NEEDS_DOWNLOAD;
    }
  }
  return !previous;
}

/**
 * The graph groups the place under Location, where the service has three separate fields. The file
 * name is left out because the node keeps it beside Attributes.
 */
type AttachmentAttributes = Partial<Omit<TResourceAttributes, 'fileName'>> & {
  Location?: { latitude?: number | null; longitude?: number | null; altitude?: number | null };
};
/** Fills in only what has changed: the service keeps the rest, which may be newer than what is known here. */
function fillResourceAttributes(
  resource: TResource,
  { Location, sourceURL: _, applicationData: __, ...changes }: AttachmentAttributes,
  fileName: string | undefined,
): void {
  resource.attributes = { ...(fileName && { fileName }), ...Location, ...changes };
}

async function updateToService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  id: string,
  change: NodeChange,
): Promise<boolean> {
  // Comes before the connection, so a file that the graph lacks fails without a request. The node
  // is also what the change is stored on afterwards.
  const node = await params.graphTransaction.getNode(trc, null, { id, type: CoreEntityTypes.Attachment });
  if (!node) throw new NotFoundError(id, `Missing attachment ${id} from local graph storage`);
  const { Attributes, filename } = (change.NodeFields ?? {}) as {
    Attributes?: AttachmentAttributes;
    filename?: string;
  };
  // False tells that nothing was sent, since the change touches neither of the two fields handled
  // here.
  if (!Attributes && filename === undefined) return false;
  const { noteStore, token } = await connect(trc, params, syncContext);
  const resource: TResource = { guid: id };
  fillResourceAttributes(resource, Attributes ?? {}, filename);
  const version = await noteStore.updateResource(trc, token, resource);
  // Runs only once the service has accepted the change, so a refused update leaves the graph as it
  // was. The stored node gets the version that this update produced.
  await storeUpdate(trc, params, syncContext, node, { ...change, version });
  return true;
}

async function customToService(
  trc: Trace,
  params: ConverterParams,
  { command, params: given }: RemoteCommand,
  syncContext: string,
): Promise<unknown> {
  if (command !== 'attachmentSetAppData')
    throw new InvalidOperationError(`Unknown customToService command for Attachment ${command}`);
  const { noteStore, token } = await connect(trc, params, syncContext);
  const { id, key, value } = given as { id: string; key: string; value?: string | null };
  // Undefined counts like null and removes the entry, while an empty string is set as a value. The
  // graph isn't changed here in either case.
  if (value == null) await noteStore.unsetResourceApplicationDataEntry(trc, token, id, key);
  else await noteStore.setResourceApplicationDataEntry(trc, token, id, key, value);
  return null;
}

/**
 * `satisfies` checks the object against NodeConverter but keeps its exact type, so the extra
 * fillResourceAttributes stays visible and convertFromService can be called directly below.
 */
export const ResourceConverter = {
  nodeType: CoreEntityTypes.Attachment,
  convertGuidFromService: (guid: string) => guid,
  convertGuidToService: (id: string) => id,
  convertFromService: traceAsync(CoreEntityTypes.Attachment, convertFromService),
  /**
   * The file has been uploaded already, and is shown from now on. If it belongs to a new note, it comes with that note.
   * What synchronization has brought meanwhile is newer: the note's text may show the file by now.
   */
  async createOnService(trc, { graphTransaction: tx, fates }, _context, node, _seed, { isLate }) {
    // A late call reports success without looking at the graph or touching fates.
    if (isLate) return true;
    // Nothing is sent to the service here; the result only says whether the graph has the file
    // already.
    const isKnown = (await tx.getNode(trc, null, node)) !== null;
    if (isKnown && fates) fates.of(node.id).isKnown = true;
    return isKnown;
  },
  updateToService: traceAsync(CoreEntityTypes.Attachment, updateToService),
  // Like applyEdgeChangesToService, answers false without a request. Which files are shown follows
  // from the note's text.
  deleteFromService: async () => false,
  applyEdgeChangesToService: async () => false,
  customToService: traceAsync(CoreEntityTypes.Attachment, customToService),
  fillResourceAttributes,
} satisfies NodeConverter & Record<string, unknown>;

// ---------------------------------------------------------------------------------------------- fetching on demand

const inFlightAttachmentFetches = new Map<string, Promise<TResource>>();
/**
 * Includes the first attempt, so there are at most two pauses before the error is passed on.
 */
const TRIES = 3;

async function fetchResourceWithRetry(
  trc: Trace,
  thriftComm: ThriftComm,
  auth: AuthData,
  id: string,
): Promise<TResource> {
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  // Has no end condition: the loop is left by the return or by the throw.
  for (let tries = 1; ; tries++)
    try {
      // The await is needed inside the try: a bare returned promise would reject outside it, and
      // nothing would be tried again.
      return await noteStore.getResource(trc, auth.token, id, false, true, true, true);
    } catch (error) {
      // Only a refusal that names the authentication token is tried again. Any other error, such
      // as a lost connection, goes to the caller at once.
      const mayPass =
        error instanceof AuthError &&
        error.errorCode === 'PERMISSION_DENIED' &&
        error.parameter === 'authenticationToken';
      if (!mayPass || tries >= TRIES) throw error;
      await sleep(10);
      logger.debug('Failed to fetch attachment. Retry...');
    }
}

/** The account ids for a conversion outside the executor. */
export async function accountIDs(trc: Trace, tx: ConverterParams['graphTransaction']) {
  // An account that has no metadata on this device gets NullUserID instead of an error.
  const idOf = async (context: string) =>
    (await tx.getSyncContextMetadata(trc, null, context))?.userID ?? NullUserID;
  return {
    personalUserId: await idOf(PERSONAL_USER_CONTEXT),
    vaultUserId: await idOf(VAULT_USER_CONTEXT),
  };
}

/** One download brings both recognition and alternate data, so callers at the same time share it. */
export async function fetchAndCacheAttachmentData(
  trc: Trace,
  thriftComm: ThriftComm,
  auth: AuthData,
  id: string,
  syncContext: string,
  blobName: 'recognition' | 'alternateData',
  graphStorage: GraphStorage,
  localSettings: LocalSettings,
  offlineContentStrategy: OfflineContentStrategy,
): Promise<string | null> {
  // Nothing is awaited between this lookup and the set below, so two callers can't both start a
  // download. The key is the id alone, so a caller who joins gets what was fetched with the first
  // caller's auth and stored in that caller's sync context.
  let download = inFlightAttachmentFetches.get(id);
  if (!download) {
    const name = 'fetchAttachmentDataInternal';
    traceEventStart(trc, name);
    const work = async () => {
      const resource = await fetchResourceWithRetry(trc, thriftComm, auth, id);
      // Starts only after the download, so no transaction stays open while the service answers.
      await graphStorage.transact(trc, name, async (tx) => {
        const ids = await accountIDs(trc, tx);
        const settings = { localSettings, offlineContentStrategy };
        const params = await makeConverterParams({ trc, graphTransaction: tx, ...ids, ...settings });
        // Without a pending record, this leaves the offline bookkeeping alone.
        await ResourceConverter.convertFromService(trc, params, syncContext, resource);
      });
      return resource;
    };
    // Removes the entry after a failure too, so the next request tries afresh. The callback of
    // finally runs later than the set below, even if the work fails immediately.
    download = traceEventEndWhenSettled(trc, name, work()).finally(() =>
      inFlightAttachmentFetches.delete(id),
    );
    inFlightAttachmentFetches.set(id, download);
  }
  // Each caller takes the blob it asked for from the shared resource, not from the cache. A file
  // without that blob gives null.
  return convertHashFromService((await download)[blobName]?.body);
}
