import { type Command, Plugin, type Transaction } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { isSpare, leaveObject } from '../../core/blocks';
import { N } from '../../core/schema';

/** Letters typed while an object is selected go behind it. A phone's keyboard composes them, a real one sends keys. */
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

/** As if these letters had been typed. */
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

/** Offers a line below the last block unless that is one. */
export const addSpareLine = (tr: Transaction): Transaction =>
  tr.doc.lastChild!.type === N.paragraph
    ? tr
    : tr.insert(tr.doc.content.size, N.paragraph.create({ spare: true }));

/** Below a table, list or the like there is always a line to go on writing; it is saved with its first letter. */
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
