import { createLogger } from '../../core/logger';
import { type Answered, type getHomeBoardQuery, WidgetSelectedTab } from '../data';

export const homeLogger = createLogger('home');

/** The most that Home asks for. */
export const MAX_HOME_WIDGETS = 100;
/** How many cards a widget shows in its row. */
export const MAX_HOME_CARDS = 15;
export const HOME_CARD_WIDTH = 142;
export const HOME_CARD_HEIGHT = 210;

type Board = Answered<typeof getHomeBoardQuery>;
type BoardWidget = NonNullable<NonNullable<NonNullable<Board>['platformWidgets']>['list']>[number];

/** A widget as the board has it. */
export type WidgetRecord = Omit<BoardWidget, 'selectedTab'> &
  Partial<NonNullable<BoardWidget['unindexed']>> & {
    /** Undefined if this version of the app doesn't know the tab. */
    selectedTab?: WidgetSelectedTab;
  };

/** What every kind of widget gets. */
export interface WidgetProps {
  /** The name of its kind. */
  title: string;
  widgetData: WidgetRecord;
  /** Its place on Home, from 1. */
  widgetIndex: number;
  /** True for the last one. */
  hideDivider: boolean;
}

const tabs: readonly string[] = Object.values(WidgetSelectedTab);
export const widgetsOf = (board: Board | undefined): WidgetRecord[] =>
  (board?.platformWidgets?.list ?? []).map(({ selectedTab, ...widget }) => ({
    ...widget,
    ...widget.unindexed,
    ...(selectedTab && tabs.includes(selectedTab) && { selectedTab: selectedTab as WidgetSelectedTab }),
  }));
