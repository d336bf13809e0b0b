import { directionOf } from '../../../core/direction';
import { linesOf } from '../../../core/lines';
import {
  type DrawnBox,
  type DrawnLine,
  type DrawnPoint,
  type DrawnText,
  LINE_HEIGHT,
  type Mark,
  type Quarters,
} from '../../../host/types';

export type Marks = readonly Mark[];
interface Size {
  width: number;
  height: number;
}

/** Points that are closer together don't improve a line, but need more room when it is stored. */
const CLOSEST = 1;
const tenth = (value: number) => Math.round(value * 10) / 10;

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

/** Between a text and the edge of the sheet, or of the screen. */
export const TEXT_MARGIN = 8;
/** Places a text so that all of it can be read. It begins at the given place, or further left if necessary. */
export function textOn(
  { width, height }: Size,
  text: string,
  [x, y]: DrawnPoint,
  { color, width: size }: Pick<DrawnLine, 'color' | 'width'>,
  widthOf: (line: string) => number,
): DrawnText {
  const room = width - 2 * TEXT_MARGIN;
  const lines = text.split('\n').flatMap((paragraph) => {
    const isFromRight = directionOf(paragraph) === 'rtl';
    // A line whose own letters would tell another direction begins with an unseen sign.
    const sign = isFromRight ? '\u200F' : '\u200E';
    return linesOf(paragraph, (line) => widthOf(line) > room).map((line) =>
      (directionOf(line) === 'rtl') === isFromRight ? line : sign + line,
    );
  });
  const widest = Math.max(...lines.map(widthOf));
  const right = width - TEXT_MARGIN - widest;
  const lowest = height - size / 2 - (lines.length - 1) * LINE_HEIGHT * size;
  const at = [Math.max(Math.min(x, right), TEXT_MARGIN), Math.max(Math.min(y, lowest), size / 2)] as const;
  return { text: lines.join('\n'), at, color, size, width: tenth(widest) };
}

const boxAround = (points: readonly DrawnPoint[], edge = 0): DrawnBox => {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points) {
    left = Math.min(left, x);
    right = Math.max(right, x);
    top = Math.min(top, y);
    bottom = Math.max(bottom, y);
  }
  return { x: left - edge, y: top - edge, width: right - left + 2 * edge, height: bottom - top + 2 * edge };
};
const cornersOf = ({ x, y, width, height }: DrawnBox): DrawnPoint[] => [
  [x, y],
  [x + width, y],
  [x + width, y + height],
  [x, y + height],
];

/** Letters are about half as wide as they are high. */
const widthOfText = ({ text, size, width }: DrawnText): number =>
  width ?? (Math.max(...text.split('\n').map(({ length }) => length)) * size) / 2;
/** Turns a point to the right by a number of quarters. */
function turnedBy([x, y]: readonly [number, number], turn: Quarters): [number, number] {
  let [right, down] = [x, y];
  for (let i = 0; i < turn; i++) [right, down] = [-down, right];
  return [right, down];
}
/** From the middle of a text's first line, the corners of all of it. */
function cornersOfText(mark: DrawnText): DrawnPoint[] {
  const { at, text, size, turn = 0 } = mark;
  const lines = text.split('\n').length;
  const box = {
    x: 0,
    y: (-LINE_HEIGHT * size) / 2,
    width: widthOfText(mark),
    height: lines * LINE_HEIGHT * size,
  };
  return cornersOf(box).map(([x, y]) => {
    const [right, down] = turnedBy([x, y], turn);
    return [at[0] + right, at[1] + down];
  });
}

/** What a mark covers. */
export function boxOf(mark: Mark): DrawnBox {
  if ('hidden' in mark) return mark.hidden;
  if ('stamp' in mark) return boxAround([mark.at], mark.size / 2);
  if ('text' in mark) return boxAround(cornersOfText(mark));
  return boxAround(mark.points, mark.width / 2);
}
export function boxOfAll(marks: Marks): DrawnBox | null {
  return marks.length ? boxAround(marks.flatMap((mark) => cornersOf(boxOf(mark)))) : null;
}

