import {
  baseKeymap,
  chainCommands,
  createParagraphNear,
  deleteSelection,
  joinBackward,
  joinForward,
  joinTextblockBackward,
  joinTextblockForward,
  liftEmptyBlock,
  newlineInCode,
  selectNodeBackward,
  selectNodeForward,
  splitBlockAs,
} from 'prosemirror-commands';
import { closeHistory, redo, undo } from 'prosemirror-history';
import { keymap } from 'prosemirror-keymap';
import { type Command, Plugin, Selection, TextSelection } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { after } from '../../core/blocks';
import { reachesOverCells } from '../../core/cellSelection';
import { insidesOf, placeCaretAnew } from '../../core/dom';
import type { Features } from '../../editor';
import type { Shortcut } from '../../protocol';
import { M, N } from '../../schema';
import { paste } from '../clipboard/clipboard';
import { align, toggle } from '../format/commands';
import { indent, outdent, selectOverBox, splitItem, splitTodoLine, toggleList } from '../lists/commands';
import { joinTaskBackward, joinTaskForward, splitTask, toNextTask } from '../tasks/commands';
import { tab, undoLooksBackward } from './commands';
import { deleteBeside, deleteBlank, joinBoxedLine, joinQuotes } from './edges';
import { now } from './now';
import { linkWord, takeBackRule } from './typeBehind';

const BACKSPACE = 8;

/** A new line has the formatting of the previous one. Behind or above a heading, it is plain text. */
const splitLine: Command = (state, dispatch, view) => {
  const { $from, $to } = state.selection;
  const isHeading = /^h\d$/.test($to.parent.attrs.tag);
  const isAbove =
    isHeading && $from.sameParent($to) && !$from.parentOffset && $to.parentOffset < $to.parent.content.size;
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
        const { tag: _, style: __, ...looks } = $from.parent.attrs;
        if (isAbove) tr.setNodeMarkup($from.before(), null, looks);
        dispatch(tr);
        if (isAbove && view?.hasFocus()) placeCaretAnew();
      }),
  );
};

/**
 * Ends a quote, or splits it if the caret is in the middle. The library needs another key for that, and leaves the caret's
 * line in the lower half.
 */
const leaveQuote: Command = (state, dispatch) =>
  liftEmptyBlock(
    state,
    dispatch &&
      ((tr) => {
        const isStillIn = tr.selection.$from.depth === state.selection.$from.depth;
        dispatch((isStillIn && after(state, tr, liftEmptyBlock)) || tr);
      }),
  );

const insertBreak: Command = (state, dispatch) => {
  dispatch?.(state.tr.replaceSelectionWith(N.hard_break.create(), true).scrollIntoView());
  return true;
};

const insertNow =
  (letter: keyof typeof now): Command =>
  (state, dispatch) => {
    dispatch?.(state.tr.insertText(now[letter]()).scrollIntoView());
    return true;
  };

/** Deletes a picture or the like that is alone in its line, where browsers find no letter to delete. */
const deleteObject =
  (side: -1 | 1): Command =>
  ({ selection: { $from, empty }, tr }, dispatch) => {
    const object = side < 0 ? $from.nodeBefore : $from.nodeAfter;
    if (!empty || !object?.isInline || object.isText) return false;
    const start = side < 0 ? $from.pos - object.nodeSize : $from.pos;
    dispatch?.(tr.delete(start, start + object.nodeSize).scrollIntoView());
    return true;
  };

const deleteBackward = chainCommands(
  takeBackRule,
  deleteSelection,
  joinTaskBackward,
  joinQuotes(-1),
  deleteBlank(-1),
  undoLooksBackward,
  deleteBeside(-1),
  joinTextblockBackward,
  joinBackward,
  selectNodeBackward,
  deleteObject(-1),
);
const deleteForward = chainCommands(
  deleteSelection,
  joinTaskForward,
  joinQuotes(1),
  deleteBlank(1),
  joinBoxedLine,
  deleteBeside(1),
  joinTextblockForward,
  joinForward,
  selectNodeForward,
  deleteObject(1),
);

/**
 * Phone keyboards delete text and begin lines without key events. Left to themselves, browsers might then delete words
 * beyond the edge of a line, since they know nothing of tasks, check boxes and the like.
 */
export const answerWithoutKeys = new Plugin({
  props: {
    handleDOMEvents: {
      // If several lines are selected, the library would stop this event, and the next handler would never get it.
      keypress: (_, { key }) => key === 'Enter',
      beforeinput(view, event) {
        const command = event.cancelable && commandInstead(view, event);
        if (!command) return false;
        event.preventDefault();
        command(view.state, view.dispatch, view);
        return true;
      },
    },
  },
});

