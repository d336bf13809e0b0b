import { Selection, TextSelection } from 'prosemirror-state';
import { leaveObject, rowStart, textStart } from './core/blocks';
import { FOCUS_PLACE } from './core/bookmarks';
import { placeCaretAnew } from './core/dom';
import type { Editor } from './editor';
import { pressKey } from './features/typing/taps';
import { write } from './features/typing/writing';
import type { CommonEditorFocusArea, Point } from './protocol';
import { N } from './schema';

/** On a busy device, a tap may arrive this late. */
const TAP_MS = 300;
const LEAST_BETWEEN_FOCUS_MS = 500;

/** Moves the focus between title and text, keeps the caret in sight, and shows or hides the keyboard. */
export class Focus {
  private readonly editor: Editor;
  lastArea: 'title' | 'notebody' = 'notebody';
  private keyboardHeight = 0;
  /** Room that the view keeps around the caret; it reads this record at every scroll. */
  readonly caretMargin = { top: 12, left: 0, right: 0, bottom: 28 };
  private isRefocusing = false;
  hasChangedUnseen = false;

  constructor(editor: Editor) {
    this.editor = editor;
    editor.head.title.addEventListener('focus', () => {
      this.lastArea = 'title';
      editor.bookmark(FOCUS_PLACE);
    });
    // After a touch in the page, the touched field has the focus by then.
    window.addEventListener('focus', () => setTimeout(() => this.takeFocusBack()));
    // A key may be pressed before that.
    document.addEventListener('keydown', () => this.takeFocusBack(true), { capture: true });
    let height = innerHeight;
    window.addEventListener('resize', () => {
      // The keyboard may now cover the line that is being written, or the word that was found.
      if (innerHeight < height) {
        // If the app's bars have just appeared under the finger, the field may lose the focus without a click that would
        // restore it.
        setTimeout(() => document.hasFocus() && this.takeFocusBack(), TAP_MS);
        if (this.view.hasFocus()) this.keepCaretAbove();
        else this.view.dom.querySelector('.found.current')?.scrollIntoView({ block: 'nearest' });
      }
      height = innerHeight;
    });
  }

  private get view() {
    return this.editor.view;
  }

  give(area: CommonEditorFocusArea, keyboard = true, point?: Point): void {
    if (!this.editor.editing) return;
    const hadFocus = this.state().focus;
    this.put(area, keyboard, point);
    // Letters may have been typed since the page got the focus. `FOCUS_PLACE` must stay in front of them.
    if (hadFocus) return;
    // The browser sends "focus" only once the frame itself has the focus.
    if (this.editor.head.hasFocus) this.lastArea = 'title';
    this.editor.bookmark(FOCUS_PLACE);
  }
  private put(area: CommonEditorFocusArea, keyboard: boolean, point?: Point): void {
    const target = area === 'restore' ? (point ? 'notebody' : this.lastArea) : area;
    const element = target === 'title' ? this.editor.head.title : this.view.dom;
    this.showKeyboard(element, keyboard);
    if (target === 'title') {
      this.editor.head.title.focus();
      return;
    }
    if (point && this.isBelowText(point.y)) {
      this.giveAtEnd();
      return;
    }
    const { state } = this.view;
    const at = point && this.view.posAtCoords({ left: point.x, top: point.y });
    if (at) this.view.dispatch(state.tr.setSelection(Selection.near(state.doc.resolve(at.pos))));
    this.focusText();
    if (!at && area !== 'restore') this.view.dispatch(this.view.state.tr.scrollIntoView());
  }

  /**
   * Browsers show or hide the keyboard only when a field gets the focus. The app mustn't notice that it is lost for a
   * moment.
   */
  private showKeyboard(element: HTMLElement, keyboard: boolean): void {
    const isAsked = !element.hasAttribute('inputmode');
    if (keyboard) element.removeAttribute('inputmode');
    else element.setAttribute('inputmode', 'none');
    if (isAsked === keyboard || document.activeElement !== element) return;
    this.isRefocusing = true;
    element.blur();
    if (element === this.view.dom) this.focusText();
    else element.focus();
    this.isRefocusing = false;
  }

