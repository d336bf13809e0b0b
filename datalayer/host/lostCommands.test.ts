/** Tasks and the like when the service was put back to a backup: only devices know what came after that. */
import { expect, onTestFinished, test, vi } from 'vitest';
import { serviceWithBackup } from '../../noteservice/testBackup';
import { ClientVantleTypes } from '../../protocol/vantle';
import { taskGroupBlock } from '../../qdml';
import { person, text, until } from './testClient';

vi.setConfig({ testTimeout: 60_000 });
const { TASK } = ClientVantleTypes.EntityType;

/**
 * Gives each test a service with a backup, one person and one note with the task group g.
 * `service` is a function and is called anew at each use, so `library` and `tasks` hold on to no
 * instance across `putBack` or `restart`.
 */
async function setUp() {
  const { url, service, save, putBack, restart, end } = await serviceWithBackup();
  onTestFinished(end);
  const { id, device: signIn } = person({ url, service: service() });
  const library = () => service().library(id);
  const content = text('one', taskGroupBlock('g'));
  const note = library().createNote({ seed: 'n', title: 'Note', content }).guid;
  // Puts label and status in one string, so that a single comparison covers both: a completed task
  // New reads `New, done`, any other just `New`.
  const tasks = (of = note) =>
    service()
      .entities.list({ note: of }, TASK)
      .map(({ label, status }) => (status === 'completed' ? `${label}, done` : label));
  const device = async () => {
    const client = await signIn();
    return {
      ...client,
      add: (label: string, container = note) =>
        client.run(`taskCreate(container: "${container}", label: "${label}", taskGroupNoteLevelID: "g")`),
      change: (task: string, change: string) => client.run(`taskUpdate(task: "${task}", ${change})`),
      shown: (task: string) => client.read<{ label: string }>(`Task(id: "${task}") { label flag }`),
      isUnsent: () => client.assembled.accounts.current!.store.isUnsent,
    };
  };
  return { service, library, note, tasks, save, putBack, restart, device };
}

test('tasks and what was done with them are there again', async () => {
  const { tasks, save, putBack, device } = await setUp();
  const phone = await device();
  const [old, other] = [await phone.add('Old'), await phone.add('Needless')];
  await expect.poll(tasks).toEqual(['Old', 'Needless']);
  // The backup holds Old and Needless as they are now. All that follows, a new label, a deletion,
  // a new task and its completion, is missing from it.
  save();
  await phone.change(old, 'label: "Old, with new words"');
  await phone.run(`taskDelete(task: "${other}")`);
  const made = await phone.add('New');
  await phone.change(made, 'status: completed');
  const all = ['Old, with new words', 'New, done'];
  await expect.poll(tasks, { timeout: 10_000 }).toEqual(all);
  // Nothing is unsent any more, so what returns later can't come from commands that were simply
  // still queued.
  await until('nothing waits', () => !phone.isUnsent());
  // The phone goes offline before the service is put back, or it might restore the tasks before
  // the next check sees the bare backup.
  phone.host.setOnline(false);
  await putBack();
  expect(tasks()).toEqual(['Old', 'Needless']);
  phone.host.setOnline(true);
  await expect.poll(tasks, { timeout: 20_000 }).toEqual(all);
  await until('nothing waits', () => !phone.isUnsent());
});

test('two devices bring back what each has done, and what was changed since stays', async () => {
  const { tasks, save, putBack, device } = await setUp();
  const [phone, tablet] = [await device(), await device()];
  save();
  const task = await phone.add('Pack');
  await until('the tablet has it', () => tablet.ask(`{ Task(id: "${task}") { id } }`).catch(() => null));
  await phone.change(task, 'label: "Pack all"');
  await tablet.change(task, 'status: completed');
  await expect.poll(tasks, { timeout: 10_000 }).toEqual(['Pack all, done']);
  // If the tablet gave other words without having seen these, the service would ask which ones to keep.
  await expect.poll(() => tablet.shown(task), { timeout: 10_000 }).toMatchObject({ label: 'Pack all' });
  for (const { isUnsent } of [phone, tablet]) await until('nothing waits', () => !isUnsent());
  // Only the phone goes offline. The tablet meets the restored service first and renames the task,
  // so the phone comes back with an older label, Pack all, that must not replace Pack two.
  phone.host.setOnline(false);
  await putBack();
  await tablet.change(task, 'label: "Pack two"');
  await until('the tablet has sent all', () => !tablet.isUnsent());
  phone.host.setOnline(true);
  await expect.poll(tasks, { timeout: 20_000 }).toEqual(['Pack two, done']);
  await expect.poll(() => phone.shown(task)).toMatchObject({ label: 'Pack two' });
});

