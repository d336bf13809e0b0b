/**
 * The journal of the editor: what is typed reaches the disk within a moment and long before it is saved. A save takes it
 * out again; what is left at the next start is made up for then.
 *
 * Its records belong to sessions, one for each time that a note was open, since an editor counts its revisions anew each
 * time. A session has its place (the note), and, once the text was changed, a base with the blocks that differ from it: as
 * they are now, for a long block would soon fill the disk if each letter left one behind.
 *
 * A text that the service has refused has a session of its own, named after its hash. What was written on that text
 * contains it, and takes it along wherever it goes. So has a file that there was no room for.
 */
import { NotFoundError, NoUserError, PermissionError, ServiceError } from '../../core/errors';
import { createLogger } from '../../core/logger';
import { md5 } from '../../core/md5';
import { createTraceContext, type Trace } from '../../core/trace';
import {
  applyBlockChanges,
  type BlockChanges,
  type ChangedBlock,
  changedText,
  DEFAULT_NOTE_CONTENT,
} from '../../qdml';
import { ACCOUNT_LIMITS_REF, CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { KeyValueTransaction, PendingMutation } from '../contracts/graph';
import type { GraphDatabase, Plugin, ResolverContext } from '../contracts/plugins';
import { DRAFT_TABLE } from '../engine/graph/keyValue';
import type { GraphStore } from '../engine/graph/store';
import { validateDB } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { schemaToGraphQLArgs, schemaToGraphQLType } from '../engine/surface/types';
import { seededNoteID } from '../model/builders';
import { BLANK, heirSeed } from '../model/mutators/note';

const logger = createLogger('vellora:drafts');

interface Place {
  /** Null as long as the note is only being made. */
  note: string | null;
  /** What it is made of. */
  newNote?: Record<string, unknown> | null;
  label: string;
}
/** The text that the first change builds on. */
interface Base {
  text: string;
  /** Of the saved text that it was made of: itself, unless it isn't saved. */
  hash: string;
  /** Taken over from an earlier session, or refused. */
  isUnsaved?: boolean;
  /** Stores of earlier versions had it here. */
  label?: string;
}
interface Title {
  label: string;
  untitledNoteLabel: string;
  revision: number;
}

/** What has changed since a base, without the blocks. */
type Shape = Omit<BlockChanges, 'blocks' | 'removed'>;

const digits = (n: number) => String(n).padStart(9, '0');
const placeKey = (session: string) => `${session} place`;
const baseKey = (session: string) => `${session} base`;
const titleKey = (session: string) => `${session} title`;
const shapeKey = (session: string, base: number) => `${session} ${digits(base)} shape`;
const blockKey = (session: string, base: number, id: number) => `${session} ${digits(base)} block ${id}`;
const fileKey = (session: string) => `${session} file`;
const isFile = (session: string) => session.startsWith('file-');
const sessionOf = (key: string) => key.slice(0, key.indexOf(' '));
const refusedName = (textHash: string) => `refused-${textHash}-`;
const isRefused = (session: string) => session.startsWith('refused-');

interface Draft {
  session: string;
  /** Of all its records; those of a refused text below it are in `below`. */
  keys: readonly string[];
  below: readonly string[];
  place: Place;
  base?: Base;
  /** One for each base. */
  changes: BlockChanges[];
  title?: Title;
}

async function keysOf(trc: Trace, tx: KeyValueTransaction, session: string): Promise<string[]> {
  return (await tx.getKeys(trc, null, DRAFT_TABLE)).filter((key) => sessionOf(key) === session).sort();
}
async function readDraft(trc: Trace, tx: KeyValueTransaction, session: string): Promise<Draft | null> {
  const keys = await keysOf(trc, tx, session);
  if (!keys.length) return null;
  const values = await tx.batchGetValues(trc, null, DRAFT_TABLE, keys);
  const base = values.get(baseKey(session)) as Base | undefined;
  // Earlier versions had one session for each note, named after it.
  const place = (values.get(placeKey(session)) as Place) ?? { note: session, label: base?.label ?? '' };
  const draft: Draft = { session, keys, below: [], place, ...(base && { base }), changes: [] };
  const blocks = new Map<string, Map<number, ChangedBlock>>();
  for (const [key, value] of values) {
    const [, kind = '', part] = key.split(' ');
    if (kind === 'title') draft.title = value as Title;
    else if (part === 'block') {
      const block = value as ChangedBlock;
      const found = blocks.get(kind);
      if (found) found.set(block.id, block);
      else blocks.set(kind, new Map([[block.id, block]]));
    } else if (part === 'shape') draft.changes.push({ ...(value as Shape), blocks: [], removed: [] });
    else if (part) draft.changes.push(value as BlockChanges);
  }
  for (const { base: start, order, blocks: own } of draft.changes) {
    const found = blocks.get(digits(start));
    // As they follow each other in the note, should the text around them be lost.
    for (const id of order ?? found?.keys() ?? []) {
      const block = typeof id === 'number' && found?.get(id);
      if (block) own.push(block);
    }
  }

  if (base) {
    const refused = await findRefused(trc, tx, base.hash, place.note);
    if (refused) {
      draft.base = { ...base, hash: refused.hash, isUnsaved: true };
      draft.below = refused.keys;
    }
  }
  return draft;
}
/** The records of a note's refused text, and the hash of what the note has in its place. */
async function findRefused(
  trc: Trace,
  tx: KeyValueTransaction,
  textHash: string,
  note: string | null,
): Promise<{ keys: string[]; hash: string } | null> {
  for (const key of await tx.getKeys(trc, null, DRAFT_TABLE)) {
    if (!key.startsWith(refusedName(textHash)) || !key.endsWith(' base')) continue;
    const session = sessionOf(key);
    const place = await tx.getValue<Place>(trc, null, DRAFT_TABLE, placeKey(session));
    const base = await tx.getValue<Base>(trc, null, DRAFT_TABLE, key);
    if (place?.note === note && base) return { keys: [placeKey(session), key], hash: base.hash };
  }
  return null;
}

const noteRef = (id: string) => ({ id, type: CoreEntityTypes.Note });
const hashOf = (reader: GraphStore['combined'], id: string): string | undefined =>
  (reader.read(null, noteRef(id))?.NodeFields.content as { hash?: string } | undefined)?.hash;
/** The note's text with its hash, null when it isn't on the device. */
function contentOf(store: GraphStore, id: string): { text: string; hash: string } | null {
  const text = store.combined.readCached(null, noteRef(id), 'content.content')?.values['content.content'];
  const hash = hashOf(store.combined, id);
  return typeof text === 'string' && hash ? { text, hash } : null;
}
const storeOf = (context: ResolverContext) => validateDB(context).storage as GraphStore;

/** An editor may outlast its account's time on screen; the next person must not get what it still says. */
async function checkOwner(trc: Trace, store: GraphStore, owner: number | null | undefined): Promise<void> {
  const userID = (await store.getSyncContextMetadata(trc, null, PERSONAL_USER_CONTEXT))?.userID;
  if (owner && userID && owner !== userID) throw new NoUserError('Written in the editor of another account');
}

/** What the note that is made with this seed is called in each account. */
const idsFrom = async (trc: Trace, store: GraphStore, noteSeed: string): Promise<string[]> =>
  [...(await store.getAllSyncContextMetadata(trc, null)).values()].map(({ userID }) =>
    seededNoteID(noteSeed, userID),
  );
/** The note that was made with this seed, in whichever account. */
const madeFrom = async (trc: Trace, store: GraphStore, noteSeed: string): Promise<string | null> =>
  (await idsFrom(trc, store, noteSeed)).find((id) => store.combined.read(null, noteRef(id))) ?? null;
/**
 * A note that is made for a session has its id from the session's, whoever makes it. What was written before into a note
 * that was deleted elsewhere may stand in another one by now.
 */
const noteOf = async (trc: Trace, store: GraphStore, { session, place }: Draft): Promise<string | null> =>
  place.note && store.combined.read(null, noteRef(place.note))
    ? place.note
    : ((await madeFrom(trc, store, session)) ??
      (place.note && (await madeFrom(trc, store, heirSeed(place.note)))));

/** Whether another text of this device alone stands in the note, which the service can't keep beside this one. */
const isUnseen = (
  store: GraphStore,
  note: string,
  { base }: Draft,
  steps: readonly string[] | null,
): boolean => {
  const stored = hashOf(store.combined, note);
  return !isBelow(stored, base, steps) && stored !== hashOf(store.confirmed, note);
};
/** A save that came through before the end is what the rest was written on. */
const isBelow = (stored: string | undefined, base: Base | undefined, steps: readonly string[] | null) =>
  stored === base?.hash || stored === md5(BLANK) || Boolean(steps?.some((step) => md5(step) === stored));

interface KeepArgs {
  session: string;
  owner?: number | null;
  note?: string | null;
  label?: string | null;
  newNote?: Record<string, unknown> | null;
  baseHash?: string | null;
  baseText?: string | null;
  changes?: BlockChanges | null;
  title?: Title | null;
}
interface DropArgs {
  session: string;
  note: string;
  revision?: number | null;
  hash?: string | null;
  title?: number | null;
}

export const draftsPlugin: Plugin = {
  name: 'Drafts',
  defineMutators: () => ({
    /** Answers false when it doesn't know the text that the changes build on, which must then be given. */
    noteKeepDraft: {
      type: schemaToGraphQLType({ isKept: 'boolean' }, 'NoteKeepDraftResult', false),
      args: schemaToGraphQLArgs({
        session: 'string',
        owner: 'number?',
        note: 'ID?',
        label: 'string?',
        newNote: 'unknown',
        baseHash: 'string?',
        baseText: 'string?',
        changes: 'unknown',
        title: 'unknown',
      }),
      async resolve(_parent, given: KeepArgs, context) {
        const { session, note = null, newNote, changes, title } = given;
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
            const label = given.label || ((note && store.combined.read(null, noteRef(note))?.label) ?? '');
            await set(placeKey(session), { note, newNote, label } satisfies Place);
          }
          if (title) await set(titleKey(session), title);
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
      },
    },
    /** Saves what the journal holds of an editor that is gone; fails when it can't, and keeps it. */
    noteSaveDraft: {
      type: GenericMutationResult,
      args: schemaToGraphQLArgs({ session: 'string' }),
      async resolve(_parent, { session }: { session: string }, context) {
        const db = validateDB(context);
        const runMutator: RunMutator = (trc, name, params) => db.runMutator(trc, name, params);
        await saveOrLeave(context.trc, storeOf(context), runMutator, session);
        return { success: true };
      },
    },
    /** The text of that revision is saved, or the title. */
    noteDropDraft: {
      type: GenericMutationResult,
      args: schemaToGraphQLArgs({
        session: 'string',
        note: 'ID',
        revision: 'number?',
        hash: 'string?',
        title: 'number?',
      }),
      async resolve(_parent, { session, note, revision, hash, title }: DropArgs, context) {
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
            // Newer changes need the saved text below them; without it the whole chain stays.
            if (!isNewer || saved?.hash === hash) {
              for (const key of draft.keys) if (Number(key.split(' ')[1]) < revision) old.add(key);
              for (const key of draft.below) old.add(key);
              if (saved) await tx.setValue(trc, DRAFT_TABLE, baseKey(session), saved satisfies Base);
              else old.add(baseKey(session));
            }
          }
          if (draft.keys.every((key) => key === placeKey(session) || old.has(key)))
            old.add(placeKey(session));
          // The rest must know it, should the note be gone by the time that it is saved.
          else if (old.has(titleKey(session))) {
            const place: Place = { ...draft.place, label: draft.title!.label };
            await tx.setValue(trc, DRAFT_TABLE, placeKey(session), place);
          }
          for (const key of old) await tx.removeValue(trc, DRAFT_TABLE, key);
        });
        return { success: true };
      },
    },
    /** Hands what couldn't be saved of a note to the session that opens it now; `hash` is of the saved text below it. */
    noteTakeDraft: {
      type: schemaToGraphQLType(
        { text: 'string?', hash: 'string?', label: 'string?' },
        'NoteTakeDraftResult',
        false,
      ),
      args: schemaToGraphQLArgs({ note: 'ID', session: 'string' }),
      async resolve(_parent, { note, session }: { note: string; session: string }, context) {
        const store = storeOf(context);
        const { trc } = context;
        return store.keyValues.transact(trc, 'takeDraft', async (tx) => {
          const sessions = new Set((await tx.getKeys(trc, null, DRAFT_TABLE)).map(sessionOf));
          sessions.delete(session);
          // The newest first; a refused text is older than what was written on it.
          const order = [...sessions].sort().reverse();
          for (const earlier of [...order.filter((name) => !isRefused(name)), ...order.filter(isRefused)]) {
            const draft = await readDraft(trc, tx, earlier);
            if (!draft || (await noteOf(trc, store, draft)) !== note) continue;
            const steps = stepsOf(draft);
            const text = steps?.at(-1) ?? null;
            const { title } = draft;
            // What doesn't fit (any more) is for the next start, which makes a note of it.
            if (steps === null || (text !== null && isUnseen(store, note, draft, steps))) continue;
            if (text === null && !title) continue;
            const hash = text === null ? null : draft.base!.hash;
            const set = (key: string, value: unknown) => tx.setValue(trc, DRAFT_TABLE, key, value);
            await set(placeKey(session), { ...draft.place, note } satisfies Place);
            if (hash !== null)
              await set(baseKey(session), { text: text!, hash, isUnsaved: true } satisfies Base);
            if (title) await set(titleKey(session), { ...title, revision: 0 } satisfies Title);
            for (const key of [...draft.keys, ...draft.below]) await tx.removeValue(trc, DRAFT_TABLE, key);
            return { text, hash, label: title?.label ?? null };
          }
          return { text: null, hash: null, label: null };
        });
      },
    },
  }),
};

