/*
 * Lets two devices of one person change the same tasks through a running test service and checks
 * that both end up with the same. Most tests take here and there from twoDevices, run mutations on
 * one and wait until the other shows the result or the service has confirmed it. Offline phases,
 * restarts and failing calls are used to make changes cross each other. Where both have reworded a
 * task, the words that lost are looked for in RefusedMutations. The last test adds a plugin of its
 * own that copies a note with its tasks.
 */
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { taskFieldNames, taskSettingsFields, taskSettingsNames } from '../../protocol/tasks';
import { ClientVantleTypes } from '../../protocol/vantle';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { validateDB } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { schemaToGraphQLArgs } from '../engine/surface/types';
import { type Device, person, until } from '../host/testClient';
import { mutator, plain, ref } from '../model/mutators/common';
import { genNoteCreate } from '../model/newNote';
import { genTasksDataCreateOps, getTasksExportData, parseAndValidateTasksExportData } from '.';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/**
 * The part of a task that the tests look at. scheduledNotification is null as long as there is
 * none for the reminder.
 */
interface Shown {
  id: string;
  label: string;
  status: string;
  reminders: { id: string; status: string; scheduledNotification: { mute: boolean } | null }[];
}
/**
 * Adds to a device what the tests ask again and again about one note. The device is spread into a
 * new object, so run, read, host and the rest can be used as before.
 */
const withTasks = (device: Device, note: string) => ({
  ...device,
  // True once no mutation waits in the store. Refused ones stay in that list, so a device with
  // refused words doesn't become settled, and tests with such words wait for the other device or
  // poll the query instead.
  isSettled: () => device.assembled.accounts.current!.store.loadPending().length === 0,
  async groups() {
    type Groups = { noteLevelID: string; tasks: Shown[] }[];
    const { taskGroups } = await device.read<{ taskGroups: Groups | null }>(`Note(id: "${note}") {
      taskGroups { noteLevelID tasks {
        id label status ${taskFieldNames} reminders { id status scheduledNotification { mute } }
      } }
    }`);
    return taskGroups ?? [];
  },
});
/**
 * Both devices belong to the same person and look at the same note, which the service has before
 * either signs in.
 */
async function twoDevices() {
  const { library, device } = person(running);
  const note = library.createNote({ seed: 'n', title: 'Trip', content: '<qd-note></qd-note>' }).guid;
  const [here, there] = [withTasks(await device(), note), withTasks(await device(), note)];
  return { note, library, device, here, there };
}

