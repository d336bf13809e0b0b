/*
 * Drives two simulated devices of one user through random actions against a real test service
 * while a hook loses, delays or refuses traffic. Each storm derives its choices from a seed, logs
 * its steps, then calms the network, restarts both devices with streaming on and polls until
 * nothing differs. The service's entities are the measure for what both devices show. Storms run
 * side by side on one service and are kept apart by their users, each with an own entry in a
 * shared map of troubles.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { chanceOf } from '../../core/chance';
import { isEqual } from '../../core/immutable';
import { createTraceContext } from '../../core/trace';
import { type TestService, testService } from '../../noteservice/testClient';
import { homeWidgetID } from '../../protocol/boards';
import { ClientVantleTypes } from '../../protocol/vantle';
import { testClient, until } from '../host/testClient';
import { argsOf, type Fields, rankAmong, serviceThings, shownThings } from '../sync/random/tasks';

/**
 * Two devices change tasks, reminders and the home board of one user, and copy a note, while answers and events get lost and
 * apps are killed. In half of the seeds they have no stream until the end. Then both devices and the service must have the
 * same, including all tasks that nobody has deleted, each with an id of its own in its note.
 */
const STEPS = 60;
const { TASK } = ClientVantleTypes.EntityType;

/**
 * Shared by all storms, so whatever a storm sets on it must concern its own user alone.
 */
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/**
 * The returned functions read the variable `client` at each call, so a handle stays usable after a
 * restart has put another client in its place.
 */
async function phone(email: string, isStreaming: boolean) {
  const start = (isOn: boolean, host?: Client['host']) =>
    testClient(running.url, {
      params: { syncConfig: { stream: { isEnabled: isOn } } },
      ...(host && { host }),
    });
  type Client = Awaited<ReturnType<typeof testClient>>;
  let client = await start(isStreaming);
  await client.signIn(email, 'secret1');
  // The actions choose among the nodes that the device has, so they have to wait for the first
  // download.
  await until('the first download is done', () => client.events.includes('BOOTSTRAP_SYNC_FINISHED'));
  // A function and not a constant, because a restarted client has another store.
  const store = () => client.assembled.accounts.current!.store;
  const nodes = (type: string) =>
    store().combined.getGraphNodesByType(createTraceContext('storm'), null, type);
  return {
    nodes,
    setOnline: (isOnline: boolean) => client.host.setOnline(isOnline),
    // The new client gets the host of the closed one, so what the host keeps outlasts the app. The
    // argument lets the end of a storm switch streaming on for devices that began without it.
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
    // Changes that still wait to be sent. A storm passes only when this is empty on both devices.
    unsent: () =>
      store()
        .loadPending()
        .map(({ name, state }) => `${name} ${state}`),
    /** Answers the questions about words that others have replaced meanwhile. */
    async settleWords(isKept: boolean) {
      const query = '{ RefusedMutations { mutationID taskWords { task label } } }';
      const { RefusedMutations: refused } = (await client.ask(query)) as {
        RefusedMutations: { mutationID: string; taskWords: { task: string; label: string } | null }[];
      };
      for (const { mutationID, taskWords } of refused) {
        // Refusals for other reasons than words are left alone.
        if (!taskWords) continue;
        // The task may be gone by now.
        if (isKept) await this.run('taskUpdate', { ...taskWords }).catch(() => {});
        // Discarded in both cases. If the user's words are kept, the update before has sent them
        // again as a new change.
        await client.run(`refusedMutationDiscard(mutationID: "${mutationID}") { success }`);
      }
    },
    hurry: () => client.assembled.accounts.current!.work.flush(200),
    close: () => client.assembled.close(),
    shown: () => shownThings(nodes),
  };
}
type Phone = Awaited<ReturnType<typeof phone>>;