const pressEnter =
  (shiftKey: boolean): Command =>
  (_state, _dispatch, view) => {
    const { input, domObserver } = insidesOf(view!);
    // Otherwise, on phones, the library would later look for traces of the key and handle it again.
    input.lastKeyDispatched = true;
    // The editor may not have read the last word yet.
    domObserver.forceFlush(true);
    const key = new KeyboardEvent('keydown', { key: 'Enter', shiftKey });
    return view!.someProp('handleKeyDown', (answer) => answer(view!, key)) ?? false;
  };

function commandInstead(view: EditorView, event: InputEvent): Command | null {
  if (event.inputType === 'insertParagraph') return pressEnter(false);
  if (event.inputType === 'insertLineBreak') return pressEnter(true);
  if (event.inputType === 'insertText' && event.data?.includes('\n')) {
    // Phone keyboards have their own clipboards. Browsers would copy an item for each pasted line, but not its check box.
    insidesOf(view).domObserver.forceFlush(true);
    return paste([{ type: 'text/plain', value: event.data }], () => false);
  }
  const [range] = event.getTargetRanges();
  if (!/^delete.*ward$/.test(event.inputType) || !range) return null;
  // The editor may not have read the last changes yet.
  insidesOf(view).domObserver.forceFlush(true);
  // If the last letters were just turned into a smiley or link, undo that first.
  if (event.inputType === 'deleteContentBackward' && takeBackRule(view.state)) return takeBackRule;
  const { doc, selection, tr } = view.state;
  const $from = doc.resolve(view.posAtDOM(range.startContainer, range.startOffset));
  const $to = doc.resolve(view.posAtDOM(range.endContainer, range.endOffset));
  const isInText = selection instanceof TextSelection;
  if (isInText && $from.sameParent($to) && $from.parent.inlineContent && $from.pos < $to.pos) {
    // If a picture is now at the start of its line, browsers add a line break before it. The library removes that if it
    // knows of this key.
    insidesOf(view).input.lastKeyCode = BACKSPACE;
    return null;
  }
  const isBackward = event.inputType.endsWith('Backward');
  const $caret = isBackward ? $to : $from;
  const isAtEdge = $caret.parentOffset === (isBackward ? 0 : $caret.parent.content.size);
  if (selection.empty)
    view.dispatch(tr.setSelection(isAtEdge ? Selection.near($caret) : TextSelection.between($from, $to)));
  return isBackward ? deleteBackward : deleteForward;
}

/** Other keys for deleting, which depend on the device. */
const otherKeys = Object.entries(baseKeymap).map(([key, command]) => {
  if (command === baseKeymap.Backspace) return [key, deleteBackward];
  return [key, command === baseKeymap.Delete ? deleteForward : command];
});

export const keys: Features['pluginsOf'] = (isOn, told) => [
  keymap({
    // The last word of the line may become a link. The key itself is handled below, in an undo step of its own.
    Enter: (state, dispatch) => {
      const { tr } = state;
      if (state.selection.empty) linkWord(state, tr, isOn);
      else if (reachesOverCells(state.selection)) tr.deleteSelection();
      // The next line doesn't continue a link.
      if (tr.storedMarks) tr.removeStoredMark(M.link);
      dispatch?.(closeHistory(tr));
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
      leaveQuote,
      splitLine,
    ),
    'Shift-Enter': chainCommands(splitTask, newlineInCode, insertBreak),
    ArrowUp: toNextTask('up'),
    ArrowDown: toNextTask('down'),
    'Shift-ArrowLeft': selectOverBox('left'),
    'Shift-ArrowRight': selectOverBox('right'),
    Tab: told(null, tab(false)),
    'Shift-Tab': told(null, tab(true)),
  }),
  keymap({
    'Mod-b': told('bold', toggle(M.bold)),
    'Mod-i': told('italic', toggle(M.italic)),
    'Mod-u': told('underline', toggle(M.underline)),
    'Shift-Mod-x': told('strikethrough', toggle(M.strike)),
    'Shift-Mod-7': told('insertorderedlist', toggleList('ol')),
    'Shift-Mod-8': told('insertunorderedlist', toggleList('ul')),
    'Shift-Mod-9': told('inserttodolist', toggleList('todolist')),
    'Shift-Mod-l': told('justifyleft', align('left')),
    'Shift-Mod-e': told('justifycenter', align('center')),
    'Shift-Mod-r': told('justifyright', align('right')),
    'Shift-Alt-d': insertNow('d'),
    'Shift-Alt-t': insertNow('t'),
    'Mod-]': told('indent', indent),
    'Mod-[': told('outdent', outdent),
    'Mod-z': undo,
    'Shift-Mod-z': redo,
    'Mod-y': redo,
  } satisfies Record<Shortcut, Command>),
  keymap(Object.fromEntries(otherKeys)),
];