test('a task that is ticked on one device falls silent on the other', async () => {
  const { note, here, there } = await twoDevices();
  const task = await here.run(`taskCreate(container: "${note}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await here.run(`reminderCreate(source: "${task}", reminderDate: 1, reminderDateUIOption: date_time)`);
  const shown = async () => (await there.groups())[0]?.tasks[0];
  // The task can arrive before its reminder, and the reminder before its notification, hence the
  // optional steps in shown. Ticking the task sooner would leave nothing to fall silent.
  await until(
    'the reminder is there',
    async () => (await shown())?.reminders[0]?.scheduledNotification,
    3000,
  );
  expect(await there.groups()).toMatchObject([
    { noteLevelID: 'g', tasks: [{ id: task, label: 'Pack', status: 'open' }] },
  ]);
  await there.run(`taskUpdate(task: "${task}", status: completed)`);
  await until('it is ticked', async () => (await here.groups())[0]!.tasks[0]!.status === 'completed');
  // Equal data can be expected only when neither device has changes under way, so both are awaited
  // before the comparison below.
  await until('all is confirmed', () => here.isSettled() && there.isSettled());
  const silent = { status: 'muted', scheduledNotification: { mute: true } };
  expect((await here.groups())[0]!.tasks).toMatchObject([{ reminders: [silent] }]);
  expect(await here.groups()).toEqual(await there.groups());

  await here.run(`taskDelete(task: "${task}")`);
  // The group stays listed without tasks, and its tasks may then be null or an empty list; the
  // check takes both.
  await until('it is gone', async () => !(await there.groups())[0]!.tasks?.length);
});

test('what others do with a task is shown though the notes can’t be asked for', async () => {
  const { note, here, there } = await twoDevices();
  const { switches } = running.service;
  // The service is shared by all tests here, so the switch has to be taken back even if this test
  // fails.
  onTestFinished(() => switches.clear());
  let failures = 0;
  // Answers each getSyncState with 503 and counts it. The count is at least 1 when it is tested,
  // so the condition holds for every such call, while other methods go through.
  switches.chance = (method) => (method === 'getSyncState' && ++failures ? { status: 503 } : undefined);
  const make = (label: string) =>
    here.run(`taskCreate(container: "${note}", label: "${label}", taskGroupNoteLevelID: "g")`);
  const labels = async () => (await there.groups())[0]?.tasks?.map(({ label }) => label);
  await make('Pack');
  // Two failures show that the notes can't be synced. What is made from here on must reach the
  // other device by another way than getSyncState.
  await until('both pause', () => failures > 1);
  await make('Pay');
  await expect.poll(labels, { timeout: 5000 }).toEqual(['Pack', 'Pay']);
});

test('who rewords a task without a network that somebody else rewords, too, is asked once which words stay', async () => {
  const { note, here, there } = await twoDevices();
  const task = await here.run(`taskCreate(container: "${note}", label: "Call?", taskGroupNoteLevelID: "g")`);
  const shown = async () => (await there.groups())[0]?.tasks?.[0];
  await until('both have it', async () => here.isSettled() && (await shown()));
  const reword = (on: typeof here, label: string) => on.run(`taskUpdate(task: "${task}", label: "${label}")`);
  there.host.setOnline(false);
  // Two rewordings in a row while offline. They must lead to one question, not two, and the status
  // set afterwards must not be held back by them.
  for (const label of ['Call', 'Call before nine']) await reword(there, label);
  await there.run(`taskUpdate(task: "${task}", status: completed)`);
  await reword(here, 'Call Dr Weber');
  // The words of the other device have to be with the service first. Otherwise it would be open
  // whose words come too late.
  await until('one has arrived', here.isSettled);
  there.host.setOnline(true);
  // What else was changed arrives all the same.
  await until('the other has, too', async () => (await here.groups())[0]!.tasks[0]!.status === 'completed');
  // The former label is "Call?", the last one that both had, and not "Call", which was just a step
  // on the way. The label is the last one written.
  const words = { task, label: 'Call before nine', formerLabel: 'Call?', others: 'Call Dr Weber' };
  const query = '{ RefusedMutations { taskWords { task label formerLabel others } } }';
  await expect.poll(() => there.ask(query)).toEqual({ RefusedMutations: [{ taskWords: words }] });
  // The device that lost shows the words of the other, but keeps its own tick.
  await expect.poll(shown).toMatchObject({ label: 'Call Dr Weber', status: 'completed' });
});

// Each case gives the end of the title, the last words written before the app closes, and the
// labels that are to be asked about. Words that end up as they were before leave no question.
test.each([
  ['is asked at the next start', 'Call before nine', ['Call before nine']],
  ['isn’t asked for words that were changed back', 'Call?', []],
])(
  'who rewords a task right before the app ends, and others do so, too, %s',
  async (_what, last, refused) => {
    const { note, here, there } = await twoDevices();
    const task = await here.run(
      `taskCreate(container: "${note}", label: "Call?", taskGroupNoteLevelID: "g")`,
    );
    await until('both have it', async () => here.isSettled() && (await there.groups())[0]?.tasks?.length);
    // Nothing waits for these two to be sent; the app is closed right after them, and the next
    // start has to deal with what is left.
    for (const label of ['Call', last]) await there.run(`taskUpdate(task: "${task}", label: "${label}")`);
    await there.assembled.close();
    // Comes after the close, so the closed device can't know of these words when it starts again.
    await here.run(`taskUpdate(task: "${task}", label: "Call Dr Weber")`);
    await until('the others are done', here.isSettled);
    await there.restart();
    const pending = () => there.assembled.accounts.current!.store.loadPending();
    // Holds when what is left was refused, and also when nothing is left, as every is true for an
    // empty list. The second case needs the latter. isSettled wouldn't do, since refused mutations
    // stay in the store.
    await until('all is sent', () => pending().every(({ state }) => state === 'refused'));
    expect(await there.ask('{ RefusedMutations { taskWords { task label } } }')).toEqual({
      RefusedMutations: refused.map((label) => ({ taskWords: { task, label } })),
    });
    expect((await here.groups())[0]!.tasks).toMatchObject([{ label: 'Call Dr Weber' }]);
  },
);

/**
 * One group with one task, written as a GraphQL literal. The weight and the time zone are required
 * but may be empty, and they are the same in both lists of write, so the label is all that can
 * differ.
 */
const groups = (label: string) =>
  `[{ noteLevelID: "g", sortWeight: "", children: [{ noteLevelID: "t", label: "${label}", status: "open", sortWeight: "", timeZone: "" }] }]`;
/** Rewords the task "t" in the open note, which shows it as `from`. */
const write = (on: Device, note: string, from: string, label: string) =>
  on.run(
    `inNoteTaskApplyChanges(noteID: "${note}", taskGroupList: ${groups(label)}, loadedTaskGroupList: ${groups(from)}) { success }`,
  );

test('who is still writing when the words of others arrive doesn’t overwrite them', async () => {
  const { note, here, there } = await twoDevices();
  // The noteLevelID is set by hand, as write addresses the task by "t".
  const task = await here.run(
    `taskCreate(container: "${note}", label: "Call", taskGroupNoteLevelID: "g", noteLevelID: "t")`,
  );
  const label = async (on: typeof here) => (await on.groups())[0]?.tasks?.[0]?.label;
  await until('both have it', async () => here.isSettled() && (await label(there)) === 'Call');
  await here.run(`taskUpdate(task: "${task}", label: "Call Ann")`);
  await until('the others’ words are there', async () => (await label(there)) === 'Call Ann');
  // The device already has "Call Ann", but the open note still shows "Call". Because that is what
  // counts as the former label, the service's words are newer than those the user saw, and "Call
  // now" is refused.
  await write(there, note, 'Call', 'Call now');
  await expect
    .poll(() => there.ask('{ RefusedMutations { taskWords { label others } } }'), { timeout: 5000 })
    .toEqual({ RefusedMutations: [{ taskWords: { label: 'Call now', others: 'Call Ann' } }] });
  // The refusal must not have changed anything for the others.
  expect(await label(here)).toBe('Call Ann');
});

// Three refusals in a row, each by another way: offline words, words from the open note, and an
// answer that names the words it replaces. Each must be compared with what the user has seen, not
// with what the device has received.
test('words that replace refused ones, in the note or as the answer, overwrite none that nobody here has seen', async () => {
  const { note, here, there } = await twoDevices();
  const task = await here.run(
    `taskCreate(container: "${note}", label: "Call?", taskGroupNoteLevelID: "g", noteLevelID: "t")`,
  );
  await until('both have it', async () => here.isSettled() && (await there.groups())[0]?.tasks?.length);
  const reword = (on: typeof here, label: string, more = '') =>
    on.run(`taskUpdate(task: "${task}", label: "${label}"${more})`);
  // The refused words in the order in which they came, without the ids, so they can be compared as
  // a list.
  const refused = async () => {
    const found = await there.read<{ taskWords: object }[]>(
      'RefusedMutations { taskWords { label others } }',
    );
    return found.map(({ taskWords }) => taskWords);
  };
  there.host.setOnline(false);
  await reword(there, 'Call');
  await reword(here, 'Call Dr Weber');
  await until('one has arrived', here.isSettled);
  there.host.setOnline(true);
  const first = { label: 'Call', others: 'Call Dr Weber' };
  await expect.poll(refused).toEqual([first]);

  // The open note still shows the refused "Call". Writing on from there gives no sign that "Call
  // Dr Weber" was seen, so this is refused, too, and the first refusal stays beside it.
  await write(there, note, 'Call', 'Call now');
  const second = { label: 'Call now', others: 'Call Dr Weber' };
  await expect.poll(refused, { timeout: 5000 }).toEqual([first, second]);

  await reword(here, 'Call the dentist');
  await until('it has arrived', here.isSettled);
  // As an answer this names "Call Dr Weber" as the words it replaces, which would be accepted if
  // they were still in place. By now they have become "Call the dentist", so it is refused as
  // well.
  await reword(there, 'Call now', ', formerLabel: "Call Dr Weber"');
  const third = { label: 'Call now', others: 'Call the dentist' };
  await expect.poll(refused, { timeout: 5000 }).toEqual([first, second, third]);
  expect((await here.groups())[0]!.tasks).toMatchObject([{ label: 'Call the dentist' }]);
});

test('a reminder that goes with the time of a day stays away when the date is in the end as it was', async () => {
  const { note, here } = await twoDevices();
  // Ends in the name of the field, and each use adds its value. So the date and the zone are the
  // same throughout, and just the kind changes.
  const day = 'dueDate: 90000000, timeZone: "UTC", dueDateUIOption';
  const task = await here.run(
    `taskCreate(container: "${note}", label: "Pay", taskGroupNoteLevelID: "g", ${day}: date_only)`,
  );
  await here.run(
    `reminderCreate(source: "${task}", reminderDate: 3600000, reminderDateUIOption: relative_to_due)`,
  );
  await until('all is confirmed', here.isSettled);
  const reminders = async () => (await here.groups())[0]!.tasks[0]!.reminders.length;
  expect(await reminders()).toBe(1);
  // The first step gives the task a time, which removes the reminder that is relative to a date.
  // The second restores the kind of date but must not restore the reminder.
  for (const kind of ['date_time', 'date_only'])
    await here.run(`taskUpdate(task: "${task}", ${day}: ${kind})`);
  expect(await reminders()).toBe(0);
  // The check is made twice: right after the change on the device itself, and again after the
  // service has confirmed it, when the reminder could come back from there.
  await until('all is confirmed', here.isSettled);
  expect(await reminders()).toBe(0);
});

test('a note that goes to the trash takes its reminders along, and back', async () => {
  const { note, here, there } = await twoDevices();
  // The status is also the label, so the lines built by states tell the two tasks apart.
  const make = async (status: string) => {
    const task = await here.run(
      `taskCreate(container: "${note}", label: "${status}", status: "${status}", taskGroupNoteLevelID: "g")`,
    );
    await here.run(`reminderCreate(source: "${task}", reminderDate: 1)`);
  };
  await make('open');
  await make('completed');
  // One line per task with its label and the states of its reminders, such as "open active". They
  // are sorted and joined by commas, so the two tasks always give one string in the same order.
  const states = async () =>
    (await there.groups())
      .flatMap(({ tasks }) => tasks)
      .map(({ label, reminders }) => `${label} ${reminders.map(({ status }) => status)}`)
      .sort()
      .join();
  // The reminder of the completed task is muted from the start. It has to be so after the restore
  // as well, which shows that coming back from the trash doesn't simply wake all reminders.
  await until('both are there', async () => (await states()) === 'completed muted,open active');
  await here.run(`noteDelete(note: "${note}")`);
  await until('all are silent', async () => (await states()) === 'completed muted,open muted');
  await here.run(`noteRestore(note: "${note}")`);
  await until('the open one rings again', async () => (await states()) === 'completed muted,open active');
  await until('all is confirmed', () => here.isSettled() && there.isSettled());
  await expect.poll(here.groups).toEqual(await there.groups());
});

test('two devices that make their first task without a network make one note for them', async () => {
  const { library, here, there } = await twoDevices();
  // Works offline from the first step, so neither device can learn from the other which note was
  // made.
  const make = async ({ run, host }: typeof here, label: string) => {
    host.setOnline(false);
    const { result } = await run<{ result: { taskGroupID: string; defaultTaskNoteID: string } }>(
      'taskGroupCreateDefaultTaskNoteUpsert { result { taskGroupID defaultTaskNoteID } }',
    );
    const { taskGroupID: taskGroupNoteLevelID, defaultTaskNoteID: container } = result;
    await run('taskCreate', { container, label, taskGroupNoteLevelID });
    return container;
  };
  const made = await make(here, 'Pack');
  // Both have to arrive at the same id for the note by themselves, else the service would receive
  // two notes for tasks.
  expect(await make(there, 'Call')).toBe(made);
  for (const { host } of [here, there]) host.setOnline(true);
  await until('all is confirmed', () => here.isSettled() && there.isSettled());
  const { TASK } = ClientVantleTypes.EntityType;
  // Asks the service and not a device, so this proves that both tasks were accepted there, under
  // the one note.
  const tasks = running.service.entities.list({ note: made }, TASK).map(({ label }) => label);
  expect(tasks.sort()).toEqual(['Call', 'Pack']);
  // The two are the note from twoDevices and the shared one for tasks.
  expect(library.table('note').size).toBe(2);
});

test('the note for new tasks is forgotten at the service too when it is deleted for good', async () => {
  const { note, here, there } = await twoDevices();
  // Puts the answers of both devices into one string, so that a single comparison waits for both.
  // The order of the fields in the query has to match that in both below.
  const settings = async () => {
    const query = '{ getTaskUserSettings { defaultTaskNoteId defaultReminder } }';
    return JSON.stringify([await here.ask(query), await there.ask(query)]);
  };
  const both = (defaultTaskNoteId: string | null, defaultReminder: boolean) =>
    JSON.stringify([0, 1].map(() => ({ getTaskUserSettings: { defaultTaskNoteId, defaultReminder } })));
  await here.run(`taskUserSettingsSetDefaultTaskNote(noteID: "${note}")`);
  await until('both know the note', async () => (await settings()) === both(note, false));
  await here.run(`noteDelete(note: "${note}")`);
  // The note is in the trash first and is then deleted for good; it is the second step that the
  // settings have to follow.
  await here.run(`noteExpunge(note: "${note}")`);
  // A change of another setting after the note is gone. The id of the note must not come back with
  // it, so null and true are expected together.
  await here.run('taskUserSettingsUpsert(defaultReminder: true)');
  await until('all is confirmed', here.isSettled);
  await until('both have forgotten it', async () => (await settings()) === both(null, true));
});

test('each setting for tasks reaches the other device', async () => {
  const { here, there } = await twoDevices();
  // One sample value for each type that a setting may have. A setting with a further type needs an
  // entry here.
  const values = { boolean: true, string: 'x', number: 5, 'number[]': [5, -5] };
  const settings = Object.fromEntries(
    Object.entries(taskSettingsFields).map(([name, type]) => [name, values[type]]),
  );
  await here.run('taskUserSettingsUpsert', settings);
  const query = `getTaskUserSettings { ${taskSettingsNames} }`;
  // read gives null while there are no settings on the other device, so this waits for the first
  // that arrive.
  await until('they are there', () => there.read(query));
  for (const device of [here, there]) expect(await device.read(query)).toEqual(settings);
});

/** Creates another note with the same tasks. */
const copier: Plugin = {
  name: 'copier',
  mutatorDefs: () => ({
    noteWithTasks: mutator({
      needs: { tasksData: 'string' },
      // The note is made first because the tasks need its id and owner. Both write into the same
      // result, so the note and its tasks form one mutation.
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
        // The tasks are read before the mutator runs and handed over as a JSON string, which is
        // the form that tasksData is declared in and that parseAndValidateTasksExportData reads.
        const data = await getTasksExportData(context, (await db.getNode(context, ref('Note', note)))!);
        await db.runMutator(context.trc, 'noteWithTasks', { tasksData: JSON.stringify(data) });
        return { success: true };
      },
    } satisfies ResolverEntry,
  }),
};

test('the tasks of a copied note are with the service once the note is', async () => {
  const { library, device } = person(running);
  const { guid } = library.createNote({ seed: 'n', title: 'Trip', content: '<qd-note></qd-note>' });
  // Only this device has the copier. The one that reads the copy later does without it, as it
  // merely has to show what the service sends.
  const here = withTasks(await device({ plugins: [copier] }), guid);
  for (const [label, group] of [
    ['Pack', 'g'],
    ['Rest', 'h'],
  ])
    await here.run(
      `taskCreate(container: "${guid}", label: "${label}", status: "completed", taskGroupNoteLevelID: "${group}")`,
    );
  await until('all is confirmed', here.isSettled);
  // The copy is made offline, so the note and its tasks are all still to be sent when the network
  // returns.
  here.host.setOnline(false);
  await here.run(`copyTasks(note: "${guid}") { success }`);
  here.host.setOnline(true);
  // The copy gets its id on the device, so it is looked up at the service by its title.
  const copy = await until('the copy is there', () =>
    [...library.table<{ guid: string; title: string }>('note').values()].find(
      ({ title }) => title === 'Copy',
    ),
  );
  const there = withTasks(await device(), copy.guid);
  // Leaves labels, states and groups, without ids of tasks, so that the original and the copy can
  // be compared.
  const brief = (groups: Awaited<ReturnType<typeof here.groups>>) =>
    groups.map(({ noteLevelID, tasks }) => [
      noteLevelID,
      ...(tasks ?? []).map((task) => `${task.label} ${task.status}`),
    ]);
  // Waits for the second group, h. Once its task is there, the comparison covers both groups.
  await until('the tasks have followed', async () => (await there.groups())[1]?.tasks?.length);
  expect(brief(await there.groups())).toEqual(brief(await here.groups()));
});
