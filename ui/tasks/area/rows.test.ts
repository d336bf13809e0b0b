/*
 * Checks how tasks are grouped, sorted and narrowed, on small lists built by hand and against a
 * fixed clock. `task` fills in a whole task, of which a test changes the few fields it is about.
 * `written` turns the resulting rows into short strings, so one comparison covers the headings,
 * the order and whether a date is hidden.
 */
import { expect, test } from 'vitest';
import { TabSelectedType } from '../state';
import type { ListedTask } from './documents';
import { narrowed, rowsOf } from './rows';

/**
 * Noon on 23 December in local time, as months count from 0. Hours added or taken away in the
 * tests, to 16:00 or 11:00, stay within that day.
 */
const NOW = new Date(2026, 11, 23, 12).getTime();
const HOUR = 3_600_000;
/**
 * The trip was updated later, so it comes first by note. The plan names group b before a, against
 * the alphabet, so that the order can't come out right by chance.
 */
const [plan, trip] = [
  { id: 'plan', label: 'Plan', updated: 1, noteContentInfo: { taskGroupNoteLevelIDs: ['b', 'a'] } },
  {
    id: 'trip',
    label: 'Trip',
    updated: 2,
    noteContentInfo: null,
    place: { id: 'home', stack: { id: 'stack' }, parent: null },
  },
];
/**
 * The id equals the label, so the expected lists can be read as names.
 */
const task = (label: string, fields: Partial<ListedTask> = {}) =>
  ({
    id: label,
    label,
    status: 'open',
    dueDate: null,
    dueDateUIOption: null,
    timeZone: null,
    flag: false,
    sortWeight: '5',
    taskGroupNoteLevelID: 'a',
    reminders: [],
    parent: plan!,
    ...fields,
  }) as ListedTask;
const day = (days: number) => ({ dueDate: NOW + days * 24 * HOUR, dueDateUIOption: 'date_only' as const });
const written = (tab: TabSelectedType, tasks: readonly ListedTask[]) =>
  rowsOf(tab, tasks, NOW).map((row) =>
    row.kind === 'task' ? `${row.id}${row.hides.includes('date') ? ' (undated)' : ''}` : `# ${row.id}`,
  );

test('tasks stand under their notes in the order of the text, completed ones last', () => {
  const tasks = [
    task('a2', { sortWeight: '9' }),
    task('a0', { sortWeight: '1', status: 'completed' }),
    task('a1', { sortWeight: '5' }),
    task('b1', { taskGroupNoteLevelID: 'b', sortWeight: '99' }),
    task('lost', { taskGroupNoteLevelID: 'c' }),
    task('t', { parent: trip! }),
  ];
  // b1 leads its note in spite of weight 99, because its group comes first. The group of “lost” is
  // unknown to the note and goes after the known ones; a0 has the lowest weight but is completed.
  expect(written(TabSelectedType.ByNote, tasks)).toEqual([
    '# trip',
    't',
    '# plan',
    'b1',
    'a1',
    'a2',
    'lost',
    'a0',
  ]);
});

test('tasks stand under the day they are due, and don’t say it again', () => {
  const tasks = [
    task('someday'),
    task('done', { status: 'completed', ...day(-1) }),
    task('next week', day(7)),
    task('at four', { dueDate: NOW + 4 * HOUR, dueDateUIOption: 'date_time' }),
    task('today', day(0)),
    task('at eleven', { dueDate: NOW - HOUR, dueDateUIOption: 'date_time' }),
    task('tomorrow', day(1)),
    task('last week', day(-7)),
  ];
  expect(written(TabSelectedType.ByDate, tasks)).toEqual([
    '# overdue',
    'last week',
    'at eleven',
    '# today',
    'at four',
    'today (undated)',
    '# tomorrow',
    'tomorrow (undated)',
    '# later',
    'next week',
    '# noDate',
    'someday',
    '# completed',
    'done',
  ]);
  // The one without a date, c, comes after b, and a is left out for want of a flag.
  const flagged = [task('c', { flag: true }), task('a'), task('b', { flag: true, ...day(1) })];
  expect(written(TabSelectedType.Flagged, flagged)).toEqual(['b', 'c']);
});

test('a whole day that was chosen elsewhere stands under the same day here, with its date', () => {
  const timeZone = 'Pacific/Kiritimati';
  // Nine in the morning at UTC+14 is 19:00 UTC on the day before. Read as a mere moment, the 24th
  // would fall on the 23rd in many zones.
  const on = (date: string) => ({ ...day(0), dueDate: Date.parse(`${date}T09:00+14:00`), timeZone });
  const tasks = [task('the 24th there', on('2026-12-24')), task('the 25th there', on('2026-12-25'))];
  expect(written(TabSelectedType.ByDate, tasks)).toEqual([
    '# tomorrow',
    'the 24th there',
    '# later',
    'the 25th there',
  ]);
});

test.each([
  ['the note', 'trip'],
  ['its notebook', 'home'],
  ['the stack of that', 'stack'],
])('tasks are found in %s', (_what, id) => {
  // “Paint” lies in another note, and “Pa” has no note at all, which leaves it out of every
  // result.
  const tasks = [
    task('Pack', { parent: trip! }),
    task('Pay', { parent: trip! }),
    task('Paint'),
    { ...task('Pa'), parent: null },
  ];
  const location = { id, type: '', label: '' };
  const labels = (search: string) =>
    narrowed(tasks, { search, filters: { location } }).map(({ label }) => label);
  expect(labels('')).toEqual(['Pack', 'Pay']);
  expect(labels('PAC')).toEqual(['Pack']);
});
