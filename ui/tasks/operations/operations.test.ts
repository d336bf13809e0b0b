/*
 * Runs the task operations through a signed-in client against a running test service, and reads
 * the results back with a query of its own. The set-up starts the service, signs in and connects
 * the query layer to the client's engine, so it must be done before a query can run. The tests
 * share that one account and its notes, which is why most of them begin with a fresh note. Several
 * changes are started without being waited for, or arrive by way of the service, so many
 * expectations poll. The last two tests need no stored data: they check the pure functions that
 * work out reminders.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { signedInClient } from '../../../datalayer/host/testClient';
import { type TestService, testService } from '../../../noteservice/testClient';
import type { NoteTaskGroup } from '../../../pages/editor/protocol';
import { ClientVantleTypes } from '../../../protocol/vantle';
import { taskGroupsIn } from '../../../qdml';
import { connector, gql, type VelloraWorkerIPC } from '../../data/client';
import { copyNoteMutation } from '../../data/documents';
import { loadTaskGroups } from '../../editor/tasks/taskGroups';
import {
  createTask,
  createTaskNote,
  deleteCompletedTasks,
  getRemindersForNewDate,
  getReminderWithOffset,
  getTaskGroupsInNote,
  getUserDefaultNote,
  moveTask,
  type ReminderRecord,
  resetCompletedTasks,
  taskMoveMutation,
  taskRanker,
  taskUpdateMutation,
  taskWeightMutation,
  updateTask,
} from '.';

const HOUR = 3_600_000;
const MINUTE = 60_000;
/**
 * The next full hour plus two days, so 48 to 49 hours ahead. Reminders some hours before it are
 * still to come, and it falls on a whole minute, which matters because stored and wanted reminders
 * are compared by the minute.
 */
const DUE = Math.ceil(Date.now() / HOUR) * HOUR + 48 * HOUR;

const storedQuery = gql(`query ($id: String!) {
  Note(id: $id) {
    label
    isUntitled
    content { content }
    taskGroups {
      noteLevelID
      tasks {
        id label status sortWeight dueDate dueDateUIOption timeZone flag
        reminders { id reminderDate reminderDateUIOption dueDateOffset }
      }
    }
  }
}`);

let running: TestService;
let close: () => Promise<void>;
/**
 * Gives every note a seed of its own: n0, n1 and so on.
 */
let made = 0;
let newNote: () => string;
let home: string;
beforeAll(async () => {
  running = await testService();
  const { id } = running.service.accounts.create({ email: 'tasks@example.com', password: 'secret1' });
  const { assembled } = await signedInClient(running.url, 'tasks@example.com');
  close = () => assembled.close();
  // The answer goes through JSON, so the tests get plain data that is detached from the engine's
  // objects, and fields that are undefined drop out.
  const request = async (_action: unknown, { query, vars }: { query: string; vars: never }) =>
    JSON.parse(JSON.stringify(await assembled.engine.getData(query, vars)));
  connector.init({ request } as unknown as VelloraWorkerIPC);
  const library = running.service.library(id);
  home = library.defaultNotebook.guid!;
  // The note is made at the service and not on the device, so a test can't use it before it has
  // arrived; readyNote waits for that.
  newNote = () =>
    library.createNote({ seed: `n${made++}`, title: 'Trip', content: '<qd-note>Words</qd-note>' }).guid;
});
afterAll(async () => {
  await close();
  await running.end();
});

/** The note, once the device has it. */
const noteOf = (id: string) => storedQuery.execute({ id });
/**
 * Polls until the device can read the text of the new note. A query that fails counts as null, so
 * a note that isn't there yet leads to another try and not to a failed test.
 */
async function readyNote(): Promise<string> {
  const id = newNote();
  await expect
    .poll(() =>
      noteOf(id).then(
        (note) => note.content.content,
        () => null,
      ),
    )
    .toContain('Words');
  return id;
}
/**
 * Puts the tasks of all groups in one list by rising weight. Weights are strings and compare
 * character by character, so '10' comes before '9'.
 */
const tasksOf = async (id: string) =>
  (await noteOf(id)).taskGroups
    ?.flatMap(({ tasks }) => tasks ?? [])
    .sort((a, b) => (a.sortWeight < b.sortWeight ? -1 : 1)) ?? [];
const labelsOf = async (id: string) => (await tasksOf(id)).map(({ label }) => label).join();

