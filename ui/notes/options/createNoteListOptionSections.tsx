/*
 * Turns the menu options of a note list into the rows of an action sheet.
 * createNoteListOptionSections asks createNoteListOptions which options apply and in what order,
 * then looks up each key in the table that rowsOf builds and calls the factory it finds there.
 * Plain rows carry a title, an image and either an action for after the dismissal or an area that
 * expands; rows made through drawnRow bring a component that draws them. Order, disabled state and
 * dividers come from the options, while look and action come from the table.
 */
import type { Navigation } from '../../base/navigation';
import {
  getStackName,
  type NoteListQuery,
  NoteListQueryType,
  notebookLabelQuery,
  ShareItemType,
  stackLabelQuery,
  tagLabelQuery,
  UserPreferenceKeys,
  type UserPreferences,
} from '../../data';
import { textsOf } from '../../i18n';
import {
  type ActionSheetOption,
  type ActionSheetSection,
  AddToStackIcon,
  EditIcon,
  OptionsIcon,
  ReminderIcon,
  RemoveFromStackIcon,
  ShareIcon,
  SignOutIcon,
  SortIcon,
  TrashIcon,
} from '../../kit';
import { StackOperations } from '../organize/stacks/operations';
import {
  createNoteListOptions,
  NoteListOptionKeys as Key,
  type NoteListOption,
} from './createNoteListOptions';
import { drawnRow } from './drawnRow';
import { EmptyTrashActionSheetRow } from './EmptyTrashActionSheetRow';
import { NotebookDeleteActionSheetRow, NotebookLeaveActionSheetRow } from './NotebookRemovalRows';
import { NoteListPreviewOptionPicker } from './NoteListPreviewOptionPicker';
import { NoteListReminderOptionPicker } from './NoteListReminderOptionPicker';
import { NoteListSortOptionPicker } from './NoteListSortOptionPicker';
import { NoteListSortOptionType, noteSortings, titleOfNoteSort } from './noteSorting';
import { OfflineNotebookActionSheetRow } from './OfflineNotebookActionSheetRow';
import { SortOptionPicker } from './SortOptionPicker';
import { getSortObject } from './sortObject';
import { askToRemoveStack, removeNotebookFromStack } from './stackRemoval';
import { type LabelQuery, ToggleShortcutActionSheetRow } from './ToggleShortcutActionSheetRow';

/**
 * Titles are looked up inside the factories, so a text is fetched when its row is made and not
 * when the module loads.
 */
const text = textsOf('Actions');

/** What the rows need of the list that they are opened in. */
interface ListOfOptions {
  navigation: Pick<Navigation, 'push' | 'pop'>;
  userPrefs: UserPreferences;
  /** Takes the list that comes into this one's place, as after a stack got another name. */
  onModalReturned?: (query: NoteListQuery) => void;
}

/**
 * The key is left out because createNoteListOptionSections puts the option's own key on each row.
 */
