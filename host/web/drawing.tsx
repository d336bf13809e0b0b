import { type CSSProperties, type PointerEvent, useEffect, useLayoutEffect, useRef } from 'react';
import {
  type Drawing,
  type DrawingViewProps,
  type DrawnLine,
  type DrawnPoint,
  LINE_HEIGHT,
  type Mark,
  type Sheet,
} from '../types';
import { upright } from './images';

const READABLE = /^image\/(?:png|jpeg|webp|gif|bmp|avif)$/;
/** Some browsers draw nothing on a larger canvas, and don't say so. */
const MOST_PIXELS = 4096 * 4096;
const QUALITY = 0.92;
/** So long after the pen was seen, a touch is the hand that holds it. */
const PEN_IS_NEAR_MS = 1000;
const fontOf = (size: number) => `600 ${size}px "Source Sans Pro", sans-serif`;

type Pen = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

function drawLine(pen: Pen, { points, width, isStraight, isTranslucent }: DrawnLine): void {
  const [first] = points;
  if (!first) return;
  /**
   * A pen that is pressed harder draws a thicker line, in steps that nobody sees. Where paths meet, what is translucent
   * would be darker.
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
      // Without any length not even a dot would be drawn.
      pen.lineTo(point[0] + 0.01, point[1]);
      continue;
    }
    if (thickness(point) !== thick) {
      pen.stroke();
      thick = thickness(point);
      begin();
    }
    // From middle to middle, around each point.
    [x, y] = [(point[0] + next[0]) / 2, (point[1] + next[1]) / 2];
    pen.quadraticCurveTo(point[0], point[1], x, y);
  }
  pen.stroke();
}

/** Around letters, so that they can be read on any picture: dark for light ones, and light for dark ones. */
function edgeOf(color: string): string {
  const [red = 0, green = 0, blue = 0] = (color.match(/\d+/g) ?? []).map(Number);
  return 3 * red + 6 * green + blue > 1500 ? 'black' : 'white';
}

/** A highlighter leaves letters on paper as black as they are; on a dark picture it would then only darken. */
const isLikeGlass = ({ picture }: Sheet): boolean => !picture;

function draw(pen: Pen, sheet: Sheet, marks = sheet.marks): void {
  pen.lineCap = 'round';
  pen.lineJoin = 'round';
  pen.textBaseline = 'middle';
  for (const mark of marks) {
    pen.strokeStyle = pen.fillStyle = mark.color;
    if ('text' in mark) {
      pen.font = fontOf(mark.size);
      pen.lineWidth = mark.size / 6;
      pen.strokeStyle = edgeOf(mark.color);
      for (const [i, line] of mark.text.split('\n').entries()) {
        const [x, y] = [mark.at[0], mark.at[1] + i * LINE_HEIGHT * mark.size];
        pen.strokeText(line, x, y);
        pen.fillText(line, x, y);
      }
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

function drawGround(pen: Pen, { width, height, picture }: Sheet): void {
  pen.clearRect(0, 0, width, height);
  pen.fillStyle = 'white';
  pen.imageSmoothingQuality = 'high';
  if (picture) pen.drawImage(picture as ImageBitmap, 0, 0, width, height);
  else pen.fillRect(0, 0, width, height);
}

/** Sizes the canvas for a sharp picture and measures in points of the sheet from then on. */
function penFor(canvas: HTMLCanvasElement, { width, height, zoom }: DrawingViewProps): Pen {
  const scale = zoom * devicePixelRatio;
  const [columns, rows] = [Math.round(width * scale), Math.round(height * scale)];
  if (canvas.width !== columns) canvas.width = columns;
  if (canvas.height !== rows) canvas.height = rows;
  const pen = canvas.getContext('2d')!;
  pen.setTransform(scale, 0, 0, scale, 0, 0);
  return pen;
}

function DrawingView(props: DrawingViewProps) {
  const { width, height, zoom, picture, marks, draft, accessibilityLabel, onStroke } = props;
  const ground = useRef<HTMLCanvasElement>(null);
  const front = useRef<HTMLCanvasElement>(null);
  /** What the lower canvas shows, so that most of the time one mark is added to it. */
  const drawn = useRef<{ on: string; picture: unknown; marks: readonly Mark[] }>(undefined);

  useLayoutEffect(() => {
    const on = [width, height, zoom, devicePixelRatio].join();
    const pen = penFor(ground.current!, props);
    const last = drawn.current;
    const isSame = last?.on === on && last.picture === picture;
    const known = isSame && last.marks.every((mark, i) => mark === marks[i]) ? last.marks.length : 0;
    if (!known) drawGround(pen, props);
    draw(pen, props, marks.slice(known));
    drawn.current = { on, picture, marks };
  });
  useLayoutEffect(() => {
    const pen = penFor(front.current!, props);
    pen.clearRect(0, 0, width, height);
    if (draft) draw(pen, props, [draft]);
  });

  /**
   * No click follows, which would hit what a tap may have opened; nor does the browser see a push in a quick stroke, which
   * would swallow the next tap on a tool. React's own listener comes too late to say so.
   */
  const sheet = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const hold = (event: TouchEvent) => event.preventDefault();
    const { current } = sheet;
    current?.addEventListener('touchstart', hold, { passive: false });
    return () => current?.removeEventListener('touchstart', hold);
  }, []);

  const active = useRef<{ id: number; isPen: boolean }>(undefined);
  const penSeen = useRef(Number.NEGATIVE_INFINITY);
  const pointsOf = (event: PointerEvent): DrawnPoint[] => {
    const { left, top } = event.currentTarget.getBoundingClientRect();
    const { nativeEvent } = event;
    const all = nativeEvent.getCoalescedEvents?.() ?? [];
    return (all.length ? all : [nativeEvent]).map(({ clientX, clientY, pressure, pointerType }) => {
      const [x, y] = [(clientX - left) / zoom, (clientY - top) / zoom];
      return pointerType === 'pen' ? [x, y, pressure] : [x, y];
    });
  };
  const begin = (event: PointerEvent) => {
    const isPen = event.pointerType === 'pen';
    const isHand = event.pointerType === 'touch' && event.timeStamp - penSeen.current < PEN_IS_NEAR_MS;
    if (event.button !== 0 || isHand || (active.current && (active.current.isPen || !isPen))) return;
    // The hand came down before the pen did.
    if (active.current) onStroke('cancel', []);
    active.current = { id: event.pointerId, isPen };
    event.currentTarget.setPointerCapture(event.pointerId);
    onStroke('begin', pointsOf(event));
  };
  const go = (event: PointerEvent, phase: 'move' | 'end' | 'cancel') => {
    if (event.pointerType === 'pen') penSeen.current = event.timeStamp;
    if (event.pointerId !== active.current?.id) return;
    if (phase !== 'move') active.current = undefined;
    onStroke(phase, phase === 'cancel' ? [] : pointsOf(event));
  };
  const size = { width: width * zoom, height: height * zoom };
  const isMarker = draft && 'points' in draft && draft.isTranslucent && isLikeGlass(props);
  return (
    <div
      ref={sheet}
      role="img"
      aria-label={accessibilityLabel}
      style={{ ...styles.sheet, ...size }}
      onPointerDown={begin}
      onPointerMove={(event) => go(event, 'move')}
      onPointerUp={(event) => go(event, 'end')}
      onPointerCancel={(event) => go(event, 'cancel')}
    >
      <canvas ref={ground} style={{ ...styles.layer, ...size }} />
      <canvas
        ref={front}
        style={{ ...styles.layer, ...size, mixBlendMode: isMarker ? 'multiply' : 'normal' }}
      />
    </div>
  );
}

const styles = {
  // A finger draws, so it neither scrolls nor goes back.
  sheet: { position: 'relative', isolation: 'isolate', touchAction: 'none', cursor: 'crosshair' },
  layer: { position: 'absolute', left: 0, top: 0, pointerEvents: 'none' },
} satisfies Record<string, CSSProperties>;

export const drawing: Drawing = {
  View: DrawingView,
  canOpen: (mime) => READABLE.test(mime),
  textWidth(text, size) {
    const pen = new OffscreenCanvas(1, 1).getContext('2d')!;
    pen.font = fontOf(size);
    return pen.measureText(text).width;
  },
  openPicture: (file) => upright(new Blob([file as Uint8Array<ArrayBuffer>])),
  async write(sheet, { scale: wanted, mime: type }) {
    const { width, height } = sheet;
    const scale = Math.min(wanted, Math.sqrt(MOST_PIXELS / (width * height)));
    const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale));
    const pen = canvas.getContext('2d')!;
    pen.scale(canvas.width / width, canvas.height / height);
    drawGround(pen, sheet);
    draw(pen, sheet);
    const file = await canvas.convertToBlob({ type, quality: QUALITY });
    return {
      bytes: new Uint8Array(await file.arrayBuffer()),
      mime: file.type,
      width: canvas.width,
      height: canvas.height,
    };
  },
};
