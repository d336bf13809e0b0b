/** Brings notes from the service into the graph, with their shares and files. */
import { NotFoundError } from '../../core/errors';
import { logger } from '../../core/logger';
import { type Trace, traceAsync } from '../../core/trace';
import { attributesInGraph } from '../../protocol/noteAttributes';
import { QDRS_NOTE_TITLE_QUALITY_UNTITLED, type TNote } from '../../protocol/service';
import { isImage } from '../../qdml';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction, NodeRecord, NodeRef, SyncContextMetadata } from '../contracts/graph';
import { contentOf } from '../model/blobs';
import { NoteConflictLogger } from '../model/noteConflictLogger';
import { type BlobFields, convertBlobFieldsFromService, fillBlobCache, hasBlobChanged } from './blobs';
import { EXTERNAL_CONTEXT_REGEX, generateResourceUrl, getNoteShareUrlPlaceholder } from './contexts';
import {
  convertSharedNoteMembershipGuidFromService,
  deleteMembershipHelper,
  MembershipConverter,
} from './membership';
import {
  getPendingOfflineNote,
  isKeptOffline,
  type PendingOfflineNoteRecord,
  updateContentDownloadForNote,
  updateContentDownloadForNotebook,
  updatePendingOfflineNoteSyncState,
} from './offline';
import { ResourceConverter } from './resource';
import { rememberGuestChange, staysAlone } from './returns';
import { convertHashFromService, edge, ensureIsExternal, nodeFromService, port, profileRef } from './shared';
import type { ConverterParams } from './types';

const noteRef = (id: string): NodeRef => ({ id, type: CoreEntityTypes.Note });
const tagRef = (id: string): NodeRef => ({ id, type: CoreEntityTypes.Tag });
type ServiceNote = TNote & { isMetadata?: boolean };
type Limits = NonNullable<TNote['limits']>;

/**
 * The service shows a note's first picture at an address that never changes. Without the picture's digest behind it, devices
 * would show for ever the one that they fetched first.
 */
function thumbnailUrlOf(
  { resources }: ServiceNote,
  metadata: SyncContextMetadata,
  id: string,
): string | null {
  // A note without files has no thumbnail at all. One with files but no active picture still gets
  // the address, just without a digest after the '#'.
  if (!resources?.length) return null;
  const first = resources.find(({ active, mime }) => active && isImage(mime));
  const hash = convertHashFromService(first?.data?.bodyHash);
  return `${generateResourceUrl(metadata, 'thm/note', id)}${hash ? `#${hash}` : ''}`;
}

/**
 * Builds the record of the note but stores nothing; the only thing it reads from the graph is the
 * metadata of the sync context, and it throws NotFoundError when there is none. convertFromService
 * stores the result and then adds what hangs on the note.
 */
