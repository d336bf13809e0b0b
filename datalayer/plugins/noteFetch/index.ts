/** Fetches a note that a query asks for and that this device doesn't have, or has only as metadata. */
import {
  AuthError,
  InvalidOperationError,
  NotFoundError,
  RetryError,
  ServiceError,
} from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { type Trace, traceEventEndWhenSettled, traceEventStart } from '../../../core/trace';
import type { TNote, TNotebook } from '../../../protocol/service';
import type { AuthData } from '../../contracts/auth';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../../contracts/constants';
import type { NodeRecord, NodeRef } from '../../contracts/graph';
import type { EntityTypeEntry, FieldSelection, Plugin, ResolverContext } from '../../contracts/plugins';
import { NoteConverter } from '../../convert/note';
import { NotebookConverter } from '../../convert/notebook';
import { BACKING_TO_SPACE } from '../../convert/params';
import { validateDB } from '../../engine/surface/requestContext';
import { decodeAuthData } from '../../service/auth/authData';
import { converterParamsOf } from '../thrift';
import {
  forgetShareAcceptMetadata,
  getShareAcceptMetadataForNote,
  type ShareAcceptMetadata,
} from './shareMetadata';
import { acceptShares, updatePrivileges } from './shares';

const logger = createLogger('vellora:noteFetch');
const { Note, Notebook, Workspace } = CoreEntityTypes;

/** Fields that a note's metadata can't answer. */
const NEEDS_WHOLE_NOTE: ReadonlySet<string> = new Set([
  'shareCount',
  'noteResourceCountMax',
  'uploadLimit',
  'resourceSizeMax',
  'noteSizeMax',
  'uploaded',
  'attachments',
  'inactiveAttachments',
  'memberships',
]);
/**
 * An empty nested selection counts as wanting the text: { content: { content: {} } } gives true,
 * while { content: {} } gives false.
 */
const wantsText = (selection: FieldSelection): boolean => selection.content?.content !== undefined;
/**
 * Gives the first reason to fetch, or undefined if the metadata is enough. The text takes
 * precedence: a selection of label and attachments gives 'attachments', but with the text added it
 * gives 'content.content'. The resolver tests whether there is a reason and puts its name into the
 * log and the trace.
 */
const keyRequiringFetch = (selection: FieldSelection): string | undefined =>
  wantsText(selection)
    ? 'content.content'
    : Object.keys(selection).find((field) => NEEDS_WHOLE_NOTE.has(field));

/**
 * The notebook is null unless fetchNoteAndNotebook was given a notebookGuid, which happens just
 * after a shared notebook was joined.
 */
interface Fetched {
  note: TNote;
  notebook: TNotebook | null;
}
/** Null if the note isn't available: deleted, not permitted, or not reachable now. */
async function fetchNoteAndNotebook(
  context: ResolverContext,
  id: string,
  auth: AuthData,
  includeContent: boolean,
  notebookGuid?: string,
): Promise<Fetched | null> {
  const { trc, thriftComm } = context;
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  try {
    // The notebook comes before the note, and both calls share one catch. If either fails, the
    // caller gets no half result.
    const notebook = notebookGuid ? await noteStore.getNotebook(trc, auth.token, notebookGuid) : null;
    const spec = { includeContent, includeSharedNotes: true };
    return { notebook, note: await noteStore.getNoteWithResultSpec(trc, auth.token, id, spec) };
  } catch (error) {
    // Just this combination means that the note is gone; the key is compared without regard to
    // case, so 'Note.guid' matches too. A ServiceError that fails one of these tests goes on to
    // the checks below.
    if (
      error instanceof ServiceError &&
      error.errorKey?.toLowerCase() === 'note.guid' &&
      error.errorType === 'QDRSNotFoundException'
    ) {
      logger.info(`Demand fetch: Note ${id} not found on service. Possibly lost access`);
      return null;
    }
    if (error instanceof AuthError) {
      // A RetryError that the auth handling answers with is thrown to the caller. One that comes
      // from the fetch itself ends below as null, that is, as "not now".
      const answer = await validateDB(context).handleAuthError(trc, error);
      if (answer instanceof RetryError) throw answer;
      logger.warn('Demand fetch: fetchNoteAndNotebook AuthError ', error);
      return null;
    }
    if (error instanceof RetryError) return null;
    throw error;
  }
}

