/** So much of a widget has to be in the window above its lower edge, and so much room below it. */
interface Margins {
  above: number;
  below: number;
}
/** Whether people see the widget whose lower edge lies there, with room for a hint. */
export function isInView(
  bottomEdge: number,
  scrollOffset: number,
  windowHeight: number,
  { above, below }: Margins,
): boolean {
  const bottom = bottomEdge - scrollOffset;
  return bottom - above >= 0 && bottom + below <= windowHeight;
}
