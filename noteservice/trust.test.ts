/** What strangers, guests, colleagues and former members may not do, and that no user can break things for others. */
import { existsSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { md5 } from '../core/md5';
import {
  NoteStore,
  QDRS_BUSINESS_NOTEBOOKS_MAX,
  QDRSErrorCode,
  TContactType,
  TUserIdentityType,
  UtilityStore,
} from '../protocol/service';
import { writeCall } from '../protocol/thrift/call';
import type { ServiceDef } from '../protocol/thrift/types';
import { ClientVantleTypes } from '../protocol/vantle';
import { joinBusiness, separate } from './accounts/business';
import { type TestService, testService } from './testClient';

/**
 * Taken from what `signIn` resolves to, so the helpers below follow the test client when it gains
 * or loses a member. A person carries an id, an address and a token, and calls the service under
 * that token.
 */
type Person = Awaited<ReturnType<TestService['signIn']>>;
/**
 * Starts a service of its own for the test that calls it. The ending is registered before the
 * first sign-in, so the service is stopped even if one of them fails. Ann and Ben begin as two
 * unrelated people: they become colleagues only when a test calls `join`, and a test calls that
 * before `atWork`.
 */
async function setUp(options?: Parameters<typeof testService>[0]) {
  const running = await testService(options);
  onTestFinished(() => running.end());
  const { accounts } = running.service;
  return {
    running,
    accounts,
    ann: await running.signIn(),
    ben: await running.signIn('ben@example.com'),
    // Gives back the memberships in the order of the people, so `const [, business] = join(ann,
    // ben)` picks Ben's. They all get the same business id, 7, which is what makes them
    // colleagues; a test further down opens the library of that business as -7.
    join: (...people: Person[]) =>
      people.map(({ id }) => joinBusiness(accounts, id, { id: 7, name: 'Harbour Works' })),
    // Trades the person's own token for one of the business and wraps it in a new client. The
    // person's first client stays usable next to it, so a test can act as the same human in both
    // roles.
    atWork: async (person: Person) =>
      running.withToken((await person.user('authenticateToBusiness')).authenticationToken!),
  };
}
type Setting = Awaited<ReturnType<typeof setUp>>;
/**
 * Turns a refusal into `true` and an answer into `false`. The reason of the refusal is lost, so a
 * misspelt call would count as refused, too. Several cases therefore make the same call once
 * before the decisive step and let it fail the test if it doesn't work there.
 */
const fails = (call: Promise<unknown>) =>
  call.then(
    () => false,
    () => true,
  );
/**
 * The part that sharing a notebook and sharing a note have in common. A test that wants another
 * privilege has to name it behind the spread, as in `{ ...editor(ben), privilege: 0 }`; in front
 * of it, the 5 would win.
 */
const editor = (person: Person) => ({
  recipientContacts: [{ type: TContactType.EMAIL, id: person.email }],
  privilege: 5,
});

// In each row, somebody gets a token, then the thing it rests on ends, and the row tells whether
// the token is refused from then on. The test at the bottom gives every row a fresh setting and
// accepts nothing but `true`.
test.each<[string, (setting: Setting) => Promise<boolean | string>]>([
  [
    'a business token after the sign-out',
    async ({ ann, join, atWork }) => {
      join(ann);
      // The token has to be made while the session still lives. What is tested is that one already
      // handed out ends together with the session it came from, not that a new one is denied.
      const token = await atWork(ann);
      await ann.user('revokeLongSession');
      return fails(token.note('getSyncState'));
    },
  ],
  [
    'the token of a page after the sign-out',
    async ({ ann, running }) => {
      const page = running.withToken(await ann.user('createSessionAuthenticationToken'));
      await ann.user('revokeLongSession');
      // A page answers with a status where the calls of the other rows reject, so `fails` would be
      // of no use here: the request itself succeeds and the refusal is the 403.
      return (await page.get('/Settings.action')).status === 403;
    },
  ],
  ...(['password', 'platform'] as const).map((way): [string, (setting: Setting) => Promise<boolean>] => [
    `the token of a share after the sign-out from a sign-in by ${way}`,
    async ({ ann, ben, running, accounts }) => {
      const { guid } = await ann.note('createNotebook', { notebook: { name: 'Trips' } });
      await ann.note('createOrUpdateNotebookShares', {
        shareTemplate: { notebookGuid: guid, ...editor(ben) },
      });
      // The two rows differ just in this: a sign-in by platform carries a grant with its token,
      // one by password carries nothing. Both have to take the tokens derived from them along when
      // they end.
      const granted = way === 'platform' ? { grant: 'g' } : {};
      // A second session for Ben, next to the one that `setUp` opened. The share is opened from
      // this one and this one is revoked, so his first session goes on and can't be the cause of
      // the refusal.
      const device = running.withToken(accounts.newToken(ben.id, 'phone', undefined, granted));
      const key = await device.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: guid! });
      const guest = running.withToken(key.authenticationToken!);
      // Shows that the guest's token works before the sign-out. If this call failed, the row would
      // fail, so the refusal at its end can be put down to the revoking in between.
      await guest.note('getNotebook', { guid: guid! });
      // Revokes the token of the device, not the one of the share. The latter is a different
      // string, so the service has to know which session it was derived from.
      await device.utility('revokeSession', { request: { authenticationToken: device.token } });
      return fails(guest.note('getNotebook', { guid: guid! }));
    },
  ]),
  [
    'a business token after leaving the business',
    async ({ ann, join, atWork, accounts }) => {
      const [business] = join(ann);
      const token = await atWork(ann);
      await token.user('listBusinessUsers');
      // The membership is handed over whole with one field changed, as leaving means that it is
      // marked and not that it is gone. The token was issued under the membership as it was
      // before.
      accounts.update(ann.id, { business: { ...business!, isDeactivated: true } });
      // Both services are asked, notes and users, since each could check the token in its own way.
      // The second is asked only if the first has refused, and one answer from either makes the
      // row fail.
      return (await fails(token.note('getSyncState'))) && fails(token.user('listBusinessUsers'));
    },
  ],
  [
    'the token of a colleague’s notebook after leaving the business',
    async ({ ann, ben, join, atWork, accounts, running }) => {
      const [, business] = join(ann, ben);
      const hers = await atWork(ann);
      const { guid } = await hers.note('createNotebook', { notebook: { name: 'Plans' } });
      await hers.note('createOrUpdateNotebookShares', {
        shareTemplate: { notebookGuid: guid, ...editor(ben) },
      });
      // A function, because it is needed twice: once to get a token while Ben belongs to the
      // business, and once after he has left. The last line wants both to be closed to him, the
      // token he still holds and the way to a new one.
      const authenticate = () => ben.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: guid! });
      const guest = running.withToken((await authenticate()).authenticationToken!);
      await guest.note('getNotebook', { guid: guid! });
      accounts.update(ben.id, { business: { ...business!, isDeactivated: true } });
      return (await fails(guest.note('getNotebook', { guid: guid! }))) && fails(authenticate());
    },
  ],
  [
    'an access token after the sign-out',
    async ({ ann, running }) => {
      const headers = { authorization: `Bearer ${await ann.user('getZIRAccessJWT')}` };
      const ask = async () => (await fetch(`${running.url}/oxauth/restv1/userinfo`, { headers })).status;
      // The same request with the same header has to work first; otherwise a token that is
      // malformed from the start would give the 401 below as well.
      expect(await ask()).toBe(200);
      await ann.user('revokeLongSession');
      return (await ask()) === 401;
    },
  ],
])('%s opens nothing', async (_, isRefused) => expect(await isRefused(await setUp())).toBe(true));

