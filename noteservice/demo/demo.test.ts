/*
 * Seeds the demo data into a real service in a temporary folder and checks what a user would then
 * find there. The seeding test compares two independent runs and then looks at each note by
 * itself, while the later tests read the same data as Robin's apps would: tasks, contacts, spaces,
 * notes and chats. The clock is fixed, so results that depend on dates can be compared exactly.
 * One test also starts a server on a folder that has just been seeded, to fetch a portrait over
 * HTTP.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, onTestFinished, test, vi } from 'vitest';
import { TWorkspaceType } from '../../protocol/service';
import { ClientVantleTypes } from '../../protocol/vantle';
import { extractResourceHashes, parseQdml, serializeQdml } from '../../qdml';
import type { Library, NoteRecord } from '../library';
import { syncChunk } from '../library/chunk';
import { Service } from '../service';
import { listPublished } from '../sharing/published';
import { listSpaces } from '../sharing/spaces';
import { testService } from '../testClient';
import { colleagueAccount, demoAccount, seedDemo } from '.';

/**
 * Filled by seeded() and emptied from the disk after the last test. The order matters too: the
 * sign-in test takes the last entry as the data folder for its server.
 */
const folders: string[] = [];
afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true });
});
/**
 * Each call starts from an empty folder, so two calls share no data. Months count from 0, so the
 * clock stands at noon UTC on 6 May 2031. The notes are Robin's own ones first, then those of the
 * business.
 */
function seeded() {
  const dataDir = mkdtempSync(join(tmpdir(), 'demo-'));
  folders.push(dataDir);
  const service = new Service({ dataDir, now: () => Date.UTC(2031, 4, 6, 12) });
  seedDemo(service);
  const user = service.accounts.find(demoAccount.email)!;
  const library = service.library(user.id);
  const business = service.library(user.business!.vaultUserID);
  const notesOf = (one: Library) => [...one.table<NoteRecord>('note').values()];
  return { service, user, library, business, notes: [library, business].flatMap(notesOf) };
}

test('the demo account is the same at each first start, and whole', () => {
  const { service, library, business, notes } = seeded();
  // The second run has its own folder, so a random guid or a date taken from the real clock would
  // make the two lists differ.
  expect(seeded().notes).toEqual(notes);
  expect(notes.filter((note) => !note.deleted).length).toBeGreaterThanOrEqual(300);
  // The notes come from two libraries, and a resource is looked up where its guid is known: first
  // in Robin's own, otherwise in that of the business.
  const resource = (guid: string) =>
    (library.table('resource').has(guid) ? library : business).resource(guid);
  for (const { content, resources, title, created, updated, tagGuids } of notes) {
    expect(tagGuids, title).not.toContain(undefined);
    // Parsing and writing again must give back the very same string, so toQdml has to produce
    // markup exactly as the serializer writes it. Only the children are serialized, which is why
    // the root element is put around them again.
    expect(`<qd-note>${serializeQdml(parseQdml(content).children)}</qd-note>`, title).toBe(content);
    // Traces of a conversion that went wrong: a missing value that became text, or bold and list
    // marks that were left standing.
    expect(content, title).not.toMatch(/undefined|\*\*|^\s*- /m);
    expect(created).toBeLessThanOrEqual(updated);
    // Compared as sets, so order and repetition don't count, but both directions do: a file that
    // is attached and not shown fails, and so does one that is shown and not attached.
    expect(new Set(resources.map((guid) => resource(guid).hash))).toEqual(
      new Set(extractResourceHashes(content)),
    );
    for (const guid of resources)
      expect(service.files.read(resource(guid).hash).length).toBe(resource(guid).size);
  }
  // Seeding again must skip the accounts that exist. A single further write to Robin's library
  // would move this counter.
  const before = library.meta.usn;
  seedDemo(service);
  expect(library.meta.usn).toBe(before);
}, 60_000);

// The columns are the features, the expected number of tasks and the expected number of check
// boxes. The same four lines of the note end up as one or the other, never as both.
test.each([
  ['', 0, 4],
  ['home,tasks', 4, 0],
])('tasks are there for an app that has them: "%s"', (features, tasks, toDos) => {
  // Has to come before seeded(), because the variable is read while the account is being seeded.
  vi.stubEnv('VITE_FEATURES', features);
  onTestFinished(() => void vi.unstubAllEnvs());
  const { service, notes } = seeded();
  const { guid, content } = notes.find(({ title }) => title === 'Ninety!')!;
  const { TASK } = ClientVantleTypes.EntityType;
  expect(service.entities.list({ note: guid }, TASK)).toHaveLength(tasks);
  // match() gives null when there is no check box at all, and the empty list turns that into a
  // length of 0.
  expect(content.match(/<qd-todo/g) ?? []).toHaveLength(toDos);
});