async function storm(seed: number): Promise<void> {
  const chance = chanceOf(seed);
  const email = `storm${seed}@example.com`;
  const { service } = running;
  const user = service.accounts.create({ email, password: 'secret1' });
  const library = service.library(user.id);
  const notes = ['a', 'b'].map(
    (title) => library.createNote({ seed: title, title, content: '<qd-note></qd-note>' }).guid,
  );
  // Even seeds stream from the start, odd ones don't.
  const isStreaming = seed % 2 === 0;
  const phones = [await phone(email, isStreaming), await phone(email, isStreaming)];
  // Tasks that must survive. An id enters after its creation has been answered and leaves after
  // its deletion has, so an action that fails changes nothing here.
  const kept = new Set<string>();
  const log: string[] = [];
  // Sorted, so that the choice doesn't depend on the order in which the graph lists its nodes.
  // Actions skip their work if there is nothing to choose.
  const one = async (on: Phone, type: string) => chance.of((await on.nodes(type)).map(({ id }) => id).sort());
  const rankIn = async (on: Phone) => rankAmong(await on.nodes('Task'), chance);
  const widget = () => homeWidgetID(user.id, chance.of(['Notes', 'Tags', 'Pinned', 'Clipped'])!);
  // The position in this list sets the frequency. With 14 actions, a draw of 0.25 becomes 0.125 by
  // the exponent 1.5, times 14 is 1.75, and so picks index 1. Inserting an action shifts the odds
  // of those after it.
  const actions: ((on: Phone) => Promise<unknown>)[] = [
    async (on) => {
      const task = { label: `task ${log.length}`, taskGroupNoteLevelID: chance.of(['x', 'y'])! };
      const sortWeight = await rankIn(on);
      kept.add(await on.run('taskCreate', { ...task, container: chance.of(notes)!, sortWeight }));
    },
    async (on) => {
      // Completing fills two of the seven entries, to make it more likely than the other changes.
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
      // No task is created in group `z`, so a move there can begin a group that the note doesn't
      // have yet.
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
    async (on) => {
      // Starting from two, at most two copies are made. Each joins the list and is then a target
      // for new, moved and pinned things, and is compared at the end.
      if (notes.length < 4)
        notes.push(await on.run('noteCopy', { note: notes[0]!, container: library.defaultNotebook.guid! }));
    },
    async (on) => on.setOnline(chance.next() < 0.5),
    async (on) => on.restart(),
    () => new Promise((done) => setTimeout(done, chance.below(30))),
  ];
  // Both home boards are set up before the troubles begin, since the widget actions need them.
  for (const on of phones) await on.run('boardBootstrap', { features: null });
  let isStormy = true;
  troubles.set(user.id, (method) => {
    // Once the storm is over, the roll is 1, which lies above all limits below and lets everything
    // through.
    const roll = isStormy ? chance.next() : 1;
    if (method === 'event')
      return roll < 0.1 ? { drop: 'before' } : roll < 0.4 ? { delay: chance.below(20) } : undefined;
    // The limits add up: 0.05 drops after, 0.10 drops before, 0.15 answers with 503, and from 0.16
    // on nothing happens.
    if (roll < 0.08) return { drop: 'after' };
    if (roll < 0.12) return { drop: 'before' };
    return roll < 0.16 ? { status: 503 } : undefined;
  });
  for (let i = 0; i < STEPS; i++) {
    const on = chance.of(phones)!;
    // The first actions in the list are the most frequent.
    const at = Math.floor(chance.next() ** 1.5 * actions.length);
    // A failed action doesn't end the storm, as its target may be gone or its note closed. The
    // message goes into the log instead.
    const end = await actions[at]!(on).then(
      () => '',
      (error) => `: ${error.message}`,
    );
    log.push(`${i} phone ${phones.indexOf(on)} does ${at}${end}`);
  }
  // Must come before the restarts, or the devices would go on losing requests while they are
  // expected to agree.
  isStormy = false;
  let problems: unknown[] = [];
  for (const on of phones) {
    on.setOnline(true);
    await on.restart(true);
  }
  // Agreement takes several exchanges, so the comparison is repeated with a pause, and only the
  // problems of the last round count.
  for (let round = 0; round < 100; round++) {
    await Promise.all(phones.map((on) => on.hurry()));
    for (const on of phones) await on.settleWords(chance.next() < 0.5);
    const expected = serviceThings(service.entities, user.id, notes);
    const shown = await Promise.all(phones.map((on) => on.shown()));
    const lost = [...kept].filter((id) => !expected[id]);
    // Ids from both sides are compared, so a thing that a device has too much is found as well as
    // one that it lacks.
    problems = [
      ...phones.flatMap((on) => on.unsent()),
      ...lost.map((id) => `${id} is lost`),
      ...notes.flatMap((note) => {
        const ids = service.entities.list({ note }, TASK).map(({ noteLevelID }) => noteLevelID);
        return new Set(ids).size < ids.length ? `Tasks of ${note} share an id` : [];
      }),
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
  // The message carries the seed and all steps, which tell what led to the difference.
  expect(problems, `Seed ${seed}\n${log.join('\n')}`).toEqual([]);
}
/**
 * Declared below its use, which works because storms start only after the whole module has been
 * evaluated.
 */
const troubles = new Map<
  number,
  (method: string) => { drop?: 'before' | 'after'; status?: number; delay?: number } | undefined
>();

test('two devices and the service agree about tasks and the home board after a storm', async () => {
  // One hook serves all storms and looks up the trouble by user. Users without an entry are left
  // undisturbed.
  running.service.switches.chance = (method, userID) => troubles.get(userID ?? 0)?.(method);
  // Each run begins at another seed, taken from the clock.
  const first = Date.now() % 1_000_000;
  let seed = first;
  const next = async () => {
    // The four workers share the counter. It is read and raised without an await in between, so no
    // seed runs twice, and 20 storms run in total.
    while (seed < first + 20) await storm(seed++);
  };
  await Promise.all([next(), next(), next(), next()]);
}, 300_000);
