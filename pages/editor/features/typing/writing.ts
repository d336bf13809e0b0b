import { type Command, Plugin, type Transaction } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { isSpare, leaveObject } from '../../core/blocks';
import { N } from '../../schema';

/** If an object is selected, typed letters are inserted behind it. Phone keyboards compose them, others send keys. */
export const writeBesideObjects = new Plugin({
  props: {
    handleTextInput(view, _from, _to, text) {
      const tr = leaveObject(view.state);
      if (!tr) return false;
      view.dispatch(tr.insertText(text).scrollIntoView());
      return true;
    },
    handleDOMEvents: {
      compositionstart: leaveSelectedObject,
      beforeinput: (view, event) => event.inputType.startsWith('insert') && leaveSelectedObject(view),
    },
  },
});

/** Inserts text as if it had been typed. */
export const write =
  (text: string): Command =>
  (state, dispatch) => {
    const tr = leaveObject(state) ?? state.tr;
    const { type } = tr.selection.$from.parent;
    text.split('\n').forEach((line, i) => {
      if (i && type === N.paragraph) tr.split(tr.selection.from);
      else if (i) tr.insertText(type === N.code ? '\n' : ' ');
      if (line) tr.insertText(line);
    });
    dispatch?.(tr.scrollIntoView());
    return true;
  };

function leaveSelectedObject(view: EditorView): false {
  const tr = view.editable && leaveObject(view.state);
  if (tr) view.dispatch(tr);
  return false;
}

/** Adds an empty line at the end if the last block isn't a line. */
export const addSpareLine = (tr: Transaction): Transaction =>
  tr.doc.lastChild!.type === N.paragraph
    ? tr
    : tr.insert(tr.doc.content.size, N.paragraph.create({ spare: true }));

/** There is always a line below a table, list or the like. It is only saved once it has text. */
export const spareLine = new Plugin({
  appendTransaction(transactions, _, { doc, tr }) {
    if (!transactions.some(({ docChanged }) => docChanged)) return null;
    const last = doc.lastChild!;
    doc.forEach((node, pos) => {
      if (node !== last && isSpare(node)) tr.setNodeMarkup(pos, null, { ...node.attrs, spare: false });
    });
    return addSpareLine(tr).docChanged ? tr : null;
  },
});
