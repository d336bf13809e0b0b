import type { PageNotificationName, PageNotifications } from '../protocol';

export type Notify = <N extends PageNotificationName>(
  name: N,
  ...info: PageNotifications[N] extends undefined ? [] : [info: PageNotifications[N]]
) => void;

const blocksDelayMs = 16;
/**
 * On a busy device, timers are delayed as long as keys keep coming. After this time, the changes are sent with the next key.
 */
const mostBlocksDelayMs = 50;
const changeDelayMs = 250;

/** The part of the editor that is reported. */
interface Reported {
  change(): PageNotifications['contentChanged'];
  takeBlocks(): PageNotifications['blocksChanged'] | null;
  sendTasks(): void;
  undo(): PageNotifications['undoStack'];
  context(): PageNotifications['contextChanged'];
}

/** Tells the app what has changed while somebody writes, but not too often, and nothing twice. */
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
    // Wait until the caller is finished: it may change more, or call `forgetChange`.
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
  /** The app has this text now. The next change is reported at once. */
  forgetChange(): void {
    clearTimeout(this.changeTimer);
    this.changeTimer = 0;
    this.isChangePending = false;
  }
  /** The note was replaced by another one. */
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
