/*
 * Puts together the list of all notes and, on a second tab, the list of reminders. The tab state
 * from `useReminderTabs` decides which of two paginated subscriptions is handed to
 * `NoteListFrame`, along with the matching empty state and count. The header adds the title, a
 * checklist that waits for the first screen, and the tab bar.
 */
import { useContext } from 'react';
import { NotificationsContext } from '../../app/shell/later';
import { isFirstScreenShown } from '../../base/firstScreen';
import { lateComponent } from '../../base/lateComponent';
import { notesQuery, recordClientEvent, useOneTimeEffect } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { useNavigation } from '../../kit';
import { useHasChecklist } from '../../onboarding/checklist/useHasChecklist';
import {
  useHasReminders,
  useNoteListQueryFilters,
  useNoteListQuerySorts,
  useRemindersListSort,
  useRemindersQueryFilters,
} from '../listQuery';
import { usePaginatedNoteListSubscription } from '../usePaginatedNoteListSubscription';
import { AllNotesEmptyState } from './EmptyNotes';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';
import { EmptyReminderListScreen } from './reminders/EmptyReminderListScreen';
import { useReminderTabs } from './reminderTabs';
import { useNotesSyncingTooltip } from './useNotesSyncingTooltip';

/**
 * The dynamic import loads the checklist's code separately; `then` picks the named export out of
 * the module.
 */
const AllNotesChecklist = lateComponent('AllNotesChecklist', () =>
  import('../../onboarding/checklist/AllNotesChecklist').then((file) => file.AllNotesChecklist),
);
/** Asked for once the notes are there: few people have a checklist, and the start is for all. */
function ChecklistOfNewUsers() {
  return useHasChecklist() ? <AllNotesChecklist /> : null;
}
/**
 * The checklist is a component of its own so that its hook first runs when it is mounted, after
 * `isFirstScreenShown` has turned true.
 */
function AllNotesListHeader({ notesCount }: { notesCount?: number }) {
  return (
    <>
      <NoteListTitle title={translate(I18NTable.Collections, 'allNotes')} count={notesCount} />
      {isFirstScreenShown.use() && <ChecklistOfNewUsers />}
    </>
  );
}

/** Every note outside the trash, page by page, and beside them those with a reminder. */
export function AllNotesNoteList(list: Omit<ContainerListProps, 'containerId'>) {
  useNotesSyncingTooltip();
  const { dueRemindersCount } = useContext(NotificationsContext);
  const { tabId, isInReminders, tabBar } = useReminderTabs(useHasReminders(), dueRemindersCount);
  // Both subscriptions are called on every render, as hooks must be. Their last arguments are
  // opposites, and the list on show is the one that gets false; keep them in step with the choice
  // of `shown` below.
  const notes = usePaginatedNoteListSubscription(
    notesQuery,
    useNoteListQuerySorts(),
    useNoteListQueryFilters(false),
    undefined,
    isInReminders,
  );
  const reminders = usePaginatedNoteListSubscription(
    notesQuery,
    useRemindersListSort(),
    useRemindersQueryFilters(),
    undefined,
    !isInReminders,
  );
  const isOpenedByEvent = useNavigation<'NoteList'>().getParam('viewEvent') != null;
  // Waits for the notes, not for whichever list is shown, and then reports the load time once. A
  // list that was opened with a `viewEvent` reports nothing here.
  useOneTimeEffect(!notes.loading, (loadTime) => {
    if (!isOpenedByEvent)
      recordClientEvent({ category: 'note-list', action: 'view', label: 'default-load', loadTime });
  });
  const shown = isInReminders ? reminders : notes;
  return (
    <NoteListFrame
      {...list}
      noteSubscription={shown}
      tabId={tabId}
      EmptyState={isInReminders ? <EmptyReminderListScreen routeName="All" /> : <AllNotesEmptyState />}
      ListHeader={
        <>
          <AllNotesListHeader notesCount={shown.data?.length} />
          {tabBar}
        </>
      }
    />
  );
}
