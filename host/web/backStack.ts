import { Signal } from '../events';
import type { BackHandler } from '../types';

/** Time for one thing to close and another to open, before entries are removed from the history. */
const SETTLING_MS = 300;
const position = (): number => {
  const at = (history.state as { quilldex?: unknown } | null)?.quilldex;
  return typeof at === 'number' ? at : 0;
};

/**
 * Makes the browser's "back" close what is open: an alert, a sheet, a screen. The history has an entry for each of them, so
 * that one more step leaves the app. Entries are added while the user does something, because browsers skip those that a
 * page adds by itself.
 */
export class BackStack {
  private readonly handlers: BackHandler[] = [];
  private at = position();
  /** The last entry of this app in the history. */
  private last = this.at;
  /** Whether the user has done something since the last step through the history. */
  private isUsed = false;
  private wasUsed = false;
  private isMoving = false;
  /** Whether another page is being loaded in place of this one. Until it comes, things may still open and close here. */
  private isLeaving = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private readonly reload: () => void;

  constructor(reload = () => location.reload()) {
    this.reload = reload;
    addEventListener('popstate', this.moved);
    for (const type of ['pointerup', 'keydown'])
      addEventListener(type, this.used, { capture: true, passive: true });
    // A step through the history would stop the page that is being loaded.
    addEventListener('beforeunload', () => {
      this.isLeaving = true;
      clearTimeout(this.timer);
    });
  }

  private readonly used = (): void => {
    this.isUsed = this.wasUsed = true;
    this.isLeaving = false;
    this.match();
  };
  private readonly moved = (): void => {
    const before = this.at;
    this.at = position();
    if (this.isMoving) {
      this.isMoving = false;
      // The step had begun before the new page, and has stopped it. Nearly always the new page was a reload, so reload
      // again.
      return this.isLeaving ? this.reload() : this.match();
    }
    this.isUsed = false;
    this.last = Math.max(this.last, this.at);
    if (this.at > before) this.handlers.toReversed().some((handler) => handler.forward?.());
    else if (!this.step()) history.go(-this.at - 1);
    this.match();
  };

  /** Makes the history match what is open. */
  private readonly match = (): void => {
    clearTimeout(this.timer);
    if (this.isMoving) return;
    const open = this.handlers.reduce((sum, handler) => sum + (handler.steps?.() ?? 1), 0);
    if (this.at < open && (this.isUsed || this.last === 0)) {
      while (this.at < open) history.pushState({ quilldex: ++this.at }, '');
      this.last = this.at;
      for (const handler of this.handlers) handler.forget?.();
      return;
    }
    // Something was closed by its own button, or a step back has closed nothing, as with a question that must be answered.
    const to = Math.min(open, this.last);
    if (!this.isLeaving && (to > this.at || (to < this.at && this.wasUsed)))
      this.timer = setTimeout(
        () => {
          this.isMoving = true;
          history.go(to - this.at);
        },
        this.at === 0 ? 0 : SETTLING_MS,
      );
  };

  private readonly steps = new Signal(0);
  readonly onStep = (listener: () => void): (() => void) => this.steps.onChange(listener);
  readonly step = (): boolean => {
    this.steps.set(this.steps.current + 1);
    return this.handlers.toReversed().some((handler) => handler());
  };

  addHandler = (handler: BackHandler): (() => void) => {
    this.handlers.push(handler);
    const end = handler.onStepsChange?.(this.match);
    this.match();
    return () => {
      end?.();
      const at = this.handlers.indexOf(handler);
      if (at >= 0) this.handlers.splice(at, 1);
      this.match();
    };
  };
}