/**
 * A text that the service refuses, since the account is full or the note too large, comes back into the journal; unless one
 * that was written on it is on its way, which then takes its place. `later` is what waits to be sent.
 */
export async function keepRefused(
  trc: Trace,
  store: GraphStore,
  { mutationID, name, params }: PendingMutation,
  error: Error,
  later: readonly PendingMutation[],
): Promise<void> {
  if (name === 'attachmentCreateInternal' && isFull(error)) {
    const { noteLabel: _, ...file } = params;
    await store.keyValues.transact(trc, 'keepRefused', (tx) =>
      tx.setValue(trc, DRAFT_TABLE, fileKey(`file-${mutationID}`), file),
    );
    return;
  }
  const { note = null, noteContent: text, prevNoteHash, graphPrevNoteHash, noteLabel, ...rest } = params;
  const isNew = name === 'noteCreate';
  if (typeof text !== 'string' || !(isNew || (name === 'noteSetContent' && !params.isInternalUpdate))) return;
  if (isNew) {
    const ids = params.noteSeed ? await idsFrom(trc, store, params.noteSeed as string) : [];
    const changes = later.filter((one) => ids.includes(one.params.note as string));
    const title = changes.findLast((one) => one.name === 'noteSetLabel')?.params;
    if (title) Object.assign(rest, { label: title.label, untitledNoteLabel: title.untitledNoteLabel });
    // What was written into the note since comes back by itself, and needs its title.
    const texts = changes.filter((one) => one.name === 'noteSetContent');
    for (const one of texts) {
      one.params = { ...one.params, noteLabel: rest.label || rest.untitledNoteLabel };
      store.savePending(one);
    }
    if (texts.length || (text === DEFAULT_NOTE_CONTENT && !rest.label)) return;
  }
  const textHash = md5(text);
  const next = later.find(
    (one) =>
      one.name === 'noteSetContent' && one.params.note === note && one.params.prevNoteHash === textHash,
  );
  if (next) {
    next.params = { ...next.params, prevNoteHash, graphPrevNoteHash };
    store.savePending(next);
    return;
  }
  const session = `${refusedName(textHash)}${mutationID}`;
  const place = { note, label: noteLabel ?? '', ...(isNew && { newNote: rest }) } as Place;
  const base = { text, hash: prevNoteHash ?? graphPrevNoteHash ?? textHash, isUnsaved: true } as Base;
  await store.keyValues.transact(trc, 'keepRefused', async (tx) => {
    await tx.setValue(trc, DRAFT_TABLE, placeKey(session), place);
    await tx.setValue(trc, DRAFT_TABLE, baseKey(session), base);
  });
}

