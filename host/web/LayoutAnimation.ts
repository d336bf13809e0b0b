import { isMotionReduced } from './motion';

/** How long a change of layout takes, as react-native's settings give it; only the length matters here. */
interface Config {
  duration?: number;
}

const easing = 'cubic-bezier(0.42, 0, 0.58, 1)';
/** Not before what moves has mostly left the place: texts over texts are a mess. */
const fadeIn = { opacity: [0, 0, 1], offset: [0, 0.5, 1] };

/** Of every view, whatever its element: a button or heading is one, too. */
const places = () =>
  new Map(
    [...document.querySelectorAll('body :not(svg *, script, style)')].map((view) => [
      view,
      view.getBoundingClientRect(),
    ]),
  );

/** Marks what is on its way to its place. */
const id = 'layout';

let begun = 0;
/**
 * Chromium shares what it has worked out for equal views. One that begins to move may get that of a view out of reach behind
 * a menu, and then takes no touches any more, unless a style makes it unlike all others.
 */
function move(view: Element, frames: PropertyIndexedKeyframes, options: KeyframeAnimationOptions): void {
  (view as HTMLElement).style.setProperty('--moved', String(++begun));
  view.animate(frames, { ...options, easing });
}

/**
 * The next change of layout moves instead of jumping: what stays glides to its new place, what is new fades in. Each
 * view is moved against the view that holds it, so that nested ones don't move twice.
 */
function configureNext({ duration = 300 }: Config, onDone?: () => void): void {
  if (isMotionReduced()) {
    onDone?.();
    return;
  }
  const before = places();
  requestAnimationFrame(() => {
    // A view that is still moving hides where it belongs.
    for (const animation of document.getAnimations()) if (animation.id === id) animation.cancel();
    const moved = new Map<Element | null, { x: number; y: number }>();
    for (const [view, now] of places()) {
      const held = moved.get(view.parentElement) ?? { x: 0, y: 0 };
      const old = before.get(view);
      if (!old) {
        moved.set(view, held);
        if (before.has(view.parentElement!)) move(view, fadeIn, { duration });
        continue;
      }
      const own = { x: old.left - now.left, y: old.top - now.top };
      moved.set(view, own);
      const x = own.x - held.x;
      const y = own.y - held.y;
      if (Math.abs(x) > 0.5 || Math.abs(y) > 0.5)
        move(view, { translate: [`${x}px ${y}px`, '0 0'] }, { duration, id });
    }
  });
  if (onDone) setTimeout(onDone, duration);
}

const Types = {
  spring: 'spring',
  linear: 'linear',
  easeInEaseOut: 'easeInEaseOut',
  easeIn: 'easeIn',
  easeOut: 'easeOut',
  keyboard: 'keyboard',
};
const Properties = { opacity: 'opacity', scaleX: 'scaleX', scaleY: 'scaleY', scaleXY: 'scaleXY' };
const create = (duration: number, type?: string, property?: string) => ({
  duration,
  create: { type, property },
  update: { type },
  delete: { type, property },
});
const Presets = {
  easeInEaseOut: create(300, 'easeInEaseOut', 'opacity'),
  linear: create(500, 'linear', 'opacity'),
  spring: create(700, 'spring', 'opacity'),
};

export const LayoutAnimation = {
  configureNext,
  create,
  Types,
  Properties,
  Presets,
  easeInEaseOut: (onDone?: () => void) => configureNext(Presets.easeInEaseOut, onDone),
  linear: (onDone?: () => void) => configureNext(Presets.linear, onDone),
  spring: (onDone?: () => void) => configureNext(Presets.spring, onDone),
  setEnabled() {},
};
