import {
  IndexOrderType,
  UserPreferenceKeys as Keys,
  RemindersListSortOption as Reminder,
  SharedWithMeListSortOption as Shared,
  SpaceListSortOption as Space,
  SpaceSortOption,
  type UserPreferenceKeys,
} from '../../data';
import { textsOf } from '../../i18n';

const { Asc, Desc } = IndexOrderType;

/** How one kind of list is sorted: what there is to choose, and where the choice is stored. */
interface SortObject {
  sortKey: UserPreferenceKeys;
  orderOption: UserPreferenceKeys;
  rowTitles(option: number): string;
  sortOptions: readonly { key: number }[];
  /** The order that a pressed row begins with. Until one is pressed, the default setting holds. */
  defaultOrder(option: number): IndexOrderType;
}

const titles =
  <Key>(text: (key: Key) => string, keys: Partial<Record<number, Key>>, otherwise: Key) =>
  (option: number) =>
    text(keys[option] ?? otherwise);
/** Choices in the order of their rows. */
const choices = (...rows: readonly (readonly [option: number, order: IndexOrderType])[]) => ({
  sortOptions: rows.map(([key]) => ({ key })),
  defaultOrder: (option: number) => rows.find(([key]) => key === option)?.[1] ?? Desc,
});
const titleAndDates = choices([Space.Title, Asc], [Space.DateUpdated, Desc], [Space.DateCreated, Desc]);

const dates = {
  [Space.DateCreated]: 'sortOptionDateCreated',
  [Space.DateUpdated]: 'sortOptionDateUpdated',
} as const;

const sortObjects = {
  spaceList: {
    sortKey: Keys.SpaceListSortOption,
    orderOption: Keys.SpaceListIsAscendingSortOrder,
    rowTitles: titles(textsOf('SpaceList'), dates, 'sortOptionTitle'),
    ...titleAndDates,
  },
  spaceDirectory: {
    sortKey: Keys.WorkspaceDirectorySortOption,
    orderOption: Keys.WorkspaceDirectoryIsAscendingSortOrder,
    rowTitles: titles(textsOf('SpaceDirectory'), dates, 'sortOptionTitle'),
    ...titleAndDates,
  },
  space: {
    sortKey: Keys.SpaceSortOption,
    orderOption: Keys.SpaceIsAscendingSortOrder,
    rowTitles: titles(
      textsOf('Spaces'),
      { [SpaceSortOption.DateCreated]: 'sortOptionDateCreated', [SpaceSortOption.Title]: 'sortOptionTitle' },
      'sortOptionDateUpdated',
    ),
    ...titleAndDates,
  },
  reminderList: {
    sortKey: Keys.RemindersListSortOption,
    orderOption: Keys.RemindersListIsAscendingSortOrder,
    rowTitles: titles(
      textsOf('ReminderList'),
      {
        [Reminder.ReminderDate]: 'reminderDateSort',
        [Reminder.DateCreated]: 'dateCreatedSort',
        [Reminder.DateUpdated]: 'dateUpdateSort',
      },
      'titleSort',
    ),
    ...choices(
      [Reminder.ReminderDate, Desc],
      [Reminder.Title, Asc],
      [Reminder.DateUpdated, Desc],
      [Reminder.DateCreated, Desc],
    ),
  },
  sharedWithMeList: {
    sortKey: Keys.SharedWithMeListSortOption,
    orderOption: Keys.SharedWithMeListIsAscendingSortOrder,
    rowTitles: titles(
      textsOf('SharedWithMe'),
      { [Shared.Title]: 'sortOptionTitle', [Shared.SharedBy]: 'sortOptionSharedBy' },
      'sortOptionDate',
    ),
    ...choices([Shared.Date, Desc], [Shared.SharedBy, Asc], [Shared.Title, Asc]),
  },
} as const satisfies Record<string, SortObject>;
export type SortedScreen = keyof typeof sortObjects;

export function getSortObject(screenName: SortedScreen): SortObject;
export function getSortObject(screenName: string): SortObject | undefined;
export function getSortObject(screenName: string): SortObject | undefined {
  return Object.hasOwn(sortObjects, screenName) ? sortObjects[screenName as SortedScreen] : undefined;
}
