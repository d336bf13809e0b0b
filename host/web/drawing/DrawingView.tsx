import { type CSSProperties, type PointerEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import type { DrawingViewProps, DrawnPoint, Mark } from '../../types';
import { drawGround, drawMarks, isLikeGlass, isOverlapping, type Pen, reachOf } from './paint';

/** For this long after the pen was used, touches are taken for the hand that holds it. */
const PEN_IS_NEAR_MS = 1000;
/** While the sheet is being moved, it is drawn again at most this often. */
const REDRAW_MS = 100;

type Zoom = DrawingViewProps['zoom'];

/** Makes the canvas as sharp as the screen, and sets its units to points of the sheet. */
function penFor(canvas: HTMLCanvasElement, { x, y, scale }: Zoom): Pen {
  const { clientWidth, clientHeight } = canvas;
  const [columns, rows] = [clientWidth * devicePixelRatio, clientHeight * devicePixelRatio].map(Math.round);
  if (canvas.width !== columns) canvas.width = columns!;
  if (canvas.height !== rows) canvas.height = rows!;
  const pen = canvas.getContext('2d')!;
  const sharp = devicePixelRatio;
  pen.setTransform(1, 0, 0, 1, 0, 0);
  pen.globalCompositeOperation = 'source-over';
  pen.setTransform(scale * sharp, 0, 0, scale * sharp, x * sharp, y * sharp);
  return pen;
}
function clear(pen: Pen): void {
  pen.save();
  pen.setTransform(1, 0, 0, 1, 0, 0);
  pen.clearRect(0, 0, pen.canvas.width, pen.canvas.height);
  pen.restore();
}
/** Draws only what is on the sheet and visible. */
function drawSeen(
  pen: Pen,
  canvas: HTMLCanvasElement,
  props: DrawingViewProps,
  marks: readonly Mark[],
): void {
  const { zoom, width, height } = props;
  const seen = {
    x: -zoom.x / zoom.scale,
    y: -zoom.y / zoom.scale,
    width: canvas.clientWidth / zoom.scale,
    height: canvas.clientHeight / zoom.scale,
  };
  pen.save();
  pen.beginPath();
  pen.rect(0, 0, width, height);
  pen.clip();
  drawMarks(
    pen,
    props,
    marks.filter((mark) => isOverlapping(reachOf(mark), seen)),
  );
  pen.restore();
}

export function DrawingView(props: DrawingViewProps) {
  const {
    width,
    height,
    zoom,
    isMoving,
    picture,
    view,
    marks,
    drafts = [],
    accessibilityLabel,
    onStroke,
  } = props;
  const ground = useRef<HTMLCanvasElement>(null);
  const front = useRef<HTMLCanvasElement>(null);
  /** What the lower canvas shows. Usually only one mark has to be added to it. */
  const drawn = useRef<{
    on: string;
    zoom: Zoom;
    time: number;
    picture: unknown;
    view: unknown;
    marks: readonly Mark[];
  }>(undefined);

  useLayoutEffect(() => {
    const canvas = ground.current!;
    const { clientWidth, clientHeight, style } = canvas;
    const on = [
      width,
      height,
      zoom.x,
      zoom.y,
      zoom.scale,
      devicePixelRatio,
      clientWidth,
      clientHeight,
    ].join();
    const last = drawn.current;
    const isSame = last?.on === on && last.picture === picture && last.view === view;
    if (isMoving && !isSame && last && last.marks === marks && performance.now() - last.time < REDRAW_MS) {
      const grown = zoom.scale / last.zoom.scale;
      style.transform = `translate(${zoom.x - last.zoom.x * grown}px, ${zoom.y - last.zoom.y * grown}px) scale(${grown})`;
      return;
    }
    const known = isSame && last.marks.every((mark, i) => mark === marks[i]) ? last.marks.length : 0;
    if (isSame && known === marks.length && known) return;
    const pen = penFor(canvas, zoom);
    if (!known) {
      clear(pen);
      if (!props.isClear) drawGround(pen, props);
    }
    drawSeen(pen, canvas, props, marks.slice(known));
    style.transform = '';
    drawn.current = { on, zoom, time: performance.now(), picture, view, marks };
  });
  useLayoutEffect(() => {
    const pen = penFor(front.current!, zoom);
    clear(pen);
    if (drafts.length) drawSeen(pen, front.current!, props, drafts);
  });

  /**
   * Keeps the browser from sending a click, which would hit whatever a tap has opened, and from taking a quick stroke for a
   * swipe. React's own listener can't do that.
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
      const [x, y] = [(clientX - left - zoom.x) / zoom.scale, (clientY - top - zoom.y) / zoom.scale];
      return pointerType === 'pen' ? [x, y, pressure] : [x, y];
    });
  };
  const begin = (event: PointerEvent) => {
    const isPen = event.pointerType === 'pen';
    const isHand = event.pointerType === 'touch' && event.timeStamp - penSeen.current < PEN_IS_NEAR_MS;
    if (event.button !== 0 || isHand || (active.current && (active.current.isPen || !isPen))) return;
    // The hand touched the screen before the pen did.
    if (active.current) onStroke('cancel', []);
    active.current = { id: event.pointerId, isPen };
    event.currentTarget.setPointerCapture(event.pointerId);
    onStroke('begin', pointsOf(event));
  };
  const go = (event: PointerEvent, phase: 'move' | 'end' | 'cancel') => {
    if (event.pointerType === 'pen') penSeen.current = event.timeStamp;
    if (event.pointerId !== active.current?.id) return;
    if (phase !== 'move') active.current = undefined;
    // Drawing at once shows the line one frame earlier.
    flushSync(() => onStroke(phase, phase === 'cancel' ? [] : pointsOf(event)));
  };
  const isMarker = isLikeGlass(props) && drafts.some((mark) => 'points' in mark && mark.isTranslucent);
  return (
    <div
      ref={sheet}
      role="img"
      aria-label={accessibilityLabel}
      style={styles.sheet}
      onPointerDown={begin}
      onPointerMove={(event) => go(event, 'move')}
      onPointerUp={(event) => go(event, 'end')}
      onPointerCancel={(event) => go(event, 'cancel')}
    >
      <canvas ref={ground} style={styles.layer} />
      <canvas ref={front} style={{ ...styles.layer, mixBlendMode: isMarker ? 'multiply' : 'normal' }} />
    </div>
  );
}

const styles = {
  // A finger draws here, so the browser mustn't scroll or go back.
  sheet: { position: 'absolute', inset: 0, isolation: 'isolate', touchAction: 'none', cursor: 'crosshair' },
  layer: {
    position: 'absolute',
    left: 0,
    top: 0,
    width: '100%',
    height: '100%',
    transformOrigin: '0 0',
    pointerEvents: 'none',
  },
} satisfies Record<string, CSSProperties>;
