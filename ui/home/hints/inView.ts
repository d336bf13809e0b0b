/** How much of a widget must be visible above its lower edge, and how much room there must be below it. */
interface Margins {
  above: number;
  below: number;
}
/** Whether the widget with this lower edge is visible, with enough room for a hint. */
export function isInView(
  bottomEdge: number,
  scrollOffset: number,
  windowHeight: number,
  { above, below }: Margins,
): boolean {
  const bottom = bottomEdge - scrollOffset;
  return bottom - above >= 0 && bottom + below <= windowHeight;
}