test('a colleague can sign in, also in data of an older version, and people have faces', async () => {
  const { service, user } = seeded();
  const { accounts } = service;
  const { id } = accounts.find(colleagueAccount.email)!;
  // Brings the account into the state that older data has, so that the next seedDemo must set the
  // password again although the account exists.
  accounts.update(id, { password: null });
  seedDemo(service);
  expect(accounts.checkPassword(accounts.byID(id)!, colleagueAccount.password)).toBe(true);

  const { identities } = service.messages.chunk(user, 0);
  const addresses = identities!.map(({ contact }) => contact!.photoUrl!);
  // Portraits go to Robin, Sam and the four people of the business. Robin is in both groups, which
  // leaves five different pictures.
  expect(new Set(addresses).size).toBe(5);
  // The folder that seeded() made at the start of this test, so the server finds the same accounts
  // and pictures.
  const running = await testService({ dataDir: folders.at(-1)! });
  onTestFinished(() => running.end());
  const { get } = running.withToken(running.service.accounts.newToken(user.id, 'd'));
  // Only the path is kept, so that the picture is asked of the server started here, whatever host
  // the address names.
  const path = new URL(addresses[0]!).pathname;
  const picture = await get(path);
  expect([picture.status, picture.headers.get('content-type')]).toEqual([200, 'image/png']);
  // Files of notes lie in the same store.
  const { hash } = service.library(user.id).table<{ hash: string }>('resource').values().next().value!;
  // The end of the path is replaced by the hash of a file that does exist, but belongs to a note.
  // The address for portraits must answer as if there were none.
  expect((await get(path.replace(/\w+$/, hash))).status).toBe(404);
  // The same picture without a token is refused, so being signed in is a condition for portraits
  // as well.
  expect((await fetch(running.url + path)).status).toBe(401);
});

test('there is something to accept, to join and to answer', () => {
  const { service, user } = seeded();
  const { accounts } = service;
  // A token for the vault user of the business opens Robin's desk there, not the one for his own
  // notes.
  const desk = service.desk(accounts.newToken(user.business!.vaultUserID, 'd'));
  const chunk = syncChunk(desk, 0, 1000, {
    includeNotes: true,
    includeNotebooks: true,
    includeWorkspaces: true,
    includeWorkspacesContent: true,
  });
  const names = (list: readonly { name?: string | null }[]) => list.map(({ name }) => name);
  // Just the two spaces Robin belongs to: he made the first and was invited to the second. The two
  // he could still enter show up in listSpaces below.
  expect(names(chunk.workspaces!.map(({ workspace }) => workspace!))).toEqual([
    'Lantern evening',
    'Front desk',
  ]);
  const entries = listSpaces(desk).map(({ workspace }) => [workspace!.name, workspace!.workspaceType]);
  expect(entries).toContainEqual(['Winter programme', TWorkspaceType.OPEN]);
  expect(entries).toContainEqual(['Friends of the library', TWorkspaceType.DISCOVERABLE]);
  expect(names(listPublished(desk))).toEqual(['The building and its moods']);
  expect(chunk.notes!.map(({ title }) => title)).toContain('Applications, in pairs');
  // This note lies in the published notebook. Robin can find that notebook in the list, but hasn't
  // joined it, so its notes don't reach him by sync.
  expect(chunk.notes!.map(({ title }) => title)).not.toContain('Fuses');
  const { messages, threads } = service.messages.chunk(user, 0);
  // The order is that in which the messages were created, not that of their dates: Sam's offer
  // comes first, although Robin's message to Sam is dated a day earlier.
  expect(messages!.flatMap(({ attachments }) => attachments?.map(({ title }) => title) ?? [])).toEqual([
    'Tuesday beginners',
    'Maps',
    'Islands',
    'Map of quiet places in town',
    'Who may collect him',
  ]);
  // A thread is unread if its newest message isn't the last one Robin has read.
  const unread = threads!.filter(
    ({ messageThread, lastReadMessageId }) => messageThread!.threadMaxMessageId !== lastReadMessageId,
  );
  // Three chats from the business and two with Sam. Three of them end with a message from somebody
  // else (Hanne in the group, Tomasz, Sam), the other two with Robin's own.
  expect([threads!.length, unread.length]).toEqual([5, 3]);
  for (const { sentAt } of messages!) expect(sentAt).toBeLessThanOrEqual(service.now());
});
