/*
 * Maps each screen that has its own sorting to its preference keys, its choices, their titles and
 * the direction each begins with. `choices` builds the last three from a table of orders and its
 * lookup function, so the three space screens share their orders and differ only in keys and
 * texts. Callers reach an entry through `getSortObject`.
 */
import {
  IndexOrderType,
  UserPreferenceKeys as Keys,
  reminderOrderOf,
  reminderOrders,
  sharedOrderOf,
  sharedOrders,
  spaceOrderOf,
  spaceOrders,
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

/**
 * `Title` ties the two functions together: the compiler rejects a text table that lacks a title
 * used by the orders.
 */
function choices<Title>(
  orders: Readonly<Record<string, { key: number }>>,
  orderOf: (option: number) => { title: Title; beginsAscending: boolean },
  text: (title: Title) => string,
) {
  return {
    sortOptions: Object.values(orders),
    rowTitles: (option: number) => text(orderOf(option).title),
    // An order with `beginsAscending` set to true starts as `Asc`, any other as `Desc`.
    defaultOrder: (option: number) => (orderOf(option).beginsAscending ? Asc : Desc),
  };
}

const sortObjects = {
  spaceList: {
    sortKey: Keys.SpaceListSortOption,
    orderOption: Keys.SpaceListIsAscendingSortOrder,
    ...choices(spaceOrders, spaceOrderOf, textsOf('SpaceList')),
  },
  spaceDirectory: {
    sortKey: Keys.WorkspaceDirectorySortOption,
    orderOption: Keys.WorkspaceDirectoryIsAscendingSortOrder,
    ...choices(spaceOrders, spaceOrderOf, textsOf('SpaceDirectory')),
  },
  space: {
    sortKey: Keys.SpaceSortOption,
    orderOption: Keys.SpaceIsAscendingSortOrder,
    ...choices(spaceOrders, spaceOrderOf, textsOf('Spaces')),
  },
  reminderList: {
    sortKey: Keys.RemindersListSortOption,
    orderOption: Keys.RemindersListIsAscendingSortOrder,
    ...choices(reminderOrders, reminderOrderOf, textsOf('ReminderList')),
  },
  sharedWithMeList: {
    sortKey: Keys.SharedWithMeListSortOption,
    orderOption: Keys.SharedWithMeListIsAscendingSortOrder,
    ...choices(sharedOrders, sharedOrderOf, textsOf('SharedWithMe')),
  },
} as const satisfies Record<string, SortObject>;
/**
 * Follows the table: `satisfies` checks the entries without widening their names, so a new entry
 * extends this type by itself.
 */
export type SortedScreen = keyof typeof sortObjects;

/**
 * A known screen gives a definite result, while an arbitrary string obliges the caller to handle
 * undefined.
 */
export function getSortObject(screenName: SortedScreen): SortObject;
export function getSortObject(screenName: string): SortObject | undefined;
export function getSortObject(screenName: string): SortObject | undefined {
  // A plain lookup would also find inherited members such as `constructor`.
  return Object.hasOwn(sortObjects, screenName) ? sortObjects[screenName as SortedScreen] : undefined;
}
