import { press } from '../../base/taps';

/** A finger that moves further does something else than to tap. */
const FARTHEST_PX = 10;

/** A slide is over by then. On a device that stalls, the screen still stands on its way, and people press what they see. */
const LONGEST_SLIDE_MS = 400;

/** More than one slide has. */
const MOST_MOVES = 100;

/** What moves the screen while it slides into its place. */
function moversOf(screen: HTMLElement): HTMLElement[] {
  const movers: HTMLElement[] = [];
  for (let element: HTMLElement | null = screen; element; element = element.parentElement)
    if (element.style.transform && !new DOMMatrix(getComputedStyle(element).transform).isIdentity)
      movers.push(element);
  return movers;
}

/**
 * Who knows a screen taps where a button will be while the screen still slides in, or just as the keyboard comes up and
 * moves the button away. Such a tap would come to another button, or to the screen below. Called as the slide begins; returns
 * the end of it.
 */
export function steadyTaps(screen: HTMLElement): () => void {
  let touched:
    | { target: Element | null; x: number; y: number; isAstray: boolean; height: number }
    | undefined;
  /** When the slide was begun, and when it was first drawn: a busy device takes long over that. */
  const begun = [performance.now()];
  const firstFrame = requestAnimationFrame(() => begun.push(performance.now()));
  const isSliding = ({ timeStamp }: Event) =>
    begun.some((at) => timeStamp >= at && timeStamp - at < LONGEST_SLIDE_MS) && moversOf(screen).length > 0;
  /** The browser draws nothing of it. */
  const inPlace = (act: () => void) => {
    const moved = moversOf(screen).map(({ style }) => ({ style, transform: style.transform }));
    for (const { style } of moved) style.transform = 'none';
    act();
    for (const { style, transform } of moved) style.transform = transform;
  };
  /** Each step of the slide, with where the element was before. */
  const moves: { at: number; element: HTMLElement; before: string }[] = [];
  const watcher = new MutationObserver((changes) => {
    for (const { target, oldValue } of changes) {
      const before = /transform: ([^;]+)/.exec(oldValue ?? '')?.[1];
      if (before) moves.push({ at: performance.now(), element: target as HTMLElement, before });
    }
    moves.splice(0, moves.length - MOST_MOVES);
  });
  for (let element: HTMLElement | null = screen; element; element = element.parentElement)
    watcher.observe(element, { attributeFilter: ['style'], attributeOldValue: true });
  /** After a stall the browser draws the next step first, and brings a tap to what has come under the finger with it. */
  const seenAt = (time: number, place: MouseEvent | Touch): Element | null => {
    const later = moves.filter(({ at }) => at > time);
    if (!later.length) return null;
    const now = later.map(({ element }) => element.style.transform);
    for (const { element, before } of later.toReversed()) element.style.transform = before;
    const seen = targetAt(place);
    for (const [i, { element }] of later.entries()) element.style.transform = now[i]!;
    watcher.takeRecords();
    return later.some(({ element }) => element.contains(seen)) ? seen : null;
  };
  const targetAt = ({ clientX, clientY }: MouseEvent | Touch) => document.elementFromPoint(clientX, clientY);

  const touchStart = (event: TouchEvent) => {
    const [finger, second] = event.touches;
    touched = undefined;
    if (!finger || second) return;
    let target = event.target as Element | null;
    if (isSliding(event))
      inPlace(() => {
        target = targetAt(finger);
      });
    else target = seenAt(event.timeStamp, finger) ?? target;
    const isAstray = target !== event.target;
    if (isAstray) event.stopImmediatePropagation();
    touched = { target, x: finger.clientX, y: finger.clientY, isAstray, height: innerHeight };
  };
  const touchEnd = (event: TouchEvent) => {
    const [finger] = event.changedTouches;
    const begun = touched;
    touched = undefined;
    // On a tablet, the screen beside this one may have answered it.
    if (!begun?.target || !finger || event.defaultPrevented) return;
    const { target, x, y, isAstray, height } = begun;
    const distance = Math.hypot(finger.clientX - x, finger.clientY - y);
    const isMoved = isAstray || (height !== innerHeight && targetAt(finger) !== target);
    if (!isMoved || distance > FARTHEST_PX) return;
    // No click follows.
    event.preventDefault();
    inPlace(() => press(target, finger));
  };
  const click = (event: MouseEvent) => {
    // One that a key has made has no place.
    if (!event.isTrusted || !event.detail || !isSliding(event)) return;
    inPlace(() => {
      const target = targetAt(event);
      if (!target || target === event.target) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (event.type === 'click') press(target, event);
    });
  };
  const end = new AbortController();
  const options = { capture: true, signal: end.signal };
  window.addEventListener('touchstart', touchStart, { ...options, passive: true });
  window.addEventListener('touchend', touchEnd, options);
  window.addEventListener('mousedown', click, options);
  window.addEventListener('click', click, options);
  return () => {
    cancelAnimationFrame(firstFrame);
    watcher.disconnect();
    end.abort();
  };
}
