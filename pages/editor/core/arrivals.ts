import { eachMedia } from '../features/attachments/media';
import type { MediaAttributes } from '../features/attachments/Resources';
import type { PageCommand } from '../protocol';
import { FOCUS_PLACE } from './bookmarks';
import type { Editor } from './editor';

type Answer = (command: PageCommand) => void;

/**
 * What comes into the note from outside its text. Each addition is named together with the first report whose text contains it.
 *
 * What comes late to a place where the user has begun a word since would break it: the keyboard would go on with letters
 * that aren't there any more. It waits for the end of the word, and whatever is brought later waits behind it. Nothing else
 * waits, for on phones each word stays open until the next one begins.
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

  /** Another text would lack what waits for the end of a word, and the places of files that are still being taken in. */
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
  /** Call it when the word may have ended. Whoever tells of it is through first. */
  look(): void {
    if (!this.areHeld && !this.canTakeNews) return;
    queueMicrotask(() => {
      this.takeHeld((command) => !this.breaksWord(command));
      if (!this.canTakeNews?.()) return;
      this.canTakeNews = undefined;
      this.editor.notify('wordEnded');
    });
  }
  /** Whether other tasks may come into the page now. Else the app hears when it may ask again. */
  canTakeTasks(): boolean {
    return this.tellLater(() => !this.editor.view.composing);
  }
  canTakeText(): boolean {
    return this.tellLater(() => !this.editor.view.composing && !this.areDue);
  }
  private tellLater(canTake: () => boolean): boolean {
    if (canTake()) return true;
    this.canTakeNews = canTake;
    return false;
  }
  /** The page may be gone in a moment. */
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

  /** The keyboard is in the middle of a word, and the caret was at the command's place before that. */
  private breaksWord(command: PageCommand): boolean {
    const { bookmarks, head, view } = this.editor;
    const bookmark = bookmarkOf(command);
    if (bookmark === undefined) return false;
    const place = bookmarks.titlePlace(bookmark);
    if (place) return head.isComposing && !head.isAt(place);
    const left = view.composing ? bookmarks.left(bookmark, view.state) : undefined;
    const { $from } = view.state.selection;
    // In another line it leaves the word alone.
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
