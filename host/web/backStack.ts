/**
 * The browser's "back" walks through what is open: an alert, a sheet, a screen. One spare entry of the history stands
 * for all of them and is put back as long as somebody takes the step.
 */
export class BackStack {
  private readonly handlers: (() => boolean)[] = [];

  constructor() {
    this.arm();
    addEventListener('popstate', () => {
      if (history.state?.quilldex === 'spare') return; // a step forward
      if (this.step()) return this.arm();
      history.back();
      // Without a page before this one the app stays, and once it is used again the next step back is its own.
      addEventListener('pointerdown', this.arm, { capture: true, once: true });
    });
  }
  private readonly arm = (): void => {
    if (history.state?.quilldex !== 'spare') history.pushState({ quilldex: 'spare' }, '');
  };
  step(): boolean {
    for (const handler of [...this.handlers].reverse()) if (handler()) return true;
    return false;
  }
  addHandler = (handler: () => boolean): (() => void) => {
    this.handlers.push(handler);
    return () => {
      const at = this.handlers.indexOf(handler);
      if (at >= 0) this.handlers.splice(at, 1);
    };
  };
}
