/*
 * Runs the pickers in a browser, since focus, computed styles and heights are checked besides the
 * chosen values. The helper shows a picker for a task and gathers what it answers in an array. The
 * tests press controls by their accessible names and then poll that array. A test that opens a
 * further picker unmounts the one before.
 */
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FontScaleProvider } from '../../kit';
import { show } from '../../kit/testScreen';
import { DueDatePicker } from './DueDatePicker';
import { TaskReminderPicker } from './TaskReminderPicker';
import { TimeRow } from './TimeRow';

/**
 * Hours past 24 roll over into the next day: 9 becomes hour 33 of today, which is 9:00 tomorrow on
 * the local clock.
 */
const tomorrowAt = (hour: number) => new Date(new Date().setHours(24 + hour, 0, 0, 0)).getTime();

/**
 * The pickers take their task from the route's parameters and ignore the navigation prop, so that
 * can be undefined.
 */
async function ask(Picker: typeof DueDatePicker, task: object) {
  const answers: unknown[] = [];
  const params = { task, onChoose: (answer: unknown) => void answers.push(answer) };
  const screen = await show(<Picker navigation={undefined as never} />, { params });
  // Exact, since a name would otherwise also match buttons that merely contain it.
  const press = (name: string | RegExp) => screen.getByRole('button', { name, exact: true }).click();
  const choose = (name: string) => screen.getByRole('checkbox', { name }).click();
  return { ...screen, answers, press, choose };
}

test('a task is due on a whole day, at a time, or not at all any more', async () => {
  const first = await ask(DueDatePicker, {});
  await first.press('Tomorrow');
  await first.press('Done');
  await expect
    .poll(() => first.answers)
    .toMatchObject([{ dueDate: tomorrowAt(9), dueDateUIOption: 'date_only' }]);

  // Not 9:00, so that a time lost on the way and replaced by the morning would show.
  const timed = { dueDate: tomorrowAt(18), dueDateUIOption: 'date_time' };
  await first.unmount();
  const second = await ask(DueDatePicker, timed);
  await second.press('Done');
  await expect.poll(() => second.answers).toMatchObject([timed]);

  await second.unmount();
  const third = await ask(DueDatePicker, timed);
  // The button is there because the task came with a date. It answers at once, without Done.
  await third.press('Remove due date');
  await expect.poll(() => third.answers).toMatchObject([{ dueDate: null }]);
});

test('the focus stays where a time is added or taken away by a key', async () => {
  const { getByRole, getByLabelText } = await ask(DueDatePicker, {});
  // Enter on a focused button, not a click: the press takes that very button off the screen, and
  // the focus would be lost with it.
  const pressKey = async (name: string) => {
    (getByRole('button', { name }).element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
  };
  await pressKey('Add a time');
  // Exact, because the label of the remove button contains the word too.
  await expect.element(getByLabelText('Time', { exact: true })).toHaveFocus();
  await pressKey('Remove time');
  await expect.element(getByRole('button', { name: 'Add a time' })).toHaveFocus();
});

test('the focus goes into the calendar for a reminder, and back to what opened it', async () => {
  const { getByRole, press } = await ask(TaskReminderPicker, {});
  const opener = () => getByRole('button', { name: 'Choose date and time' });
  await opener().click();
  await expect.element(opener()).not.toBeInTheDocument();
  // The body is the active element when nothing has the focus, so this only asks that something
  // has taken it.
  await expect.poll(() => document.activeElement).not.toBe(document.body);
  await press('Back');
  await expect.element(opener()).toHaveFocus();
});

test('the name of a time stays on one line beside or over it, with texts twice as large', async () => {
  const { device } = await show(null);
  device.state.fontScale = 2;
  await render(
    <FontScaleProvider>
      <View style={{ width: 345 }}>
        <TimeRow value={new Date()} hasTime onChange={() => {}} onToggle={() => {}} />
      </View>
    </FontScaleProvider>,
  );
  const name = page.getByText('Time', { exact: true });
  // Waits until the larger scale has reached the text. Measuring earlier could pass with small
  // letters.
  await expect.poll(() => Number.parseFloat(getComputedStyle(name.element()).fontSize)).toBeGreaterThan(30);
  const { lineHeight } = getComputedStyle(name.element());
  // Two lines would be about twice the line height, so 1.5 tells one from two.
  expect(name.element().clientHeight).toBeLessThan(1.5 * Number.parseFloat(lineHeight));
});

test('a task has five reminders at most, and none when the user thinks better of it', async () => {
  const dueDate = tomorrowAt(18);
  const hour = 3_600_000;
  // One, three and four hours before the due time. The first makes its suggestion disabled as
  // already set, and two more choices fill the list.
  const reminders = [1, 3, 4].map((hours) => ({
    reminderDate: dueDate - hours * hour,
    reminderDateUIOption: 'relative_to_due',
  }));
  const picker = await ask(TaskReminderPicker, { dueDate, reminders });
  await expect.element(picker.getByRole('checkbox', { name: '1 hour before' })).toBeDisabled();
  await picker.choose('At due time');
  await picker.choose('2 hours before');
  await expect.element(picker.getByRole('checkbox', { name: '5 minutes before' })).toBeDisabled();
  await picker.press('Done');
  // Only the two new reminders are in the answer, in the order of choosing.
  await expect
    .poll(() => picker.answers)
    .toMatchObject([
      [
        { reminderDate: dueDate, dueDateOffset: 0 },
        { reminderDate: dueDate - 2 * hour, dueDateOffset: -2 * hour },
      ],
    ]);

  await picker.unmount();
  const left = await ask(TaskReminderPicker, {});
  await left.choose('In 1 hour');
  await left.unmount();
  // Leaving without Done answers null once, and the ticked option is dropped.
  expect(left.answers).toEqual([null]);
});

test('once a task is due, its reminders count from now', async () => {
  const now = Date.now();
  // Due a minute ago, so the picker treats the task as one without a due date and lists the
  // absolute options.
  const picker = await ask(TaskReminderPicker, { dueDate: now - 60_000, dueDateUIOption: 'date_only' });
  await picker.choose('In 1 hour');
  await picker.press('Done');
  await expect
    .poll(() => picker.answers)
    .toMatchObject([[{ reminderDateUIOption: 'date_time', dueDateOffset: null }]]);
  const [[{ reminderDate }]] = picker.answers as [[{ reminderDate: number }]];
  // Only a lower bound, as the exact moment depends on when the picker worked it out.
  expect(reminderDate).toBeGreaterThan(now);
});
