import { useContext, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import { InFrontContext } from '../base/back';
import { useFocusOfOverlay } from './focus';

/** The control that was pressed last. A touch doesn't always move the focus there. */
const pressed = {
  control: null as Element | null,
  name: null as string | null,
  at: Number.NEGATIVE_INFINITY,
};
const LONGEST_OPENING_MS = 3000;
globalThis.document?.addEventListener(
  'click',
  ({ target, timeStamp: at }) => {
    const control = (target as Element).closest?.('button, a, [role]');
    Object.assign(pressed, {
      control,
      name: control?.getAttribute('aria-label') || control?.textContent,
      at,
    });
  },
  true,
);

const isJustPressed = () => performance.now() - pressed.at < LONGEST_OPENING_MS;
const justPressed = () => (isJustPressed() ? pressed.name : null);

/** Anything wider is a row or a card, and not a button. */
const WIDEST_BUTTON = 200;
/**
 * The button beside which the opening menu belongs: the one that was pressed, or if that was in a menu, the one of that
 * menu.
 */
export function openerOfMenu(): Element | null {
  const { control } = pressed;
  if (!isJustPressed() || !control) return null;
  const opener = openers.get(control.closest('[aria-modal]') ?? control) ?? control;
  const { width } = opener.getBoundingClientRect();
  return width > 0 && width <= WIDEST_BUTTON ? opener : null;
}
const openers = new WeakMap<Element, Element>();
/** Menus that are opened from this one appear at the same place. */
export const rememberOpener = (menu: Element, opener: Element): void => void openers.set(menu, opener);

/** Gives a dialog a name for screen readers: that of its heading, or else that of the button or page that has opened it. */
function giveName(dialog: Element | null, opener: Element | null): void {
  const heading = dialog?.querySelector('h1, [role=heading]')?.textContent;
  const ofOpener = opener?.getAttribute('aria-label') || opener?.getAttribute('title');
  const name = heading || justPressed() || ofOpener;
  if (name && !dialog?.hasAttribute('aria-label')) dialog?.setAttribute('aria-label', name);
}

/** Must be the first element in a modal, sheet or menu. It takes the focus until that closes. */
export function FocusHolder() {
  const holder = useRef<View>(null);
  const opener = useRef<string>(null);
  useLayoutEffect(() => {
    opener.current = justPressed();
    const dialog = (holder.current as unknown as HTMLElement).closest('[aria-modal]');
    giveName(dialog, document.activeElement);
  }, []);
  useFocusOfOverlay(holder, useContext(InFrontContext), () =>
    opener.current ? document.querySelector(`[aria-label=${JSON.stringify(opener.current)}]`) : null,
  );
  return <View ref={holder} tabIndex={-1} style={{ position: 'absolute', outlineWidth: 0 }} />;
}
