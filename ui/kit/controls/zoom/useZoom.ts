import { useEffect, useMemo, useRef, useState } from 'react';
import { Animated, type LayoutChangeEvent, type View, type ViewStyle } from 'react-native';
import { useLatest } from '../../../base/timing';
import { useNativeDriver } from '../../animation';
import {
  type Box,
  type Extent,
  enlarged,
  keptIn,
  type Place,
  type Size,
  scaleFor,
  startOf,
  type Zoom,
} from './zoom';

export interface ZoomOptions {
  /** The content's own size. */
  content: Size;
  /** The area that the content must always fill. By default, the whole view. */
  frame?: ((room: Size) => Box) | undefined;
  /** What is seen at first. */
  start?: Extent;
  /** A different position at the start. `start` is then used for the key "0" and for a second double tap. */
  begin?: ((room: Size) => Zoom) | undefined;
  /** The smallest size. By default, that at the start. */
  smallest?: Extent;
  /** How many times its first size it can get. */
  largest?: number;
  /** With 2, one finger or the mouse is left to the content, for example for drawing. */
  fingers?: 1 | 2;
  /** Whether it is within a view that scrolls sideways. As long as nothing is enlarged, a single finger scrolls that. */
  isInScroller?: boolean;
  /** What a mouse wheel does. With the control key, and with two fingers on a touchpad, it always enlarges. */
  wheel?: 'enlarge' | 'move';
  /** Called when a second finger touches the screen. Cancel whatever the first one has begun. */
  onTakeOver?: () => void;
  /** Tells where on the content. */
  onTap?: (at: Place) => void;
}

/** If a finger moves less than this, it is a tap. */
const TAP_PX = 8;
const DOUBLE_TAP_MS = 300;
const DOUBLE_TAP_FACTOR = 2.5;
const KEY_STEP_PX = 60;
const KEY_FACTOR = 1.25;
/** For this long after the pen was near the screen, touches come from the hand that holds it. */
const PEN_IS_NEAR_MS = 1000;
/** In points per millisecond. If the finger was slower before it was lifted, the content stops at once. */
const SLOWEST_FLING = 0.2;

/**
 * Moves and enlarges something by fingers, mouse, wheel and keys. Apply `view` to a `View` that has a size, and draw the
 * content at the position in `zoom`. `ZoomableView` does that for ordinary content.
 */
