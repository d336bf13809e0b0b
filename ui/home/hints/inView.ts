/** How much room there must be for an edge on Home. */
interface Margins {
  above: number;
  below: number;
}
/** Whether this edge is visible, with enough room on both sides. */
export function isInView(
  edge: number,
  scrollOffset: number,
  windowHeight: number,
  { above, below }: Margins,
): boolean {
  const top = edge - scrollOffset;
  return top - above >= 0 && top + below <= windowHeight;
}
