/*
 * Follows what a client reports about its synchronization while it downloads from a test service.
 * One service runs for the three tests, so each makes an account of its own there, starts a client
 * against the service's address, signs in, and closes the client at the end. The first test
 * collects the reported states through `follow`; the others set `switches.chance` on the service
 * to make chosen calls fail or to see which call is being served. Waiting goes through `until`, as
 * the download runs on after signing in.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { Priority } from '../../core/priority';
import { badData } from '../../noteservice/failures';
import { type TestService, testService } from '../../noteservice/testClient';
import { type Device, testClient, until } from '../host/testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
// The service outlives each test, and a `chance` left behind would go on acting on the calls of
// the next one.
afterEach(() => running.service.switches.clear());

interface State {
  progressPercent: number | null;
  backgroundProgressPercent: number | null;
  syncProgressType: string;
}
/** All progress that the app is told of, in order. */
async function follow({ assembled }: Device): Promise<State[]> {
  const told: State[] = [];
  const take = ({ data }: { data?: unknown }) => told.push((data as { SyncState: State }).SyncState);
  const document = '{ SyncState { progressPercent backgroundProgressPercent syncProgressType } }';
  const options = { watcherGuid: 'progress', priority: Priority.HIGH, onUpdate: take };
  // The first answer comes as the result and not through `onUpdate`, so it is put in front by
  // hand.
  take(await assembled.engine.getData(document, {}, options as never));
  return told;
}

test('the app is held back during a first download alone, and never again', async () => {
  const { id } = running.service.accounts.create({ email: 'a@example.com', password: 'secret1' });
  const library = running.service.library(id);
  // There must be enough notes for more than three percentages on the way, and for some to be left
  // after the 100 that are fetched at once further down.
  for (let i = 0; i < 600; i++)
    library.createNote({ seed: `${i}`, title: `${i}`, content: '<qd-note></qd-note>' });
  const phone = await testClient(running.url);
  const told = await follow(phone);
  expect(told).toEqual([
    { progressPercent: null, backgroundProgressPercent: null, syncProgressType: 'NONE' },
  ]);
  await phone.signIn('a@example.com', 'secret1');
  await until('the app opens', () => told.at(-1)?.progressPercent === 100);
  const percents = told.flatMap(({ progressPercent }) => progressPercent ?? []);
  // Sorting a copy changes nothing if no percentage is below the one before it; equal neighbours
  // are allowed.
  expect(percents).toEqual([...percents].sort((a, b) => a - b));
  expect(percents.length).toBeGreaterThan(3);
  expect(told.at(-1)?.backgroundProgressPercent).toBeLessThan(100);

  // The list is emptied in place because `follow` keeps pushing to this same array; a new one
  // would stay empty.
  told.length = 0;
  const fetched = (await phone.ask(
    'mutation { ImmediateNotesDownsync(notesPerFetch: 100, maxNotes: 100, wait: true) { needsSync } }',
  )) as { ImmediateNotesDownsync: { needsSync: boolean } };
  expect(fetched.ImmediateNotesDownsync.needsSync).toBe(true);
  await phone.sync();
  await until('all are there', () => told.at(-1)?.backgroundProgressPercent === 100);
  // A null would be a second member of the set, so it fails here, while the check after the
  // restart leaves nulls out.
  expect(new Set(told.map(({ progressPercent }) => progressPercent))).toEqual(new Set([100]));

  await phone.restart();
  const later = await follow(phone);
  await phone.refresh();
  expect(new Set(later.flatMap(({ progressPercent }) => progressPercent ?? []))).toEqual(new Set([100]));
  await expect(
    phone.ask(
      'mutation { PauseSync { success } StartSync { success } CancelImmediateNotesDownsync { success } }',
    ),
  ).resolves.toEqual({
    PauseSync: { success: true },
    StartSync: { success: true },
    CancelImmediateNotesDownsync: { success: true },
  });
  await phone.assembled.close();
}, 30_000);

test('a part of the service that fails keeps nobody from the notes', async () => {
  const { id } = running.service.accounts.create({ email: 'b@example.com', password: 'secret1' });
  const broken = ['getProps2', 'getPromotionStatus', 'getMessageSyncChunk'];
  running.service.switches.chance = (method) =>
    broken.includes(method) ? { exception: new Error('broken') } : undefined;
  const phone = await testClient(running.url, { params: { syncConfig: { promotionIDs: ['hello'] } } });
  await phone.signIn('b@example.com', 'secret1');
  await until('the app opens', () => phone.events.includes('BOOTSTRAP_SYNC_FINISHED'));
  running.service.library(id).createNote({ title: 'New' });
  await phone.refresh();
  expect(await phone.ask('{ NotesNotInTrash { list { label } } }')).toEqual({
    NotesNotInTrash: { list: [{ label: 'New' }] },
  });
  // It may have been seen on another device.
  await expect(phone.ask('{ Promotion(id: "Promotion:hello") { shownCount } }')).rejects.toThrow();
  await phone.assembled.close();
});

test('one text that can’t be had doesn’t keep the download of all others from being complete', async () => {
  const { id } = running.service.accounts.create({ email: 'c@example.com', password: 'secret1' });
  const library = running.service.library(id);
  const [bad] = ['Bad', 'Good'].map((title) => library.createNote({ seed: title, title }).guid);
  const note = library.note.bind(library);
  let asked = '';
  // Nothing fails through this switch. It notes the method being served, so that the bad note can
  // be looked up by other methods and fails just when its text is asked for.
  running.service.switches.chance = (method) => {
    asked = method;
    return undefined;
  };
  vi.spyOn(library, 'note').mockImplementation((guid) => {
    if (guid === bad && asked === 'getNoteWithResultSpec') throw badData('Note.guid');
    return note(guid);
  });
  const phone = await testClient(running.url);
  await phone.signIn('c@example.com', 'secret1');
  const percent = async () => {
    const field = 'SyncState { contentFetchSyncProgressPercent }';
    return (await phone.read<{ contentFetchSyncProgressPercent: number }>(field))
      .contentFetchSyncProgressPercent;
  };
  await until('it is complete', async () => (await percent()) === 100);
  await phone.assembled.close();
});
