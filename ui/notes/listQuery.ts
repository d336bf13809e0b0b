/** What a list of notes asks for, made of the user's settings and of the screen's state. */
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { createLogger } from '../../core/logger';
import { Priority } from '../../core/priority';
import { useEffectSafeNavMethods } from '../base/navigationMethods';
import { gql, type Live, useSubscription } from '../data/client';
import {
  type NoteFilter,
  type NoteListResult,
  type NoteSort,
  notesQueryNoPagination,
  type ReminderListResult,
  reminderCountQuery,
  remindersInNotebookQuery,
} from '../data/documents';
import { MetricName, useLoadStartedMeasurement, useSubscriptionWithMeasurement } from '../data/measurements';
import { NoteListQuery } from '../data/NoteListQuery';
import {
  NoteListPreviewEnabledElements,
  NoteListReminderTabOptions,
  UserPreferenceKeys,
  useNoteOrderPreference,
  useNoteSortPreference,
  useOrderPreference,
  usePreference,
  useReminderListSortPreference,
  useTrashNoteOrderPreference,
  useTrashNoteSortPreference,
} from '../data/preferences';
import { IndexOrderType, NoteFilterField, NoteSortField } from '../data/schemaEnums.generated';
import { I18NTable, translate } from '../i18n';
import type { Navigation } from '../kit';
import { useKeptData } from './useKeptData';

const logger = createLogger('ui');

/**
 * The object holds the values, and the type of the same name is the union of them, so one import
 * serves for both.
 */
export const NotelistTabs = { NotelistTab: 'noteListTab', RemindersTab: 'remindersTab' } as const;
export type NotelistTabs = (typeof NotelistTabs)[keyof typeof NotelistTabs];

/**
 * `getParam` is called apart from its navigation object, so it must work without `this`.
 */
export const queryInNavigation = ({ getParam }: Pick<Navigation, 'getParam'>): NoteListQuery =>
  getParam<NoteListQuery>('query') ?? NoteListQuery.allNotesQuery();

/** Notes that changed at the same moment come by title. */
function useSorts(field: NoteSortField, order: IndexOrderType): readonly NoteSort[] {
  // The array stays the same until field or order changes, so hooks that take it as a dependency
  // don't run again on each render. Sorted by Updated, descending, it is Updated descending and
  // then Label ascending: the title goes upwards in either direction.
  return useMemo(
    () => [
      { field, order },
      ...(field === NoteSortField.Updated ? [{ field: NoteSortField.Label, order: IndexOrderType.Asc }] : []),
    ],
    [field, order],
  );
}
export const useNoteListQuerySorts = () => useSorts(useNoteSortPreference(), useNoteOrderPreference());
export const useTrashNoteListQuerySorts = () =>
  useSorts(useTrashNoteSortPreference(), useTrashNoteOrderPreference());

/**
 * With `InTrash` and false this gives `{ field: InTrash, match: { boolean: false } }`, which keeps
 * out what is in the trash.
 */
const flag = (field: NoteFilterField, boolean: boolean): NoteFilter => ({ field, match: { boolean } });
export const useNoteListQueryFilters = (inTrash: boolean): readonly NoteFilter[] =>
  useMemo(() => [flag(NoteFilterField.InTrash, inTrash)], [inTrash]);

/** The notes of a notebook, stack or tag, in the order that the user has chosen for all notes. */
export function useNotesIn(place: NoteFilterField, id: string): Live<readonly NoteListResult[]> {
  const sorts = useNoteListQuerySorts();
  const common = useNoteListQueryFilters(false);
  // This memo holds only because `common` is itself memoized; a fresh array there would make new
  // filters on every render.
  const filters = useMemo(() => [...common, { field: place, match: { string: id } }], [common, place, id]);
  const { data, ...rest } = useKeptData(useSubscription(notesQueryNoPagination, { sorts, filters }));
  // The rows lie one level down, in `list`. Before there is an answer, `data` stays undefined,
  // which is not the same as an empty list.
  return { ...rest, data: data?.list };
}

