import type { NoteReminder, NoteTask } from '../../../../pages/editor/protocol';
import { getReminderDate } from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { type ActionSheetOption, BellIcon, CloseIcon, FlagIcon, TrashIcon } from '../../../kit';
import type { Editor } from '../../screen/Editor';
import { MAX_REMINDERS } from '../../tasks/dueDates';
import { getRelativeReminderOptionFromMoment } from '../../tasks/reminderOptions';
import { AddDateIcon } from '../icons';
import { TaskObjectBarItemKind as Kind } from '../kinds';
import { showSections } from './objectEvents';

const text = textsOf('NoteEditor');

const whenOf = ({ reminderDate, reminderDateUIOption }: NoteReminder, dueDate: NoteTask['dueDate']) => {
  if (!reminderDate) return '';
  const option =
    dueDate && reminderDateUIOption === 'relative_to_due'
      ? getRelativeReminderOptionFromMoment(reminderDate, dueDate)
      : undefined;
  return option ? translate(I18NTable.Tasks, option) : getReminderDate(reminderDate);
};

/** What the bar has, in words, and each reminder to take it off again. */
function optionsOf(editor: Editor, task: NoteTask): ActionSheetOption[] {
  const { dueDate, reminders = [], flag } = task;
  const row = (kind: Kind, title: string) => ({
    key: kind,
    title,
    onDismissAfterPress: () => handleTaskObjectBarEvent(editor, { kind, task }),
  });
  return [
    { ...row(Kind.DueDate, text('objectBarTaskDueDate')), image: AddDateIcon },
    {
      ...row(Kind.Reminder, text('objectBarTaskReminder')),
      image: BellIcon,
      isDisabled: reminders.length >= MAX_REMINDERS,
    },
    ...reminders.map((reminder) => ({
      key: reminder.noteLevelID,
      title: text('objectBarTaskRemoveReminder', { REMINDER: whenOf(reminder, dueDate) }),
      image: CloseIcon,
      onDismissAfterPress: () => editor.page?.send('taskRemoveReminder', task, reminder),
    })),
    { ...row(Kind.Flag, text(flag ? 'objectBarTaskUnflag' : 'objectBarTaskFlag')), image: FlagIcon },
    { ...row(Kind.Trash, text('objectBarTaskDelete')), image: TrashIcon, isDestructive: true },
  ];
}

export function handleTaskObjectBarEvent(
  editor: Editor,
  { kind, task }: { kind: Kind; task: NoteTask },
): void {
  const { page } = editor;
  if (kind === Kind.DueDate) page?.send('taskSetDueDate', task);
  else if (kind === Kind.Reminder) page?.send('taskSetReminder', task);
  else if (kind === Kind.Flag) page?.send('taskSetFlag', task);
  else if (kind === Kind.Trash) page?.send('taskDelete', task);
  else showSections(editor, [{ key: 'overflow', title: null, data: optionsOf(editor, task) }]);
}
