import { afterAll, beforeAll, expect, test } from 'vitest';
import type { FakeWorkerHost } from '../../../host/fake/worker';
import { type TestService, testService } from '../../../noteservice/testClient';
import { signedInClient, testClient, until } from '../../host/testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

const HOUR = 3_600_000;
let people = 0;
async function phoneWithTask(hours: number) {
  const email = `bell${people++}@example.com`;
  const { id } = running.service.accounts.create({ email, password: 'secret1' });
  const make = (title: string) => running.service.library(id).createNote({ title }).guid;
  const [note, other] = [make('Trip'), make('Other')];
  const { ask, assembled, host } = await signedInClient(running.url, email);
  const run = ask as (text: string) => Promise<Record<string, { result: string }>>;
  const { taskCreate } = await run(
    `mutation { taskCreate(container: "${note}", label: "Pack", taskGroupNoteLevelID: "g") { result } }`,
  );
  const task = taskCreate!.result;
  const sendAt = host.now() + hours * HOUR;
  const { reminderCreate } = await run(
    `mutation { reminderCreate(source: "${task}", reminderDate: ${sendAt}) { result } }`,
  );
  return { email, run, assembled, host, note, other, task, sendAt, reminder: reminderCreate!.result };
}
const calls = (host: FakeWorkerHost) => host.notifications.calls;
const callsUntil = (host: FakeWorkerHost, expected: readonly string[]) =>
  until(`${expected} are asked for`, () => calls(host).length >= expected.length, 5000).then(() =>
    expect(calls(host)).toEqual(expected),
  );

test('the device’s notification follows the reminder, its task and its note', async () => {
  const { run, assembled, host, note, other, task, sendAt, reminder } = await phoneWithTask(1);
  const expected = ['display Pack'];
  await callsUntil(host, expected);
  expect([...host.notifications.scheduled]).toEqual([
    [`TaskReminder:${reminder}`, { payload: note, message: 'Pack', type: 2, sendAt }],
  ]);
  const then = async (change: string, ...more: string[]) => {
    await run(`mutation { ${change} { success } }`);
    expected.push(...more);
    await callsUntil(host, expected);
  };
  const moveTo = (time: number) => `reminderUpdate(reminder: "${reminder}", reminderDate: ${time})`;
  await then(`taskUpdate(task: "${task}", label: "Pack!")`, 'display Pack!');
  await then(`taskUpdate(task: "${task}", status: completed)`, 'remove Pack!');
  await then(`taskUpdate(task: "${task}", status: open)`, 'display Pack!');
  await then(`noteDelete(note: "${note}")`, 'remove Pack!');
  await then(`noteRestore(note: "${note}")`, 'display Pack!');
  await then(
    `taskMove(task: "${task}", destNoteID: "${other}", destTaskGroupNoteLevelID: "g")`,
    'display Pack!',
  );
  expect([...host.notifications.scheduled.values()]).toMatchObject([{ payload: other }]);
  await then(moveTo(sendAt + HOUR), 'display Pack!');
  await then(moveTo(sendAt - 2 * HOUR), 'remove Pack!');
  await then(moveTo(sendAt), 'display Pack!');
  await then('clientLogout', 'remove Pack!');
  await assembled.close();
});

test('a reminder that fell due while the app was closed rings at the next start, and only then', async () => {
  const { assembled, host } = await phoneWithTask(1);
  await callsUntil(host, ['display Pack']);
  const restart = async (expected: string[]) => {
    calls(host).length = 0;
    const client = await testClient(running.url, { host });
    await new Promise((done) => setTimeout(done, 800));
    expect(calls(host)).toEqual(expected);
    await client.assembled.close();
  };
  await assembled.close();
  await restart(['display Pack']);
  host.advance(2 * HOUR);
  await restart(['display Pack']);
  await restart([]);
  // Not even when a wrong clock is set back.
  host.advance(-3 * HOUR);
  await restart([]);
});

test('a reminder that another device has set or moved while the app was closed rings once after its start', async () => {
  const { email, assembled, host, note, task, sendAt, reminder } = await phoneWithTask(9);
  await callsUntil(host, ['display Pack']);
  await assembled.close();
  const computer = await signedInClient(running.url, email);
  const reminderDate = sendAt - 8 * HOUR;
  for (const change of [
    `reminderUpdate(reminder: "${reminder}", reminderDate: ${reminderDate}) { success }`,
    `reminderCreate(source: "${task}", reminderDate: ${reminderDate}) { result }`,
  ])
    await computer.ask(`mutation { ${change} }`);
  await until('all is sent', async () => !(await computer.assembled.accounts.current!.work.flush(1000)));
  await computer.assembled.close();
  calls(host).length = 0;
  host.advance(2 * HOUR);
  const phone = await testClient(running.url, { host });
  const times = () => [...host.notifications.scheduled.values()].map((each) => each.sendAt);
  await expect.poll(times).toEqual([reminderDate, reminderDate]);
  calls(host).length = 0;
  await phone.ask(`mutation { noteDelete(note: "${note}") { success } }`);
  await callsUntil(host, ['remove Pack', 'remove Pack']);
  await phone.ask(`mutation { noteRestore(note: "${note}") { success } }`);
  await new Promise((done) => setTimeout(done, 800));
  await callsUntil(host, ['remove Pack', 'remove Pack']);
  await phone.assembled.close();
});

test('what has rung opens the note to which its task was moved since, and what was silent stays so', async () => {
  const { run, assembled, host, other, task, sendAt } = await phoneWithTask(1);
  await callsUntil(host, ['display Pack']);
  const make = async (source: string) =>
    (await run(`mutation { reminderCreate(source: "${source}", reminderDate: ${sendAt}) { result } }`))
      .reminderCreate!.result;
  host.advance(2 * HOUR);
  // It's new here, but was due before.
  await make(task);
  await new Promise((done) => setTimeout(done, 800));
  await run(
    `mutation { taskMove(task: "${task}", destNoteID: "${other}", destTaskGroupNoteLevelID: "g") { success } }`,
  );
  await callsUntil(host, ['display Pack', 'display Pack']);
  expect([...host.notifications.scheduled.values()]).toMatchObject([{ payload: other, sendAt }]);
  await assembled.close();
});

test('what has rung stays silent when its task or note comes back without a network', async () => {
  const { run, assembled, host, note, task } = await phoneWithTask(1);
  await callsUntil(host, ['display Pack']);
  host.setOnline(false);
  host.advance(2 * HOUR);
  for (const change of [
    ...['completed', 'open'].map((status) => `taskUpdate(task: "${task}", status: ${status})`),
    ...['noteDelete', 'noteRestore'].map((name) => `${name}(note: "${note}")`),
  ]) {
    await run(`mutation { ${change} { success } }`);
    await new Promise((done) => setTimeout(done, 800));
  }
  expect(calls(host).filter((call) => call.startsWith('display'))).toEqual(['display Pack']);
  await assembled.close();
});
