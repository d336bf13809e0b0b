/*
 * These tests run the mutators for tasks, reminders and notes against a graph in memory and read
 * the resulting nodes and edges back. Each test builds its own graph with two notes through
 * graphWithNote, whose helpers create tasks and reminders and fetch single fields. Some also look
 * at what is waiting to be sent or at the plan for the service, because merging changes can't be
 * seen in the graph alone. The last two cover the parser for exported tasks and the order in which
 * a query returns them.
 */
import { expect, test } from 'vitest';
import { LexoRankSafeMinChar } from '../../core/ranks';
import { createTraceContext } from '../../core/trace';
import { ref } from '../model/mutators/common';
import { testGraph, USER } from '../model/mutators/testGraph';
import {
  getNoteContentInfoIDByNoteID,
  getQDScheduledNotificationPlugin,
  getQDTaskPlugin,
  parseAndValidateTasksExportData,
} from '.';

const HOUR = 3_600_000;
/**
 * A fixed time in milliseconds, like HOUR, so that expected dates are plain sums such as DUE + 4 *
 * HOUR.
 */
const DUE = 1_800_000_000_000;

/**
 * The notes n and m both lie in the home notebook. A test that needs a second place for a task, or
 * another default note, uses m.
 */
async function graphWithNote() {
  const g = await testGraph({ plugins: [getQDTaskPlugin(), getQDScheduledNotificationPlugin()] });
  const add = (id: string, fields = {}) =>
    g.put('Note', id, { label: id, ...fields }, [{ from: [g.home, 'children', 'parent'] }]);
  await add('n');
  await add('m');
  // Gives undefined for a node that is gone, so a test can check for removal by comparing with
  // undefined.
  const fields = async (type: string, id: string) => (await g.get(type, id))?.NodeFields;
  return {
    ...g,
    add,
    fields,
    // Resolves to the id of the new task. Parameters given by a test replace the defaults,
    // including the note and the group.
    task: (params = {}) =>
      g.run('taskCreate', { container: 'n', label: 'Pack', taskGroupNoteLevelID: 'g1', ...params }),
    reminder: (task: string, params = {}) =>
      g.run('reminderCreate', { source: task, reminderDateUIOption: 'date_time', ...params }),
    groups: async (note: string) =>
      (await fields('NoteContentInfo', getNoteContentInfoIDByNoteID(note)))?.taskGroupNoteLevelIDs,
    /** Whether the reminder and its notification are muted. */
    silence: async (reminder: string) => [
      (await fields('Reminder', reminder))?.status,
      (await fields('ScheduledNotification', `TaskReminder:${reminder}`))?.mute,
    ],
  };
}

test('a task lies in its note and in a group of it, and moves with both', async () => {
  const g = await graphWithNote();
  // The awaits in the list run one after the other, so g1 is entered before g2, and the order
  // checked below is fixed.
  const [first, second] = [await g.task({ sortWeight: null }), await g.task({ taskGroupNoteLevelID: 'g2' })];
  expect(await g.at(ref('Note', 'n'), 'tasks')).toEqual([first, second]);
  expect(await g.groups('n')).toEqual(['g1', 'g2']);
  expect(await g.get('Task', first)).toMatchObject({
    label: 'Pack',
    owner: USER,
    NodeFields: { status: 'open', inNote: true, sortWeight: LexoRankSafeMinChar, dueDate: null },
  });
  // The task is already in this note and group and shares its id with no other, so the move has to
  // produce no operations. The mutator is run directly here because its plan is what counts.
  const stay = { task: first, destNoteID: 'n', destTaskGroupNoteLevelID: 'g1' };
  expect((await g.engine.runMutator(createTraceContext('test'), 'taskMove', stay)).ops).toEqual([]);
  await g.run('taskMove', { task: first, destNoteID: 'm', destTaskGroupNoteLevelID: 'g9' });
  expect([await g.at(ref('Note', 'n'), 'tasks'), await g.at(ref('Note', 'm'), 'tasks')]).toEqual([
    [second],
    [first],
  ]);
  // n still lists g1 although its only task there has moved away: a move adds a group to the
  // target but takes none from the source.
  expect([await g.groups('n'), await g.groups('m')]).toEqual([['g1', 'g2'], ['g9']]);
  await g.run('taskDelete', { task: first });
  expect(await g.get('Task', first)).toBeNull();
});

