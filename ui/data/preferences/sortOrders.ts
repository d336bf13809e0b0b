/**
 * How each kind of list can be sorted. A new sort order is one entry in a table here, and its title a text: menus, lists and
 * events read it from there. Menus have them in the order of the table.
 */
import type { TextKey } from '../../i18n';
import type { Answered } from '../client';
import type { allTagsWithHierarchyQuery } from '../documents';
import {
  type NotebookSortField,
  NoteSortField,
  SearchExSortOrder,
  StackedNotebookSortField,
  type WorkspaceDirectorySortField,
  type WorkspaceSortField,
} from '../schemaEnums.generated';

interface SortOrder<Title> {
  /** The number by which it is stored. No other entry of the table has it, and it never changes. */
  key: number;
  title: Title;
  /** From A to Z, or the oldest first. A second press turns it round. */
  beginsAscending: boolean;
}
interface Sorted<Field> {
  /** An index value of the type in `datalayer/model/types`, by which the data layer sorts. */
  field: Field;
}
interface Told {
  /** What events call it. */
  event: string;
}

interface NoteOrder extends SortOrder<TextKey<'Actions'>>, Sorted<NoteSortField>, Told {
  isForLists: boolean;
  isForTrash: boolean;
  /** What a search calls it; nothing if its results can't have it. */
  search: SearchExSortOrder | null;
}
export const noteOrders = {
  Relevance: {
    key: 4,
    title: 'notesSortByRelevanceOption',
    beginsAscending: false,
    field: NoteSortField.Updated,
    event: 'sort-by-relevance',
    isForLists: false,
    isForTrash: false,
    search: SearchExSortOrder.Relevance,
  },
  DateDeleted: {
    key: 3,
    title: 'notesSortByDateDeletedOption',
    beginsAscending: false,
    field: NoteSortField.Deleted,
    event: 'sort-by-deleteddate',
    isForLists: false,
    isForTrash: true,
    search: null,
  },
  DateUpdated: {
    key: 0,
    title: 'notesSortByDateUpdatedOption',
    beginsAscending: false,
    field: NoteSortField.Updated,
    event: 'sort-by-updateddate',
    isForLists: true,
    isForTrash: true,
    search: SearchExSortOrder.Updated,
  },
  DateCreated: {
    key: 1,
    title: 'notesSortByDateCreatedOption',
    beginsAscending: false,
    field: NoteSortField.Created,
    event: 'sort-by-createddate',
    isForLists: true,
    isForTrash: true,
    search: SearchExSortOrder.Created,
  },
  Title: {
    key: 2,
    title: 'notesSortByTitleOption',
    beginsAscending: true,
    field: NoteSortField.Label,
    event: 'sort-by-title',
    isForLists: true,
    isForTrash: true,
    search: SearchExSortOrder.Title,
  },
} as const satisfies Record<string, NoteOrder>;

/** Stacks stand between the notebooks, so `datalayer/plugins/common/stackedNotebooks.ts` says what these can be sorted by. */
interface NotebookOrder extends SortOrder<TextKey<'Actions'>>, Sorted<StackedNotebookSortField>, Told {}
export const notebookOrders = {
  Title: {
    key: 1,
    title: 'notebooksSortByTitleOption',
    beginsAscending: true,
    field: StackedNotebookSortField.Label,
    event: 'sort-by-title',
  },
  DateUpdated: {
    key: 2,
    title: 'notebooksSortByDateUpdatedOption',
    beginsAscending: false,
    field: StackedNotebookSortField.Updated,
    event: 'sort-by-updateddate',
  },
  DateCreated: {
    key: 4,
    title: 'notebooksSortByDateCreatedOption',
    beginsAscending: false,
    field: StackedNotebookSortField.Created,
    event: 'sort-by-createddate',
  },
} as const satisfies Record<string, NotebookOrder>;

type Tag = Answered<typeof allTagsWithHierarchyQuery>[number];
interface TagOrder extends SortOrder<TextKey<'Tags'>>, Told {
  /** Nothing for the tree of tags, which is by name. */
  compare: ((a: Tag, b: Tag) => number) | null;
}
export const tagOrders = {
  Title: { key: 0, title: 'title', beginsAscending: true, event: 'sort-by-title', compare: null },
  Count: {
    key: 1,
    title: 'count',
    beginsAscending: true,
    event: 'sort-by-notecount',
    compare: (a, b) => a.refsCount - b.refsCount,
  },
} as const satisfies Record<string, TagOrder>;