test('tasks come to the end of a note, and its text shows them', async () => {
  const noteId = await readyNote();
  // One after the other, since each new weight is worked out from the heaviest one already stored.
  for (const label of ['a', 'b', 'c']) await createTask({ noteId, label }, []);
  expect(await labelsOf(noteId)).toBe('a,b,c');
  const { taskGroups, content } = await noteOf(noteId);
  // The text must name the same groups as the stored ones, in the same order.
  expect(taskGroupsIn(content.content!)).toEqual(taskGroups!.map(({ noteLevelID }) => noteLevelID));
});

// The first expectation holds only while no earlier test has created a task without a note,
// because the account is shared. A new test that does so belongs after this one.
test('a task without a note goes to the note for such tasks, which is made once', async () => {
  expect(await getUserDefaultNote()).toBeUndefined();
  const first = await createTask({ label: 'a' }, []);
  const second = await createTask({ label: 'b' }, []);
  expect(second.noteId).toBe(first.noteId);
  expect(await getUserDefaultNote()).toBe(first.noteId);
  // The list with one empty object asks for exactly one group: the second task must not have made
  // another.
  expect(await noteOf(first.noteId)).toMatchObject({ label: 'Things to do', taskGroups: [{}] });
});

test('a task moves to any place, also where no weight is free', async () => {
  const noteId = await readyNote();
  for (const label of ['a', 'b', 'c']) await createTask({ noteId, label }, []);
  const tasks = await tasksOf(noteId);
  const [group] = (await getTaskGroupsInNote(noteId))!;
  // `from` counts in the list as it was read at the start, which isn't read again, so 0 stays task
  // a and 2 stays task c through all the moves.
  const move = (from: number, destIndex: number) =>
    moveTask({ taskId: tasks[from]!.id, destNoteId: noteId, destTaskGroupId: group!.noteLevelID, destIndex });
  await move(2, 0);
  await expect.poll(() => labelsOf(noteId)).toBe('c,a,b');
  // With three tasks, 0 to 3 are valid places, 3 being the end.
  await expect(move(0, 4)).rejects.toThrow('Index out of bounds');
  // Equal weights leave no room between the tasks. A move alone would change one weight and leave
  // the other two at '5', so three different weights show that the group was spread anew. That
  // happens in the background, hence the poll.
  for (const { id } of tasks) await taskWeightMutation.execute({ id, sortWeight: '5' });
  await move(0, 3);
  await expect
    .poll(async () => new Set((await tasksOf(noteId)).map(({ sortWeight }) => sortWeight)).size)
    .toBe(3);
  expect((await tasksOf(noteId)).at(-1)?.label).toBe('a');
  // The heaviest weight that fits leaves no room behind it.
  await taskWeightMutation.execute({ id: tasks[0]!.id, sortWeight: '9'.repeat(taskRanker.maxLength()) });
  // The new task needs a weight above one that has nothing above it, so the group is spread again
  // and d gets the last of the new weights.
  await createTask({ noteId, label: 'd' }, []);
  await expect.poll(async () => (await labelsOf(noteId)).slice(-3)).toBe('a,d');
});

// The copy holds two tasks, and the original a is moved in beside them. The three must differ in
// noteLevelID, also after the service is made to hold the same one twice.
test('a task in a copy of its note, and one that shares an id from before, are tasks of their own', async () => {
  const noteId = await readyNote();
  for (const label of ['a', 'b']) await createTask({ noteId, label }, []);
  const [a] = await tasksOf(noteId);
  const { result: copy } = await copyNoteMutation.execute({ note: noteId, container: home });
  const [group] = (await getTaskGroupsInNote(copy))!;
  await taskMoveMutation.execute({
    id: a!.id,
    destNoteID: copy,
    destTaskGroupNoteLevelID: group!.noteLevelID,
  });
  // Reads the ids as the editor gets them, from the single group of the copy.
  const idsIn = async () => {
    const [{ children }] = (await loadTaskGroups(copy)) as [NoteTaskGroup];
    return children.map(({ noteLevelID }) => noteLevelID);
  };
  expect(new Set(await idsIn()).size).toBe(3);

  const { entities } = running.service;
  // Looks into the service's own store, past the device.
  const stored = () => entities.list({ note: copy }, ClientVantleTypes.EntityType.TASK);
  await expect.poll(() => stored().length).toBe(3);
  const [first, second] = stored();
  // Writes the first task's id into the second one directly at the service, a state that the
  // device then has to deal with.
  entities.put({ ...second!, noteLevelID: first!.noteLevelID }, { note: copy }, ['noteLevelID']);
  // The device hears of it first.
  const atService = () => new Set(stored().map(({ noteLevelID }) => noteLevelID)).size;
  // Both sides must end with three different ids, so a repair that stays on the device isn't
  // enough.
  await expect.poll(async () => [new Set(await idsIn()).size, atService()]).toEqual([3, 3]);
});