test('the second factor is asked for after another provider’s sign-in, too', async () => {
  const { running, ann, accounts } = await setUp();
  const credential = { serviceProvider: 0, tokenPayload: running.service.identityToken('GOOGLE', ann.email) };
  // The link to the other provider is made before the second factor is set, while Ann's plain
  // session is enough for it. Afterwards the stranger shows the same credential without any
  // session.
  await ann.utility('associateOpenIDWithUser', { credential });
  accounts.update(ann.id, { secondFactor: { phone: '+49123', code: '123456' } });
  const stranger = running.withToken('');
  const parameters = { openIdCredential: credential, consumerKey: 'k', deviceIdentifier: 'd' };
  // There are two ways in with a credential of another provider, the call made for it and the
  // general sign-in that takes it as one of its parameters. Both have to stop at the second
  // factor.
  expect([
    await stranger.user('authenticateOpenID', { credential, deviceIdentifier: 'd' }),
    await stranger.user('authenticateLongSessionV2', { parameters }),
  ]).toMatchObject([{ secondFactorRequired: true }, { secondFactorRequired: true }]);
});

test('both accounts ask for the second factor after an old one was separated', async () => {
  const { running, ann, accounts, join } = await setUp();
  join(ann);
  accounts.update(ann.id, { secondFactor: { phone: '+49123', code: '123456' } });
  const user = accounts.byID(ann.id)!;
  // Splits the one account in two and tells under which address each is found from then on. The
  // user is read again after the update above, so what is split already has the second factor, and
  // both halves have to inherit it.
  const { personalEmail, businessEmail } = separate(running.service, user, 'ann@home.example');
  const parameters = { password: 'secret1', consumerKey: 'k', deviceIdentifier: 'd' };
  for (const usernameOrEmail of [personalEmail, businessEmail])
    expect(
      await running
        .withToken('')
        .user('authenticateLongSessionV2', { parameters: { ...parameters, usernameOrEmail } }),
    ).toMatchObject({ secondFactorRequired: true });
});

test('a business that is full of notebooks still lets new people in, and their notebooks leave room for others', async () => {
  const { running, ann, ben, join, atWork } = await setUp();
  join(ann, ben);
  const hers = await atWork(ann);
  // Opened directly, so that the business can be filled without a request for each notebook. The
  // library of a business goes by the negative of its id, here -7 for the business 7.
  const library = running.service.library(-7);
  // Shaped as the callback of `Array.from`, which passes an element and an index; the call by hand
  // below therefore needs a dummy in first place.
  const create = (_: unknown, i: number) => library.createNotebook({ name: `n${i}` });
  const most = QDRS_BUSINESS_NOTEBOOKS_MAX;
  expect((await hers.user('getUser')).accountLimits).toMatchObject({ userNotebookCountMax: most });
  const made = Array.from({ length: most }, create);
  expect(() => create(0, most)).toThrow();
  // Ben's and Ann's own notebooks are made although the shared count has reached its maximum.
  // These two calls would reject if a personal notebook needed one of the places.
  await (await atWork(ben)).note('getUserNotebook');
  await hers.note('getUserNotebook');
  // Frees exactly one place, so "Rota" fits and "Offers" is one too many. If the two personal
  // notebooks were counted, the business would still stand at the maximum plus one after this
  // line, and "Rota" would already be refused.
  library.expungeNotebook(made[0]!.guid!);
  await hers.note('createNotebook', { notebook: { name: 'Rota' } });
  await expect(hers.note('createNotebook', { notebook: { name: 'Offers' } })).rejects.toMatchObject({
    errorCode: QDRSErrorCode.LIMIT_REACHED,
  });
});

test('who has separated an old account still manages what they did at work', async () => {
  const { running, ann, accounts, join, atWork } = await setUp();
  join(ann);
  const hers = await atWork(ann);
  const { workspace } = await hers.note('createWorkspace', { workspace: { name: 'Quay' } });
  const own = await hers.note('getUserNotebook');
  const { guid } = await hers.note('createNotebook', { notebook: { name: 'Rota' } });
  const note = await hers.note('createNote', { note: { title: 'May', notebookGuid: guid } });
  // Only the path is kept. At the end it is put behind the address on which this test's service
  // listens, and is fetched without a token, as a visitor with the link would do.
  const address = new URL(await hers.note('publishNoteLink', { guid: note.guid! })).pathname;
  const { businessEmail } = separate(running.service, accounts.byID(ann.id)!, 'ann@home.example');
  // A new sign-in under the address of the business half. The work above was done by the account
  // before it was split, so the two changes that follow succeed only if its rights have moved
  // along.
  const later = await atWork(await running.signIn(businessEmail));
  await later.note('updateWorkspace', { workspace: { guid: workspace!.guid, name: 'Pier' } });
  await later.note('renameNotebook', { guid: guid!, name: 'Shifts' });
  // The same guid means that the old personal notebook was found again. A service that lost track
  // of its owner would create a second one here and still answer without an error.
  expect((await later.note('getUserNotebook')).guid).toBe(own.guid);
  expect((await fetch(running.url + address)).status).toBe(200);
});