// Each row has the reminder's fields, the change to the task, and the reminder's date afterwards,
// where undefined means that the reminder is gone. In the first row the reminder is an hour before
// the due date, which moves by five hours, so DUE + 4 * HOUR is expected.
test.each<[string, object, object, number | null | undefined]>([
  ['follows the due date', { reminderDate: DUE - HOUR }, { dueDate: DUE + 5 * HOUR }, DUE + 4 * HOUR],
  ['without a due date of its own', { dueDateOffset: -HOUR }, { dueDate: DUE }, DUE - HOUR],
  ['stays when another field changes', { reminderDate: DUE - HOUR }, { label: 'Other' }, DUE - HOUR],
  ['goes with the due date', { reminderDate: DUE - HOUR }, { dueDate: null }, undefined],
  [
    'goes with the time of the day',
    { reminderDate: DUE - HOUR },
    { dueDate: DUE, dueDateUIOption: 'date_only' },
    undefined,
  ],
])('a reminder relative to the due date %s', async (what, given, change, expected) => {
  const g = await graphWithNote();
  // The wording of the title decides this: the row that starts with "without" gets a task with no
  // due date, so its reminder has only an offset until the change sets one.
  const dated = what.startsWith('without')
    ? {}
    : { dueDate: DUE, dueDateUIOption: 'date_time', timeZone: 'UTC' };
  const task = await g.task(dated);
  const relative = await g.reminder(task, { ...given, reminderDateUIOption: 'relative_to_due' });
  // A reminder at a time of its own is the counterpart in every row: no change to the due date may
  // move or remove it.
  const fixed = await g.reminder(task, { reminderDate: DUE });
  await g.run('taskUpdate', { task, ...change });
  expect((await g.fields('Reminder', relative))?.reminderDate).toBe(expected);
  expect((await g.fields('Reminder', fixed))?.reminderDate).toBe(DUE);
  // A time zone or kind of date means nothing without a date, so both must be cleared with it.
  if ('dueDate' in change && change.dueDate === null)
    expect(await g.fields('Task', task)).toMatchObject({ timeZone: null, dueDateUIOption: null });
});

test('reminders that went with a cleared due date stay away when another one is set', async () => {
  const g = await graphWithNote();
  const task = await g.task({ dueDate: DUE });
  const reminder = await g.reminder(task, { reminderDate: DUE, reminderDateUIOption: 'relative_to_due' });
  // The first two changes may be merged, and so may the last two, but not the second with the
  // third. If clearing and setting were joined, the result would look like a plain move of the
  // date, and the reminder would survive it.
  const changes = [
    { dueDate: null },
    { label: 'Other' },
    { dueDate: DUE + HOUR },
    { dueDate: DUE + 2 * HOUR },
  ];
  for (const change of changes) await g.run('taskUpdate', { task, ...change });
  expect(await g.get('Reminder', reminder)).toBeNull();
  // Four changes leave two commands: the cleared date together with the label, and then the later
  // of the two new dates.
  const sent = g.engine.pending.filter(({ name }) => name === 'taskUpdate');
  expect(sent.map(({ params }) => params.dueDate)).toEqual([null, DUE + 2 * HOUR]);
});

test('reminders are silent while their task is done or its note lies in the trash', async () => {
  const g = await graphWithNote();
  const [open, done] = [await g.task(), await g.task()];
  const [rings, silent] = [await g.reminder(open), await g.reminder(done)];
  await g.run('taskUpdate', { task: done, status: 'completed' });
  // Created after its task was completed, unlike the one in silent, so it has to start out muted.
  const late = await g.reminder(done);
  const all = async () => [await g.silence(rings), await g.silence(silent), await g.silence(late)];
  // Each pair is the status of the reminder and the mute flag of its notification, which have to
  // agree.
  const [ACTIVE, MUTED] = [
    ['active', false],
    ['muted', true],
  ];
  expect(await all()).toEqual([ACTIVE, MUTED, MUTED]);
  await g.run('noteDelete', { note: 'n' });
  expect(await all()).toEqual([MUTED, MUTED, MUTED]);
  // Moving the note to the trash must reach the service as exactly one custom command that names
  // the note.
  const commands = (await g.remote()).plan!.ops.filter((op) => op.changeType === 'Custom');
  expect(commands).toEqual([
    { changeType: 'Custom', commandName: 'taskNoteMoveToTrash', params: { noteID: 'n' } },
  ]);
  await g.run('noteRestore', { note: 'n' });
  // Restoring the note wakes only the reminder of the open task. Those of the completed one stay
  // muted, so the status of the task counts and not just the note's return.
  expect(await all()).toEqual([ACTIVE, MUTED, MUTED]);
  await g.run('taskUpdate', { task: done, status: 'open', dueDate: null });
  expect(await all()).toEqual([ACTIVE, ACTIVE, ACTIVE]);
  await g.run('taskDelete', { task: done });
  // With the task, its reminders and their notifications are gone too, hence undefined for both
  // values.
  expect(await all()).toEqual([ACTIVE, [undefined, undefined], [undefined, undefined]]);
});

