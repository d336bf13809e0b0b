import {
  baseKeymap,
  chainCommands,
  createParagraphNear,
  deleteSelection,
  joinBackward,
  joinTextblockBackward,
  liftEmptyBlock,
  newlineInCode,
  selectNodeBackward,
  splitBlockAs,
} from 'prosemirror-commands';
import { redo, undo } from 'prosemirror-history';
import { undoInputRule } from 'prosemirror-inputrules';
import { keymap } from 'prosemirror-keymap';
import type { Command, Plugin } from 'prosemirror-state';
import { M, N } from '../../core/schema';
import type { TypeBehind } from '../../protocol';
import { align, toggle } from '../format/commands';
import { indent, outdent, splitItem, splitTodoLine, toggleList } from '../lists/commands';
import { joinTaskBackward, joinTaskForward, splitTask, toNextTask } from '../tasks/commands';
import { tab, undoLooksBackward } from './commands';
import { linkWord } from './typeBehind';

/** A new line goes on with the looks of the one before; after a heading comes plain text. */
const splitLine: Command = (state, dispatch) => {
  const { $from, $to } = state.selection;
  const isHeading = /^h\d$/.test($to.parent.attrs.tag);
  const marks = state.storedMarks ?? ($to.parentOffset ? $from.marks() : null);
  return splitBlockAs((node, atEnd) => {
    if (!atEnd || node.type !== N.paragraph) return null;
    const { tag, align, indent: by } = node.attrs;
    return {
      type: node.type,
      attrs: isHeading ? { align } : { tag: /^(p|dt|dd)$/.test(tag) ? tag : 'div', align, indent: by },
    };
  })(
    state,
    dispatch &&
      ((tr) => {
        if (marks && !isHeading) tr.ensureMarks(marks);
        dispatch(tr);
      }),
  );
};

const insertBreak: Command = (state, dispatch) => {
  dispatch?.(state.tr.replaceSelectionWith(N.hard_break.create(), true).scrollIntoView());
  return true;
};

/** As people write it where the app's language is spoken. */
const insertNow =
  (form: Intl.DateTimeFormatOptions): Command =>
  (state, dispatch) => {
    const now = new Intl.DateTimeFormat(document.documentElement.lang, form).format();
    dispatch?.(state.tr.insertText(now).scrollIntoView());
    return true;
  };

export const keys = (isOn: (rule: keyof TypeBehind) => boolean): Plugin[] => [
  keymap({
    // Before the line ends, its last word may become a link; the key itself is answered below.
    Enter: (state, dispatch) => {
      const { tr } = state;
      if (state.selection.empty && linkWord(state, tr, isOn)) dispatch?.(tr);
      return false;
    },
  }),
  keymap({
    Enter: chainCommands(
      splitTask,
      newlineInCode,
      splitTodoLine,
      splitItem,
      createParagraphNear,
      liftEmptyBlock,
      splitLine,
    ),
    'Shift-Enter': chainCommands(splitTask, newlineInCode, insertBreak),
    Delete: joinTaskForward,
    ArrowUp: toNextTask('up'),
    ArrowDown: toNextTask('down'),
    Backspace: chainCommands(
      undoInputRule,
      deleteSelection,
      joinTaskBackward,
      undoLooksBackward,
      joinTextblockBackward,
      joinBackward,
      selectNodeBackward,
    ),
    Tab: tab(false),
    'Shift-Tab': tab(true),
    'Mod-b': toggle(M.bold),
    'Mod-i': toggle(M.italic),
    'Mod-u': toggle(M.underline),
    'Shift-Mod-x': toggle(M.strike),
    'Shift-Mod-7': toggleList('ol'),
    'Shift-Mod-8': toggleList('ul'),
    'Shift-Mod-9': toggleList('todolist'),
    'Shift-Mod-l': align('left'),
    'Shift-Mod-e': align('center'),
    'Shift-Mod-r': align('right'),
    'Shift-Alt-d': insertNow({ dateStyle: 'medium' }),
    'Shift-Alt-t': insertNow({ timeStyle: 'short' }),
    'Mod-]': indent,
    'Mod-[': outdent,
    'Mod-z': undo,
    'Shift-Mod-z': redo,
    'Mod-y': redo,
  }),
  keymap(baseKeymap),
];
