import { fork } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { md5 } from '../core/md5';
import { toHex } from '../core/sha256';
import { serviceGuid } from '../protocol/ids';
import { NoteStore, UserStore, UtilityStore } from '../protocol/service';
import { readReply, writeCall } from '../protocol/thrift/call';
import type { MethodDef } from '../protocol/thrift/types';
import { startNoteService } from '.';

const folders: string[] = [];
const closers: (() => Promise<void>)[] = [];
afterEach(async () => {
  for (const close of closers.splice(0)) await close();
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true, force: true });
});
const folder = () => {
  const made = mkdtempSync(join(tmpdir(), 'notes-'));
  folders.push(made);
  return made;
};

const STORES = { 'qdrs/user': UserStore, notestore: NoteStore, utility: UtilityStore };
async function setUp(dataDir = folder()) {
  const { url, service, close } = await startNoteService({ dataDir });
  closers.push(close);
  const call = async (store: keyof typeof STORES, name: string, args: object): Promise<never> => {
    const method = (STORES[store] as Record<string, MethodDef>)[name]!;
    const body = writeCall(name, method, 1, args as never) as Uint8Array<ArrayBuffer>;
    const response = await fetch(`${url}/shard/s1/${store}`, { method: 'POST', body });
    return readReply(name, method, new Uint8Array(await response.arrayBuffer())) as never;
  };
  const signIn = async (email = 'ann@example.com') => {
    if (!service.accounts.find(email)) service.accounts.create({ email, password: 'secret1' });
    const parameters = {
      usernameOrEmail: email,
      password: 'secret1',
      consumerKey: 'k',
      deviceIdentifier: 'd',
    };
    const { authenticationToken } = (await call('qdrs/user', 'authenticateLongSessionV2', {
      parameters,
    })) as {
      authenticationToken: string;
    };
    const note = (name: string, args: object = {}) =>
      call('notestore', name, { authenticationToken, ...args });
    const utility = (name: string, args: object = {}) =>
      call('utility', name, { authenticationToken, ...args });
    return { token: authenticationToken, note, utility };
  };
  return { url, service, call, signIn, dataDir };
}
type AnyNote = {
  guid: string;
  updateSequenceNum: number;
  contentHash: Uint8Array;
  contentLength: number;
  active: boolean;
  title: string;
};
type Chunk = {
  notes?: AnyNote[];
  tags?: object[];
  chunkHighUSN: number;
  prevChunkHighUSN: number;
  updateCount: number;
  expungedNotes?: string[];
};

test('the same creation again is refused by its guid, a taken name by the name', async () => {
  const { signIn, service } = await setUp();
  const { note } = await signIn();
  const owner = service.accounts.find('ann@example.com')!.id;
  const made = (await note('createNote', { note: { seed: 's', title: 'A', content: 'Grüße' } })) as AnyNote;
  expect(made.guid).toBe(serviceGuid('s', owner, 'Note'));
  expect(toHex(made.contentHash)).toBe(md5('Grüße'));
  expect(made.contentLength).toBe(5);
  await expect(note('createNote', { note: { seed: 's', title: 'B' } })).rejects.toMatchObject({
    errorCode: 10,
    parameter: 'Note.guid',
  });
  await note('createTag', { tag: { seed: 't', name: 'Work' } });
  await expect(note('createTag', { tag: { seed: 'u', name: 'work' } })).rejects.toMatchObject({
    errorCode: 10,
    parameter: 'Tag.name',
  });
  await expect(note('createTag', { tag: { seed: 't', name: 'Other' } })).rejects.toMatchObject({
    parameter: 'Tag.guid',
  });
  await expect(note('getNote', { guid: 'x' })).rejects.toMatchObject({ identifier: 'Note.guid', key: 'x' });
});

test('chunks walk forwards and back over everything once', async () => {
  const { signIn } = await setUp();
  const { note } = await signIn();
  const guids: string[] = [];
  for (let i = 0; i < 7; i++)
    guids.push(((await note('createNote', { note: { seed: `${i}`, title: `${i}` } })) as AnyNote).guid);
  await note('updateNote', { note: { guid: guids[0], title: 'again' } });
  await note('expungeNotes', { guids: [guids[1]] });
  const filter = { includeNotes: true, includeNotebooks: true, includeExpunged: true };
  const seen: string[] = [];
  let after = 0;
  for (let i = 0; i < 20; i++) {
    const chunk = (await note('getFilteredSyncChunk', { afterUSN: after, maxEntries: 2, filter })) as Chunk;
    for (const n of chunk.notes ?? []) seen.push(n.title);
    expect(chunk.chunkHighUSN).toBeGreaterThan(after);
    after = chunk.chunkHighUSN;
    if (after >= chunk.updateCount) break;
  }
  expect(seen).toEqual(['2', '3', '4', '5', '6', 'again']);
  const back: string[] = [];
  let before = after;
  do {
    const chunk = (await note('getFilteredSyncChunk', {
      afterUSN: before,
      maxEntries: 4,
      filter: { includeNotes: true, reverseOrder: true },
    })) as Chunk;
    for (const n of chunk.notes ?? []) back.push(n.title);
    before = chunk.prevChunkHighUSN;
  } while (before > 0);
  expect(back).toEqual([...seen].reverse());
});