/**
 * Writes what was fetched in one storage transaction. With a notebook and its context, the note is
 * converted under both contexts and the notebook under its own. If the note has no share of its
 * own, both contexts are the same one.
 */
async function store(
  context: ResolverContext,
  { note, notebook }: Fetched,
  syncContext: string,
  notebookContext?: string,
): Promise<void> {
  const { trc, offlineContentStrategy } = context;
  await validateDB(context).transactSyncedStorage(trc, 'getNote', async (tx) => {
    const params = await converterParamsOf(context, tx, offlineContentStrategy);
    await NoteConverter.convertFromService(trc, params, syncContext, note);
    if (!notebook || !notebookContext) return;
    await NoteConverter.convertFromService(trc, params, notebookContext, note);
    await NotebookConverter.convertFromService(trc, params, notebookContext, notebook);
  });
}

/** Checks that the notebook or space of a business note is here: the note is of no use without it. */
async function checkParent(context: ResolverContext, { guid, notebookGuid }: TNote): Promise<void> {
  // A note that names no notebook passes unchecked.
  if (!notebookGuid) return;
  const db = validateDB(context);
  const spaces = await db.getSyncState<Record<string, string>>(context.trc, null, BACKING_TO_SPACE);
  const space = spaces?.[notebookGuid];
  // A space keeps its notes in a backing notebook, and the map leads from that notebook to the
  // space. With { n1: 'w1' }, a note in n1 needs the Workspace w1 here, and a note in n2 needs the
  // Notebook n2.
  const parent = space ? { id: space, type: Workspace } : { id: notebookGuid, type: Notebook };
  if (await db.getNodeWithoutGraphQLContext(context.trc, parent)) return;
  logger.info(`Trying to fetch note ${guid} but its parent ${parent.id} is not found from the local db`);
  throw new NotFoundError(guid ?? '', 'Fetching note without notebook is forbidden');
}

/**
 * Tries the accounts in which the note may be and stores the first answer. Gives false if none of
 * them had the note; errors other than those that fetchNoteAndNotebook turns into null reach the
 * caller.
 */
async function fetchFromAccount(
  context: ResolverContext,
  note: NodeRecord | NodeRef,
  includeContent: boolean,
): Promise<boolean> {
  const { id } = note;
  const db = validateDB(context);
  const metadataOf = (name: string) => db.getSyncContextMetadataWithoutGraphQLContext(context.trc, name);
  logger.debug(`Demand fetch: attempting to fetch note ${id} from user's account`);
  // A NodeRecord has syncContexts and so can tell its account; a bare NodeRef can't. If no context
  // is found for a record, it is searched for like an unknown note.
  const own = 'syncContexts' in note ? await db.getBestSyncContextForNode(context.trc, note) : null;
  // For a business member, an unknown note may be in either account.
  const places = own
    ? [own]
    : [...((await metadataOf(VAULT_USER_CONTEXT)) ? [VAULT_USER_CONTEXT] : []), PERSONAL_USER_CONTEXT];
  for (const syncContext of places) {
    const metadata = await metadataOf(syncContext);
    // A missing token ends the whole attempt with an error instead of moving on to the next place.
    if (!metadata?.authToken) throw new InvalidOperationError('not authorized');
    const found = await fetchNoteAndNotebook(context, id, decodeAuthData(metadata.authToken), includeContent);
    if (!found) continue;
    // This must come before store, so that a note without its parent is refused before anything of
    // it is written.
    if (syncContext === VAULT_USER_CONTEXT) await checkParent(context, found.note);
    await store(context, found, syncContext);
    return true;
  }
  return false;
}

/**
 * Joins the shares first, because their auth data is what the note is read with. Gives false if
 * neither share could be had or the note could not be fetched through them.
 */
