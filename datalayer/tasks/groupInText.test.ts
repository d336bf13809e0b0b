/*
 * Asks for a note's task group on devices of one test service and checks which group is taken and
 * when a new one is written into the text. The cases differ in what the device has at that moment:
 * the text, a text whose list of groups hasn't arrived, or no text, which is brought about by
 * going offline before the note is read. One more test filters TaskList. Whatever has to travel
 * through the service is awaited with until before it is checked.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { taskGroupBlock, taskGroupsIn } from '../../qdml';
import { person, until } from '../host/testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/**
 * Every call of device signs in once more for the same person, so two devices share the note but
 * each has to fetch it for itself.
 */
async function withNote(content = '<qd-note>Words</qd-note>') {
  const { library, device: signIn } = person(running);
  const { guid: note } = library.createNote({ seed: 'n', title: 'Trip', content });
  const device = async () => {
    const phone = await signIn();
    return {
      ...phone,
      async group() {
        const { taskGroupNoteLevelID } = await phone.run<{ taskGroupNoteLevelID: string }>(
          `taskGroupForNewTasks(noteID: "${note}") { taskGroupNoteLevelID }`,
        );
        return taskGroupNoteLevelID;
      },
      text: async () =>
        (
          await phone.read<{ content: { content: string | null } }>(
            `Note(id: "${note}") { content { content } }`,
          )
        ).content.content,
    };
  };
  return { note, device, library };
}

test('a note without tasks gets one group at the end of its text, whoever asks first', async () => {
  const { device } = await withNote();
  const [here, there] = [await device(), await device()];
  // Both calls start before either has its answer. Without the turns in groupForNewTasks each
  // could find a text without a group and add its own.
  const [first, second] = await Promise.all([here.group(), here.group()]);
  expect(first).toBe(second);
  const text = await here.text();
  expect(taskGroupsIn(text!)).toEqual([first]);
  expect(text).toMatch(/^<qd-note>Words<div/);
  await until('the other device has it', async () => (await there.text()) === text);
  expect(await there.group()).toBe(first);
});

test('a group that the text names is taken before its list has arrived', async () => {
  // Of two groups in the text the last one counts, so b is expected and not a.
  const { device } = await withNote(`<qd-note>${taskGroupBlock('a')}${taskGroupBlock('b')}</qd-note>`);
  const here = await device();
  expect(await here.group()).toBe('b');
});

test('a note whose text isn’t on the device gets the group once it is, and nothing of the text is lost', async () => {
  const { device, note } = await withNote();
  const here = await device();
  // The device goes offline before it has read the note, so there is no text to write into. The
  // first call keeps an addition with a new id, and the second, which waits its turn, finds that
  // addition through findWaiting.
  here.host.setOnline(false);
  const [group, second] = await Promise.all([here.group(), here.group()]);
  expect(second).toBe(group);
  await here.run(`taskCreate(container: "${note}", label: "Pack", taskGroupNoteLevelID: "${group}")`);
  expect(await here.group()).toBe(group);
  expect(await here.text()).toBeNull();
  here.host.setOnline(true);
  await until('the text has the group', async () => taskGroupsIn((await here.text()) ?? '').length > 0);
  expect(taskGroupsIn((await here.text())!)).toEqual([group]);
  expect(await here.text()).toContain('Words');
  expect(await here.group()).toBe(group);
});

test('the open tasks outside the trash, by their due date', async () => {
  const { device, note } = await withNote();
  const here = await device();
  const make = (label: string, more = '') =>
    here.run(`taskCreate(container: "${note}", label: "${label}", taskGroupNoteLevelID: "g"${more})`);
  await make('late', ', dueDate: 3000, flag: true');
  await make('early', ', dueDate: 1000');
  await make('done', ', status: "completed"');
  await make('never');
  const list = async (filter = '') => {
    const found = await here.read<{ list: { label: string }[] }>(`TaskList(
      filters: [{ field: status, match: { string: "open" } }, { field: isNoteInTrash, match: { boolean: false } }${filter}]
      sorts: [{ field: dueDate, order: ASC }]
    ) { list { label } }`);
    return found.list.map(({ label }) => label).sort();
  };
  expect(await list()).toEqual(['early', 'late', 'never']);
  // Of the due dates 1000 and 3000 only the first lies between 500 and 2000. A task without a due
  // date doesn't match a range either.
  expect(await list(', { field: dueDate, min: { int: 500 }, max: { int: 2000 } }')).toEqual(['early']);
  expect(await list(', { field: flag, match: { boolean: true } }')).toEqual(['late']);
  await here.run(`noteDelete(note: "${note}")`);
  expect(await list()).toEqual([]);
  await here.run(`noteRestore(note: "${note}")`);
  expect(await list()).toHaveLength(3);
});

test('a list that is begun while another device writes in the note stays in it, and is there once', async () => {
  const { device, note, library } = await withNote('<qd-note><div>Words</div></qd-note>');
  const here = await device();
  // Reading the text once brings it onto the device. So group() can write into it through
  // noteSetContent while offline, with the hash of the text it started from.
  await here.text();
  here.host.setOnline(false);
  const group = await here.group();
  await here.run(`taskCreate(container: "${note}", label: "Pack", taskGroupNoteLevelID: "${group}")`);
  library.updateNote({ guid: note, content: '<qd-note><div>Words</div><div>More</div></qd-note>' });
  here.host.setOnline(true);
  await until('both are in the text', () => {
    const { content } = library.note(note);
    return content.includes('More') && taskGroupsIn(content).includes(group);
  });
  // The two changes must meet in the one note, not leave a second note beside it.
  expect(library.table('note').size).toBe(1);
  expect(await here.ask('{ TaskList { list { label } } }')).toEqual({
    TaskList: { list: [{ label: 'Pack' }] },
  });
});
