import type { DrawnLine, DrawnPoint, Mark } from '../../../host/types';

export type Marks = readonly Mark[];

/** What is drawn with. */
export const Tool = {
  Pen: 'pen',
  Highlighter: 'highlighter',
  Arrow: 'arrow',
  Rectangle: 'rectangle',
  Text: 'text',
  Eraser: 'eraser',
} as const;
export type Tool = (typeof Tool)[keyof typeof Tool];
export interface Ink {
  color: string;
  width: number;
}

/** Points that lie closer together make a line no better, only longer to write down. */
const CLOSEST = 1;
const tenth = (value: number) => Math.round(value * 10) / 10;

/** Goes on with a line. */
export function extend(line: readonly DrawnPoint[], points: readonly DrawnPoint[]): DrawnPoint[] {
  const longer = [...line];
  for (const [x, y, pressure] of points) {
    const last = longer.at(-1);
    if (last && Math.hypot(x - last[0], y - last[1]) < CLOSEST) continue;
    longer.push(
      pressure === undefined ? [tenth(x), tenth(y)] : [tenth(x), tenth(y), Math.round(pressure * 100) / 100],
    );
  }
  return longer;
}

const HEAD_ANGLE = Math.PI / 7;
function arrow(from: DrawnPoint, to: DrawnPoint, width: number): DrawnPoint[] {
  const angle = Math.atan2(to[1] - from[1], to[0] - from[0]);
  const length = Math.min(10 + 3 * width, Math.hypot(to[0] - from[0], to[1] - from[1]));
  const barb = (turn: number): DrawnPoint => [
    tenth(to[0] - length * Math.cos(angle + turn)),
    tenth(to[1] - length * Math.sin(angle + turn)),
  ];
  return [from, to, barb(HEAD_ANGLE), to, barb(-HEAD_ANGLE)];
}

/** What a tool makes of the way that a finger takes. */
export function lineOf(tool: Tool, points: readonly DrawnPoint[], { color, width }: Ink): DrawnLine {
  const [from, to] = [points[0]!, points.at(-1)!];
  if (tool === Tool.Arrow) return { points: arrow(from, to, width), color, width, isStraight: true };
  if (tool === Tool.Rectangle) {
    const corners: DrawnPoint[] = [from, [to[0], from[1]], to, [from[0], to[1]], from];
    return { points: corners, color, width, isStraight: true };
  }
  return { points, color, width, ...(tool === Tool.Highlighter && { isTranslucent: true }) };
}

/** A text's letters are about half as wide as they are high. */
const wayOf = (mark: Mark): readonly DrawnPoint[] =>
  'text' in mark ? [mark.at, [mark.at[0] + (mark.text.length * mark.size) / 2, mark.at[1]]] : mark.points;
const reachOf = (mark: Mark): number => ('text' in mark ? mark.size : mark.width) / 2;

function toSegment([x, y]: DrawnPoint, [ax, ay]: DrawnPoint, [bx, by]: DrawnPoint): number {
  const [dx, dy] = [bx - ax, by - ay];
  const length = dx * dx + dy * dy;
  const along = length ? Math.min(Math.max(((x - ax) * dx + (y - ay) * dy) / length, 0), 1) : 0;
  return Math.hypot(x - ax - along * dx, y - ay - along * dy);
}
const side = (a: DrawnPoint, b: DrawnPoint, [x, y]: DrawnPoint): number =>
  Math.sign((b[0] - a[0]) * (y - a[1]) - (b[1] - a[1]) * (x - a[0]));
const cross = (a: DrawnPoint, b: DrawnPoint, c: DrawnPoint, d: DrawnPoint): boolean =>
  side(a, b, c) * side(a, b, d) < 0 && side(c, d, a) * side(c, d, b) < 0;

/** Whether something that wide touches the mark on its way between the points. */
export function isTouched(mark: Mark, from: DrawnPoint, to: DrawnPoint, width: number): boolean {
  const reach = reachOf(mark) + width / 2;
  const way = wayOf(mark);
  return way.some((start, i) => {
    const end = way[i + 1] ?? start;
    const distances = [
      toSegment(from, start, end),
      toSegment(to, start, end),
      toSegment(start, from, to),
      toSegment(end, from, to),
    ];
    return Math.min(...distances) <= reach || cross(from, to, start, end);
  });
}

export function moved(mark: Mark, right: number, down: number): Mark {
  const move = ([x, y, pressure]: DrawnPoint): DrawnPoint =>
    pressure === undefined ? [x + right, y + down] : [x + right, y + down, pressure];
  return 'text' in mark ? { ...mark, at: move(mark.at) } : { ...mark, points: mark.points.map(move) };
}

/** From the uppermost to the lowest of what is drawn. */
export function extentOf(marks: Marks): { top: number; bottom: number } {
  let [top, bottom] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const mark of marks)
    for (const [, y] of wayOf(mark)) {
      top = Math.min(top, y - reachOf(mark));
      bottom = Math.max(bottom, y + reachOf(mark));
    }
  return { top, bottom };
}
