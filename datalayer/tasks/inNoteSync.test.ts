import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { getTaskUserSettingsIdByUserId } from '../../protocol/tasks';
import { signedInClient } from '../host/testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

type Answers = Record<string, { result: string }>;
let people = 0;
/** An offline phone, with a note that has two task groups. */
async function phone() {
  const email = `sync${people++}@example.com`;
  const { id } = running.service.accounts.create({ email, password: 'secret1' });
  const { guid: note } = running.service
    .library(id)
    .createNote({ seed: 'n', title: 'Trip', content: '<qd-note></qd-note>' });
  const client = await signedInClient(running.url, email);
  const { host, assembled } = client;
  host.setOnline(false);
  const ask = client.ask as (text: string, variables?: object) => Promise<Answers>;
  const groups = async () => {
    const { Note } = (await client.ask(`{ Note(id: "${note}") { taskGroups {
      noteLevelID sortWeight tasks { label status dueDate timeZone flag noteLevelID reminders { noteLevelID reminderDate reminderDateUIOption } }
    } } }`)) as { Note: { taskGroups: { noteLevelID: string; tasks: object[] | null }[] | null } };
    return Note.taskGroups;
  };
  return {
    id,
    note,
    ask,
    groups,
    pending: () => assembled.accounts.current!.store.loadPending().map(({ name }) => name),
    close: () => assembled.close(),
    apply: (edited: readonly object[], loaded: readonly object[]) =>
      ask(
        `mutation ($note: String!, $edited: [TaskGroupInput]!, $loaded: [TaskGroupInput]!) {
          inNoteTaskApplyChanges(noteID: $note, taskGroupList: $edited, loadedTaskGroupList: $loaded, sourceOfChange: "text") { success }
        }`,
        { note, edited, loaded },
      ),
  };
}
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
  const { apply, groups, ask, pending, close } = await phone();
  const loaded = [
    group('a', '1', task('pack', { reminders: [alarm] }), task('rest'), task('gone')),
    group('b', '2'),
  ];
  await apply(loaded, []);
  expect(await groups()).toMatchObject([
    { noteLevelID: 'a', sortWeight: '1000001', tasks: [{ label: 'pack', reminders: [alarm] }, {}, {}] },
    { noteLevelID: 'b', sortWeight: '1000002', tasks: [] },
  ]);
  const ids = (await ask('{ TaskList { list { id label } } }')) as never as {
    TaskList: { list: { id: string; label: string }[] };
  };
  const idOf = (name: string) => ids.TaskList.list.find(({ label }) => label === name)!.id;

  // Meanwhile, on another device:
  await ask(`mutation { taskUpdate(task: "${idOf('pack')}", dueDate: 100, timeZone: "CET") { success } }`);
  await ask(`mutation { taskDelete(task: "${idOf('gone')}") { success } }`);
  const before = pending().length;
  await apply(loaded, loaded);
  expect(pending().slice(before)).toEqual([]);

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
  await close();
});

test('a group that came from elsewhere stays behind those of the text', async () => {
  const { apply, groups, ask, note, close } = await phone();
  const loaded = [group('a', '1'), group('b', '2')];
  await apply(loaded, []);
  await ask(
    `mutation { taskCreate(container: "${note}", label: "x", taskGroupNoteLevelID: "new") { result } }`,
  );
  await apply([group('b', '1')], loaded);
  expect((await groups())!.map(({ noteLevelID }) => noteLevelID)).toEqual(['b', 'new']);
  await close();
});

test('a group keeps its tasks in the note though another device has left it out of the list, until they are deleted', async () => {
  const { apply, groups, ask, note, close } = await phone();
  await apply([group('a', '1', task('pack'))], []);
  await ask(
    `mutation { taskGroupUpsertInNoteContentInfo(noteID: "${note}", taskGroupNoteLevelIDs: ["b"]) { result } }`,
  );
  expect(await groups()).toMatchObject([
    { noteLevelID: 'b', tasks: [] },
    { noteLevelID: 'a', tasks: [{ label: 'pack' }] },
  ]);
  await apply([group('b', '1')], [group('b', '1'), group('a', '2', task('pack'))]);
  expect(await groups()).toMatchObject([{ noteLevelID: 'b' }]);
  await close();
});

test('an id that stands for two things changes nothing', async () => {
  const { apply, pending, close } = await phone();
  const twice = [group('a', '1', task('pack', { reminders: [{ ...alarm, noteLevelID: 'a' }] }))];
  await expect(apply(twice, [])).rejects.toThrow('noteLevelID a is duplicate.');
  expect(pending()).toEqual([]);
  await close();
});

test('the note for tasks without one is made once, and again when it lies in the trash', async () => {
  const { ask, id, close } = await phone();
  const settings = async () =>
    (await ask('{ getTaskUserSettings { id defaultTaskNoteId defaultTaskNoteLabel } }')) as object;
  expect(await settings()).toEqual({ getTaskUserSettings: null });
  const make = async () => {
    const answer = (await ask(`mutation { taskGroupCreateDefaultTaskNoteUpsert(
      defaultTaskNoteLabel: "Things to do", noteContent: "<qd-note><div>Mine</div></qd-note>"
    ) { success result { taskGroupID defaultTaskNoteID } } }`)) as never as {
      taskGroupCreateDefaultTaskNoteUpsert: { result: { taskGroupID: string; defaultTaskNoteID: string } };
    };
    return answer.taskGroupCreateDefaultTaskNoteUpsert.result;
  };
  const first = await make();
  expect(await make()).toEqual(first);
  const note = first.defaultTaskNoteID;
  const { Note } = (await ask(`{ Note(id: "${note}") { content { content } } }`)) as never as {
    Note: { content: { content: string } };
  };
  expect(Note.content.content).toMatch(
    new RegExp(
      `^<qd-note><div>Mine</div><div style="--qd-task-group:true; --qd-id:${first.taskGroupID};.*</qd-note>$`,
    ),
  );
  await ask(`mutation { noteDelete(note: "${note}") { success } }`);
  const second = await make();
  expect(second.defaultTaskNoteID).not.toBe(note);
  expect(await settings()).toEqual({
    getTaskUserSettings: {
      id: getTaskUserSettingsIdByUserId(id),
      defaultTaskNoteId: second.defaultTaskNoteID,
      defaultTaskNoteLabel: 'Things to do',
    },
  });
  await close();
});