test('a changed task keeps the reminders that still fit', async () => {
  const [noteId, other] = [await readyNote(), await readyNote()];
  const relative: ReminderRecord = { reminderDate: DUE - HOUR, reminderDateUIOption: 'relative_to_due' };
  const fixed: ReminderRecord = { reminderDate: DUE - 5 * HOUR, reminderDateUIOption: 'date_time' };
  const due = { dueDate: DUE, dueDateUIOption: 'date_time', timeZone: 'UTC' } as const;
  const { taskId } = await createTask({ noteId, label: 'a', ...due }, [relative, fixed]);
  const read = async (id = noteId) => (await tasksOf(id)).find((task) => task.id === taskId);
  // Dates are given as distances from DUE in milliseconds, with the earliest first.
  const dates = async () =>
    (await read())!.reminders!.map(({ reminderDate }) => reminderDate! - DUE).sort((a, b) => a - b);
  await expect.poll(dates).toEqual([-5 * HOUR, -HOUR]);
  const before = (await read())!;
  // Only the relative reminder has a distance: DUE - HOUR less DUE is -3,600,000.
  expect(before.reminders!.find(({ dueDateOffset }) => dueDateOffset)?.dueDateOffset).toBe(-HOUR);

  // The due date moves by two hours, so the relative reminder, one hour before it, goes from DUE -
  // HOUR to DUE + HOUR and fits what is wanted. The fixed one doesn't fit and is rewritten to DUE.
  const later = { ...relative, reminderDate: DUE + HOUR };
  await updateTask(before, { label: 'b', ...due, dueDate: DUE + 2 * HOUR }, [
    later,
    { ...fixed, reminderDate: DUE },
  ]);
  await expect.poll(dates).toEqual([0, HOUR]);
  const changed = (await read())!;
  // The same ids as before show that the reminders were kept or updated, and not deleted and made
  // anew.
  expect(changed.reminders!.map(({ id }) => id).sort()).toEqual(before.reminders!.map(({ id }) => id).sort());

  // Values that don't mention the due date clear it, and the empty list takes away both reminders.
  await updateTask(changed, { noteId: other, label: 'c' }, []);
  await expect.poll(async () => (await read(other))?.reminders).toEqual([]);
  expect(await read(other)).toMatchObject({
    label: 'c',
    dueDate: null,
    dueDateUIOption: null,
    timeZone: null,
  });
  expect(await tasksOf(noteId)).toEqual([]);
});

test('a change writes only what the person has changed, and not over what came meanwhile', async () => {
  const noteId = await readyNote();
  const due = { dueDate: DUE, dueDateUIOption: 'date_time', timeZone: 'UTC' } as const;
  const { taskId: id } = await createTask({ noteId, label: 'a', flag: false, ...due }, []);
  // The task as the person saw it; the next change stands for one made elsewhere afterwards.
  const [seen] = await tasksOf(noteId);
  await taskUpdateMutation.execute({ id, dueDate: DUE + HOUR, flag: true, sortWeight: '77' });
  // Compared with what was seen, only the label differs. The later due date, the flag and the
  // weight '77' must therefore survive.
  await updateTask(seen!, { ...due, label: 'b', flag: false }, []);
  await expect
    .poll(async () => (await tasksOf(noteId))[0])
    .toMatchObject({ label: 'b', dueDate: DUE + HOUR, flag: true, sortWeight: '77' });
});

test('completed tasks are opened again without their dates, or deleted', async () => {
  const noteId = await readyNote();
  const due = { dueDate: DUE, dueDateUIOption: 'date_time', timeZone: 'UTC', flag: true } as const;
  const { taskId: id } = await createTask({ noteId, label: 'a', ...due }, [
    { reminderDate: DUE, reminderDateUIOption: 'relative_to_due' },
    { reminderDate: DUE, reminderDateUIOption: 'date_time' },
  ]);
  await createTask({ noteId, label: 'b' }, []);
  await taskUpdateMutation.execute({ id, status: 'completed' });
  // createTask doesn't wait for its reminders. Without this the reset could be given a note that
  // lacks them, and would leave them in place.
  await expect.poll(async () => (await tasksOf(noteId))[0]!.reminders).toHaveLength(2);
  resetCompletedTasks(await noteOf(noteId), true);
  await expect
    .poll(async () => (await tasksOf(noteId))[0])
    .toMatchObject({ status: 'open', dueDate: null, flag: false, reminders: [] });
  await taskUpdateMutation.execute({ id, status: 'completed' });
  // The note is read again because the completed tasks are picked from the note that is passed in,
  // not from the store.
  await deleteCompletedTasks(await noteOf(noteId));
  expect(await labelsOf(noteId)).toBe('b');
});