const isFull = (error: Error): boolean =>
  error instanceof ServiceError && ['LIMIT_REACHED', 'QUOTA_REACHED'].includes(error.errorType);

type RunMutator = GraphDatabase['runMutator'];

/** The title of what the journal holds of the file's note and shows the file, null when there is no such text. */
async function labelOfTextWith(
  trc: Trace,
  store: GraphStore,
  { noteID, hash }: Record<string, unknown>,
): Promise<string | null> {
  return store.keyValues.transact(trc, 'findText', async (tx) => {
    for (const session of new Set((await tx.getKeys(trc, null, DRAFT_TABLE)).map(sessionOf))) {
      const draft = isFile(session) ? null : await readDraft(trc, tx, session);
      if (!draft || draft.place.note !== noteID) continue;
      const text = stepsOf(draft)?.at(-1) ?? changedText(draft.changes);
      if (text.includes(String(hash))) return draft.title?.label ?? draft.place.label;
    }
    return null;
  });
}

/** Its bytes are still where they waited for the first try. */
async function saveFile(
  trc: Trace,
  store: GraphStore,
  runMutator: RunMutator,
  session: string,
): Promise<void> {
  const key = fileKey(session);
  const file = await store.keyValues.getValue<Record<string, unknown>>(trc, null, DRAFT_TABLE, key);
  try {
    if (file) await runMutator(trc, 'attachmentCreateInternal', file);
  } catch (error) {
    if (!(error instanceof NotFoundError)) throw error;
    const label = await labelOfTextWith(trc, store, file!);
    if (label === null) logger.warn('A file went with its note', error);
    else await runMutator(trc, 'attachmentCreateInternal', { ...file, ownTitle: label });
  }
  await store.keyValues.transact(trc, 'dropFile', (tx) => tx.removeValue(trc, DRAFT_TABLE, key));
}

