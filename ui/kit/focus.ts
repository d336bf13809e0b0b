/**
 * Decides who has the focus: what lies on top (a sheet, menu or question), else the screen that the user is in. Within these, a
 * field that people begin with has `autoFocus`; what they go on with, such as the text of a note, uses `useGoesOn`. Where a
 * press takes the pressed control away, `useFocusOfSteps` finds the next. What is typed before anything has the focus waits in
 * `typedAhead.ts`; call `expectTyping` when you open something to write in.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import type { View } from 'react-native';
import { createStore } from '../base/store';
import { tellOfChange } from '../base/taps';
import { useLatest } from '../base/timing';
import { focusFirst } from './arrowKeys';
import { wayBackTo } from './lists/rowKeys';

/** A screen that was covered is back once its stack has uncovered it, which may be long after on a busy device. */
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

/** Other dialogs of the browser's own lie over the app, too. What takes the focus below one gets the keys meant for it. */
function whenUnlocked(act: () => void, signal: AbortSignal): void {
  const dialog = document.querySelector('dialog:modal');
  if (!dialog) act();
  else dialog.addEventListener('close', () => whenUnlocked(act, signal), { once: true, signal });
}

/**
 * For what people go on with when they come back, such as the text of a note: `take` is called once it is in front again and
 * in sight. A page in a frame takes the focus a moment later, and so after all else that wants it.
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
    const stop = whenInSight(view.current as unknown as HTMLElement, () =>
      whenUnlocked(() => latest.current(), covered.signal),
    );
    return () => {
      stop();
      covered.abort();
    };
  }, [view, isReached, latest]);
}

/**
 * For a view in which a press takes the pressed control away, and the focus with it: the first control of the next `step` has
 * it then.
 */
export function useFocusOfSteps(view: RefObject<View | null>, step: unknown): void {
  const before = useRef(step);
  useEffect(() => {
    if (before.current !== step) focusFirst(view.current);
    before.current = step;
  }, [view, step]);
}

/** Whether the focus was in the screen that was left last. It is nowhere once that screen is gone, and a new one takes it. */
let hadFocus = false;
/** Gives the focus to the screen that the user is in. Another one each time that a screen comes to the front. */
let giveToScreen: (() => void) | undefined;

/**
 * A keyboard and a screen reader go along: into the screen that was opened, and back to what opened it. Where nothing has the
 * focus, as after a touch of nothing in particular, it stays so.
 */
export function useFocusOfScreen(frame: RefObject<View | null>, isInFront: boolean): void {
  const giveBack = useRef<() => boolean>(undefined);
  /** A new screen may take the focus, and one that was left while something had it. */
  const mayTake = useRef(true);
  // Asked before the next screen can take the focus.
  useLayoutEffect(() => {
    if (!isInFront) return;
    return () => {
      const view = frame.current as unknown as HTMLElement | null;
      const control = document.activeElement as HTMLElement;
      hadFocus = !!view?.contains(control);
      mayTake.current = control !== document.body;
      // It may stand in a bar beside the screen. A field would bring the soft keyboard back, too.
      const isOpener = !control.matches('body, input, textarea, iframe, [tabindex="-1"]');
      giveBack.current = isOpener ? wayBackTo(control) : undefined;
    };
  }, [frame, isInFront]);
  useEffect(() => {
    const view = frame.current as unknown as HTMLElement | null;
    if (!view || !isInFront) return;
    const isExpected = hadFocus && mayTake.current;
    const take = (isExpected: boolean) => {
      const { activeElement, body } = document;
      // The focus may be in the screen beside it, and stays there.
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
  /** Who had the focus before it, and before those under it. */
  before: (HTMLElement | null)[];
  /** The screen under it. */
  screen: typeof giveToScreen;
  isInFront: boolean;
}
/** The newest last: it alone can be reached. */
const overlays: Overlay[] = [];
let top: Element | undefined;
let silenced: Element[] = [];

const windowOf = ({ element }: Overlay) =>
  [...document.body.children].findIndex((window) => window.contains(element));

/**
 * What is silent already, like the shade beside a sheet, still takes touches; what is told aloud must be heard. A dialog
 * of the browser's own, such as the lock, lies over all of these.
 */
const isLeftAlone = (element: Element) =>
  element.matches('[aria-hidden=true], [aria-live], script, style, dialog');

/** Neither a key nor a screen reader leads out of the newest overlay, whatever lies around it. */
function silenceTheRest(): void {
  for (const element of silenced) element.removeAttribute('inert');
  silenced = [];
  const open = overlays.filter(({ element, isInFront }) => isInFront && element.isConnected);
  // A window of its own, such as a question, lies over all that is in the app's.
  const window = Math.max(...open.map(windowOf));
  const newest = open.findLast((overlay) => windowOf(overlay) === window)?.element;
  // What is out of reach already uncovers nothing when it goes.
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
 * For what opens over a screen. `holder` stands in it and takes the focus: a stray Enter must press neither what is behind nor
 * its first button. Until it closes, everything around the view that holds it is out of reach. Whoever had the focus gets it
 * back in the end, unless something else has taken it by then; `findOpener` finds a button that was drawn anew meanwhile.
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
    // The buttons behind a row go as soon as one was pressed.
    const row = focused?.closest('[role=listitem]')?.querySelector<HTMLElement>('button, [tabindex="0"]');
    const before = [focused, row ?? null, ...(overlays.at(-1)?.before ?? [])];
    overlay.current = { element, before, screen: giveToScreen, isInFront: false };
    overlays.push(overlay.current);
  }, [holder]);
  useLayoutEffect(() => {
    const own = overlay.current!;
    own.isInFront = isInFront;
    // Letters that are typed while it slides away aren't meant for a field in it.
    own.element.toggleAttribute('data-left', !isInFront);
    silenceTheRest();
    return () => {
      own.isInFront = false;
      silenceTheRest();
    };
  }, [isInFront]);
  useLayoutEffect(() => {
    // It may still lie below the window, which a browser would scroll to it.
    (holder.current as unknown as HTMLElement).focus({ preventScroll: true });
  }, [holder]);
  const latestOpener = useLatest(findOpener);
  useEffect(
    () => () => {
      const { before, screen, element } = overlay.current!;
      overlays.splice(overlays.indexOf(overlay.current!), 1);
      const { activeElement, body } = document;
      // A drawer stays where it is, out of sight.
      if (activeElement !== body && !element.contains(activeElement)) return;
      // What opened a question may have gone: a menu closes before it asks.
      const last =
        before.find((element) => element !== body && element?.isConnected) ?? latestOpener.current();
      last?.focus({ preventScroll: true });
      // It has led to another screen, and all that was below it is on its way out.
      if (screen !== giveToScreen && document.activeElement !== last) giveToScreen?.();
    },
    [latestOpener],
  );
}