interface ReminderOrder extends SortOrder<TextKey<'ReminderList'>>, Sorted<NoteSortField> {}
export const reminderOrders = {
  ReminderDate: { key: 2, title: 'reminderDateSort', beginsAscending: false, field: 'reminderTime' },
  Title: { key: 1, title: 'titleSort', beginsAscending: true, field: 'label' },
  DateUpdated: { key: 3, title: 'dateUpdateSort', beginsAscending: false, field: 'updated' },
  DateCreated: { key: 4, title: 'dateCreatedSort', beginsAscending: false, field: 'created' },
} as const satisfies Record<string, ReminderOrder>;

/** For the spaces, their directory, and what is in a space. */
interface SpaceOrder
  extends SortOrder<TextKey<'SpaceList'> & TextKey<'SpaceDirectory'> & TextKey<'Spaces'>>,
    Sorted<WorkspaceSortField & WorkspaceDirectorySortField & NotebookSortField & NoteSortField> {}
export const spaceOrders = {
  Title: { key: 1, title: 'sortOptionTitle', beginsAscending: true, field: 'label' },
  DateUpdated: { key: 2, title: 'sortOptionDateUpdated', beginsAscending: false, field: 'updated' },
  DateCreated: { key: 3, title: 'sortOptionDateCreated', beginsAscending: false, field: 'created' },
} as const satisfies Record<string, SpaceOrder>;

export const sharedOrders = {
  Date: { key: 1, title: 'sortOptionDate', beginsAscending: false },
  SharedBy: { key: 2, title: 'sortOptionSharedBy', beginsAscending: true },
  Title: { key: 3, title: 'sortOptionTitle', beginsAscending: true },
} as const satisfies Record<string, SortOrder<TextKey<'SharedWithMe'>>>;

type Table = Readonly<Record<string, { key: number }>>;
/** What a newer version has stored may be missing in the table. */
const finder =
  <T extends Table>(orders: T, otherwise: T[keyof T]) =>
  (option: number | undefined): T[keyof T] =>
    (Object.values(orders) as T[keyof T][]).find(({ key }) => key === option) ?? otherwise;
export const noteOrderOf = finder(noteOrders, noteOrders.DateUpdated);
export const notebookOrderOf = finder(notebookOrders, notebookOrders.Title);
export const tagOrderOf = finder(tagOrders, tagOrders.Title);
export const reminderOrderOf = finder(reminderOrders, reminderOrders.DateUpdated);
export const spaceOrderOf = finder(spaceOrders, spaceOrders.DateUpdated);
export const sharedOrderOf = finder(sharedOrders, sharedOrders.Date);

type Options<T extends Table> = { readonly [Name in keyof T]: T[Name]['key'] };
const optionsOf = <T extends Table>(orders: T) =>
  Object.fromEntries(Object.entries(orders).map(([name, { key }]) => [name, key])) as Options<T>;
const note = optionsOf(noteOrders);
export const NoteListSortOption = {
  ...note,
  Default: note.DateUpdated,
  DefaultTrash: note.DateDeleted,
  DefaultSearch: note.Relevance,
};
const reminder = optionsOf(reminderOrders);
export const RemindersListSortOption = { ...reminder, Default: reminder.ReminderDate };
const notebook = optionsOf(notebookOrders);
export const NotebookListSortOption = { ...notebook, Default: notebook.Title };
const space = optionsOf(spaceOrders);
export const SpaceListSortOption = { ...space, Default: space.Title };
export const WorkspaceDirectorySortOption = SpaceListSortOption;
export const SpaceSortOption = { ...space, Default: space.DateUpdated };

const shared = optionsOf(sharedOrders);
export const SharedWithMeListSortOption = { ...shared, Default: shared.Date };
export type SharedWithMeListSortOption = (typeof shared)[keyof typeof shared];

type Option = number | undefined;
export const noteListSortType = (
  option: Option,
  mode: 'noteList' | 'reminderList' = 'noteList',
): NoteSortField => (mode === 'reminderList' ? reminderOrderOf : noteOrderOf)(option).field;
const searchOrderOf = finder(noteOrders, noteOrders.Relevance);
export const searchResultsSortType = (option: Option): SearchExSortOrder =>
  searchOrderOf(option).search ?? SearchExSortOrder.Relevance;
export const spaceListSortType = (option: Option) => spaceOrderOf(option).field;
export const workspaceDirectorySortType = spaceListSortType;
/** For the notebooks and for the notes of one space. */
export function spaceSortType(option: Option) {
  const { field } = spaceOrderOf(option);
  return [field, field] as const;
}
