import {
  UserPreferenceKeys as Keys,
  NoteListSortEventAction,
  NoteListSortOption,
  type UserPreferenceKeys,
} from '../../data';
import { textsOf } from '../../i18n';

const { DateUpdated, DateCreated, Title, DateDeleted, Relevance } = NoteListSortOption;
const text = textsOf('Actions');

/** Which list is sorted. All lists of notes but the trash and what a search has found share one order. */
export const NoteListSortOptionType = { Default: 0, Trash: 1, SearchResults: 2 } as const;
export type NoteListSortOptionType = (typeof NoteListSortOptionType)[keyof typeof NoteListSortOptionType];

interface SortChoice {
  key: number;
  /** The order in which it begins. */
  ascending: boolean;
}
export const sortOptions: readonly SortChoice[] = [
  { key: DateUpdated, ascending: false },
  { key: DateCreated, ascending: false },
  { key: Title, ascending: true },
];
const trashSortOptions: readonly SortChoice[] = [{ key: DateDeleted, ascending: false }, ...sortOptions];
const searchSortOptions: readonly SortChoice[] = [{ key: Relevance, ascending: false }, ...sortOptions];

interface NoteSorting {
  choices: readonly SortChoice[];
  /** Where the choice is stored, and where its order. */
  optionKey: UserPreferenceKeys;
  orderKey: UserPreferenceKeys;
}
export const noteSortings: Readonly<Record<NoteListSortOptionType, NoteSorting>> = {
  [NoteListSortOptionType.Default]: {
    choices: sortOptions,
    optionKey: Keys.NoteListSortOption,
    orderKey: Keys.NoteListIsSortOrderAscending,
  },
  [NoteListSortOptionType.Trash]: {
    choices: trashSortOptions,
    optionKey: Keys.TrashNoteListSortOption,
    orderKey: Keys.TrashNoteListIsSortOrderAscending,
  },
  [NoteListSortOptionType.SearchResults]: {
    choices: searchSortOptions,
    optionKey: Keys.SearchResultsSortOption,
    orderKey: Keys.SearchResultsIsAscendingSortOrder,
  },
};

export const isOrderAscendingForKey = (choices: readonly SortChoice[], key: number): boolean =>
  choices.find((choice) => choice.key === key)?.ascending ?? false;

export function titleOfNoteSort(option: number): string {
  switch (option) {
    case DateCreated:
      return text('notesSortByDateCreatedOption');
    case Title:
      return text('notesSortByTitleOption');
    case DateDeleted:
      return text('notesSortByDateDeletedOption');
    case Relevance:
      return text('notesSortByRelevanceOption');
    default:
      return text('notesSortByDateUpdatedOption');
  }
}

export const noteSortEventActions: Readonly<Partial<Record<number, NoteListSortEventAction>>> = {
  [DateUpdated]: NoteListSortEventAction.SortByDateUpdated,
  [DateCreated]: NoteListSortEventAction.SortByDateCreated,
  [Title]: NoteListSortEventAction.SortByTitle,
  [DateDeleted]: NoteListSortEventAction.SortByDateDeleted,
  [Relevance]: NoteListSortEventAction.SortByRelevance,
};