/**
 * Both preferences are numbers used as sets of bits, and one bit is tested in each. Whether
 * completed reminders show comes from the preview elements, not from the tab's options. The
 * returned object is new on every render, so callers take it apart and depend on its fields.
 */
function useReminderOptions() {
  const options = usePreference<number>(UserPreferenceKeys.NoteListReminderTabOptions, Number);
  const elements = usePreference(UserPreferenceKeys.NoteListPreviewEnabledElements, Number);
  // What is upcoming is settled when the list opens: no row comes or goes because time passes.
  const [openedAt] = useState(Date.now);
  return {
    isUpcoming: (options & NoteListReminderTabOptions.UpcomingReminders) !== 0,
    isCompleted: (elements & NoteListPreviewEnabledElements.Reminders) !== 0,
    openedAt,
  };
}
/**
 * An option that is on takes a filter away. With both off there are four filters: outside the
 * trash, with a reminder, not done, and due no later than `openedAt`. With both on, the first two
 * remain.
 */
export function useRemindersQueryFilters(): readonly NoteFilter[] {
  const { isUpcoming, isCompleted, openedAt } = useReminderOptions();
  return useMemo(
    () => [
      flag(NoteFilterField.InTrash, false),
      flag(NoteFilterField.HasReminder, true),
      // The completed ones come beside the open ones.
      ...(isCompleted ? [] : [flag(NoteFilterField.ReminderIsDone, false)]),
      ...(isUpcoming ? [] : [{ field: NoteFilterField.ReminderTime, max: { int: openedAt } }]),
    ],
    [isUpcoming, isCompleted, openedAt],
  );
}
export function useRemindersListSort(): readonly NoteSort[] {
  const field = useReminderListSortPreference();
  const order = useOrderPreference(UserPreferenceKeys.RemindersListIsAscendingSortOrder);
  return useMemo(() => [{ field, order }], [field, order]);
}

interface TabDescriptor {
  tabLabel: string;
  id: NotelistTabs;
  /**
   * Left undefined for the notes tab; the reminders tab passes on whatever count its caller gives.
   */
  badgeCount?: number;
}
export const useRemindersTabs = (badgeCount?: number): readonly TabDescriptor[] =>
  useMemo(
    () => [
      { tabLabel: translate(I18NTable.Collections, 'notes'), id: NotelistTabs.NotelistTab },
      { tabLabel: translate(I18NTable.Collections, 'reminders'), id: NotelistTabs.RemindersTab, badgeCount },
    ],
    [badgeCount],
  );

/** Undefined until it is known. */
export function useHasReminders(): boolean | undefined {
  // The default makes an ended load without data count as 0, and so as false. Undefined is kept
  // for the time of loading, so that callers can tell "none" from "not yet known".
  const { data = 0, loading } = useSubscription(reminderCountQuery);
  return loading ? undefined : data > 0;
}

/** When sorted by date, reminders without one come last. */
export function arrangeReminders(
  reminders: readonly ReminderListResult[],
  [sort]: readonly NoteSort[],
  { isUpcoming, isCompleted, openedAt }: ReturnType<typeof useReminderOptions>,
): ReminderListResult[] {
  // A missing time and a time of 0 both become null, so the checks below have one case to handle.
  const timeOf = ({ Attributes }: ReminderListResult) => Attributes.Reminder.reminderTime || null;
  // Applies to loaded rows the same two options that `useRemindersQueryFilters` puts into a query,
  // because the query for one notebook takes only its id and the sorts. A reminder without a time
  // counts as 0 here, which is before `openedAt`, so it stays even when upcoming ones are hidden.
  const shown = reminders.filter(
    (note) =>
      (isCompleted || note.Attributes.Reminder.reminderDoneTime === null) &&
      (isUpcoming || (timeOf(note) ?? 0) < openedAt),
  );
  // Any other sort, a descending one by time included, keeps the order in which the rows came.
  if (sort?.field !== NoteSortField.ReminderTime || sort.order !== IndexOrderType.Asc) return shown;
  // Each pass keeps the order within its group: times of null, 5, null, 9 become 5, 9, null, null.
  return [...shown.filter((note) => timeOf(note) !== null), ...shown.filter((note) => timeOf(note) === null)];
}
interface RemindersInNotebook extends Live<ReminderListResult[]> {
  /** Whether there are any at all, even if the options hide them. Undefined until it is known. */
  hasAny?: boolean;
}
/**
 * Loads a notebook's reminders in the chosen order, then hides and rearranges them on the device.
 * Without a notebook id the subscription is skipped. The result keeps the other fields of the
 * subscription and replaces `data` with the arranged rows.
 */
