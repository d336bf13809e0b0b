import { Fragment, type NodeType, type Node as PMNode, type ResolvedPos, Slice } from 'prosemirror-model';
import { type EditorState, Selection, TextSelection } from 'prosemirror-state';
import type { Mapping } from 'prosemirror-transform';
import { joinTexts, marksOf } from '../../../qdml';
import { N, schema } from '../schema';
import { isSpare } from './blocks';
import { MovingSelection } from './MovingSelection';
import { NoteText } from './noteText';
import { Writer } from './writer';

/** Stands for the next letter. Unicode keeps it free for use within programs, so no text has it. */
const LETTER = '\ufdd0';

const textOf = (line: PMNode): string =>
  line.textBetween(0, line.content.size, '', '\ufffc').replaceAll('\u00a0', ' ');

/** A newer text, and where the old positions are in it. */
interface Newer {
  state: EditorState;
  mapping: Mapping;
}
interface Line {
  text: string;
  node: PMNode;
  /** In the document that it was looked up in. */
  pos: number;
}
/** Those that are in the note's text, which has neither the tasks of a group nor the blank line below the last block. */
function linesIn(doc: PMNode, withTasks = false): Line[] {
  const lines: Line[] = [];
  doc.descendants((node, pos) => {
    if (node.isTextblock && !isSpare(node)) lines.push({ text: textOf(node), node, pos });
    return !node.isTextblock && (withTasks || node.type !== N.task_group);
  });
  return lines;
}
function placeOf(line: PMNode, doc: PMNode): number {
  let place = -1;
  doc.descendants((node, pos) => {
    if (node === line) place = pos;
    return place < 0 && !node.isTextblock;
  });
  return place;
}

/** How far from the start and from the end of the text everything is still the same, up to a place. */
function sameEnds({ doc, pos }: ResolvedPos, { maps }: Mapping): [start: number, end: number] {
  let { size } = doc.content;
  let [start, end] = [pos, size - pos];
  for (const map of maps) {
    let added = 0;
    map.forEach((from, to, fromNow, toNow) => {
      start = Math.min(start, from);
      end = Math.min(end, size - to);
      added += toNow - fromNow - (to - from);
    });
    size += added;
  }
  return [start, end];
}
/** How many blocks are within such a stretch, and what is left of it. */
function blocksWithin(blocks: readonly PMNode[], length: number): [count: number, rest: number] {
  let [count, rest] = [0, length];
  while (blocks[count] && blocks[count]!.nodeSize <= rest) rest -= blocks[count++]!.nodeSize;
  return [count, rest];
}
/** Blocks of which a part makes sense by itself. */
const LONG: readonly NodeType[] = [N.list, N.table, N.section];
/**
 * Leaves out what is the same in all versions of a text, but for a block on either side. Of a list or table, some items or rows are
 * enough, and of a line nothing is needed beside it.
 */
function withoutEqual(
  versions: readonly PMNode[],
  [start, end]: readonly [number, number],
): readonly PMNode[] {
  const [first, restAtStart] = blocksWithin(versions[0]!.children, start);
  const [last, restAtEnd] = blocksWithin(versions[0]!.children.toReversed(), end);
  const changed = versions.flatMap(({ childCount, children }) =>
    childCount === first + 1 + last ? children[first]! : [],
  );
  const areAll = (test: (block: PMNode) => boolean) =>
    changed.length === versions.length && changed.every(test);
  const around = areAll(({ isTextblock }) => isTextblock) ? 0 : 1;
  const inner = areAll((block) => LONG.includes(block.type) && block.sameMarkup(changed[0]!))
    ? withoutEqual(changed, [restAtStart - 1, restAtEnd - 1])
    : undefined;
  return versions.map((one, n) => {
    const from = Math.max(0, first - around);
    const blocks = one.children.slice(from, one.childCount - Math.max(0, last - around));
    if (inner) blocks[first - from] = inner[n]!;
    // It tells which column is which.
    if (one.type === N.table && from > 0) blocks.unshift(one.firstChild!);
    return one.copy(Fragment.from(blocks));
  });
}

const writer = new Writer(() => undefined);
const written = ({ children }: PMNode): string =>
  `<qd-note>${children.map((block) => (isSpare(block) ? '' : writer.block(block))).join('')}</qd-note>`;