/** The line on which a finger finds the mark. */
const wayOf = (mark: Mark): readonly DrawnPoint[] => {
  if ('points' in mark) return mark.points;
  if ('stamp' in mark) return [mark.at];
  const corners = 'text' in mark ? cornersOfText(mark) : cornersOf(mark.hidden);
  return [...corners, corners[0]!];
};
const reachOf = (mark: Mark): number =>
  'points' in mark ? mark.width / 2 : 'stamp' in mark ? mark.size / 2 : 0;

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

/** Whether a point is within a line whose ends are thought to be connected, by the even-odd rule. */
function isInside([x, y]: DrawnPoint, way: readonly DrawnPoint[]): boolean {
  let isIn = false;
  for (const [i, [ax, ay]] of way.entries()) {
    const [bx, by] = way.at(i - 1)!;
    if (ay > y !== by > y && x < ((bx - ax) * (y - ay)) / (by - ay) + ax) isIn = !isIn;
  }
  return isIn;
}
/** Whether the lasso contains most of the mark. */
export function isCaught(mark: Mark, lasso: readonly DrawnPoint[]): boolean {
  const way = wayOf(mark);
  return way.filter((point) => isInside(point, lasso)).length * 2 > way.length;
}

/** Whether something of this width touches the mark on its way between the points. */
export function isTouched(mark: Mark, from: DrawnPoint, to: DrawnPoint, width: number): boolean {
  const reach = reachOf(mark) + width / 2;
  const way = wayOf(mark);
  if (!('points' in mark) && isInside(from, way)) return true;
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

type Place = (x: number, y: number) => readonly [x: number, y: number];
const placed = (place: Place, [x, y, pressure]: DrawnPoint): DrawnPoint => {
  const [right, down] = place(x, y);
  return pressure === undefined ? [tenth(right), tenth(down)] : [tenth(right), tenth(down), pressure];
};
const placedBox = (place: Place, box: DrawnBox): DrawnBox =>
  boxAround(cornersOf(box).map((corner) => placed(place, corner)));

export function moved(mark: Mark, right: number, down: number): Mark {
  const move: Place = (x, y) => [x + right, y + down];
  if ('hidden' in mark) return { hidden: placedBox(move, mark.hidden) };
  return 'points' in mark
    ? { ...mark, points: mark.points.map((point) => placed(move, point)) }
    : { ...mark, at: placed(move, mark.at) };
}

/** Moves and scales a mark from one box to another. Texts and stamps keep their proportions, and lines their width. */
export function stretched(mark: Mark, from: DrawnBox, to: DrawnBox): Mark {
  const across = to.width / (from.width || 1);
  const down = to.height / (from.height || 1);
  const stretch: Place = (x, y) => [to.x + (x - from.x) * across, to.y + (y - from.y) * down];
  if ('hidden' in mark) return { hidden: placedBox(stretch, mark.hidden) };
  if ('points' in mark) return { ...mark, points: mark.points.map((point) => placed(stretch, point)) };
  const factor = Math.min(across, down);
  const size = Math.max(4, mark.size * factor);
  const at = placed(stretch, mark.at);
  return 'text' in mark
    ? { ...mark, at, size, ...(mark.width && { width: (mark.width * size) / mark.size }) }
    : { ...mark, at, size };
}

/** Returns the mark after the sheet was turned to the right. */
export function turned(mark: Mark, { height }: Size): Mark {
  const turn: Place = (x, y) => [height - y, x];
  if ('hidden' in mark) return { hidden: placedBox(turn, mark.hidden) };
  if ('points' in mark) return { ...mark, points: mark.points.map((point) => placed(turn, point)) };
  return { ...mark, at: placed(turn, mark.at), turn: (((mark.turn ?? 0) + 1) % 4) as Quarters };
}
/** Returns the mark after the sheet was mirrored. Letters stay readable. */
export function mirrored(mark: Mark, { width }: Size): Mark {
  const mirror: Place = (x, y) => [width - x, y];
  if ('hidden' in mark) return { hidden: placedBox(mirror, mark.hidden) };
  if ('points' in mark) return { ...mark, points: mark.points.map((point) => placed(mirror, point)) };
  const box = boxOf(mark);
  return moved(mark, width - 2 * box.x - box.width, 0);
}

export const recolored = (mark: Mark, color: string): Mark => ('color' in mark ? { ...mark, color } : mark);