test('a new note for tasks has a title, and a group in its text', async () => {
  // Blanks at the ends go, and the line break becomes a space.
  const { newNoteId, newTaskGroupId } = await createTaskNote('  Packing\nlist ');
  const { label, isUntitled, content, taskGroups } = await noteOf(newNoteId);
  expect({ label, isUntitled }).toEqual({ label: 'Packing list', isUntitled: false });
  expect(taskGroupsIn(content.content!)).toEqual([newTaskGroupId]);
  expect(taskGroups).toMatchObject([{ noteLevelID: newTaskGroupId }]);
});

const at = (
  reminderDate: number,
  reminderDateUIOption: ReminderRecord['reminderDateUIOption'] = 'relative_to_due',
) => ({
  reminderDate,
  reminderDateUIOption,
});
const none = { defaultRemindersEnabled: false };
/**
 * At the due time, and five minutes before it.
 */
const defaults = { defaultRemindersEnabled: true, defaultRemindersOffsets: [0, -5 * MINUTE] };
const past = Date.now() - 10 * HOUR;
// The columns are the name, the due date before and after, the current reminders, the preference
// and the result. In the third row a reminder 15 minutes before DUE stays 15 minutes before DUE +
// 5 hours. In the fourth, one of eight reminders is past and goes, and five of the remaining seven
// stay. In the last, the past reminder stays, since past ones are dropped only when the new due
// date has a time.
test.each<[string, ...Parameters<typeof getRemindersForNewDate>, readonly object[]]>([
  [
    'the usual ones, even in the past',
    { dueDate: null, dueDateUIOption: null },
    { dueDate: past, dueDateUIOption: 'date_time' },
    [],
    defaults,
    [at(past), at(past - 5 * MINUTE)],
  ],
  [
    'none for a whole day',
    { dueDate: null, dueDateUIOption: null },
    { dueDate: DUE, dueDateUIOption: 'date_only' },
    [],
    defaults,
    [],
  ],
  [
    'those that follow, at their distance',
    { dueDate: DUE, dueDateUIOption: 'date_time' },
    { dueDate: DUE + 5 * HOUR, dueDateUIOption: 'date_time' },
    [at(DUE - 15 * MINUTE)],
    none,
    [at(DUE + 5 * HOUR - 15 * MINUTE)],
  ],
  [
    'the first five that are still to come',
    { dueDate: DUE, dueDateUIOption: 'date_time' },
    { dueDate: DUE, dueDateUIOption: 'date_time' },
    [at(past, 'date_time'), ...Array.from({ length: 7 }, (_, i) => at(DUE + i, 'date_time'))],
    none,
    Array.from({ length: 5 }, (_, i) => at(DUE + i, 'date_time')),
  ],
  [
    'those of a whole day, at their distance',
    { dueDate: DUE, dueDateUIOption: 'date_only' },
    { dueDate: DUE + 24 * HOUR, dueDateUIOption: 'date_only' },
    [at(DUE - 2 * HOUR)],
    none,
    [at(DUE + 22 * HOUR)],
  ],
  [
    'none that followed when the time is taken off',
    { dueDate: DUE, dueDateUIOption: 'date_time' },
    { dueDate: DUE, dueDateUIOption: 'date_only' },
    [at(DUE), at(past, 'date_time')],
    none,
    [at(past, 'date_time')],
  ],
])('after a change of the due date a task has %s', (_what, before, after, current, preference, expected) => {
  expect(getRemindersForNewDate(before, after, current, preference)).toEqual(expected);
});

// The distance is signed: 15 minutes before is -900,000 milliseconds. In the other two cases the
// property must be absent altogether.
test('only a reminder that follows a time has a distance from it', () => {
  expect(getReminderWithOffset(at(DUE - 15 * MINUTE), DUE, 'date_time')).toHaveProperty(
    'dueDateOffset',
    -900_000,
  );
  expect(getReminderWithOffset(at(DUE), DUE, 'date_only')).not.toHaveProperty('dueDateOffset');
  expect(getReminderWithOffset(at(DUE, 'date_time'), DUE, 'date_time')).not.toHaveProperty('dueDateOffset');
});
