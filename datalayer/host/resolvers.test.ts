/*
 * Asks clients for data that is computed or fetched on demand, and compares the answers with what
 * the test service holds. Each test has a fresh service, on which account() registers people,
 * whose device() then opens a client. Data is usually put into the library before that call, so
 * that the client finds it at its start; what is written later has to be fetched by a refresh, a
 * check or the query itself. Changes made on a device reach the service in the background, so
 * tests that depend on them flush the work or wait with until(). Spies and a shifted clock stand
 * in for states that are hard to bring about otherwise.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { md5 } from '../../core/md5';
import { createTraceContext } from '../../core/trace';
import { joinBusiness } from '../../noteservice/accounts/business';
import { noteStore } from '../../noteservice/stores/note';
import { utilityStore } from '../../noteservice/stores/utility';
import { type TestService, testService } from '../../noteservice/testClient';
import { ACCOUNT_LIMITS_ID } from '../contracts/constants';
import { determineSignInMethod } from '../plugins/signInMethod';
import { person, text, until } from './testClient';

let running: TestService;
beforeEach(async () => {
  running = await testService();
  // Registered for the test that is about to run, so its service ends with it, even after a
  // failure.
  onTestFinished(running.end);
});
// Some tests replace Date.now, and the next test must not start with a clock that stands still.
afterEach(() => void vi.restoreAllMocks());

const account = (name: string, limits = {}) =>
  person(running, { email: `${name}@example.com`, name, limits });

test('one person at a time holds the lock of a shared note', async () => {
  const { library, id: annID, device } = account('Ann');
  const { id: benID, device: deviceOfBen } = account('Ben');
  // Two notebooks with one note each. The privilege also serves as seed and name, and later as the
  // right that Ben is given, so the first note can be edited by him and the second only read.
  const guids = ['EDIT', 'READ'].map((privilege) => {
    const { guid } = library.createNotebook({ seed: privilege, name: privilege });
    return {
      privilege,
      guid,
      note: library.createNote({ seed: privilege, title: 'x', notebookGuid: guid! }).guid!,
    };
  });
  const [open, closed] = guids.map(({ note }) => note);
  const [ann, ben] = [await device(), await deviceOfBen()];
  for (const { guid, privilege } of guids)
    await ann.run(
      `notebookInvite(notebook: "${guid}", emails: ["Ben@example.com"], privilege: ${privilege})`,
    );
  // Invitations reach Ben by synchronization, hence the refresh on each try. Null makes until()
  // try again as long as fewer than two are there.
  const invitations = await until('both invitations are there', async () => {
    await ben.refresh();
    const { list } = await ben.read<{ list: { id: string }[] }>('InvitationsForMe { list { id } }');
    return list.length === 2 ? list : null;
  });
  for (const { id } of invitations) await ben.run(`invitationAccept(invitation: "${id}")`);
  // Accepting is not enough: the notes themselves have to be on his device before he can ask for
  // their locks.
  await until('both notes are there', async () => {
    await ben.refresh();
    return (await ben.read<{ count: number }>('NotesNotInTrash { count }')).count === 2;
  });

  // Asking for the status is a query, while acquiring and releasing are mutations, so the name
  // decides which of the two methods is used. Without a third argument the note is the one Ben may
  // edit.
  const lock = ({ read, run }: typeof ben, name: string, note = open) =>
    (name === 'Status' ? read : run)(`notelock${name}(noteID: "${note}") { lockHolderId isNoteStale }`);
  // With null the && yields null itself and not a text, so heldBy(null) describes a free lock.
  const heldBy = (id: number | null) => ({ lockHolderId: id && `Profile:USR:${id}`, isNoteStale: false });
  await expect(lock(ann, 'Acquire')).resolves.toEqual(heldBy(annID));
  // Ann still holds the lock. Ben gets null for his attempt, and the status that follows confirms
  // that it did not take the lock from her.
  await expect(lock(ben, 'Acquire')).resolves.toBeNull();
  await expect(lock(ben, 'Status')).resolves.toEqual(heldBy(annID));
  await expect(lock(ann, 'Release')).resolves.toEqual(heldBy(null));
  await expect(lock(ben, 'Acquire')).resolves.toEqual(heldBy(benID));
  // A lock held by another user is a normal answer; a missing right to write is an error.
  await expect(lock(ben, 'Acquire', closed)).rejects.toMatchObject({ errorCode: 'PERMISSION_DENIED' });
  // An unknown note is an error even for a mere look at the lock.
  await expect(lock(ben, 'Status', 'nowhere')).rejects.toThrow('Note not found');

  // For a note that isn't shared itself, the people of its notebook count, including the owner.
  await ann.refresh();
  // Two people: Ann as the owner and Ben through the notebook. She refreshes first, because his
  // joining happened on another device.
  await expect(ann.read(`Note(id: "${open}") { shareCount }`)).resolves.toEqual({ shareCount: 2 });
}, 30_000);

test('whoever the lock names can be looked up', async () => {
  const { library, device } = account('Ann');
  const { guid } = library.createNote({ seed: 'x', title: 'x' });
  const ann = await device();
  // The made-up answer covers several conversions at once. The sequence number is far beyond that
  // of the client's copy, so the note counts as stale; the renewal time 0 becomes null; and the
  // absent viewers become an empty list.
  vi.spyOn(running.service.locks, 'status').mockReturnValue({
    guid,
    noteUpdateSequenceNumber: 1_000_000,
    lockHolderUserId: 4711,
    lockRenewBy: 0,
    unknownUsers: { 4711: { id: 'c1', name: 'Cleo' } },
  } as never);
  const status = await ann.read<{ lockHolderId: string }>(
    `notelockStatus(noteID: "${guid}") { lockHolderId lockRenewBy viewerIds isNoteStale }`,
  );
  expect(status).toEqual({
    lockHolderId: 'Profile:USR:4711',
    lockRenewBy: null,
    viewerIds: [],
    isNoteStale: true,
  });
  // User 4711 has no account here. The profile can be found only because the name that came along
  // with the lock was kept.
  await expect(ann.read(`Profile(id: "${status.lockHolderId}") { label }`)).resolves.toEqual({
    label: 'Cleo',
  });
});

test('one note is brought up to date on demand', async () => {
  const { library, device } = account('Ann');
  const { guid } = library.createNote({ seed: 'x', title: 'Old', content: '<qd-note>a</qd-note>' });
  const ann = await device();
  // With synchronization paused, a new version can arrive through the check alone, which makes
  // didUpdate meaningful.
  await ann.run('PauseSync { success }');
  const check = (id = guid) =>
    ann.run(`noteCheckForUpdates(id: "${id}", fetchContent: true) { didUpdate isOffline }`);
  // Nothing has changed since the device loaded the note, so the check reports no update.
  await expect(check()).resolves.toEqual({ didUpdate: false, isOffline: false });
  library.updateNote({ guid, title: 'New', content: '<qd-note>b</qd-note>' });
  await expect(check()).resolves.toEqual({ didUpdate: true, isOffline: false });

  // Offline, the title and the text have to come from the device. This proves that the check has
  // stored both and not just noticed a difference.
  ann.host.setOnline(false);
  await expect(ann.read(`Note(id: "${guid}") { label content { content } }`)).resolves.toEqual({
    label: 'New',
    content: { content: '<qd-note>b</qd-note>' },
  });
  // A lost connection is part of the answer here and not an error.
  await expect(check()).resolves.toEqual({ didUpdate: false, isOffline: true });
  // Still offline. A note made on this device is unknown to the service, so there is nothing to
  // ask for, and the check answers without reporting the missing connection.
  const result = await ann.run('noteCreate(label: "Mine", noteContent: "")');
  await expect(check(result)).resolves.toEqual({ didUpdate: false, isOffline: false });
  // A note missing on the device is an error, unlike one that is merely unsent.
  await expect(check('nowhere')).rejects.toThrow('Note not found in local DB');
});

test('a text comes with its own digest, also if it is newer than what was known of the note', async () => {
  const { library, device } = account('Ann');
  const { guid } = library.createNote({ title: 'Note', content: text('one') });
  const { read } = await device();
  // Changed after the device has opened, so the device may still hold the hash and size of the
  // shorter text. All three values must describe the text that is delivered; a digest taken from
  // the older data would not match it.
  library.updateNote({ guid, content: text('one', 'two') });
  expect(await read(`Note(id: "${guid}") { content { hash size content } }`)).toEqual({
    content: { hash: md5(text('one', 'two')), size: text('one', 'two').length, content: text('one', 'two') },
  });
});

test('a note that is deleted for good stays away, even if somebody still looks at it', async () => {
  const { library, device } = account('Ann');
  const { guid } = library.createNote({ seed: 'old', title: 'Old' });
  const ann = await device();
  // A failed read counts as null, so one helper serves both to wait for the note and to see that
  // it is gone.
  const read = () => ann.read(`Note(id: "${guid}") { label }`).catch(() => null);
  await until('the note is there', read);
  await ann.run(`notesExpunge(notes: ["${guid}"])`);
  // Gone at once on the device, whether or not the service has carried out the deletion yet.
  expect(await read()).toBeNull();
  await until('the service has deleted it', () => !library.table('note').has(guid!));
  // Asked again after the service has followed, since neither the earlier read nor the
  // synchronization may have brought the note back.
  expect(await read()).toBeNull();
});

test('a notebook is as new as its newest note outside the trash', async () => {
  const { library, id, device } = account('Ann');
  const { guid: notebookGuid } = library.createNotebook({ seed: 'b', name: 'Trips', stack: 'Away' });
  const { guid: empty } = library.createNotebook({ seed: 'c', name: 'Empty' });
  // Lies 1,000,000 milliseconds ahead, so the time of a note is later than that of the notebook,
  // which is created now.
  const later = Date.now() + 1_000_000;
  library.createNote({ seed: 'x', title: 'x', notebookGuid, created: 1, updated: later });
  library.createNote({ seed: 'y', title: 'y', notebookGuid, created: 1, updated: later - 5 });
  // The newest of the three, but in the trash. If it counted, the notebook would show later + 5
  // instead of later.
  const trashed = library.createNote({ seed: 'z', title: 'z', notebookGuid, created: 1, updated: later + 5 });
  library.updateNote({ guid: trashed.guid, title: 'z', active: false, deleted: 5, updated: later + 5 });
  const ann = await device();
  const notebook = (guid: string | null | undefined) =>
    ann.read(`Notebook(id: "${guid}") { updated lastUpdated lastEditor { id } }`);
  const lastEditor = { id: `Profile:USR:${id}` };
  await expect(notebook(notebookGuid)).resolves.toMatchObject({ lastUpdated: later, lastEditor });
  // Without notes the notebook falls back on its own time of change, so both fields are equal.
  // That time is not known beforehand and is taken from the answer.
  const own = (await notebook(empty)) as { updated: number };
  expect(own).toEqual({ updated: own.updated, lastUpdated: own.updated, lastEditor });
  const { list } = await ann.read<{ list: object[] }>('StackList { list { lastUpdated } }');
  // The stack holds only the notebook with notes and takes over its newest time; the empty
  // notebook has no stack.
  expect(list).toEqual([{ lastUpdated: later }]);
});

test('limits show as shares of what is allowed, and only new accounts count what they share', async () => {
  // Replaces the answer of the service with an allowance of 10 shares, and counts how often it is
  // asked.
  const asked = vi
    .spyOn(utilityStore, 'getUserRestrictions')
    .mockReturnValue({ noteAndNotebookSharesAllowance: 10 } as never);
  const { library, device } = account('Ann', { userNoteCountMax: 8, userTagCountMax: 0 });
  library.createNote({ seed: 'x', title: 'x' });
  const ann = await device();
  const limits = () =>
    ann.read(`AccountLimits(id: "${ACCOUNT_LIMITS_ID}") {
      userNoteRatio userTagRatio noteAndNotebookSharesAllowance userNoteAndNotebookSharesSentRatio }`);
  // One note of 8 is 0.125, shown rounded as 0.13. A limit of 0 tags gives null, as no share of
  // nothing can be computed.
  const expected = { userNoteRatio: 0.13, userTagRatio: null };
  await expect(limits()).resolves.toEqual({
    ...expected,
    noteAndNotebookSharesAllowance: 10,
    userNoteAndNotebookSharesSentRatio: 0,
  });
  // Remembered so that the questions asked up to here do not count against the second half.
  const calls = asked.mock.calls.length;
  const now = Date.now();
  // Seven days on, the account no longer counts as new. The allowance turns to -1 and its ratio to
  // null, while the ratios of notes and tags stay the same.
  vi.spyOn(Date, 'now').mockReturnValue(now + 7 * 86_400_000);
  await expect(limits()).resolves.toEqual({
    ...expected,
    noteAndNotebookSharesAllowance: -1,
    userNoteAndNotebookSharesSentRatio: null,
  });
  // The service was not asked again: for an older account the answer is settled without it.
  expect(asked).toHaveBeenCalledTimes(calls);
});

test('the spaces of a business are found by their kind', async () => {
  const { id, device } = account('Ann');
  joinBusiness(running.service.accounts, id, { id: 7, name: 'Harbour Works' });
  const ann = await device();
  // The first entry carries a further argument for the mutation. The label is the part before the
  // comma, so it becomes OPEN.
  for (const type of ['OPEN, defaultRole: EDIT', 'DISCOVERABLE', 'INVITE_ONLY'])
    await ann.run(`workspaceCreate(label: "${type.split(',')[0]}", type: ${type})`);
  // The spaces exist only on the device until the changes are sent. The list below depends on the
  // service knowing them.
  expect(await ann.assembled.accounts.current!.work.flush(5000)).toBe(false);
  const found = async (kinds: string) => {
    const { workspaces } = await ann.read<{ workspaces: { label: string }[] }>(
      `workspacePublicList${kinds} { workspaces { label } }`,
    );
    // Sorted because the order of this list is not what is being checked.
    return workspaces.map(({ label }) => label).sort();
  };
  // Each flag brings its own kind alone. The space that is by invitation appears under neither.
  await expect(found('(includeOpenWorkspaces: true)')).resolves.toEqual(['OPEN']);
  await expect(found('(includeDiscoverableWorkspaces: true)')).resolves.toEqual(['DISCOVERABLE']);
  // Descending by label puts OPEN before DISCOVERABLE. The space by invitation is left out here
  // too, although Ann has created it herself.
  await expect(
    ann.read(
      'WorkspaceDirectory(sort: { field: label, order: DESC }) { list { label accessStatus manager { label } } }',
    ),
  ).resolves.toEqual({
    list: [
      { label: 'OPEN', accessStatus: 'MEMBER', manager: { label: 'Ann' } },
      { label: 'DISCOVERABLE', accessStatus: 'MEMBER', manager: { label: 'Ann' } },
    ],
  });
});

test('a space shows its pins, with what is still there of them', async () => {
  const { id, device } = account('Ann');
  joinBusiness(running.service.accounts, id, { id: 7, name: 'Harbour Works' });
  const ann = await device();
  const space = await ann.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  const note = await ann.run(`noteCreate(label: "Tides", noteContent: "", container: "${space}")`);
  const notebook = await ann.run(`notebookCreate(label: "Boats", container: "${space}")`);
  const { store, work } = ann.assembled.accounts.current!;
  // Sends the three creations before the pins that refer to them.
  expect(await work.flush(5000)).toBe(false);
  const pins = () =>
    ann.read(`Workspace(id: "${space}") { pinnedContents { label entity { id ... on Note { inTrash } } } }`);
  // A space without pins gives an empty list and not null.
  await expect(pins()).resolves.toEqual({ pinnedContents: [] });
  await ann.run(
    `workspacePinnedContentsUpdate(workspace: "${space}", noteIDsToAdd: ["${note}"], nbIDsToAdd: ["${notebook}"])`,
  );
  await expect(pins()).resolves.toEqual({
    pinnedContents: [
      { label: 'Tides', entity: { id: note, inTrash: false } },
      { label: 'Boats', entity: { id: notebook } },
    ],
  });
  await ann.run(`noteDelete(note: "${note}")`);
  // A note in the trash keeps its pin and its place, but the pin has no entity. The notebook after
  // it is unaffected.
  await expect(pins()).resolves.toMatchObject({ pinnedContents: [{ entity: null }, { label: 'Boats' }] });
  await ann.run(`noteRestore(note: "${note}")`);
  // Restoring is enough to fill the pin again; nobody has to pin the note anew.
  await expect(pins()).resolves.toMatchObject({ pinnedContents: [{ entity: { id: note } }, {}] });
  // Settles the deletion and the restoring first, so that no change of Ann's is still on its way
  // when the note disappears below.
  expect(await work.flush(5000)).toBe(false);
  // Another user has deleted it for good.
  const trc = createTraceContext('test');
  const ref = { id: note, type: 'Note' };
  await store.transact(trc, 'sync', async (tx) => {
    // A node may be held in several sync contexts, and it is gone only when it has been removed
    // from each of them.
    for (const context of (await tx.getNode(trc, null, ref))!.syncContexts)
      await tx.deleteNode(trc, context, ref);
  });
  // The label survives although the note does not, so it must come from the pin and not from the
  // note.
  await expect(pins()).resolves.toMatchObject({
    pinnedContents: [{ label: 'Tides', entity: null }, { label: 'Boats' }],
  });
});

test('a space is laid out as its board says, and asks the service once for all of it', async () => {
  const { id, device } = account('Ann');
  joinBusiness(running.service.accounts, id, { id: 7, name: 'Harbour Works' });
  const ann = await device();
  const space = await ann.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  const notebook = await ann.run(`notebookCreate(label: "Boats", container: "${space}")`);
  // The board is asked for from the service, which has to know the space and the notebook first.
  expect(await ann.assembled.accounts.current!.work.flush(5000)).toBe(false);
  const board = () =>
    ann.read(
      `Workspace(id: "${space}") { layoutStyle notebookDisplayOrder noteDisplayOrder childNotebooks: children { ... on Notebook { displayColor } } }`,
    );
  // The spy only counts; the real method still answers.
  const asked = vi.spyOn(noteStore, 'getWorkspaceUserInterfaceProperties');
  await expect(board()).resolves.toMatchObject({ layoutStyle: 'LIST', notebookDisplayOrder: [] });
  // One query asks for a layout, two orders and the colours of the child notebooks. These belong
  // to different nodes, and all of them have to share a single call.
  expect(asked).toHaveBeenCalledOnce();
  // The library of a business has its ID with a minus sign, here -7 for business 7. The commit
  // changes the stored looks directly on the service, without any client taking part.
  running.service
    .library(-7)
    .commit(() =>
      running.service.journal.set('looks:-7', space, { layoutStyle: 1, notebookColor: { [notebook]: 5 } }),
    );
  await expect(board()).resolves.toMatchObject({ layoutStyle: 'LIST' });
});

test('apps keep texts with a note and its files', async () => {
  const { library, device } = account('Ann');
  const { guid: note } = library.createNote({ seed: 'n', title: 'n', content: '<qd-note></qd-note>' });
  const ann = await device();
  const read = (id: string) => ann.read(`noteGetApplicationDataEntry(id: "${id}", key: "app.ink") { value }`);
  await ann.run(`noteSetApplicationDataEntry(id: "${note}", key: "app.ink", value: "strokes")`);
  await expect(read(note)).resolves.toEqual({ value: 'strokes' });
  // An unknown ID is an error, so it can be told from a note that has no such entry.
  await expect(read('gone')).rejects.toThrow('Node not found');
});

test('a request for help goes out, without its log when that cannot be read', async () => {
  const ann = await account('Ann').device();
  // Written through the file host of the device, because the ticket names its log by a path there.
  await ann.host.files.write('cache/log.txt', new TextEncoder().encode('what happened'));
  const send = (subject: string, logUri: string) =>
    ann.run(
      `fileSupportTicket(subject: "${subject}", body: "Help", logUri: "${logUri}", tags: ["a"]) { success }`,
    );
  // The service carries out the request, but the answer is dropped on the way back, so the sender
  // cannot tell whether it worked.
  running.service.switches.next('fileSupportTicket', { drop: 'after' });
  // The first try fails for that reason and the same ticket is sent again. The service must
  // recognise it and keep one.
  await send('One', 'cache/log.txt').catch(() => send('One', 'cache/log.txt'));
  // This file does not exist. The request is still accepted, as a missing log must not keep
  // somebody from getting help.
  await send('Two', 'cache/gone.txt');
  // A subject of blanks counts as missing.
  await expect(send(' ', 'cache/log.txt')).rejects.toThrow('Missing argument');
  // The first answer got lost.
  const folder = join(running.dataDir, 'support');
  const tickets = readdirSync(folder).map((name) => JSON.parse(readFileSync(join(folder, name), 'utf8')));
  // The files come in the order of their names, hence the sorting. Comparing arrays also checks
  // their length, so a second ticket "One" would fail here.
  expect(tickets.sort((a, b) => (a.subject < b.subject ? -1 : 1))).toMatchObject([
    { subject: 'One', issueDescription: 'Help', tags: ['a'], logFile: { body: 'what happened' } },
    { subject: 'Two' },
  ]);
});

test('the token for the notifications is asked for once while it holds', async () => {
  const ann = await account('Ann').device();
  const asked = vi.spyOn(utilityStore, 'getKsvcThirdPartyAuthorizationTokenByType');
  const token = () => ann.read<{ token: string; expiresAt: number }>('KsvcAuthzToken { token expiresAt }');
  const { token: first, expiresAt } = await token();
  // The second request gets the same token, so it was kept.
  expect((await token()).token).toBe(first);
  // The clock stands exactly at the expiry, which already counts as expired. The third request
  // must therefore go to the service, making two calls in all.
  vi.spyOn(Date, 'now').mockReturnValue(expiresAt);
  await token();
  expect(asked).toHaveBeenCalledTimes(2);
});

// The rows come in pairs on both sides of a threshold. A device with the hash 00ff joins between 0
// and 1 per cent, one with 40ff between 24 and 25. Without a hash a device cannot be placed, so it
// stays with the old way until the share is 100.
test.each<[hash: string | null, percentage: number, siwg: string]>([
  ['00ff', 0, 'Legacy'],
  ['00ff', 1, 'ZIR'],
  ['40ff', 24, 'Legacy'],
  ['40ff', 25, 'ZIR'],
  [null, 99, 'Legacy'],
  [null, 100, 'ZIR'],
])('of the devices, %s signs in by the new platform at %s per cent: %s', (hash, percentage, siwg) => {
  // The percentage affects siwg alone; siwa follows its own switch and is the same in every row.
  const entry = { host_name: '', siwg_percentage: percentage, siwa_enabled: true };
  expect(determineSignInMethod(hash, entry)).toEqual({ siwg, siwa: 'ZIR' });
});
test('how people sign in is remembered while the service cannot say it', async () => {
  const ann = await account('Ann').device();
  const { localSettings } = ann.assembled.accounts;
  const ask = () =>
    ann.read(
      'SignInMethod(serviceHost: "https://www.quilldex.example", featureRolloutClientType: mobile) { siwg siwa }',
    );
  await expect(ask()).resolves.toEqual({ siwg: 'Legacy', siwa: 'ZIR' });
  // Overwrites the remembered value with one that the service did not give. When ZIR comes back
  // offline, it can only have been read from the settings, not from a default or from the earlier
  // answer.
  await localSettings.setSystemValue(createTraceContext('test'), 'siwgMethod', 'ZIR');
  ann.host.setOnline(false);
  await expect(ask()).resolves.toEqual({ siwg: 'ZIR', siwa: 'ZIR' });
});

test('work chat is on for who has chosen it, else for who uses it', async () => {
  const colleague = account('Ben');
  // Only Ben belongs to a business, and that alone turns the chat on for him while isChosen stays
  // false.
  joinBusiness(running.service.accounts, colleague.id, { id: 7, name: 'Harbour Works' });
  const [ann, ben] = [await account('Ann').device(), await colleague.device()];
  const isActive = (who: typeof ann) => who.read('preferenceGetWorkChatActive { isActive isChosen }');
  await expect(isActive(ann)).resolves.toEqual({ isActive: false, isChosen: false });
  await expect(isActive(ben)).resolves.toEqual({ isActive: true, isChosen: false });
  // His own choice outweighs the business, and isChosen now tells the two cases apart.
  await ben.run('preferencesSetWorkChatActive(isActive: false) { success }');
  await expect(isActive(ben)).resolves.toEqual({ isActive: false, isChosen: true });
  // The choice has to be known without the service as well.
  ben.host.setOnline(false);
  await expect(isActive(ben)).resolves.toEqual({ isActive: false, isChosen: true });
  ben.host.setOnline(true);
  // Ben can still write, although he has switched the chat off for himself.
  await ben.run('threadCreate(emails: ["Ann@example.com"], message: "Hello")');
  // Ann has neither a business nor a choice of her own. The message makes her somebody who uses
  // the chat, which turns it on once it has reached her device.
  await until('the message has arrived', async () =>
    ((await isActive(ann)) as { isActive: boolean }).isActive ? true : null,
  );
});

test('a page of the service opens signed in', async () => {
  const ann = await account('Ann').device();
  // The page and the source are fixed; each case adds the remaining arguments as text.
  const address = (more: string) =>
    ann.ask(
      `mutation { targetUrlCreate(url: "Devices.action", utm_source: "halcyon", ${more}) }`,
    ) as Promise<{
      targetUrlCreate: string;
    }>;
  const { targetUrlCreate } = await address('utm_medium: "devices", url_params: "a=b&c=d"');
  const { pathname, searchParams } = new URL(targetUrlCreate);
  expect(pathname).toBe('/setAuthToken');
  // The page becomes a path with a leading slash. Its parameters follow in a fixed order: the
  // source, the medium, then the pairs from url_params, which are split and not encoded as one
  // value.
  expect(searchParams.get('targetUrl')).toBe('/Devices.action?utm_source=halcyon&utm_medium=devices&a=b&c=d');
  // The token in the address has to be one that the service accepts as Ann's.
  expect(running.service.accounts.userOfAccountToken(searchParams.get('auth')!).name).toBe('Ann');
  // A part without an equals sign is refused and not passed on as an empty value.
  await expect(address('utm_medium: "devices", url_params: "a"')).rejects.toThrow('key=value');
  // An empty medium is treated like a missing one.
  await expect(address('utm_medium: ""')).rejects.toThrow('Missing url argument');
  // With a host and a token of its own, the address uses both: the token t takes the place of the
  // account's.
  const other = 'utm_medium: "login", host: "https://other.example", two_factor_token: "t"';
  await expect(address(other)).resolves.toEqual({
    targetUrlCreate: expect.stringMatching(/^https:\/\/other\.example\/setAuthToken\?auth=t&/),
  });
});
