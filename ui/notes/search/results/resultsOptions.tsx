/*
 * Builds the single section of the action sheet for search results. Its first rows depend on
 * whether the search is a saved one; the rows for view, sorting and filters follow in both cases.
 * Saving, deleting and filtering go to the caller's handlers, while the view and sort rows open
 * pickers that work on the given preferences.
 */
import { savedSearchLabelQuery, type UserPreferences } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  type ActionSheetOption,
  type ActionSheetSection,
  EditIcon,
  FilterIcon,
  OptionsIcon,
  SearchIcon,
  SortIcon,
  TrashIcon,
} from '../../../kit';
import {
  drawnRow,
  NoteListPreviewOptionPicker,
  NoteListSortOptionPicker,
  NoteListSortOptionType,
  ToggleShortcutActionSheetRow,
} from '../../options';
import { noteSortings, titleOfNoteSort } from '../../options/noteSorting';

/**
 * The keys tell the rows of the section apart, so each has to be different from the others.
 */
const SearchListOptionsKeys = {
  SaveSearch: 'SaveSearch',
  RenameSavedSearch: 'RenameSavedSearch',
  SaveSearchShortcut: 'SaveSearchShortcut',
  DeleteSearch: 'DeleteSearch',
  ViewOptions: 'ViewOptions',
  ToggleShortcut: 'ToggleShortcut',
  SortBy: 'SortBy',
  FilterNotes: 'FilterNotes',
} as const;
const Keys = SearchListOptionsKeys;

interface Handlers {
  /** Keeps the search, or renames the one that was kept. */
  onSave(): void;
  /**
   * Reached only from a saved search, since the row for it is missing otherwise.
   */
  onDelete(): void;
  onFilter(): void;
}
/** What can be done with what was found. */
export function buildSearchResultsOptions(
  savedSearch: { id: string } | null | undefined,
  userPrefs: UserPreferences,
  { onSave, onDelete, onFilter }: Handlers,
): ActionSheetSection[] {
  const actions = textsOf('Actions');
  const saving = textsOf('SaveSearch');
  // A saved search gets three rows: rename, shortcut and delete. Null and undefined both mean that
  // it isn't saved and leave one row to save it. Renaming and saving share onSave, so the caller
  // has to tell the two apart by itself.
  const ofSearch: ActionSheetOption[] = savedSearch
    ? [
        {
          key: Keys.RenameSavedSearch,
          title: saving('renameSearch'),
          image: EditIcon,
          onDismissAfterPress: onSave,
        },
        drawnRow(Keys.ToggleShortcut, ToggleShortcutActionSheetRow, {
          titles: { addTitle: saving('addToShortcuts'), removeTitle: saving('removeFromShortcuts') },
          shortcutLabelQuery: savedSearchLabelQuery,
          node: { id: savedSearch.id },
        }),
        {
          key: Keys.DeleteSearch,
          title: saving('deleteSavedSearch'),
          image: TrashIcon,
          isDestructive: true,
          onDismissAfterPress: onDelete,
        },
      ]
    : [
        {
          key: Keys.SaveSearch,
          title: actions('saveSearchActionTitle'),
          image: SearchIcon,
          onDismissAfterPress: onSave,
        },
      ];
  // The same sort type is given to the picker below. If they differed, the row would name one
  // sorting while the picker changed another.
  const { optionKey } = noteSortings[NoteListSortOptionType.SearchResults];
  const data: ActionSheetOption[] = [
    ...ofSearch,
    {
      key: Keys.ViewOptions,
      title: actions('viewOptionsActionTitle'),
      image: OptionsIcon,
      // Rows that expand have no press handler of their own; the choice is made inside the
      // expanded area.
      renderExpandedArea: () => <NoteListPreviewOptionPicker userPrefs={userPrefs} />,
      expandedAreaHeight: () => NoteListPreviewOptionPicker.height,
    },
    {
      key: Keys.SortBy,
      title: actions('sortByActionTitle'),
      image: SortIcon,
      // A function, so that the preference is read when the title is needed and not when the rows
      // are built.
      selectedOption: () => titleOfNoteSort(userPrefs.numberFor(optionKey)),
      renderExpandedArea: () => (
        <NoteListSortOptionPicker
          userPrefs={userPrefs}
          sortOptionType={NoteListSortOptionType.SearchResults}
        />
      ),
      // This height belongs to the picker as it is drawn for search results and has to change
      // together with the sort type above.
      expandedAreaHeight: () => NoteListSortOptionPicker.heightSearch,
    },
    {
      key: Keys.FilterNotes,
      title: actions('filterNotesActionTitle'),
      image: FilterIcon,
      onDismissAfterPress: onFilter,
    },
  ];
  return [{ key: 'main-options', data }];
}