/** Letters on either side of the caret that are looked at. If they are still there, nobody has written near it. */
const NEAR = 50;
const around = (line: PMNode, offset: number): [before: string, after: string] => {
  const text = textOf(line);
  return [text.slice(Math.max(0, offset - NEAR), offset), text.slice(offset, offset + NEAR)];
};

let segmenter: Intl.Segmenter | undefined;
/** The rest of the word in which the caret stands. */
function restOfWord({ parent, parentOffset }: ResolvedPos): string {
  const [before, after] = around(parent, parentOffset);
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'word' });
  const word = segmenter.segment(before + after).containing(before.length);
  const isWithin = word?.isWordLike && word.index < before.length;
  return isWithin ? word.segment.slice(before.length - word.index) : '';
}

/**
 * Adds a line for the letter if others have filled the blank one. It is only saved once something is written in it. What came with
 * the line is added, too: the item around it, or the whole row of a table.
 */
function addLine(
  { state, mapping }: Newer,
  $letter: ResolvedPos,
  [above, below]: readonly (Line | undefined)[],
): EditorState | undefined {
  let { depth } = $letter;
  const isAlone = (node: PMNode) => node.textBetween(0, node.content.size, '', '\ufffc') === LETTER;
  while (depth > 1 && $letter.node(depth).type !== N.table_row && isAlone($letter.node(depth - 1))) depth--;
  const [unit, parent] = [$letter.node(depth), $letter.node(depth - 1)];
  const beside = $letter.index(depth - 1) > 0 ? above : below;
  const $beside = beside && state.doc.resolve(placeOf(beside.node, state.doc) + 1);
  const isPlace =
    $beside &&
    $beside.depth >= depth &&
    $beside.node(depth - 1).type === parent.type &&
    parent.type !== N.table_row &&
    (parent.type !== N.table || $beside.node(depth).childCount === unit.childCount);
  if (!isPlace) return undefined;
  const place = beside === above ? $beside.after(depth) : $beside.before(depth);
  const offset = $letter.pos - $letter.before(depth);
  const tr = state.tr.insert(place, unit.replace(offset - 1, offset - 1 + LETTER.length, Slice.empty));
  tr.setSelection(TextSelection.create(tr.doc, place + offset)).setMeta('addToHistory', false);
  const now = state.apply(tr);
  mapping.appendMapping(tr.mapping);
  return now;
}

const CELLS: readonly NodeType[] = [N.table_cell, N.table_header];
const PARTS: readonly NodeType[] = [N.list, N.table, N.table_row, ...CELLS];
/**
 * Whether a blank line may take the letter instead of a new one: it has to be in the same cell or list, or in the same column of a
 * blank row. Of a plain line, others may have made an item.
 */
function canTake($letter: ResolvedPos, $line: ResolvedPos): boolean {
  const depth = $letter.sharedDepth($line.pos);
  const [own, other] = [$letter, $line].map(($pos) =>
    Array.from({ length: $pos.depth - depth }, (_, n) => $pos.node(depth + n + 1)),
  ) as [PMNode[], PMNode[]];
  if ($letter.node(depth).type === N.table)
    return (
      $letter.index(depth + 1) === $line.index(depth + 1) &&
      own[0]!.textContent === LETTER &&
      !other[0]!.textContent
    );
  const isPart = ({ type }: PMNode) => PARTS.includes(type);
  return !own.some(isPart) && !other.some((node) => isPart(node) && (depth || node.type !== N.list));
}

