import { closeHistory, redoNoScroll, undoNoScroll } from 'prosemirror-history';
import { Fragment, type Node as PMNode } from 'prosemirror-model';
import { type Command, EditorState, type Transaction } from 'prosemirror-state';
import { type Mappable, Mapping, ReplaceStep } from 'prosemirror-transform';
import { columnPairs, pairsBetween, rowPairs, wordCuts } from '../../../qdml';
import { undoSteps } from './undoSteps';

/** How many blocks ahead to look for an equal one. */
const WINDOW = 20;
/** If more blocks have changed, they are replaced together: each change by itself copies the list of all blocks. */
const MOST_CHANGES = 1000;
/** Letters of a line that are compared word by word. */
const LONGEST_COMPARED = 40_000;

/**
 * A block is still the same one if only these attributes differ. Somebody may have ticked it; the others only become right when
 * a new block is written and read again.
 */
const MINOR = ['checked', 'style', 'spare', 'columns'];
function isSameBlock({ type, attrs, marks, content }: PMNode, next: PMNode): boolean {
  // Of a blank line, it says whether that belongs to the text.
  if (!content.size && attrs.spare !== next.attrs.spare) return false;
  const minor = MINOR.flatMap((name) => (name in attrs ? [[name, next.attrs[name]]] : []));
  return next.hasMarkup(type, { ...attrs, ...Object.fromEntries(minor) }, marks);
}

/** Where two lines differ: from `start` in both, up to `a` in the old one and `b` in the new one. */
export function differenceOf(old: PMNode, now: PMNode): { start: number; a: number; b: number } | null {
  const start = old.content.findDiffStart(now.content);
  const end = old.content.findDiffEnd(now.content);
  if (start === null || !end) return null;
  // When “a” has become “aa”, both searches pass the same letter.
  const overlap = Math.max(0, start - Math.min(end.a, end.b));
  return { start, a: end.a + overlap, b: end.b + overlap };
}

/** A part of a line, from `start` to `a`, that is now the one from `startNow` to `b`. */
interface Difference {
  start: number;
  a: number;
  startNow: number;
  b: number;
}
/** One for each changed word, so that places between them stay where they are. */
export function differencesOf(old: PMNode, now: PMNode): Difference[] {
  const whole = differenceOf(old, now);
  if (!whole) return [];
  const [text, textNow] = [old, now].map(({ content }) =>
    content.textBetween(0, content.size, '', '\ufffc'),
  ) as [string, string];
  const isFlat = text.length === old.content.size && textNow.length === now.content.size;
  // If something was only added or taken away, and not within a word, nothing else has changed. Most steps are like that, and
  // comparing the words of a long line takes time.
  const { start: place, a: end, b: endNow } = whole;
  const around = (end === place ? text : textNow).slice(Math.max(0, place - 1), place + 1);
  const isOne = (end === place || endNow === place) && !/[\p{L}\p{N}\p{M}]{2}/u.test(around);
  const isCompared = isFlat && !isOne && text.length + textNow.length < LONGEST_COMPARED;
  const cuts = isCompared ? wordCuts(text, textNow) : [];
  let [from, fromNow] = [0, 0];
  return [...cuts, [old.content.size, now.content.size] as const].flatMap(([to, toNow]) => {
    const found = differenceOf(old.cut(from, to), now.cut(fromNow, toNow));
    let [start, startNow] = [from, fromNow];
    [from, fromNow] = [to, toNow];
    if (!found) return [];
    const [a, b] = [start + found.a, startNow + found.b];
    start += found.start;
    startNow += found.start;
    return { start, a, startNow, b };
  });
}

function changePart(tr: Transaction, old: PMNode, now: PMNode, start: number): void {
  const found = differenceOf(old, now);
  if (found) tr.step(new ReplaceStep(start + found.start, start + found.a, now.slice(found.start, found.b)));
}
/** Blocks that differ between equal ones. */
interface Gap {
  from: number;
  old: PMNode[];
  now: PMNode[];
}
const holdsBlocks = ({ isBlock, isTextblock, isLeaf }: PMNode): boolean => isBlock && !isTextblock && !isLeaf;
/** Lists that are still there are compared by themselves, whatever has changed around them. */
function splitAtLists({ from, old, now }: Gap): Gap[] {
  const [lists, listsNow] = [old.filter(holdsBlocks), now.filter(holdsBlocks)];
  const parts: Gap[] = [];
  let [i, j, at] = [0, 0, from];
  /** Adds the part between the last one and these places. */
  const addUpTo = (end: number, endNow: number) => {
    const part = { from: at, old: old.slice(i, end), now: now.slice(j, endNow) };
    parts.push(part);
    [i, j, at] = [end, endNow, at + Fragment.from(part.old).size];
  };
  if (lists.length === listsNow.length)
    for (const [k, list] of lists.entries()) {
      const next = listsNow[k]!;
      if (!isSameBlock(list, next)) break;
      addUpTo(old.indexOf(list, i), now.indexOf(next, j));
      addUpTo(i + 1, j + 1);
    }
  addUpTo(old.length, now.length);
  return parts;
}
/** Whether both begin or end with the same list, which may have been parted by a line, or joined. */
const haveSameList = (old: readonly PMNode[], now: readonly PMNode[]): boolean =>
  [0, -1].some((end) => {
    const [one, other] = [old.at(end), now.at(end)];
    return one && holdsBlocks(one) && other?.hasMarkup(one.type, one.attrs);
  });

