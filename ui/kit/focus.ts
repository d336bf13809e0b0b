/**
 * Decides where the focus is: in whatever lies on top (a sheet, menu or question), or else in the current screen. A field
 * with which the user begins has `autoFocus`. Something to which the user returns, such as the text of a note, uses
 * `useGoesOn`. If a press removes the pressed control, `useFocusOfSteps` finds the next one. Letters that are typed before
 * anything has the focus wait in `typedAhead.ts`. Call `expectTyping` when you open something to write in.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import type { View } from 'react-native';
import { createStore } from '../base/store';
import { tellOfChange } from '../base/taps';
import { useLatest } from '../base/timing';
import { focusFirst } from './arrowKeys';
import { wayBackTo } from './lists/rowKeys';

/** Calls `act` when a covered screen is visible again, which may take long on a busy device. */
function whenInSight(view: HTMLElement, act: () => void): () => void {
  const isInSight = () => view.getClientRects().length > 0;
  if (isInSight()) {
    act();
    return () => {};
  }
  const uncovered = new ResizeObserver(() => {
    if (!isInSight()) return;
    uncovered.disconnect();
    act();
  });
  uncovered.observe(view);
  return () => uncovered.disconnect();
}

/** Whether the app lies under its lock. */
export const lock = createStore(false);

/**
 * Waits until no dialog of the browser, such as the lock, covers the app. If something below it took the focus, it would get
 * the dialog's keys.
 */
function whenUnlocked(act: () => void, signal: AbortSignal): void {
  const dialog = document.querySelector('dialog:modal');
  if (!dialog) act();
  else dialog.addEventListener('close', () => whenUnlocked(act, signal), { once: true, signal });
}

/**
 * For something to which the user returns, such as the text of a note. `take` is called once it is in front and visible
 * again. A page in a frame takes the focus a moment later than everything else.
 */
export function useGoesOn(view: RefObject<View | null>, isInFront: boolean, take: () => void): void {
  const isReached = !lock.use() && isInFront;
  const wasReached = useRef(true);
  const latest = useLatest(take);
  useEffect(() => {
    const isBack = isReached && !wasReached.current;
    wasReached.current = isReached;
    if (!isBack) return;
    const covered = new AbortController();
    const resume = () => {
      if (!covered.signal.aborted) whenUnlocked(() => latest.current(), covered.signal);
    };
    // Let the screen take the focus first, or the page in a frame could lose it again. A bubble that comes next takes it later.
    const stop = whenInSight(view.current as unknown as HTMLElement, () => queueMicrotask(resume));
    return () => {
      stop();
      covered.abort();
    };
  }, [view, isReached, latest]);
}

/**
 * For a view in which a press removes the pressed control, and with it the focus. The first control of the next `step` then
 * gets the focus.
 */
export function useFocusOfSteps(view: RefObject<View | null>, step: unknown): void {
  const before = useRef(step);
  useEffect(() => {
    if (before.current !== step) focusFirst(view.current);
    before.current = step;
  }, [view, step]);
}

/**
 * Whether the last screen that was left had the focus. Once it is gone, nothing has the focus, so the new screen takes it.
 */
let hadFocus = false;
/** Moves the focus to the current screen. It is replaced each time that a screen comes to the front. */
let giveToScreen: (() => void) | undefined;

/** Don't return to a field, since the on-screen keyboard would appear. */
const isOpener = (control: Element) => !control.matches('body, input, textarea, iframe, [tabindex="-1"]');

/**
 * Moves the focus into a screen that opens, and back to the control that has opened it, for keyboards and screen readers. If
 * nothing has the focus, for example after a touch, nothing changes.
 */
export function useFocusOfScreen(frame: RefObject<View | null>, isInFront: boolean): void {
  const giveBack = useRef<() => boolean>(undefined);
  /** True for a new screen, and for one that was left while something had the focus. */
  const mayTake = useRef(true);
  // Check this before the next screen can take the focus.
  useLayoutEffect(() => {
    if (!isInFront) return;
    return () => {
      const view = frame.current as unknown as HTMLElement | null;
      const control = document.activeElement as HTMLElement;
      hadFocus = !!view?.contains(control);
      mayTake.current = control !== document.body;
      // The control may be in a bar beside the screen.
      giveBack.current = isOpener(control) ? wayBackTo(control) : undefined;
    };
  }, [frame, isInFront]);
  useEffect(() => {
    const view = frame.current as unknown as HTMLElement | null;
    if (!view || !isInFront) return;
    const isExpected = hadFocus && mayTake.current;
    const take = (isExpected: boolean) => {
      const { activeElement, body } = document;
      // If the screen beside this one has the focus, leave it there.
      if ((view.closest('[data-split]') ?? view).contains(activeElement)) return;
      if (!giveBack.current?.() && (isExpected || activeElement !== body))
        view.focus({ preventScroll: true });
    };
    giveToScreen = () => take(true);
    return whenInSight(view, () => take(isExpected));
  }, [frame, isInFront]);
}

