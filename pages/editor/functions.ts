/*
 * Gathers in one object the functions that steer a single editor from outside. Most of them hand
 * the call on to a part of that editor, such as its focus or its view. Undo and redo go to the
 * title or the text, depending on which has the focus. Note, environment and preferences are
 * changed by putting a copy with the new value in place of the old object, so their other values
 * stay as they were.
 */
import { redo, undo } from 'prosemirror-history';
import { TextSelection } from 'prosemirror-state';
import { addLetters } from './core/typefaces';
import type { Editor } from './editor';
import { tab } from './features/typing/commands';
import { tapAt } from './features/typing/taps';
import type { PageFunctions } from './protocol';
import { setDarkMode, setFontScale, setUp } from './setUp';

const pageVersion = '1';

export const coreFunctions = (editor: Editor) =>
  ({
    getVersion: () => pageVersion,
    cleanup() {
      editor.arrivals.takeAll();
      editor.flush();
      editor.questions.clear();
      editor.resources.freeFiles();
    },
    setActiveContent: (active) => editor.setActive(active),
    setEditableContent: (editable) => editor.setEditable(editable),
    setViewMode: (viewMode, focus, point) => editor.setViewMode(viewMode, focus, point),
    // Outside edit mode, `isSeen` decides whether the click goes to the element at the point or to
    // the editor's own element.
    tap: (point, isSeen) => tapAt(editor, point, isSeen),
    isInViewMode: () => editor.viewMode,
    focus(area, keyboard) {
      editor.focus.give(area, keyboard);
      const { view } = editor;
      // Not if the title has the focus, or a photo is selected that may be larger than the screen.
      if (area === 'restore' && view.hasFocus() && view.state.selection.empty) editor.focus.keepCaretAbove();
    },
    blur: () => editor.focus.blur(),
    setKeyboardOffset: (height) => editor.focus.setKeyboardOffset(height),
    keepCaretAbove: (line) => editor.focus.keepCaretAbove(line),
    setDarkMode,
    setFontScale: (scale) => setFontScale(editor, scale),
    addLetters,
    setInputMeta(inputMeta) {
      editor.config.env = { ...editor.config.env, inputMeta };
    },
    // A mode replaces the setting of the same name at the top level, while `typebehind` replaces
    // its old value within `rte` as a whole.
    setPreferences({ typebehind, modes }) {
      editor.config = { ...editor.config, ...modes, rte: { ...editor.config.rte, typebehind } };
    },
    print() {
      // Listens before printing begins, since the event can come before `print()` returns.
      window.addEventListener('afterprint', () => editor.notify('printed'), { once: true });
      const pictures = [...document.images].map(async (image) => {
        // Once it is loaded, one that is too large gives way to a card.
        if (image.style.visibility)
          await new Promise((done) => {
            // A picture that fails counts as done too, or printing would wait for it forever.
            for (const name of ['load', 'error']) image.addEventListener(name, done);
          });
        // The picture may have left the page in the meantime. `decode()` rejects for a broken one,
        // and without the catch `print()` would then not be called.
        if (image.isConnected) await image.decode().catch(() => {});
      });
      void Promise.all(pictures).then(() => window.print());
    },
    dimensions: () => JSON.stringify({ left: 0, top: 0, width: innerWidth, height: innerHeight }),
    focusState: () => editor.focus.state(),
    setNoteGuid(guid) {
      editor.config.note = { ...editor.config.note, guid };
    },
    setUserInfo(user) {
      editor.config.user = user;
    },
    bookmarkSelection: (id) => editor.bookmark(id),
    restoreSelectionBookmark: (id) => editor.comeBackTo(id),
    clearSelection() {
      const { tr, selection } = editor.view.state;
      // The caret goes to the nearest valid place at the end of what was selected.
      editor.view.dispatch(tr.setSelection(TextSelection.near(selection.$to)));
      if (!editor.editing) getSelection()?.removeAllRanges();
    },
    insertFirst: (text) => editor.focus.writeFirst(text),
    pressFirst: (shortcut) => editor.focus.pressFirst(shortcut),
    performUndo: () => void (editor.head.hasFocus ? editor.head.step('undo') : editor.run(undo, 'undo')),
    performRedo: () => void (editor.head.hasFocus ? editor.head.step('redo') : editor.run(redo, 'redo')),
    performTab: (backwards) => void editor.run(tab(backwards), 'tab'),
    setup: (config) => setUp(editor, config),
    // Answers with the text "true" or "false". A name that the context doesn't know counts as
    // disabled.
    queryCommandEnabled(name) {
      const enabled = editor.context().enabled as Record<string, boolean>;
      return String(editor.editing && (enabled[name] ?? false));
    },
  }) satisfies Partial<PageFunctions>;
