import { createMeasurement, endMeasurement, MetricLevel, MetricName } from '../data';
import type { PictureAddress } from './background/HomePicture';
import type { WidgetRecord } from './widgets';

const measured = [
  MetricName.HomeRecentNotesAggregatedLoad,
  MetricName.HomeRecentNotebooksAggregatedLoad,
  MetricName.HomeScratchpadAggregatedLoad,
  MetricName.HomePinnedNoteAggregatedLoad,
  MetricName.HomeRecentCapturedAggregatedLoad,
  MetricName.HomeTagsAggregatedLoad,
  MetricName.HomeShortcutsAggregatedLoad,
] as const;
export type WidgetMetric = (typeof measured)[number];

export interface HomeState {
  /** The background that the user is trying out. */
  tempBgImage: PictureAddress | null;
  /** The background that was saved last. It is shown until the board's own address has changed from `insteadOf`. */
  savedBgImage: { picture: PictureAddress; insteadOf: string | null | undefined } | null;
  isScrolling: boolean;
  scrollOffsetY: number;
  /** Hints shown during this visit. */
  numFleTooltipsShown: number;
  /** All that this app can show, hidden ones too, in the board's order. */
  sortedWidgets: readonly WidgetRecord[];
  /** The time since which the user has been waiting for the widgets. */
  homeInitialRenderTime: number | null;
  metricsCompleted: Readonly<Record<WidgetMetric, boolean>>;
}

export const initialHomeState: HomeState = {
  tempBgImage: null,
  savedBgImage: null,
  isScrolling: false,
  scrollOffsetY: 0,
  numFleTooltipsShown: 0,
  sortedWidgets: [],
  homeInitialRenderTime: null,
  metricsCompleted: Object.fromEntries(measured.map((name) => [name, false])) as Record<
    WidgetMetric,
    boolean
  >,
};

/** The field that each action replaces. */
const fieldOf = {
  SetTempBgImage: 'tempBgImage',
  SetSavedBgImage: 'savedBgImage',
  SetIsScrolling: 'isScrolling',
  SetScrollOffsetY: 'scrollOffsetY',
  SetNumFLETooltipsShown: 'numFleTooltipsShown',
  SetSortedWidgets: 'sortedWidgets',
  SetHomeInitialRenderTime: 'homeInitialRenderTime',
} as const satisfies Record<string, keyof HomeState>;
type Replacing = typeof fieldOf;

export type HomeAction =
  | { [T in keyof Replacing]: { type: T; value: HomeState[Replacing[T]] } }[keyof Replacing]
  /** A widget has shown its content for the first time. */
  | { type: 'SetWidgetLoaded'; value: WidgetMetric };

export function homeContextReducer(state: HomeState, action: HomeAction): HomeState {
  if (action.type !== 'SetWidgetLoaded') {
    const field = fieldOf[action.type];
    return field && !Object.is(state[field], action.value) ? { ...state, [field]: action.value } : state;
  }
  if (state.metricsCompleted[action.value]) return state;
  const metricsCompleted = { ...state.metricsCompleted, [action.value]: true };
  const { homeInitialRenderTime: start } = state;
  if (start !== null && Object.values(metricsCompleted).every(Boolean))
    endMeasurement(
      createMeasurement(MetricName.HomeAllWidgetsLoad, start, undefined, undefined, MetricLevel.Prod),
    );
  return { ...state, metricsCompleted };
}
