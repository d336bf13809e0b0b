/*
 * Runs one device with three signed-in accounts against a test service and checks that changes
 * written offline in one account still arrive after the user has moved on to another. Each test
 * takes the phone offline, writes, switches account with `choose` and later brings the network
 * back. Arrival is judged from the service's own data, not from what the phone shows. The setup is
 * built anew for each test, and `ahead` lets a test move the service's clock.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { MILLIS_IN_ONE_HOUR } from '../../core/time';
import { type TestService, testService } from '../../noteservice/testClient';
import { ClientVantleTypes } from '../../protocol/vantle';
import { type Device, signedInClient, until } from './testClient';

let running: TestService;
let phone: Device;
let ids: Record<string, number>;
/** How far the service's clock is ahead. */
let ahead: number;
const NAMES = ['ann', 'work', 'club'];
// The sign-ins run club, work, ann, so ann is in use when a test begins and the first `write` goes
// to that account.
beforeEach(async () => {
  ahead = 0;
  running = await testService({ now: () => Date.now() + ahead });
  const { accounts } = running.service;
  ids = Object.fromEntries(
    NAMES.map((name) => [name, accounts.create({ email: `${name}@example.com`, password: 'secret1' }).id]),
  );
  phone = await signedInClient(running.url, 'club@example.com');
  for (const name of ['work', 'ann']) {
    await phone.signIn(`${name}@example.com`, 'secret1');
    await phone.refresh();
  }
});
afterEach(async () => {
  await phone.assembled.close();
  await running.end();
});

const choose = (name: string) => phone.run(`SetCurrentUser(userID: "${ids[name]}") { success }`);
const write = (title: string) =>
  phone.run(`noteCreate(label: "${title}", noteContent: "<qd-note><div>${title}</div></qd-note>")`);
const at = (name: string) => running.service.library(ids[name]!);
const titles = (name: string) => [...at(name).table<{ title: string }>('note').values()].map((n) => n.title);

test('what was written in each account arrives while another one is in use', async () => {
  phone.host.setOnline(false);
  const note = await write('Train');
  await phone.host.files.write('cache/photo', new TextEncoder().encode('a photo'));
  const photo = { path: 'cache/photo', mime: 'image/png', filename: 'photo.png' };
  await phone.assembled.engine.uploadFile({ ...photo, parentID: note, parentType: 'Note' });
  await choose('work');
  await write('Minutes');
  // Club has written nothing, so when the network returns, both accounts with changes are ones
  // that aren't in use.
  await choose('club');
  phone.host.setOnline(true);
  await expect
    .poll(() => [titles('ann'), titles('work')], { timeout: 20_000 })
    .toEqual([['Train'], ['Minutes']]);
  await expect.poll(() => at('ann').table('resource').size, { timeout: 20_000 }).toBe(1);

  // Coming back to ann must not send again what has already arrived: the counts stay at one note
  // and one resource.
  await choose('ann');
  await phone.sent();
  expect([titles('ann'), at('ann').table('resource').size]).toEqual([['Train'], 1]);
});

test('what waits for a network longer than the tokens last arrives from an account that isn’t in use', async () => {
  phone.host.setOnline(false);
  const note = await write('Train');
  await phone.run(`taskCreate(container: "${note}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await choose('work');
  // Only the service's clock moves. `Date.now` itself is untouched, so the device doesn't see the
  // jump.
  ahead = 2 * MILLIS_IN_ONE_HOUR;
  phone.host.setOnline(true);
  const tasks = () => running.service.entities.list({ note }, ClientVantleTypes.EntityType.TASK);
  await expect.poll(tasks, { timeout: 20_000 }).toMatchObject([{ label: 'Pack' }]);
});

test('nobody waits for what another account still sends, and it arrives once', async () => {
  phone.host.setOnline(false);
  await write('Train');
  await choose('work');
  const { service } = running;
  let calls = 0;
  // Only the first `createNote` is held for 8000 ms. Choosing ann has to finish in under 4000, so
  // the test would fail if that choice waited for the answer.
  service.switches.chance = (method) =>
    method === 'createNote' && calls++ === 0 ? { delay: 8000 } : undefined;
  phone.host.setOnline(true);
  await until('it is on its way', () => calls > 0);
  const start = Date.now();
  await choose('ann');
  expect(Date.now() - start).toBeLessThan(4000);
  await phone.sent();
  expect(titles('ann')).toEqual(['Train']);
});

test('what an older version has left arrives soon, though the first try breaks off', async () => {
  phone.host.setOnline(false);
  await write('Train');
  await choose('work');
  await phone.assembled.close();
  // It noted nowhere that there is something.
  const device = await phone.host.sql.open('device.db');
  device.exec("delete from kv where tbl = 'Left'");
  device.close();
  // The first request is lost. `LeftChanges` waits 3000 ms before a round and 5000 before the
  // next, so a second try after about 8 seconds fits in the 20 allowed.
  running.service.switches.next('createNote', { drop: 'before' });
  phone.host.setOnline(true);
  await phone.restart();
  await expect.poll(() => titles('ann'), { timeout: 20_000 }).toEqual(['Train']);
});

test('who signs out of all accounts is told which of them have something unsent, and loses none of it', async () => {
  phone.host.setOnline(false);
  await write('Train');
  await choose('work');
  await write('Minutes');
  await choose('club');
  const { unsentAccounts } = await phone.run<{ unsentAccounts: string[] }>(
    'clientLogout(reason: "test", all: true) { unsentAccounts }',
  );
  // Sorted, since the test doesn't depend on the order. Club isn't named because nothing was
  // written there.
  expect(unsentAccounts.sort()).toEqual(['ann@example.com', 'work@example.com']);
  phone.host.setOnline(true);
  for (const name of ['ann', 'work']) await phone.signIn(`${name}@example.com`, 'secret1');
  await expect
    .poll(() => [titles('ann'), titles('work')], { timeout: 20_000 })
    .toEqual([['Train'], ['Minutes']]);
});
