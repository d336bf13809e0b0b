import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createTraceContext } from '../../core/trace';
import { joinBusiness } from '../../noteservice/business';
import { type TestService, testService } from '../../noteservice/testClient';
import { AuthState, decodeAuthData, encodeAuthData } from '../service';
import { signedInClient, testClient, until } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
const person = (email: string, note: string) => {
  const user = running.service.accounts.create({ email, password: 'secret1', name: email });
  running.service.library(user.id).createNote({ seed: note, title: note, content: '<qd-note></qd-note>' });
  return user;
};

test('two accounts live side by side, and neither sees a note of the other', async () => {
  const ann = person('ann@example.com', 'Of Ann');
  const ben = person('ben@example.com', 'Of Ben');
  const { ask, signIn, assembled } = await testClient(running.url);
  const labels = async () =>
    (
      (await ask('{ NotesNotInTrash(orderBy: label) { list { label } } }')) as {
        NotesNotInTrash: { list: { label: string }[] };
      }
    ).NotesNotInTrash.list.map(({ label }) => label);
  await signIn(ann.email, 'secret1');
  await until('the note is here', async () => (await labels()).length > 0);
  await signIn(ben.email, 'secret1');
  await until('the note is here', async () => (await labels()).length > 0);
  expect(await labels()).toEqual(['Of Ben']);
  await ask('mutation { noteCreate(label: "More of Ben", noteContent: "<qd-note></qd-note>") { result } }');
  await ask(`mutation { SetCurrentUser(userID: "${ann.id}") { success } }`);
  expect(await labels()).toEqual(['Of Ann']);
  // Pending changes are sent in the name of the user who made them.
  await ask(`mutation { SetCurrentUser(userID: "${ben.id}") { success } }`);
  await until('it has arrived', () => running.service.library(ben.id).table('note').size === 2);
  expect(running.service.library(ann.id).table('note').size).toBe(1);
  await assembled.close();
});

test('the picture of an account has the same address in the list of accounts as elsewhere', async () => {
  const { id, email } = person('pam@example.com', 'Of Pam');
  running.service.accounts.update(id, { portrait: { hash: 'abc', updated: 1 } });
  const { ask, assembled } = await signedInClient(running.url, email);
  const { me, userInfoList } = (await ask('{ me { photoUrl } userInfoList { photoUrl } }')) as {
    me: { photoUrl: string };
    userInfoList: { photoUrl: string }[];
  };
  expect(me.photoUrl).toMatch(/^qd-cache:.*\/portrait\/abc$/);
  expect(userInfoList).toEqual([me]);
  await assembled.close();
});

test('an account that cannot be opened leaves the one in use', async () => {
  const cat = person('cat@example.com', 'Of Cat');
  const dan = person('dan@example.com', 'Of Dan');
  const { ask, signIn, assembled, host } = await testClient(running.url);
  await signIn(dan.email, 'secret1');
  await signIn(cat.email, 'secret1');
  const open = vi.spyOn(host.sql, 'open').mockRejectedValueOnce(new Error('damaged'));
  await expect(ask(`mutation { SetCurrentUser(userID: "${dan.id}") { success } }`)).rejects.toThrow(
    'damaged',
  );
  await expect(ask('{ me { name } currentUserID }')).resolves.toEqual({
    me: { name: cat.email },
    currentUserID: String(cat.id),
  });
  open.mockRestore();
  await ask(`mutation { SetCurrentUser(userID: "${dan.id}") { success } }`);
  await expect(ask('{ me { name } }')).resolves.toEqual({ me: { name: dan.email } });
  await assembled.close();
});

test('a start that has failed goes on with nothing: the next one opens the same files', async () => {
  const eve = person('eve@example.com', 'Of Eve');
  const { ask, assembled, host } = await signedInClient(running.url, eve.email);
  host.setOnline(false);
  await ask('mutation { noteCreate(label: "Not sent yet", noteContent: "<qd-note></qd-note>") { result } }');
  await assembled.close();
  host.setOnline(true);
  const { open: openFile } = host.sql;
  const open = vi.spyOn(host.sql, 'open').mockImplementation(async (name) => {
    if (name.startsWith('user-')) throw new Error('No room');
    return openFile.call(host.sql, name);
  });
  vi.useFakeTimers({ shouldAdvanceTime: true });
  try {
    await expect(testClient(running.url, { host })).rejects.toThrow('No room');
    open.mockClear();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(open).not.toHaveBeenCalled();
  } finally {
    vi.useRealTimers();
  }
});

