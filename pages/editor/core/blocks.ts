import { type Attrs, Fragment, type Node as PMNode, type ResolvedPos } from 'prosemirror-model';
import {
  type Command,
  type EditorState,
  NodeSelection,
  Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';

/** The line that is offered below the last block, as long as nothing is written in it. */
export const isSpare = (node: PMNode): boolean => node.attrs.spare === true && !node.content.size;

/** The first place for letters, or the first block when there is none. */
export const textStart = (doc: PMNode): Selection =>
  Selection.findFrom(doc.resolve(0), 1, true) ?? Selection.atStart(doc);
/** Where writing begins in a new note with a text: templates have empty lines below their headings. */
export function writingStart(doc: PMNode): Selection {
  let line: number | undefined;
  doc.descendants((node, pos) => {
    if (line !== undefined) return false;
    const isOpen =
      node.isTextblock && !isSpare(node) && node.content.content.every(({ type }) => type.name === 'todo');
    if (isOpen) line = pos + 1 + node.content.size;
    return true;
  });
  return line === undefined ? textStart(doc) : TextSelection.create(doc, line);
}
/** The start of a table's row, for a selection within one. */
export function rowStart({ $from }: Selection): Selection | null {
  for (let depth = $from.depth; depth > 0; depth--)
    if ($from.node(depth).type.name === 'table_row')
      return Selection.findFrom($from.doc.resolve($from.start(depth)), 1, true);
  return null;
}

/** The place above or below a line, null for the first or last line of the note. The cells of a row stand side by side. */
export function edgeBeyond($pos: ResolvedPos, side: -1 | 1): ResolvedPos | null {
  for (let depth = $pos.depth; depth > 0; depth--) {
    const parent = $pos.node(depth - 1);
    const isLast = $pos.index(depth - 1) === (side < 0 ? 0 : parent.childCount - 1);
    if (!isLast && parent.type.name !== 'table_row')
      return $pos.doc.resolve(side < 0 ? $pos.before(depth) : $pos.after(depth));
  }
  return null;
}

/**
 * Moves the caret behind a selected picture, card or other object, so that whatever is written, pasted or inserted doesn't
 * replace it. Null if no object is selected.
 */
export function leaveObject(state: EditorState): Transaction | null {
  const { selection, tr } = state;
  if (!(selection instanceof NodeSelection)) return null;
  const { to, node, $to } = selection;
  if (node.isInline) return tr.setSelection(TextSelection.create(tr.doc, to));
  const next = $to.nodeAfter;
  if (next?.type.name !== 'paragraph' || next.content.size)
    tr.insert(to, state.schema.nodes.paragraph!.create());
  return tr.setSelection(TextSelection.create(tr.doc, to + 1));
}

export function selectedParagraphs(state: EditorState): { node: PMNode; pos: number }[] {
  const found: { node: PMNode; pos: number }[] = [];
  for (const { $from, $to } of state.selection.ranges)
    state.doc.nodesBetween($from.pos, $to.pos, (node, pos) => {
      if (node.type.name === 'paragraph') found.push({ node, pos });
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
    for (const { node, pos } of paragraphs)
      tr.setNodeMarkup(pos, null, { ...node.attrs, ...change(node.attrs) }, node.marks);
    dispatch?.(tr.scrollIntoView());
    return true;
  };

/**
 * Inserts blocks in place of an empty line, or else below the line, and puts the caret behind them. Selected words stay:
 * nobody wants to replace them by a table.
 */
export const insertBlocks =
  (blocks: PMNode[], caretWithin = false): Command =>
  (state, dispatch) => {
    const tr = leaveObject(state) ?? state.tr;
    const { $to } = tr.selection.$to.depth ? tr.selection : Selection.atEnd(tr.doc);
    const line = $to.depth ? $to.parent : null;
    let from = $to.pos;
    let to = from;
    if (line?.isTextblock) {
      // What is inserted among tasks goes below them.
      const depth = line.type.name === 'task' ? $to.depth - 1 : $to.depth;
      to = $to.after(depth);
      from = line.content.size || line.type.name !== 'paragraph' ? to : $to.before();
    }
    tr.replaceWith(from, to, blocks);
    const end = from + Fragment.from(blocks).size;
    const $end = tr.doc.resolve(end);
    if (!$end.nodeAfter?.isTextblock)
      tr.insert(end, state.schema.nodes.paragraph!.create({ spare: line?.attrs.spare ?? false }));
    tr.setSelection(
      caretWithin
        ? Selection.near(tr.doc.resolve(from + 1), 1)
        : TextSelection.near(tr.doc.resolve(end + 1), 1),
    );
    dispatch?.(tr.scrollIntoView());
    return true;
  };

/** Does what the command would do after `tr`, in the same step. Null when it doesn't apply there. */
export function after(state: EditorState, tr: Transaction, command: Command): Transaction | null {
  let result: Transaction | null = null;
  const { state: next, transactions } = state.applyTransaction(tr);
  // Include the changes by plugins, such as joining two lists.
  for (const { steps } of transactions.slice(1)) for (const step of steps) tr.step(step);
  command(next, (done) => {
    for (const step of done.steps) tr.step(step);
    result = tr.setSelection(done.selection.getBookmark().resolve(tr.doc));
  });
  return result;
}

export const isEmptyLine = (node: PMNode) => node.type.name === 'paragraph' && !node.content.size;

export function isEmptyDoc(doc: PMNode): boolean {
  for (let i = 0; i < doc.childCount; i++) if (!isEmptyLine(doc.child(i))) return false;
  return true;
}
