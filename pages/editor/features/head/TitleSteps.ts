import { STEP_PAUSE_MS } from '../../core/undoSteps';

/** What can be undone in a title. The browser would go on with the steps of the text, which is in the same page. */
export class TitleSteps {
  private readonly done: string[] = [];
  private readonly undone: string[] = [];
  private now = '';
  private changedAt = Number.NEGATIVE_INFINITY;

  /** Another note's title, or one that came from elsewhere. */
  begin(title: string): void {
    this.done.length = this.undone.length = 0;
    this.now = title;
  }
  /** Letters that follow each other quickly are one step, up to the end of a word. */
  write(title: string): void {
    if (title === this.now) return;
    const isLetter = Math.abs(title.length - this.now.length) <= 1;
    const isNext = isLetter && performance.now() - this.changedAt < STEP_PAUSE_MS && !/\s$/.test(this.now);
    if (!isNext || !this.done.length || this.undone.length) this.done.push(this.now);
    this.undone.length = 0;
    this.now = title;
    this.changedAt = performance.now();
  }
  get state() {
    return { canUndo: this.done.length > 0, canRedo: this.undone.length > 0 };
  }
  /** The title that the step leads to. */
  step(way: 'undo' | 'redo'): string {
    const [from, to] = way === 'undo' ? [this.done, this.undone] : [this.undone, this.done];
    const title = from.pop();
    if (title === undefined) return this.now;
    to.push(this.now);
    this.now = title;
    this.changedAt = Number.NEGATIVE_INFINITY;
    return title;
  }
}