export function useZoom(options: ZoomOptions) {
  const { content, start = 'fit', smallest = start, largest = 8 } = options;
  const element = useRef<View>(null);
  const [room, setRoom] = useState<Size>();
  /** Undefined until the user has moved the picture. Until then, the start position adapts when the phone is turned. */
  const [wanted, setWanted] = useState<Zoom>();
  const [isMoving, setMoving] = useState(false);

  const frame = room && (options.frame?.(room) ?? { x: 0, y: 0, ...room });
  const limit = (next: Zoom, around: Place = { x: 0, y: 0 }): Zoom => {
    if (!frame) return next;
    const least = scaleFor(smallest, content, frame);
    const most = Math.max(least, scaleFor(start, content, frame) * largest);
    const scale = Math.min(most, Math.max(least, next.scale));
    return keptIn(frame, content, scale === next.scale ? next : enlarged(next, scale, around));
  };
  const first = room && options.begin?.(room);
  const zoom = frame && (wanted || first ? limit(wanted ?? first!) : startOf(start, content, frame));

  const isEnlarged = !!zoom && !!frame && zoom.scale > scaleFor(start, content, frame) * 1.01;
  const isScrolled = options.isInScroller === true && !isEnlarged;

  const latest = useLatest({ ...options, start, room, place: frame, limit, isEnlarged, isScrolled });
  /** Several events may arrive before the next drawing. */
  const current = useRef(zoom);
  current.current = zoom;

  const actions = useMemo(() => {
    let running: Animated.CompositeAnimation | undefined;
    const go = (next: Zoom, around?: Place) => {
      current.current = latest.current.limit(next, around);
      setWanted(current.current);
    };
    const stop = () => {
      running?.stop();
      running = undefined;
    };
    const run = (
      make: (value: Animated.Value) => Animated.CompositeAnimation,
      step: (at: number) => void,
    ) => {
      stop();
      const value = new Animated.Value(0);
      value.addListener(({ value: at }) => step(at));
      setMoving(true);
      const animation = make(value);
      running = animation;
      animation.start(() => {
        value.removeAllListeners();
        if (running !== animation) return;
        running = undefined;
        setMoving(false);
      });
    };
    return {
      go,
      stop,
      /** Moves smoothly to another position. */
      show(next: Zoom) {
        const from = current.current;
        if (!from) return;
        const to = latest.current.limit(next);
        run(
          (value) => Animated.timing(value, { toValue: 1, duration: 200, useNativeDriver }),
          (at) => {
            const between = (key: keyof Zoom) => from[key] + (to[key] - from[key]) * at;
            go({ x: between('x'), y: between('y'), scale: between('scale') });
          },
        );
      },
      /** Returns to the start, or shows another extent. */
      reset(extent: Extent = latest.current.start) {
        const { place, content } = latest.current;
        if (place) actions.show(startOf(extent, content, place));
      },
      enlarge(factor: number, around?: Place) {
        const { current: from } = current;
        const { room } = latest.current;
        if (!from || !room) return;
        const at = around ?? { x: room.width / 2, y: room.height / 2 };
        go(enlarged(from, from.scale * factor, at), at);
      },
      fling(speed: Place) {
        const from = current.current;
        const velocity = Math.hypot(speed.x, speed.y);
        if (!from || velocity < SLOWEST_FLING) return setMoving(false);
        run(
          (value) => Animated.decay(value, { velocity, deceleration: 0.997, useNativeDriver }),
          (way) => {
            const [x, y] = [speed.x / velocity, speed.y / velocity];
            go({ ...from, x: from.x + x * way, y: from.y + y * way });
          },
        );
      },
    };
  }, [latest]);
  useEffect(() => actions.stop, [actions]);
  useEffect(() => {
    const view = element.current as unknown as HTMLElement | null;
    return view ? followFingers(view, { latest, current, setMoving, ...actions }) : undefined;
  }, [latest, actions]);

  const { show, reset, enlarge } = actions;
  return {
    /** Absent until the view has been laid out. */
    zoom,
    frame,
    /** While this is true, content that is slow to draw should only be moved. */
    isMoving,
    /** Whether it is larger than at the start. */
    isEnlarged,
    show,
    reset,
    enlarge,
    view: {
      ref: element,
      tabIndex: 0 as const,
      onLayout: ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
        const next = { width: layout.width, height: layout.height };
        if (!next.width || !next.height) return;
        const { room: last, place: from } = latest.current;
        // If the width of the window changes, show as much of the content as before, even if the phone is turned back.
        if (last && from && last.width !== next.width) {
          const to = options.frame?.(next) ?? { x: 0, y: 0, ...next };
          const factor = scaleFor(start, content, to) / scaleFor(start, content, from);
          setWanted(
            (zoom) =>
              zoom && {
                x: to.x + (zoom.x - from.x) * factor,
                y: to.y + (zoom.y - from.y) * factor,
                scale: zoom.scale * factor,
              },
          );
        }
        setRoom(next);
        // It may have been measured when the keyboard had changed the window and the app hadn't followed yet. Then no other
        // event comes.
        requestAnimationFrame(() => {
          const { offsetWidth, offsetHeight } = (element.current ?? {}) as Partial<HTMLElement>;
          if (offsetWidth === next.width && offsetHeight && offsetHeight !== next.height)
            setRoom({ ...next, height: offsetHeight });
        });
      },
      style: { overflow: 'hidden', touchAction: isScrolled ? 'pan-x' : 'none' } as ViewStyle,
    },
  };
}

