/*
 * Shows the sheet in which a task is written, changed or deleted. The outer component looks up the
 * task's current name and waits for the stored drafts; the inner one keeps the draft, which the
 * form and the pickers change through `setDraft`. Saving and deleting both run through
 * `finishWith`, which forgets the draft and closes the sheet once the work has succeeded. The
 * screen is popped when the sheet reports that it has closed, so code that wants to leave closes
 * the sheet rather than popping by itself.
 */
import { useMemo, useRef, useState } from 'react';
import { isNotFoundError } from '../../../core/errors';
import { QDRS_NOTE_TITLE_LEN_MAX } from '../../../protocol/service/limits';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { useSubscription } from '../../data/client';
import { noteLabelQuery, taskUserSettingsQuery } from '../../data/documents';
import type { FormDrafts } from '../../data/formDrafts';
import { useListedName } from '../../data/noteNames';
import { useDefaultRemindersPreference } from '../../editor/tasks/reminderOptions';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  BottomSheet,
  type BottomSheetHandle,
  host,
  showAlert,
  showToast,
  TextInputModal,
  useNavigation,
  useWork,
} from '../../kit';
import { taskDeleteMutation, taskLabelQuery } from '../operations/documents';
import { logger } from '../operations/log';
import { createTaskNoteWithEvent } from '../operations/taskNotes';
import { type Draft, type EditedTask, isWorthKeeping, withDueDate, withReminders } from './draft';
import { labelOf, saveTask } from './saveTask';
import { TaskForm } from './TaskForm';
import { useDraft, useTaskDrafts } from './useDraft';

const text = textsOf('Tasks');
const cancel = () => translate(I18NTable.Alert, 'alertCancelButtonTitle');

/** Writes a new task, from anywhere in the app, or changes one. */
export const TaskEditor: Screen = () => {
  useBar(null);
  const opened = useNavigation<'TaskEditor'>().getParam('task');
  // Until the name has been fetched, the one the editor was opened with is used. A new task has
  // nothing to look up, so the query is skipped.
  const { data: label = opened?.label } = useSubscription(
    taskLabelQuery,
    { id: opened?.id ?? '' },
    { skip: !opened },
  );
  // Somebody else may rename it at any time.
  const task = useMemo(() => opened && { ...opened, label: label ?? '' }, [opened, label]);
  // Nothing is shown until the drafts are there. TaskSheet can thus start from the stored draft
  // and needn't swap the text under the user's hands.
  const drafts = useTaskDrafts(!task);
  return drafts ? <TaskSheet drafts={drafts} task={task} /> : null;
};

