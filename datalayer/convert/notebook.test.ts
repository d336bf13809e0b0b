/*
 * Tests what becomes of notebooks between devices, the service and a business, along with the
 * tags, searches, stacks and notes that follow the same rules. Most tests change something on a
 * device, push it to a test service and compare the service's library with the device's graph. A
 * second device of the same user, or a dropped answer, creates the conflicts. Changes reach the
 * service only with push and come back with pull, so the order of these calls is part of what is
 * tested. The business tests feed notebooks straight into the converter, and the last test
 * replaces the service by a stub.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { PermissionError } from '../../core/errors';
import type { TNotebook } from '../../protocol/service';
import { type TestDevice, type TestService, testDevice, testService, trc } from '../../test/device';
import { stubService } from '../../test/stubService';
import {
  ACCOUNT_LIMITS_REF,
  PERSONAL_USER_CONTEXT,
  PERSONAL_USER_REF,
  VAULT_USER_CONTEXT,
} from '../contracts/constants';
import type { AuthData } from '../service';
import { NotebookConverter, shareNotebookWithRecipients } from './notebook';
import type { ConverterParams } from './types';

let service: TestService;
let user: number;
let device: TestDevice;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());
// The service is shared by all tests, but each gets a new user and a new device, so names and
// counts from one test can't disturb the next.
beforeEach(async () => {
  user = service.newUser();
  device = await testDevice(service, user);
});
/**
 * Looks into the service's own library and not into the device's graph. It reads user at the time
 * of the call, so it follows the user of the running test.
 */
const onService = (id: string) => service.service.library(user).notebook(id);
const home = () => service.service.library(user).defaultNotebook.guid!;

test('stacks follow the notebooks that name them', async () => {
  const notebook = await device.run('notebookCreate', { label: 'Work' });
  const stack = await device.run('stackCreate', { name: 'Office', notebook });
  await device.push();
  expect(onService(notebook)).toMatchObject({ name: 'Work', stack: 'Office' });
  // Both changes wait on the device and go out in one push. The stack must survive them, though
  // neither mentions it.
  await device.run('notebookRename', { notebook, label: 'Job' });
  await device.run('notebookSetAsDefault', { notebook });
  await device.push();
  expect(onService(notebook)).toMatchObject({ name: 'Job', stack: 'Office', defaultNotebook: true });
  expect(await device.at('User', PERSONAL_USER_REF.id, 'defaultNotebook')).toEqual([notebook]);
  expect(await device.at('Stack', stack, 'notebooks')).toEqual([notebook]);

  await device.run('stackRename', { stack, name: 'Bureau' });
  await device.push();
  expect(onService(notebook).stack).toBe('Bureau');
  await device.run('stackRemoveNotebook', { notebook });
  await device.push();
  expect(onService(notebook).stack).toBeUndefined();
  expect(device.engine.refused).toEqual([]);
});

test('a name that is taken elsewhere gets a suffix, on creation and on renaming', async () => {
  const other = await testDevice(service, user);
  // The device never pulls this notebook, so it can't know that the name is taken until the
  // service tells it.
  await other.run('notebookCreate', { label: 'Work' });
  await other.push();
  const made = await device.run('notebookCreate', { label: 'Work' });
  const renamed = await device.run('notebookCreate', { label: 'Other' });
  // The lower case is deliberate: 'work' collides with 'Work' too, and the suffix is put after the
  // name as it was typed.
  await device.run('notebookRename', { notebook: renamed, label: 'work' });
  await device.push();
  expect(onService(made).name).toMatch(/^Work \(\d{6}\)$/);
  expect(onService(renamed).name).toMatch(/^work \(\d{6}\)$/);
  expect(await device.get('Notebook', renamed)).toMatchObject({ label: onService(renamed).name });
});

// Each row holds the service method whose answer gets lost, the mutation that creates, its field
// for the name, the mutation that renames, its field for the id, the type in the graph and further
// fields for creation. The id field also serves as the name of the service's table.
test.each([
  ['updateTag', 'tagCreate', 'name', 'tagSetName', 'tag', 'Tag', {}],
  ['renameNotebook', 'notebookCreate', 'label', 'notebookRename', 'notebook', 'Notebook', {}],
  [
    'updateSearch',
    'savedSearchCreate',
    'label',
    'savedSearchSetLabel',
    'search',
    'SavedSearch',
    { query: 'x' },
  ],
] as const)(
  'the device knows the suffix that a taken name got, though the answer to %s got lost',
  async (method, create, name, rename, id, type, more) => {
    await device.run(create, { [name]: 'Work', ...more });
    const thing = await device.run(create, { [name]: 'Other', ...more });
    await device.push();
    const { switches } = service.service;
    // Two calls are prepared. The first goes through as usual and meets the taken name; the answer
    // to the second is dropped after the service has done the work, so the suffix exists there
    // before the device hears of it.
    switches.next(method, {});
    switches.next(method, { drop: 'after' });
    await device.run(rename, { [id]: thing, [name]: 'Work' });
    await device.push();
    // The answer to the next try tells of a change that is known by then.
    await device.pull();
    await device.push();
    await device.pull();
    const { name: given } = service.service.library(user).table<{ name: string }>(id).get(thing)!;
    // The six digits aren't predictable, so the test takes the name from the service and expects
    // the device to show exactly that one.
    expect(given).toMatch(/^Work \(\d{6}\)$/);
    expect(await device.get(type, thing)).toMatchObject({ label: given });
  },
);

