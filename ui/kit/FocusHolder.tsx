import { useContext, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import { InFrontContext } from '../base/back';
import { useFocusOfOverlay } from './focus';

/** A touch doesn't give the focus to every button, so what was pressed last is remembered. */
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

/** Wider than that is a row or a card, not a button. */
const WIDEST_BUTTON = 200;
/** Where the menu that opens now belongs: the button that was pressed, or that of the menu in which it was. */
export function openerOfMenu(): Element | null {
  const { control } = pressed;
  if (!isJustPressed() || !control) return null;
  const opener = openers.get(control.closest('[aria-modal]') ?? control) ?? control;
  const { width } = opener.getBoundingClientRect();
  return width > 0 && width <= WIDEST_BUTTON ? opener : null;
}
const openers = new WeakMap<Element, Element>();
/** Menus that are opened from this one stand where it does. */
export const rememberOpener = (menu: Element, opener: Element): void => void openers.set(menu, opener);

/** What opens is announced by its name; a menu without a heading by that of the button or page that opened it. */
function giveName(dialog: Element | null, opener: Element | null): void {
  const heading = dialog?.querySelector('h1, [role=heading]')?.textContent;
  const ofOpener = opener?.getAttribute('aria-label') || opener?.getAttribute('title');
  const name = heading || justPressed() || ofOpener;
  if (name && !dialog?.hasAttribute('aria-label')) dialog?.setAttribute('aria-label', name);
}

/** Stands first in a modal, sheet or menu, which has the focus from then on until it closes. */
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
