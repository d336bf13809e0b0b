/**
 * The records of the editor's journal. They belong to sessions: one for each time that a note was open, since an editor
 * starts counting revisions anew each time. A session has a place (the note). Once the text was changed, it also has a
 * base and the blocks that differ from it. Only their present state is kept: if each letter left a version behind, a
 * long block would soon fill the disk.
 *
 * A text that the service has refused has its own session, named after its hash. Text that was written on top of it
 * contains it, and takes it along wherever it goes. A file for which there was no room has its own session, too.
 */
import { createLogger } from '../../core/logger';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import { seededNoteID } from '../../protocol/ids';
import { applyBlockChanges, type BlockChanges, type ChangedBlock } from '../../qdml';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { KeyValueTransaction, Watcher } from '../contracts/graph';
import { DRAFT_TABLE } from '../engine/graph/keyValue';
import type { GraphStore } from '../engine/graph/store';
import { filesOf } from '../model/belongings';
import { isPlaceholder, type NoteLookup, noteForWords } from '../model/heir';
import { isOfOthers } from '../model/newNote';

const logger = createLogger('vellora:drafts');

export interface Place {
  /** Null as long as the note is still being created. */
  note: string | null;
  /** What the new note is created from. */
  newNote?: Record<string, unknown> | null;
  label: string;
  /** The hash of a text that was being saved, in case the answer gets lost. */
  saving?: string;
  /** The note's files, in case it is gone when the text is saved. */
  files?: readonly object[];
}
/** The text on which the first change is based. */
export interface Base {
  text: string;
  /** The hash of the last saved text below this one. If this text is saved, it is its own. */
  hash: string;
  /** Taken over from an earlier session, or refused. */
  isUnsaved?: boolean;
}
export interface Title {
  label: string;
  untitledNoteLabel: string;
  revision: number;
}

/** A change since a base, without the blocks. */
export type Shape = Omit<BlockChanges, 'blocks' | 'removed'>;

const digits = (n: number) => String(n).padStart(9, '0');
export const placeKey = (session: string) => `${session} place`;
export const baseKey = (session: string) => `${session} base`;
export const titleKey = (session: string) => `${session} title`;
export const shapeKey = (session: string, base: number) => `${session} ${digits(base)} shape`;
export const blockKey = (session: string, base: number, id: number) =>
  `${session} ${digits(base)} block ${id}`;
export const fileKey = (session: string) => `${session} file`;
export const isFile = (session: string) => session.startsWith('file-');
export const sessionOf = (key: string) => key.slice(0, key.indexOf(' '));
export const refusedName = (textHash: string) => `refused-${textHash}-`;
export const isRefused = (session: string) => session.startsWith('refused-');

export interface Draft {
  session: string;
  /** The keys of all its records. `below` has those of a refused text on which it is based. */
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
export async function readDraft(trc: Trace, tx: KeyValueTransaction, session: string): Promise<Draft | null> {
  const keys = await keysOf(trc, tx, session);
  if (!keys.length) return null;
  const values = await tx.batchGetValues(trc, null, DRAFT_TABLE, keys);
  const base = values.get(baseKey(session)) as Base | undefined;
  const place = (values.get(placeKey(session)) as Place | undefined) ?? { note: null, label: '' };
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
  }
  for (const { base: start, order, blocks: own } of draft.changes) {
    const found = blocks.get(digits(start));
    // In the order of the note, in case the text around them is lost.
    for (const id of order ?? found?.keys() ?? []) {
      const block = typeof id === 'number' && found?.get(id);
      if (block) own.push(block);
    }
  }

  const refused = await findRefused(trc, tx, draft);
  if (refused) {
    draft.base = { ...(base ?? refused.base), hash: refused.base.hash, isUnsaved: true };
    draft.below = refused.keys;
  }
  return draft;
}
/**
 * Finds the refused text on which a session is based, and the hash that the note has instead: that of the session's
 * base, or of the new note that the session itself has created. Other new notes may have begun with the same text.
 */
async function findRefused(
  trc: Trace,
  tx: KeyValueTransaction,
  { session, place, base }: Draft,
): Promise<{ keys: string[]; base: Base } | null> {
  for (const key of await tx.getKeys(trc, null, DRAFT_TABLE)) {
    if (!isRefused(key) || !key.endsWith(' base')) continue;
    const name = sessionOf(key);
    const other = await tx.getValue<Place>(trc, null, DRAFT_TABLE, placeKey(name));
    const isBase = base && place.note && other?.note === place.note && key.startsWith(refusedName(base.hash));
    if (!isBase && other?.newNote?.noteSeed !== session) continue;
    const below = await tx.getValue<Base>(trc, null, DRAFT_TABLE, key);
    if (below) return { keys: [placeKey(name), key], base: below };
  }
  return null;
}

