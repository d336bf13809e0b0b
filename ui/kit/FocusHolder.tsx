import { useContext, useEffect, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';
import { InFrontContext } from '../base/back';
import { tellOfChange } from '../base/taps';

interface Overlay {
  element: HTMLElement;
  /** Who had the focus before it, and before those under it. */
  before: (HTMLElement | null)[];
  /** The name of the button that opened it: one that turns into its menu is drawn anew afterwards. */
  opener: string | null | undefined;
  isInFront: boolean;
}
/** The newest last: it alone can be reached. */
const overlays: Overlay[] = [];
let silenced: Element[] = [];

const windowOf = ({ element }: Overlay) =>
  [...document.body.children].findIndex((window) => window.contains(element));

/**
 * What is silent already, like the shade beside a sheet, still takes touches; what is told aloud must be heard. A dialog
 * of the browser's own, such as the lock, lies over all of these.
 */
const isLeftAlone = (element: Element) =>
  element.matches('[aria-hidden=true], [aria-live], script, style, dialog');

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
export function placeOfOpener(): DOMRect | null {
  const { control } = pressed;
  if (!isJustPressed() || !control) return null;
  const place = places.get(control.closest('[aria-modal]') ?? control) ?? control.getBoundingClientRect();
  return place.width > 0 && place.width <= WIDEST_BUTTON ? place : null;
}
const places = new WeakMap<Element, DOMRect>();
/** Menus that are opened from this one stand where it does. */
export const rememberPlace = (menu: Element, place: DOMRect): void => void places.set(menu, place);

/** What opens is announced by its name; a menu without a heading by that of the button or page that opened it. */
function giveName(dialog: Element | null, opener: Element | null): void {
  const heading = dialog?.querySelector('h1, [role=heading]')?.textContent;
  const ofOpener = opener?.getAttribute('aria-label') || opener?.getAttribute('title');
  const name = heading || justPressed() || ofOpener;
  if (name && !dialog?.hasAttribute('aria-label')) dialog?.setAttribute('aria-label', name);
}

/** Neither a key nor a screen reader leads out of the newest overlay, whatever lies around it. */
function silenceTheRest(): void {
  tellOfChange();
  for (const element of silenced) element.removeAttribute('inert');
  silenced = [];
  const open = overlays.filter(({ element, isInFront }) => isInFront && element.isConnected);
  // A window of its own, such as a question, lies over all that is in the app's.
  const window = Math.max(...open.map(windowOf));
  const top = open.findLast((overlay) => windowOf(overlay) === window)?.element;
  for (let at: Element | null = top ?? null; at && at !== document.body; at = at.parentElement)
    for (const beside of at.parentElement?.children ?? [])
      if (beside !== at && !beside.hasAttribute('inert') && !isLeftAlone(beside)) {
        beside.setAttribute('inert', '');
        silenced.push(beside);
      }
}

/**
 * Stands first in a modal, sheet or menu and takes the focus when it opens: a stray Enter must press neither what is
 * behind nor its first button. Until it closes, everything around the view that holds it is out of reach. Whoever had the
 * focus gets it back in the end, unless something else has taken it by then.
 */
export function FocusHolder() {
  const holder = useRef<View>(null);
  const overlay = useRef<Overlay>(undefined);
  const isInFront = useContext(InFrontContext);
  useLayoutEffect(() => {
    const element = (holder.current as unknown as HTMLElement).parentElement!;
    const focused = document.activeElement as HTMLElement | null;
    // The buttons behind a row go as soon as one was pressed.
    const row = focused?.closest('[role=listitem]')?.querySelector<HTMLElement>('button, [tabindex="0"]');
    const before = [focused, row ?? null, ...(overlays.at(-1)?.before ?? [])];
    overlay.current = { element, before, opener: justPressed(), isInFront: false };
    overlays.push(overlay.current);
    giveName(element.closest('[aria-modal]'), before[0]!);
  }, []);
  useLayoutEffect(() => {
    const own = overlay.current!;
    own.isInFront = isInFront;
    silenceTheRest();
    return () => {
      own.isInFront = false;
      silenceTheRest();
    };
  }, [isInFront]);
  useLayoutEffect(() => {
    // It may still lie below the window, which a browser would scroll to it.
    (holder.current as unknown as HTMLElement).focus({ preventScroll: true });
  }, []);
  useEffect(
    () => () => {
      const { before, opener, element } = overlay.current!;
      overlays.splice(overlays.indexOf(overlay.current!), 1);
      const { activeElement, body } = document;
      // What opened a question may have gone: a menu closes before it asks.
      const last =
        before.find((element) => element !== body && element?.isConnected) ??
        (opener && document.querySelector<HTMLElement>(`[aria-label=${JSON.stringify(opener)}]`));
      // A drawer stays where it is, out of sight.
      if (last && (activeElement === body || element.contains(activeElement)))
        last.focus({ preventScroll: true });
    },
    [],
  );
  return <View ref={holder} tabIndex={-1} style={{ position: 'absolute', outlineWidth: 0 }} />;
}
