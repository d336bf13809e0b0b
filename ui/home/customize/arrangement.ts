/** Functions for sorting, hiding and showing widgets. Each returns a new arrangement. */
import { DefaultWidgetRanker } from '../../../core/ranks';
import { homeLogger } from '../widgets';

export interface Place {
  readonly id: string;
  readonly weight: string;
  readonly isEnabled: boolean;
}
export interface Arrangement {
  /** The widgets that are shown come first. */
  readonly places: readonly Place[];
  /** The ids of widgets whose weight or state differs from the board. */
  readonly changed: ReadonlySet<string>;
}

export const arrange = (places: readonly Place[]): Arrangement => ({
  places: [...places.filter(({ isEnabled }) => isEnabled), ...places.filter(({ isEnabled }) => !isEnabled)],
  changed: new Set(),
});
const countShown = ({ places }: Arrangement): number => places.filter(({ isEnabled }) => isEnabled).length;

/**
 * Moves a widget by giving it a weight between those of its new neighbours. If there is none, all widgets get new weights.
 */
export function moveTo(from: Arrangement, id: string, target: number, isEnabled?: boolean): Arrangement {
  const { places, changed } = from;
  const at = places.findIndex((place) => place.id === id);
  const place = places[at];
  const to = Math.max(0, Math.min(target, places.length - 1));
  const state = isEnabled === undefined ? {} : { isEnabled };
  if (!place || (at === to && isEnabled === undefined)) return from;
  const nowChanged = new Set(changed).add(id);
  // A hidden widget may have a lower weight than the visible ones before it.
  const isInOrder = !isEnabled || (places[at - 1]?.weight ?? '') < place.weight;
  if (at === to && isInOrder)
    return {
      places: places.map((one) => (one === place ? { ...place, ...state } : one)),
      changed: nowChanged,
    };
  const [before, after] = to === at ? [at - 1, at + 1] : to < at ? [to - 1, to] : [to, to + 1];
  let weight: string;
  try {
    weight = DefaultWidgetRanker.between(
      places[before]?.weight ?? DefaultWidgetRanker.totalMin(),
      places[after]?.weight ?? DefaultWidgetRanker.totalMax(),
    );
  } catch (error) {
    homeLogger.warn('Error when attempting to rank widgets, redistributing: ', error);
    const weights = DefaultWidgetRanker.distribute(places.length);
    const spread = places.map((one, i) => ({ ...one, weight: weights[i]! }));
    // Between fresh weights there is always room.
    return moveTo({ places: spread, changed: new Set(places.map((one) => one.id)) }, id, target, isEnabled);
  }
  const others = places.filter((one) => one !== place);
  return { places: others.toSpliced(to, 0, { ...place, ...state, weight }), changed: nowChanged };
}

/** Hides a widget, which becomes the first of the hidden ones. */
export const hide = (from: Arrangement, id: string): Arrangement =>
  moveTo(from, id, countShown(from) - 1, false);
/** Shows a widget, which becomes the last of the visible ones. */
export const show = (from: Arrangement, id: string): Arrangement => moveTo(from, id, countShown(from), true);