test.each([
  ['tag', 'tagCreate', 'name', 'tagSetName', 'tagDelete'],
  ['notebook', 'notebookCreate', 'label', 'notebookRename', 'notebookDelete'],
  ['search', 'savedSearchCreate', 'label', 'savedSearchSetLabel', 'savedSearchDelete'],
] as const)(
  'nobody is asked about the new name of a %s that was deleted elsewhere',
  async (id, create, name, rename, remove) => {
    const other = await testDevice(service, user);
    const thing = await device.run(create, { [name]: 'Old', ...(id === 'search' && { query: 'x' }) });
    await device.push();
    // The other device must know the thing before it can delete it.
    await other.pull();
    await other.run(remove, { [id]: thing });
    await other.push();
    // This device hasn't pulled since the deletion, so it still renames in good faith and learns
    // of the loss only from its push.
    await device.run(rename, { [id]: thing, [name]: 'New' });
    await device.push();
    // The change must neither wait for ever nor be kept for a decision by the user: it leaves the
    // queue and is listed as refused with isKept false.
    expect(device.engine.pending).toEqual([]);
    expect(device.engine.refused).toMatchObject([{ isKept: false }]);
  },
);

test('the notes of a deleted notebook lie in the trash at once, with their texts', async () => {
  const notebook = await device.run('notebookCreate', { label: 'Work' });
  const note = await device.run('noteCreate', {
    label: 'N',
    noteContent: '<qd-note>x</qd-note>',
    container: notebook,
  });
  // The shortcut points to the note and not to the notebook, yet it has to vanish when the note
  // goes to the trash.
  await device.run('shortcutCreate', { source: note, weight: '5' });
  await device.push();
  await device.run('notebookDelete', { notebook });
  await device.push();
  await device.pull();
  expect(await device.all('Shortcut')).toEqual([]);
  expect(await device.get('Notebook', notebook)).toBeNull();
  // The note has moved to the default notebook, as its own is gone, and appears there among the
  // deleted ones.
  expect(await device.at('Notebook', home(), 'childrenInTrash')).toEqual([note]);
  expect(service.service.library(user).note(note)).toMatchObject({
    notebookGuid: home(),
    content: '<qd-note>x</qd-note>',
  });
});

test('the trash is emptied right after a notebook was deleted, though the answer to that got lost', async () => {
  const container = await device.run('notebookCreate', { label: 'Work' });
  const note = await device.run('noteCreate', { label: 'N', noteContent: '<qd-note>x</qd-note>', container });
  await device.push();
  // The service does delete the notebook, but the device doesn't learn of it and has to try again.
  service.service.switches.next('expungeNotebook', { drop: 'after' });
  await device.run('notebookDelete', { notebook: container });
  await device.run('notesExpunge', { notes: [note] });
  await device.push();
  // The second push gives the device the chance to finish what the lost answer left open,
  // including the note's removal that was queued behind it.
  await device.push();
  expect(device.engine.pending).toEqual([]);
  expect([...service.service.library(user).table('note').keys()]).toEqual([]);
});

test('the account counts what it has', async () => {
  const counts = async () => (await device.get('AccountLimits', ACCOUNT_LIMITS_REF.id))!.NodeFields.Counts;
  // Later counts are compared with this state and not with fixed numbers, because a new account
  // already owns its default notebook.
  const before = await counts();
  const notebook = await device.run('notebookCreate', { label: 'Work' });
  await device.run('noteCreate', { label: 'N', noteContent: '<qd-note>x</qd-note>' });
  await device.push();
  await device.pull();
  expect(await counts()).toMatchObject({
    userNotebookCount: before.userNotebookCount! + 1,
    userNoteCount: before.userNoteCount! + 1,
  });
  await device.run('notebookDelete', { notebook });
  await device.push();
  await device.pull();
  expect((await counts()).userNotebookCount).toBe(before.userNotebookCount);
});

/**
 * Hands a notebook directly to the converter inside a business context of user 9, without the
 * service, and returns the stored record. Calling it again with the same guid converts the
 * notebook anew.
 */
