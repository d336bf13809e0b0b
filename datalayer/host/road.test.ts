/*
 * Brings a note from the service to one device, then a note written there through the service to a
 * second device. Both clients use the same account, and the second signs in only after the service
 * has the new note. Arrival takes an unknown time, so the steps wait for a condition instead of a
 * fixed delay.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type TestService, testService } from '../../noteservice/testClient';
import { testClient, until } from './testClient';

let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

const list = '{ NotesNotInTrash(orderBy: label) { list { id label } } }';
type List = { NotesNotInTrash: { list: { id: string; label: string }[] } };

test('a note goes from one device to the other and back', async () => {
  const { id } = running.service.accounts.create({
    email: 'a@example.com',
    password: 'secret1',
    name: 'Ann',
  });
  running.service
    .library(id)
    .createNote({ seed: 'x', title: 'First', content: '<qd-note><div>One</div></qd-note>' });
  const phone = await testClient(running.url);
  await expect(phone.signIn('a@example.com', 'secret1')).resolves.toMatchObject({
    clientLogin: { state: 'Authorized' },
  });
  const labels = async (client: typeof phone) =>
    ((await client.ask(list)) as List).NotesNotInTrash.list.map(({ label }) => label);
  await until('the note is here', async () => (await labels(phone)).includes('First'));
  await until('the first download is done', () => phone.events.includes('BOOTSTRAP_SYNC_FINISHED'));

  const second = await phone.run(
    'noteCreate(label: "Second", noteContent: "<qd-note><div>Two</div></qd-note>")',
  );
  // The command can return before the note is uploaded, so the service's table is watched. After
  // that, the id the phone gave finds the note there too.
  await until('it has arrived', () =>
    [...running.service.library(id).table<{ title: string }>('note').values()].some(
      (n) => n.title === 'Second',
    ),
  );
  expect(running.service.library(id).note(second).content).toContain('Two');

  const tablet = await testClient(running.url);
  await tablet.signIn('a@example.com', 'secret1');
  // Two means First from the service and Second from the phone.
  await until('both are there', async () => (await labels(tablet)).length === 2);
  await phone.assembled.close();
  await tablet.assembled.close();
}, 30_000);
