import { SNARFER_NOTE_HEAD, SNARFER_NOTE_TAIL } from './QDMLUtil';
import { isBlockName } from './tree';

/** One top-level block whose text differs from the base text. */
export interface ChangedBlock {
  id: number;
  /** Its index in `order`. */
  position: number;
  text: string;
}

/**
 * What an editor changed in a text, small enough to be kept at every keystroke. The whole text is `order` read from
 * left to right: a pair is a stretch of the base text, a number the id of a changed block.
 */
export interface BlockChanges {
  /** Revision of the base text: the text last loaded into the editor or last taken from it by a snapshot. */
  base: number;
  /** In UTF-16 units; changes must not be applied to another text. */
  baseLength: number;
  revision: number;
  /** Blocks that changed since the last record. */
  blocks: ChangedBlock[];
  /** Ids that no longer stand in `order`. */
  removed: number[];
  /** Only when it differs from the last record with the same base, so always in the first one. */
  order?: (number | [from: number, to: number])[];
}

/** Two records of the same base as one, the later one given second. */
export function mergeBlockChanges(earlier: BlockChanges, later: BlockChanges): BlockChanges {
  if (earlier.base !== later.base) throw new Error('Changes of different base texts');
  const gone = new Set(later.removed);
  const blocks = new Map<number, ChangedBlock>();
  for (const block of earlier.blocks) if (!gone.has(block.id)) blocks.set(block.id, block);
  for (const block of later.blocks) blocks.set(block.id, block);
  const order = later.order ?? earlier.order;
  return { ...later, blocks: [...blocks.values()], removed: [], ...(order && { order }) };
}

/**
 * The text after all changes, given in the order in which the editor sent them. A record whose base is newer than
 * that of the record before it builds on the text reached so far. Throws when a record doesn't belong to the text.
 */
export function applyBlockChanges(base: string, changes: readonly BlockChanges[]): string {
  let text = base;
  for (let i = 0; i < changes.length; ) {
    let merged = changes[i++]!;
    while (i < changes.length && changes[i]!.base === merged.base)
      merged = mergeBlockChanges(merged, changes[i++]!);
    text = applyMerged(text, merged);
  }
  return text;
}

/** The changed blocks as a text of their own, for changes whose base text is lost. */
export function changedText(changes: readonly BlockChanges[]): string {
  const blocks = new Map<string, string>();
  for (const { base, blocks: changed, removed } of changes) {
    for (const id of removed) blocks.delete(`${base} ${id}`);
    // The start and the end of the note are written anew below.
    for (const { id, text } of changed)
      if (!/<\/?qd-note\b/i.test(text)) blocks.set(`${base} ${id}`, ownLine(text));
  }
  return SNARFER_NOTE_HEAD + [...blocks.values()].join('') + SNARFER_NOTE_TAIL;
}

/** A part of a list or table may come without a block element around it. It gets one, so that it stays a line of its own. */
function ownLine(text: string): string {
  const name = /^\s*<\/?([\w-]+)/.exec(text)?.[1]?.toLowerCase();
  return name && isBlockName(name) ? text : `<div>${text}</div>`;
}

function applyMerged(base: string, { baseLength, blocks, order }: BlockChanges): string {
  if (!order || baseLength !== base.length) throw new Error('Changes of another text');
  const texts = new Map(blocks.map((block) => [block.id, block.text]));
  return order
    .map((piece) => {
      if (typeof piece !== 'number') return base.slice(piece[0], piece[1]);
      const text = texts.get(piece);
      if (text === undefined) throw new Error(`Changed block ${piece} is missing`);
      return text;
    })
    .join('');
}
