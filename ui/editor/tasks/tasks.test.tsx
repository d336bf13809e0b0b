/*
 * Checks the reminder options against a clock that stands still, and how NoteTasks deals with a
 * data layer that refuses, loses or delays tasks. Every test starts with fake timers at the same
 * moment. Those that wait for real time to pass switch back to real timers first, while the last
 * one moves the fake clock by hand. The data layer is replaced by handlers for each test, and what
 * was asked of it or of the page is then compared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NotFoundError, PermissionError, StorageError } from '../../../core/errors';
import { testDataLayer } from '../../data/testDataLayer';
import type { EditorPage } from '../page/EditorPage';
import { NoteTasks } from './NoteTasks';
import { getClientEventFromNewTask } from './newTaskEvent';
import {
  getMomentFromReminderOption,
  getReminderOptionFromMoment,
  isOptionDisabled,
  ReminderOptions,
  ReminderRelativeOptions,
  TasksDefaultReminderOptions,
} from './reminderOptions';

const { Tomorrow, InAnHour } = ReminderOptions;
const { AtDueTime, FiveMinsBefore, AnHourBefore, ADayBefore } = ReminderRelativeOptions;
/**
 * Months count from 0, so 9 is October. The times are local ones.
 */
const at = (day: number, hour: number, minute = 0, second = 0) =>
  new Date(2026, 9, day, hour, minute, second).getTime();

// The 35 seconds matter: they would make comparisons fail that don't go by the minute.
beforeEach(() => void vi.useFakeTimers({ now: at(1, 14, 20, 35) }));
afterEach(() => void vi.useRealTimers());

test('quick choices lead to a minute, whatever its second', () => {
  // The seconds of the clock are carried over to 9:00:35. On the way back 9:00:10 still matches,
  // but 9:01 doesn't.
  expect(getMomentFromReminderOption(Tomorrow).getTime()).toBe(at(2, 9, 0, 35));
  expect(getReminderOptionFromMoment(at(2, 9, 0, 10))).toBe(Tomorrow);
  expect(getReminderOptionFromMoment(at(2, 9, 1))).toBeUndefined();
  expect(() => getMomentFromReminderOption('never' as never)).toThrow('Option not supported: never');
});

test('a day before keeps the time of day when the clocks change', () => {
  // Somewhere in the last week of October in much of the world; elsewhere every day is like this.
  for (let day = 20; day <= 31; day++)
    expect(getMomentFromReminderOption(ADayBefore, at(day, 12)).getTime()).toBe(at(day - 1, 12));
  // In minutes. A day is 1440 here, whatever the clocks do, unlike in the moments above. The first
  // must be 0 and not -0, since toEqual tells them apart.
  expect(TasksDefaultReminderOptions().map(({ offset }) => offset / 60_000)).toEqual([
    0, -5, -10, -30, -60, -120, -1440, -10_080,
  ]);
});

const due = at(1, 16);
// Each row has a name, the option, the due date, the reminders already set and the expected
// answer. Five minutes before 14:22 is 14:17, which has passed at 14:20. In the last row an hour
// from 14:20:35 is 15:20:35, the same minute as the reminder at 15:20.
test.each([
  ['this very minute', AtDueTime, at(1, 14, 20), [], true],
  ['what has passed', FiveMinsBefore, at(1, 14, 22), [], true],
  ['what is still to come', AnHourBefore, due, [], false],
  ['what follows the date already', AnHourBefore, due, [[at(1, 15), 'relative_to_due']], true],
  ['the same minute, chosen as a date', AnHourBefore, due, [[at(1, 15), 'date_time']], false],
  ['a date that is set already', InAnHour, null, [[at(1, 15, 20), 'date_time']], true],
] as const)('%s: can’t be chosen again or too late', (_, option, dueDate, set, isDisabled) => {
  const reminders = set.map(([reminderDate, reminderDateUIOption]) => ({
    reminderDate,
    reminderDateUIOption,
  }));
  expect(isOptionDisabled(option, dueDate, reminders)).toBe(isDisabled);
});

test('what is told of a new task counts its reminders by how they were chosen', () => {
  const timeZone = 'Pacific/Kiritimati';
  const reminder = (reminderDate: number, reminderDateUIOption: 'date_time' | 'relative_to_due') => ({
    reminderDate,
    reminderDateUIOption,
  });
  // With the due date at 16:00, 15:00 is an hour before and 15:07 fits no option, so one relative
  // reminder is suggested and one custom. Of the dates, 9:00 on the next day is the choice for
  // tomorrow, while 10:00 and 11:00 are custom.
  const reminders = [
    reminder(at(1, 15), 'relative_to_due'),
    reminder(at(1, 15, 7), 'relative_to_due'),
    reminder(at(2, 9), 'date_time'),
    reminder(at(2, 10), 'date_time'),
    reminder(at(2, 11), 'date_time'),
  ];
  const about = { noteId: 'n', noteIsDefault: false, taskId: 't', reminders };
  expect(getClientEventFromNewTask({ ...about, task: { dueDate: due, timeZone, flag: true } })).toEqual({
    noteGuid: 'n',
    noteIsDefault: false,
    taskGuid: 't',
    dueDateUIOption: null,
    dueDateSuggestion: 'editorDueDateOptionToday',
    flag: true,
    timeZoneIsDevices: false,
    remindersAbsoluteCustom: 2,
    remindersAbsoluteFromSuggestion: 1,
    remindersRelativeCustom: 1,
    remindersRelativeFromSuggestion: 1,
  });
  // Without a due date and a time zone there is nothing to compare, so both are null and not
  // false.
  expect(getClientEventFromNewTask({ ...about, task: { flag: false } })).toMatchObject({
    dueDateSuggestion: null,
    timeZoneIsDevices: null,
  });
});

