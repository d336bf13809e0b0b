/*
 * Applies edited task groups to a note through inNoteTaskApplyChanges and checks what the graph
 * then holds. A phone is kept offline, so nothing from the service interferes and each change
 * stays in the list of pending mutations, where it can be counted. Changes from elsewhere are
 * played by running taskUpdate, taskDelete and the like on the same phone between two calls of
 * apply. The last test covers the note that is made for tasks without one.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { getTaskUserSettingsIdByUserId } from '../../protocol/tasks';
import { person } from '../host/testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/** An offline phone, with a note that has two task groups. */
async function phone() {
  // The phone signs in first and goes offline afterwards.
  const { id, library, device } = person(running);
  const { guid: note } = library.createNote({ seed: 'n', title: 'Trip', content: '<qd-note></qd-note>' });
  const client = await device();
  client.host.setOnline(false);
  const groups = async () => {
    type Groups = { noteLevelID: string; tasks: object[] | null }[];
    const { taskGroups } = await client.read<{
      taskGroups: Groups | null;
    }>(`Note(id: "${note}") { taskGroups {
      noteLevelID sortWeight tasks { label status dueDate timeZone flag noteLevelID reminders { noteLevelID reminderDate reminderDateUIOption } }
    } }`);
    return taskGroups;
  };
  return {
    ...{ ...client, id, note, groups },
    // The names of the mutations that are still unsent. Offline they pile up, so a longer list
    // means that something was written.
    pending: () => client.assembled.accounts.current!.store.loadPending().map(({ name }) => name),
    apply: (edited: readonly object[], loaded: readonly object[]) =>
      client.ask(
        `mutation ($edited: [TaskGroupInput]!, $loaded: [TaskGroupInput]!) {
          inNoteTaskApplyChanges(noteID: "${note}", taskGroupList: $edited, loadedTaskGroupList: $loaded, sourceOfChange: "text") { success }
        }`,
        { edited, loaded },
      ),
  };
}
/**
 * The id serves as the label, too, unless more overrides it, so that a task can be found by its
 * name.
 */
const task = (noteLevelID: string, more = {}) => ({
  noteLevelID,
  label: noteLevelID,
  status: 'open',
  timeZone: 'UTC',
  sortWeight: '5',
  ...more,
});
const group = (noteLevelID: string, sortWeight: string, ...children: object[]) => ({
  noteLevelID,
  sortWeight,
  children,
});
const alarm = { noteLevelID: 'alarm', reminderDate: 7, reminderDateUIOption: 'date_time' };

test('what is changed in the text is merged with what has changed elsewhere', async () => {
  const { read, run, apply, groups, pending } = await phone();
  const loaded = [
    group('a', '1', task('pack', { reminders: [alarm] }), task('rest'), task('gone')),
    group('b', '2'),
  ];
  // With nothing loaded before, each group, task and reminder counts as added.
  await apply(loaded, []);
  expect(await groups()).toMatchObject([
    { noteLevelID: 'a', sortWeight: '1000001', tasks: [{ label: 'pack', reminders: [alarm] }, {}, {}] },
    { noteLevelID: 'b', sortWeight: '1000002', tasks: [] },
  ]);
  const { list } = await read<{ list: { id: string; label: string }[] }>('TaskList { list { id label } }');
  const idOf = (name: string) => list.find(({ label }) => label === name)!.id;

  // Meanwhile, on another device:
  await run(`taskUpdate(task: "${idOf('pack')}", dueDate: 100, timeZone: "CET")`);
  await run(`taskDelete(task: "${idOf('gone')}")`);
  const before = pending().length;
  // Edited and loaded are the same, so the user has changed nothing. The graph differs from both
  // by now, yet no mutation may come of that, or the due date and the deletion from elsewhere
  // would be undone.
  await apply(loaded, loaded);
  expect(pending().slice(before)).toEqual([]);

  // Against loaded, rest moves from a to b and gets its flag, pack gets a new label and loses its
  // alarm, and the groups change places. The task gone is in both lists, so its absence from the
  // graph is a deletion elsewhere and it isn't made again.
  await apply(
    [
      group('b', '1', task('rest', { flag: true })),
      group('a', '2', task('pack', { label: 'Pack!' }), task('gone')),
    ],
    loaded,
  );
  expect(await groups()).toMatchObject([
    { noteLevelID: 'b', tasks: [{ label: 'rest', flag: true }] },
    // The due date that was set elsewhere stays. The reminder was removed in the text.
    { noteLevelID: 'a', tasks: [{ label: 'Pack!', dueDate: 100, timeZone: 'CET', reminders: [] }] },
  ]);
});

