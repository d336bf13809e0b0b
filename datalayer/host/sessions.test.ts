import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { startNoteService } from '../../noteservice';
import { testClient, until } from './testClient';

const dataDir = mkdtempSync(join(tmpdir(), 'notes-'));
let running: Awaited<ReturnType<typeof startNoteService>>;
beforeAll(async () => {
  running = await startNoteService({ dataDir });
});
afterAll(async () => {
  await running.close();
  rmSync(dataDir, { recursive: true });
});
const open: { assembled: { close(): Promise<void> } }[] = [];
afterEach(async () => {
  running.service.switches.clear();
  for (const one of open.splice(0)) await one.assembled.close();
});

async function signedIn(email: string) {
  const { id } = running.service.accounts.create({ email, password: 'secret1', name: email });
  const client = await testClient(running.url);
  open.push(client);
  await client.signIn(email, 'secret1');
  await until('the first download is done', () => client.events.includes('BOOTSTRAP_SYNC_FINISHED'));
  const write = (label: string) =>
    client.ask(`mutation { noteCreate(label: "${label}", noteContent: "<qd-note></qd-note>") { result } }`);
  const arrived = () =>
    [...running.service.library(id).table<{ title: string }>('note').values()].map(({ title }) => title);
  const labels = async () =>
    (
      (await client.ask('{ NotesNotInTrash(orderBy: label) { list { label } } }')) as {
        NotesNotInTrash: { list: { label: string }[] };
      }
    ).NotesNotInTrash.list.map(({ label }) => label);
  const state = async () =>
    ((await client.ask('{ clientAuthState { authState } }')) as { clientAuthState: { authState: string } })
      .clientAuthState.authState;
  return { ...client, id, write, arrived, labels, state };
}

test.each(['expired', 'revoked'] as const)(
  'a session that has %s ends, and its changes wait for the next one',
  async (how) => {
    const email = `${how}@example.com`;
    const { id, write, arrived, labels, state, signIn } = await signedIn(email);
    running.service.accounts.endSessions(id, how);
    await write('Written too late');
    await until(
      'the end is known',
      async () => (await state()) === (how === 'expired' ? 'Expired' : 'BadAuthToken'),
    );
    await write('Written while nobody is signed in');
    expect(await labels()).toEqual(['Written too late', 'Written while nobody is signed in']);
    expect(arrived()).toEqual([]);
    await signIn(email, 'secret1');
    await until('both have arrived', () => arrived().length === 2);
    expect(await state()).toBe('Authorized');
  },
  20_000,
);