export const noteRef = (id: string) => ({ id, type: CoreEntityTypes.Note });
export const hashOf = (reader: GraphStore['combined'], id: string): string | undefined =>
  reader.read(null, noteRef(id))?.NodeFields.content?.hash;
/** The note's text and its hash. Null if it isn't on the device. */
export function contentOf(store: GraphStore, id: string): { text: string; hash: string } | null {
  const text = store.combined.readCached(null, noteRef(id), 'content.content')?.values['content.content'];
  const hash = hashOf(store.combined, id);
  return typeof text === 'string' && hash ? { text, hash } : null;
}
export function filesAt(store: GraphStore, id: string): readonly object[] {
  const attachments = store.combined.read(null, noteRef(id))?.outputs.attachments ?? {};
  const nodes = Object.values(attachments).map(({ dstID, dstType }) =>
    store.combined.read(null, { id: dstID, type: dstType }),
  );
  return filesOf(id, nodes);
}
/** The ids that a note created with this seed would have in each account. */
export const idsFrom = async (trc: Trace, store: GraphStore, noteSeed: string): Promise<string[]> =>
  [...(await store.getAllSyncContextMetadata(trc, null)).values()].map(({ userID }) =>
    seededNoteID(noteSeed, userID),
  );
/** The note that the user has created with this seed, in any account. */
export async function madeFrom(trc: Trace, store: GraphStore, noteSeed: string): Promise<string | null> {
  const user = await store.getSyncContextMetadata(trc, null, PERSONAL_USER_CONTEXT);
  const notes = (await idsFrom(trc, store, noteSeed)).map((id) => store.combined.read(null, noteRef(id)));
  return notes.find((note) => note && !isOfOthers(note, user!.userID))?.id ?? null;
}
/** Whether something that was typed in the note isn't saved yet. */
export const isInJournal = (trc: Trace, { keyValues }: GraphStore, note: string): Promise<boolean> =>
  keyValues.transact(trc, 'findDraft', async (tx) => {
    const keys = (await tx.getKeys(trc, null, DRAFT_TABLE)).filter((key) => key === placeKey(sessionOf(key)));
    const places = await tx.batchGetValues<Place>(trc, null, DRAFT_TABLE, keys);
    return [...places.values()].some((place) => place.note === note);
  });
/** For `standInFor`: what the screens show. */
export async function notesShown(
  trc: Trace,
  store: GraphStore,
  watcher: Watcher | null = null,
): Promise<NoteLookup> {
  const accounts = await store.getAllSyncContextMetadata(trc, null);
  const own = [PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT].flatMap((name) => accounts.get(name) ?? []);
  const owners = own.map(({ userID }) => userID);
  return { owners, find: (id) => store.combined.read(watcher, noteRef(id)) };
}
/**
 * The note of a session. One that is created for a session has an id that comes from the session's, whoever creates it.
 * If the original note was deleted elsewhere, earlier text may have gone into a new note. If it was moved out of a business,
 * it lies in the trash there, and the text belongs to the note that it has become.
 */
export async function noteOf(
  trc: Trace,
  store: GraphStore,
  { session, place: { note } }: Pick<Draft, 'session' | 'place'>,
): Promise<string | null> {
  const found = note && (await noteForWords(await notesShown(trc, store), note));
  const isThere = note && store.combined.read(null, noteRef(note));
  return isThere ? found : ((await madeFrom(trc, store, session)) ?? found);
}

/** Whether the note has another text that only this device knows. The service can't keep that beside this one. */
export const isUnseen = (
  store: GraphStore,
  note: string,
  draft: Draft,
  steps: readonly string[] | null,
): boolean => {
  const stored = hashOf(store.combined, note);
  return !isBelow(stored, draft, steps) && stored !== hashOf(store.confirmed, note);
};
/**
 * Whether the stored text is one on which the session's text is based, such as a save that succeeded before the app
 * ended.
 */
export const isBelow = (
  stored: string | undefined,
  { base, place }: Draft,
  steps: readonly string[] | null,
): boolean =>
  stored === base?.hash ||
  isPlaceholder(stored, steps?.at(-1) ?? '') ||
  (stored !== undefined && stored === place.saving) ||
  Boolean(steps?.some((step) => md5(step) === stored));

/**
 * The text at each save that the editor tried, with the present one at the end. Empty if the text wasn't changed. Null
 * if the changes don't fit a known text.
 */
export function stepsOf({ base, changes }: Draft): string[] | null {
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
