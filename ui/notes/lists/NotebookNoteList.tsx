/*
 * Shows one notebook: its notes, its reminders on a second tab, and how far its download has come.
 * The notebook itself, its notes and its reminders come from separate subscriptions, so the parts
 * can arrive at different times. The tab state picks the rows, the count and the empty state, and
 * `NoteListFrame` draws them and deals with a deleted notebook.
 */
import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNotebookDownloadProgress } from '../../account/offline/downloadProgress';
import { DueRemindersContext } from '../../app/shell/later';
import { NoteFilterField, useIsLate, useSubscription } from '../../data';
import { NotebookIcon, ProgressBar, space } from '../../kit';
import { useIsNotebookInShortcuts, useNotesIn, useRemindersInNotebook } from '../listQuery';
import { notebookInfoQuery } from './documents';
import { AllNotesEmptyState } from './EmptyNotes';
import { type ContainerListProps, NoteListFrame, NoteListTitle } from './NoteListFrame';
import { EmptyReminderListScreen } from './reminders/EmptyReminderListScreen';
import { useReminderTabs, useScreenParam } from './reminderTabs';

/** How far a notebook that is kept on the device has come. */
function NotebookNoteListDownloadProgress({ notebookID }: { notebookID: string }) {
  const progress = useNotebookDownloadProgress(notebookID, true);
  // Undefined, a negative number and 100 all show nothing; 0 up to just below 100 shows the bar.
  return progress === undefined || progress === 100 || progress < 0 ? null : <Bar progress={progress} />;
}
/**
 * A component of its own, so that `useIsLate` runs only while there is progress to show.
 */
const Bar = ({ progress }: { progress: number }) =>
  useIsLate() && (
    <View style={styles.progress}>
      <ProgressBar progress={progress} width="100%" hideOnComplete />
    </View>
  );

export function NotebookNoteList({ containerId: notebookId, ...list }: ContainerListProps) {
  const { notebookReminderCounts } = useContext(DueRemindersContext);
  // The whole subscription is kept, not just its data, because `NoteListFrame` tells from it
  // whether the notebook is gone.
  const container = useSubscription(notebookInfoQuery, { id: notebookId });
  const notebook = container.data;
  const isShortcut = useIsNotebookInShortcuts(notebookId);
  const notes = useNotesIn(NoteFilterField.Parent, notebookId);
  const reminders = useRemindersInNotebook(notebookId);
  // Uses `hasAny` and not the number of rows, so the options can't make the tabs vanish by hiding
  // every reminder. A notebook without an entry among the counts gets 0.
  const tabs = useReminderTabs(reminders.hasAny, notebookReminderCounts[notebookId] ?? 0);
  // `NoteListFrame` reads the parameter of this name to tell a notebook deleted while open, whose
  // list may close, from one that was gone from the start. The name must be the same in both
  // places.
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