/** Sessions whose editors are gone and that couldn't be saved. */
const left = new WeakMap<GraphStore, Set<string>>();
function leftOf(store: GraphStore): Set<string> {
  let sessions = left.get(store);
  if (!sessions) left.set(store, (sessions = new Set()));
  return sessions;
}

/** Saves what the last run had no time for. */
export async function recoverDrafts(trc: Trace, store: GraphStore, runMutator: RunMutator): Promise<void> {
  const keys = await store.keyValues.transact(trc, 'findDrafts', (tx) => tx.getKeys(trc, null, DRAFT_TABLE));
  await saveAll(trc, store, runMutator, new Set(keys.map(sessionOf)));
}
async function saveAll(
  trc: Trace,
  store: GraphStore,
  runMutator: RunMutator,
  given: ReadonlySet<string>,
): Promise<void> {
  const sessions = [...given].sort();
  // A file comes before the text that shows it.
  for (const session of [...sessions.filter(isFile), ...sessions.filter((each) => !isFile(each))])
    await saveOrLeave(trc, store, runMutator, session).catch((error) =>
      logger.error(`What was typed in ${session} couldn't be saved yet; it is kept`, error),
    );
}
async function saveOrLeave(
  trc: Trace,
  store: GraphStore,
  runMutator: RunMutator,
  session: string,
): Promise<void> {
  const room = roomOf(store);
  try {
    await (isFile(session) ? saveFile : saveDraft)(trc, store, runMutator, session);
  } catch (error) {
    // The news of more room may have come just now.
    if (roomOf(store) !== room) return saveOrLeave(trc, store, runMutator, session);
    leftOf(store).add(session);
    throw error;
  }
}
function roomOf(store: GraphStore): string {
  const { Limits, Counts } = store.confirmed.read(null, ACCOUNT_LIMITS_REF)?.NodeFields ?? {};
  return JSON.stringify([
    Limits,
    (Counts as { userUploadedAmount?: number } | undefined)?.userUploadedAmount,
  ]);
}

