import { Signal } from '../events';
import type { BackHandler } from '../types';

/** Time for one thing to close and the next to open, before entries are taken out of the history. */
const SETTLING_MS = 300;
const position = (): number => {
  const at = (history.state as { quilldex?: unknown } | null)?.quilldex;
  return typeof at === 'number' ? at : 0;
};

/**
 * The browser's "back" walks through what is open: an alert, a sheet, a screen. The history has an entry for each step
 * that can be taken, so that one more step leaves the app. Entries are added while the user does something: the browser
 * passes over those that a page adds by itself, and two steps in a row would end the app.
 */
export class BackStack {
  private readonly handlers: BackHandler[] = [];
  private at = position();
  /** The furthest entry of this app. */
  private last = this.at;
  /** Since the last step through the history. */
  private isUsed = false;
  private wasUsed = false;
  private isMoving = false;
  /** Another page is being loaded in place of this one, in which things may still open and close. */
  private isLeaving = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private readonly reload: () => void;

  constructor(reload = () => location.reload()) {
    this.reload = reload;
    addEventListener('popstate', this.moved);
    for (const type of ['pointerup', 'keydown'])
      addEventListener(type, this.used, { capture: true, passive: true });
    // A step through the history would break off whatever page is being loaded, this one anew or what another app shares.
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
      // The step was on its way before anybody knew of the new page, and has broken it off. Nearly always that is this one anew.
      return this.isLeaving ? this.reload() : this.match();
    }
    this.isUsed = false;
    this.last = Math.max(this.last, this.at);
    if (this.at > before) this.handlers.toReversed().some((handler) => handler.forward?.());
    else if (!this.step()) history.go(-this.at - 1);
    this.match();
  };

  /** Brings the history in line with what is open. */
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
    // Something was closed by its own button, or a step back has closed nothing: a question may insist on an answer.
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
