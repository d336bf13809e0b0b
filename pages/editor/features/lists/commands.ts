import { autoJoin } from 'prosemirror-commands';
import type { Node as PMNode, ResolvedPos } from 'prosemirror-model';
import { liftListItem, sinkListItem, splitListItemKeepMarks } from 'prosemirror-schema-list';
import {
  AllSelection,
  type Command,
  type EditorState,
  Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { canSplit } from 'prosemirror-transform';
import { after, isSpare, selectedParagraphs, setParagraphs } from '../../core/blocks';
import { isRightToLeft } from '../../core/dom';
import { N } from '../../schema';

type ListKind = 'ul' | 'ol' | 'todolist';

export const listKind = (list: PMNode): ListKind =>
  list.attrs.kind === 'ol' ? 'ol' : list.firstChild!.attrs.checked === null ? 'ul' : 'todolist';

/** Depth of the innermost list around a position, 0 for none. */
export function listDepth($pos: ResolvedPos): number {
  for (let depth = $pos.depth; depth > 0; depth--) if ($pos.node(depth).type === N.list) return depth;
  return 0;
}

function setListKind(tr: Transaction, pos: number, kind: ListKind): void {
  const list = tr.doc.nodeAt(pos)!;
  tr.setNodeMarkup(pos, null, { ...list.attrs, kind: kind === 'ol' ? 'ol' : 'ul' });
  list.forEach((item, offset) => {
    const checked = kind === 'todolist' ? (item.attrs.checked ?? false) : null;
    if (checked !== item.attrs.checked) tr.setNodeMarkup(pos + 1 + offset, null, { ...item.attrs, checked });
  });
}

/**
 * Makes a list of the selected lines, changes the kind of the lists among them, or turns the items back into lines if they
 * have this kind already.
 */
export const toggleList =
  (kind: ListKind, mayTakeOut = true): Command =>
  (state, dispatch) => {
    const { $from, $to } = state.selection;
    const depth = Math.min(listDepth($from), $from.sharedDepth($to.pos));
    if (depth && $from.node(depth).type === N.list) {
      if (listKind($from.node(depth)) === kind) return !mayTakeOut || liftListItem(N.item)(state, dispatch);
      const { tr } = state;
      setListKind(tr, $from.before(depth), kind);
      dispatch?.(tr);
      return true;
    }
    const change: Command = (current, done) => changeListRange(current, kind, mayTakeOut, done);
    return autoJoin(change, (a, b) => a.type === N.list && b.type === N.list && listKind(a) === listKind(b))(
      state,
      dispatch,
    );
  };

/**
 * For signs that begin a list, such as "- ". People also type them in lists that have them already, or before items with
 * check boxes. Then they are just removed.
 */
export const beginList =
  (kind: ListKind, number = 1): Command =>
  (state, dispatch) => {
    const { $from } = state.selection;
    const depth = listDepth($from);
    if (!depth) return number === 1 && toggleList(kind)(state, dispatch);
    // Only the first line of an item can begin another list.
    if (depth !== $from.depth - 2 || $from.index(-1)) return false;
    const now = listKind($from.node(depth));
    if (number !== 1 && (now !== 'ol' || number !== $from.index(depth) + 1)) return false;
    if (now !== kind && !(now === 'todolist' && kind === 'ul')) return toggleList(kind)(state, dispatch);
    dispatch?.(state.tr);
    return true;
  };

/** Turns selected lines and lists into items of a new list. Anything else stays between them. */
function changeListRange(
  state: EditorState,
  kind: ListKind,
  mayTakeOut: boolean,
  dispatch?: (tr: Transaction) => void,
): boolean {
  const { selection, tr } = state;
  const range = selection.$from.blockRange(selection.$to);
  if (!range) return false;
  const { parent, startIndex, endIndex } = range;
  const blocks = parent.content.content.slice(startIndex, endIndex).filter((block) => !isSpare(block));
  const isLine = (block: PMNode) => block.type === N.paragraph || block.type === N.list;
  if (!blocks.some(isLine)) return false;
  const remove =
    mayTakeOut &&
    blocks.every((block) => !isLine(block) || (block.type === N.list && listKind(block) === kind));
  const checked = kind === 'todolist' ? false : null;
  const result: PMNode[] = [];
  let items: PMNode[] = [];
  const flush = () => {
    if (items.length) result.push(N.list.create({ kind: kind === 'ol' ? 'ol' : 'ul' }, items));
    items = [];
  };
  for (const block of blocks)
    if (block.type === N.list && remove) block.forEach((item) => void result.push(...item.content.content));
    else if (block.type === N.list)
      block.forEach((item) => {
        const box = checked === null ? null : (item.attrs.checked ?? false);
        items.push(N.item.create({ ...item.attrs, checked: box }, item.content));
      });
    else if (block.type === N.paragraph) {
      // The line's own indent would separate it from its bullet.
      const line = N.paragraph.create({ ...block.attrs, indent: 0 }, block.content);
      items.push(N.item.create({ checked }, line));
    } else {
      flush();
      result.push(block);
    }
  flush();
  if (!dispatch) return true;
  /** The selection, by line and offset, which stay the same. */
  const places = {
    anchor: linePlace(state.doc, selection.anchor),
    head: linePlace(state.doc, selection.head),
  };
  const end = range.start + blocks.reduce((size, block) => size + block.nodeSize, 0);
  tr.replaceWith(range.start, end, result);
  if (selection instanceof AllSelection) tr.setSelection(new AllSelection(tr.doc));
  else {
    const at = (place: { line: number; offset: number }) => tr.doc.resolve(positionOf(tr.doc, place));
    tr.setSelection(TextSelection.between(at(places.anchor), at(places.head)));
  }
  dispatch(tr.scrollIntoView());
  return true;
}

function linePlace(doc: PMNode, pos: number): { line: number; offset: number } {
  let line = -1;
  let offset = 0;
  doc.nodesBetween(0, pos, (node, start) => {
    if (!node.isTextblock) return true;
    line++;
    offset = Math.min(pos - start - 1, node.content.size);
    return false;
  });
  return { line, offset };
}

function positionOf(doc: PMNode, { line, offset }: { line: number; offset: number }): number {
  let found = 0;
  doc.descendants((node, start) => {
    if (!node.isTextblock) return line >= 0;
    if (line-- === 0) found = start + 1 + offset;
    return false;
  });
  return found;
}

/** Indents items. A new inner list gets the kind of the outer one; the library would always use bullets. */
const sinkItems: Command = (state, dispatch) => {
  const { $from, $to } = state.selection;
  const range = $from.blockRange($to, ({ firstChild }) => firstChild?.type === N.item);
  const above = range?.startIndex ? range.parent.child(range.startIndex - 1) : null;
  const done = (tr: Transaction) => {
    if (range && above?.lastChild?.type !== N.list)
      tr.setNodeAttribute(tr.selection.$from.before(range.depth + 2), 'kind', range.parent.attrs.kind);
    dispatch?.(tr);
  };
  return sinkListItem(N.item)(state, dispatch && done);
};

export const indent: Command = (state, dispatch) => {
  if (listDepth(state.selection.$from)) return sinkItems(state, dispatch);
  return setParagraphs((attrs) => ({ indent: Math.min(attrs.indent + 1, 10) }))(state, dispatch);
};

export const outdent: Command = (state, dispatch) => {
  if (selectedParagraphs(state).some(({ node }) => node.attrs.indent > 0))
    return setParagraphs((attrs) => ({ indent: Math.max(attrs.indent - 1, 0) }))(state, dispatch);
  return listDepth(state.selection.$from) > 0 && liftListItem(N.item)(state, dispatch);
};

const isBesideBox = ($pos: ResolvedPos): boolean =>
  $pos.depth > 1 && !$pos.parentOffset && !$pos.index(-1) && $pos.node(-1).attrs.checked != null;

/** Extends the selection over a check box, where some browsers stop. */
export const selectOverBox =
  (key: 'left' | 'right'): Command =>
  ({ doc, selection: { $anchor, $head }, tr }, dispatch, view) => {
    if (!$head.parent.isTextblock) return false;
    const isBackward = (key === 'left') !== isRightToLeft(view!, $head.pos);
    if ($head.parentOffset !== (isBackward ? 0 : $head.parent.content.size)) return false;
    const $edge = doc.resolve(isBackward ? $head.before() : $head.after());
    const next = Selection.findFrom($edge, isBackward ? -1 : 1, true);
    if (!next || !isBesideBox(isBackward ? $head : next.$head)) return false;
    dispatch?.(tr.setSelection(TextSelection.create(doc, $anchor.pos, next.head)).scrollIntoView());
    return true;
  };

/** Enter with several selected items. The rest of the last one becomes a new item of the first one's list. */
const splitOverItems: Command = ({ selection: { $from, $to }, tr }, dispatch) => {
  const last = $to.depth > 1 ? $to.node(-1) : null;
  const hasWords = last?.type === N.item && $to.parentOffset < $to.parent.content.size;
  const attrs = hasWords ? last.attrs : {};
  const checked = $from.node(-1).attrs.checked === null ? null : (attrs.checked ?? false);
  const types = [{ type: N.item, attrs: { ...attrs, checked } }, null];
  tr.delete($from.pos, $to.pos);
  if (!canSplit(tr.doc, $from.pos, 2, types)) return false;
  dispatch?.(tr.split($from.pos, 2, types).scrollIntoView());
  return true;
};

/**
 * Enter in an empty line at the end of an inner list ends that list. If the outer item goes on behind it, the library would
 * delete the rest. Here it moves to the next item.
 */
const leaveFollowedList: Command = (state, dispatch) => {
  const { $from } = state.selection;
  const isLast = (depth: number) => $from.indexAfter(depth) === $from.node(depth).childCount;
  if ($from.parent.content.size || $from.depth < 4 || $from.node(-3).type !== N.item) return false;
  if (!isLast(-1) || !isLast(-2) || isLast(-3)) return false;
  const { tr } = state;
  const { checked } = $from.node(-1).attrs;
  const attrs = { checked: checked === null ? null : false };
  if ($from.index(-1)) tr.split($from.before(), 1, [{ type: N.item, attrs }]);
  const left = after(state, tr, liftListItem(N.item));
  if (left) dispatch?.(left.scrollIntoView());
  return left !== null;
};

/** Enter in a list: a new item, whose box is empty; on an empty item, out of the list. */
export const splitItem: Command = (state, dispatch) => {
  const { $from, $to } = state.selection;
  if ($from.depth < 2 || $from.node(-1).type !== N.item) return false;
  if (!$from.sameParent($to)) return splitOverItems(state, dispatch);
  if (leaveFollowedList(state, dispatch)) return true;
  const { checked } = $from.node(-1).attrs;
  const isAbove = $from.index(-1) === 0 && !$from.parentOffset && $from.parent.content.size > 0;
  /** If a new item is inserted above, the tick stays with its text. */
  const done =
    dispatch &&
    ((tr: Transaction) => {
      const above = $from.before(-1);
      if (checked && isAbove) {
        tr.setNodeAttribute(above + tr.doc.nodeAt(above)!.nodeSize, 'checked', true);
        tr.setNodeAttribute(above, 'checked', false);
      }
      const { $from: now } = tr.selection;
      // An item that has left an inner list gets a check box if its neighbours have one.
      if (now.depth < $from.depth && $from.node(-3).attrs.checked != null)
        tr.setNodeAttribute(now.before(-1), 'checked', false);
      dispatch(tr);
    });
  return (
    splitListItemKeepMarks(N.item, { checked: checked === null ? null : false })(state, done) ||
    (!$from.parent.content.size && liftListItem(N.item)(state, dispatch))
  );
};

/** Enter in a line that begins with a check box: the next one gets a box too; without text, the box goes. */
export const splitTodoLine: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  const { parent } = $from;
  if (!empty || parent.type !== N.paragraph || parent.firstChild?.type !== N.todo || !$from.parentOffset)
    return false;
  const { tr } = state;
  if (parent.content.size === 1) tr.delete($from.start(), $from.end());
  else {
    tr.split($from.pos);
    tr.insert(tr.mapping.map($from.pos), N.todo.create());
  }
  dispatch?.(tr.scrollIntoView());
  return true;
};