test('a group that came from elsewhere stays behind those of the text', async () => {
  const { run, apply, groups, note } = await phone();
  const loaded = [group('a', '1'), group('b', '2')];
  await apply(loaded, []);
  await run(`taskCreate(container: "${note}", label: "x", taskGroupNoteLevelID: "new")`);
  // The text had a and b and now has b, while the graph lists a, b and new. As new was not among
  // the loaded groups, its absence from the text doesn't count as a removal, and it is put behind
  // b.
  await apply([group('b', '1')], loaded);
  expect((await groups())!.map(({ noteLevelID }) => noteLevelID)).toEqual(['b', 'new']);
});

test('a group keeps its tasks in the note though another device has left it out of the list, until they are deleted', async () => {
  const { run, apply, groups, note } = await phone();
  await apply([group('a', '1', task('pack'))], []);
  // The list now names b alone, but a still has the task pack and is therefore shown after the
  // listed groups.
  await run(`taskGroupUpsertInNoteContentInfo(noteID: "${note}", taskGroupNoteLevelIDs: ["b"])`);
  expect(await groups()).toMatchObject([
    { noteLevelID: 'b', tasks: [] },
    { noteLevelID: 'a', tasks: [{ label: 'pack' }] },
  ]);
  // The list in the graph is already just b, so syncGroups writes nothing. Group a disappears
  // because its one task is deleted.
  await apply([group('b', '1')], [group('b', '1'), group('a', '2', task('pack'))]);
  expect(await groups()).toMatchObject([{ noteLevelID: 'b' }]);
});

test('an id that stands for two things changes nothing', async () => {
  const { apply, pending } = await phone();
  // The reminder has the id of its group. Ids are checked across groups, tasks and reminders
  // together, and before the first mutation, which is why nothing is pending afterwards.
  const twice = [group('a', '1', task('pack', { reminders: [{ ...alarm, noteLevelID: 'a' }] }))];
  await expect(apply(twice, [])).rejects.toThrow('noteLevelID a is duplicate.');
  expect(pending()).toEqual([]);
});

test('the note for tasks without one is made once, and again when it lies in the trash', async () => {
  const { run, read, id } = await phone();
  const settings = () => read('getTaskUserSettings { id defaultTaskNoteId defaultTaskNoteLabel }');
  expect(await settings()).toBeNull();
  const make = async () => {
    const { result } = await run<{ result: { taskGroupID: string; defaultTaskNoteID: string } }>(
      `taskGroupCreateDefaultTaskNoteUpsert(
        defaultTaskNoteLabel: "Things to do", noteContent: "<qd-note><div>Mine</div></qd-note>"
      ) { result { taskGroupID defaultTaskNoteID } }`,
    );
    return result;
  };
  const first = await make();
  // The second call finds the note of the first and returns the same two ids.
  expect(await make()).toEqual(first);
  const note = first.defaultTaskNoteID;
  const { content } = await read<{ content: { content: string } }>(
    `Note(id: "${note}") { content { content } }`,
  );
  expect(content.content).toMatch(
    new RegExp(
      `^<qd-note><div>Mine</div><div style="--qd-task-group:true; --qd-id:${first.taskGroupID};.*</qd-note>$`,
    ),
  );
  // A note in the trash is no longer taken for new tasks, so the next call makes another and the
  // settings must point to that one.
  await run(`noteDelete(note: "${note}")`);
  const second = await make();
  expect(second.defaultTaskNoteID).not.toBe(note);
  expect(await settings()).toEqual({
    id: getTaskUserSettingsIdByUserId(id),
    defaultTaskNoteId: second.defaultTaskNoteID,
    defaultTaskNoteLabel: 'Things to do',
  });
});