type Pair = readonly [old: number, now: number];
/** Where it isn't certain what is still there, as many as both have: the caret needs a place. */
const withAllInPlace = (pairs: readonly Pair[], old: PMNode, now: PMNode): Pair[] =>
  pairsBetween(
    pairs.filter(([i, j]) => i < old.childCount && j < now.childCount),
    [old.childCount, now.childCount],
    ([i, to], [j, toNow]) => Array.from({ length: Math.min(to - i, toNow - j) }, (_, n) => [n, n] as const),
  );

/** Changes what is still there by itself, and replaces what stands between. */
function changePairs(
  tr: Transaction,
  [old, now, start]: readonly [PMNode, PMNode, number],
  pairs: readonly Pair[],
  change: (old: PMNode, now: PMNode, start: number) => void,
): void {
  let [end, endNow, at] = [old.childCount, now.childCount, start + old.content.size];
  for (const [i, j] of [...pairs.toReversed(), [-1, -1] as const]) {
    const from = old.children.slice(i + 1, end).reduce((place, { nodeSize }) => place - nodeSize, at);
    if (from < at || j + 1 < endNow) tr.replaceWith(from, at, now.children.slice(j + 1, endNow));
    if (i < 0) return;
    const [node, next] = [old.child(i), now.child(j)];
    [end, endNow, at] = [i, j, from - node.nodeSize];
    if (!node.eq(next)) {
      change(node, next, at + 1);
      if (!node.sameMarkup(next)) tr.setNodeMarkup(at, next.type, next.attrs);
    }
  }
}
const nameOfLeaf = ({ attrs }: PMNode): string => JSON.stringify(attrs);
function cellsIn({ children }: PMNode): string[][] {
  const width = Math.max(...children.map(({ childCount }) => childCount));
  const textOf = (cell?: PMNode) => cell?.textBetween(0, cell.content.size, ' ', nameOfLeaf).trim() ?? '';
  return children.map((row) =>
    Array.from({ length: width }, (_, i) => textOf(row.maybeChild(i) ?? undefined)),
  );
}
/** Where each row stands, by its first text with letters. Below 0 if others have the same one. */
function placesByName(cells: readonly string[][]): Map<string, number> {
  const places = new Map<string, number>();
  for (const [i, row] of cells.entries()) {
    const name = row.find((text) => /\p{L}/u.test(text));
    if (name) places.set(name, places.has(name) ? -1 : i);
  }
  return places;
}
/** Rows that others have moved or numbered anew. That isn't certain enough for words, but for the caret. */
function movedRows(
  cells: readonly string[][],
  cellsNow: readonly string[][],
  pairs: readonly Pair[],
): Pair[] {
  if (pairs.length === Math.min(cells.length, cellsNow.length)) return [];
  const placesNow = placesByName(cellsNow);
  const [paired, pairedNow] = [0, 1].map((side) => new Set([-1, ...pairs.map((pair) => pair[side])]));
  const moved = [...placesByName(cells)].flatMap(([name, i]) => {
    const j = placesNow.get(name) ?? -1;
    return paired!.has(i) || pairedNow!.has(j) ? [] : [[i, j] as const];
  });
  return moved.length > MOST_CHANGES ? [] : moved;
}
/** For each step that puts a moved row in, the one that has taken it out. */
const MOVES = 'moves';
/** Brings the old rows into their new order. Returns the table as it is then, and the pairs in it. */
function moveRows(
  tr: Transaction,
  [old, start]: readonly [PMNode, number],
  pairs: readonly Pair[],
  moved: readonly Pair[],
): [PMNode, readonly Pair[]] {
  if (!moved.length) return [old, pairs];
  const order = old.children.map((_, i) => i);
  const rowsIn = (end: number) => Fragment.from(order.slice(0, end).map((i) => old.child(i)));
  const placed = new Map(pairs);
  for (const [i, j] of moved) {
    const at = order.indexOf(i);
    const isBefore = (other: number) => placed.get(other)! < j;
    const isInOrder = order.every((other, n) => !placed.has(other) || isBefore(other) === n < at);
    if (!isInOrder) {
      const from = start + rowsIn(at).size;
      order.splice(at, 1);
      const to = order.findLastIndex(isBefore) + 1;
      const { length } = tr.steps;
      tr.setMeta(MOVES, [...(tr.getMeta(MOVES) ?? []), [length + 1, length]]);
      tr.delete(from, from + old.child(i).nodeSize).insert(start + rowsIn(to).size, old.child(i));
      order.splice(to, 0, i);
    }
    placed.set(i, j);
  }
  const all = order.flatMap((i, n) => (placed.has(i) ? [[n, placed.get(i)!] as const] : []));
  return [old.copy(rowsIn(order.length)), all];
}
/** Where the old places are now. Those in a moved row go with it. */
function mappingOf(tr: Transaction): Mapping {
  const moves = new Map<number, number>(tr.getMeta(MOVES));
  const mapping = new Mapping();
  for (const [i, map] of tr.mapping.maps.entries()) mapping.appendMap(map, moves.get(i));
  return mapping;
}
/** Each cell stands for its column, also if it is blank. */
function changeTable(tr: Transaction, old: PMNode, now: PMNode, start: number, isByLine: boolean): void {
  const [cells, cellsNow] = [cellsIn(old), cellsIn(now)];
  const certain = rowPairs(cells, cellsNow);
  const moved = movedRows(cells, cellsNow, certain);
  const columns = columnPairs(cells, cellsNow, [...certain, ...moved]) ?? [];
  const [table, rows] = moveRows(tr, [old, start], certain, moved);
  changePairs(tr, [table, now, start], withAllInPlace(rows, table, now), (row, rowNow, inRow) =>
    changePairs(tr, [row, rowNow, inRow], withAllInPlace(columns, row, rowNow), (cell, cellNow, inCell) =>
      changeInto(tr, cell, cellNow, inCell, isByLine),
    ),
  );
}