  /**
   * WebKit lets no field take the focus in a frame that nobody has touched. The app then gives it to the frame, and a caret
   * that is set there brings it into the text.
   */
  private focusText(): void {
    const { dom } = this.view;
    this.view.focus();
    if (document.activeElement === dom) return;
    if (!document.hasFocus()) return this.editor.notify('focusRefused');
    getSelection()?.collapse(dom, 0);
    // Now also puts the caret where it belongs.
    this.view.focus();
  }

  /** Closes the panel of the app that stands in the keyboard's place. False when there is none. */
  takeKeyboardBack(): boolean {
    const { dom } = this.view;
    if (!dom.hasAttribute('inputmode')) return false;
    this.editor.readSelection();
    // The app also does this, but perhaps only after the keyboard has appeared.
    this.setKeyboardOffset(0);
    this.showKeyboard(dom, true);
    this.editor.notify('forceKeyboardVisibility', true);
    return true;
  }

  /**
   * If the caret is out of sight, moves it to the first visible line, instead of scrolling away from what the user is
   * reading.
   */
  showCaret(): void {
    const { state } = this.view;
    const lowest = innerHeight - this.keyboardHeight;
    const isInSight = (pos: number) => {
      const { top, bottom } = this.view.coordsAtPos(pos);
      return top >= 0 && bottom <= lowest;
    };
    const { from, to } = state.selection;
    // A part is enough: a line may be cut off by the edge, and a photo is often larger than the screen.
    if (this.view.coordsAtPos(from).top < lowest && this.view.coordsAtPos(to, -1).bottom > 0) return;
    const { left, width } = this.view.dom.getBoundingClientRect();
    for (let top = 8; top < innerHeight; top += 12) {
      const at = this.view.posAtCoords({ left: left + width / 4, top });
      const selection = at && Selection.findFrom(state.doc.resolve(at.pos), 1, true);
      if (!selection || !isInSight(selection.from)) continue;
      const starts = [rowStart(selection), TextSelection.create(state.doc, selection.$from.start())];
      const line = starts.find((start) => start && isInSight(start.from)) ?? this.lineStart(selection);
      this.view.dispatch(state.tr.setSelection(line));
      return;
    }
  }

  /** Where the line begins as it is shown, which may be in the middle of a paragraph. */
  private lineStart({ $from }: Selection): Selection {
    const { top, bottom } = this.view.coordsAtPos($from.pos);
    let { pos } = $from;
    while (pos > $from.start() && this.view.coordsAtPos(pos - 1).bottom > (top + bottom) / 2) pos--;
    return TextSelection.create($from.doc, pos);
  }

  /** From the title to the start of the text. If the note begins with a table or the like, a line is added before it. */
  giveAtStart(newLine: boolean): void {
    const { tr } = this.view.state;
    const first = tr.doc.firstChild!;
    if (newLine && !first.isTextblock && first.type !== N.list) tr.insert(0, N.paragraph.create());
    this.view.dispatch(tr.setSelection(textStart(tr.doc)).scrollIntoView());
    this.give('notebody');
  }

  giveAtEnd(): void {
    const { tr } = this.view.state;
    this.view.dispatch(tr.setSelection(Selection.atEnd(tr.doc)).scrollIntoView());
    this.view.focus();
  }

  isBelowText(y: number): boolean {
    const last = this.view.dom.lastElementChild;
    return !!last && y > last.getBoundingClientRect().bottom;
  }