/** Writes a letter at the caret, joins that text with the news, and stands where the letter is. */
function withLetter($head: ResolvedPos, newer: Newer, isWriting: boolean): EditorState | undefined {
  const { doc: old } = $head;
  const { doc, tr } = newer.state;
  const rest = restOfWord($head);
  const pos = $head.pos + rest.length;
  const letter = new Slice(Fragment.from(schema.text(LETTER, old.resolve(pos).marks())), 0, 0);
  const versions = withoutEqual(
    [old, old.replace(pos, pos, letter), doc],
    sameEnds(old.resolve(pos), newer.mapping),
  );
  const [before, mine, theirs] = versions.map(written) as [string, string, string];
  const joined = joinTexts(marksOf(before, mine), mine, theirs);
  if (!joined) return undefined;

  const { doc: other } = new NoteText(writer).load(joined, 0);
  const lines = linesIn(other);
  const linesNow = linesIn(versions[2]!);
  const n = lines.findIndex(({ text }) => text.includes(LETTER));
  const [found, above, line] = [lines[n], linesNow[n - 1], linesNow[n]];
  if (found?.text === LETTER && lines.length > linesNow.length) {
    const $letter = other.resolve(found.pos + 1);
    // Beside it, or in the next row: then a whole row was added.
    const more = lines.length - linesNow.length;
    const nowAt = (k: number) => linesNow[k < n ? k : k - more];
    const blank = [n + 1, n - 1, n + more, n - more].find(
      (k) =>
        [lines[k], nowAt(k)].every((one) => one?.text === '') &&
        canTake($letter, other.resolve(lines[k]!.pos + 1)),
    );
    if (blank === undefined) return isWriting ? addLine(newer, $letter, [above, line]) : undefined;
    const { node } = nowAt(blank)!;
    return newer.state.apply(tr.setSelection(TextSelection.create(doc, placeOf(node, doc) + 1)));
  }
  if (!found || line?.text !== found.text.replace(LETTER, '')) return undefined;
  // Take only the offset from there: the other text may be longer.
  const offset = found.text.indexOf(LETTER);
  const back = line.text.slice(0, offset).endsWith(rest) ? rest.length : 0;
  const place = placeOf(line.node, doc) + 1 + offset - back;
  return newer.state.apply(tr.setSelection(TextSelection.create(doc, place)));
}

const wordsIn = (text: string) => new Set(text.match(/[\p{L}\p{N}\p{M}]+/gu));
/** Fewer equal letters around a place say nothing. */
const FEWEST = 3;
/** Where most letters on both sides are the same, or else the end. */
function alikeIn(
  text: string,
  [before, after]: readonly [string, string],
): [letters: number, offset: number] {
  let [most, found] = [FEWEST - 1, text.length];
  for (let at = 0; at <= text.length; at++) {
    let [start, end] = [0, 0];
    while (start < Math.min(at, before.length) && text[at - start - 1] === before.at(-start - 1)) start++;
    while (at + end < text.length && text[at + end] === after[end]) end++;
    if (start + end > most) [most, found] = [start + end, at];
  }
  return [most, found];
}
interface Range {
  start: number;
  end: number;
}
/** Where the caret's cell is now, or else its row. */
function cellNow($head: ResolvedPos, doc: PMNode, mapping: Mapping): Range | undefined {
  for (let { depth } = $head; depth > 0; depth--) {
    const { pos, deletedAcross } = mapping.mapResult($head.start(depth), -1);
    if (!deletedAcross && [...CELLS, N.table_row].includes($head.node(depth).type))
      return { start: pos - 1, end: pos - 1 + doc.nodeAt(pos - 1)!.nodeSize };
  }
  return undefined;
}
/** If the caret's row was deleted, the next letter needs one of its own. It is only saved once something is written in it. */
function inNewRow($head: ResolvedPos, { state, mapping }: Newer): EditorState | undefined {
  let { depth } = $head;
  while (depth > 0 && $head.node(depth).type !== N.table_row) depth--;
  if (!depth || !mapping.mapResult($head.start(depth)).deletedAcross) return undefined;
  const $place = state.doc.resolve(mapping.map($head.before(depth)));
  const beside = $place.nodeAfter ?? $place.nodeBefore;
  if (beside?.type !== N.table_row) return undefined;
  const cells = beside.children.map(({ type, attrs }) => type.createAndFill({ colspan: attrs.colspan })!);
  const tr = state.tr.insert($place.pos, beside.copy(Fragment.from(cells)));
  const column = Math.min($head.index(depth), cells.length - 1);
  const place = cells.slice(0, column).reduce((at, { nodeSize }) => at + nodeSize, $place.pos + 1);
  mapping.appendMapping(tr.mapping);
  return state.apply(tr.setSelection(Selection.near(tr.doc.resolve(place))).setMeta('addToHistory', false));
}
/**
 * The same place in a line that has most of the old words, or was a part of the old one. If there is none, the end of the line that
 * stands there now.
 */
