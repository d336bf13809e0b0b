import { STEP_PAUSE_MS } from '../../core/undoSteps';

/** The undo history of the title. The browser's own would continue with the text, which is in the same page. */
export class TitleSteps {
  private readonly done: string[] = [];
  private readonly undone: string[] = [];
  private now = '';
  private changedAt = Number.NEGATIVE_INFINITY;

  /** For the title of another note, or one that was changed elsewhere. */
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
  /** Returns the title after the step. */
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
