/*
 * Carries out taps in the task bar by sending the matching command and the task to the page, or
 * opens a menu that offers the same entries as texts. The menu also lists one removal row for each
 * reminder, worded by whenOf. Bar and menu send the task that came with the event, not one read
 * again from the page.
 */
import type { NoteReminder, NoteTask } from '../../../../pages/editor/protocol';
import { getReminderDate } from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import { type ActionSheetOption, BellIcon, CalendarIcon, CloseIcon, FlagIcon, TrashIcon } from '../../../kit';
import type { Editor } from '../../screen/Editor';
import { MAX_REMINDERS } from '../../tasks/dueDates';
import { getRelativeReminderOptionFromMoment } from '../../tasks/reminderOptions';
import { TaskObjectBarItemKind as Kind } from '../kinds';
import { showSections } from './objectEvents';

const text = textsOf('NoteEditor');

/**
 * Each kind except Overflow needs an entry, since the handler indexes this map with whatever kind
 * is left.
 */
const functions = {
  [Kind.DueDate]: 'taskSetDueDate',
  [Kind.Reminder]: 'taskSetReminder',
  [Kind.Flag]: 'taskSetFlag',
  [Kind.Trash]: 'taskDelete',
} as const;

export function handleTaskObjectBarEvent(
  editor: Editor,
  { kind, task }: { kind: Kind; task: NoteTask },
): void {
  if (kind === Kind.Overflow)
    showSections(editor, [{ key: 'task', title: null, data: inWords(editor, task) }]);
  else editor.page?.send(functions[kind], task);
}

/**
 * A reminder set relative to the due date is named by its option, as long as there is a due date
 * and an option is found for it; otherwise its own date is shown.
 */
const whenOf = ({ reminderDate, reminderDateUIOption }: NoteReminder, dueDate: NoteTask['dueDate']) => {
  if (!reminderDate) return '';
  const option =
    dueDate && reminderDateUIOption === 'relative_to_due'
      ? getRelativeReminderOptionFromMoment(reminderDate, dueDate)
      : undefined;
  return option ? translate(I18NTable.Tasks, option) : getReminderDate(reminderDate);
};

/** The entries of the bar as texts, for people who prefer to read them, and each reminder, which can be removed there. */
function inWords({ page }: Editor, task: NoteTask): ActionSheetOption[] {
  // A task without reminders gets no removal rows and counts as 0 against the limit below.
  const { reminders = [] } = task;
  const row = (kind: keyof typeof functions, title: string, image: ActionSheetOption['image']) => ({
    key: kind,
    title,
    image,
    onDismissAfterPress: () => page?.send(functions[kind], task),
  });
  return [
    row(Kind.DueDate, text('objectBarTaskDueDate'), CalendarIcon),
    {
      ...row(Kind.Reminder, text('objectBarTaskReminder'), BellIcon),
      isDisabled: reminders.length >= MAX_REMINDERS,
    },
    ...reminders.map((reminder) => ({
      key: reminder.noteLevelID,
      title: text('objectBarTaskRemoveReminder', { REMINDER: whenOf(reminder, task.dueDate) }),
      image: CloseIcon,
      // Sends the reminder besides the task, which is why this entry isn't built with row.
      onDismissAfterPress: () => page?.send('taskRemoveReminder', task, reminder),
    })),
    row(Kind.Flag, text(task.flag ? 'objectBarTaskUnflag' : 'objectBarTaskFlag'), FlagIcon),
    { ...row(Kind.Trash, text('objectBarTaskDelete'), TrashIcon), isDestructive: true },
  ];
}
