import { FOCUS_PLACE } from './core/bookmarks';
import type { Editor } from './editor';
import { eachMedia } from './features/attachments/media';
import type { MediaAttributes } from './features/attachments/Resources';
import { WRITING_MS } from './features/tasks/TaskList';
import type { NoteTaskGroup, PageCommand } from './protocol';

type Answer = (command: PageCommand) => void;

/**
 * Brings files, texts and the like into the note. Each addition is reported together with the first text that contains it.
 *
 * If the user has meanwhile begun a word at the same place, the keyboard would go on with letters that aren't there any
 * more. So the addition waits for the end of the word, and all later additions wait behind it. Nothing else waits, since on
 * phones each word stays open until the next one begins.
 */
export class Arrivals {
  private readonly editor: Editor;
  private readonly held: { command: PageCommand; answer: Answer }[] = [];
  /** Tells when the app may ask again whether the page takes newer texts or tasks. */
  private canTakeNews: (() => boolean) | undefined;

  constructor(editor: Editor) {
    this.editor = editor;
    document.addEventListener('compositionend', () => this.look());
    document.addEventListener('visibilitychange', () => document.hidden && this.takeAll());
    document.addEventListener('freeze', () => this.takeAll());
  }

  /** Whether additions are still waiting, or files are still loading. A new text from the app wouldn't contain them. */
  private get areDue(): boolean {
    let areDue = this.areHeld;
    eachMedia(this.editor.view.state.doc, ({ attrs }) => {
      const { state } = this.editor.resources.find(attrs as MediaAttributes);
      areDue ||= !attrs.hash && (state === 'loading' || state === 'capturing');
    });
    return areDue;
  }
  private get areHeld(): boolean {
    return this.held.length > 0;
  }

  /** `answer` is called now or later. */
  take(command: PageCommand, answer: Answer): void {
    const isNext = this.areHeld && isBrought(command);
    if (isNext || this.breaksWord(command)) this.held.push({ command, answer });
    else answer(command);
  }
  /** Call it when a word may have ended. The caller's own changes are finished first. */
  look(): void {
    if (!this.areHeld && !this.canTakeNews) return;
    queueMicrotask(() => {
      this.takeHeld((command) => !this.breaksWord(command));
      if (!this.canTakeNews?.()) return;
      this.canTakeNews = undefined;
      this.editor.notify('wordEnded');
    });
  }
  /** Whether the page can take newer tasks now. If not, it tells the app later when to ask again. */
  canTakeTasks(groups: readonly NoteTaskGroup[]): boolean {
    const { tasks, view } = this.editor;
    const canTake = this.tellLater(() => !view.composing && !tasks.isOvertaken(view.state, groups));
    if (!canTake) setTimeout(() => this.look(), WRITING_MS);
    return canTake;
  }
  canTakeText(): boolean {
    return this.tellLater(() => !this.editor.view.composing && !this.areDue);
  }
  private tellLater(canTake: () => boolean): boolean {
    if (canTake()) return true;
    this.canTakeNews = canTake;
    return false;
  }
  /** Stops waiting, since the page may be closed in a moment. */
  takeAll(): void {
    this.takeHeld(() => true);
  }
  private takeHeld(canCome: (command: PageCommand) => boolean): void {
    while (this.held[0] && canCome(this.held[0].command)) {
      const { command, answer } = this.held.shift()!;
      answer(command);
    }
  }
  /** Another app has the page now. */
  forget(): void {
    this.held.length = 0;
    this.canTakeNews = undefined;
  }

  /** Whether the keyboard is in the middle of a word that was begun at the command's place. */
  private breaksWord(command: PageCommand): boolean {
    const { bookmarks, head, view } = this.editor;
    const bookmark = bookmarkOf(command);
    if (bookmark === undefined) return false;
    const place = bookmarks.titlePlace(bookmark);
    if (place) return head.isComposing && !head.isAt(place);
    const left = view.composing ? bookmarks.left(bookmark, view.state) : undefined;
    const { $from } = view.state.selection;
    // In another line, the command doesn't disturb the word.
    return left !== undefined && (left.$from.sameParent($from) || left.$to.sameParent($from));
  }
}

const isBrought = ({ fn, addition }: PageCommand): boolean =>
  addition !== undefined || fn === 'performPaste' || fn === 'execCommand';
function bookmarkOf(command: PageCommand): string | undefined {
  const { fn, args } = command as
    | PageCommand<'performPaste'>
    | PageCommand<'execCommand'>
    | PageCommand<'insertFirst'>
    | PageCommand<'deleteCopied'>;
  if (fn === 'performPaste') return args[2];
  if (fn === 'deleteCopied') return args[0];
  if (fn === 'insertFirst') return FOCUS_PLACE;
  return fn === 'execCommand' ? args[1][0]?.bookmark : undefined;
}
