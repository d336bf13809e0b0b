import { afterAll, beforeAll, expect, test } from 'vitest';
import { isEqual } from '../../core/immutable';
import { lexoRank } from '../../core/ranks';
import { createTraceContext } from '../../core/trace';
import { type TestService, testService } from '../../noteservice/testClient';
import { homeWidgetID } from '../../protocol/boards';
import { ClientVantleTypes } from '../../protocol/vantle';
import { testClient, until } from '../host/testClient';
import { chanceOf } from '../sync/random';

/**
 * Two devices change tasks, reminders and the home board of one person while answers and events get lost and programs end.
 * In half of the seeds they have no stream until it is over. Then both devices and the service hold the same, and every task
 * that nobody has deleted.
 */
const STEPS = 60;
const { EntityType } = ClientVantleTypes;

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

type Fields = Record<string, unknown>;
const ENUMS = ['status', 'reminderDateUIOption', 'tabToSelect'];
const argsOf = (args: Fields) =>
  Object.entries(args)
    .map(([name, value]) => `${name}: ${ENUMS.includes(name) ? value : JSON.stringify(value)}`)
    .join(', ');

async function phone(email: string, isStreaming: boolean) {
  const start = (isOn: boolean, host?: Client['host']) =>
    testClient(running.url, {
      params: { syncConfig: { stream: { isEnabled: isOn } } },
      ...(host && { host }),
    });
  type Client = Awaited<ReturnType<typeof testClient>>;
  let client = await start(isStreaming);
  await client.signIn(email, 'secret1');
  await until('the first download is done', () => client.events.includes('BOOTSTRAP_SYNC_FINISHED'));
  const store = () => client.assembled.accounts.current!.store;
  const nodes = (type: string) =>
    store().combined.getGraphNodesByType(createTraceContext('storm'), null, type);
  return {
    nodes,
    setOnline: (isOnline: boolean) => client.host.setOnline(isOnline),
    async restart(isOn = isStreaming) {
      await client.assembled.close();
      client = await start(isOn, client.host);
    },
    async run(name: string, args: Fields): Promise<string> {
      const answer = (await client.ask(`mutation { ${name}(${argsOf(args)}) { result } }`)) as Record<
        string,
        { result: string }
      >;
      return answer[name]!.result;
    },
    unsent: () =>
      store()
        .loadPending()
        .map(({ name, state }) => `${name} ${state}`),
    hurry: () => client.assembled.accounts.current!.work.flush(200),
    close: () => client.assembled.close(),
    /** What the person sees of each thing, by its id. */
    async shown(): Promise<Record<string, Fields>> {
      const all: Record<string, Fields> = {};
      const sourceOf = (inputs: Fields, port: string) =>
        Object.values((inputs[port] ?? {}) as Record<string, { srcID: string }>)[0]?.srcID;
      for (const { id, label, NodeFields: f, inputs } of await nodes('Task'))
        all[id] = {
          ...{ label, note: sourceOf(inputs, 'parent'), status: f.status, dueDate: f.dueDate ?? null },
          ...{ sortWeight: f.sortWeight, group: f.taskGroupNoteLevelID },
        };
      const notifications = await nodes('ScheduledNotification');
      const silent = new Map(notifications.map(({ id, NodeFields }) => [id, NodeFields.mute]));
      for (const { id, NodeFields: f, inputs } of await nodes('Reminder'))
        all[id] = {
          ...{ task: sourceOf(inputs, 'source'), date: f.reminderDate ?? null, status: f.status },
          isSilent: silent.get(`TaskReminder:${id}`),
        };
      for (const { id, NodeFields: f } of await nodes('NoteContentInfo'))
        all[id] = { groups: f.taskGroupNoteLevelIDs };
      for (const { id, NodeFields: f, outputs } of await nodes('Widget'))
        all[id] = {
          place: (f.mobile as Fields).sortWeight,
          ...{ isEnabled: f.isEnabled, text: (f.content as Fields).content },
          pin: Object.values(outputs.contentProvider ?? {})[0]?.dstID ?? null,
        };
      return all;
    },
  };
}
type Phone = Awaited<ReturnType<typeof phone>>;

