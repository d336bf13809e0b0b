import { afterAll, afterEach, beforeAll, expect, onTestFinished, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { taskFieldNames, taskSettingsFields, taskSettingsNames } from '../../protocol/tasks';
import { ClientVantleTypes } from '../../protocol/vantle';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { validateDB } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { schemaToGraphQLArgs } from '../engine/surface/types';
import { signedInClient, testClient, until } from '../host/testClient';
import { genNoteCreate } from '../model/builders';
import { mutator, plain, ref } from '../model/mutators/common';
import { genTasksDataCreateOps, getTasksExportData, parseAndValidateTasksExportData } from '.';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
const open: { close(): Promise<void> }[] = [];
afterEach(async () => {
  for (const one of open.splice(0)) await one.close();
});

interface Shown {
  id: string;
  label: string;
  status: string;
  reminders: { id: string; status: string; scheduledNotification: { mute: boolean } | null }[];
}
async function device(email: string, note: string, plugins: readonly Plugin[] = []) {
  const { ask, assembled, host } = await signedInClient(running.url, email, { plugins });
  open.push(assembled);
  return {
    ask: ask as (text: string) => Promise<Record<string, { result: string }>>,
    host,
    async close() {
      open.splice(open.indexOf(assembled), 1);
      await assembled.close();
    },
    isSettled: () => assembled.accounts.current!.store.loadPending().length === 0,
    async groups() {
      const { Note } = (await ask(`{ Note(id: "${note}") { taskGroups { noteLevelID tasks {
        id label status ${taskFieldNames} reminders { id status scheduledNotification { mute } }
      } } } }`)) as { Note: { taskGroups: { noteLevelID: string; tasks: Shown[] }[] | null } };
      return Note.taskGroups ?? [];
    },
  };
}
let people = 0;
async function twoDevices() {
  const email = `tasks${people++}@example.com`;
  const { id } = running.service.accounts.create({ email, password: 'secret1' });
  const library = running.service.library(id);
  const { guid } = library.createNote({ seed: 'n', title: 'Trip', content: '<qd-note></qd-note>' });
  return { note: guid, library, here: await device(email, guid), there: await device(email, guid) };
}

test('a task that is ticked on one device falls silent on the other', async () => {
  const { note, here, there } = await twoDevices();
  const { taskCreate } = await here.ask(
    `mutation { taskCreate(container: "${note}", label: "Pack", taskGroupNoteLevelID: "g") { result } }`,
  );
  const task = taskCreate!.result;
  await here.ask(
    `mutation { reminderCreate(source: "${task}", reminderDate: 1, reminderDateUIOption: date_time) { result } }`,
  );
  const shown = async () => (await there.groups())[0]?.tasks[0];
  await until(
    'the reminder is there',
    async () => (await shown())?.reminders[0]?.scheduledNotification,
    3000,
  );
  expect(await there.groups()).toMatchObject([
    { noteLevelID: 'g', tasks: [{ id: task, label: 'Pack', status: 'open' }] },
  ]);
  await there.ask(`mutation { taskUpdate(task: "${task}", status: completed) { success } }`);
  await until('it is ticked', async () => (await here.groups())[0]!.tasks[0]!.status === 'completed');
  await until('all is confirmed', () => here.isSettled() && there.isSettled());
  const silent = { status: 'muted', scheduledNotification: { mute: true } };
  expect((await here.groups())[0]!.tasks).toMatchObject([{ reminders: [silent] }]);
  expect(await here.groups()).toEqual(await there.groups());

  await here.ask(`mutation { taskDelete(task: "${task}") { success } }`);
  await until('it is gone', async () => !(await there.groups())[0]!.tasks?.length);
});

test('what others do with a task is shown though the notes can’t be asked for', async () => {
  const { note, here, there } = await twoDevices();
  const { switches } = running.service;
  onTestFinished(() => switches.clear());
  let failures = 0;
  switches.chance = (method) => (method === 'getSyncState' && ++failures ? { status: 503 } : undefined);
  const make = (label: string) =>
    here.ask(
      `mutation { taskCreate(container: "${note}", label: "${label}", taskGroupNoteLevelID: "g") { result } }`,
    );
  const labels = async () => (await there.groups())[0]?.tasks?.map(({ label }) => label);
  await make('Pack');
  await until('both pause', () => failures > 1);
  await make('Pay');
  await expect.poll(labels, { timeout: 5000 }).toEqual(['Pack', 'Pay']);
});

test('who rewords a task without a network that somebody else rewords, too, is asked once which words stay', async () => {
  const { note, here, there } = await twoDevices();
  const { taskCreate } = await here.ask(
    `mutation { taskCreate(container: "${note}", label: "Call?", taskGroupNoteLevelID: "g") { result } }`,
  );
  const task = taskCreate!.result;
  const shown = async () => (await there.groups())[0]?.tasks?.[0];
  await until('both have it', async () => here.isSettled() && (await shown()));
  const reword = (on: typeof here, label: string) =>
    on.ask(`mutation { taskUpdate(task: "${task}", label: "${label}") { success } }`);
  there.host.setOnline(false);
  for (const label of ['Call', 'Call before nine']) await reword(there, label);
  await there.ask(`mutation { taskUpdate(task: "${task}", status: completed) { success } }`);
  await reword(here, 'Call Dr Weber');
  await until('one has arrived', here.isSettled);
  there.host.setOnline(true);
  // What else was changed arrives all the same.
  await until('the other has, too', async () => (await here.groups())[0]!.tasks[0]!.status === 'completed');
  const words = { task, label: 'Call before nine', formerLabel: 'Call?', others: 'Call Dr Weber' };
  const query = '{ RefusedMutations { taskWords { task label formerLabel others } } }';
  await expect.poll(() => there.ask(query)).toEqual({ RefusedMutations: [{ taskWords: words }] });
  await expect.poll(shown).toMatchObject({ label: 'Call Dr Weber', status: 'completed' });
});

test.each([
  ['is asked at the next start', 'Call before nine', ['Call before nine']],
  ['isn’t asked for words that were changed back', 'Call?', []],
])(
  'who rewords a task right before the app ends, and others do so, too, %s',
  async (_what, last, refused) => {
    const { note, here, there } = await twoDevices();
    const { taskCreate } = await here.ask(
      `mutation { taskCreate(container: "${note}", label: "Call?", taskGroupNoteLevelID: "g") { result } }`,
    );
    const task = taskCreate!.result;
    await until('both have it', async () => here.isSettled() && (await there.groups())[0]?.tasks?.length);
    for (const label of ['Call', last])
      await there.ask(`mutation { taskUpdate(task: "${task}", label: "${label}") { success } }`);
    await there.close();
    await here.ask(`mutation { taskUpdate(task: "${task}", label: "Call Dr Weber") { success } }`);
    await until('the others are done', here.isSettled);
    const again = await testClient(running.url, { host: there.host });
    open.push(again.assembled);
    const pending = () => again.assembled.accounts.current!.store.loadPending();
    await until('all is sent', () => pending().every(({ state }) => state === 'refused'));
    expect(await again.ask('{ RefusedMutations { taskWords { task label } } }')).toEqual({
      RefusedMutations: refused.map((label) => ({ taskWords: { task, label } })),
    });
    expect((await here.groups())[0]!.tasks).toMatchObject([{ label: 'Call Dr Weber' }]);
  },
);

const groups = (label: string) =>
  `[{ noteLevelID: "g", sortWeight: "", children: [{ noteLevelID: "t", label: "${label}", status: "open", sortWeight: "", timeZone: "" }] }]`;
/** Rewords the task "t" in the open note, which shows it as `from`. */
const write = (on: Awaited<ReturnType<typeof device>>, note: string, from: string, label: string) =>
  on.ask(
    `mutation { inNoteTaskApplyChanges(noteID: "${note}", taskGroupList: ${groups(label)}, loadedTaskGroupList: ${groups(from)}) { success } }`,
  );

test('who is still writing when the words of others arrive doesn’t overwrite them', async () => {
  const { note, here, there } = await twoDevices();
  const { taskCreate } = await here.ask(
    `mutation { taskCreate(container: "${note}", label: "Call", taskGroupNoteLevelID: "g", noteLevelID: "t") { result } }`,
  );
  const label = async (on: typeof here) => (await on.groups())[0]?.tasks?.[0]?.label;
  await until('both have it', async () => here.isSettled() && (await label(there)) === 'Call');
  await here.ask(`mutation { taskUpdate(task: "${taskCreate!.result}", label: "Call Ann") { success } }`);
  await until('the others’ words are there', async () => (await label(there)) === 'Call Ann');
  await write(there, note, 'Call', 'Call now');
  await expect
    .poll(() => there.ask('{ RefusedMutations { taskWords { label others } } }'), { timeout: 5000 })
    .toEqual({ RefusedMutations: [{ taskWords: { label: 'Call now', others: 'Call Ann' } }] });
  expect(await label(here)).toBe('Call Ann');
});

test('words that replace refused ones, in the note or as the answer, overwrite none that nobody here has seen', async () => {
  const { note, here, there } = await twoDevices();
  const { taskCreate } = await here.ask(
    `mutation { taskCreate(container: "${note}", label: "Call?", taskGroupNoteLevelID: "g", noteLevelID: "t") { result } }`,
  );
  const task = taskCreate!.result;
  await until('both have it', async () => here.isSettled() && (await there.groups())[0]?.tasks?.length);
  const reword = (on: typeof here, label: string, more = '') =>
    on.ask(`mutation { taskUpdate(task: "${task}", label: "${label}"${more}) { success } }`);
  const refused = async () => {
    const { RefusedMutations } = await there.ask('{ RefusedMutations { taskWords { label others } } }');
    return (RefusedMutations as unknown as { taskWords: object }[]).map(({ taskWords }) => taskWords);
  };
  there.host.setOnline(false);
  await reword(there, 'Call');
  await reword(here, 'Call Dr Weber');
  await until('one has arrived', here.isSettled);
  there.host.setOnline(true);
  const first = { label: 'Call', others: 'Call Dr Weber' };
  await expect.poll(refused).toEqual([first]);

  await write(there, note, 'Call', 'Call now');
  const second = { label: 'Call now', others: 'Call Dr Weber' };
  await expect.poll(refused, { timeout: 5000 }).toEqual([first, second]);

  await reword(here, 'Call the dentist');
  await until('it has arrived', here.isSettled);
  await reword(there, 'Call now', ', formerLabel: "Call Dr Weber"');
  const third = { label: 'Call now', others: 'Call the dentist' };
  await expect.poll(refused, { timeout: 5000 }).toEqual([first, second, third]);
  expect((await here.groups())[0]!.tasks).toMatchObject([{ label: 'Call the dentist' }]);
});

test('a reminder that goes with the time of a day stays away when the date is in the end as it was', async () => {
  const { note, here } = await twoDevices();
  const day = 'dueDate: 90000000, timeZone: "UTC", dueDateUIOption';
  const { taskCreate } = await here.ask(
    `mutation { taskCreate(container: "${note}", label: "Pay", taskGroupNoteLevelID: "g", ${day}: date_only) { result } }`,
  );
  const task = taskCreate!.result;
  await here.ask(
    `mutation { reminderCreate(source: "${task}", reminderDate: 3600000, reminderDateUIOption: relative_to_due) { result } }`,
  );
  await until('all is confirmed', here.isSettled);
  const reminders = async () => (await here.groups())[0]!.tasks[0]!.reminders.length;
  expect(await reminders()).toBe(1);
  for (const kind of ['date_time', 'date_only'])
    await here.ask(`mutation { taskUpdate(task: "${task}", ${day}: ${kind}) { success } }`);
  expect(await reminders()).toBe(0);
  await until('all is confirmed', here.isSettled);
  expect(await reminders()).toBe(0);
});

test('a note that goes to the trash takes its reminders along, and back', async () => {
  const { note, here, there } = await twoDevices();
  const make = async (status: string) => {
    const { taskCreate } = await here.ask(
      `mutation { taskCreate(container: "${note}", label: "${status}", status: "${status}", taskGroupNoteLevelID: "g") { result } }`,
    );
    await here.ask(
      `mutation { reminderCreate(source: "${taskCreate!.result}", reminderDate: 1) { result } }`,
    );
  };
  await make('open');
  await make('completed');
  const states = async () =>
    (await there.groups())
      .flatMap(({ tasks }) => tasks)
      .map(({ label, reminders }) => `${label} ${reminders.map(({ status }) => status)}`)
      .sort()
      .join();
  await until('both are there', async () => (await states()) === 'completed muted,open active');
  await here.ask(`mutation { noteDelete(note: "${note}") { success } }`);
  await until('all are silent', async () => (await states()) === 'completed muted,open muted');
  await here.ask(`mutation { noteRestore(note: "${note}") { success } }`);
  await until('the open one rings again', async () => (await states()) === 'completed muted,open active');
  await until('all is confirmed', () => here.isSettled() && there.isSettled());
  await expect.poll(here.groups).toEqual(await there.groups());
});

test('two devices that make their first task without a network make one note for them', async () => {
  const { library, here, there } = await twoDevices();
  const make = async ({ ask, host }: typeof here, label: string) => {
    host.setOnline(false);
    const answer = await ask(
      'mutation { taskGroupCreateDefaultTaskNoteUpsert { result { taskGroupID defaultTaskNoteID } } }',
    );
    const { taskGroupID, defaultTaskNoteID } = answer.taskGroupCreateDefaultTaskNoteUpsert!.result as never;
    await ask(
      `mutation { taskCreate(container: "${defaultTaskNoteID}", label: "${label}", taskGroupNoteLevelID: "${taskGroupID}") { result } }`,
    );
    return defaultTaskNoteID as string;
  };
  const made = await make(here, 'Pack');
  expect(await make(there, 'Call')).toBe(made);
  for (const { host } of [here, there]) host.setOnline(true);
  await until('all is confirmed', () => here.isSettled() && there.isSettled());
  const { TASK } = ClientVantleTypes.EntityType;
  const tasks = running.service.entities.list({ note: made }, TASK).map(({ label }) => label);
  expect(tasks.sort()).toEqual(['Call', 'Pack']);
  expect(library.table('note').size).toBe(2);
});

test('the note for new tasks is forgotten at the service too when it is deleted for good', async () => {
  const { note, here, there } = await twoDevices();
  const settings = async () => {
    const query = '{ getTaskUserSettings { defaultTaskNoteId defaultReminder } }';
    return JSON.stringify([await here.ask(query), await there.ask(query)]);
  };
  const both = (defaultTaskNoteId: string | null, defaultReminder: boolean) =>
    JSON.stringify([0, 1].map(() => ({ getTaskUserSettings: { defaultTaskNoteId, defaultReminder } })));
  await here.ask(`mutation { taskUserSettingsSetDefaultTaskNote(noteID: "${note}") { result } }`);
  await until('both know the note', async () => (await settings()) === both(note, false));
  await here.ask(`mutation { noteDelete(note: "${note}") { success } }`);
  await here.ask(`mutation { noteExpunge(note: "${note}") { success } }`);
  await here.ask('mutation { taskUserSettingsUpsert(defaultReminder: true) { result } }');
  await until('all is confirmed', here.isSettled);
  await until('both have forgotten it', async () => (await settings()) === both(null, true));
});

test('each setting for tasks reaches the other device', async () => {
  const { here, there } = await twoDevices();
  const values = { boolean: true, string: 'x', number: 5, 'number[]': [5, -5] };
  const settings = Object.fromEntries(
    Object.entries(taskSettingsFields).map(([name, type]) => [name, values[type]]),
  );
  const given = Object.entries(settings).map(([name, value]) => `${name}: ${JSON.stringify(value)}`);
  await here.ask(`mutation { taskUserSettingsUpsert(${given}) { result } }`);
  const query = `{ getTaskUserSettings { ${taskSettingsNames} } }`;
  await until('they are there', async () => (await there.ask(query)).getTaskUserSettings);
  for (const device of [here, there])
    expect(await device.ask(query)).toEqual({ getTaskUserSettings: settings });
});

/** Creates another note with the same tasks. */
const copier: Plugin = {
  name: 'copier',
  mutatorDefs: () => ({
    noteWithTasks: mutator({
      needs: { tasksData: 'string' },
      async execute(trc, ctx, { tasksData }) {
        const result = plain();
        const { noteID, owner } = await genNoteCreate(trc, ctx, { label: 'Copy', noteContent: 'x' }, result);
        const data = parseAndValidateTasksExportData(tasksData)!;
        await genTasksDataCreateOps(trc, ctx, data, noteID, result, owner);
        return result;
      },
    }),
  }),
  defineMutators: () => ({
    copyTasks: {
      type: GenericMutationResult,
      args: schemaToGraphQLArgs({ note: 'ID' }),
      async resolve(_parent, { note }: { note: string }, context) {
        const db = validateDB(context);
        const data = await getTasksExportData(context, (await db.getNode(context, ref('Note', note)))!);
        await db.runMutator(context.trc, 'noteWithTasks', { tasksData: JSON.stringify(data) });
        return { success: true };
      },
    } satisfies ResolverEntry,
  }),
};

test('the tasks of a copied note are with the service once the note is', async () => {
  const email = `tasks${people++}@example.com`;
  const { id } = running.service.accounts.create({ email, password: 'secret1' });
  const library = running.service.library(id);
  const { guid } = library.createNote({ seed: 'n', title: 'Trip', content: '<qd-note></qd-note>' });
  const here = await device(email, guid, [copier]);
  for (const [label, group] of [
    ['Pack', 'g'],
    ['Rest', 'h'],
  ])
    await here.ask(
      `mutation { taskCreate(container: "${guid}", label: "${label}", status: "completed", taskGroupNoteLevelID: "${group}") { result } }`,
    );
  await until('all is confirmed', here.isSettled);
  here.host.setOnline(false);
  await here.ask(`mutation { copyTasks(note: "${guid}") { success } }`);
  here.host.setOnline(true);
  const copy = await until('the copy is there', () =>
    [...library.table<{ guid: string; title: string }>('note').values()].find(
      ({ title }) => title === 'Copy',
    ),
  );
  const there = await device(email, copy.guid);
  const brief = (groups: Awaited<ReturnType<typeof here.groups>>) =>
    groups.map(({ noteLevelID, tasks }) => [
      noteLevelID,
      ...(tasks ?? []).map((task) => `${task.label} ${task.status}`),
    ]);
  await until('the tasks have followed', async () => (await there.groups())[1]?.tasks?.length);
  expect(brief(await there.groups())).toEqual(brief(await here.groups()));
});