function TaskSheet({ drafts, task }: { drafts: FormDrafts; task: EditedTask | undefined }) {
  const navigation = useNavigation<'TaskEditor'>();
  const { draft, setDraft, forget } = useDraft(drafts, task, navigation.getParam('note'));
  const [isNamingNote, setIsNamingNote] = useState(false);
  const sheet = useRef<BottomSheetHandle>(null);
  const { data: settings } = useSubscription(taskUserSettingsQuery);
  const defaults = useDefaultRemindersPreference();
  const chosenName = useListedName(draft.note ?? { id: '', label: text('defaultTasksNoteLabel') });
  // The default note's name from the settings counts only while no note is chosen. Without either,
  // `chosenName` comes from the general label passed above.
  const noteLabel = (!draft.note && settings?.defaultTaskNoteLabel) || chosenName;
  // Merges into the newest draft, not the one of this render. A note's label that arrives late
  // therefore doesn't undo what was typed meanwhile.
  const change = (part: Partial<Draft>) => setDraft((old) => ({ ...old, ...part }));

  const tellFailure = (error: unknown) => {
    logger.error('Saving a task', error);
    showAlert(text('taskNotSavedTitle'), text('taskNotSavedDescription'));
  };
  /** Makes one change at a time, and then closes the sheet. If it fails, what was written stays. */
  const [finishWith, isBusy] = useWork(async (work: () => Promise<unknown>) => {
    // A press that arrives while the sheet is on its way out is dropped, so nothing is written
    // twice.
    if (sheet.current?.isClosing()) return;
    try {
      await work();
      // Must come after the work: if that throws, this is skipped, and both the draft and the open
      // sheet remain.
      forget();
      sheet.current?.close();
    } catch (error) {
      tellFailure(error);
    }
  });
  const save = () => {
    // Without any words there is nothing to save, and the press has no effect.
    if (!labelOf(draft)) return;
    finishWith(async () => {
      // The message names a note, so it is shown only if saving gives back a note's id. The sheet
      // closes in either case.
      const noteID = await saveTask(draft, task, settings?.defaultTaskNoteId);
      if (noteID) showToast({ data: text('taskSaved', { NOTE: noteLabel }), position: 'bottom' });
    });
  };
  const remove = () =>
    showAlert(text('deleteTaskTitle'), text('deleteTaskDescription'), [
      { text: cancel(), style: 'cancel' },
      {
        text: text('taskNoteDeleteConfirmationConfirm'),
        style: 'destructive',
        onPress: () =>
          finishWith(() =>
            taskDeleteMutation.execute({ id: task!.id }).catch((error) => {
              // If the task is already gone, the aim is reached, and the sheet closes as after a
              // deletion. Other errors go on to `finishWith`, which reports them and keeps the
              // sheet open.
              if (!isNotFoundError(error)) throw error;
            }),
          ),
      },
    ]);
  const discard = () => {
    // Forgotten before closing, or the draft would be offered again at the next opening.
    forget();
    sheet.current?.close();
  };
  // Has to answer at once, while the alert is answered later. So it refuses for now, and `discard`
  // closes the sheet itself if the user agrees. During a write it refuses without asking.
  const canClose = () => {
    if (isBusy) return false;
    if (!isWorthKeeping(draft, task)) return true;
    showAlert(text(task ? 'discardTaskChangesTitle' : 'discardTaskTitle'), undefined, [
      { text: text('keepEditingTask'), style: 'cancel' },
      { text: text('discardTask'), style: 'destructive', onPress: discard },
    ]);
    return false;
  };

  const chooseDueDate = () =>
    navigation.navigate('DueDatePicker', {
      task: { dueDate: draft.dueDate, dueDateUIOption: draft.dueDateUIOption, timeZone: draft.timeZone },
      // Nothing chosen leaves the draft as it is. Removing the date is a separate action of the
      // form, which passes a due date made of nulls.
      onChoose: (due) => due && setDraft((old) => withDueDate(old, due, defaults)),
    });
  const chooseReminders = () =>
    navigation.navigate('TaskReminderPicker', {
      task: { dueDate: draft.dueDate, reminders: draft.reminders.map(asNoteReminder) },
      onChoose(added) {
        // Leaving the picker without a reminder changes nothing and asks for no permission.
        if (!added?.length) return;
        setDraft((old) => withReminders(old, added));
        // Asked for once there is a reminder that needs it. The reminder is already in the draft
        // and stays there if the request fails, which is merely logged.
        host()
          .permissions.request('notifications')
          .catch((error) => logger.info('Asking for notifications', error));
      },
    });
  const chooseNote = () =>
    navigation.navigate('SelectNoteStack', {
      screenTitle: text('chooseNoteTitle'),
      ...(draft.note && { selectedNoteId: draft.note.id }),
      isDeselectDisabled: true,
      disableViewOnlyNotes: true,
      isNewNoteButtonEnabled: true,
      // Goes back to this screen first, because the dialog that asks for the name is part of its
      // sheet.
      onPressNewNote() {
        navigation.navigate('TaskEditor');
        setIsNamingNote(true);
      },
      onPressDone(id) {
        navigation.navigate('TaskEditor');
        // The picker gives an id alone. The note is changed when its label is there too, so the
        // two never disagree in the draft; if the label can't be fetched, the former note stays.
        noteLabelQuery.execute({ id }).then((label) => change({ note: { id, label } }), tellFailure);
      },
    });
  const makeNote = async (title: string) => {
    setIsNamingNote(false);
    const id = await createTaskNoteWithEvent(title);
    // Without an id no note was made. The draft keeps its note, and the user is told.
    if (!id) return tellFailure(new Error('The new note could not be made'));
    change({ note: { id, label: await noteLabelQuery.execute({ id }) } });
  };

  return (
    <BottomSheet ref={sheet} canClose={canClose} onClosed={() => navigation.pop()}>
      <TaskForm
        draft={draft}
        isNew={!task}
        noteLabel={noteLabel}
        onChange={change}
        onChooseDueDate={chooseDueDate}
        onRemoveDueDate={() =>
          setDraft((old) =>
            withDueDate(old, { dueDate: null, dueDateUIOption: null, timeZone: null }, defaults),
          )
        }
        onChooseReminders={chooseReminders}
        onChooseNote={chooseNote}
        onDelete={remove}
        onSave={save}
      />
      <TextInputModal
        isVisible={isNamingNote}
        title={text('newTaskNote')}
        textInputProps={{ placeholder: text('newTaskNotePlaceholder'), maxLength: QDRS_NOTE_TITLE_LEN_MAX }}
        cancelText={cancel()}
        submitText={text('newTaskNoteCreate')}
        onSubmitInput={(title) => void makeNote(title)}
        onCloseDialog={() => setIsNamingNote(false)}
      />
    </BottomSheet>
  );
}

/**
 * Gives each reminder of the draft its position as id: the first gets "0", the second "1". The
 * spread comes last, so an id that a reminder brings along would win.
 */
const asNoteReminder = (reminder: Draft['reminders'][number], index: number) => ({
  noteLevelID: String(index),
  ...reminder,
});