/**
 * Changes only the parts that differ, so that positions in the rest of the text stay valid. With `isByLine`, so do those between
 * lines that are taken out.
 */
function changeInto(tr: Transaction, old: PMNode, now: PMNode, start: number, isByLine = false): void {
  if (old.isTextblock) {
    for (const { start: at, a, startNow, b } of differencesOf(old, now).reverse())
      tr.step(new ReplaceStep(start + at, start + a, now.slice(startNow, b)));
    return;
  }
  if (old.type.name === 'table') {
    changeTable(tr, old, now, start, isByLine);
    return;
  }
  const gaps: Gap[] = [];
  let [i, j, at] = [0, 0, start];
  while (i < old.childCount || j < now.childCount) {
    const same = old.maybeChild(i);
    // Most of a long text, which is compared for each step.
    if (same && same === now.maybeChild(j)) {
      at += same.nodeSize;
      i++;
      j++;
      continue;
    }
    const [skipOld, skipNow] = nextEqual(old, now, i, j);
    const gap = {
      from: at,
      old: old.children.slice(i, i + skipOld),
      now: now.children.slice(j, j + skipNow),
    };
    if (skipOld || skipNow) gaps.push(gap);
    for (const node of old.children.slice(i, i + skipOld + 1)) at += node.nodeSize;
    const [node, next] = [old.maybeChild(i + skipOld), now.maybeChild(j + skipNow)];
    if (node && next && MINOR.some((name) => node.attrs[name] !== next.attrs[name]))
      gaps.push({ from: at - node.nodeSize, old: [node], now: [next] });
    i += skipOld + 1;
    j += skipNow + 1;
  }
  // Little may have changed within a long gap.
  const changes = gaps.flatMap((gap) => gap.old.filter((node, k) => !gap.now[k]?.eq(node)));
  if (changes.length > MOST_CHANGES) {
    changePart(tr, old, now, start);
    return;
  }
  for (const { from, ...gap } of gaps.flatMap(splitAtLists).reverse()) {
    const arePairs =
      gap.old.length === gap.now.length &&
      gap.old.every((node, k) => !node.isLeaf && isSameBlock(node, gap.now[k]!));
    const to = from + Fragment.from(gap.old).size;
    if (arePairs)
      for (let k = gap.old.length - 1, at = to; k >= 0; k--) {
        const [node, next] = [gap.old[k]!, gap.now[k]!];
        at -= node.nodeSize;
        changeInto(tr, node, next, at + 1, isByLine);
        for (const name of MINOR)
          if (node.attrs[name] !== next.attrs[name]) tr.setNodeAttribute(at, name, next.attrs[name]);
      }
    else if (isByLine && haveSameList(gap.old, gap.now)) {
      const [whole, wholeNow] = [gap.old, gap.now].map((nodes) => tr.doc.copy(Fragment.from(nodes)));
      changePart(tr, whole!, wholeNow!, from);
    } else if (isByLine) {
      if (gap.now.length) tr.insert(from, gap.now);
      const next = gap.now.reduce((sum, one) => sum + one.nodeSize, from);
      for (const { nodeSize } of gap.old) tr.delete(next, next + nodeSize);
    } else tr.replaceWith(from, to, gap.now);
  }
}