interface Deps {
  latest: {
    readonly current: ZoomOptions & {
      start: Extent;
      place: Box | undefined;
      isEnlarged: boolean;
      isScrolled: boolean;
    };
  };
  current: { readonly current: Zoom | undefined };
  setMoving(isMoving: boolean): void;
  go(next: Zoom, around?: Place): void;
  stop(): void;
  show(next: Zoom): void;
  reset(): void;
  enlarge(factor: number, around?: Place): void;
  fling(speed: Place): void;
}
type Finger = Place & { isTouch: boolean };

function followFingers(view: HTMLElement, deps: Deps): () => void {
  const { latest, current, setMoving, go, stop, show, reset, enlarge, fling } = deps;
  const fingers = new Map<number, Finger>();
  /** The place of the first finger, as long as this may be a tap. */
  let tap: Place | undefined;
  let lastTap = { x: 0, y: 0, time: Number.NEGATIVE_INFINITY };
  let penSeen = Number.NEGATIVE_INFINITY;
  let speed = { x: 0, y: 0, time: 0 };

  const placeOf = ({ clientX, clientY }: MouseEvent): Place => {
    const { left, top } = view.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  };
  const grip = () => {
    const [first, second = first] = [...fingers.values()];
    if (!first || !second) return null;
    return {
      at: { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 },
      distance: Math.hypot(first.x - second.x, first.y - second.y),
    };
  };
  const isOurs = () => {
    const { fingers: wanted = 1, isScrolled } = latest.current;
    return fingers.size >= (isScrolled ? 2 : wanted);
  };

  const down = (event: PointerEvent) => {
    const isPen = event.pointerType === 'pen';
    if (isPen) penSeen = event.timeStamp;
    const isForContent = latest.current.fingers === 2;
    const isHand = event.timeStamp - penSeen < PEN_IS_NEAR_MS;
    if (event.button !== 0 || (isForContent && (isHand || event.pointerType !== 'touch'))) return;
    stop();
    fingers.set(event.pointerId, { ...placeOf(event), isTouch: event.pointerType === 'touch' });
    speed = { x: 0, y: 0, time: event.timeStamp };
    tap = fingers.size === 1 ? placeOf(event) : undefined;
    if (fingers.size !== 2) return;
    latest.current.onTakeOver?.();
    setMoving(true);
  };
  const move = (event: PointerEvent) => {
    if (event.pointerType === 'pen') penSeen = event.timeStamp;
    const finger = fingers.get(event.pointerId);
    const zoom = current.current;
    const before = grip();
    if (!finger || !zoom || !before) return;
    const place = placeOf(event);
    if (tap) {
      if (Math.hypot(place.x - tap.x, place.y - tap.y) < TAP_PX) return;
      tap = undefined;
      if (isOurs()) {
        // Prevents that the button below the finger is pressed.
        view.setPointerCapture(event.pointerId);
        setMoving(true);
      }
    }
    Object.assign(finger, place);
    const after = grip()!;
    if (!isOurs()) return;
    const scale = before.distance ? (zoom.scale * after.distance) / before.distance : zoom.scale;
    go(enlarged(zoom, scale, before.at, after.at), after.at);
    const time = Math.max(1, event.timeStamp - speed.time);
    const towards = (to: number, from: number) => (to - from) / time;
    speed = {
      x: 0.3 * speed.x + 0.7 * towards(after.at.x, before.at.x),
      y: 0.3 * speed.y + 0.7 * towards(after.at.y, before.at.y),
      time: event.timeStamp,
    };
  };
  const tapped = (at: Place, time: number) => {
    const zoom = current.current;
    const { fingers: wanted, isEnlarged, onTap } = latest.current;
    if (!zoom || wanted === 2) return;
    onTap?.({ x: (at.x - zoom.x) / zoom.scale, y: (at.y - zoom.y) / zoom.scale });
    const isSecond =
      time - lastTap.time < DOUBLE_TAP_MS && Math.hypot(at.x - lastTap.x, at.y - lastTap.y) < 4 * TAP_PX;
    lastTap = { ...at, time: isSecond ? Number.NEGATIVE_INFINITY : time };
    if (!isSecond) return;
    if (isEnlarged) reset();
    else show(enlarged(zoom, zoom.scale * DOUBLE_TAP_FACTOR, at));
  };
  const up = (event: PointerEvent) => {
    const wasOurs = isOurs();
    if (!fingers.delete(event.pointerId)) return;
    if (tap && event.type === 'pointerup') tapped(tap, event.timeStamp);
    const isFling = wasOurs && !tap && fingers.size === 0 && event.timeStamp - speed.time < 60;
    tap = undefined;
    if (isFling && event.type === 'pointerup') fling(speed);
    else if (wasOurs && !isOurs()) setMoving(false);
    // Continue with the remaining finger from its position, so that nothing jumps.
    speed = { x: 0, y: 0, time: event.timeStamp };
  };

  // Otherwise the browser would scroll as well.
  const hold = (event: TouchEvent) => {
    if (event.touches.length > 1 && event.cancelable) event.preventDefault();
  };

  let wheelRests: ReturnType<typeof setTimeout> | undefined;
  const wheel = (event: WheelEvent) => {
    const zoom = current.current;
    const isSideways = Math.abs(event.deltaX) > Math.abs(event.deltaY);
    if (!zoom || (latest.current.isScrolled && isSideways)) return;
    event.preventDefault();
    stop();
    setMoving(true);
    clearTimeout(wheelRests);
    wheelRests = setTimeout(() => setMoving(false), 150);
    // Some mice report lines.
    const unit = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 16 : 1;
    if (event.ctrlKey || event.metaKey || (latest.current.wheel ?? 'enlarge') === 'enlarge') {
      // A touchpad sends many small steps, and a mouse few large ones.
      const step = Math.max(-50, Math.min(50, event.deltaY * unit));
      enlarge(Math.exp(-step * (event.ctrlKey ? 0.01 : 0.004)), placeOf(event));
      return;
    }
    const [x, y] = event.shiftKey && !event.deltaX ? [event.deltaY, 0] : [event.deltaX, event.deltaY];
    go({ ...zoom, x: zoom.x - x * unit, y: zoom.y - y * unit });
  };

  const key = (event: KeyboardEvent) => {
    const zoom = current.current;
    if (!zoom || event.target !== view || event.ctrlKey || event.metaKey || event.altKey) return;
    const page = view.clientHeight * 0.9;
    const moves: Record<string, [x: number, y: number]> = {
      ArrowLeft: [KEY_STEP_PX, 0],
      ArrowRight: [-KEY_STEP_PX, 0],
      ArrowUp: [0, KEY_STEP_PX],
      ArrowDown: [0, -KEY_STEP_PX],
      PageUp: [0, page],
      PageDown: [0, -page],
      Home: [0, Number.POSITIVE_INFINITY],
      End: [0, Number.NEGATIVE_INFINITY],
    };
    const way = moves[event.key];
    if (way && latest.current.isScrolled) return;
    if (way) go({ ...zoom, x: zoom.x + way[0], y: zoom.y + way[1] });
    else if (event.key === '+' || event.key === '=') enlarge(KEY_FACTOR);
    else if (event.key === '-') enlarge(1 / KEY_FACTOR);
    else if (event.key === '0') reset();
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  const end = new AbortController();
  const { signal } = end;
  view.addEventListener('pointerdown', down, { signal });
  view.addEventListener('pointermove', move, { signal });
  view.addEventListener('pointerup', up, { signal });
  view.addEventListener('pointercancel', up, { signal });
  view.addEventListener('touchstart', hold, { signal, passive: false });
  view.addEventListener('touchmove', hold, { signal, passive: false });
  view.addEventListener('wheel', wheel, { signal, passive: false });
  view.addEventListener('keydown', key, { signal });
  return () => {
    clearTimeout(wheelRests);
    end.abort();
  };
}
