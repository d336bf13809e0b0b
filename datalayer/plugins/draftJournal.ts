/**
 * What the editor's journal holds. Its records belong to sessions, one for each time that a note was open, since an editor
 * counts its revisions anew each time. A session has its place (the note), and, once the text was changed, a base with the
 * blocks that differ from it: as they are now, for a long block would soon fill the disk if each letter left one behind.
 *
 * A text that the service has refused has a session of its own, named after its hash. What was written on that text
 * contains it, and takes it along wherever it goes. So has a file that there was no room for.
 */
import { createLogger } from '../../core/logger';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import { applyBlockChanges, type BlockChanges, type ChangedBlock } from '../../qdml';
import { CoreEntityTypes } from '../contracts/constants';
import type { KeyValueTransaction } from '../contracts/graph';
import { DRAFT_TABLE } from '../engine/graph/keyValue';
import type { GraphStore } from '../engine/graph/store';
import { seededNoteID } from '../model/builders';
import { BLANK, heirSeed } from '../model/mutators/note';

const logger = createLogger('vellora:drafts');

export interface Place {
  /** Null as long as the note is only being made. */
  note: string | null;
  /** What it is made of. */
  newNote?: Record<string, unknown> | null;
  label: string;
  /** Of the text that was being saved when nobody was sure yet that it would be. */
  saving?: string;
}
/** The text that the first change builds on. */
export interface Base {
  text: string;
  /** Of the saved text that it was made of: itself, unless it isn't saved. */
  hash: string;
  /** Taken over from an earlier session, or refused. */
  isUnsaved?: boolean;
  /** Stores of earlier versions had it here. */
  label?: string;
}
export interface Title {
  label: string;
  untitledNoteLabel: string;
  revision: number;
}

/** What has changed since a base, without the blocks. */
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
export async function readDraft(trc: Trace, tx: KeyValueTransaction, session: string): Promise<Draft | null> {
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

  const refused = await findRefused(trc, tx, draft);
  if (refused) {
    draft.base = { ...(base ?? refused.base), hash: refused.base.hash, isUnsaved: true };
    draft.below = refused.keys;
  }
  return draft;
}
/**
 * The records of the refused text that a session goes on from, with the hash of what the note has in its place: that of its
 * base, or the new note that the session itself has made. Other new notes may have begun with the same text.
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
  (reader.read(null, noteRef(id))?.NodeFields.content as { hash?: string } | undefined)?.hash;
/** The note's text with its hash, null when it isn't on the device. */
export function contentOf(store: GraphStore, id: string): { text: string; hash: string } | null {
  const text = store.combined.readCached(null, noteRef(id), 'content.content')?.values['content.content'];
  const hash = hashOf(store.combined, id);
  return typeof text === 'string' && hash ? { text, hash } : null;
}
/** What the note that is made with this seed is called in each account. */
export const idsFrom = async (trc: Trace, store: GraphStore, noteSeed: string): Promise<string[]> =>
  [...(await store.getAllSyncContextMetadata(trc, null)).values()].map(({ userID }) =>
    seededNoteID(noteSeed, userID),
  );
/** The note that was made with this seed, in whichever account. */
export const madeFrom = async (trc: Trace, store: GraphStore, noteSeed: string): Promise<string | null> =>
  (await idsFrom(trc, store, noteSeed)).find((id) => store.combined.read(null, noteRef(id))) ?? null;
/**
 * A note that is made for a session has its id from the session's, whoever makes it. What was written before into a note
 * that was deleted elsewhere may stand in another one by now.
 */
export const noteOf = async (
  trc: Trace,
  store: GraphStore,
  { session, place }: Draft,
): Promise<string | null> =>
  place.note && store.combined.read(null, noteRef(place.note))
    ? place.note
    : ((await madeFrom(trc, store, session)) ??
      (place.note && (await madeFrom(trc, store, heirSeed(place.note)))));

/** Whether another text of this device alone stands in the note, which the service can't keep beside this one. */
export const isUnseen = (
  store: GraphStore,
  note: string,
  draft: Draft,
  steps: readonly string[] | null,
): boolean => {
  const stored = hashOf(store.combined, note);
  return !isBelow(stored, draft, steps) && stored !== hashOf(store.confirmed, note);
};
/** A save that came through before the end is what the rest was written on. */
export const isBelow = (
  stored: string | undefined,
  { base, place }: Draft,
  steps: readonly string[] | null,
): boolean =>
  stored === base?.hash ||
  stored === md5(BLANK) ||
  (stored !== undefined && stored === place.saving) ||
  Boolean(steps?.some((step) => md5(step) === stored));

/**
 * The text at each save that the editor tried, the last one at the end; none when the text wasn't changed, null when the
 * changes don't belong to a text that is known.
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
