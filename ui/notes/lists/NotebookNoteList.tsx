import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNotebookDownloadProgress } from '../../account/offline/downloadProgress';
import { DueRemindersContext } from '../../app/shell/later';
import {
  IndexOrderType,
  type NoteSort,
  NoteSortField,
  NotesInParentOrderBy,
  notesInNotebookQuery,
  useSubscription,
} from '../../data';
import { NotebookIcon, ProgressBar, space } from '../../kit';
import { useIsNotebookInShortcuts, useNoteListQuerySorts, useRemindersInNotebook } from '../listQuery';
import { useKeptData } from '../useKeptData';
import { notebookInfoQuery } from './documents';
import { AllNotesEmptyState } from './EmptyNotes';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';
import { EmptyReminderListScreen } from './reminders/EmptyReminderListScreen';
import { useReminderTabs, useScreenParam } from './reminderTabs';

/** A notebook's own order is by title from A, and by date from the newest. */
function notebookOrder([sort]: readonly NoteSort[]) {
  const isDescending = sort?.order === IndexOrderType.Desc;
  switch (sort?.field) {
    case NoteSortField.Label:
      return { orderBy: NotesInParentOrderBy.Label, reverseOrder: isDescending };
    case NoteSortField.Created:
      return { orderBy: NotesInParentOrderBy.Created, reverseOrder: !isDescending };
    default:
      return { orderBy: NotesInParentOrderBy.Updated, reverseOrder: !isDescending };
  }
}

/** How far a notebook that is kept on the device has come. */
function NotebookNoteListDownloadProgress({ notebookID }: { notebookID: string }) {
  const progress = useNotebookDownloadProgress(notebookID, true);
  if (progress === undefined || progress === 100 || progress < 0) return null;
  return (
    <View style={styles.progress}>
      <ProgressBar progress={progress} width="100%" hideOnComplete />
    </View>
  );
}

export function NotebookNoteList({ containerId: notebookId, ...list }: ContainerListProps) {
  const { notebookReminderCounts } = useContext(DueRemindersContext);
  const container = useSubscription(notebookInfoQuery, { id: notebookId });
  const notebook = container.data;
  const isShortcut = useIsNotebookInShortcuts(notebookId);
  const order = notebookOrder(useNoteListQuerySorts());
  const notes = useKeptData(useSubscription(notesInNotebookQuery, { notebookId, ...order }));
  const reminders = useRemindersInNotebook(notebookId);
  const tabs = useReminderTabs(reminders.hasAny, notebookReminderCounts[notebookId] ?? 0);
  useScreenParam('notebookLabel', notebook?.label);
  const shown = tabs.isInReminders ? reminders : notes;
  return (
    <NoteListFrame
      {...list}
      container={container}
      noteSubscription={shown}
      tabId={tabs.tabId}
      EmptyState={tabs.isInReminders ? <EmptyReminderListScreen routeName="All" /> : <AllNotesEmptyState />}
      ListHeader={
        <>
          <NoteListTitle
            title={notebook?.label}
            count={shown.data?.length}
            icon={NotebookIcon}
            isShortcut={isShortcut}
          />
          {tabs.tabBar}
          {notebook?.markedForOffline && notes.data && (
            <NotebookNoteListDownloadProgress notebookID={notebookId} />
          )}
        </>
      }
    />
  );
}

const styles = StyleSheet.create({ progress: { paddingHorizontal: space.lg } });