type Row = Omit<ActionSheetOption, 'key'>;
/** How each option looks and what it does. */
function rowsOf(id: string, type: NoteListQueryType, list: ListOfOptions) {
  // The id is that of a notebook, a stack or a tag, depending on the list; a list without a
  // container comes with an empty string.
  const { navigation, userPrefs, onModalReturned } = list;
  const isTrash = type === NoteListQueryType.Trash;
  // Wrapped in a function, so that pop is called on navigation itself and only when a row runs it.
  const leaveList = () => navigation.pop();
  // Works in two steps: the outer call fixes the query while the table is built, and the inner
  // function is the factory that makes the row. The three shortcut keys share one component and
  // differ only in this query.
  const shortcut = (shortcutLabelQuery: LabelQuery) => () =>
    drawnRow('shortcut', ToggleShortcutActionSheetRow, { node: { id }, shortcutLabelQuery });
  // This one value picks both the preference that is read for the selected sorting and the choices
  // of the picker, so that the two can't drift apart.
  const sortOptionType = NoteListSortOptionType[isTrash ? 'Trash' : 'Default'];

  // The Record over Key makes the compiler demand an entry for each option key, so a new key in
  // NoteListOptionKeys doesn't build until it has a row here. The entries are functions, so only
  // rows of offered options are made.
  const rows: Record<Key, (isDisabled: boolean | undefined) => Row | null> = {
    [Key.Share]: () => ({
      title: text('shareNotebookActionTitle'),
      image: ShareIcon,
      onDismissAfterPress: () =>
        navigation.push('ShareStack', {
          isBackButtonVisible: true,
          id,
          shareItemType: ShareItemType.Notebook,
        }),
    }),
    [Key.ViewOptions]: () => ({
      title: text('viewOptionsActionTitle'),
      image: OptionsIcon,
      expandedAreaHeight: () => NoteListPreviewOptionPicker.height,
      renderExpandedArea: () => <NoteListPreviewOptionPicker userPrefs={userPrefs} />,
    }),
    [Key.SortBy]: () => ({
      title: text('sortByActionTitle'),
      image: SortIcon,
      // A function, so that the preference is read whenever the sheet asks and not once when the
      // row is built.
      selectedOption: () => titleOfNoteSort(userPrefs.numberFor(noteSortings[sortOptionType].optionKey)),
      expandedAreaHeight: () => NoteListSortOptionPicker[isTrash ? 'heightTrash' : 'height'],
      renderExpandedArea: () => (
        <NoteListSortOptionPicker userPrefs={userPrefs} sortOptionType={sortOptionType} />
      ),
    }),
    [Key.ReminderSortBy]: () => ({
      title: text('sortByActionTitle'),
      image: SortIcon,
      // Reminders keep their sorting under one preference key whatever list is open, so
      // sortOptionType plays no part here.
      selectedOption: () =>
        getSortObject('reminderList').rowTitles(
          userPrefs.numberFor(UserPreferenceKeys.RemindersListSortOption),
        ),
      renderExpandedArea: () => <SortOptionPicker screenName="reminderList" />,
    }),
    [Key.ReminderOptions]: () => ({
      title: text('reminderOptionsActionTitle'),
      image: ReminderIcon,
      renderExpandedArea: () => <NoteListReminderOptionPicker />,
    }),
    [Key.MakeAvailableOffline]: () => drawnRow('offline', OfflineNotebookActionSheetRow, { id }),
    [Key.AddRemoveStackToShortcuts]: shortcut(stackLabelQuery),
    [Key.AddRemoveNotebookToShortcuts]: shortcut(notebookLabelQuery),
    [Key.AddRemoveTagToShortcuts]: shortcut(tagLabelQuery),
    [Key.MoveToStack]: () => ({
      title: text('moveToStackTitle'),
      image: AddToStackIcon,
      onDismissAfterPress: () => navigation.push('StackSelectionStack', { id }),
    }),
    [Key.RemoveFromStack]: () => ({
      title: text('removeFromStackTitle'),
      image: RemoveFromStackIcon,
      // The void drops the promise, so the handler returns at once and gives the sheet nothing to
      // wait for.
      onDismissAfterPress: () => void removeNotebookFromStack(id),
    }),
    [Key.RenameOptions]: () => ({
      title: text('renameNotebookActionTitle'),
      image: EditIcon,
      onDismissAfterPress: () => navigation.push('NotebookEditingStack', { notebookId: id }),
    }),
    // The component gets only the props listed here and onPress, so isDisabled has to be among
    // them; the flag that is later put on the row itself wouldn't reach it.
    [Key.LeaveNotebook]: (isDisabled) =>
      drawnRow('leave', NotebookLeaveActionSheetRow, {
        title: text('leaveNotebookActionTitle'),
        image: SignOutIcon,
        notebookID: id,
        isDisabled,
        onLeaveScreen: leaveList,
      }),
    [Key.DeleteOptions]: (isDisabled) =>
      drawnRow('delete', NotebookDeleteActionSheetRow, {
        title: text('deleteNotebookActionTitle'),
        image: TrashIcon,
        notebookID: id,
        isDisabled,
        onLeaveScreen: leaveList,
      }),
    [Key.RenameStack]: () => ({
      title: text('renameStackTitle'),
      image: EditIcon,
      // The old name is taken from the stack's id alone, without a query.
      onDismissAfterPress: () =>
        navigation.push('StackCreationStack', {
          mode: StackOperations.Rename,
          containerID: id,
          originalStackName: getStackName(id),
          onReturn: onModalReturned,
        }),
    }),
    [Key.RemoveStack]: () => ({
      title: text('removeStackTitle'),
      image: TrashIcon,
      isDestructive: true,
      // Leaving the list is handed over instead of done here, since the user may still say no to
      // the question.
      onDismissAfterPress: () => askToRemoveStack(id, leaveList),
    }),
    [Key.EmptyTrash]: () =>
      drawnRow('emptyTrash', EmptyTrashActionSheetRow, { title: text('emptyTrashTitle'), image: TrashIcon }),
  };
  return rows;
}

/**
 * Waits for the options, which depend on queries, and puts them all into one section without a
 * title. The list of all notes, for example, yields ViewOptions and SortBy and hence two rows. A
 * rejection from createNoteListOptions passes through to the caller.
 */
export async function createNoteListOptionSections(
  query: Pick<NoteListQuery, 'type' | 'containerId'>,
  inTabReminder: boolean,
  list: ListOfOptions,
): Promise<ActionSheetSection[]> {
  const options = await createNoteListOptions(query, inTabReminder);
  const rows = rowsOf(query.containerId ?? '', query.type, list);
  // A factory can drop its option by returning null, which becomes an empty array and vanishes in
  // flatMap. The row is spread first, so the option's fields win: the row drawn with the key
  // 'offline' ends up with MakeAvailableOffline.
  const data = options.flatMap(({ key, isDisabled, isDivider }: NoteListOption): ActionSheetOption[] => {
    const row = rows[key](isDisabled);
    return row ? [{ ...row, key, isDisabled, isDivider }] : [];
  });
  return [{ title: null, key: 'main-options', data }];
}