const areEqual = (one?: PMNode | null, next?: PMNode | null): boolean =>
  Boolean(one && next && isSameBlock(one, next) && one.content.eq(next.content));

/** How many children of both come before the next ones that are equal. */
function nextEqual(old: PMNode, now: PMNode, i: number, j: number): [skipOld: number, skipNow: number] {
  for (let skipped = 0; skipped <= WINDOW; skipped++)
    for (let skipOld = 0; skipOld <= skipped; skipOld++)
      if (areEqual(old.maybeChild(i + skipOld), now.maybeChild(j + skipped - skipOld)))
        return [skipOld, skipped - skipOld];
  // After many changes, the rest of both may still be the same.
  let [a, b] = [old.childCount, now.childCount];
  while (a > i && b > j && areEqual(old.child(a - 1), now.child(b - 1))) [a, b] = [a - 1, b - 1];
  return [a - i, b - j];
}

interface Range {
  from: number;
  to: number;
}
const textOf = ({ doc }: EditorState, { from, to }: Range): string =>
  doc.textBetween(from, to, '\n', '\ufffc');
const mapped = ({ from, to }: Range, mapping: Mappable): Range => {
  const start = mapping.map(from, 1);
  return { from: start, to: Math.max(start, mapping.map(to, -1)) };
};
/** How much text a change takes away, and how much it brings. */
function amountsOf({ doc, docs, mapping }: Transaction): { taken: number; brought: number } {
  const amounts = { taken: 0, brought: 0 };
  const lengthOf = (of: PMNode, from: number, to: number) => of.textBetween(from, to, '', '\ufffc').length;
  for (const [i, map] of mapping.maps.entries())
    map.forEach((from, to, start, end) => {
      amounts.taken += lengthOf(docs[i]!, from, to);
      amounts.brought += lengthOf(docs[i + 1] ?? doc, start, end);
    });
  return amounts;
}
/**
 * Whether all steps can be undone and redone without touching what `news` has changed. If a step replaces words, it must still
 * take away all of them, or both versions would stay, and bring back all others, or neither would.
 */
function areApart(old: EditorState, news: Transaction): boolean {
  const { mapping } = news;
  const brought: Range[] = [];
  for (const [i, map] of mapping.maps.entries())
    map.forEach((_, __, from, to) => void brought.push(mapped({ from, to }, mapping.slice(i + 1))));
  const newer = old.apply(news);
  const texts = brought.map((range) => textOf(newer, range));
  return [undoNoScroll, redoNoScroll].every((step) => {
    let [before, now, places, areThere] = [old, newer, brought, true];
    let amountsBefore = { taken: 0, brought: 0 };
    const takeBefore = (tr: Transaction) => {
      before = before.apply(tr);
      amountsBefore = amountsOf(tr);
    };
    const take = (tr: Transaction) => {
      now = now.apply(tr);
      places = places.map((range) => mapped(range, tr.mapping));
      const amounts = amountsOf(tr);
      areThere =
        places.every((range, i) => textOf(now, range) === texts[i]) &&
        (!amounts.brought || amounts.taken >= amountsBefore.taken) &&
        (!amounts.taken || amounts.brought >= amountsBefore.brought);
    };
    while (areThere && step(before, takeBefore) && step(now, take));
    return areThere;
  });
}

