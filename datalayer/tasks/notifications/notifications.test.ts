/*
 * Checks which calls the device's scheduler receives when reminders, tasks and notes change, when
 * time passes and when the app restarts. A fake host supplies the clock, the network state and a
 * log of calls such as "display Pack", and each test compares that log with what it expects. The
 * tests share one running service, started before the first and ended after the last. Refreshes
 * are debounced, so a test that expects silence has to wait before it looks.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { FakeWorkerHost } from '../../../host/fake/worker';
import { type TestService, testService } from '../../../noteservice/testClient';
import { person, until } from '../../host/testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

const HOUR = 3_600_000;
/**
 * Sets up a phone with a task "Pack" in the note "Trip" and a reminder the given number of hours
 * ahead on the host's clock. The second note is a place to move the task to.
 */
async function phoneWithTask(hours: number) {
  const { library, device } = person(running);
  const make = (title: string) => library.createNote({ title }).guid;
  const [note, other] = [make('Trip'), make('Other')];
  const phone = await device();
  const { host, run } = phone;
  const task = await run(`taskCreate(container: "${note}", label: "Pack", taskGroupNoteLevelID: "g")`);
  const sendAt = host.now() + hours * HOUR;
  const reminder = await run(`reminderCreate(source: "${task}", reminderDate: ${sendAt})`);
  return { ...phone, device, note, other, task, sendAt, reminder };
}
const calls = (host: FakeWorkerHost) => host.notifications.calls;
/**
 * Waits for enough calls and then compares the whole log, so a wrong or surplus call fails too.
 * The log accumulates unless a test empties it.
 */
const callsUntil = (host: FakeWorkerHost, expected: readonly string[]) =>
  until(`${expected} are asked for`, () => calls(host).length >= expected.length, 5000).then(() =>
    expect(calls(host)).toEqual(expected),
  );

test('the device’s notification follows the reminder, its task and its note', async () => {
  const { run, host, note, other, task, sendAt, reminder } = await phoneWithTask(1);
  const expected = ['display Pack'];
  await callsUntil(host, expected);
  expect([...host.notifications.scheduled]).toEqual([
    [`TaskReminder:${reminder}`, { payload: note, message: 'Pack', type: 2, sendAt }],
  ]);
  // Adds the calls that one change should cause to the full history, so a late extra call from an
  // earlier step shows up in the next comparison.
  const then = async (change: string, ...more: string[]) => {
    await run(change);
    expected.push(...more);
    await callsUntil(host, expected);
  };
  const moveTo = (time: number) => `reminderUpdate(reminder: "${reminder}", reminderDate: ${time})`;
  await then(`taskUpdate(task: "${task}", label: "Pack!")`, 'display Pack!');
  await then(`taskUpdate(task: "${task}", status: completed)`, 'remove Pack!');
  await then(`taskUpdate(task: "${task}", status: open)`, 'display Pack!');
  await then(`noteDelete(note: "${note}")`, 'remove Pack!');
  await then(`noteRestore(note: "${note}")`, 'display Pack!');
  // Text and time stay the same here. The new target alone makes the manager schedule again, so
  // that a press opens the other note.
  await then(
    `taskMove(task: "${task}", destNoteID: "${other}", destTaskGroupNoteLevelID: "g")`,
    'display Pack!',
  );
  expect([...host.notifications.scheduled.values()]).toMatchObject([{ payload: other }]);
  await then(moveTo(sendAt + HOUR), 'display Pack!');
  // The reminder was one hour ahead, so two hours less puts it an hour into the past. It was set
  // after that time, so it doesn't ring, and the pending notification is removed.
  await then(moveTo(sendAt - 2 * HOUR), 'remove Pack!');
  // The manager compares with the time it last knew, so a reminder moved back into the future is
  // scheduled afresh even though its past time counted as rung.
  await then(moveTo(sendAt), 'display Pack!');
  await then('clientLogout { success }', 'remove Pack!');
});