function expectedOf(userID: number, notes: readonly string[]): Record<string, Fields> {
  const { entities } = running.service;
  const all: Record<string, Fields> = {};
  const parentOf = (entity: Fields) => (entity.parentEntity as { id: string }).id;
  for (const note of notes) {
    for (const task of entities.list({ note }, EntityType.TASK))
      all[task.ref.id] = {
        ...{ label: task.label, note: parentOf(task), status: task.status, dueDate: task.dueDate ?? null },
        ...{ sortWeight: task.sortWeight, group: task.taskGroupNoteLevelID },
      };
    for (const one of entities.list({ note }, EntityType.REMINDER))
      all[one.ref.id] = {
        ...{ task: parentOf(one), date: one.reminderDate ?? null, status: one.status },
        isSilent: one.status === 'muted',
      };
    for (const info of entities.list({ note }, EntityType.NOTE_CONTENT_INFO))
      all[info.ref.id] = { groups: info.taskGroupNoteLevelIDs };
  }
  for (const widget of entities.list({ user: userID }, EntityType.WIDGET))
    all[widget.ref.id] = {
      place: (widget.mobile as Fields).sortWeight,
      ...{ isEnabled: widget.isEnabled, text: (widget.content as Fields).content },
      pin: widget.pinnedNoteID ?? null,
    };
  return all;
}