test('a conditional update is made at the known number only', async () => {
  const { signIn } = await setUp();
  const { note, utility } = await signIn();
  const { guid, updateSequenceNum } = (await note('createNote', {
    note: { seed: 'a', title: 'A' },
  })) as AnyNote;
  const update = (usn: number, title: string) =>
    utility('updateNoteIfUsnMatches', { note: { guid, updateSequenceNum: usn, title }, options: {} });
  const first = (await update(updateSequenceNum, 'B')) as { updated: boolean; note: AnyNote };
  expect(first).toMatchObject({ updated: true, note: { title: 'B' } });
  expect(await update(updateSequenceNum, 'C')).toMatchObject({ updated: false, note: { title: 'B' } });
});

test('nobody reaches another account, and ended tokens say how they ended', async () => {
  const { signIn, service } = await setUp();
  const ann = await signIn();
  const ben = await signIn('ben@example.com');
  const { guid } = (await ann.note('createNote', { note: { seed: 'a', title: 'A' } })) as AnyNote;
  await expect(ben.note('getNote', { guid })).rejects.toMatchObject({ identifier: 'Note.guid' });
  service.accounts.endSessions(service.accounts.find('ann@example.com')!.id, 'expired');
  await expect(ann.note('getNote', { guid })).rejects.toMatchObject({
    errorCode: 9,
    parameter: 'authenticationToken',
  });
  service.accounts.endSessions(service.accounts.find('ann@example.com')!.id, 'revoked');
  await expect(ann.note('getNote', { guid })).rejects.toMatchObject({ errorCode: 8 });
});

test('deleting a notebook puts its notes into the trash of the default one', async () => {
  const { signIn } = await setUp();
  const { note } = await signIn();
  const book = (await note('createNotebook', { notebook: { seed: 'b', name: 'Trips' } })) as { guid: string };
  const made = (await note('createNote', {
    note: { seed: 'a', title: 'A', notebookGuid: book.guid },
  })) as AnyNote;
  await note('expungeNotebook', { guid: book.guid });
  const now = (await note('getNoteWithResultSpec', { guid: made.guid, resultSpec: {} })) as AnyNote & {
    notebookGuid: string;
  };
  const first = (await note('getDefaultNotebook')) as { guid: string };
  expect(now).toMatchObject({ active: false, notebookGuid: first.guid });
  expect(now.updateSequenceNum).toBeGreaterThan(made.updateSequenceNum);
});

test('a lost answer leaves the change made', async () => {
  const { signIn, service } = await setUp();
  const { note } = await signIn();
  service.switches.next('createNote', { drop: 'after' });
  await expect(note('createNote', { note: { seed: 'a', title: 'A' } })).rejects.toThrow();
  await expect(note('createNote', { note: { seed: 'a', title: 'A' } })).rejects.toMatchObject({
    errorCode: 10,
  });
});

test('what was acknowledged is there after a kill in the middle of writes', async () => {
  const dataDir = folder();
  const program = `
    import { Journal } from ${JSON.stringify(new URL('./journal.ts', import.meta.url).href)};
    const journal = new Journal(${JSON.stringify(dataDir)});
    for (let i = 0; ; i++) {
      journal.commit(() => { journal.set('a', String(i), 'x'.repeat(5000)); journal.set('b', String(i), i); });
      process.send(i);
    }`;
  const { writeFileSync } = await import('node:fs');
  const { build } = await import('vite');
  const source = join(folder(), 'writer.ts');
  writeFileSync(source, program);
  const outDir = folder();
  await build({
    logLevel: 'error',
    configFile: false,
    publicDir: false,
    build: {
      ssr: source,
      outDir,
      emptyOutDir: false,
      rolldownOptions: { output: { entryFileNames: 'writer.mjs' } },
    },
  });
  const child = fork(join(outDir, 'writer.mjs'), { serialization: 'json' });
  let last = -1;
  child.on('message', (n) => {
    last = n as number;
  });
  await vi.waitFor(() => expect(last).toBeGreaterThan(50), 20_000);
  child.kill('SIGKILL');
  await new Promise((done) => child.once('exit', done));
  const { Journal } = await import('./journal');
  const journal = new Journal(dataDir);
  expect(journal.table('a').size).toBeGreaterThanOrEqual(last + 1);
  expect(journal.table('a').size).toBe(journal.table('b').size);
}, 30_000);