  blur(): void {
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && activeElement !== document.body) activeElement.blur();
  }

  private tookFocusBackAt = Number.NEGATIVE_INFINITY;
  private takingFocusBack = 0;
  /** When a dialog of the app closes, the page gets the focus back, but no field does. */
  private takeFocusBack(isNeeded = false): void {
    if (!this.editor.editing || document.activeElement !== document.body) return;
    // If two pages do this, they take the focus from each other for ever. With a pause in between, one of them keeps it.
    const wait = this.tookFocusBackAt + LEAST_BETWEEN_FOCUS_MS - performance.now();
    if (wait > 0 && !isNeeded) {
      this.takingFocusBack ||= window.setTimeout(() => {
        this.takingFocusBack = 0;
        if (document.hasFocus()) this.takeFocusBack();
      }, wait);
      return;
    }
    this.tookFocusBackAt = performance.now();
    if (this.lastArea === 'title') this.editor.head.title.focus();
    else this.focusText();
  }

  state() {
    const { activeElement } = document;
    const type =
      activeElement === this.editor.head.title ? 'title' : this.view.hasFocus() ? 'notebody' : null;
    return { focus: document.hasFocus() && type !== null, type } as const;
  }

  bodyChanged(focused: boolean): void {
    if (this.isRefocusing) return;
    // When the user comes back to the text, the keyboard is wanted again.
    if (!focused) this.view.dom.removeAttribute('inputmode');
    if (focused) {
      if (this.hasChangedUnseen) placeCaretAnew();
      this.hasChangedUnseen = false;
      this.lastArea = 'notebody';
      this.editor.bookmark(FOCUS_PLACE);
      this.editor.sendContext();
    }
    this.editor.notify('focusChanged', focused);
  }

  setKeyboardOffset(height: number): void {
    this.keyboardHeight = height;
    document.documentElement.style.setProperty('--keyboard', `${height}px`);
    this.caretMargin.bottom = height + 28;
    if (height && this.view.hasFocus()) this.keepCaretAbove(innerHeight - height);
  }

  keepCaretAbove(line = innerHeight - this.keyboardHeight): void {
    const { top, bottom } = this.view.coordsAtPos(this.view.state.selection.head);
    // While the phone turns, there may be no room at all for a moment. Then the line's start stays in sight.
    if (bottom + 16 > line) scrollBy({ top: Math.min(top, bottom + 16 - line), behavior: 'smooth' });
  }

  /** Inserts what was typed before the page had the focus. */
  writeFirst(text: string): void {
    const place = this.editor.bookmarks.titlePlace(FOCUS_PLACE);
    if (!place) return this.editor.runAt(FOCUS_PLACE, write(text));
    const { head } = this.editor;
    const { length } = head.title.value;
    head.insert(text, place);
    const end = place.end + head.title.value.length - length;
    this.editor.bookmarks.set(FOCUS_PLACE, this.view.state.selection, {
      title: head.title.value,
      start: end,
      end,
    });
  }

  /** Repeats a key that was pressed before the page had the focus. It also applies to the letters that were typed since. */
  pressFirst(key: KeyboardEventInit): void {
    const { state, composing } = this.view;
    const letters = composing ? '' : this.editor.bookmarks.lettersSince(FOCUS_PLACE, state);
    if (!letters) {
      const isThere = !composing && this.editor.bookmarks.find(FOCUS_PLACE, state)?.eq(state.selection);
      pressKey(this.editor, key);
      if (!isThere || this.lastArea === 'title') return;
      this.editor.readSelection();
      // Also keep the formatting that the key has chosen for the next letters.
      return this.editor.bookmark(FOCUS_PLACE);
    }
    const end = state.selection.from;
    const faster = state.doc.slice(end - letters.length, end);
    this.view.dispatch(state.tr.delete(end - letters.length, end).setMeta('addToHistory', false));
    pressKey(this.editor, key);
    this.editor.readSelection();
    this.editor.bookmark(FOCUS_PLACE);
    // A shortcut for bold counts for these letters, too. Any other key leaves them as they are.
    if (this.view.state.storedMarks) write(letters)(this.view.state, this.view.dispatch);
    else {
      const tr = leaveObject(this.view.state) ?? this.view.state.tr;
      this.view.dispatch(tr.replaceSelection(faster).scrollIntoView());
    }
    if (state.storedMarks) this.view.dispatch(this.view.state.tr.setStoredMarks(state.storedMarks));
  }
}
