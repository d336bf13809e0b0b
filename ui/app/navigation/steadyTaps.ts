import { press } from '../../base/taps';

/** A finger that moves further does something else than to tap. */
const FARTHEST_PX = 10;

/**
 * By then, the slide should be over. On a slow device, the screen may still be moving, but then people press what they see.
 */
const LONGEST_SLIDE_MS = 400;

/** A single slide has fewer steps. */
const MOST_MOVES = 100;

/** The elements that move the screen while it slides in. */
function moversOf(screen: HTMLElement): HTMLElement[] {
  const movers: HTMLElement[] = [];
  for (let element: HTMLElement | null = screen; element; element = element.parentElement)
    if (element.style.transform && !new DOMMatrix(getComputedStyle(element).transform).isIdentity)
      movers.push(element);
  return movers;
}

/**
 * People who know a screen tap where a button will be, while the screen is still sliding in, or while the keyboard is moving
 * the button away. Such a tap would reach another button, or the screen below. This redirects it. Call it when the slide
 * begins, and the returned function when it ends.
 */
export function steadyTaps(screen: HTMLElement): () => void {
  let touched: { targets: Element[]; x: number; y: number; isAstray: boolean; height: number } | undefined;
  /**
   * The times when the slide was started, and when it was first drawn. On a busy device, there is a long time between them.
   */
  const begun = [performance.now()];
  const firstFrame = requestAnimationFrame(() => begun.push(performance.now()));
  const isSliding = ({ timeStamp }: Event) =>
    begun.some((at) => timeStamp >= at && timeStamp - at < LONGEST_SLIDE_MS) && moversOf(screen).length > 0;
  /** Runs `act` with the screen at its final place. The browser doesn't draw that. */
  const inPlace = (act: () => void) => {
    const moved = moversOf(screen).map(({ style }) => ({ style, transform: style.transform }));
    for (const { style } of moved) style.transform = 'none';
    act();
    for (const { style, transform } of moved) style.transform = transform;
  };
  /** The steps of the slide, with the position of the element before each of them. */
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
  /**
   * Finds the element that the user has seen at the time of the tap. After a stall, the browser first draws the next step,
   * and then sends the tap to whatever is there now.
   */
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
    const targets: Element[] = [];
    for (let element = target; element; element = element.parentElement) targets.push(element);
    touched = { targets, x: finger.clientX, y: finger.clientY, isAstray, height: innerHeight };
  };
  const touchEnd = (event: TouchEvent) => {
    const [finger] = event.changedTouches;
    const begun = touched;
    touched = undefined;
    // On a tablet, the screen beside this one may have handled the touch.
    if (!begun || !finger || event.defaultPrevented) return;
    const { targets, x, y, isAstray, height } = begun;
    // What was touched may be gone, as the cover of a note's page is once that is ready. Then the tap is for what contained it,
    // and never for something else that has come there.
    const target = targets.find(({ isConnected }) => isConnected);
    if (!target) return;
    const distance = Math.hypot(finger.clientX - x, finger.clientY - y);
    const isMoved = isAstray || (height !== innerHeight && targetAt(finger) !== target);
    if (!isMoved || distance > FARTHEST_PX) return;
    // Prevent the browser's own click.
    event.preventDefault();
    inPlace(() => press(target, finger));
  };
  const click = (event: MouseEvent) => {
    // Clicks that come from a key have no position.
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
