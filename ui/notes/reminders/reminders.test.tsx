/*
 * Opens the reminder screen in a browser, presses its controls by their visible names and compares
 * what was written. Mutations and calls to the editor of a new note land in one list, so their
 * order is checked along with their values. The clock is the real one, which is why expected times
 * are worked out from today or compared loosely.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppNavigationNewNoteEditorContext } from '../../app/shell/NewNoteNavigation';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { Framed } from '../testFramed';
import type { ReminderParams } from './feature';
import { ReminderScreen } from './ReminderScreen';

const HOUR = 3_600_000;
/**
 * Gives 9:00 local time without using the presets that are tested. Date carries days over the end
 * of a month: 30 April plus 3 is day 33, which becomes 3 May.
 */
const morningIn = (days: number): number => {
  const now = new Date();
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + days, 9).getTime();
};
const press = (name: string) => page.getByText(name, { exact: true }).click();
/** Of the whole file, which takes minutes on a busy machine. */
const seconds = expect.closeTo(Date.now() / 1000, -3);

async function open(params: ReminderParams, isRefused = false) {
  const written: unknown[] = [];
  const write =
    (name: string) =>
    ({ note, noteId, ...given }: Record<string, unknown>) => {
      // Thrown before the push, so a refused write leaves no entry.
      if (isRefused) throw new Error('refused');
      // Mutations call the note either `note` or `noteId`; it goes second, and the other values
      // follow in their given order. A done time of 0 with a reminder time t is logged as ['done',
      // 'a', 0, t].
      written.push([name, note ?? noteId, ...Object.values(given)]);
      return { result: 'a' };
    };
  testDataLayer({
    Note: () => ({ label: 'Plan' }),
    noteSetReminder: write('time'),
    noteSetReminderOrder: write('order'),
    noteSetReminderDone: write('done'),
    noteClearReminder: write('removed'),
  });
  // The options are logged as they are, without a name in front.
  const showNewNoteEditor = async (options: unknown) => void written.push(options);
  const { device, log } = await show(
    <AppNavigationNewNoteEditorContext value={{ showNewNoteEditor } as never}>
      <Framed Content={ReminderScreen} />
    </AppNavigationNewNoteEditorContext>,
    { params: { ...params } },
  );
  return { written, device, log };
}

/**
 * Three days ahead matches no preset, so pressing one in the cases below is a real change.
 */
const due = new Date(morningIn(3));
const withDate = { noteId: 'a', reminderDate: due, reminderOrder: 1 };
/**
 * Any done time other than 0 counts as done.
 */
const isDone = { ...withDate, reminderDoneTime: 5 };
const container = { id: 'n', type: 'Notebook' } as const;
// Each case has its name, the params, the names to press in turn, the exact list of writes and,
// for some, a part of the toast. With a precision of -6, closeTo accepts a difference below
// 500,000 ms; `seconds`, with -3, one below 500 seconds.
test.each<[string, ReminderParams, string[], unknown[], string?]>([
  [
    'a time',
    { noteId: 'a' },
    ['Tomorrow, 9:00 AM', 'Save'],
    [['time', 'a', morningIn(1)]],
    'New reminder set for 9:00 AM on',
  ],
  [
    'no time any more',
    withDate,
    ['No due date', 'Save'],
    [
      ['order', 'a', seconds],
      ['time', 'a', 0],
    ],
    'Reminder without due date',
  ],
  [
    'a new time after it was done, which rings once more',
    isDone,
    ['In 1 week, 9:00 AM', 'Save'],
    [
      ['done', 'a', 0, morningIn(7)],
      ['time', 'a', morningIn(7)],
    ],
  ],
  [
    'no end from one that was removed elsewhere',
    { noteId: 'a', reminderDoneTime: 5 },
    ['Save'],
    [
      ['done', 'a', 0, 0],
      ['order', 'a', seconds],
    ],
  ],
  ['its end', withDate, ['Mark as done'], [['done', 'a', expect.closeTo(Date.now(), -6)]], 'marked as done'],
  ['no end', isDone, ['Unmark as done'], [['done', 'a', 0]], 'unmarked as done'],
  ['nothing', withDate, ['Remove reminder'], [['removed', 'a']], 'Reminder removed'],
  [
    'a new note',
    { container },
    ['In 2 days, 9:00 AM', 'Save'],
    [{ container, initialReminder: { reminderTime: morningIn(2) } }],
  ],
  [
    'a new note without a time',
    { container },
    ['Save'],
    [{ container, initialReminder: { reminderOrder: seconds } }],
  ],
])('a reminder gets %s', async (_, params, presses, expected, told) => {
  const { written, log } = await open(params);
  for (const name of presses) await press(name);
  // Polled, because the screen closes before its writes have ended.
  await expect.poll(() => written).toEqual(expected);
  expect(log.filter((step) => step === 'pop')).toHaveLength(1);
  if (told) await expect.element(page.getByText(told)).toBeVisible();
});

test('a chosen day keeps the time, and a chosen time the day', async () => {
  const { written } = await open({ noteId: 'a' });
  // Looks the element up at each call, so that polling sees the redrawn state.
  const isChosen = (name: string) => page.getByRole('radio', { name }).element().ariaChecked === 'true';
  await press('Tomorrow, 9:00 AM');
  await press('Date');
  const day = new Intl.DateTimeFormat('en-US', { dateStyle: 'long' }).format(morningIn(2));
  const inCalendar = page.getByRole('button', { name: day, exact: true });
  // Near the end of a month the day may lie in the next one, and the calendar has to be turned
  // first.
  if (!inCalendar.query()) await page.getByRole('button', { name: 'Next month' }).click();
  await inCalendar.click();
  // This preset means 9:00, so its being checked proves that the new day kept the hour of the
  // earlier choice.
  await expect.poll(() => isChosen('In 2 days')).toBe(true);
  await press('Time');
  await page.getByLabelText('Time', { exact: true }).fill('10:00');
  // No preset is at 10:00. Waiting for the uncheck also makes sure that the new time has arrived
  // before Save is pressed.
  await expect.poll(() => isChosen('In 2 days')).toBe(false);
  await press('Save');
  await expect.poll(() => written).toEqual([['time', 'a', morningIn(2) + HOUR]]);
});

test('a refused reminder isn’t called saved', async () => {
  const { device } = await open({ noteId: 'a' }, true);
  await press('Save');
  await expect.element(page.getByText('The reminder could not be changed')).toBeVisible();
  // The failed save answers false, so the screen never gets to the permission.
  expect(device.attention.asked).toEqual([]);
});