export async function noteNodeFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  note: ServiceNote,
  isDownloaded: boolean,
): Promise<NodeRecord> {
  const metadata = await params.graphTransaction.getSyncContextMetadata(trc, null, syncContext);
  if (!metadata)
    throw new NotFoundError(syncContext, `no SyncContextMetadata found for syncContext ${syncContext}`);
  const ref = noteRef(note.guid ?? '');
  const attributes = note.attributes ?? {};
  const limits = (note.limits ?? {}) as Limits;
  const isMetadata = note.isMetadata === true;
  const isTrashed = Boolean(note.deleted);
  // A port stays empty unless the note itself names the other end. Shares and files are converted
  // by convertFromService after the note has been stored, so their ports are empty here even for a
  // note that has some.
  const inputs: NodeRecord['inputs'] = {
    parent: {},
    sourceNote: {},
    contentHandler: {},
    taskUserSettingsForDefaultNote: {},
  };
  const outputs: NodeRecord['outputs'] = {
    attachments: {},
    inactiveAttachments: {},
    tags: {},
    creator: {},
    lastEditor: {},
    memberships: {},
    shortcut: {},
    noteContentInfo: {},
    tasks: {},
  };
  // A note that names no creator counts as made by the user of the sync context. The error is
  // logged only if that user is missing too, and the note then goes on without the edge.
  const creatorID = attributes.creatorId || metadata.userID;
  if (creatorID) outputs.creator = port(edge(ref, 'creator', profileRef(creatorID), null));
  else logger.error(`Cannot find Creator ID for note guid ${note.guid}`);
  if (attributes.lastEditorId)
    outputs.lastEditor = port(edge(ref, 'lastEditor', profileRef(attributes.lastEditorId), null));
  // A notebook that backs a workspace is replaced by that workspace as the parent. With
  // backingNbToWs of { n1: 'w1' }, a note in n1 hangs under workspace w1, and one in n2 under
  // notebook n2. A note without a notebook gets no parent.
  if (note.notebookGuid) {
    const space = params.backingNbToWs[note.notebookGuid];
    const parent = space
      ? { id: space, type: CoreEntityTypes.Workspace }
      : { id: note.notebookGuid, type: CoreEntityTypes.Notebook };
    // The port on the parent's side tells live notes from deleted ones, so 'children' never
    // receives an edge from a note whose deletion time is set. The tags below make the same
    // distinction.
    inputs.parent = port(edge(parent, isTrashed ? 'childrenInTrash' : 'children', ref, 'parent'));
  }
  if (attributes.conflictSourceNoteGuid)
    inputs.sourceNote = port(edge(noteRef(attributes.conflictSourceNoteGuid), null, ref, 'sourceNote'));
  const refs = isTrashed ? 'refsInTrash' : 'refs';
  outputs.tags = port(...(note.tagGuids ?? []).map((guid) => edge(ref, 'tags', tagRef(guid), refs)));

  const data = { bodyHash: note.contentHash, size: note.contentLength ?? null };
  return nodeFromService(
    ref,
    {
      // Mere metadata gets a lower version, so that the whole note with the same number replaces it.
      version: (note.updateSequenceNum ?? 0) - (isMetadata ? 1 : 0),
      label: note.title || 'Untitled',
      owner: metadata.userID,
      NodeFields: {
        isMetadata,
        isUntitled: attributes.noteTitleQuality === QDRS_NOTE_TITLE_QUALITY_UNTITLED,
        deleted: note.deleted || null,
        created: note.created ?? 0,
        updated: note.updated ?? 0,
        isExternal: EXTERNAL_CONTEXT_REGEX.test(syncContext),
        content: convertBlobFieldsFromService(data),
        thumbnailUrl: thumbnailUrlOf(note, metadata, ref.id),
        shareUrlPlaceholder: getNoteShareUrlPlaceholder(metadata, ref.id),
        contentDownloaded: isDownloaded,
        Attributes: attributesInGraph(({ name, type }) =>
          // 0 is a place like any other, but no time.
          type === 'number' ? (attributes[name] ?? null) : attributes[name] || null,
        ),
        noteResourceCountMax: limits.noteResourceCountMax || null,
        uploadLimit: limits.uploadLimit || null,
        resourceSizeMax: limits.resourceSizeMax || null,
        noteSizeMax: limits.noteSizeMax || null,
        uploaded: limits.uploaded || null,
        internal_shareCountProfiles: {},
      },
    },
    inputs,
    outputs,
  );
}

/**
 * Name of the cached field that numbers the versions of a note's text. convertFromService either
 * stores the number it was given or adds one when another text arrives.
 */
export const EDIT_COUNTER = 'content.editSequenceNumber';
const PAST_TEXTS = 'content.past';
const MOST_PAST_TEXTS = 50;
/** The hashes of earlier texts from which the one at the service comes, the newest first. */
export async function pastTexts(trc: Trace, tx: GraphTransaction, note: NodeRef): Promise<readonly string[]> {
  // A note for which nothing was ever stored reads as an empty list, so callers need no check for
  // null.
  const known = await tx.getNodeCachedField(trc, null, note, PAST_TEXTS);
  return (known?.values[PAST_TEXTS] ?? []) as readonly string[];
}
/**
 * Puts a hash at the head of the list and keeps each hash there once. Adding a to [b, a] gives [a,
 * b]; adding b to [b, a] writes nothing, since b is already the newest. Beyond 50 entries the
 * oldest one falls off.
 */