// Each row pokes at Ann by her number or user name and returns what the asker gets to see. The
// test turns that into JSON and looks for her address anywhere in it, so a row should return the
// richest answer it can get.
test.each<[string, (setting: Setting) => Promise<unknown>]>([
  [
    'shares a note with a number',
    async ({ ann, ben }) => {
      const { guid } = await ben.note('createNote', { note: { title: 'Bait' } });
      const recipientContacts = [{ type: TContactType.QUILLDEX, id: String(ann.id) }];
      return ben.note('createOrUpdateSharedNotes', {
        request: { noteGuid: guid, recipientContacts, privilege: 0 },
      });
    },
  ],
  [
    'writes to a number',
    async ({ ann, ben }) => {
      const participants = [{ type: TContactType.QUILLDEX, id: String(ann.id) }];
      await ben.message('createMessageThread', { spec: { participants, message: { body: 'Hi' } } });
      // The threads are what is examined, not the answer to the creation: the list is where a
      // participant given as a number could come back with an address filled in.
      return ben.message('getThreads');
    },
  ],
  [
    'blocks a number',
    async ({ ann, ben }) => {
      // Whether the block is accepted doesn't matter here, so a refusal is swallowed. The question
      // is what the next sync tells Ben about the person behind the number.
      await ben.message('updateBlockStatus', { userId: ann.id, blockStatus: true }).catch(() => {});
      return ben.message('getMessageSyncChunk', { filter: { afterEventId: 0 } });
    },
  ],
  [
    'types the user name of somebody whom an organisation signs in',
    async ({ ann, accounts, running }) => {
      accounts.update(ann.id, { isSSO: true });
      const parameters = { usernameOrEmail: 'ann', password: 'x', consumerKey: 'k', deviceIdentifier: 'd' };
      // The error is caught here and copied into a plain object, because its fields are what could
      // give the address away. Left to the test below, the rejection would become `null` and
      // nothing would be looked at.
      return running
        .withToken('')
        .user('authenticateLongSessionV2', { parameters })
        .catch((error: object) => ({ ...error }));
    },
  ],
  [
    'types a user name',
    async ({ running }) => {
      const request = { usernameOrEmail: 'ann' };
      const { signedUsernameOrEmail } = await running.withToken('').user('getLoginInfo', { request });
      // The signed value consists of parts joined by dots, and the second holds the text in
      // base64url. An address in there would escape a search of the raw string, so it is decoded
      // first.
      return Buffer.from(signedUsernameOrEmail!.split('.')[1]!, 'base64url').toString();
    },
  ],
])('who %s doesn’t learn whose it is', async (_, ask) => {
  const setting = await setUp();
  // A row that is refused counts as having told nothing: `null` becomes the text "null", which
  // contains no address.
  const answer = await ask(setting).catch(() => null);
  expect(JSON.stringify(answer)).not.toContain(setting.ann.email);
});

// Ben reaches the notebook and the note through his place in the workspace. A share in his own
// name would stay with him after he has left it, so he may neither create one nor raise one that
// he has.
test('who manages something through a space gives themselves no right that would outlast it', async () => {
  const { ann, ben, join, atWork } = await setUp();
  join(ann, ben);
  const [annAtWork, benAtWork] = [await atWork(ann), await atWork(ben)];
  const { workspace } = await annAtWork.note('createWorkspace', { workspace: { name: 'Quay' } });
  const workspaceGuid = workspace!.guid!;
  const invitationsToCreate = [{ common: { recipientId: ben.id }, privilege: 3 }];
  await annAtWork.note('manageWorkspaceSharing', { request: { workspaceGuid, invitationsToCreate } });
  const { guid: notebookGuid } = await annAtWork.note('createNotebook', {
    notebook: { name: 'Boats', workspaceGuid },
  });
  const { guid: noteGuid } = await annAtWork.note('createNote', { note: { title: 'Oars', notebookGuid } });
  const refused = { errorCode: 3 };
  await expect(
    benAtWork.note('createOrUpdateNotebookShares', { shareTemplate: { notebookGuid, ...editor(ben) } }),
  ).rejects.toMatchObject(refused);
  // Ben is refused this request and Ann then sends the very same one with success, which shows
  // that the refusal is about who asks. Her call also gives Ben the direct share that the last
  // step has him try to raise from 0 to 2.
  const request = { noteGuid, ...editor(ben), privilege: 0 };
  await expect(benAtWork.note('createOrUpdateSharedNotes', { request })).rejects.toMatchObject(refused);
  await annAtWork.note('createOrUpdateSharedNotes', { request });
  const membershipsToUpdate = [{ recipientUserId: ben.id, privilege: 2 }];
  await expect(
    benAtWork.note('manageNoteShares', { parameters: { noteGuid, membershipsToUpdate } }),
  ).rejects.toMatchObject(refused);
});

test('a guest neither sees nor changes how the owner arranges notebooks', async () => {
  const { ann, ben, running } = await setUp();
  const { guid } = await ann.note('createNotebook', { notebook: { name: 'Trips', stack: 'Secret' } });
  await ann.note('createOrUpdateNotebookShares', { shareTemplate: { notebookGuid: guid, ...editor(ben) } });
  const key = await ben.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: guid! });
  const guest = running.withToken(key.authenticationToken!);
  // Without a name, so it changes nothing but the arrangement, which belongs to the person and not
  // to the notebook. The call is accepted, yet the guest gets back no stack, neither the owner's
  // "Secret" nor the "Mine" just sent.
  const notebook = { guid, stack: 'Mine', defaultNotebook: true };
  const seen = await guest.note('updateNotebookWithResultSpec', { notebook });
  expect([seen.name, seen.stack]).toEqual(['Trips', undefined]);
  // The same request with a name touches the notebook itself and is refused as a whole. The
  // owner's view is read after both attempts, so it would show a trace of either.
  const renamed = { ...notebook, name: 'Journeys' };
  await expect(guest.note('updateNotebookWithResultSpec', { notebook: renamed })).rejects.toThrow('Notebook');
  expect(await ann.note('getNotebook', { guid: guid! })).toMatchObject({
    name: 'Trips',
    stack: 'Secret',
    defaultNotebook: false,
  });
});

test.each(['READ', 'EDIT'])(
  'what was taken out of a note is only for those who may change it: %s',
  async (right) => {
    const { ann, ben, running } = await setUp();
    const library = running.service.library(ann.id);
    const { guid } = library.createNote({ title: 'Offer', content: 'For you' });
    const data = new TextEncoder().encode('what we would really pay');
    running.service.files.write(data);
    // The content of the note doesn't mention the file, though the file is attached to it: this is
    // the state after somebody has deleted it from the text. Only a person who may edit could
    // bring it back, so only they are told of it.
    const file = library.addResource({ noteGuid: guid, data, mime: 'text/plain', attributes: {} });
    const request = { noteGuid: guid, ...editor(ben), privilege: right === 'READ' ? 0 : 1 };
    await ann.note('createOrUpdateSharedNotes', { request });
    const { authenticationToken } = await ben.note('authenticateToNote', { guid });
    const { resources } = await running.withToken(authenticationToken!).note('getNote', { guid });
    // The second way to the file is its own address, asked with Ben's ordinary token. With READ he
    // finds no file in the note and gets a 404; with EDIT he finds one and gets a 200.
    const { status } = await ben.get(`/shard/s1/res/${file.guid}`);
    expect([resources?.length ?? 0, status]).toEqual(right === 'READ' ? [0, 404] : [1, 200]);
  },
);