/** How many more or fewer there are of each line. */
function lineCounts(old: PMNode, now: PMNode): Map<string, number> {
  const counts = new Map<string, number>();
  const found = differenceOf(old, now);
  if (!found) return counts;
  const { start, a, b } = found;
  const count = (doc: PMNode, end: number, by: number) =>
    doc.nodesBetween(start, end, (node) => {
      if (!node.isTextblock) return true;
      const text = node.textBetween(0, node.content.size, '', '\ufffc');
      counts.set(text, (counts.get(text) ?? 0) + by);
      return false;
    });
  count(old, a, -1);
  count(now, b, 1);
  return counts;
}
/** Which lines a change brings and takes away. */
const lineChanges = (old: PMNode, now: PMNode): string =>
  [...lineCounts(old, now)]
    .flatMap(([text, by]) => (text && by ? `${by} ${text}` : []))
    .sort()
    .join('\n');
/** What the text was before each step, or is after each one that was undone. */
function statesBy(step: Command, state: EditorState): EditorState[] {
  const states: EditorState[] = [];
  const take = (tr: Transaction) => void states.push((states.at(-1) ?? state).apply(tr));
  while (step(states.at(-1) ?? state, take));
  return states;
}
/** Whether each step still does the same in a newer text. */
const doSame = (old: EditorState, newer: EditorState): boolean =>
  [undoNoScroll, redoNoScroll].every((step) => {
    const [before, now] = [old, newer].map((state) =>
      statesBy(step, state).map(({ doc }, i, all) => lineChanges((all[i - 1] ?? state).doc, doc)),
    );
    return before!.join('\n\n') === now!.join('\n\n');
  });

const newBlankLines = (old: PMNode, now: PMNode): number => lineCounts(old, now).get('') ?? 0;
/**
 * Makes all steps anew, line by line. The keys with which somebody has taken out a line, for one, have also changed what is
 * around it, and that can't be undone any more when other lines have come there. Undefined if a step is about more than lines.
 */
function withLineSteps(state: EditorState): EditorState | undefined {
  const [first, ...later] = [...statesBy(undoNoScroll, state).reverse(), state];
  const undone = statesBy(redoNoScroll, state);
  let now = EditorState.create({ doc: first!.doc, selection: first!.selection, plugins: [undoSteps] });
  let toUndo = 0;
  const all = [...later, ...undone];
  for (const [i, next] of all.entries()) {
    const [last, after] = [all[i - 1] ?? now, all[i + 1]];
    // A new line is blank until its first letter comes, and a deleted one once its last letter has gone. No step ends there,
    // since the blank line may even have split its list in two.
    const isBetween =
      after && newBlankLines(last.doc, next.doc) > 0 && newBlankLines(next.doc, after.doc) < 0;
    if (isBetween && next !== state) continue;
    // The next letter may still belong to the last step.
    const tr = closeHistory(now.tr).setTime(undoSteps.getState(state).prevTime);
    changeInto(tr, now.doc, next.doc, 0, true);
    if (!tr.doc.eq(next.doc)) return undefined;
    if (tr.docChanged && undone.includes(next)) toUndo++;
    now = now.apply(tr.setSelection(next.selection.getBookmark().resolve(tr.doc)));
  }
  return toUndo ? statesBy(undoNoScroll, now)[toUndo - 1] : now;
}

interface Newer {
  state: EditorState;
  mapping: Mapping | undefined;
}
/**
 * Takes over a newer text from elsewhere, and returns where the old positions are in it. The user's own steps can still be
 * undone, unless somebody else has written within them: Undo would delete their words, too.
 */
export function withStepsOf(before: EditorState, now: EditorState): Newer {
  try {
    return takeOver(before, now);
  } catch (error) {
    // The news must come all the same.
    console.error('Undo has lost its steps', error);
    return { state: now, mapping: undefined };
  }
}
function takeOver(before: EditorState, now: EditorState): Newer {
  const give = (state: EditorState, from: EditorState) =>
    state.apply(state.tr.setMeta(undoSteps.spec.key!, { historyState: undoSteps.getState(from) }));
  const old = give(EditorState.create({ doc: before.doc, plugins: [undoSteps] }), before);
  const bring = (state: EditorState, isByLine = false) => {
    const news = state.tr.setMeta('addToHistory', false);
    changeInto(news, state.doc, now.doc, 0, isByLine);
    return news;
  };
  const tr = bring(old);
  if (!tr.doc.content.eq(now.doc.content)) return { state: now, mapping: undefined };
  const withSteps = () => {
    const newer = old.apply(tr);
    if (doSame(old, newer)) return newer;
    const own = withLineSteps(old);
    if (own) {
      const news = bring(own, true);
      const other = own.apply(news);
      if (other.doc.eq(newer.doc) && (doSame(own, other) || areApart(own, news))) return other;
    }
    return areApart(old, tr) ? newer : undefined;
  };
  const newer = withSteps();
  return { state: newer ? give(now, newer) : now, mapping: mappingOf(tr) };
}
