import { isMotionReduced } from './motion';

/** react-native's settings for a change of layout. Only the duration is used here. */
interface Config {
  duration?: number;
}

const easing = 'cubic-bezier(0.42, 0, 0.58, 1)';
/** New views appear when moving ones have mostly left the place, so that texts don't overlap. */
const fadeIn = { opacity: [0, 0, 1], offset: [0, 0.5, 1] };

/** The places of all views, whatever their element: buttons and headings are views, too. */
const places = () =>
  new Map(
    [...document.querySelectorAll('body :not(svg *, script, style)')].map((view) => [
      view,
      view.getBoundingClientRect(),
    ]),
  );

/** Marks animations that move a view to its new place. */
const id = 'layout';

let begun = 0;
/**
 * Chromium shares computed styles between equal views. A view that begins to move may get those of a view behind a menu,
 * which takes no touches. A style of its own prevents that.
 */
function move(view: Element, frames: PropertyIndexedKeyframes, options: KeyframeAnimationOptions): void {
  (view as HTMLElement).style.setProperty('--moved', String(++begun));
  view.animate(frames, { ...options, easing });
}

/**
 * Animates the next change of layout (FLIP): views move to their new places, and new ones fade in. Each view moves relative
 * to its parent, so that nested views don't move twice.
 */
function configureNext({ duration = 300 }: Config, onDone?: () => void): void {
  if (isMotionReduced()) {
    onDone?.();
    return;
  }
  const before = places();
  requestAnimationFrame(() => {
    // While a view is moving, its place can't be measured.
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
