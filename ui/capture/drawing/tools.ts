/*
 * Translates between strokes and marks. `markOf` builds a mark from the points of a stroke, the
 * tool and the ink, and `toolOf` finds the tool again from the fields of a mark. Both must agree:
 * a field that one sets is what the other looks for. The eraser, the lasso and the text tool get
 * no mark from `markOf`.
 */
import { type DrawnBox, type DrawnPoint, type Mark, type Stamp, stamps } from '../../../host/types';
import { snapped } from './snapping';

/** What is drawn with. */
export const Tool = {
  Pen: 'pen',
  Highlighter: 'highlighter',
  Eraser: 'eraser',
  Lasso: 'lasso',
  Arrow: 'arrow',
  Rectangle: 'rectangle',
  RoundedRectangle: 'roundedRectangle',
  Ellipse: 'ellipse',
  Line: 'line',
  Text: 'text',
  Pixelate: 'pixelate',
  Reject: 'reject',
  Exclaim: 'exclaim',
  Question: 'question',
  Accept: 'accept',
  Perfect: 'perfect',
} as const;
export type Tool = (typeof Tool)[keyof typeof Tool];
export interface Ink {
  color: string;
  width: number;
}

export const isStamp = (tool: Tool): tool is Stamp => (stamps as readonly string[]).includes(tool);
const freehand: readonly Tool[] = [Tool.Pen, Tool.Highlighter, Tool.Eraser, Tool.Lasso];
/** With these tools, a tap draws something or has its own meaning. With all others, it selects the mark there. */
export const isFreehand = (tool: Tool): boolean => freehand.includes(tool);

/**
 * The stroke may run in any direction: from (50, 80) to (10, 20) gives x 10, y 20, width 40,
 * height 60.
 */
function boxBetween(from: DrawnPoint, to: DrawnPoint): DrawnBox {
  return {
    x: Math.min(from[0], to[0]),
    y: Math.min(from[1], to[1]),
    width: Math.abs(to[0] - from[0]),
    height: Math.abs(to[1] - from[1]),
  };
}
const tenth = (value: number) => Math.round(value * 10) / 10;
/** Points on a quarter of an ellipse around a middle, from one angle on. */
function quarter(x: number, y: number, across: number, down: number, from: number): DrawnPoint[] {
  const steps = 8;
  return Array.from({ length: steps + 1 }, (_, i): DrawnPoint => {
    // Both ends are included, so there are nine points. Since y grows downwards, a growing angle
    // runs clockwise on the sheet.
    const angle = from + (i * Math.PI) / 2 / steps;
    return [tenth(x + across * Math.cos(angle)), tenth(y + down * Math.sin(angle))];
  });
}
function roundBox({ x, y, width, height }: DrawnBox, radius: number): DrawnPoint[] {
  // Half a side is the limit. With an infinite radius, a box of 100 by 60 gets 50 and 30, so the
  // four quarters share one middle and form an ellipse.
  const [across, down] = [Math.min(radius, width / 2), Math.min(radius, height / 2)];
  // These are the middles of the far corners' curves, not the edges of the box.
  const [right, bottom] = [x + width - across, y + height - down];
  const points = [
    ...quarter(x + across, y + down, across, down, Math.PI),
    ...quarter(right, y + down, across, down, 1.5 * Math.PI),
    ...quarter(right, bottom, across, down, 0),
    ...quarter(x + across, bottom, across, down, 0.5 * Math.PI),
  ];
  return [...points, points[0]!];
}

/** What a mark was made with. */
export function toolOf(mark: Mark): Tool {
  // The order matters: a highlighter mark isn't straight either, and an arrow has two points like
  // a line.
  if ('hidden' in mark) return Tool.Pixelate;
  if ('stamp' in mark) return mark.stamp;
  if ('text' in mark) return Tool.Text;
  if (mark.isTranslucent) return Tool.Highlighter;
  if (mark.hasHead) return Tool.Arrow;
  if (!mark.isStraight) return Tool.Pen;
  // Rectangles and lines carry no `shape`; five points tell a rectangle from a line with two.
  return mark.shape ?? (mark.points.length > 2 ? Tool.Rectangle : Tool.Line);
}

/** The mark that a tool makes from a stroke. Undefined if the stroke is too short for a shape. */
export function markOf(
  tool: Tool,
  points: readonly DrawnPoint[],
  { color, width }: Ink,
  isSnapping = false,
): Mark | undefined {
  // Needs at least one point. After a tap, both can be the same.
  const [from, to] = [points[0]!, points.at(-1)!];
  if (tool === Tool.Pen) return { points: (isSnapping && snapped(points)) || points, color, width };
  if (tool === Tool.Highlighter) return { points, color, width, isTranslucent: true };
  // Must come before the check of the length, since a stamp is placed by a tap.
  if (isStamp(tool)) return { stamp: tool, at: to, size: width };
  // Only the ends count: (0, 0) to (3, 2) is about 3.6 and gives nothing, and neither does a loop
  // back to its start.
  if (Math.hypot(to[0] - from[0], to[1] - from[1]) < 4) return undefined;
  const box = boxBetween(from, to);
  const line = { color, width, isStraight: true };
  switch (tool) {
    case Tool.Arrow:
      return { ...line, points: [from, to], hasHead: true };
    case Tool.Line:
      return { ...line, points: [from, to] };
    case Tool.Rectangle:
      return { ...line, points: [from, [to[0], from[1]], to, [from[0], to[1]], from] };
    case Tool.RoundedRectangle:
      // A width of 3 gives a radius of 10. Without `shape`, `toolOf` would take the many points
      // for a rectangle.
      return { ...line, points: roundBox(box, 4 + 2 * width), shape: tool };
    case Tool.Ellipse:
      return { ...line, points: roundBox(box, Number.POSITIVE_INFINITY), shape: tool };
    case Tool.Pixelate:
      return { hidden: box };
    default:
      return undefined;
  }
}