async function fetchFromShares(
  context: ResolverContext,
  id: string,
  includeContent: boolean,
  metadata: ShareAcceptMetadata,
): Promise<boolean> {
  logger.debug(`Attempting to accept shares for note ${id} `, metadata);
  const shares = await acceptShares(context, id, metadata);
  const { note, notebook } = shares;
  // If both shares exist, the note is read with the notebook's auth data but stored first under
  // the context of its own share.
  const reading = notebook ?? note;
  if (!reading) return false;
  const found = await fetchNoteAndNotebook(context, id, reading.auth, includeContent, notebook?.joined);
  if (!found) return false;
  await store(context, found, (note ?? reading).syncContext, notebook?.syncContext);
  // The memberships are looked up in the graph, so they must have been stored before this.
  await updatePrivileges(context, id, shares);
  return true;
}

type ShareLookup = (noteID: string) => ShareAcceptMetadata | null;

/**
 * The resolver that this returns first decides whether what is here will do, and calls demandFetch
 * if it won't. The map of running fetches belongs to the returned resolver, so two resolvers made
 * here would not share fetches.
 */
export function getNoteDataResolver(lookup: ShareLookup): NonNullable<EntityTypeEntry['dataResolver']> {
  /** Callers that ask for the same note at the same time share one fetch. */
  const fetches = new Map<string, Promise<boolean>>();
  const demandFetch = async (
    context: ResolverContext,
    note: NodeRecord | NodeRef,
    selection: FieldSelection,
  ): Promise<NodeRecord | null> => {
    const db = validateDB(context);
    const { id } = note;
    const includeContent = wantsText(selection);
    // A fetch without the text can't serve a caller who wants it, so 'n1/true' and 'n1/false' run
    // side by side.
    const key = `${id}/${includeContent}`;
    // Nothing is awaited between this lookup and the set below. An await in between would let two
    // callers start the same fetch.
    let fetch = fetches.get(key);
    if (!fetch) {
      const share = lookup(id);
      // A shared note is only joined when somebody opens it, not when it is listed among search results.
      if (share && !includeContent) return null;
      // The entry goes when the fetch settles, also after a failure, so that a later request tries
      // again. The callback of finally runs asynchronously, hence after the set below even if the
      // fetch fails at once.
      fetch = (
        share
          ? fetchFromShares(context, id, includeContent, share)
          : fetchFromAccount(context, note, includeContent)
      ).finally(() => fetches.delete(key));
      fetches.set(key, fetch);
    }
    // The shared promise tells just success or failure. Each caller then reads the stored note
    // with its own context.
    return (await fetch) ? db.getNode(context, { id, type: Note }) : null;
  };
  return async (context, note, selection) => {
    const stored = 'NodeFields' in note ? note : null;
    if (stored && !stored.NodeFields.isMetadata) return stored;
    // With nothing stored but a reference, any selection needs a fetch, so a fixed reason stands
    // in for the field.
    const key = stored ? keyRequiringFetch(selection) : 'FullNode';
    if (!key) return stored;
    // The note has just been deleted here. The service may still have it, and would bring it back.
    if (!stored && (await validateDB(context).getSyncedNode(context.trc, null, note))) return null;
    logger.debug('Fetching note for field', key, note.id);
    const trc: Trace = context.trc;
    traceEventStart(trc, 'demandFetchNoteData', { keyRequiringFetch: key });
    return traceEventEndWhenSettled(trc, 'demandFetchNoteData', demandFetch(context, note, selection));
  };
}

/**
 * The plugin and wholeNote use this one resolver, and so join each other's running fetches.
 * fetchAgain goes past it and starts a fetch of its own each time.
 */
const resolveNote = getNoteDataResolver(getShareAcceptMetadataForNote);
/** The complete note, for callers that may have only its metadata. */
export const wholeNote = (context: ResolverContext, note: NodeRecord): Promise<NodeRecord | null> =>
  resolveNote(context, note, { attachments: {}, content: { content: {} } });

/** Brings the note as it is at the service, with all its files. Returns false if it can't be had now. */
export const fetchAgain = (context: ResolverContext, note: NodeRecord): Promise<boolean> =>
  fetchFromAccount(context, note, false);

export const noteFetchPlugin: Plugin = {
  name: 'NoteFetch',
  dataResolvers: () => ({ [Note]: resolveNote }),
  // Defines nothing: the hook is used to empty the record of shares, which is held for the whole
  // module and not for one context.
  defineStorageAccess: async () => forgetShareAcceptMetadata(),
};
