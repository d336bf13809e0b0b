import { directionOf } from '../../../core/direction';
import {
  type DrawnBox,
  type DrawnLine,
  type DrawnPoint,
  type DrawnStamp,
  type DrawnText,
  type HiddenPart,
  LINE_HEIGHT,
  type Mark,
  type Sheet,
  type Stamp,
} from '../../types';

export type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

const fontOf = (size: number) => `600 ${size}px "Source Sans Pro", sans-serif`;

export function textWidth(text: string, size: number): number {
  const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
  pen.font = fontOf(size);
  return pen.measureText(text).width;
}

const HEAD_ANGLE = Math.PI / 7;
function drawHead(pen: Pen, [fromX, fromY]: DrawnPoint, [x, y]: DrawnPoint, width: number): void {
  const angle = Math.atan2(y - fromY, x - fromX);
  const length = Math.min(10 + 3 * width, Math.hypot(x - fromX, y - fromY));
  pen.beginPath();
  pen.moveTo(x - length * Math.cos(angle + HEAD_ANGLE), y - length * Math.sin(angle + HEAD_ANGLE));
  pen.lineTo(x, y);
  pen.lineTo(x - length * Math.cos(angle - HEAD_ANGLE), y - length * Math.sin(angle - HEAD_ANGLE));
  pen.stroke();
}

function drawLine(pen: Pen, { points, width, isStraight, isTranslucent, hasHead }: DrawnLine): void {
  const [first] = points;
  if (!first) return;
  /**
   * More pressure makes a thicker line, in steps too small to be seen. Translucent lines keep their width, since they would
   * be darker where two pieces overlap.
   */
  const thickness = ([, , pressure = 0.5]: DrawnPoint) =>
    isTranslucent ? 1 : 0.4 + Math.round(pressure * 24) / 20;
  let [x, y] = first;
  let thick = thickness(first);
  const begin = () => {
    pen.lineWidth = width * thick;
    pen.beginPath();
    pen.moveTo(x, y);
  };
  begin();
  for (const [i, point] of points.entries()) {
    const next = points[i + 1];
    if (!next || isStraight) {
      // A line without any length wouldn't be drawn, not even as a dot.
      pen.lineTo(point[0] + 0.01, point[1]);
      continue;
    }
    if (thickness(point) !== thick) {
      pen.stroke();
      thick = thickness(point);
      begin();
    }
    // Draws a curve around each point, from the middle of one piece to the middle of the next.
    [x, y] = [(point[0] + next[0]) / 2, (point[1] + next[1]) / 2];
    pen.quadraticCurveTo(point[0], point[1], x, y);
  }
  pen.stroke();
  if (hasHead) drawHead(pen, first, points.at(-1)!, width);
}

/**
 * The colour of the edge around letters, which makes them readable on any picture: dark for light letters, and light for
 * dark ones.
 */
function edgeOf(color: string): string {
  const [red = 0, green = 0, blue = 0] = (color.match(/\d+/g) ?? []).map(Number);
  return 3 * red + 6 * green + blue > 1500 ? 'black' : 'white';
}

function drawText(pen: Pen, { text, at, color, size, turn = 0 }: DrawnText): void {
  pen.save();
  pen.translate(at[0], at[1]);
  pen.rotate((turn * Math.PI) / 2);
  pen.font = fontOf(size);
  pen.lineWidth = size / 6;
  pen.strokeStyle = edgeOf(color);
  const lines = text.split('\n');
  const width = Math.max(...lines.map((line) => pen.measureText(line).width));
  for (const [i, line] of lines.entries()) {
    // As in the field where it was typed: each line has its own direction, whatever the language of the app.
    pen.direction = directionOf(line) ?? 'ltr';
    const x = pen.direction === 'rtl' ? width : 0;
    pen.strokeText(line, x, i * LINE_HEIGHT * size);
    pen.fillText(line, x, i * LINE_HEIGHT * size);
  }
  pen.restore();
}

/** Each stamp is drawn on a disc of 24 by 24. */
const stampLooks: Record<Stamp, [color: string, drawing: string]> = {
  reject: ['rgb(230, 46, 46)', 'M8 8l8 8M16 8l-8 8'],
  exclaim: ['rgb(250, 140, 32)', 'M12 6.5v6.5M12 17v.1'],
  question: ['rgb(50, 143, 246)', 'M9.3 9.6a2.8 2.8 0 1 1 4.2 2.4c-1 .6-1.5 1.1-1.5 2.1M12 17.3v.1'],
  accept: ['rgb(46, 174, 79)', 'M7.2 12.4l3.3 3.3 6.3-6.6'],
  perfect: [
    'rgb(216, 62, 158)',
    'M12 17.4c-3.3-2.2-5.4-4.3-5.4-6.7a2.8 2.8 0 0 1 5.4-1 2.8 2.8 0 0 1 5.4 1c0 2.4-2.1 4.5-5.4 6.7z',
  ],
};
function drawStamp(pen: Pen, { stamp, at, size, turn = 0 }: DrawnStamp): void {
  const [color, drawing] = stampLooks[stamp];
  pen.save();
  pen.translate(at[0], at[1]);
  pen.rotate((turn * Math.PI) / 2);
  pen.scale(size / 24, size / 24);
  pen.translate(-12, -12);
  pen.fillStyle = color;
  pen.strokeStyle = 'white';
  pen.beginPath();
  pen.arc(12, 12, 11.25, 0, 2 * Math.PI);
  pen.fill();
  pen.lineWidth = 1.5;
  pen.stroke();
  pen.lineWidth = 2.2;
  pen.stroke(new Path2D(drawing));
  pen.restore();
}

