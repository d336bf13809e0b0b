import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type TestDevice, type TestService, testDevice, testService, trc } from '../../test/device';
import { stubService } from '../../test/stubService';
import {
  ACCOUNT_LIMITS_REF,
  PERSONAL_USER_REF,
  PERSONAL_USER_CONTEXT as personal,
} from '../contracts/constants';
import type { AuthData } from '../service';
import { initAccountLimitsNode, updateAccountLimitsNode, updateNodeTypeCount } from './limits';
import { getExpungedLinkedNotebooks, processLinkedNotebooksForPartialNotebooks } from './linked';
import {
  ATTACHMENT_IN_WORKCHAT_AVAILABILITY_DATE_TO as LAST,
  messageFromService,
  supportedForWorkChat,
  validateAndCreateMessageBody,
} from './message';
import { PromotionConverter } from './promotion';
import { convertUserFromService } from './user';

let service: TestService;
let user: number;
let device: TestDevice;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());
beforeEach(async () => {
  user = service.newUser();
  device = await testDevice(service, user);
});
const auth = { token: 't', urls: {}, shard: 's1' } as AuthData;

test('limits and counts outlive a refresh, and a failed question means unlimited shares', async () => {
  const limits = async () => (await device.get('AccountLimits', ACCOUNT_LIMITS_REF.id))!;
  const before = await limits();
  const refresh = (answers: Record<string, unknown>) =>
    device.convert((params) => initAccountLimitsNode(trc(), params, personal, auth), stubService(answers));
  const allowance = async () =>
    (await device.store.getNodeCachedField(trc(), null, ACCOUNT_LIMITS_REF, 'noteAndNotebookSharesAllowance'))
      ?.values.noteAndNotebookSharesAllowance;
  await device.convert((params) => updateAccountLimitsNode(trc(), params, personal, { userDeviceCount: 3 }));
  await refresh({ getUserRestrictions: { noteAndNotebookSharesAllowance: 4 } });
  expect(await allowance()).toBe(4);
  await refresh({});
  expect(await allowance()).toBe(-1);
  expect((await limits()).NodeFields).toEqual({
    Limits: before.NodeFields.Limits,
    Counts: { ...before.NodeFields.Counts, userDeviceCount: 3 },
  });
  await device.convert(async (_params, tx) => {
    await updateNodeTypeCount(trc(), tx, 'LinkedNotebook:x', 'Notebook', 1);
    await updateNodeTypeCount(trc(), tx, 'LinkedNotebook:x', 'Notebook', 1, 'userNotebookCount');
  });
  expect((await limits()).NodeFields.Counts).toMatchObject({ userLinkedNotebookCount: 1 });
});

test('a message may be 2048 long with its wrapper', () => {
  expect(validateAndCreateMessageBody('a'.repeat(2037))).toHaveLength(2048);
  expect(() => validateAndCreateMessageBody('a'.repeat(2038))).toThrow('Validation Failed: message too long');
});
test.each([
  [false, undefined, true],
  [true, LAST, true],
  [true, LAST + 1, false],
  [true, undefined, false],
])('with attachments %s, sent at %s: in work chat %s', (has, sentAt, isShown) => {
  expect(supportedForWorkChat(has, sentAt)).toBe(isShown);
});
test('the text of a message loses its marks', () => {
  const body = '<msg>a<b>bc</b> &amp; <!-- x > y /-->d</msg>';
  const attachments = [
    { type: 1, guid: 'n' },
    { type: 2, guid: 'b' },
  ];
  const node = messageFromService({ id: 5, body, attachments, messageThreadId: 2 });
  expect(node).toMatchObject({ id: 'Message:5', label: 'abc &amp; d' });
  expect([node.outputs.notes, node.outputs.notebooks]).toMatchObject([
    { 0: { dstID: 'n' } },
    { 0: { dstID: 'b' } },
  ]);
});

test('the reminder setting is read back from the service', async () => {
  await device.command('userSetReminderSetting', { setting: 'SEND_DAILY_EMAIL' });
  expect(await device.get('User', PERSONAL_USER_REF.id)).toMatchObject({
    NodeFields: { Attributes: { reminderEmail: 'SEND_DAILY_EMAIL' } },
  });
});
test('a user of an unknown level is refused', async () => {
  const convert = (more: object) =>
    device.convert((params) => convertUserFromService(trc(), params, personal, { id: user, ...more }, false));
  await expect(convert({ serviceLevel: 99 })).rejects.toThrow('Unknown service service level');
  expect((await convert({ serviceLevel: 3 })).NodeFields).toMatchObject({
    serviceLevel: 'PREMIUM',
    businessUserRole: 'NORMAL',
    Attributes: { reminderEmail: 'DO_NOT_SEND' },
  });
});
test('people have a profile before anybody shares with them', async () => {
  const me = { id: 4242, name: 'Ann', email: 'ann@example.com' };
  await device.convert((params) => convertUserFromService(trc(), params, personal, me, false));
  expect(await device.get('Profile', 'Profile:USR:4242')).toMatchObject({ label: 'Ann' });
});

