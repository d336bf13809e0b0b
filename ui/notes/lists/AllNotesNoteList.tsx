import { useContext } from 'react';
import { GettingStartedContext, NotificationsContext } from '../../app/shell/later';
import {
  notesQuery,
  PromotionID,
  recordClientEvent,
  useHasSeenPromotionWithVerification,
  useOneTimeEffect,
} from '../../data';
import { I18NTable, translate } from '../../i18n';
import { useNavigation } from '../../kit';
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
import { useReminderTabs } from './reminderTabs';
import { useNotesSyncingTooltip } from './useNotesSyncingTooltip';

function AllNotesListHeader({ notesCount }: { notesCount?: number }) {
  const { isEligible, Checklist } = useContext(GettingStartedContext);
  const [wasShown, isKnown] = useHasSeenPromotionWithVerification(PromotionID.PersonalizationChecklistShown);
  return (
    <>
      <NoteListTitle title={translate(I18NTable.Collections, 'allNotes')} count={notesCount} />
      {isEligible && isKnown && !wasShown && <Checklist />}
    </>
  );
}

/** Every note outside the trash, page by page, and beside them those with a reminder. */
export function AllNotesNoteList(list: Omit<ContainerListProps, 'containerId'>) {
  useNotesSyncingTooltip();
  const { dueRemindersCount } = useContext(NotificationsContext);
  const { tabId, isInReminders, tabBar } = useReminderTabs(useHasReminders(), dueRemindersCount);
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
      EmptyState={<AllNotesEmptyState />}
      ListHeader={
        <>
          <AllNotesListHeader notesCount={shown.data?.length} />
          {tabBar}
        </>
      }
    />
  );
}
