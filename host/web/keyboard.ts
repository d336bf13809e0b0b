import { Signal } from '../events';
import type { Events, Keyboard, KeyboardHelper, SoftKeyboard } from '../types';

const down: SoftKeyboard = { height: 0, covers: 0 };
/** Bars of the browser take less than this, keyboards more. */
const least = 120;
const takesText = () =>
  document.activeElement?.matches('input, textarea, iframe, [contenteditable]') ?? false;

/** The page, with all that lies over it, fills what can be seen of the window. */
function fillVisiblePart({ height, offsetTop }: VisualViewport, isCovered: boolean): void {
  const { style } = document.body;
  style.height = isCovered ? `${height}px` : '';
  // Browsers also move the window towards the field. And a moved body is what dialogs measure themselves by.
  style.transform = isCovered ? `translateY(${offsetTop}px)` : '';
}

/**
 * Browsers tell of the soft keyboard only by the room that is left: most make the page lower by it. Where it covers the
 * page instead, the page is made lower here. The height without a keyboard has to be remembered, for each width that the
 * window takes.
 */
export function softKeyboard(hasTouch = navigator.maxTouchPoints > 0): Signal<SoftKeyboard> {
  const keyboard = new Signal(down);
  const viewport = window.visualViewport;
  const usual = new Map<number, number>();
  const look = (event?: Event) => {
    if (!viewport) return;
    const { current } = keyboard;
    // Enlarged by two fingers, the page shows less of itself in the same room.
    const room = Math.round(viewport.height * viewport.scale);
    // The keyboard stays while the window is moved, also when the focus is between two fields.
    const mayBeUp = takesText() || event?.type === 'scroll';
    const free = mayBeUp ? Math.max(room, usual.get(innerWidth) ?? 0) : room;
    usual.set(innerWidth, free);
    const height = free - room;
    const isUp = height > least;
    // What two fingers have enlarged stays under them.
    if (viewport.scale === 1) fillVisiblePart(viewport, isUp && innerHeight - room > least);
    if (!isUp) keyboard.set(down);
    else if (height !== current.height) keyboard.set({ height, covers: 0 });
  };
  if (hasTouch) for (const change of ['resize', 'scroll']) viewport?.addEventListener(change, look);
  look();
  return keyboard;
}

/** With the events by which screens follow it. */
export function keyboard(events: Events): Keyboard {
  const soft = softKeyboard();
  const isExternal = new Signal(matchMedia('(pointer: fine)').matches);
  let isUp = false;
  soft.onChange(({ height }) => {
    if (height > 0) isExternal.set(false);
    if (isUp === height > 0) return;
    isUp = height > 0;
    events.emit(isUp ? 'imeOpen' : 'imeClosed');
  });
  addEventListener(
    'keydown',
    // Keys on the screen have no place on a keyboard.
    ({ code, isTrusted }) => {
      if (isTrusted && code && soft.current.height === 0) isExternal.set(true);
    },
    { capture: true, passive: true },
  );
  return {
    onChange: soft.onChange,
    isExternal: () => isExternal.current,
    onExternalChange: isExternal.onChange,
  };
}

/** The keyboard follows the focus. */
export function keyboardHelper(): KeyboardHelper {
  let last: HTMLElement | null = null;
  const focused = () => (takesText() ? (document.activeElement as HTMLElement) : null);
  return {
    showKeyboard() {
      if (last?.isConnected && !focused()) last.focus();
      last = null;
    },
    hideKeyboard() {
      last = focused() ?? last;
      last?.blur();
    },
    clearViewFocus() {
      last = null;
      (document.activeElement as HTMLElement | null)?.blur();
    },
    // Browsers don't tell.
    getKeyboardProvider: async () => null,
  };
}