test('colleagues have joined what is shared with them, and all others once they accept', async () => {
  const { ann, ben, join, atWork } = await setUp();
  join(ann, ben);
  const hers = await atWork(ann);
  const { guid: notebookGuid } = await hers.note('createNotebook', { notebook: { name: 'Rota' } });
  const { guid: noteGuid } = await hers.note('createNote', { note: { title: 'May' } });
  // Ben is a colleague, the other address belongs to nobody who has signed in here. Both kinds of
  // sharing answer in this order, which is why `[true, false]` can be compared directly for each
  // list.
  const recipientContacts = [ben.email, 'jo@school.example'].map((id) => ({ type: TContactType.EMAIL, id }));
  const shareTemplate = { notebookGuid, recipientContacts, privilege: 0 };
  const { matchingShares } = await hers.note('createOrUpdateNotebookShares', { shareTemplate });
  const request = { noteGuid, recipientContacts, privilege: 0 };
  const shares = await hers.note('createOrUpdateSharedNotes', { request });
  for (const list of [matchingShares!, shares])
    expect(list.map(({ serviceAssigned }) => Boolean(serviceAssigned))).toEqual([true, false]);
});

test('colleagues of the same name each have a notebook of their own', async () => {
  const { ann, ben, accounts, join, atWork } = await setUp();
  // The names are made equal before the two join, so the notebooks named after them are bound to
  // clash.
  for (const { id } of [ann, ben]) accounts.update(id, { name: 'Ann' });
  join(ann, ben);
  // The two requests run side by side, so it isn't settled who gets the plain name and who the
  // "(2)". Sorting the names makes the comparison independent of that.
  const notebooks = [ann, ben].map(async (person) => (await atWork(person)).note('getUserNotebook'));
  expect((await Promise.all(notebooks)).map(({ name }) => name).sort()).toEqual([
    'Ann’s notebook',
    'Ann’s notebook (2)',
  ]);
});

test('the name of a notebook is taken only for those who see it', async () => {
  const { ann, ben, join, atWork } = await setUp();
  join(ann, ben);
  const [hers, his] = [await atWork(ann), await atWork(ben)];
  const create = (person: typeof his, name: string) => person.note('createNotebook', { notebook: { name } });
  const taken = { parameter: 'Notebook.name' };
  // Hers is private, so Ben can use the same name without learning that it exists. His own second
  // one is refused even in lower case, so capitals make no difference.
  const { guid: notebookGuid } = await create(hers, 'Salaries');
  await create(his, 'Salaries');
  await expect(create(his, 'salaries')).rejects.toMatchObject(taken);
  const { guid } = await create(hers, 'Offers');
  await his.note('renameNotebook', { guid: (await create(his, 'Rota')).guid!, name: 'Offers' });
  // From here on Ben sees her notebook, and a name that she gives it counts for him as well:
  // "Wages" is refused to him although he has no notebook of his own called that.
  await hers.note('createOrUpdateNotebookShares', { shareTemplate: { notebookGuid, ...editor(ben) } });
  await hers.note('renameNotebook', { guid: notebookGuid!, name: 'Wages' });
  await expect(create(his, 'Wages')).rejects.toMatchObject(taken);
  // Ben renamed one of his to "Offers" while hers already had that name. Hers has to keep it,
  // without a number added or any other change.
  expect((await hers.note('getNotebook', { guid: guid! })).name).toBe('Offers');
});

test('colleagues see the tags of notes that they can read, and delete only their own', async () => {
  const { ann, ben, join, atWork } = await setUp();
  join(ann, ben);
  const [hers, his] = [await atWork(ann), await atWork(ben)];
  const filter = { includeTags: true, includeNotes: true };
  // Syncs from the very beginning, so the answer holds whatever the person can see now. An answer
  // without tags has no list at all, hence `undefined` and not an empty array for "none".
  const tagsFor = async (person: typeof his) =>
    (await person.note('getFilteredSyncChunk', { afterUSN: 0, maxEntries: 99, filter })).tags
      ?.map(({ name }) => name)
      .sort();
  const tag = await hers.note('createTag', { tag: { name: 'salaries', isForNote: true } });
  // The note only gets it in a moment.
  expect(await tagsFor(his)).toBeUndefined();
  const { guid } = await hers.note('createNote', { note: { title: 'Staff', tagGuids: [tag.guid!] } });
  expect([await tagsFor(hers), await tagsFor(his)]).toEqual([['salaries'], undefined]);
  // Ben can't read a note with this tag, so deleting it fails with the tag itself named as the
  // problem. The next line makes sure that the note has kept it.
  await expect(his.note('expungeTag', { guid: tag.guid! })).rejects.toMatchObject({ parameter: 'Tag' });
  expect((await hers.note('getNote', { guid: guid! })).tagGuids).toEqual([tag.guid]);
  await hers.note('expungeTag', { guid: tag.guid! });
  expect(await tagsFor(hers)).toBeUndefined();

  // One that is made for no note is for all.
  const places = { name: 'places', isForNote: false };
  const { guid: parentGuid } = await hers.note('createTag', { tag: places });
  // The child is made for a note and the parent isn't. As soon as Ben can read a note with
  // "harbour", his list has both names, so the tree has no child without its parent.
  const harbour = await hers.note('createTag', { tag: { name: 'harbour', parentGuid, isForNote: true } });
  const { guid: notebookGuid } = await hers.note('createNotebook', { notebook: { name: 'Team' } });
  const tagged = { title: 'Plan', notebookGuid, tagGuids: [harbour.guid!] };
  const plan = await hers.note('createNote', { note: tagged });
  await hers.note('createOrUpdateNotebookShares', { shareTemplate: { notebookGuid, ...editor(ben) } });
  expect(await tagsFor(his)).toEqual(['harbour', 'places']);
  // Who has got it can still put it back when only a private note has it.
  await hers.note('createNote', { note: { title: 'Diary', tagGuids: tagged.tagGuids } });
  await hers.note('updateNote', { note: { guid: plan.guid, title: 'Plan', tagGuids: [] } });
  await his.note('updateNote', { note: { guid: plan.guid, ...tagged } });
  expect((await hers.note('getNote', { guid: plan.guid! })).tagGuids).toEqual(tagged.tagGuids);
  // Who only knows it from earlier can't give it a name, nor see the one that it has got since.
  await hers.note('updateNote', { note: { guid: plan.guid, tagGuids: [] } });
  const renamed = { guid: harbour.guid, name: 'closing the harbour' };
  await expect(his.note('updateTag', { tag: renamed })).rejects.toMatchObject({ parameter: 'Tag' });
  // Tells what Ben's device would be asked to drop because of one change. His count is read before
  // the change and the sync starts there, so earlier losses don't show up. The result is a pair:
  // notes first, then tags, with `undefined` where nothing was lost.
  const lostBy = async (change: () => Promise<unknown>) => {
    const { updateCount } = await his.note('getSyncState');
    await change();
    const question = { afterUSN: updateCount!, maxEntries: 99, filter: { ...filter, includeExpunged: true } };
    const { expungedNotes, expungedTags } = await his.note('getFilteredSyncChunk', question);
    return [expungedNotes, expungedTags];
  };
  // At this moment just Ann's private diary has the tag. Ben's device may still hold it under the
  // old name, so the renaming reaches him as a removal, and the new name isn't sent to him.
  expect(await lostBy(() => hers.note('updateTag', { tag: renamed }))).toEqual([undefined, [harbour.guid]]);
  // Whoever loses the note loses its tag with it, also if other programs have sent the tag with each change.
  for (const title of ['Plan', 'Plan B'])
    await hers.note('updateNote', { note: { guid: plan.guid, ...tagged, title } });
  expect(await tagsFor(his)).toEqual(['closing the harbour', 'places']);
  const unshares = [{ type: TUserIdentityType.QUILLDEX_USERID, longIdentifier: ben.id }];
  const end = () => hers.note('manageNotebookShares', { parameters: { notebookGuid, unshares } });
  // Ending the share takes the note and its tag from Ben in one sync. "places" isn't in the pair,
  // since it was made for no note and stays visible to him.
  expect(await lostBy(end)).toEqual([[plan.guid], tagged.tagGuids]);
});