interface Overlay {
  element: HTMLElement;
  /** The elements that had the focus before this overlay, and before those below it. */
  before: (HTMLElement | null)[];
  /** The screen below it. */
  screen: typeof giveToScreen;
  isInFront: boolean;
  /** Moves the focus to the control that had it when a screen covered the overlay. */
  giveBack?: () => boolean;
}
/** The open overlays, the newest last. Only that one can be reached. */
const overlays: Overlay[] = [];
let top: Element | undefined;
let silenced: Element[] = [];

const windowOf = ({ element }: Overlay) =>
  [...document.body.children].findIndex((window) => window.contains(element));

/**
 * Leave out elements that are hidden from screen readers already, such as the shade beside a sheet, since they still take
 * touches. Also leave out announcements, and dialogs of the browser, such as the lock, which cover everything else.
 */
const isLeftAlone = (element: Element) =>
  element.matches('[aria-hidden=true], [aria-live], script, style, dialog');

/** Makes everything except the newest overlay unreachable for keys and screen readers. */
function silenceTheRest(): void {
  for (const element of silenced) element.removeAttribute('inert');
  silenced = [];
  const open = overlays.filter(({ element, isInFront }) => isInFront && element.isConnected);
  // An overlay in a window of its own, such as a question, covers everything in the app's window.
  const window = Math.max(...open.map(windowOf));
  const newest = open.findLast((overlay) => windowOf(overlay) === window)?.element;
  // If another overlay is on top now, tell `taps.ts`. One that was covered already changes nothing.
  if (newest !== top) tellOfChange();
  top = newest;
  for (let at: Element | null = top ?? null; at && at !== document.body; at = at.parentElement)
    for (const beside of at.parentElement?.children ?? [])
      if (beside !== at && !beside.hasAttribute('inert') && !isLeftAlone(beside)) {
        beside.setAttribute('inert', '');
        silenced.push(beside);
      }
}

/**
 * For an overlay over a screen. `holder` is in the overlay and takes the focus, so that an accidental Enter presses neither
 * something behind it nor its first button. Until it closes, everything around the parent of `holder` is unreachable. After
 * that, the previous element gets the focus back, unless something else has taken it. `findOpener` finds a button that was
 * drawn anew meanwhile.
 */
export function useFocusOfOverlay(
  holder: RefObject<View | null>,
  isInFront: boolean,
  findOpener: () => HTMLElement | null,
): void {
  const overlay = useRef<Overlay>(undefined);
  useLayoutEffect(() => {
    const element = (holder.current as unknown as HTMLElement).parentElement!;
    const focused = document.activeElement as HTMLElement | null;
    // The buttons behind a row vanish after a press, so also remember the row.
    const row = focused?.closest('[role=listitem]')?.querySelector<HTMLElement>('button, [tabindex="0"]');
    const before = [focused, row ?? null, ...(overlays.at(-1)?.before ?? [])];
    overlay.current = { element, before, screen: giveToScreen, isInFront: false };
    overlays.push(overlay.current);
  }, [holder]);
  useLayoutEffect(() => {
    const own = overlay.current!;
    own.isInFront = isInFront;
    // While it closes, typed letters aren't meant for its fields.
    own.element.toggleAttribute('data-left', !isInFront);
    silenceTheRest();
    return () => {
      own.isInFront = false;
      silenceTheRest();
    };
  }, [isInFront]);
  // A screen that was opened from the overlay has covered it for a while.
  useLayoutEffect(() => {
    if (!isInFront) return;
    return () => {
      const control = document.activeElement!;
      const own = overlay.current!;
      if (own.element.contains(control) && isOpener(control))
        own.giveBack = wayBackTo(control as HTMLElement);
      else delete own.giveBack;
    };
  }, [isInFront]);
  useEffect(() => {
    const { element, giveBack } = overlay.current!;
    if (isInFront && element === top && !element.contains(document.activeElement)) giveBack?.();
  }, [isInFront]);
  useLayoutEffect(() => {
    // The overlay may still be below the window. Without this option, browsers would scroll there.
    (holder.current as unknown as HTMLElement).focus({ preventScroll: true });
  }, [holder]);
  const latestOpener = useLatest(findOpener);
  useEffect(
    () => () => {
      const { before, screen, element } = overlay.current!;
      overlays.splice(overlays.indexOf(overlay.current!), 1);
      const { activeElement, body } = document;
      // Closed drawers stay in the document, but can't be seen.
      if (activeElement !== body && !element.contains(activeElement)) return;
      // The control that has opened a question may be gone, since a menu closes before it asks.
      const last =
        before.find((element) => element !== body && element?.isConnected) ?? latestOpener.current();
      last?.focus({ preventScroll: true });
      if (document.activeElement === last) return;
      // A screen over the overlay below has closed with this question, and the control that asked it is gone.
      if (overlays.at(-1)?.giveBack?.()) return;
      // The overlay has opened another screen, and everything below it is being removed.
      if (screen !== giveToScreen) giveToScreen?.();
    },
    [latestOpener],
  );
}
