/** What the home board is made of. Its names are wire values, and its numbers are part of ids. */
import { InvalidParameterError } from '../../core/errors';
import { names } from '../../core/names';
import { DeterministicIdGenerator } from '../deterministicIds';
import { ClientVantleTypes } from '../vantle';

export const BoardEntityTypes = names('Board', 'Widget', 'WidgetContentConflict');
export const FormFactor = names('Mobile', 'Desktop');
export type FormFactor = keyof typeof FormFactor;
export const WidgetType = names(
  ...(['Clipped', 'Notebooks', 'Notes', 'OnboardingChecklist', 'Pinned'] as const),
  ...(['ScratchPad', 'Shortcuts', 'Tags', 'Calendar', 'Tasks'] as const),
);
export type WidgetType = keyof typeof WidgetType;
export const widgetTypes: readonly WidgetType[] = Object.values(WidgetType);
/**
 * Each number becomes part of a widget's id, so changing one would give the widgets that exist
 * other ids, and using one twice would make two types share an id. The string index hides a type
 * without a number from the compiler; `formDeterministicBoardIdParts` throws for it at run time.
 */
export const widgetTypeNumberMap: Readonly<Record<string, number>> = {
  Clipped: 0,
  Notebooks: 1,
  Notes: 2,
  OnboardingChecklist: 3,
  Pinned: 4,
  ScratchPad: 5,
  Shortcuts: 6,
  Tags: 7,
  Calendar: 8,
  Tasks: 9,
};
export const CommonTabs = names('Recent', 'Suggested');
export const ClippedTabs = names('WebClips', 'Emails', 'Images', 'Audio', 'Documents');
export const AllTabsValues = [...Object.values(CommonTabs), ...Object.values(ClippedTabs)] as const;
export const DesktopLayout = names('ThreeColumnFlex');
export const desktopLayouts = Object.values(DesktopLayout);
export const MobileLayout = names('SingleColumnStack');
export const mobileLayouts = Object.values(MobileLayout);
export const BoardType = names('Home');
export type BoardType = keyof typeof BoardType;
export const boardTypes = Object.values(BoardType);
/**
 * These numbers go into the ids of the board and of its widgets as well.
 */
export const boardTypeNumberMap: Readonly<Record<string, number>> = { Home: 0 };
/**
 * The values, not the keys, look up the upgrade steps and form the board's version field:
 * `calendar` is stored under `calendarVersion`.
 */
export const Feature = { Calendar: 'calendar', Tasks: 'tasks' } as const;
export type Feature = (typeof Feature)[keyof typeof Feature];

/** What `widgetCustomize` may change. */
export const widgetCustomizeFields = {
  isEnabled: 'boolean',
  desktopSortWeight: 'string',
  desktopWidth: 'number',
  mobileSortWeight: 'string',
  noteToUnpin: 'ID',
  noteToPin: 'ID',
} as const;

export interface Placement {
  panelKey?: string | null;
  /** A rank: widgets stand in the order of these texts. */
  sortWeight: string;
  /** In columns. */
  width: number;
  height: number;
}

// ---------------------------------------------------------------------------------------------- ids

const { BOARD, WIDGET } = ClientVantleTypes.EntityType;
/** A person's home board and its usual widgets have the same ids on every device. */
export const BoardDeterministicIdGenerator = new DeterministicIdGenerator({ Board: BOARD, Widget: WIDGET });

interface Segment {
  parts: readonly number[];
}
/**
 * Gives the numbers from which an id is made, the widget's segment before that of its board. Tasks
 * at index 0 on the first home board gives [9, 0] and then [0, 0]; without a widget type only [0,
 * 0] is left, and `widgetIndex` has no effect.
 */
export function formDeterministicBoardIdParts(
  boardType: string = BoardType.Home,
  boardIndex = 0,
  widgetType: string | null = null,
  widgetIndex = 0,
): Segment[] {
  const board = boardTypeNumberMap[boardType];
  // Compared with undefined because 0 is a valid number, that of Home here and of Clipped below.
  if (board === undefined) throw new InvalidParameterError('BoardType not mapped to number');
  const ofBoard = { parts: [board, boardIndex] };
  if (widgetType === null) return [ofBoard];
  const widget = widgetTypeNumberMap[widgetType];
  if (widget === undefined) throw new InvalidParameterError('WidgetType not mapped to number');
  return [{ parts: [widget, widgetIndex] }, ofBoard];
}
/**
 * The board index stays 0, so one user has one home board id.
 */
export const homeBoardID = (userID: number): string =>
  BoardDeterministicIdGenerator.createId({
    entityType: BoardEntityTypes.Board,
    userID,
    leadingSegments: formDeterministicBoardIdParts(),
  });
/**
 * For one user, two widgets of one type differ only by `widgetIndex`, which
 * `generateDefaultLayout` counts from 0 in layout order.
 */
export const homeWidgetID = (userID: number, widgetType: string, widgetIndex = 0): string =>
  BoardDeterministicIdGenerator.createId({
    entityType: BoardEntityTypes.Widget,
    userID,
    leadingSegments: formDeterministicBoardIdParts(BoardType.Home, 0, widgetType, widgetIndex),
  });