test.each([
  ['was taken away', false],
  ['is still there', true],
])('tasks that vanish go from the page only if their note %s', async (_, isThere) => {
  // The polling and the pause below need time that really passes.
  vi.useRealTimers();
  const group = (...labels: string[]) => ({
    noteLevelID: 'g',
    sortWeight: '1',
    children: labels.map((label) => ({
      noteLevelID: label,
      label,
      status: 'open' as const,
      sortWeight: '1',
    })),
  });
  // The note can be read until the check for updates. From then on it is there or gone, as the row
  // says.
  let isKnown = true;
  const { asked } = testDataLayer({
    Note() {
      if (!isKnown) throw new NotFoundError('n', 'Missing Note');
      const { children: tasks, ...rest } = group('Own');
      return { taskGroups: [{ ...rest, tasks }] };
    },
    noteCheckForUpdates() {
      isKnown = isThere;
    },
  });
  const ask = vi.fn(async () => true);
  const page = { ask, isClosed: false } as Partial<EditorPage> as EditorPage;
  const emptied = { ...group('Shop'), noteLevelID: 'h' };
  // The page starts with tasks that the data layer doesn't have: Pack in the first group, and the
  // whole group of Shop.
  const tasks = new NoteTasks(page, '', [group('Pack', 'Own'), emptied], async () => 'n', {
    onDiskFailure() {},
    onSaved() {},
  });
  tasks.follow('n');
  await expect.poll(() => asked.slice(-2)).toEqual(['noteCheckForUpdates', 'Note']);
  // Gives a call that shouldn't happen the time to happen, or the empty expectation would pass too
  // early.
  await new Promise((done) => setTimeout(done, 50));
  // A group without tasks isn't named any more. The page must hear of it, or it would add them again.
  const left = [group('Own'), { ...emptied, children: [] }];
  expect(ask.mock.calls).toEqual(isThere ? [['updateAllTasks', left, 0]] : []);
  await tasks.end();
});

test('a task that a full device can’t take is told of, and isn’t left without a question', async () => {
  vi.useRealTimers();
  testDataLayer({
    inNoteTaskApplyChanges() {
      throw new StorageError('full', 'database or disk is full');
    },
  });
  const tell = vi.fn();
  const tasks = new NoteTasks({} as EditorPage, '', [], async () => 'n', {
    onDiskFailure: tell,
    onSaved() {},
  });
  tasks.changed({ revision: 1, taskGroups: [] });
  await tasks.save();
  // The failure is told once, and the change still counts as at risk, because it is stored
  // nowhere.
  expect([tell.mock.calls.length, tasks.isAtRisk]).toEqual([1, true]);
});

test('what a note that may only be read by now doesn’t take isn’t sent again and again', async () => {
  vi.useRealTimers();
  const { asked } = testDataLayer({
    inNoteTaskApplyChanges() {
      throw new PermissionError('Permission Denied');
    },
  });
  const tasks = new NoteTasks({} as EditorPage, '', [], async () => 'n', {
    onDiskFailure() {},
    onSaved() {},
  });
  tasks.changed({ revision: 1, taskGroups: [] });
  await tasks.save();
  // One attempt, and then nothing is left to settle: a lasting refusal ends the change, unlike the
  // full disk above.
  expect([asked, tasks.hasUnsettledChanges]).toEqual([['inNoteTaskApplyChanges'], false]);
});

/**
 * The ids are the same at each call, so a new label is an edit of the same task and not another
 * task.
 */
const written = (label: string) => {
  const task = { noteLevelID: 'p', label, status: 'open', sortWeight: '1' } as const;
  return [{ noteLevelID: 'g', sortWeight: '1', children: [task] }];
};
test.each([
  ['as soon as they have come there', 100, written('Pack')[0]!.children],
  ['and made anew if they were deleted there', 30_000, []],
])('tasks are stored with the note that theirs has become, %s', async (_, time, children) => {
  const store = vi.fn();
  // At first the new note has the group but none of its tasks.
  let there: readonly object[] = [];
  const { push } = testDataLayer({
    inNoteTaskApplyChanges: store,
    Note: () => ({ taskGroups: [{ noteLevelID: 'g', sortWeight: '1', tasks: there }] }),
  });
  const page = { ask: vi.fn(async () => true) };
  const tasks = new NoteTasks(page as never, '', written('Pack'), async () => 'old', {
    onDiskFailure() {},
    onSaved() {},
  });
  tasks.follow('old');
  // The note gets another id while its tasks are on the page.
  tasks.follow('new');
  await vi.advanceTimersByTimeAsync(50);
  // Four edits, 80 milliseconds apart. None may be stored yet, and the page mustn't be asked to
  // drop its tasks, though the new note lacks them.
  for (const label of ['Pack t', 'Pack th', 'Pack the', 'Pack the tent']) {
    tasks.changed({ revision: 1, taskGroups: written(label) });
    await vi.advanceTimersByTimeAsync(80);
  }
  expect([store.mock.calls.length, page.ask.mock.calls.length]).toEqual([0, 0]);
  there = children;
  await push();
  await vi.advanceTimersByTimeAsync(time);
  // Just one change is stored, with the last label and the new id. It is compared with what the
  // note holds by then: the task Pack in the first row, nothing in the second, so that there the
  // task is made anew.
  const change = {
    noteID: 'new',
    taskGroups: written('Pack the tent'),
    loadedTaskGroups: [{ noteLevelID: 'g', children }],
  };
  expect(store.mock.calls).toMatchObject([[change]]);
  await tasks.end();
});