async function storm(seed: number): Promise<void> {
  const chance = chanceOf(seed);
  const email = `storm${seed}@example.com`;
  const { service } = running;
  const user = service.accounts.create({ email, password: 'secret1' });
  const library = service.library(user.id);
  const notes = ['a', 'b'].map(
    (title) => library.createNote({ seed: title, title, content: '<qd-note></qd-note>' }).guid,
  );
  const isStreaming = seed % 2 === 0;
  const phones = [await phone(email, isStreaming), await phone(email, isStreaming)];
  const kept = new Set<string>();
  const log: string[] = [];
  const one = async (on: Phone, type: string) => chance.of((await on.nodes(type)).map(({ id }) => id).sort());
  const rankIn = async (on: Phone) => {
    const ranks = (await on.nodes('Task')).map(({ NodeFields }) => String(NodeFields.sortWeight)).sort();
    const at = chance.below(ranks.length + 1);
    const [low, high] = [ranks[at - 1] ?? '', ranks[at] ?? ''];
    return low && low === high ? low : lexoRank(low, high);
  };
  const widget = () => homeWidgetID(user.id, chance.of(['Notes', 'Tags', 'Pinned', 'Clipped'])!);
  const actions: ((on: Phone) => Promise<unknown>)[] = [
    async (on) => {
      const task = { label: `task ${log.length}`, taskGroupNoteLevelID: chance.of(['x', 'y'])! };
      const sortWeight = await rankIn(on);
      kept.add(await on.run('taskCreate', { ...task, container: chance.of(notes)!, sortWeight }));
    },
    async (on) => {
      const changes = [
        ...['completed', 'completed', 'open'].map((status) => ({ status })),
        { dueDate: 1000 + chance.below(1000) },
        { dueDate: null },
        { label: `task ${log.length}` },
        { sortWeight: await rankIn(on) },
      ];
      const task = await one(on, 'Task');
      if (task) await on.run('taskUpdate', { task, ...chance.of(changes) });
    },
    async (on) => {
      const task = await one(on, 'Task');
      const to = { destNoteID: chance.of(notes)!, destTaskGroupNoteLevelID: chance.of(['x', 'y', 'z'])! };
      if (task) await on.run('taskMove', { task, ...to });
    },
    async (on) => {
      const source = await one(on, 'Task');
      const reminderDateUIOption = chance.of(['date_time', 'relative_to_due'])!;
      const when = { reminderDate: 500 + chance.below(500), dueDateOffset: -chance.below(500) };
      if (source) await on.run('reminderCreate', { source, ...when, reminderDateUIOption });
    },
    async (on) => {
      const [task, reminder] = [await one(on, 'Task'), await one(on, 'Reminder')];
      if (task && chance.next() < 0.5) {
        await on.run('taskDelete', { task });
        kept.delete(task);
      } else if (reminder) await on.run('reminderDelete', { reminder });
    },
    async (on) => on.run(chance.next() < 0.4 ? 'noteDelete' : 'noteRestore', { note: notes[0]! }),
    async (on) => on.run('widgetCustomize', { widget: widget(), mobileSortWeight: `${1 + chance.below(9)}` }),
    async (on) => on.run('widgetCustomize', { widget: widget(), isEnabled: chance.next() < 0.5 }),
    async (on) => on.run('notePin', { note: chance.of(notes)! }),
    async (on) =>
      on.run('widgetScratchPadSetContent', {
        widget: homeWidgetID(user.id, 'ScratchPad'),
        scratchPadContent: `text ${log.length}`,
      }),
    async (on) => on.setOnline(chance.next() < 0.5),
    async (on) => on.restart(),
    () => new Promise((done) => setTimeout(done, chance.below(30))),
  ];
  for (const on of phones) await on.run('boardBootstrap', { features: null });
  let isStormy = true;
  troubles.set(user.id, (method) => {
    const roll = isStormy ? chance.next() : 1;
    if (method === 'event')
      return roll < 0.1 ? { drop: 'before' } : roll < 0.4 ? { delay: chance.below(20) } : undefined;
    if (roll < 0.08) return { drop: 'after' };
    if (roll < 0.12) return { drop: 'before' };
    return roll < 0.16 ? { status: 503 } : undefined;
  });
  for (let i = 0; i < STEPS; i++) {
    const on = chance.of(phones)!;
    // What comes first in the list happens most.
    const at = Math.floor(chance.next() ** 1.5 * actions.length);
    const end = await actions[at]!(on).then(
      () => '',
      (error) => `: ${error.message}`,
    );
    log.push(`${i} phone ${phones.indexOf(on)} does ${at}${end}`);
  }
  isStormy = false;
  let problems: unknown[] = [];
  for (const on of phones) {
    on.setOnline(true);
    await on.restart(true);
  }
  for (let round = 0; round < 100; round++) {
    await Promise.all(phones.map((on) => on.hurry()));
    const expected = expectedOf(user.id, notes);
    const shown = await Promise.all(phones.map((on) => on.shown()));
    const lost = [...kept].filter((id) => !expected[id]);
    problems = [
      ...phones.flatMap((on) => on.unsent()),
      ...lost.map((id) => `${id} is lost`),
      ...shown.flatMap((mine, i) =>
        [...new Set([...Object.keys(mine), ...Object.keys(expected)])]
          .filter((id) => !isEqual(mine[id], expected[id]))
          .map((id) => `${i}: ${id} is ${JSON.stringify(mine[id])} for ${JSON.stringify(expected[id])}`),
      ),
    ];
    if (!problems.length) break;
    await new Promise((done) => setTimeout(done, 50));
  }
  await Promise.all(phones.map((on) => on.close()));
  troubles.delete(user.id);
  expect(problems, `Seed ${seed}\n${log.join('\n')}`).toEqual([]);
}
const troubles = new Map<
  number,
  (method: string) => { drop?: 'before' | 'after'; status?: number; delay?: number } | undefined
>();

test('two devices and the service agree about tasks and the home board after a storm', async () => {
  running.service.switches.chance = (method, userID) => troubles.get(userID ?? 0)?.(method);
  const first = Date.now() % 1_000_000;
  let seed = first;
  const next = async () => {
    while (seed < first + 20) await storm(seed++);
  };
  await Promise.all([next(), next(), next(), next()]);
}, 300_000);