test('who may not edit the note may not change its tasks', async () => {
  const g = await graphWithNote();
  const task = await g.task();
  const reminder = await g.reminder(task);
  // The task and reminder are made before this, since a note in the trash can't be edited and
  // would refuse them.
  await g.run('noteDelete', { note: 'n' });
  const denied = 'Permission Denied';
  await expect(g.task()).rejects.toThrow(denied);
  await expect(g.run('taskUpdate', { task, label: 'x' })).rejects.toThrow(denied);
  await expect(g.run('taskDelete', { task })).rejects.toThrow(denied);
  await expect(g.reminder(task)).rejects.toThrow(denied);
  await expect(g.run('reminderUpdate', { reminder, reminderDate: DUE })).rejects.toThrow(denied);
  await expect(g.run('reminderDelete', { reminder })).rejects.toThrow(denied);
  const groups = { noteID: 'n', taskGroupNoteLevelIDs: [] };
  await expect(g.run('taskGroupUpsertInNoteContentInfo', groups)).rejects.toThrow(denied);
  // The target m can still be edited, so the refusal has to come from the note that the task is in
  // now.
  await expect(g.run('taskMove', { task, destNoteID: 'm', destTaskGroupNoteLevelID: 'g1' })).rejects.toThrow(
    denied,
  );
});

test('the note for tasks without one is forgotten when it is deleted for good', async () => {
  const g = await graphWithNote();
  // No note is named and there are no settings yet, so there is no default to fall back on.
  await expect(g.run('taskGroupUpsertInNoteContentInfo', { taskGroupNoteLevelIDs: ['a'] })).rejects.toThrow(
    'TaskUserSettings does not exist',
  );
  const settings = await g.run('taskUserSettingsSetDefaultTaskNote', { noteID: 'n' });
  // Setting another default keeps the same settings node and replaces its edge, so m is the only
  // default afterwards.
  expect(await g.run('taskUserSettingsSetDefaultTaskNote', { noteID: 'm' })).toBe(settings);
  expect(await g.at(ref('TaskUserSettings', settings), 'defaultTaskNote')).toEqual(['m']);
  // Without a noteID the groups go to the default note, in the order given and not sorted.
  await g.run('taskGroupUpsertInNoteContentInfo', { taskGroupNoteLevelIDs: ['b', 'a'] });
  expect(await g.groups('m')).toEqual(['b', 'a']);
  await g.run('noteExpunge', { note: 'm' });
  expect(await g.at(ref('TaskUserSettings', settings), 'defaultTaskNote')).toEqual([]);
});

const exported = { label: 'Pack', taskGroupNoteLevelID: 'g', sourceOfChange: '' };
// The last column is null if the parser should return null, empty if it should return the data
// unchanged, and otherwise a part of the expected error message.
test.each<[string, unknown, string | null]>([
  ['no JSON', '{', null],
  ['whole', { taskGroupNoteLevelIDs: ['g'], tasks: [exported] }, ''],
  ['without lists', {}, 'without its lists'],
  ['unknown group', { taskGroupNoteLevelIDs: [], tasks: [exported] }, 'not in the list of taskGroups'],
  [
    'wrong kind of date',
    { taskGroupNoteLevelIDs: ['g'], tasks: [{ ...exported, dueDateUIOption: 'relative_to_due' }] },
    'dueDateUIOption',
  ],
])('tasks that come with a note: %s', (_what, data, failure) => {
  const text = typeof data === 'string' ? data : JSON.stringify(data);
  const parse = () => parseAndValidateTasksExportData(text);
  // Null and the empty string are both falsy and lead to the second branch, where they are told
  // apart.
  if (failure) expect(parse).toThrow(failure);
  else expect(parse()).toEqual(failure === null ? null : data);
});

test('tasks that are dated as they are show the greatest weight first', async () => {
  const g = await graphWithNote();
  // Weights are compared as text, character by character: "9" is greater than "5", and "5" greater
  // than "45". As numbers, 45 would come first and the order would be c, a, b.
  for (const [label, sortWeight] of [
    ['b', '5'],
    ['c', '45'],
    ['a', '9'],
  ] as const)
    await g.task({ label, sortWeight });
  const trc = createTraceContext('test');
  const found = await g.store.combined.queryGraph(trc, null, 'Task', 'TasksInNote', { parent: 'n' });
  const nodes = await g.store.combined.batchGetNodes(
    trc,
    null,
    'Task',
    found.map(({ id }) => id),
  );
  expect(nodes.map((node) => node!.label)).toEqual(['a', 'b', 'c']);
});