/** What the account had no room for is saved as soon as it has: nobody may open its note, or can, before it is made. */
export function saveWhenThereIsRoom(store: GraphStore, runMutator: RunMutator): () => void {
  let known = roomOf(store);
  let turn = Promise.resolve();
  return store.onCommit((reached) => {
    if (!reached.has(store.space.slots.get(ACCOUNT_LIMITS_REF.type, ACCOUNT_LIMITS_REF.id))) return;
    const now = roomOf(store);
    const sessions = leftOf(store);
    if (now === known) return;
    known = now;
    if (!sessions.size) return;
    const again = new Set(sessions);
    sessions.clear();
    turn = turn.then(() => saveAll(createTraceContext('drafts'), store, runMutator, again));
  });
}

async function saveDraft(
  trc: Trace,
  store: GraphStore,
  runMutator: RunMutator,
  session: string,
): Promise<void> {
  for (;;) {
    const draft = await store.keyValues.transact(trc, 'readDraft', (tx) => readDraft(trc, tx, session));
    if (!draft) return;
    await save(trc, store, runMutator, draft);
    const isAll = await store.keyValues.transact(trc, 'dropDraft', async (tx) => {
      // What has come in meanwhile builds on the rest.
      if (revisionsOf(await readDraft(trc, tx, session)) !== revisionsOf(draft)) return false;
      for (const key of [...draft.keys, ...draft.below]) await tx.removeValue(trc, DRAFT_TABLE, key);
      return true;
    });
    if (isAll) return;
  }
}

