/**
 * The editor's journal. What is typed is on disk within a moment, long before it is saved. Saving removes it from the
 * journal; the next start saves what is left there.
 */
import { GraphQLList } from 'graphql';
import { NoUserError } from '../../core/errors';
import { keyStringForUserID } from '../../core/ids';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import { type BlockChanges, DEFAULT_NOTE_CONTENT, marksOfBoth } from '../../qdml';
import { PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { KeyValueTransaction, PendingMutation } from '../contracts/graph';
import type { Plugin, ResolverContext } from '../contracts/plugins';
import { DRAFT_TABLE } from '../engine/graph/keyValue';
import type { GraphStore } from '../engine/graph/store';
import { isFull } from '../engine/mutations/outcomes';
import { storeOf } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { type ArgsOf, always, operation, schemaToGraphQLType } from '../engine/surface/types';
import { titleFrom } from '../model/heir';
import { isCalled } from '../model/mutators';
import { urlToNativeCache } from '../service/resources/cacheUrl';
import { endIn } from './additions/records';
import {
  type Base,
  baseKey,
  blockKey,
  contentOf,
  fileKey,
  filesAt,
  idsFrom,
  isFile,
  isRefused,
  isUnseen,
  noteOf,
  noteRef,
  type Place,
  placeKey,
  readDraft,
  refusedName,
  type Shape,
  sessionOf,
  shapeKey,
  stepsOf,
  type Title,
  titleKey,
} from './draftJournal';
import { recoveryOf, savedHashOf } from './draftRecovery';

/** An editor may still be open when its account isn't in use any more. The next user must not get its text. */
export async function checkOwner(
  trc: Trace,
  store: GraphStore,
  owner: number | null | undefined,
): Promise<void> {
  const userID = (await store.getSyncContextMetadata(trc, null, PERSONAL_USER_CONTEXT))?.userID;
  if (owner && userID && owner !== userID) throw new NoUserError('Written in the editor of another account');
}

interface KeptFile {
  noteID: string;
  attachmentGenID?: readonly string[];
  url: string;
  hash: string;
  mime: string;
  filename: string;
  size: number;
}
async function waitingFiles({ note }: { note: string }, context: ResolverContext) {
  const { trc, multiUserProvider } = context;
  const { keyValues } = storeOf(context);
  const userID = await multiUserProvider.getCurrentUserID(trc, null);
  const userKey = userID === null ? null : keyStringForUserID(userID);
  return keyValues.transact(trc, 'readFiles', async (tx) => {
    const files: Omit<KeptFile & { id: string }, 'noteID'>[] = [];
    for (const key of await tx.getKeys(trc, null, DRAFT_TABLE)) {
      if (!isFile(sessionOf(key))) continue;
      const file = await tx.getValue<KeptFile>(trc, null, DRAFT_TABLE, key);
      if (file?.noteID !== note) continue;
      const { attachmentGenID, url, hash, mime, filename, size } = file;
      const id = attachmentGenID?.[1] ?? hash;
      files.push({ id, url: urlToNativeCache(note, hash, url, userKey), hash, mime, filename, size });
    }
    return files;
  });
}

const keepArgs = {
  session: 'string',
  owner: 'number?',
  note: 'ID?',
  label: 'string?',
  newNote: 'unknown',
  baseHash: 'string?',
  baseText: 'string?',
  changes: 'unknown',
  title: 'unknown',
  additions: 'string[]?',
} as const;
/**
 * Adds changes to the journal, and ends the additions that they bring. Returns `isKept: false` if it doesn't know the
 * text that they build on, which the caller must then pass.
 */
async function keepDraft(given: ArgsOf<typeof keepArgs>, context: ResolverContext) {
  const { session, note = null, newNote } = given;
  const changes = given.changes as BlockChanges | null | undefined;
  const { trc } = context;
  const store = storeOf(context);
  await checkOwner(trc, store, given.owner);
  const isKept = await store.keyValues.transact(trc, 'keepDraft', async (tx) => {
    const set = (key: string, value: unknown) => tx.setValue(trc, DRAFT_TABLE, key, value);
    if (changes && !(await tx.getKeys(trc, null, DRAFT_TABLE)).includes(baseKey(session))) {
      const stored = note ? contentOf(store, note) : null;
      const isBase = stored?.hash === given.baseHash && stored?.text.length === changes.baseLength;
      const text = given.baseText ?? (isBase ? stored!.text : null);
      if (text === null) return false;
      await set(baseKey(session), { text, hash: given.baseHash || md5(text) } satisfies Base);
    }
    const place = await tx.getValue<Place>(trc, null, DRAFT_TABLE, placeKey(session));
    if (!place || (note && !place.note)) {
      const known = note ? store.combined.read(null, noteRef(note)) : null;
      const label = given.label || (known ? titleFrom(known) : '');
      const saving = savedHashOf(session);
      const files = note ? filesAt(store, note) : [];
      const own = {
        note,
        newNote,
        label,
        ...(saving && { saving }),
        ...(files.length && { files }),
      } as Place;
      await set(placeKey(session), own);
    }
    for (const id of given.additions ?? []) await endIn(trc, tx, id);
    if (given.title) await set(titleKey(session), given.title);
    if (!changes) return true;
    const { blocks, removed, ...shape } = changes;
    const { base } = changes;
    if (!shape.order) {
      const last = await tx.getValue<Shape>(trc, null, DRAFT_TABLE, shapeKey(session, base));
      if (last?.order) shape.order = last.order;
    }
    await set(shapeKey(session, base), shape);
    for (const id of removed) await tx.removeValue(trc, DRAFT_TABLE, blockKey(session, base, id));
    for (const block of blocks) await set(blockKey(session, base, block.id), block);
    return true;
  });
  return { isKept };
}

/**
 * Saves what the journal has from an editor that is gone. If that isn't possible, it throws, and the journal keeps
 * everything.
 */
async function saveDraft({ session }: { session: string }, context: ResolverContext) {
  await recoveryOf(storeOf(context)).save(context.trc, session);
  return { success: true };
}

const dropArgs = {
  session: 'string',
  note: 'ID',
  revision: 'number?',
  hash: 'string?',
  title: 'number?',
} as const;
/** Call it when the text up to `revision` has been saved, or the title. */
async function dropDraft(
  { session, note, revision, hash, title }: ArgsOf<typeof dropArgs>,
  context: ResolverContext,
) {
  const store = storeOf(context);
  const { trc } = context;
  await store.keyValues.transact(trc, 'dropDraft', async (tx) => {
    const draft = await readDraft(trc, tx, session);
    if (!draft) return;
    const old = new Set<string>();
    if (title != null && draft.title && draft.title.revision <= title) old.add(titleKey(session));
    if (revision != null) {
      const isNewer = draft.changes.some((record) => record.base >= revision);
      const saved = isNewer ? contentOf(store, note) : null;
      // Newer changes build on the saved text. Unless that is known, all changes stay.
      if (!isNewer || saved?.hash === hash) {
        for (const key of draft.keys) if (Number(key.split(' ')[1]) < revision) old.add(key);
        // The service may have refused this very text meanwhile, so keep that.
        for (const key of draft.below) if (!hash || !key.startsWith(refusedName(hash))) old.add(key);
        if (saved) await tx.setValue(trc, DRAFT_TABLE, baseKey(session), saved satisfies Base);
        else old.add(baseKey(session));
      }
    }
    if (draft.keys.every((key) => key === placeKey(session) || old.has(key))) old.add(placeKey(session));
    // Keep the title for the remaining changes, in case the note is gone when they are saved.
    else if (old.has(titleKey(session))) {
      const place: Place = { ...draft.place, label: draft.title!.label };
      await tx.setValue(trc, DRAFT_TABLE, placeKey(session), place);
    }
    for (const key of old) await tx.removeValue(trc, DRAFT_TABLE, key);
  });
  return { success: true };
}

const takeArgs = { note: 'ID', session: 'string' } as const;
type TakeArgs = ArgsOf<typeof takeArgs>;
/** Gives the session what an earlier one has left for the note. Null if that is for another note, or doesn't fit this one. */
async function takeFrom(
  earlier: string,
  { note, session }: TakeArgs,
  context: ResolverContext,
  tx: KeyValueTransaction,
) {
  const { trc } = context;
  const store = storeOf(context);
  const draft = await readDraft(trc, tx, earlier);
  if (!draft || (await noteOf(trc, store, draft)) !== note) return null;
  // While its own note is still being downloaded, this one only shows what is to be sent for that.
  const isOther = draft.place.note && draft.place.note !== note;
  if (isOther && !(await recoveryOf(store).isComplete(trc))) return null;
  const steps = stepsOf(draft);
  const text = steps?.at(-1) ?? null;
  const { title } = draft;
  // Leave what doesn't fit the note to the next start, which makes a new note from it.
  if (steps === null || (text !== null && isUnseen(store, note, draft, steps))) return null;
  if (text === null && !title) return null;
  const hash = text === null ? null : draft.base!.hash;
  const set = (key: string, value: unknown) => tx.setValue(trc, DRAFT_TABLE, key, value);
  await set(placeKey(session), { ...draft.place, note } satisfies Place);
  if (hash !== null) await set(baseKey(session), { text: text!, hash, isUnsaved: true } satisfies Base);
  if (title) await set(titleKey(session), { ...title, revision: 0 } satisfies Title);
  for (const key of [...draft.keys, ...draft.below]) await tx.removeValue(trc, DRAFT_TABLE, key);
  return { text, hash, label: title?.label ?? null };
}
/** Gives unsaved text of a note to the session that opens it now. `hash` is that of the saved text on which it is based. */
async function takeDraft(args: TakeArgs, context: ResolverContext) {
  const store = storeOf(context);
  const { trc } = context;
  const take = () =>
    store.keyValues.transact(trc, 'takeDraft', async (tx) => {
      const sessions = new Set((await tx.getKeys(trc, null, DRAFT_TABLE)).map(sessionOf));
      sessions.delete(args.session);
      // The newest first. A refused text is older than what was written on top of it.
      const order = [...sessions].sort().reverse();
      for (const earlier of [...order.filter((name) => !isRefused(name)), ...order.filter(isRefused)]) {
        const taken = await takeFrom(earlier, args, context, tx);
        if (taken) return taken;
      }
      return { text: null, hash: null, label: null };
    });
  return recoveryOf(store).inTurn(take);
}

const WaitingFile = schemaToGraphQLType(
  { id: 'ID', url: 'url', hash: 'string', mime: 'string', filename: 'string', size: 'number' },
  'WaitingFile',
);
const KeepResult = schemaToGraphQLType({ isKept: 'boolean' }, 'NoteKeepDraftResult', false);
const TakeResult = schemaToGraphQLType(
  { text: 'string?', hash: 'string?', label: 'string?' },
  'NoteTakeDraftResult',
  false,
);
export const draftsPlugin: Plugin = {
  name: 'Drafts',
  defineQueries: () => ({
    NoteWaitingFiles: {
      ...always,
      ...operation(new GraphQLList(WaitingFile), { note: 'ID' }, waitingFiles),
      description:
        'Files that the service has no room for yet. Until then, the note doesn’t have them as attachments.',
    },
  }),
  defineMutators: () => ({
    noteKeepDraft: operation(KeepResult, keepArgs, keepDraft),
    noteSaveDraft: operation(GenericMutationResult, { session: 'string' }, saveDraft),
    noteDropDraft: operation(GenericMutationResult, dropArgs, dropDraft),
    noteTakeDraft: operation(TakeResult, takeArgs, takeDraft),
  }),
};

/**
 * Puts a text that the service has refused back into the journal, for example because the account is full or the note
 * too large. If a later text based on it is waiting to be sent, that replaces it. `later` are the changes that wait to
 * be sent. Returns whether the change has been deleted from disk.
 */
export async function keepRefused(
  trc: Trace,
  store: GraphStore,
  mutation: PendingMutation,
  error: Error,
  later: readonly PendingMutation[],
): Promise<boolean> {
  const { mutationID, params, ids: made } = mutation;
  const keep = (body: (tx: KeyValueTransaction) => Promise<unknown> = async () => {}) =>
    store.pending.keepInstead(trc, mutationID, async (tx) => {
      await body(tx);
      return true;
    });
  if (isCalled(mutation, 'attachmentCreateInternal')) {
    const { noteLabel: _, ...file } = params;
    const session = `file-${mutationID}`;
    if (!isFull(error) || !(await keep((tx) => tx.setValue(trc, DRAFT_TABLE, fileKey(session), file))))
      return false;
    recoveryOf(store).waitForRoom(session);
    return true;
  }
  const { note = null, noteContent: text, prevNoteHash, graphPrevNoteHash, noteLabel, ...rest } = params;
  const isNew = isCalled(mutation, 'noteCreate');
  if (
    typeof text !== 'string' ||
    !(isNew || (isCalled(mutation, 'noteSetContent') && !params.isInternalUpdate))
  )
    return false;
  if (isNew) {
    // Its notebook is closed, and another note couldn't take its place, for example because there is no room.
    const ids = Object.values(made).map(([, id]) => id);
    if (params.noteSeed) ids.push(...(await idsFrom(trc, store, params.noteSeed as string)));
    const changes = later.filter((one) => ids.includes(one.params.note as string));
    const title = changes.findLast((one) => isCalled(one, 'noteSetLabel'))?.params;
    if (title) Object.assign(rest, { label: title.label, untitledNoteLabel: title.untitledNoteLabel });
    // Texts that were written into the note since will come back by themselves, and need its title.
    const texts = changes.filter((one) => isCalled(one, 'noteSetContent'));
    for (const one of texts) {
      one.params = { ...one.params, noteLabel: rest.label || rest.untitledNoteLabel };
      store.pending.save(one);
    }
    if (texts.length || (text === DEFAULT_NOTE_CONTENT && !rest.label)) return keep();
  }
  const textHash = md5(text);
  const next = later.find(
    (one) =>
      isCalled(one, 'noteSetContent') && one.params.note === note && one.params.prevNoteHash === textHash,
  );
  if (next) {
    // It now brings the refused words, too, so it is no longer only ticks.
    const { ticks: _, ...whole } = next.params;
    const linesBefore = marksOfBoth(rest.linesBefore, whole.linesBefore);
    const params = { ...whole, prevNoteHash, graphPrevNoteHash, linesBefore };
    // First, because if the disk fails, the next try must still find that one follows the other.
    store.pending.save({ ...next, params }, mutationID);
    next.params = params;
    return true;
  }
  const session = `${refusedName(textHash)}${mutationID}`;
  const place = { note, label: noteLabel || params.ownTitle || '', ...(isNew && { newNote: rest }) } as Place;
  const base = { text, hash: prevNoteHash ?? graphPrevNoteHash ?? textHash, isUnsaved: true } as Base;
  return keep(async (tx) => {
    await tx.setValue(trc, DRAFT_TABLE, placeKey(session), place);
    await tx.setValue(trc, DRAFT_TABLE, baseKey(session), base);
  });
}

/** Keeps a staged file until there is room for it, like one that the service has refused. */
export async function keepFile(
  trc: Trace,
  store: GraphStore,
  file: { stagedBlobID: string } & Record<string, unknown>,
): Promise<void> {
  const session = `file-${file.stagedBlobID}`;
  const keep = (tx: KeyValueTransaction) => tx.setValue(trc, DRAFT_TABLE, fileKey(session), file);
  await store.keyValues.transact(trc, 'keepFile', keep);
  recoveryOf(store).waitForRoom(session);
}
