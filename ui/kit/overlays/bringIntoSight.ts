import type { View } from 'react-native';

/**
 * Scrolls what a hint points at into sight, and answers whether that was needed. Unlike the browser's own way it leaves
 * alone what only hides its edges, such as the drawer while it slides in.
 */
export function bringIntoSight(view: View | null): boolean {
  const element = view as unknown as HTMLElement | null;
  if (!element?.getBoundingClientRect) return false;
  let frame = element.parentElement;
  while (frame && !/auto|scroll/.test(getComputedStyle(frame).overflowY)) frame = frame.parentElement;
  if (!frame) return false;
  const inner = element.getBoundingClientRect();
  const outer = frame.getBoundingClientRect();
  const before = frame.scrollTop;
  frame.scrollTop += Math.max(0, inner.bottom - outer.bottom) || Math.min(0, inner.top - outer.top);
  return frame.scrollTop !== before;
}
