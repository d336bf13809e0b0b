import { type DrawnLine, type DrawnPoint, type DrawnText, LINE_HEIGHT, type Mark } from '../../../host/types';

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

/** Between a text and the edge of the sheet. */
const TEXT_MARGIN = 8;
/** As many lines as the text needs, broken between words where there is a space. */
function linesOf(text: string, isTooWide: (line: string) => boolean): string[] {
  const lines: string[] = [];
  let line = '';
  for (const letter of text) {
    if (line && isTooWide(line + letter)) {
      const end = letter === ' ' ? line.length : line.lastIndexOf(' ') + 1 || line.length;
      lines.push(line.slice(0, end).trimEnd());
      line = line.slice(end);
    }
    if (line || letter !== ' ') line += letter;
  }
  return [...lines, line].filter(Boolean);
}
/** A text that can be read whole: it begins at the given place, or as far before it as it must. */
export function textOn(
  { width, height }: { width: number; height: number },
  text: string,
  [x, y]: DrawnPoint,
  { color, width: size }: Ink,
  widthOf: (line: string) => number,
): DrawnText {
  const room = width - 2 * TEXT_MARGIN;
  const lines = linesOf(text, (line) => widthOf(line) > room);
  const right = width - TEXT_MARGIN - Math.max(...lines.map(widthOf));
  const lowest = height - size / 2 - (lines.length - 1) * LINE_HEIGHT * size;
  const at = [Math.max(Math.min(x, right), TEXT_MARGIN), Math.max(Math.min(y, lowest), size / 2)] as const;
  return { text: lines.join('\n'), at, color, size };
}

/** A text's letters are about half as wide as they are high. */
function wayOf(mark: Mark): readonly DrawnPoint[] {
  if (!('text' in mark)) return mark.points;
  const [x, top] = mark.at;
  return mark.text.split('\n').flatMap((line, i): DrawnPoint[] => {
    const y = top + i * LINE_HEIGHT * mark.size;
    return [
      [x, y],
      [x + (line.length * mark.size) / 2, y],
    ];
  });
}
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
