/*
 * Sets out, for three kinds of note list, which orders a user may pick and which two preference
 * keys hold the pick and its direction. The choices are filtered from the shared `noteOrders` by
 * what each order says of itself, so an order joins or leaves a list through its own entry there.
 * Titles are looked up from an order's number through `noteOrderOf`.
 */
import { UserPreferenceKeys as Keys, noteOrderOf, noteOrders, type UserPreferenceKeys } from '../../data';
import { textsOf } from '../../i18n';

const text = textsOf('Actions');

/** Which list is sorted. All lists of notes share one order, except the trash and search results. */
export const NoteListSortOptionType = { Default: 0, Trash: 1, SearchResults: 2 } as const;
export type NoteListSortOptionType = (typeof NoteListSortOptionType)[keyof typeof NoteListSortOptionType];

interface NoteSorting {
  choices: readonly { key: number }[];
  /** Where the choice is stored, and where its order. */
  optionKey: UserPreferenceKeys;
  orderKey: UserPreferenceKeys;
}
type Order = ReturnType<typeof noteOrderOf>;
/**
 * Runs while the table below is built, once per module load, and keeps the sequence of
 * `Object.values`.
 */
const choicesOf = (isOffered: (order: Order) => boolean) => Object.values(noteOrders).filter(isOffered);
export const noteSortings: Readonly<Record<NoteListSortOptionType, NoteSorting>> = {
  [NoteListSortOptionType.Default]: {
    choices: choicesOf(({ isForLists }) => isForLists),
    optionKey: Keys.NoteListSortOption,
    orderKey: Keys.NoteListIsSortOrderAscending,
  },
  [NoteListSortOptionType.Trash]: {
    choices: choicesOf(({ isForTrash }) => isForTrash),
    optionKey: Keys.TrashNoteListSortOption,
    orderKey: Keys.TrashNoteListIsSortOrderAscending,
  },
  [NoteListSortOptionType.SearchResults]: {
    choices: choicesOf(({ search }) => search !== null),
    optionKey: Keys.SearchResultsSortOption,
    orderKey: Keys.SearchResultsIsAscendingSortOrder,
  },
};
export const titleOfNoteSort = (option: number): string => text(noteOrderOf(option).title);
