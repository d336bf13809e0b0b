import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import {
  formatDateNumeric,
  formatShortTimeForLocale,
  noteLabelQuery,
  noteRemoveReminderMutation,
  noteSetReminderMutation,
  noteSetReminderOrderMutation,
  setReminderDoneMutation,
} from '../../data';
import { textsOf } from '../../i18n';
import { showToast } from '../../kit';

const logger = createLogger('reminders');
const text = textsOf('Reminders');

/** A reminder without a date has only this number, which gives its place among the others. */
export const newReminderOrder = (): number => Math.floor(Date.now() / 1000);

/** Makes a change and tells the user how it went. Answers true if it worked. */
async function change(noteId: string, write: () => Promise<unknown>, told: string): Promise<boolean> {
  try {
    await write();
    showToast({ data: told, position: 'bottom' });
    return true;
  } catch (error) {
    const title = await noteLabelQuery.execute({ id: noteId }).catch(() => undefined);
    logger.error('Failed to save reminder for note:', `[${noteId}]:`, title, '->', toError(error));
    showToast({ data: text('reminderNotSaved'), position: 'bottom', isLasting: true });
    return false;
  }
}

interface Before {
  hasReminder: boolean;
  reminderDate?: Date | undefined;
  isDone: boolean;
}
export async function saveReminder(
  noteId: string,
  date: Date | undefined,
  { hasReminder, reminderDate, isDone }: Before,
): Promise<boolean> {
  const write = async () => {
    // A new date makes a new reminder, even if the old one was done. A removed reminder may have left its mark for "done"
    // behind. Both change at once: if the app ended in between, the reminder would stay silent, or ring for the old date.
    if (isDone && (!hasReminder || date?.getTime() !== reminderDate?.getTime()))
      await setReminderDoneMutation.execute({
        noteId,
        reminderDoneTime: 0,
        reminderTime: date?.getTime() ?? 0,
      });
    if (date) await noteSetReminderMutation.execute({ note: noteId, reminderTime: date.getTime() });
    else {
      await noteSetReminderOrderMutation.execute({ note: noteId, reminderOrder: newReminderOrder() });
      if (reminderDate) await noteSetReminderMutation.execute({ note: noteId, reminderTime: 0 });
    }
  };
  const told = date
    ? text('savedReminderToast', { DATE: formatDateNumeric(date), TIME: formatShortTimeForLocale(date) })
    : text('savedReminderToastNoDueDate');
  if (!(await change(noteId, write, told))) return false;
  noteLabelQuery.execute({ id: noteId }).then(
    (title) => logger.info('Reminder set on note:', date, `[${noteId}]:`, title),
    () => {},
  );
  return true;
}

export const setReminderDone = (noteId: string, isDone: boolean): Promise<boolean> =>
  change(
    noteId,
    () => setReminderDoneMutation.execute({ noteId, reminderDoneTime: isDone ? Date.now() : 0 }),
    text(isDone ? 'toastReminderMarkAsDone' : 'toastReminderUnmarkAsDone'),
  );
export const removeReminder = (noteId: string): Promise<boolean> =>
  change(noteId, () => noteRemoveReminderMutation.execute({ noteId }), text('toastRemoveReminder'));
