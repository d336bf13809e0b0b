import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createTraceContext } from '../../core/trace';
import { joinBusiness } from '../../noteservice/accounts/business';
import { type TestService, testService } from '../../noteservice/testClient';
import { AuthState, decodeAuthData, encodeAuthData } from '../service';
import { person, testClient, until } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
const withNote = (email: string, note: string) => {
  const somebody = person(running, { email, name: email });
  somebody.library.createNote({ seed: note, title: note, content: '<qd-note></qd-note>' });
  return somebody;
};

test('two accounts live side by side, and neither sees a note of the other', async () => {
  const ann = withNote('ann@example.com', 'Of Ann');
  const ben = withNote('ben@example.com', 'Of Ben');
  const { read, run, signIn, assembled } = await testClient(running.url);
  const labels = async () =>
    (
      await read<{ list: { label: string }[] }>('NotesNotInTrash(orderBy: label) { list { label } }')
    ).list.map(({ label }) => label);
  await signIn(ann.email, 'secret1');
  await until('the note is here', async () => (await labels()).length > 0);
  await signIn(ben.email, 'secret1');
  await until('the note is here', async () => (await labels()).length > 0);
  expect(await labels()).toEqual(['Of Ben']);
  await run('noteCreate(label: "More of Ben", noteContent: "<qd-note></qd-note>")');
  await run(`SetCurrentUser(userID: "${ann.id}") { success }`);
  expect(await labels()).toEqual(['Of Ann']);
  // Pending changes are sent in the name of the user who made them.
  await run(`SetCurrentUser(userID: "${ben.id}") { success }`);
  await until('it has arrived', () => running.service.library(ben.id).table('note').size === 2);
  expect(running.service.library(ann.id).table('note').size).toBe(1);
  await assembled.close();
});

test('the picture of an account has the same address in the list of accounts as elsewhere', async () => {
  const { id, device } = withNote('pam@example.com', 'Of Pam');
  running.service.accounts.update(id, { portrait: { hash: 'abc', updated: 1 } });
  const { ask } = await device();
  const { me, userInfoList } = (await ask('{ me { photoUrl } userInfoList { photoUrl } }')) as {
    me: { photoUrl: string };
    userInfoList: { photoUrl: string }[];
  };
  expect(me.photoUrl).toMatch(/^qd-cache:.*\/portrait\/abc$/);
  expect(userInfoList).toEqual([me]);
});

test('an account that cannot be opened leaves the one in use', async () => {
  const cat = withNote('cat@example.com', 'Of Cat');
  const dan = withNote('dan@example.com', 'Of Dan');
  const { run, ask, signIn, assembled, host } = await testClient(running.url);
  await signIn(dan.email, 'secret1');
  await signIn(cat.email, 'secret1');
  const open = vi.spyOn(host.sql, 'open').mockRejectedValueOnce(new Error('damaged'));
  await expect(run(`SetCurrentUser(userID: "${dan.id}") { success }`)).rejects.toThrow('damaged');
  await expect(ask('{ me { name } currentUserID }')).resolves.toEqual({
    me: { name: cat.email },
    currentUserID: String(cat.id),
  });
  open.mockRestore();
  await run(`SetCurrentUser(userID: "${dan.id}") { success }`);
  await expect(ask('{ me { name } }')).resolves.toEqual({ me: { name: dan.email } });
  await assembled.close();
});

test('a start that has failed goes on with nothing: the next one opens the same files', async () => {
  const eve = withNote('eve@example.com', 'Of Eve');
  const { run, assembled, host } = await eve.device();
  host.setOnline(false);
  await run('noteCreate(label: "Not sent yet", noteContent: "<qd-note></qd-note>")');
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
  const fay = withNote('fay@example.com', 'Of Fay');
  const { library } = fay;
  const { ask, run, refresh, assembled, host } = await fay.device();
  const trc = createTraceContext('test');
  const { accounts } = assembled;
  const record = (await accounts.getAuthTokenAndState(trc, null))!;
  const goesOn = async (title: string) => {
    library.createNote({ seed: title, title, content: '<qd-note></qd-note>' });
    await run(`tagCreate(name: "${title}")`);
    await until('the tag is there', () =>
      [...library.table<{ name: string }>('tag').values()].some(({ name }) => name === title),
    );
    await refresh();
    expect(JSON.stringify(await ask('{ NotesNotInTrash(orderBy: label) { list { label } } }'))).toContain(
      title,
    );
  };

  await accounts.setAuthTokenAndState(trc, { ...record, state: AuthState.Expired });
  await run('tagCreate(name: "Waits")');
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
});

test('a sign-in that the disk has broken off at its last step can be made again', async () => {
  const gil = withNote('gil@example.com', 'Of Gil');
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
  const eva = withNote('eva@example.com', 'Her own');
  const { vaultUserID } = joinBusiness(running.service.accounts, eva.id, { id: 7, name: 'Harbour Works' });
  const { run, ask, signIn, events, assembled } = await testClient(running.url);
  await expect(signIn(eva.email, 'secret1')).resolves.toEqual({ clientLogin: { state: 'Authorized' } });
  await until('the first download is done', () => events.includes('BOOTSTRAP_SYNC_FINISHED'));
  await expect(ask('{ DashboardsData { businessShard } me { name } }')).resolves.toMatchObject({
    DashboardsData: { businessShard: 's1' },
    me: { name: eva.email },
  });
  await run('sendMarketingEmail(marketingEmailType: DESKTOP_UPSELL) { success }');
  expect(running.service.mail).toContainEqual({ to: eva.email, marketingEmailType: 1 });
  // The business token expires without anybody noticing.
  running.service.accounts.endSessions(vaultUserID, 'expired');
  const vault = running.withToken(running.service.accounts.newToken(vaultUserID, 'web'));
  await vault.note('createNote', {
    note: { seed: 'b', title: 'Of the business', content: '<qd-note></qd-note>' },
  });
  await run('ForceDownsync { success }');
  const labels = async () =>
    JSON.stringify(await ask('{ NotesNotInTrash(orderBy: label) { list { label } } }'));
  await until('the note of the business is here', async () => (await labels()).includes('Of the business'));
  expect(await labels()).toContain('Her own');
  await assembled.close();
});

test.each(['open', 'closed', 'closed, and the next start is offline'])(
  'who joins a business has its notes and can make spaces there from the next start on: the app is %s',
  async (state) => {
    const kim = withNote(`${crypto.randomUUID()}@example.com`, 'Kept');
    const phone = await kim.device();
    if (state !== 'open') await phone.assembled.close();
    const { vaultUserID } = joinBusiness(running.service.accounts, kim.id, { id: 8, name: 'Harbour Works' });
    const vault = running.withToken(running.service.accounts.newToken(vaultUserID, 'web'));
    await vault.note('createNote', { note: { title: 'Of the business', content: '<qd-note></qd-note>' } });
    if (state === 'open') {
      await phone.refresh();
      await phone.assembled.close();
    }
    phone.host.setOnline(!state.includes('offline'));
    await phone.restart();
    // It has asked in vain by then.
    if (state.includes('offline')) await new Promise((done) => setTimeout(done, 200));
    phone.host.setOnline(true);
    await until('its note is here', async () =>
      JSON.stringify(await phone.ask('{ NotesNotInTrash { list { label } } }')).includes('Of the business'),
    );
    await phone.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  },
);
