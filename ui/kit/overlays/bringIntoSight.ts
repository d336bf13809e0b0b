import type { View } from 'react-native';

/** What scrolls the view. Null where nothing does, and within a header that keeps its place. */
export function scrollerOf(view: View | null): HTMLElement | null {
  let frame = (view as unknown as HTMLElement | null)?.parentElement;
  for (; frame; frame = frame.parentElement) {
    const { overflowY, position } = getComputedStyle(frame);
    if (/auto|scroll/.test(overflowY)) return frame;
    if (position === 'sticky') return null;
  }
  return null;
}
/** The edges of the view, and of what can be seen of its scroller: a bar may lie over the upper part. */
function edgesOf(view: View | null, frame: HTMLElement) {
  const inner = (view as unknown as HTMLElement).getBoundingClientRect();
  const { top, bottom } = frame.getBoundingClientRect();
  return { inner, top: top + (Number.parseFloat(getComputedStyle(frame).scrollPaddingTop) || 0), bottom };
}

/**
 * Scrolls what a hint points at into sight, and answers whether that was needed. Unlike the browser's own way it leaves
 * alone what only hides its edges, such as the drawer while it slides in.
 */
export function bringIntoSight(view: View | null): boolean {
  const frame = scrollerOf(view);
  if (!frame) return false;
  const { inner, top, bottom } = edgesOf(view, frame);
  const before = frame.scrollTop;
  frame.scrollTop += Math.max(0, inner.bottom - bottom) || Math.min(0, inner.top - top);
  return frame.scrollTop !== before;
}
/** Whether it has been scrolled completely out of sight. */
export function isScrolledAway(view: View | null): boolean {
  const frame = scrollerOf(view);
  if (!frame) return false;
  const { inner, top, bottom } = edgesOf(view, frame);
  return inner.bottom <= top || inner.top >= bottom;
}