test('a notebook that others share is listed until it is joined or the last link goes', async () => {
  const link = (guid: string, sharedNotebookGlobalId = 'G', more = {}) => ({
    guid,
    sharedNotebookGlobalId,
    shareName: 'Theirs',
    shardId: 's2',
    noteStoreUrl: 'u',
    ...more,
  });
  const process = (linked: ReturnType<typeof link>[] | null, gone: string[] | null) =>
    device.convert(async (_params, tx) => {
      const { partialNbsToAdd, partialNbsToRemove } = await processLinkedNotebooksForPartialNotebooks(
        trc(),
        tx,
        5,
        linked,
        gone,
      );
      return [partialNbsToAdd.map(({ guid }) => guid), partialNbsToRemove];
    });
  expect(await process([link('1'), link('2'), link('3', 'own', { businessId: 5 })], null)).toEqual([
    ['lnb:G'],
    [],
  ]);
  expect(await process(null, ['1'])).toEqual([[], []]);
  const left = [{ recipientSettings: { recipientStatus: 1 }, sharedNotebooks: [{ globalId: 'G' }] }];
  const expunged = await device.convert((_params, tx) => getExpungedLinkedNotebooks(trc(), tx, left));
  expect(expunged).toEqual(['2']);
  expect(await process(null, expunged)).toEqual([[], ['lnb:G']]);
  await device.convert((_params, tx) =>
    tx.replaceSyncState(trc(), ['sharing', 'sharedNotebooks', 'G'], { guid: 'G' }),
  );
  expect(await process([link('4')], null)).toEqual([[], []]);
});

test('saved searches and shortcuts reach the other device, and one that only other programs show stays', async () => {
  const other = await testDevice(service, user);
  const library = service.service.library(user);
  library.updatePreferences({ 'quilldex.shortcuts': ['["Trash"]'] });
  service.service.switches.next('createSearch', { drop: 'after' });
  const search = await device.run('savedSearchCreate', { label: 'Mine', query: 'a' });
  await device.run('savedSearchSetQuery', { search, query: 'b' });
  const notebook = (await device.all('Notebook'))[0]!.id;
  await device.run('shortcutCreate', { source: notebook, weight: '5' });
  await device.run('shortcutCreate', { source: search, weight: '4' });
  for (let i = 0; i < 3; i++) await device.push();
  expect(device.engine.refused).toEqual([]);
  await other.pull();
  expect(await other.all('SavedSearch')).toMatchObject([
    { id: search, label: 'Mine', NodeFields: { query: 'b' } },
  ]);
  const keys = (await other.all('Shortcut')).map(({ id, NodeFields }) => [NodeFields.sortOrder, id]).sort();
  expect(keys.map(([, id]) => id)).toEqual([`Shortcut:${search}`, `Shortcut:${notebook}`]);
  await device.run('savedSearchDelete', { search });
  await device.push();
  await other.pull();
  expect((await other.all('Shortcut')).map(({ id }) => id)).toEqual([`Shortcut:${notebook}`]);
  const left = ['["Trash"]', JSON.stringify(['Notebook', notebook])];
  expect(library.preferences()['quilldex.shortcuts']).toEqual(left);
});

test('a full list of shortcuts refuses one more at once, or when two devices have each added the last one', async () => {
  const key = 'quilldex.shortcuts';
  const library = service.service.library(user);
  const entries = Array.from({ length: 249 }, (_, i) => JSON.stringify(['Note', `${i}`]));
  library.updatePreferences({ [key]: entries });
  const other = await testDevice(service, user);
  for (const each of [device, other]) await each.pull();
  const search = (on: TestDevice, label: string) => on.run('savedSearchCreate', { label, query: 'a' });
  const [last, late] = [await search(device, 'Last'), await search(other, 'Late')];
  await device.run('shortcutCreate', { source: last, weight: 'z' });
  const more = device.run('shortcutCreate', { source: await search(device, 'More'), weight: 'z' });
  await expect(more).rejects.toMatchObject({ errorType: 'LIMIT_REACHED' });
  await other.run('shortcutCreate', { source: late, weight: 'z' });
  await device.push();
  await other.push();
  expect(other.engine.refused).toMatchObject([{ params: { source: late } }]);
  expect(library.preferences()[key]).toEqual([...entries, JSON.stringify(['SavedSearch', last])]);
});

test('a promotion tells the service what is new, once', async () => {
  const status = { promotionId: 'p', optedOut: false, shownCount: 1, timeLastShown: 50 };
  const stub = stubService({ promotionsShown: undefined, getPromotionStatus: [status] });
  const change = (NodeFields: object) =>
    device.convert(
      (params) =>
        PromotionConverter.updateToService(trc(), params, personal, 'Promotion:p', {
          NodeFields: { ...NodeFields },
        }),
      stub,
    );
  await change({ shownCount: 1, timeLastShown: 50 });
  await change({ shownCount: 2, timeLastShown: 50 });
  await change({ shownCount: 3 });
  expect(stub.calls).toEqual([
    ['promotionsShown', ['p']],
    ['getPromotionStatus', ['p']],
  ]);
  expect(await device.get('Promotion', 'Promotion:p')).toMatchObject({ NodeFields: { timeLastShown: 50 } });
});