export function useRemindersInNotebook(notebookId: string | null | undefined): RemindersInNotebook {
  const parentMeasurement = useLoadStartedMeasurement(MetricName.NoteListRemindersLoadStart);
  const sorts = useRemindersListSort();
  const { isUpcoming, isCompleted, openedAt } = useReminderOptions();
  const { result: answer } = useSubscriptionWithMeasurement(
    { parentMeasurement, params: (reminders) => ({ count: reminders.length }) },
    remindersInNotebookQuery,
    { sorts, notebookId: notebookId ?? '' },
    { skip: !notebookId },
  );
  const result = useKeptData(answer);
  const { data, error, errors } = result;
  // Logging in an effect reports a failure when it changes, not on every render that still carries
  // it.
  useEffect(() => {
    if (error ?? errors) logger.error('Failed with reminders list: ', error ?? errors);
  }, [error, errors]);
  const reminders = useMemo(
    () => data && arrangeReminders(data, sorts, { isUpcoming, isCompleted, openedAt }),
    [data, sorts, isUpcoming, isCompleted, openedAt],
  );
  // `hasAny` looks at the rows before the options are applied. Three completed reminders, with
  // completed ones hidden, give empty `data` but a true `hasAny`, so the notebook can still offer
  // its reminders tab.
  return { ...result, data: reminders, hasAny: data && data.length > 0 };
}

/**
 * The keys are the values that `useIsInShortcuts` accepts as a type, so a new kind of container
 * needs a query here first.
 */
const shortcutQueries = {
  Notebook: gql('query ($id: String!) { Notebook(id: $id) { shortcut { id } } }'),
  Workspace: gql('query ($id: String!) { Workspace(id: $id) { shortcut { id } } }'),
  Stack: gql('query ($id: String!) { Stack(id: $id) { shortcut { id } } }'),
};
/**
 * Judges by whether there is data at all, not by what it holds: undefined means false. It asks at
 * low priority, and not at all without an id.
 */
const useIsInShortcuts = (type: keyof typeof shortcutQueries, id: string | null | undefined): boolean =>
  useSubscription(shortcutQueries[type], { id: id ?? '' }, { priority: Priority.LOW, skip: !id }).data !==
  undefined;
type ID = string | null | undefined;
export const useIsNotebookInShortcuts = (id: ID) => useIsInShortcuts('Notebook', id);
export const useIsSpaceInShortcuts = (id: ID) => useIsInShortcuts('Workspace', id);
export const useIsStackInShortcuts = (id: ID) => useIsInShortcuts('Stack', id);

/** Switching to another tab closes the note beside the list. */
export function useClearSelectedNoteOnTabChange(tabId: string | undefined, enabled: boolean): void {
  // Starts with the first tab, so that opening the list clears nothing.
  const last = useRef(tabId);
  const { setParams } = useEffectSafeNavMethods();
  const clear = useCallback(() => setParams({ noteID: null, newNoteParams: null }), [setParams]);
  useEffect(() => {
    // Both the old and the new tab must be known. If the id goes from one tab to undefined and
    // then to another, the note stays open.
    if (last.current && tabId && tabId !== last.current && enabled) clear();
    // Kept up to date even while `enabled` is false, so a switch made in that time doesn't clear
    // the note once it becomes true.
    last.current = tabId;
  }, [tabId, enabled, clear]);
}