function likeliest($head: ResolvedPos, doc: PMNode, mapping: Mapping): Selection {
  const words = wordsIn(textOf($head.parent));
  const letters = around($head.parent, $head.parentOffset);
  const others = linesIn($head.doc, true).filter(({ node }) => node !== $head.parent);
  const othersBefore = new Set(others.map(({ text }) => text));
  const cell = cellNow($head, doc, mapping);
  const isInCell = (pos: number) => !cell || (pos > cell.start && pos < cell.end);
  let most = 0;
  let found: number | undefined;
  for (const { text, pos } of linesIn(doc, true)) {
    if (othersBefore.has(text) || !isInCell(pos)) continue;
    const own = wordsIn(text);
    const shared = [...own].filter((word) => words.has(word)).length;
    if (2 * shared <= Math.min(words.size, own.size)) continue;
    const [count, offset] = alikeIn(text, letters);
    if (count > most) [most, found] = [count, pos + 1 + offset];
  }
  if (found !== undefined) {
    // Whoever stands behind a word goes on behind it, though others have just finished it.
    const rest = restOfWord($head) ? '' : restOfWord(doc.resolve(found));
    return TextSelection.create(doc, found + rest.length);
  }
  const place = mapping.map($head.before());
  const $place = doc.resolve(isInCell(place) ? place : cell!.start);
  const { $head: $near } = Selection.near($place, cell && !$place.nodeAfter ? -1 : 1);
  return Selection.near(doc.resolve($near.parent.isTextblock ? $near.end() : $near.pos));
}

/** Whoever was about to begin a word gets a blank before one that others have begun there. It is only saved with the first letter. */
function withBlank($head: ResolvedPos, { state, mapping }: Newer): EditorState {
  const [now, old] = [state.selection.$head, $head].map(($pos) => around($pos.parent, $pos.parentOffset));
  const isBeforeWord = ([before, after]: readonly [string, string]) =>
    /\s$/.test(before) && /^\S/.test(after);
  if (!isBeforeWord(now!) || isBeforeWord(old!) || !/\s$/.test(old![0])) return state;
  const { head } = state.selection;
  const tr = state.tr.insertText(' ', head).setMeta('addToHistory', false);
  mapping.appendMapping(tr.mapping);
  return state.apply(tr.setSelection(TextSelection.create(tr.doc, head)));
}

/** The caret's place if nothing has changed around it. Blank cells look alike, so there must be as many as before. */
function unchanged($head: ResolvedPos, doc: PMNode, mapping: Mapping): Selection | undefined {
  const { pos, deletedAcross } = mapping.mapResult($head.pos);
  const $now = doc.resolve(pos);
  if (!$head.parent.isTextblock) return Selection.near($now);
  if (deletedAcross || mapping.mapResult($head.before()).deletedAfter || $now.depth !== $head.depth)
    return undefined;
  const [now, old] = [$now, $head].map(($pos) => around($pos.parent, $pos.parentOffset));
  if (now!.some((letters, side) => letters !== old![side])) return undefined;
  for (let depth = $now.depth; depth > 0; depth--) {
    const { type, childCount } = $now.node(depth);
    if ([N.table, N.table_row].includes(type) && childCount !== $head.node(depth).childCount)
      return undefined;
  }
  return TextSelection.create(doc, pos);
}

/**
 * Keeps the caret in its line when a newer text by somebody else arrives. Selected words only stay selected if they haven't
 * changed, since the next letter replaces them. If the caret needs a line of its own, the mapping then includes that; nobody who
 * only reads gets one.
 */
export function withSelectionOf(
  { selection }: EditorState,
  { state, mapping }: { state: EditorState; mapping: Mapping | undefined },
  isWriting = true,
): EditorState {
  const { $head, head } = selection;
  const { doc, tr } = state;
  try {
    if (mapping) {
      const moving = new MovingSelection(selection);
      moving.map(mapping);
      const selected = !selection.empty && moving.isWhole ? moving.in(doc) : undefined;
      const now = selected ?? unchanged($head, doc, mapping);
      const written =
        !now &&
        ((isWriting && inNewRow($head, { state, mapping })) ||
          withLetter($head, { state, mapping }, isWriting));
      if (written) return written;
      const newer = state.apply(tr.setSelection(now ?? likeliest($head, doc, mapping)));
      return now || !isWriting ? newer : withBlank($head, { state: newer, mapping });
    }
  } catch (error) {
    // The news must come all the same.
    console.error('The caret has lost its place', error);
  }
  const place = Math.min(mapping?.map(head) ?? head, doc.content.size);
  return state.apply(state.tr.setSelection(Selection.near(doc.resolve(place))));
}