const revisionsOf = (draft: Draft | null): string =>
  [draft?.title, ...(draft?.changes ?? [])].map((record) => record?.revision).join();

/**
 * The text at each save that the editor tried, the last one at the end; none when the text wasn't changed, null when the
 * changes don't belong to a text that is known.
 */
function stepsOf({ base, changes }: Draft): string[] | null {
  if (!changes.length) return base?.isUnsaved ? [base.text] : [];
  if (!base) return null;
  const steps = [base.text];
  try {
    for (const start of new Set(changes.map((record) => record.base)))
      steps.push(
        applyBlockChanges(
          steps.at(-1)!,
          changes.filter((record) => record.base === start),
        ),
      );
    return steps;
  } catch (error) {
    logger.error('The journal of a note has a gap', error);
    return null;
  }
}

/** As everywhere, what was written after the note had gone to the trash brings it back, and its files with it. */
async function writeNote(
  trc: Trace,
  store: GraphStore,
  runMutator: RunMutator,
  name: string,
  change: { note: string } & Record<string, unknown>,
): Promise<void> {
  const { note } = change;
  const isTrashed = Boolean(store.combined.read(null, noteRef(note))?.NodeFields.deleted);
  if (isTrashed) await runMutator(trc, 'noteRestore', { note });
  try {
    await runMutator(trc, name, change);
  } catch (error) {
    if (isTrashed) await runMutator(trc, 'noteDelete', { note });
    throw error;
  }
}

async function save(trc: Trace, store: GraphStore, runMutator: RunMutator, draft: Draft): Promise<void> {
  const { session, place, base, changes, title } = draft;
  const steps = stepsOf(draft);
  const text = steps ? steps.at(-1) : changedText(changes);
  if (text === undefined && !title) return;
  logger.info(`Saving what was typed in ${session} and not saved by its editor`);

  /** The id comes from the seed: if the program ends before the journal is emptied, there is still one note. */
  const create = (noteSeed: string) =>
    runMutator(trc, 'noteCreate', {
      label: place.label,
      ...place.newNote,
      ...(title && { label: title.label, untitledNoteLabel: title.untitledNoteLabel }),
      noteContent: text ?? base?.text ?? DEFAULT_NOTE_CONTENT,
      noteSeed,
    });
  const note = await noteOf(trc, store, draft);
  if (!note) {
    // The note was deleted elsewhere, or never made; the words that were written here are worth a note.
    if (text !== undefined || !place.note) await create(session);
    return;
  }
  const stored = hashOf(store.combined, note);
  if (text !== undefined && md5(text) !== stored) {
    const copy = async () => {
      const noteSeed = `${session} copy`;
      const made = await madeFrom(trc, store, noteSeed);
      if (made) await runMutator(trc, 'noteSetContent', { note: made, noteContent: text });
      else await create(noteSeed);
    };
    if (!steps || isUnseen(store, note, draft, steps)) return copy();
    try {
      const prevNoteHash = isBelow(stored, base, steps) ? stored : base!.hash;
      await writeNote(trc, store, runMutator, 'noteSetContent', { note, noteContent: text, prevNoteHash });
    } catch (error) {
      if (!(error instanceof PermissionError || error instanceof NotFoundError)) throw error;
      return copy();
    }
  }
  if (title) {
    const { label, untitledNoteLabel } = title;
    await writeNote(trc, store, runMutator, 'noteSetLabel', { note, label, untitledNoteLabel });
  }
}
