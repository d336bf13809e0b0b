import { Signal } from '../events';
import type { Events, Keyboard, KeyboardHelper, SoftKeyboard } from '../types';

const down: SoftKeyboard = { height: 0, covers: 0 };
/** The browser's own bars are lower than this, and keyboards are higher. */
const least = 120;
const takesText = () =>
  document.activeElement?.matches('input, textarea, iframe, [contenteditable]') ?? false;

/** Fits the page, with everything above it, into the visible part of the window. */
function fillVisiblePart({ height, offsetTop }: VisualViewport, isCovered: boolean): void {
  const { style } = document.body;
  style.height = isCovered ? `${height}px` : '';
  // Browsers also scroll the window towards the field. The transform follows that, and makes dialogs fit into the body.
  style.transform = isCovered ? `translateY(${offsetTop}px)` : '';
}

/**
 * Browsers don't report the soft keyboard, only the room that is left. Most make the page lower. If the keyboard covers the
 * page instead, the page is made lower here. The height without a keyboard is remembered for each width of the window.
 */
export function softKeyboard(hasTouch = navigator.maxTouchPoints > 0): Signal<SoftKeyboard> {
  const keyboard = new Signal(down);
  const viewport = window.visualViewport;
  const usual = new Map<number, number>();
  let width = innerWidth;
  /** How wide the window was before a phone was turned on its side, or 0. The phone is now as high as that. */
  let turned = 0;
  const look = (event?: Event) => {
    if (!viewport) return;
    const { current } = keyboard;
    // When the user has zoomed in, the same room shows less of the page.
    const room = Math.round(viewport.height * viewport.scale);
    // The keyboard stays open while the window is scrolled, even if the focus is moving from one field to another.
    const mayBeUp = takesText() || event?.type === 'scroll';
    const isCovered = innerHeight - room > least;
    if (innerWidth !== width) turned = innerWidth > width && width < usual.get(width)! ? width : 0;
    width = innerWidth;
    // Without a keyboard, the browser's bars take less than a third. How much they take is only known once it has closed.
    const isGuessed = mayBeUp && !isCovered && !usual.has(width) && room < (turned * 2) / 3;
    const known = isCovered ? innerHeight : isGuessed ? turned : (usual.get(width) ?? 0);
    const free = mayBeUp ? Math.max(room, known) : room;
    if (!isGuessed) usual.set(width, free);
    const height = free - room;
    const isUp = height > least;
    // When the user has zoomed in, the page must not move.
    if (viewport.scale === 1) fillVisiblePart(viewport, isUp && isCovered);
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
    // Soft keyboards send no key codes.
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

/** The soft keyboard can only be opened and closed by moving the focus. */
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
