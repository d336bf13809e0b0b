/*
 * Builds the editing commands of a ProseMirror note: text marks, looks of paragraphs, lists,
 * tables, code, links and inserted blocks. A command reads the state it is given, returns false
 * where it doesn't apply, and hands its finished transaction to `dispatch` if there is one;
 * without it, the call only asks. Paragraph commands gather their lines with `selectedParagraphs`,
 * list commands first find the list around the selection with `listDepth`, and link commands widen
 * a caret to its link with `linkAt`. Nothing is remembered between calls, so commands can be tried
 * one after another on the same state until one returns true.
 */
import { autoJoin, toggleMark } from 'prosemirror-commands';
import {
  type Attrs,
  Fragment,
  type MarkType,
  type Node as PMNode,
  type ResolvedPos,
} from 'prosemirror-model';
import { liftListItem, sinkListItem, splitListItemKeepMarks } from 'prosemirror-schema-list';
import {
  AllSelection,
  type Command,
  type EditorState,
  NodeSelection,
  Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { fixTables, goToNextCell, isInTable, selectedRect } from 'prosemirror-tables';
import { M, N, schema } from './schema';

/** Adds the mark unless all of the selection has it, as the bars show it. */
export const toggle = (type: MarkType): Command => toggleMark(type, null, { removeWhenPresent: false });

export const setMark =
  (type: MarkType, attrs: Attrs | null): Command =>
  (state, dispatch) => {
    const { tr } = state;
    // A caret has no text to mark, so the stored marks change instead and take effect on the next
    // letter typed. Otherwise the ranges are walked one by one, because a selection of table cells
    // has a range for each cell.
    if (state.selection.empty) {
      if (attrs) tr.addStoredMark(type.create(attrs));
      else tr.removeStoredMark(type);
    } else
      for (const { $from, $to } of state.selection.ranges)
        if (attrs) tr.addMark($from.pos, $to.pos, type.create(attrs));
        else tr.removeMark($from.pos, $to.pos, type);
    dispatch?.(tr);
    return true;
  };

/**
 * Must stay in ascending order: `stepFontSize` takes the first larger entry on the way up and the
 * last smaller one on the way down.
 */
const fontSizes = [10, 11, 12, 13, 14, 16, 18, 20, 24, 28, 32, 36, 48, 64];
const headingSizes: Record<string, number> = { h1: 22, h2: 19, h3: 17 };

/** Size of a paragraph's text without a size of its own. */
export const naturalSize = (parent: PMNode): number => headingSizes[parent.attrs.tag] ?? 16;

/**
 * Moves text to the neighbouring entry of `fontSizes`. Plain text of 16 goes up to 18 or down to
 * 14; an h1 without a size of its own counts as 22 and goes to 24 or 20.
 */
export const stepFontSize =
  (up: boolean): Command =>
  (state, dispatch) => {
    // The comparison is strict, so a size that isn't in the list still finds its neighbour: 15
    // goes up to 16. Beyond the ends nothing is found and the size stays, as 64 does on the way
    // up.
    const next = (size: number) =>
      (up ? fontSizes.find((s) => s > size) : fontSizes.findLast((s) => s < size)) ?? size;
    const { tr, selection } = state;
    if (selection.empty) {
      const { $from } = selection;
      // Stored marks come first, since they hold the result of an earlier step at the same caret:
      // two steps up from 16 give 18, then 20.
      const mark = M.size.isInSet(state.storedMarks ?? $from.marks());
      tr.addStoredMark(M.size.create({ value: next(mark?.attrs.value ?? naturalSize($from.parent)) }));
    } else
      for (const { $from, $to } of selection.ranges)
        state.doc.nodesBetween($from.pos, $to.pos, (node, pos, parent) => {
          // Works on single pieces of text, so that mixed sizes each move from their own value.
          // Marks don't shift positions, which is why positions read from `state.doc` stay right
          // while `tr` grows.
          if (!node.isText) return;
          const size = M.size.isInSet(node.marks)?.attrs.value ?? naturalSize(parent!);
          const mark = M.size.create({ value: next(size) });
          // A piece of text can reach beyond the selection. With text from 5 to 15 and a selection
          // from 8 to 12, only 8 to 12 is marked.
          tr.addMark(Math.max(pos, $from.pos), Math.min(pos + node.nodeSize, $to.pos), mark);
        });
    dispatch?.(tr);
    return true;
  };

/** The line that is offered below the last block, as long as nothing is written in it. */
export const isSpare = (node: PMNode): boolean => node.attrs.spare === true && !node.content.size;

/** The first place for letters, or the first block when there is none. */
export const textStart = (doc: PMNode): Selection =>
  Selection.findFrom(doc.resolve(0), 1, true) ?? Selection.atStart(doc);

/**
 * What is written, pasted or inserted while a picture, card or other whole object is selected goes behind it: one letter
 * must not take the place of a photo. Null when no object is selected.
 */
export function leaveObject(state: EditorState): Transaction | null {
  const { selection, tr } = state;
  if (!(selection instanceof NodeSelection)) return null;
  const { to, node, $to } = selection;
  // Behind an inline object there is already a line, so the caret only has to move.
  if (node.isInline) return tr.setSelection(TextSelection.create(tr.doc, to));
  // Behind a block, an empty paragraph that is already there is used, else a new one is put in. In
  // both cases it starts at `to`, so `to + 1` is the first place inside it.
  const next = $to.nodeAfter;
  if (next?.type !== N.paragraph || next.content.size) tr.insert(to, N.paragraph.create());
  return tr.setSelection(TextSelection.create(tr.doc, to + 1));
}

/**
 * Finds paragraphs at any depth, also inside lists and cells, in the order of the document. A
 * paragraph counts as soon as the selection touches it, so a caret gives the one it stands in. The
 * positions belong to `state.doc`.
 */
export function selectedParagraphs(state: EditorState): { node: PMNode; pos: number }[] {
  const found: { node: PMNode; pos: number }[] = [];
  for (const { $from, $to } of state.selection.ranges)
    state.doc.nodesBetween($from.pos, $to.pos, (node, pos) => {
      if (node.type === N.paragraph) found.push({ node, pos });
    });
  return found;
}

/** Changes attributes of all selected lines of text. */
export const setParagraphs =
  (change: (attrs: Attrs) => Attrs): Command =>
  (state, dispatch) => {
    const paragraphs = selectedParagraphs(state);
    if (!paragraphs.length) return false;
    const { tr } = state;
    // Changing attributes keeps a node's size, so the positions found beforehand hold for the
    // whole loop. What `change` returns is laid over the old attributes; those it leaves out stay.
    for (const { node, pos } of paragraphs)
      tr.setNodeMarkup(pos, null, { ...node.attrs, ...change(node.attrs) }, node.marks);
    dispatch?.(tr.scrollIntoView());
    return true;
  };

/** Takes off all looks, or with `keepMeaning` only those that merely decorate. */
export const clearFormat =
  (keepMeaning: boolean): Command =>
  (state, dispatch) => {
    const { tr } = state;
    // Links survive in both modes. With `keepMeaning`, marks outside this short list, such as
    // bold, are left as well.
    const types = keepMeaning
      ? [M.family, M.size, M.color, M.highlight, M.span]
      : Object.values(M).filter((type) => type !== M.link);
    for (const { $from, $to } of state.selection.ranges)
      for (const type of types) tr.removeMark($from.pos, $to.pos, type);
    // `style` and `rest` are emptied either way. Without `keepMeaning` a heading also becomes a
    // `div` and loses alignment and indent, while a tag that is no heading stays. Attributes not
    // named here fall back to the defaults of the schema.
    for (const { node, pos } of selectedParagraphs(state)) {
      const { tag, align, indent } = node.attrs;
      const plain = { tag: /^h\d$/.test(tag) ? 'div' : tag, align: '', indent: 0 };
      tr.setNodeMarkup(pos, null, { ...(keepMeaning ? { tag, align, indent } : plain), style: '', rest: '' });
    }
    // An empty array, unlike null, says that the next letter has no marks; with null it would take
    // over those around the caret.
    dispatch?.(tr.setStoredMarks([]));
    return true;
  };

export type ListKind = 'ul' | 'ol' | 'todolist';

/**
 * Judges by the first item alone, and so needs a list with at least one item.
 */
export const listKind = (list: PMNode): ListKind =>
  list.attrs.kind === 'ol' ? 'ol' : list.firstChild!.attrs.checked === null ? 'ul' : 'todolist';

/** Depth of the innermost list around a position, 0 for none. */
export function listDepth($pos: ResolvedPos): number {
  // Goes from the inside out. Depth 0 is the document, which is no list, so 0 is free to mean
  // none.
  for (let depth = $pos.depth; depth > 0; depth--) if ($pos.node(depth).type === N.list) return depth;
  return 0;
}

function setListKind(tr: Transaction, pos: number, kind: ListKind): void {
  const list = tr.doc.nodeAt(pos)!;
  tr.setNodeMarkup(pos, null, { ...list.attrs, kind: kind === 'ol' ? 'ol' : 'ul' });
  list.forEach((item, offset) => {
    const checked = kind === 'todolist' ? (item.attrs.checked ?? false) : null;
    // Items start one behind the list's own start: in a list at 10 whose first item has size 5,
    // they lie at 11 and 16. The offsets stay valid because new attributes don't change sizes.
    if (checked !== item.attrs.checked) tr.setNodeMarkup(pos + 1 + offset, null, { ...item.attrs, checked });
  });
}

/**
 * Makes a list of the selected lines, changes the kind of the lists among them, or takes them out when they are one
 * already.
 */
export const toggleList =
  (kind: ListKind): Command =>
  (state, dispatch) => {
    const { $from, $to } = state.selection;
    // The list has to hold both ends of the selection. If it starts in a nested list and ends in
    // another item of the outer one, the shared depth is that of the outer list, which is then
    // changed as a whole. If the shared node is no list, the blocks are rebuilt by
    // `changeListRange`.
    const depth = Math.min(listDepth($from), $from.sharedDepth($to.pos));
    if (depth && $from.node(depth).type === N.list) {
      if (listKind($from.node(depth)) === kind) return liftListItem(N.item)(state, dispatch);
      const { tr } = state;
      setListKind(tr, $from.before(depth), kind);
      dispatch?.(tr);
      return true;
    }
    // A new list that comes to lie beside one of the same kind is joined with it, so that
    // numbering goes on and no seam is left.
    const change: Command = (current, done) => changeListRange(current, kind, done);
    return autoJoin(change, (a, b) => a.type === N.list && b.type === N.list && listKind(a) === listKind(b))(
      state,
      dispatch,
    );
  };

/** The selected blocks side by side: lines and lists become items, anything else stays between them. */
function changeListRange(state: EditorState, kind: ListKind, dispatch?: (tr: Transaction) => void): boolean {
  const { selection, tr } = state;
  const range = selection.$from.blockRange(selection.$to);
  if (!range) return false;
  const { parent, startIndex, endIndex } = range;
  // The spare line is left out, or the offered empty line would turn into an item.
  const blocks = parent.content.content.slice(startIndex, endIndex).filter((block) => !isSpare(block));
  const isLine = (block: PMNode) => block.type === N.paragraph || block.type === N.list;
  if (!blocks.some(isLine)) return false;
  // Lists are dissolved only if every selected line is in a list of this kind already. One plain
  // paragraph among them is enough to make items of everything instead. Other blocks have no say.
  const remove = blocks.every(
    (block) => !isLine(block) || (block.type === N.list && listKind(block) === kind),
  );
  const checked = kind === 'todolist' ? false : null;
  const result: PMNode[] = [];
  let items: PMNode[] = [];
  // Closes the list gathered so far. It runs before a block that can't be an item and once at the
  // end, so line, table, line becomes list, table, list.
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
    else if (block.type === N.paragraph) items.push(N.item.create({ checked }, block));
    else {
      flush();
      result.push(block);
    }
  flush();
  // Past this point only the transaction is built; a call that merely asks has its answer.
  if (!dispatch) return true;
  /** How many letters and line ends lie before a position: they are the same in both forms. */
  const places = {
    anchor: linePlace(state.doc, selection.anchor),
    head: linePlace(state.doc, selection.head),
  };
  // Counted from the blocks that were kept, so a spare line left out at the end isn't replaced.
  const end = range.start + blocks.reduce((size, block) => size + block.nodeSize, 0);
  tr.replaceWith(range.start, end, result);
  if (selection instanceof AllSelection) tr.setSelection(new AllSelection(tr.doc));
  else {
    // The whole stretch was replaced, so mapping the old positions would only lead to its edges.
    // The caret is found again by counting lines, which wrapping and unwrapping leave the same.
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

/**
 * In a list the item goes one level deeper; elsewhere the indent of the paragraphs grows, up to
 * 10.
 */
export const indent: Command = (state, dispatch) => {
  if (listDepth(state.selection.$from)) return sinkListItem(N.item)(state, dispatch);
  return setParagraphs((attrs) => ({ indent: Math.min(attrs.indent + 1, 10) }))(state, dispatch);
};

/**
 * The reverse of `indent`, but an indent on the paragraphs goes first, even inside a list; only
 * when none is left is the item lifted. Lines with indents 2 and 0 become 1 and 0.
 */
export const outdent: Command = (state, dispatch) => {
  if (selectedParagraphs(state).some(({ node }) => node.attrs.indent > 0))
    return setParagraphs((attrs) => ({ indent: Math.max(attrs.indent - 1, 0) }))(state, dispatch);
  return listDepth(state.selection.$from) > 0 && liftListItem(N.item)(state, dispatch);
};

export const tab =
  (backwards: boolean): Command =>
  (state, dispatch) => {
    const { $from } = state.selection;
    // Code takes a real tab character. Backwards nothing changes, yet the key counts as handled.
    if ($from.parent.type === N.code) {
      if (!backwards) dispatch?.(state.tr.insertText('\t'));
      return true;
    }
    // A list around the caret goes before the table, so that items in a cell can be indented.
    if (isInTable(state) && !listDepth($from)) return goToNextCell(backwards ? -1 : 1)(state, dispatch);
    // True even when nothing could be changed, otherwise the browser would move the focus out of
    // the text.
    return (backwards ? outdent : indent)(state, dispatch) || true;
  };

/** Enter in a list: a new item, whose box is empty; on an empty item, out of the list. */
export const splitItem: Command = (state, dispatch) => {
  const { $from } = state.selection;
  // Only for a text block that is a direct child of an item, hence the depth of at least 2.
  if ($from.depth < 2 || $from.node(-1).type !== N.item) return false;
  // Null means an item without a box and must stay null; a ticked item is followed by one that
  // isn't ticked. The split refuses an empty item at the outermost level, and the lift takes over.
  const { checked } = $from.node(-1).attrs;
  return (
    splitListItemKeepMarks(N.item, { checked: checked === null ? null : false })(state, dispatch) ||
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
  // The box counts as 1, so a size of 1 means that nothing is written behind it.
  if (parent.content.size === 1) tr.delete($from.start(), $from.end());
  else {
    tr.split($from.pos);
    // The old caret position maps to the start of the new line. With a box and one letter, the
    // caret is at 3, the split adds two places, and the new box goes in at 5; the caret is carried
    // along behind it.
    tr.insert(tr.mapping.map($from.pos), N.todo.create());
  }
  dispatch?.(tr.scrollIntoView());
  return true;
};

/** Enter at the end of a heading goes on with plain text. */
export const splitHeading: Command = (state, dispatch) => {
  const { $from, $to } = state.selection;
  // At the start of a heading or in the middle of its text, Enter is left to other commands.
  if (!/^h\d$/.test($from.parent.attrs.tag) || $to.pos !== $to.end() || !$from.parentOffset) return false;
  const { tr } = state;
  // The position for the split is read only after the deletion has run, so it is the caret that
  // remains. The third argument makes the new half a `div` instead of another heading.
  tr.deleteSelection().split(tr.selection.from, 1, [{ type: N.paragraph, attrs: { tag: 'div' } }]);
  dispatch?.(tr.setStoredMarks([]).scrollIntoView());
  return true;
};

/** Backspace at the start of a line gives back, one by one, heading, indent and list. */
export const undoLooksBackward: Command = (state, dispatch) => {
  // One press takes one thing: an indented heading in a list first becomes plain, then loses its
  // indent step by step, then leaves the list.
  const { $from, empty } = state.selection;
  if (!empty || $from.parentOffset || $from.parent.type !== N.paragraph) return false;
  const { tag, indent: by } = $from.parent.attrs;
  if (/^h\d$/.test(tag)) return setParagraphs(() => ({ tag: 'div', style: '' }))(state, dispatch);
  if (by) return outdent(state, dispatch);
  // Only the first block of an item lifts it; at the start of a later one the command returns
  // false.
  const startsItem = $from.depth > 1 && $from.node(-1).type === N.item && $from.index(-1) === 0;
  return startsItem && liftListItem(N.item)(state, dispatch);
};

export const lineText = (node: PMNode): string =>
  node.textBetween(0, node.content.size, '\n', (leaf) => (leaf.type === N.hard_break ? '\n' : ''));

export const toggleCode: Command = (state, dispatch) => {
  const { $from, $to } = state.selection;
  const range = $from.blockRange($to);
  if (!range) return false;
  let content: PMNode[];
  if ($from.parent.type === N.code) {
    if (!$from.sameParent($to)) return false;
    // Each line becomes a paragraph, and an empty one stays as an empty paragraph: `a`, nothing,
    // `b` gives three. ProseMirror allows no empty text node, hence the null.
    content = $from.parent.textContent
      .split('\n')
      .map((line) => N.paragraph.create(null, line ? schema.text(line) : null));
  } else {
    // The way into code works only if the blocks are paragraphs without exception; the first other
    // block refuses the whole command.
    const lines: string[] = [];
    for (let i = range.startIndex; i < range.endIndex; i++) {
      const line = range.parent.child(i);
      if (line.type !== N.paragraph) return false;
      lines.push(lineText(line));
    }
    const text = lines.join('\n');
    content = [N.code.create(null, text ? schema.text(text) : null)];
  }
  const { tr } = state;
  tr.replaceWith(range.start, range.end, content);
  // A note that ends in code would leave no line to go on writing.
  const after = range.start + Fragment.from(content).size;
  if (content[0]!.type === N.code && after === tr.doc.content.size) tr.insert(after, N.paragraph.create());
  // The new content can be shorter: paragraphs `ab` and `cd` take 8 places, the code made of them
  // 7. A caret at 7 would then lie outside and is held at 6, behind the `d`.
  tr.setSelection(TextSelection.near(tr.doc.resolve(Math.min($from.pos, after - 1)), 1));
  dispatch?.(tr.scrollIntoView());
  return true;
};

/** Puts blocks where the caret is: in place of an empty line, else below the line; the caret goes behind them. */
export const insertBlocks =
  (blocks: PMNode[], caretWithin = false): Command =>
  (state, dispatch) => {
    // `leaveObject` has to come first, since deleting the selection would remove the selected
    // object.
    const tr = leaveObject(state) ?? state.tr;
    if (!tr.selection.empty) tr.deleteSelection();
    const { $from } = tr.selection;
    const line = $from.depth ? $from.parent : null;
    let from = $from.pos;
    let to = from;
    // An empty line is replaced from its start to its end. With text in it, both ends lie behind
    // the line, so the replacement is a mere insertion.
    if (line?.isTextblock) {
      from = line.content.size ? $from.after() : $from.before();
      to = $from.after();
    }
    tr.replaceWith(from, to, blocks);
    // There must be a line to write in behind the blocks. If none follows, one is added, and it
    // inherits `spare` from the line the caret was in, so an offered line that was used up is
    // offered again.
    const end = from + Fragment.from(blocks).size;
    const $end = tr.doc.resolve(end);
    if (!$end.nodeAfter?.isTextblock)
      tr.insert(end, N.paragraph.create({ spare: line?.attrs.spare ?? false }));
    tr.setSelection(
      caretWithin
        ? Selection.near(tr.doc.resolve(from + 1), 1)
        : TextSelection.near(tr.doc.resolve(end + 1), 1),
    );
    dispatch?.(tr.scrollIntoView());
    return true;
  };

/**
 * Each cell gets an empty paragraph to hold the caret: 2 rows and 3 columns make six of them.
 */
export function newTable(rows: number, columns: number): PMNode {
  const cell = () => N.table_cell.create(null, N.paragraph.create());
  const row = () => N.table_row.create(null, Array.from({ length: columns }, cell));
  const border = 'border-collapse:collapse;width:100%;';
  return N.table.create({ style: border }, Array.from({ length: rows }, row));
}

/** Does what the command would do after `tr`, in the same step. Null when it doesn't apply there. */
export function after(state: EditorState, tr: Transaction, command: Command): Transaction | null {
  let result: Transaction | null = null;
  // The command runs on the state as it is after `tr`, so its steps fit on the end of `tr`, which
  // is itself extended and returned. If the command never dispatches, `result` stays null.
  command(state.apply(tr), (done) => {
    for (const step of done.steps) tr.step(step);
    // The selection belongs to the document of the other transaction; through a bookmark it is
    // resolved anew in this one.
    result = tr.setSelection(done.selection.getBookmark().resolve(tr.doc));
  });
  return result;
}

/** Tables whose rows differ in length stay as they are until rows or columns are changed, which needs them whole. */
export const onWholeTable =
  (command: Command): Command =>
  (state, dispatch) => {
    if (!isInTable(state)) return false;
    // `problems` is set only for a table that isn't regular. The repair and the command then go
    // out as one transaction, and if the command doesn't apply, the repair isn't dispatched
    // either.
    const whole = selectedRect(state).map.problems && fixTables(state);
    if (!whole) return command(state, dispatch);
    const tr = after(state, whole, command);
    if (tr) dispatch?.(tr);
    return tr !== null;
  };

/** The whole link around a position. */
export function linkAt($pos: ResolvedPos): { from: number; to: number; href: string; text: string } | null {
  const { parent } = $pos;
  if (!parent.isTextblock) return null;
  const after = parent.childAfter($pos.parentOffset);
  const before = parent.childBefore($pos.parentOffset);
  // Between two pieces of text the one behind the caret is preferred; the one before it counts
  // where a link ends.
  const at = after.node && M.link.isInSet(after.node.marks) ? after : before;
  const link = at.node && M.link.isInSet(at.node.marks);
  if (!link) return null;
  // A link that is partly bold consists of several text nodes, so the range grows to both sides
  // over neighbours with an equal link mark. A neighbour with another address has a different mark
  // and stops it.
  let first = at.index;
  let last = at.index;
  let from = $pos.start() + at.offset;
  let to = from + at.node!.nodeSize;
  while (first > 0 && link.isInSet(parent.child(first - 1).marks)) from -= parent.child(--first).nodeSize;
  while (last + 1 < parent.childCount && link.isInSet(parent.child(last + 1).marks))
    to += parent.child(++last).nodeSize;
  return {
    from,
    to,
    href: link.attrs.href,
    text: parent.textBetween(from - $pos.start(), to - $pos.start()),
  };
}

/** Without a title the selected text becomes the link; else the title takes its place, keeping its looks. */
export const createLink =
  (href: string, title?: string | null): Command =>
  (state, dispatch) => {
    const { $from, $to, empty } = state.selection;
    const around = linkAt($from);
    // A link that covers the selection is changed as a whole, not just in its selected part.
    const inLink = around && around.to >= $to.pos;
    let { from, to } = inLink ? around : { from: $from.pos, to: $to.pos };
    // An empty `text` means that what is there stays. At a caret outside a link there is nothing
    // to stay, so the address itself is written.
    const text = title || (empty && !inLink ? href : '');
    const { tr } = state;
    if (text && text !== state.doc.textBetween(from, to, '\n')) {
      const marks = M.link.removeFromSet(
        empty && !inLink ? (state.storedMarks ?? $from.marks()) : $from.marks(),
      );
      tr.replaceWith(from, to, schema.text(text, marks));
      // Mapped with -1 to stay in front of the inserted text. Four letters in place of 5 to 8 give
      // 5 to 9.
      from = tr.mapping.map(from, -1);
      to = from + text.length;
    }
    tr.addMark(from, to, M.link.create({ href }));
    // The caret goes behind the link and the mark is taken off it, so that further writing isn't
    // part of the link.
    tr.setSelection(TextSelection.create(tr.doc, to)).removeStoredMark(M.link);
    dispatch?.(tr.scrollIntoView());
    return true;
  };

export const unlink: Command = (state, dispatch) => {
  const { $from, from, to } = state.selection;
  const link = linkAt($from);
  // Widened to the link at the start of the selection: a selection from 7 to 12 with a link from 3
  // to 9 clears 3 to 12. Without a link the range is the selection itself.
  dispatch?.(state.tr.removeMark(Math.min(from, link?.from ?? from), Math.max(to, link?.to ?? to), M.link));
  return true;
};

export const simplifyClip: Command = (state, dispatch) => {
  const { $from } = state.selection;
  // From the inside out, so of nested clips only the innermost is dissolved.
  for (let depth = $from.depth; depth > 0; depth--) {
    const node = $from.node(depth);
    if (!isClip(node)) continue;
    const { tr } = state;
    const start = $from.before(depth);
    const end = $from.after(depth);
    for (const type of [M.family, M.size, M.color, M.highlight, M.span]) tr.removeMark(start, end, type);
    // Styles are emptied on the nodes within, but not on the clip, which is about to go, nor on
    // leaves and `locked` nodes. Sizes stay the same, so the positions of the walk remain right.
    tr.doc.nodesBetween(start, end, (child, pos) => {
      if (pos > start && !child.isLeaf && child.type !== N.locked && child.attrs.style)
        tr.setNodeMarkup(pos, null, { ...child.attrs, style: '' });
    });
    // The selection is read from the old state, before the clip is replaced by its own content.
    const { anchor, head } = state.selection;
    tr.replaceWith(start, end, tr.doc.nodeAt(start)!.content);
    // Everything within moved by the clip's own start.
    tr.setSelection(TextSelection.between(tr.doc.resolve(anchor - 1), tr.doc.resolve(head - 1)));
    dispatch?.(tr);
    return true;
  }
  return false;
};

export const isClip = (node: PMNode): boolean =>
  node.type === N.section && node.attrs.style.includes('--qd-clipped-content');
