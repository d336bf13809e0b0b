/**
 * The browser's "back" walks through what is open: an alert, a sheet, a screen. One spare entry of the history stands
 * for all of them and is put back as long as somebody takes the step.
 */
export class BackStack {
  private readonly handlers: (() => boolean)[] = [];

  constructor() {
    if (history.state?.quilldex !== 'spare') history.pushState({ quilldex: 'spare' }, '');
    addEventListener('popstate', () => {
      if (this.step()) history.pushState({ quilldex: 'spare' }, '');
      else history.back();
    });
  }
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