test('colleagues can call private tags alike, and nobody has two of one name', async () => {
  const { ann, ben, join, atWork } = await setUp();
  join(ann, ben);
  const [hers, his] = [await atWork(ann), await atWork(ben)];
  const make = (person: typeof his, name: string) =>
    person.note('createTag', { tag: { name, isForNote: true } });
  const taken = { parameter: 'Tag.name' };
  const [first, second] = [await make(hers, 'salaries'), await make(his, 'salaries')];
  for (const person of [hers, his]) await expect(make(person, 'Salaries')).rejects.toMatchObject(taken);
  // A tag doesn't stand in its own way when just its capitals change, and Ben's "salaries" doesn't
  // either, as Ann can't see it.
  await hers.note('updateTag', { tag: { guid: first.guid, name: 'SALARIES' } });
  // Removing Ben's tag must not free the name for Ann: hers is now "SALARIES", and that still
  // blocks "salaries".
  await his.note('expungeTag', { guid: second.guid! });
  await expect(make(hers, 'salaries')).rejects.toMatchObject(taken);
});

test('a guest puts back the tag that they have taken off, and no other', async () => {
  const { running, ann, ben } = await setUp();
  const { guid: notebookGuid } = await ann.note('createNotebook', { notebook: { name: 'Trips' } });
  const [harbour, salaries] = [
    await ann.note('createTag', { tag: { name: 'harbour' } }),
    await ann.note('createTag', { tag: { name: 'salaries' } }),
  ];
  const tagged = { title: 'Ferry', notebookGuid, tagGuids: [harbour.guid!] };
  const { guid } = await ann.note('createNote', { note: tagged });
  await ann.note('createOrUpdateNotebookShares', { shareTemplate: { notebookGuid, ...editor(ben) } });
  const key = await ben.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: notebookGuid! });
  const guest = running.withToken(key.authenticationToken!);
  // The list replaces the tags of the note, so an empty one takes them all off. The guest takes
  // "harbour" off and may put it back, but "salaries", which was never on this note, is refused,
  // and the refusal leaves the tags as they were.
  const change = (tagGuids: string[]) => guest.note('updateNote', { note: { guid, tagGuids } });
  await change([]);
  await change(tagged.tagGuids);
  await expect(change([salaries.guid!])).rejects.toThrow('Tag.guid');
  expect((await ann.note('getNote', { guid: guid! })).tagGuids).toEqual(tagged.tagGuids);
});

test.each(['loses it', 'is deleted for good'])(
  'the tag of a note stays with those who could read it when the note %s',
  async (end) => {
    const { running, ann, ben, join, atWork } = await setUp();
    const cem = await running.signIn('cem@example.com');
    join(ann, ben, cem);
    // Three views of one business: Ann owns the note, Ben gets it shared with him, and Cem is a
    // colleague who has never been able to read it. He is there to show that the tag doesn't
    // simply go to everybody.
    const [hers, his, theirs] = [await atWork(ann), await atWork(ben), await atWork(cem)];
    const tag = await hers.note('createTag', { tag: { name: 'layoffs', isForNote: true } });
    const { guid } = await hers.note('createNote', { note: { title: 'Staff', tagGuids: [tag.guid!] } });
    await hers.note('createOrUpdateSharedNotes', {
      request: { noteGuid: guid, ...editor(ben), privilege: 1 },
    });
    // Read after the sharing and before the end of the note. The question below starts at this
    // count, so the tag appears in an answer only if the ending itself has caused it to be sent
    // again.
    const { updateCount } = await hers.note('getSyncState');
    if (end === 'loses it') await hers.note('updateNote', { note: { guid, tagGuids: [] } });
    else {
      // The note goes to the trash first and is expunged from there, the two steps a user takes to
      // delete something for good.
      await hers.note('updateNote', { note: { guid, active: false } });
      await hers.note('expungeNotes', { guids: [guid!] });
    }
    // A device that hasn't seen the note gets it, too.
    const question = { afterUSN: updateCount!, maxEntries: 99, filter: { includeTags: true } };
    const tagsFor = async (person: typeof his) =>
      (await person.note('getFilteredSyncChunk', question)).tags?.map(({ name }) => name);
    expect(await Promise.all([hers, his, theirs].map(tagsFor))).toEqual([
      ['layoffs'],
      ['layoffs'],
      undefined,
    ]);
  },
);

test('whom somebody has blocked can’t share anything with them, and nobody writes in another’s name', async () => {
  const { ann, ben } = await setUp();
  const spec = { participants: editor(ann).recipientContacts, message: { body: 'Hi' } };
  await ben.message('createMessageThread', { spec });
  await ann.message('updateBlockStatus', { userId: ben.id, blockStatus: true });
  const { guid, attributes } = await ben.note('createNote', {
    note: { title: 'I quit', attributes: { creatorId: ann.id, lastEditorId: ann.id } },
  });
  // Compared with `toEqual`, so the whole object counts: the claim about the creator is replaced
  // by Ben's id, and the one about the last editor is gone instead of being corrected.
  expect(attributes).toEqual({ creatorId: ben.id });
  const request = { noteGuid: guid, ...editor(ann), privilege: 0 };
  await expect(ben.note('createOrUpdateSharedNotes', { request })).rejects.toMatchObject({
    parameter: 'Contact.id',
  });
  const { guid: notebookGuid } = await ben.note('createNotebook', { notebook: { name: 'Offers' } });
  const invitationsToCreateOrUpdate = [
    { recipientUserIdentity: { type: TUserIdentityType.EMAIL, stringIdentifier: ann.email }, privilege: 0 },
  ];
  const parameters = { notebookGuid, invitationsToCreateOrUpdate };
  // This call doesn't reject when an invitation fails but lists it among its errors. One
  // invitation was sent, so one error means that nothing was shared.
  expect((await ben.note('manageNotebookShares', { parameters })).errors).toHaveLength(1);
});