export async function addPastText(
  trc: Trace,
  tx: GraphTransaction,
  note: NodeRef,
  hash: string | undefined,
): Promise<void> {
  const known = await pastTexts(trc, tx, note);
  if (!hash || known[0] === hash) return;
  const all = [hash, ...known.filter((one) => one !== hash)];
  await tx.setNodeCachedField(trc, note, PAST_TEXTS, all.slice(0, MOST_PAST_TEXTS), {});
}
/** Call it when the service has lost them. */
export const forgetPastTexts = (trc: Trace, tx: GraphTransaction, note: NodeRef): Promise<void> =>
  tx.setNodeCachedField(trc, note, PAST_TEXTS, [], {});
const countProfiles = (node: NodeRecord): Record<string, number> =>
  (node.NodeFields.internal_shareCountProfiles as Record<string, number> | undefined) ?? {};

/**
 * Converts each share with the same node object, whose share counts convertFromService reads
 * afterwards. The returned ids are those of the memberships that still exist, which
 * deleteStaleNoteMemberships needs in order to spare them.
 */
async function convertNoteShares(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  note: ServiceNote,
  node: NodeRecord,
): Promise<Set<string>> {
  const found = new Set<string>();
  for (const share of note.sharedNotes ?? []) {
    await MembershipConverter.convertFromService(trc, params, syncContext, share, node);
    found.add(convertSharedNoteMembershipGuidFromService(node.id, share.recipientIdentity).id);
  }
  return found;
}
/**
 * Compares the edges that the note had before this conversion with the ids in kept and deletes the
 * rest. An empty set therefore removes every former membership, so it must not stand for "shares
 * unknown".
 */
async function deleteStaleNoteMemberships(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  previous: NodeRecord,
  kept: ReadonlySet<string>,
): Promise<void> {
  for (const { dstID } of Object.values(previous.outputs.memberships ?? {}))
    if (!kept.has(dstID)) await deleteMembershipHelper(trc, params, syncContext, dstID);
}

export interface NoteOptions {
  /** Set it for the answer to an own change, which doesn't list the shares. */
  skipShares?: boolean;
  /**
   * Null and undefined both mean that no number is known; 0 is a number and gets stored.
   */
  editSequenceNumber?: number | null;
}

/**
 * Stores the note first, then its shares, its files and last what is still to be downloaded,
 * because the later steps compare with the record that the first one replaced. The result is true
 * only if the graph had no such note before; an outdated note, or one for which staysAlone holds,
 * gives false.
 */