const inBusiness = async (notebook: TNotebook) => {
  await device.convert(async (params, tx) => {
    await tx.createSyncContext(trc(), VAULT_USER_CONTEXT, { userID: 9, isVaultUser: true });
    await NotebookConverter.convertFromService(trc(), params, VAULT_USER_CONTEXT, notebook);
  });
  return (await device.get('Notebook', notebook.guid!))!;
};
test('in a business the own settings of a notebook say its stack and the default one', async () => {
  // The stack and the default flag on the notebook itself must have no effect in a business: the
  // default stays the home notebook until recipientSettings are given below.
  const given = { guid: 'b', name: 'B', stack: 'Theirs', defaultNotebook: true, updateSequenceNum: 4 };
  const plain = await inBusiness(given);
  expect(await device.at('User', PERSONAL_USER_REF.id, 'defaultNotebook')).toEqual([home()]);
  expect(plain.NodeFields).toMatchObject({ inWorkspace: false, isExternal: false });
  // The sequence number is still 4, so this also shows that new settings take effect without a
  // higher number.
  const own = await inBusiness({
    ...given,
    recipientSettings: { stack: 'Mine', recipientStatus: 3 },
    restrictions: { canMoveToContainerRestrictions: { canMoveToContainer: 3 } },
  });
  expect(own.NodeFields.inWorkspace).toBe(true);
  expect(await device.at('User', PERSONAL_USER_REF.id, 'defaultNotebook')).toEqual(['b']);
  expect(await device.at('Stack', 'Stack:Mine', 'notebooks')).toEqual(['b']);
  // The notebook came through the business context, but its stack belongs to the personal one.
  expect(await device.get('Stack', 'Stack:Mine')).toMatchObject({ syncContexts: [PERSONAL_USER_CONTEXT] });
});

test('also the notes of one’s only own notebook lie in the trash at once, when the default one is in a business', async () => {
  const [library, notebook] = [service.service.library(user), home()];
  const note = await device.run('noteCreate', { label: 'N', noteContent: '<qd-note>x</qd-note>' });
  await device.push();
  // From here on the device takes b for the default notebook, so the user's own notebook can be
  // deleted although it is the only one.
  await inBusiness({ guid: 'b', name: 'B', updateSequenceNum: 4, recipientSettings: { recipientStatus: 3 } });
  // The service must agree that the notebook is no longer the default one. The change is made
  // directly in its library, past the device.
  library.commit(() => library.putNotebook({ ...library.notebook(notebook), defaultNotebook: false }));
  await device.run('notebookDelete', { notebook });
  await device.push();
  // Checked before the pull: the device itself has to mark the note as deleted.
  expect((await device.get('Note', note))?.NodeFields.deleted).toBeGreaterThan(0);
  await device.pull();
  // The constant above keeps the id of the deleted notebook, whereas home() looks up which one is
  // the default now.
  expect(await device.at('Notebook', home(), 'childrenInTrash')).toEqual([note]);
});

test('an invitation that no message reached is taken back, and only that one', async () => {
  const share = (id: number, email: string, updated = 5) => ({
    recipientIdentityId: id,
    email,
    serviceCreated: 5,
    serviceUpdated: updated,
  });
  const shares = [share(1, 'a@x'), share(2, 'b@x'), share(3, 'c@x')];
  let sent = 0;
  const { thriftComm, calls, named } = stubService({
    createOrUpdateNotebookShares: { matchingShares: shares },
    createMessageThread() {
      // The counter rises with each message, so it is the second one, to b@x with identity 2, that
      // fails.
      if (++sent === 2) throw new PermissionError('refused');
      return {};
    },
    manageNotebookShares: {},
  });
  const personalAuth = { token: 't', urls: {}, shard: 's1' } as AuthData;
  const invite = { notebook: 'n', privilege: 'EDIT' as const };
  const contacts = shares.map(({ email }) => ({ type: 4, id: email }));
  const run = (params: ConverterParams) =>
    shareNotebookWithRecipients(
      trc(),
      params,
      PERSONAL_USER_CONTEXT,
      { userID: user, isVaultUser: false },
      invite,
      'N',
      contacts,
      true,
    );
  // The caller still gets the error of the failed message, even though the other two invitations
  // stand.
  await expect(device.convert(run, { thriftComm, personalAuth })).rejects.toThrow('refused');
  // The failure doesn't stop the third message, and the withdrawal comes once, after all of them
  // have been tried.
  expect(calls.map(([name]) => name)).toEqual([
    'createOrUpdateNotebookShares',
    'createMessageThread',
    'createMessageThread',
    'createMessageThread',
    'manageNotebookShares',
  ]);
  // Only identity 2 is taken back; 1 and 3 were reached and keep their shares.
  expect(named('manageNotebookShares')[0]![1]).toEqual({
    notebookGuid: 'n',
    unshares: [{ type: 3, longIdentifier: 2 }],
  });
});
