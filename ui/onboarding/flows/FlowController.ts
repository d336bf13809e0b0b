/*
 * Keeps the remaining steps in a queue and takes them from the front as `next` is called. A step
 * that answers "continue" is followed at once by another; otherwise the tour rests there, and its
 * clean-up is kept for the following call. Running out of steps or calling `stop` ends it for
 * good.
 */
import type { Series, Step } from './flow';

/** Goes through the steps of one tour. If `next` is called while a step is beginning, it waits until that has finished. */
export class FlowController {
  private readonly rest: Series[number][];
  private readonly waiting: unknown[] = [];
  private cleanUp: (() => void) | undefined;
  private isMoving = false;
  private isOver = false;
  private readonly onStep: () => void;
  private readonly onDone: () => void;

  constructor(series: Series, { onStep, onDone }: { onStep(): void; onDone(): void }) {
    this.rest = [...series];
    this.onStep = onStep;
    this.onDone = onDone;
  }
  /** No further step begins, and `onDone` isn't called. */
  stop(): void {
    this.isOver = true;
  }
  next(value?: unknown): void {
    this.waiting.push(value);
    if (this.isMoving) return;
    this.isMoving = true;
    try {
      while (this.waiting.length > 0 && !this.isOver) this.advance(this.waiting.shift());
    } finally {
      // Reset even if a step throws, since later calls would otherwise just queue up.
      this.isMoving = false;
    }
  }
  private advance(value: unknown): void {
    const { cleanUp } = this;
    // Forgotten before it runs, so it can't run twice.
    this.cleanUp = undefined;
    cleanUp?.();
    let input = value;
    while (!this.isOver) {
      const step = this.following();
      if (!step) {
        this.isOver = true;
        this.onDone();
        return;
      }
      this.onStep();
      const answer = step(input);
      if (answer !== 'continue') {
        this.cleanUp = answer ?? undefined;
        return;
      }
      // The passed value is meant for one step; those reached by "continue" get none.
      input = undefined;
    }
  }
  private following(): Step | undefined {
    for (;;) {
      const element = this.rest.shift();
      if (typeof element !== 'object') return element;
      // The built steps take the place of the lazy element, which may also build nothing or
      // further lazy ones.
      this.rest.unshift(...element.build());
    }
  }
}