export async function convertFromService(
  trc: Trace,
  params: ConverterParams,
  syncContext: string,
  note: ServiceNote,
  { skipShares = false, editSequenceNumber }: NoteOptions = {},
): Promise<boolean> {
  const tx = params.graphTransaction;
  const notebookID = note.notebookGuid || null;
  const isOffline = notebookID !== null && (await isKeptOffline(trc, params, notebookID));
  const waiting = isOffline ? await getPendingOfflineNote(trc, tx, note.guid ?? '') : null;
  // Only a whole note in a notebook that is kept offline, with no download waiting for it, starts
  // out as downloaded. The end of this method takes that back if something turns out to be
  // missing.
  const isDownloaded = isOffline && !waiting && !note.isMetadata;
  let node = await noteNodeFromService(trc, params, syncContext, note, isDownloaded);
  await ensureIsExternal(trc, params, syncContext, node);
  // This must come before the replacement below: when it holds, the note's own record is not
  // written.
  if (await staysAlone(trc, tx, node)) return false;
  const previous = await tx.replaceNodeAndEdges(trc, syncContext, node);
  const { hash } = contentOf(node);
  // Equal versions are not old, so the same note may be converted again. Metadata with number 7
  // has version 6 and is therefore old beside a stored whole note of version 7, while the whole
  // note 7 isn't old beside metadata of version 6.
  const isOld = previous !== null && previous.version > node.version;
  // The answer to an own change may come after synchronization, which brings no texts.
  if (!isOld || contentOf(previous).hash === hash)
    await fillBlobCache(trc, tx, node, 'content', node.NodeFields.content as BlobFields, note.content);
  if (isOld) return false;
  // Outdated notes have left by now. Otherwise the newer text in the graph would be listed as a
  // predecessor of the older one that just came.
  if (previous && contentOf(previous).hash !== hash)
    await addPastText(trc, tx, node, contentOf(previous).hash);
  // Metadata says nothing about shares and files.
  if (note.isMetadata) return !previous;
  if (node.NodeFields.isExternal) await rememberGuestChange(trc, tx, node.id, note.guestUpdateCount);

  // A given number wins, whether or not the text has changed. Without one, only a different hash
  // counts as a remote change; a new title alone leaves the counter as it is.
  if (editSequenceNumber != null)
    await tx.setNodeCachedField(trc, node, EDIT_COUNTER, editSequenceNumber, {});
  else if (previous && contentOf(previous).hash !== hash) {
    // A missing counter counts as 0, so the first remote change stores 1 and logs that number.
    const counter = ((await tx.getNodeCachedField(trc, null, node, EDIT_COUNTER))?.values[EDIT_COUNTER] ??
      0) as number;
    await tx.setNodeCachedField(trc, node, EDIT_COUNTER, counter + 1, {});
    const event = { usn: note.updateSequenceNum, hash, editSequenceNumber: counter + 1 };
    NoteConflictLogger.logEvent(node.id, 'note_content_changed_remote', event);
  }

  // Null means that the shares are unknown, and the former ones then stay. An empty set means that
  // there are none, and they are deleted further down.
  const memberships = skipShares ? null : await convertNoteShares(trc, params, syncContext, note, node);
  const counted = countProfiles(node);
  const formerly = previous ? countProfiles(previous) : {};
  // The counts are known only after the shares were converted, hence this second write. It is
  // spared when there are no counts, neither now nor before.
  if (Object.keys(counted).length > 0 || Object.keys(formerly).length > 0) {
    // The fresh record starts with empty counts. If { p: 2 } was stored and the shares were
    // skipped, the former { p: 2 } is written back instead of being lost.
    const counts = previous && skipShares ? formerly : counted;
    await tx.replaceNode(trc, syncContext, {
      ...node,
      NodeFields: { ...node.NodeFields, internal_shareCountProfiles: counts },
    });
  }

  // What still waited is still missing, whatever has changed since.
  const pending: PendingOfflineNoteRecord = {
    needsInit: false,
    ...waiting,
    notebookID,
    ...(waiting?.resources && { resources: { ...waiting.resources } }),
  };
  const resources = note.resources ?? [];
  for (const resource of resources)
    await ResourceConverter.convertFromService(
      trc,
      params,
      syncContext,
      resource,
      isOffline ? pending : undefined,
    );
  // Converting the files may have changed the stored note, so the steps below go on with its
  // current state.
  if (resources.length) node = (await tx.getNode(trc, null, node)) ?? node;

  if (previous) {
    if (memberships) await deleteStaleNoteMemberships(trc, params, syncContext, previous, memberships);
    // An answer without a list says nothing about the files; an empty list means that there are none.
    const present = note.resources && new Set(note.resources.map(({ guid }) => guid));
    // The edges come from the record before the replacement, since that one still names files
    // which the service no longer lists.
    for (const { dstID, dstType } of Object.values(previous.outputs.attachments ?? {}))
      if (present && !present.has(dstID)) await tx.deleteNode(trc, syncContext, { id: dstID, type: dstType });
  }

  if (isOffline) {
    // A text that was written here comes along. Files would still lack what the service has read in them.
    const isWhole = typeof note.content === 'string' && !resources.length;
    // A text that didn't come whole must be fetched if the note is new here or its blob has
    // changed. A mere renaming leaves the blob alone and asks for no download.
    if (!isWhole && (!previous || hasBlobChanged(contentOf(previous), contentOf(node))))
      pending.fetchContent = true;
    // It comes from a place that isn't kept, and nobody has noted which of its files are here.
    if (previous && !waiting && previous.NodeFields.contentDownloaded !== true) pending.needsInit = true;
    // Any one open item is enough to mark both the note and its notebook as incomplete. This also
    // corrects a note that was stored above as downloaded.
    if (pending.needsInit || pending.fetchContent || Object.keys(pending.resources ?? {}).length > 0) {
      await updateContentDownloadForNote(trc, tx, syncContext, node.id, false);
      await updatePendingOfflineNoteSyncState(trc, tx, node.id, pending);
      await markNotebookIncomplete(trc, tx, notebookID, false);
    }
  }
  return !previous;
}
const markNotebookIncomplete = traceAsync(
  'updateContentDownloadForNotebook',
  updateContentDownloadForNotebook,
);