test('colleagues and guests get the tasks of a business’s note, and who has left it gets no more of them', async () => {
  const { ann, ben, join, atWork, accounts, running } = await setUp();
  const [, business] = join(ann, ben);
  // Cora never joins the business, so she is the guest of this test. She has to open the note once
  // with `authenticateToNote` before its tasks reach her; Ben, as a colleague, needs no such step.
  const cora = await running.signIn('cora@example.com');
  const hers = await atWork(ann);
  const { guid } = await hers.note('createNote', { note: { title: 'Staff' } });
  for (const person of [ben, cora])
    await hers.note('createOrUpdateSharedNotes', {
      request: { noteGuid: guid, ...editor(person), privilege: 0 },
    });
  await cora.note('authenticateToNote', { guid: guid! });
  const { entities } = running.service;
  const task = { ref: { id: 'T', type: ClientVantleTypes.EntityType.TASK }, label: 'Hire' };
  entities.put(task, { note: guid! });
  // Everything that would be synced to the person from the start, as one text to search. Called
  // without an argument it looks through Ben's eyes.
  const seen = ({ id } = ben) => JSON.stringify(entities.since(id, 0));
  expect([seen(), seen(cora)]).toEqual(Array(2).fill(expect.stringContaining('Hire')));
  accounts.update(ben.id, { business: { ...business!, isDeactivated: true } });
  expect(seen()).not.toContain('Hire');
});

test('who has lost a single note of a business hears of it, however often it was changed since', async () => {
  const { ann, ben, join, atWork, running } = await setUp();
  const cora = await running.signIn('cora@example.com');
  join(ann, ben, cora);
  const [hers, his] = [await atWork(ann), await atWork(ben)];
  const { guid } = await hers.note('createNote', { note: { title: 'Staff' } });
  for (const person of [ben, cora])
    await hers.note('createOrUpdateSharedNotes', {
      request: { noteGuid: guid, ...editor(person), privilege: 1 },
    });
  const parameters = { noteGuid: guid, membershipsToUnshare: [ben.id] };
  await hers.note('manageNoteShares', { parameters });
  // Every round has a different content, so each is a real change that comes after Ben's loss.
  // Cora still reads the note, so it goes on living while his sync from 0 has to name it as
  // expunged, and just once.
  for (let i = 0; i < 31; i++)
    await hers.note('updateNote', { note: { guid, title: 'Staff', content: `${i}` } });
  const filter = { includeNotes: true, includeExpunged: true };
  const { expungedNotes } = await his.note('getFilteredSyncChunk', { afterUSN: 0, maxEntries: 99, filter });
  expect(expungedNotes).toEqual([guid]);
});

test('the upload limit begins anew each month, and what a guest adds counts as the guest’s', async () => {
  // Noon of the last day of January. The clock is a variable that the service asks through the
  // function given to it, so adding 24 hours further down lands on 1 February, in a new month.
  let now = Date.UTC(2026, 0, 31, 12);
  const { ann, ben, accounts, running } = await setUp({ now: () => now });
  for (const { id } of [ann, ben])
    accounts.update(id, { limits: { ...accounts.byID(id)!.limits, uploadLimit: 1000 } });
  const { guid: notebookGuid } = await ann.note('createNotebook', { notebook: { name: 'Trips' } });
  await ann.note('createOrUpdateNotebookShares', { shareTemplate: { notebookGuid, ...editor(ben) } });
  const key = await ben.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: notebookGuid! });
  const guest = running.withToken(key.authenticationToken!);
  // Such a note has 730 characters, 700 of text and 30 of tags, against a limit of 1000. The
  // guest's fits into Ben's month and Ann's first into hers; had the guest's been charged to her,
  // she would stand at 1460 already. Her second one brings her there and is refused.
  const write = (person: typeof guest) => {
    const content = `<qd-note><div>${'x'.repeat(700)}</div></qd-note>`;
    return person.note('createNote', { note: { title: 'Long', content, notebookGuid } });
  };
  await write(guest);
  await write(ann);
  await expect(write(ann)).rejects.toMatchObject({ parameter: 'Accounting.uploadLimit' });
  const body = 'x'.repeat(2000);
  const { guid } = await ann.note('createNote', { note: { title: 'Short', notebookGuid } });
  await fetch(`${running.url}/utility/upload?noteID=${guid}`, {
    method: 'POST',
    headers: { 'x-mono-authn-token': ann.token },
    body,
  });
  // The answer to the upload isn't looked at. What counts is that no file was left on the disk,
  // where it would bear the digest of its content as its name.
  expect(existsSync(join(running.dataDir, 'files', md5(body)))).toBe(false);
  now += 24 * 60 * 60 * 1000;
  await write(ann);
});

// The first object of a row goes over the mutation, the second over the task. A date in JavaScript
// reaches no further than 8.64e15 milliseconds from 1970, so 8.7e15 is a number and yet no time.
test.each<[string, object, object]>([
  ['a word for a time', { timestamp: 'soon' }, {}],
  ['a time that no calendar has', { timestamp: 8.7e15 }, {}],
  ['a record for a time', { timestamp: {} }, {}],
  ['a day whose reminder would be too late', {}, { dueDate: 8.64e15 }],
])('a task with %s spoils no list', async (_, about, given) => {
  const { ann, running } = await setUp();
  const run = async (name: string, params: object, ids = {}) => {
    // `about` comes last so that its timestamp replaces the good one.
    const mutation = { mutationID: `${Math.random()}`, name, params, timestamp: Date.now(), ids, ...about };
    const response = await fetch(`${running.url}/v1/mutations`, {
      method: 'POST',
      headers: { 'x-mono-authn-token': ann.token },
      body: JSON.stringify({ clientID: '', mutations: [mutation] }),
    });
    expect(response.status).toBe(200);
  };
  const { guid } = await ann.note('createNote', { note: { title: 'Ferry' } });
  const task = { id: 'T', noteLevelID: 'T', label: 'Pack', taskGroupNoteLevelID: 'g', ...given };
  await run('taskImportIntoNote', { noteID: guid, taskGroupNoteLevelIDs: ['g'], tasks: [task] });
  // The reminder lies as far from the due date as a date can reach. In the last row the due date
  // is that far out itself, and the sum of 1.728e16 is no valid time.
  const reminder = {
    source: 'T',
    noteLevelID: 'R',
    dueDateOffset: 8.64e15,
    reminderDateUIOption: 'relative_to_due',
  };
  await run('reminderCreate', reminder, { 'Reminder|0': ['Reminder', 'R'] });
  const { TASK, REMINDER } = ClientVantleTypes.EntityType;
  const { entities } = running.service;
  const { created } = entities.get({ id: 'T', type: TASK })!;
  // A reminder that was refused, or that has no date, counts as 0, which passes. The check is for
  // a stored value that turns into `NaN` as a date, since a list sorted or drawn by it would
  // break.
  const reminderDate = entities.get({ id: 'R', type: REMINDER })?.reminderDate ?? 0;
  expect([created, reminderDate].map((time) => new Date(time as number).getTime())).not.toContain(Number.NaN);
});