test('a renewed sign-in is taken up, also with the same token and while the disk fails', async () => {
  const fay = person('fay@example.com', 'Of Fay');
  const library = running.service.library(fay.id);
  const { ask, assembled, host } = await signedInClient(running.url, fay.email);
  const trc = createTraceContext('test');
  const { accounts } = assembled;
  const record = (await accounts.getAuthTokenAndState(trc, null))!;
  const goesOn = async (title: string) => {
    library.createNote({ seed: title, title, content: '<qd-note></qd-note>' });
    await ask(`mutation { tagCreate(name: "${title}") { result } }`);
    await until('the tag is there', () =>
      [...library.table<{ name: string }>('tag').values()].some(({ name }) => name === title),
    );
    await ask('mutation { ForceDownsync(wait: true) { success } }');
    expect(JSON.stringify(await ask('{ NotesNotInTrash(orderBy: label) { list { label } } }'))).toContain(
      title,
    );
  };

  await accounts.setAuthTokenAndState(trc, { ...record, state: AuthState.Expired });
  await ask('mutation { tagCreate(name: "Waits") { result } }');
  await accounts.setAuthTokenAndState(trc, record);
  await goesOn('Same');

  running.service.accounts.endSessions(fay.id, 'expired');
  const token = encodeAuthData({
    ...decodeAuthData(record.token!),
    token: running.service.accounts.newToken(fay.id, 'phone'),
  });
  host.sql.isFailing = () => true;
  await expect(accounts.setAuthTokenAndState(trc, { ...record, token })).rejects.toThrow('disk I/O error');
  host.sql.isFailing = () => false;
  await goesOn('New');
  await assembled.close();
});

test('a sign-in that the disk has broken off at its last step can be made again', async () => {
  const gil = person('gil@example.com', 'Of Gil');
  const { ask, signIn, events, assembled, host } = await testClient(running.url);
  const { open } = host.sql;
  host.sql.open = async (name) => {
    const db = await open(name);
    let writes = 0;
    // The current account is stored only once its file is there.
    if (name.startsWith('user-')) {
      host.sql.isFailing = () => assembled.accounts.current !== null && writes++ === 0;
      host.sql.open = open;
    }
    return db;
  };
  await expect(signIn(gil.email, 'secret1')).rejects.toThrow('disk I/O error');
  expect(await ask('{ currentUserID }')).toEqual({ currentUserID: null });
  await signIn(gil.email, 'secret1');
  expect(await ask('{ currentUserID }')).toEqual({ currentUserID: String(gil.id) });
  await until('the first download is done', () => events.includes('BOOTSTRAP_SYNC_FINISHED'));
  await assembled.close();
});

test('a member of a business has the notes of both identities', async () => {
  const eva = person('eva@example.com', 'Her own');
  const { vaultUserID } = joinBusiness(running.service.accounts, eva.id, { id: 7, name: 'Harbour Works' });
  const { ask, signIn, events, assembled } = await testClient(running.url);
  await expect(signIn(eva.email, 'secret1')).resolves.toEqual({ clientLogin: { state: 'Authorized' } });
  await until('the first download is done', () => events.includes('BOOTSTRAP_SYNC_FINISHED'));
  await expect(ask('{ DashboardsData { businessShard } me { name } }')).resolves.toMatchObject({
    DashboardsData: { businessShard: 's1' },
    me: { name: eva.email },
  });
  await ask('mutation { sendMarketingEmail(marketingEmailType: DESKTOP_UPSELL) { success } }');
  expect(running.service.mail).toContainEqual({ to: eva.email, marketingEmailType: 1 });
  // The business token expires without anybody noticing.
  running.service.accounts.endSessions(vaultUserID, 'expired');
  const vault = running.withToken(running.service.accounts.newToken(vaultUserID, 'web'));
  await vault.note('createNote', {
    note: { seed: 'b', title: 'Of the business', content: '<qd-note></qd-note>' },
  });
  await ask('mutation { ForceDownsync { success } }');
  const labels = async () =>
    JSON.stringify(await ask('{ NotesNotInTrash(orderBy: label) { list { label } } }'));
  await until('the note of the business is here', async () => (await labels()).includes('Of the business'));
  expect(await labels()).toContain('Her own');
  await assembled.close();
});

test.each(['open', 'closed', 'closed, and the next start is offline'])(
  'who joins a business has its notes and can make spaces there from the next start on: the app is %s',
  async (state) => {
    const kim = person(`${crypto.randomUUID()}@example.com`, 'Kept');
    const phone = await signedInClient(running.url, kim.email);
    if (state !== 'open') await phone.assembled.close();
    const { vaultUserID } = joinBusiness(running.service.accounts, kim.id, { id: 8, name: 'Harbour Works' });
    const vault = running.withToken(running.service.accounts.newToken(vaultUserID, 'web'));
    await vault.note('createNote', { note: { title: 'Of the business', content: '<qd-note></qd-note>' } });
    if (state === 'open') {
      await phone.ask('mutation { ForceDownsync(wait: true) { success } }');
      await phone.assembled.close();
    }
    phone.host.setOnline(!state.includes('offline'));
    const { ask, assembled } = await testClient(running.url, { host: phone.host });
    // It has asked in vain by then.
    if (state.includes('offline')) await new Promise((done) => setTimeout(done, 200));
    phone.host.setOnline(true);
    await until('its note is here', async () =>
      JSON.stringify(await ask('{ NotesNotInTrash { list { label } } }')).includes('Of the business'),
    );
    await ask('mutation { workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT) { result } }');
    await assembled.close();
  },
);