test('a reminder that fell due while the app was closed rings at the next start, and only then', async () => {
  const { assembled, host, restart } = await phoneWithTask(1);
  await callsUntil(host, ['display Pack']);
  const start = async (expected: string[]) => {
    calls(host).length = 0;
    await restart();
    // Longer than the manager's debounce of 500 ms, so that a start expected to make no calls is
    // given time to make one.
    await new Promise((done) => setTimeout(done, 800));
    expect(calls(host)).toEqual(expected);
    await assembled.close();
  };
  await assembled.close();
  // The reminder is still an hour ahead, but the first run after a start schedules it again
  // because the device may have forgotten it.
  await start(['display Pack']);
  host.advance(2 * HOUR);
  // Now the reminder is an hour overdue and was never marked as rung, so it rings. This run stores
  // the mark, which keeps the next start silent.
  await start(['display Pack']);
  await start([]);
  // Not even when a wrong clock is set back.
  host.advance(-3 * HOUR);
  // The clock now stands an hour before the phone was set up, so the reminder is in the future
  // again. Its stored mark still prevents a second ring.
  await start([]);
});

test('a reminder that another device has set or moved while the app was closed rings once after its start', async () => {
  const { device, assembled, host, note, task, sendAt, reminder, run, sent, restart } =
    await phoneWithTask(9);
  await callsUntil(host, ['display Pack']);
  await sent();
  await assembled.close();
  const computer = await device();
  // Nine hours less eight is one hour after the setup. The phone's clock then advances by two, so
  // both reminders were set before their time and fell due while the phone was closed.
  const reminderDate = sendAt - 8 * HOUR;
  for (const change of [
    `reminderUpdate(reminder: "${reminder}", reminderDate: ${reminderDate})`,
    `reminderCreate(source: "${task}", reminderDate: ${reminderDate})`,
  ])
    await computer.run(change);
  await computer.sent();
  await computer.assembled.close();
  calls(host).length = 0;
  host.advance(2 * HOUR);
  await restart();
  const times = () => [...host.notifications.scheduled.values()].map((each) => each.sendAt);
  await expect.poll(times).toEqual([reminderDate, reminderDate]);
  calls(host).length = 0;
  await run(`noteDelete(note: "${note}")`);
  await callsUntil(host, ['remove Pack', 'remove Pack']);
  await run(`noteRestore(note: "${note}")`);
  await new Promise((done) => setTimeout(done, 800));
  await callsUntil(host, ['remove Pack', 'remove Pack']);
});

test('what has rung opens the note to which its task was moved since, and what was silent stays so', async () => {
  const { run, host, other, task, sendAt } = await phoneWithTask(1);
  await callsUntil(host, ['display Pack']);
  const make = (source: string) => run(`reminderCreate(source: "${source}", reminderDate: ${sendAt})`);
  host.advance(2 * HOUR);
  // It's new here, but was due before.
  await make(task);
  // Gives the phone a run in which it records the new reminder as silent before the task moves.
  await new Promise((done) => setTimeout(done, 800));
  await run(`taskMove(task: "${task}", destNoteID: "${other}", destTaskGroupNoteLevelID: "g")`);
  // The second display call updates the target of the reminder that has rung. The silent one
  // causes no call, although its task moved as well.
  await callsUntil(host, ['display Pack', 'display Pack']);
  expect([...host.notifications.scheduled.values()]).toMatchObject([{ payload: other, sendAt }]);
});

test('what has rung stays silent when its task or note comes back without a network', async () => {
  const { run, host, note, task } = await phoneWithTask(1);
  await callsUntil(host, ['display Pack']);
  host.setOnline(false);
  host.advance(2 * HOUR);
  for (const change of [
    ...['completed', 'open'].map((status) => `taskUpdate(task: "${task}", status: ${status})`),
    ...['noteDelete', 'noteRestore'].map((name) => `${name}(note: "${note}")`),
  ]) {
    // Each change needs its own refresh. Without the pause, completing and reopening could fall
    // into one debounced run, and the manager would never see the task completed.
    await run(change);
    await new Promise((done) => setTimeout(done, 800));
  }
  // Removals are left out of the comparison because only a repeated display would ring.
  expect(calls(host).filter((call) => call.startsWith('display'))).toEqual(['display Pack']);
});