test('who has no account can send little, and nothing that takes long to read', async () => {
  const { running, ann } = await setUp();
  // A service that stops reading a long body may close the connection before `fetch` has sent
  // everything. That rejects instead of giving a status, so it is counted as a 413, too.
  const send = (path: string, body: string, token = '') =>
    fetch(running.url + path, { method: 'POST', body, headers: { 'x-mono-authn-token': token } }).then(
      ({ status }) => status,
      () => 413,
    );
  const long = 'x'.repeat(1_000_000);
  expect(
    await Promise.all(['/e', '/identity/google', '/CreateUserJSON.action'].map((path) => send(path, long))),
  ).toEqual([413, 413, 413]);
  const began = performance.now();
  // The body is small enough to be read, but its address has 60,000 dots between two at signs. A
  // pattern that goes back and tries again from dot to dot would be busy for long; the answer has
  // to come within a second.
  await send('/CreateUserJSON.action', `email=a@${'.'.repeat(60_000)}@&password=secret1`);
  expect(performance.now() - began).toBeLessThan(1000);
  // The token stands in the call itself.
  await ann.note('createNote', {
    note: { title: 'Novel', content: `<qd-note><div>${long}</div></qd-note>` },
  });
});

test('nobody gets another file in place of their own, though both have one digest', async () => {
  const { running, ann, ben } = await setUp();
  const one = Buffer.from(
    '0THdAsXm7sRpPZoGmK/5XC/KtYcSRn6rQARYPrj7f4lVrTQGCfSzAoPkiIMlcUFaCFEl6PfNyZ/ZHb3ygDc8' +
      'W9iCPjFWNI9brm2s1DbJGcbdU+K0h9oD/QI5YwbSSM2g6Z8zQg9XfujOVLZwgKgNHsaYIby2qIOTlvllK2/3KnA=',
    'base64',
  );
  const other = Buffer.from(one);
  // Flips the highest bit of six bytes in the copy. The two contents differ and still have the
  // same MD5 digest, which the next line confirms before anything is built on it.
  for (const at of [19, 45, 59, 83, 109, 123]) other[at]! ^= 128;
  expect(md5(other)).toBe(md5(one));
  const upload = async ({ id, token }: Person, body: Buffer<ArrayBuffer>) => {
    const headers = { 'x-mono-authn-token': token };
    const url = `${running.url}/v1/f?parentOwnerID=${id}&seed=a`;
    return (await fetch(url, { method: 'POST', headers, body })).status;
  };
  // The order matters. Ben's file takes the digest, Ann's different one with the same digest is
  // turned away with a 400, and then she can send Ben's very content, as it is what the service
  // already keeps under it.
  expect([await upload(ben, one), await upload(ann, other), await upload(ann, one)]).toEqual([201, 400, 201]);
});

// The number is how many calls go through before the limit, not how many things are stored: ten
// calls with a hundred promotions each make a thousand. The index gives each call new names, since
// repeating one would only overwrite it.
test.each<[string, number, (person: Person, i: number, noteGuid: string) => Promise<unknown>]>([
  [
    'hundreds of promotions',
    10,
    ({ utility }, i) =>
      utility('promotionsShown', { promotionIds: Array.from({ length: 100 }, (_, n) => `${i}-${n}`) }),
  ],
  [
    'preferences',
    100,
    ({ note }, i) => note('updatePreferences', { preferences: { preferences: { [`name${i}`]: ['x'] } } }),
  ],
  [
    'entries of a note',
    100,
    ({ note }, i, guid) => note('setNoteApplicationDataEntry', { guid, key: `name${i}`, value: 'x' }),
  ],
  [
    'credentials',
    20,
    ({ utility }, i) =>
      utility('setOAuthCredential', { credential: { scope: `scope${i}`, accessToken: 'x' } }),
  ],
  [
    'whole notes that wait for a confirmed address',
    50,
    ({ note }, _, guid) =>
      note('sendNoteByEmail', { parameters: { guid, toAddresses: ['dora@example.com'] } }),
  ],
])('the service keeps no endless number of %s', async (_, most, add) => {
  const { ann, accounts } = await setUp();
  // Needed for the last row, where mail is held back until the address is confirmed. There the
  // index is unused, and the same note to the same person counts anew with each call.
  accounts.update(ann.id, { isUnconfirmed: true });
  const { guid } = await ann.note('createNote', { note: { title: 'Ferry' } });
  for (let i = 0; i < most; i++) await add(ann, i, guid!);
  // The index `most` hasn't been used by the loop, so this is the first thing beyond the limit.
  await expect(add(ann, most, guid!)).rejects.toMatchObject({ errorCode: QDRSErrorCode.LIMIT_REACHED });
});

test.each([
  ['taskImportIntoNote', 'tasks', 5000],
  ['widgetsArrange', 'widgets', 200],
])(
  '%s brings no endless number of %s, each of which is compared with the others',
  async (name, field, most) => {
    const { running, ann } = await setUp();
    const { guid } = await ann.note('createNote', { note: { title: 'Trip' } });
    const answerTo = async (count: number) => {
      const all = Array.from({ length: count }, (_, i) => ({
        id: `${i}`,
        widget: 'w',
        sortWeight: `${i + 1}`,
      }));
      // The same list serves both mutations; `field` puts it under the name that the one at hand
      // reads. The mutation's id is the count, so the second request isn't taken for a repetition
      // of the first.
      const params = { noteID: guid, taskGroupNoteLevelIDs: ['g'], [field]: all };
      const body = JSON.stringify({ mutations: [{ mutationID: `${count}`, name, params }] });
      const headers = { 'x-mono-authn-token': ann.token };
      const answer = await fetch(`${running.url}/v1/mutations`, { method: 'POST', body, headers });
      return (await answer.json()).results[0];
    };
    // One more than the limit is refused, and the limit itself is accepted. The refusal stands in
    // the result of the single mutation, so the status of the answer wouldn't show it.
    expect(await answerTo(most + 1)).toHaveProperty('error');
    expect(await answerTo(most)).not.toHaveProperty('error');
  },
);