test('a task that another device has made is brought back by the one that goes on with it', async () => {
  const { tasks, save, putBack, device } = await setUp();
  const [phone, tablet] = [await device(), await device()];
  save();
  const task = await phone.add('Pack');
  await phone.change(task, 'label: "Pack all", flag: true');
  await expect.poll(tasks, { timeout: 10_000 }).toEqual(['Pack all']);
  await expect.poll(() => tablet.shown(task).catch(() => null)).toEqual({ label: 'Pack all', flag: true });
  // What it couldn't be sure of it would send again, over what the tablet does next.
  await until('nothing waits', () => !phone.isUnsent());
  // Both are offline during the restore, so the test decides who returns first: the tablet, which
  // didn't make the task.
  for (const each of [phone, tablet]) each.host.setOnline(false);
  await putBack();
  tablet.host.setOnline(true);
  // The tablet changes just the status of a task the service no longer has. `Pack all, done` can
  // appear only if the label the phone gave comes back as well.
  await tablet.change(task, 'status: completed');
  await expect.poll(tasks, { timeout: 20_000 }).toEqual(['Pack all, done']);
  await tablet.change(task, 'label: "Pack two"');
  await expect.poll(tasks, { timeout: 20_000 }).toEqual(['Pack two, done']);
  phone.host.setOnline(true);
  await until(
    'the phone has all',
    async () => !phone.isUnsent() && (await phone.shown(task)).label === 'Pack two',
  );
  // No polling here: the phone has nothing left to send, so the result must already be final.
  expect(tasks()).toEqual(['Pack two, done']);
  expect(await tablet.shown(task)).toEqual({ label: 'Pack two', flag: true });
});

test('a device that can’t send them yet says so, and sends them after its next start', async () => {
  const { service, tasks, save, putBack, device } = await setUp();
  const phone = await device();
  save();
  await phone.add('Pack');
  await expect.poll(tasks).toEqual(['Pack']);
  await until('nothing waits', () => !phone.isUnsent());
  phone.host.setOnline(false);
  await putBack();
  // Each attempt to create the task is refused until the switches are cleared, which happens after
  // the phone has closed. So only the restarted phone can deliver it.
  service().switches.chance = (method) => (method === 'taskCreate' ? { status: 503 } : undefined);
  phone.host.setOnline(true);
  await until('it is known', phone.isUnsent);
  await phone.assembled.close();
  service().switches.clear();
  await phone.restart();
  await expect.poll(tasks, { timeout: 20_000 }).toEqual(['Pack']);
});

test('the tasks of a note that the service has lost, too, are in the one that goes on', async () => {
  const { library, tasks, save, putBack, device } = await setUp();
  const phone = await device();
  save();
  const content = text('one', taskGroupBlock('g'));
  const later = await phone.run('noteCreate', { label: 'Later', noteContent: content });
  await phone.add('Pack', later);
  await expect.poll(() => tasks(later), { timeout: 10_000 }).toEqual(['Pack']);
  await until('nothing waits', () => !phone.isUnsent());
  phone.host.setOnline(false);
  await putBack();
  phone.host.setOnline(true);
  await phone.refresh().catch(() => {});
  await phone.run(`noteSetLabel(note: "${later}", label: "Bag")`);
  const notes = () => [...library().table<{ guid: string; title: string }>('note').values()];
  // Looks for the note by its new title, not by `later`, so it doesn't matter under which guid it
  // comes back. Two notes called Bag that each had the task would give Pack twice and fail.
  const tasksOfBag = () => notes().flatMap(({ title, guid }) => (title === 'Bag' ? tasks(guid) : []));
  await expect.poll(tasksOfBag, { timeout: 20_000 }).toEqual(['Pack']);
});

test('a task is there again, though its user signs out as soon as the service is', async () => {
  const { tasks, save, putBack, device } = await setUp();
  const phone = await device();
  save();
  await phone.add('Pack');
  await expect.poll(tasks).toEqual(['Pack']);
  await until('nothing waits', () => !phone.isUnsent());
  await putBack();
  const signOut = 'mutation { clientLogout(reason: "test") { hasUnsentChanges } }';
  // The phone was never taken offline, so sign-out begins right after the restore. It has to
  // answer that nothing is unsent, and the task must be on the service by then, as the next check
  // doesn't poll.
  expect(await phone.ask(signOut)).toEqual({ clientLogout: { hasUnsentChanges: false } });
  expect(tasks()).toEqual(['Pack']);
});

test('after a mere restart nothing is sent again', async () => {
  const { service, note, tasks, restart, device } = await setUp();
  const phone = await device();
  await phone.add('Pack');
  await expect.poll(tasks).toEqual(['Pack']);
  await restart();
  const asked: string[] = [];
  // The recorder returns undefined, so it notes the method and changes no answer. One `taskCreate`
  // is expected, for Pay; a second would mean that Pack was sent again.
  service().switches.chance = (method) => void asked.push(method);
  await phone.add('Pay');
  await expect.poll(tasks, { timeout: 20_000 }).toEqual(['Pack', 'Pay']);
  expect(asked.filter((method) => method === 'taskCreate')).toHaveLength(1);
  expect(service().entities.list({ note }, TASK)).toMatchObject([{ version: 1 }, { version: 1 }]);
});