type Colour = readonly [red: number, green: number, blue: number];
const twoColours = new WeakMap<HiddenPart, { on: unknown; between: readonly [Colour, Colour] }>();
/**
 * The darkest and the lightest colour of the hidden part, taken from a picture of it that has only 3 by 3 points. The
 * squares know nothing else of what they hide.
 */
function coloursBelow(sheet: Sheet, mark: HiddenPart): readonly [Colour, Colour] {
  const known = twoColours.get(mark);
  if (known && known.on === sheet.picture) return known.between;
  const { x, y, width, height } = mark.hidden;
  const pen = new OffscreenCanvas(3, 3).getContext('2d', { willReadFrequently: true })!;
  pen.scale(3 / width, 3 / height);
  pen.translate(-x, -y);
  drawGround(pen, sheet);
  const { data } = pen.getImageData(0, 0, 3, 3);
  const fields = Array.from(
    { length: 9 },
    (_, i): Colour => [data[i * 4]!, data[i * 4 + 1]!, data[i * 4 + 2]!],
  );
  const brightness = ([red, green, blue]: Colour) => 3 * red + 6 * green + blue;
  fields.sort((a, b) => brightness(a) - brightness(b));
  const between = [fields[0]!, fields[8]!] as const;
  twoColours.set(mark, { on: sheet.picture, between });
  return between;
}
/** A random number that is always the same for one place, so that the squares don't flicker. */
function chance(column: number, row: number): number {
  const value = Math.sin(column * 127.1 + row * 311.7) * 43_758.5453;
  return value - Math.floor(value);
}
function drawSquares(pen: Pen, sheet: Sheet, mark: HiddenPart): void {
  const { x, y, width, height } = mark.hidden;
  if (!width || !height) return;
  const [dark, light] = coloursBelow(sheet, mark);
  const side = Math.min(24, Math.max(8, Math.min(width, height) / 2));
  const [columns, rows] = [Math.max(1, Math.round(width / side)), Math.max(1, Math.round(height / side))];
  for (let row = 0; row < rows; row++)
    for (let column = 0; column < columns; column++) {
      const share = chance(column, row);
      const mixed = dark.map((value, i) => Math.round(value + (light[i]! - value) * share));
      pen.fillStyle = `rgb(${mixed.join()})`;
      // Squares overlap a little, or the picture would be visible between them.
      const [right, down] = [column < columns - 1 ? 0.5 : 0, row < rows - 1 ? 0.5 : 0];
      pen.fillRect(
        x + (column * width) / columns,
        y + (row * height) / rows,
        width / columns + right,
        height / rows + down,
      );
    }
}

/**
 * Whether a highlighter darkens what is below it, so that letters on paper stay black. On a dark picture nothing would be
 * visible.
 */
export const isLikeGlass = ({ picture, isPaper }: Sheet): boolean => !picture || isPaper === true;

export function drawMarks(pen: Pen, sheet: Sheet, marks = sheet.marks): void {
  pen.lineCap = 'round';
  pen.lineJoin = 'round';
  pen.textBaseline = 'middle';
  for (const mark of marks) {
    if ('hidden' in mark) drawSquares(pen, sheet, mark);
    else if ('stamp' in mark) drawStamp(pen, mark);
    else {
      pen.strokeStyle = pen.fillStyle = mark.color;
      if ('text' in mark) {
        drawText(pen, mark);
        continue;
      }
      if (mark.isTranslucent) {
        pen.globalAlpha = 0.5;
        if (isLikeGlass(sheet)) pen.globalCompositeOperation = 'multiply';
      }
      drawLine(pen, mark);
      pen.globalCompositeOperation = 'source-over';
      pen.globalAlpha = 1;
    }
  }
}

export function drawGround(pen: Pen, { width, height, picture, view }: Sheet): void {
  pen.fillStyle = 'white';
  pen.fillRect(0, 0, width, height);
  if (!picture) return;
  const { crop, turn, isMirrored } = view ?? {
    crop: { x: 0, y: 0, width: picture.width, height: picture.height },
    turn: 0,
    isMirrored: false,
  };
  const [across, down] = turn % 2 ? [height, width] : [width, height];
  pen.save();
  pen.imageSmoothingQuality = 'high';
  pen.translate(width / 2, height / 2);
  if (isMirrored) pen.scale(-1, 1);
  pen.rotate((turn * Math.PI) / 2);
  const to = [-across / 2, -down / 2, across, down] as const;
  pen.drawImage(picture as ImageBitmap, crop.x, crop.y, crop.width, crop.height, ...to);
  pen.restore();
}

const boxes = new WeakMap<Mark, DrawnBox>();
/** The area that the mark may cover, and a little more. */
export function reachOf(mark: Mark): DrawnBox {
  const known = boxes.get(mark);
  if (known) return known;
  const box = measure(mark);
  boxes.set(mark, box);
  return box;
}
function measure(mark: Mark): DrawnBox {
  if ('hidden' in mark) return mark.hidden;
  if ('text' in mark || 'stamp' in mark) {
    const lines = 'text' in mark ? mark.text.split('\n') : [''];
    const reach = mark.size * Math.max(1, LINE_HEIGHT * lines.length, ...lines.map(({ length }) => length));
    return { x: mark.at[0] - reach, y: mark.at[1] - reach, width: 2 * reach, height: 2 * reach };
  }
  const edge = mark.width * 2 + (mark.hasHead ? 10 + 3 * mark.width : 0);
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of mark.points) {
    left = Math.min(left, x);
    right = Math.max(right, x);
    top = Math.min(top, y);
    bottom = Math.max(bottom, y);
  }
  return { x: left - edge, y: top - edge, width: right - left + 2 * edge, height: bottom - top + 2 * edge };
}
export const isOverlapping = (a: DrawnBox, b: DrawnBox): boolean =>
  a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