test('only files and whole texts may be long', async () => {
  const { running, ann } = await setUp();
  const long = 'x'.repeat(2_000_000);
  const send = (path: string, body: BodyInit) =>
    fetch(running.url + path, { method: 'POST', body, headers: { 'x-mono-authn-token': ann.token } }).then(
      ({ status }) => status,
      () => 413,
    );
  // Whatever the body says before the command.
  const command = (name: string) =>
    JSON.stringify({ name: 'templateCreate', mutations: [{ mutationID: 'm', name, params: { long } }] });
  const ticket = { subject: 'Help', issueDescription: long };
  const call = (name: string, def: ServiceDef, args: object) =>
    writeCall(name, def[name]!, 1, { ...args, authenticationToken: ann.token }) as Uint8Array<ArrayBuffer>;
  // What matters is whether the size is the reason. The file gets a 403 because of the owner named
  // in its address, which means that its two million characters were let through; the 413s are
  // refusals for length.
  expect({
    file: await send('/v1/f?parentOwnerID=0', long),
    template: await send('/v1/mutations', command('templateCreate')),
    ticket: await send('/utility', call('fileSupportTicket', UtilityStore, { ticket })),
    task: await send('/v1/mutations', command('taskCreate')),
    tag: await send('/notestore', call('createTag', NoteStore, { tag: { name: long } })),
    form: await send('/Login.action', long),
  }).toEqual({ file: 403, template: 200, ticket: 200, task: 413, tag: 413, form: 413 });
});

test('a search with very many words is refused, and the longest one ends soon', async () => {
  const { ann } = await setUp();
  // Text of 800,000 characters in which nearly every word is a single "a" or "b", so a search for
  // "a" finds a match at almost every step.
  await ann.note('createNote', {
    note: { title: 'Waves', content: `<qd-note>${'a b '.repeat(200_000)}</qd-note>` },
  });
  // Sends the same words through three searches, each with its own format; the second wants its
  // query as JSON inside a string. `allSettled` waits for them all and keeps the outcome of each,
  // where a plain `all` would stop at the first refusal.
  const search = (searchStr: string) => {
    const value = JSON.stringify({ query: { searchStr }, param: { resultSpec: [{ type: 'NOTE' }] } });
    const filter = { words: searchStr, rawWords: searchStr };
    return Promise.allSettled([
      ann.note('findNotesMetadata', { filter, offset: 0, maxNotes: 9 }),
      ann.note('findSearchSuggestionsV2', {
        request: { customAttributes: [{ name: 'SearchExQuery', value }] },
      }),
      ann.message('findMessages', { filter: { query: searchStr } }),
    ]).then((answers) => answers.map(({ status }) => status));
  };
  // 600 words are too many for all three, while 512 are accepted below and have to be done within
  // five seconds together.
  expect(await search('a '.repeat(600))).toEqual(['rejected', 'rejected', 'rejected']);
  const began = performance.now();
  expect(await search('a '.repeat(512))).toEqual(['fulfilled', 'fulfilled', 'fulfilled']);
  expect(performance.now() - began).toBeLessThan(5000);
});

test('no search of one person holds up all others', async () => {
  const { running, ann, ben, accounts } = await setUp();
  const { service } = running;
  // 46,656 is 36 to the power of three, so counting from there gives four digits in base 36:
  // "1000", "1001" and so on. The words are thus distinct and of equal length, up to the 10,000
  // needed here.
  const words = (count: number, before: string) =>
    Array.from({ length: count }, (_, i) => `${before}${(i + 46_656).toString(36)}`).join(' ');
  const content = `<qd-note><div>${words(10_000, 'mmmmmmmm')}</div></qd-note>`;
  const { guid } = service.library(ann.id).createNote({ title: 'Words', content });
  // One commit around thousands of entries, so that filling the service doesn't take a commit for
  // each of them.
  service.journal.commit(() => {
    for (let i = 0; i < 4900; i++) {
      const ref = { id: `t${i}`, type: ClientVantleTypes.EntityType.TASK };
      service.entities.put({ ref, label: 'word '.repeat(200) }, { note: guid });
    }
    const user = accounts.byID(ann.id)!;
    const body = '<'.repeat(2048);
    const contacts = [{ type: TContactType.EMAIL, id: ben.email }];
    const { messageThreadId } = service.messages.create(user, contacts, { body }, false);
    for (let i = 0; i < 2000; i++) service.messages.send(user, { messageThreadId, body });
  });
  const param = { resultSpec: Array(5).fill({ type: 'NOTE' }) };
  // These fifty words differ from words of the note in two letters, "nn" for "mm", and agree in
  // the rest. None is found as it stands, so the search has to look for similar ones among ten
  // thousand, and the five result specs ask for it repeatedly.
  const value = JSON.stringify({ query: { searchStr: words(50, 'mmmmmmnn') }, param });
  const request = { customAttributes: [{ name: 'SearchExQuery', value }] };
  const filter = { words: words(150, '-') };
  for (const [name, search] of Object.entries({
    'mistyped words': () => ann.note('findSearchSuggestionsV2', { request }),
    'words that no task may have': () => ann.note('findNotesMetadata', { filter, offset: 0, maxNotes: 9 }),
    'messages that consist of brackets': () => ann.message('findMessages', { filter: { query: 'ferry' } }),
  })) {
    // The service runs in the process of the test, so its work shows in the process's own CPU
    // time. Unlike a clock, this leaves out waiting. The values are in microseconds, hence the
    // division by 1000 to compare with 1500 milliseconds.
    const before = process.cpuUsage();
    await search();
    const { user, system } = process.cpuUsage(before);
    // A soft expectation lets the loop go on, so one run names all the searches that are too slow.
    expect.soft((user + system) / 1000, name).toBeLessThan(1500);
  }
});

test('a long note that one call shares with many people is written once', async () => {
  const { running, ann } = await setUp();
  const content = `<qd-note>${'x'.repeat(1_000_000)}</qd-note>`;
  const { guid } = await ann.note('createNote', { note: { title: 'Log', content } });
  const sizeOf = () => statSync(join(running.dataDir, 'changes.log')).size;
  const before = sizeOf();
  const recipientContacts = Array.from({ length: 20 }, (_, i) => ({
    type: TContactType.EMAIL,
    id: `crew${i}@example.com`,
  }));
  await ann.note('createOrUpdateSharedNotes', {
    request: { noteGuid: guid, recipientContacts, privilege: 0 },
  });
  // Written once for each of the 20 recipients, the note would add some 20 million bytes to the
  // log. Below two million there is room for one copy and the shares themselves.
  expect(sizeOf() - before).toBeLessThan(2_000_000);
});

test('the log is written anew while the service runs', async () => {
  const { running } = await setUp();
  const { journal } = running.service;
  const compact = vi.spyOn(journal, 'compact');
  // About 8.4 million characters. Nine commits under one key make the log grow by some 75 million,
  // of which just the last value is still needed, so writing it anew pays off. The spy lets the
  // real `compact` run, and the value has to survive it.
  const text = 'x'.repeat(1 << 23);
  for (let i = 0; i < 9; i++) journal.commit(() => journal.set('test', 'a', text + i));
  expect(compact).toHaveBeenCalledOnce();
  expect(journal.table('test').get('a')).toBe(`${text}8`);
});
