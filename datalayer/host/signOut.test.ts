/*
 * Checks what remains on a device after a sign-out, and that a sign-out or sign-in disturbed
 * halfway still leaves a usable state. The tests reach into the assembled client and its fake host
 * to make storage fail at a chosen moment, then ask over GraphQL who is signed in and look at the
 * databases, files and secrets directly. One service runs for all of them, with different accounts
 * in each test.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { StorageError } from '../../core/errors';
import { keyStringForUserID } from '../../core/ids';
import { createTraceContext } from '../../core/trace';
import { cachePath } from '../../host/browser/resourceCache';
import { type TestService, testService } from '../../noteservice/testClient';
import { urlToNativeCache } from '../service';
import { START_AGAIN_MS } from './accounts';
import { signedInClient, testClient } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
const signOut = 'mutation { clientLogout(reason: "test") { hasUnsentChanges } }';

test('a sign-out leaves nothing of the account, unless a draft was never saved', async () => {
  const { id } = running.service.accounts.create({ email: 'a@example.com', password: 'secret1' });
  const { ask, signIn, host, assembled } = await testClient(running.url);
  const account = async () => {
    await signIn('a@example.com', 'secret1');
    return assembled.accounts.current!.store;
  };
  const trc = createTraceContext('test');
  const store = await account();
  const metadata = { userID: 9, isVaultUser: false, authToken: 'the token of a share' };
  // A share has a token of its own, stored beside the account's. It has to disappear with the
  // sign-out too.
  await store.transact(trc, 'share', (tx) => tx.createSyncContext(trc, 'share', metadata));
  const cached = (userID: number) =>
    urlToNativeCache('note', 'hash', 'https://www.quilldex.example/res/1', keyStringForUserID(userID));
  await host.files.write('cache/file', 'text');
  // The same file is cached for this account and for a neighbouring ID, to show that a sign-out
  // removes only its own user's copy.
  for (const userID of [id, id + 1]) await host.resourceCache.persistResource(cached(userID), 'cache/file');
  expect(await ask(signOut)).toEqual({ clientLogout: { hasUnsentChanges: false } });
  expect([...host.secureStore.all]).toEqual([]);
  // The device's own database stays; the account's user- file is gone.
  expect(await host.sql.list()).toEqual(['device.db']);
  expect([...host.files.all.keys()]).toEqual(['cache/file', cachePath(cached(id + 1))]);

  // Signs in again and leaves a draft behind. Now the sign-out must report unsent changes and keep
  // the account's database, the only place where the draft exists.
  await (await account()).keyValues.transact(trc, 'draft', (tx) =>
    tx.setValue(trc, 'Draft', 'note base', {}),
  );
  expect(await ask(signOut)).toEqual({ clientLogout: { hasUnsentChanges: true } });
  expect(await host.sql.list()).toContain(`user-${id}.db`);
  await assembled.close();
});

test('whoever signs out while the disk fails can sign in again', async () => {
  const email = 'c@example.com';
  running.service.accounts.create({ email, password: 'secret1' });
  const { ask, assembled, host, signIn } = await signedInClient(running.url, email);
  const { work } = assembled.accounts.current!;
  const stop = work.stop.bind(work);
  // The work really stops first, so nothing keeps running. From then on the disk fails, and the
  // sign-out meets the error in its middle.
  work.stop = async () => {
    await stop();
    host.sql.isFailing = () => true;
    throw new StorageError('failing', 'disk I/O error');
  };
  await ask(signOut);
  expect(await ask('{ currentUserID clientAuthState { authState } }')).toEqual({
    currentUserID: null,
    clientAuthState: { authState: 'NoAuth' },
  });
  // The sign-in stores the token, then the disk fails again.
  let writes = 0;
  // The first call passes, since 1 > 1 is false; the second and later ones fail.
  host.sql.isFailing = () => ++writes > 1;
  await expect(signIn(email, 'secret1')).rejects.toThrow('disk I/O error');
  host.sql.isFailing = () => false;
  await signIn(email, 'secret1');
  expect(await ask('{ me { email } }')).toEqual({ me: { email } });
  await assembled.close();
});

test('who has signed out isn’t listed any more, though the app ends in the middle of it', async () => {
  const emails = ['d@example.com', 'e@example.com'];
  for (const email of emails) running.service.accounts.create({ email, password: 'secret1' });
  const { ask, assembled, host, signIn } = await signedInClient(running.url, emails[0]!);
  await signIn(emails[1]!, 'secret1');
  const { work } = assembled.accounts.current!;
  const ended = new Promise<void>((end) => {
    // A stop that never settles holds the sign-out at this point, as if the app had ended there.
    // Whatever must survive such an end has to be stored before the work is stopped.
    work.stop = () => {
      end();
      return new Promise(() => {});
    };
  });
  // Not awaited, because it can't finish.
  void ask(signOut);
  await ended;
  // Starts on the same storage without closing the first client, as after a sudden end. Only the
  // account that wasn't signing out may be listed.
  const next = await testClient(running.url, { host });
  expect(await next.ask('{ userInfoList { email } }')).toEqual({ userInfoList: [{ email: emails[0] }] });
  await next.assembled.close();
});

test('a sign-in that fails for want of room leaves no way into the account', async () => {
  const email = 'f@example.com';
  running.service.accounts.create({ email, password: 'secret1' });
  const { ask, assembled, host, signIn } = await testClient(running.url);
  vi.spyOn(host.sql, 'open').mockRejectedValue(new StorageError('full', 'no room'));
  await expect(signIn(email, 'secret1')).rejects.toThrow('no room');
  // Neither the list of users nor the secure store may keep a trace; a token left there would
  // belong to an account without a database.
  expect([await ask('{ userInfoList { email } }'), host.secureStore.all.size]).toEqual([
    { userInfoList: [] },
    0,
  ]);
  await assembled.close();
});

test('a sign-out that can’t empty the account ends with nobody signed in all the same', async () => {
  const { id } = running.service.accounts.create({ email: 'b@example.com', password: 'secret1' });
  const { ask, host, assembled } = await signedInClient(running.url, 'b@example.com');
  const { db } = assembled.accounts.current!.store.disk;
  // Emptying the account through its open database fails, and so does the first attempt to remove
  // the file below. Only the later attempt can succeed.
  db.transaction = () => {
    throw new StorageError('failing', 'disk I/O error');
  };
  // Kept before the spy is installed, since the replacement would otherwise call itself without
  // end.
  const later = globalThis.setTimeout;
  const hurry = vi.spyOn(globalThis, 'setTimeout');
  // Shortens just the wait before another attempt to 50 ms. Timers with other durations keep their
  // time.
  hurry.mockImplementation(((work: () => void, time: number, ...args: []) =>
    later(work, time === START_AGAIN_MS ? 50 : time, ...args)) as never);
  vi.spyOn(host.sql, 'remove').mockRejectedValueOnce(new StorageError('failing', 'disk I/O error'));
  await ask(signOut);
  expect(await ask('{ currentUserID }')).toEqual({ currentUserID: null });
  // Data that couldn't be removed at once is removed a little later.
  await expect.poll(() => host.sql.list()).not.toContain(`user-${id}.db`);
  hurry.mockRestore();
  await assembled.close();
});
