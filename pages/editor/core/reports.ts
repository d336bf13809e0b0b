import type { Notify } from '../features/head/Head';
import type { PageNotifications } from '../protocol';

const blocksDelayMs = 16;
/** On a busy device, timers wait for as long as keys keep coming. What has waited this long leaves with the next key. */
const mostBlocksDelayMs = 50;
const changeDelayMs = 250;

/** The editor, as far as it is reported. */
interface Reported {
  change(): PageNotifications['contentChanged'];
  takeBlocks(): PageNotifications['blocksChanged'] | null;
  sendTasks(): void;
  undo(): PageNotifications['undoStack'];
  context(): PageNotifications['contextChanged'];
}

/** What the page tells the app while somebody writes: no more often than is of use, and nothing twice. */
export class Reports {
  private readonly notify: Notify;
  private readonly editor: Reported;
  private blocksTimer = 0;
  private blocksSentAt = Number.NEGATIVE_INFINITY;
  private changeTimer = 0;
  private isChangePending = false;
  private contextFrame = 0;
  private sentContext = '';
  private sentUndo = '';

  constructor(notify: Notify, editor: Reported) {
    this.notify = notify;
    this.editor = editor;
  }

  textChanged(): void {
    this.blocksTimer ||= window.setTimeout(() => this.sendBlocks(), blocksDelayMs);
    // What has changed the text is through first: it may have more to change, or know that the change is no news to the app.
    if (performance.now() - this.blocksSentAt > mostBlocksDelayMs)
      queueMicrotask(() => this.blocksTimer && this.sendBlocks());
    if (this.changeTimer) this.isChangePending = true;
    else this.sendChange();
  }
  private sendChange(): void {
    this.isChangePending = false;
    this.notify('contentChanged', this.editor.change());
    this.changeTimer = window.setTimeout(() => {
      this.changeTimer = 0;
      if (this.isChangePending) this.sendChange();
    }, changeDelayMs);
  }
  sendBlocks(): void {
    clearTimeout(this.blocksTimer);
    this.blocksTimer = 0;
    this.blocksSentAt = performance.now();
    const changes = this.editor.takeBlocks();
    if (changes) this.notify('blocksChanged', changes);
    this.editor.sendTasks();
  }
  /** Sends at once what was held back. */
  flush(): void {
    this.sendBlocks();
    if (!this.isChangePending) return;
    clearTimeout(this.changeTimer);
    this.sendChange();
  }
  /** The app has the text. The next change is news again. */
  forgetChange(): void {
    clearTimeout(this.changeTimer);
    this.changeTimer = 0;
    this.isChangePending = false;
  }
  /** There is another text. */
  forget(): void {
    clearTimeout(this.blocksTimer);
    this.blocksTimer = 0;
    this.forgetChange();
  }

  stateChanged(): void {
    this.sendUndo();
    this.contextFrame ||= requestAnimationFrame(() => this.sendContext());
  }
  sendUndo(): void {
    const undo = this.editor.undo();
    const key = JSON.stringify(undo);
    if (key === this.sentUndo) return;
    this.sentUndo = key;
    this.notify('undoStack', undo);
  }
  sendContext(): void {
    cancelAnimationFrame(this.contextFrame);
    this.contextFrame = 0;
    const record = this.editor.context();
    const key = JSON.stringify(record);
    if (key === this.sentContext) return;
    this.sentContext = key;
    this.notify('contextChanged', record);
  }
}
