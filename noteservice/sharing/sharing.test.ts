/*
 * Exercises sharing and messaging end to end: people sign in to a test service, give each other
 * rights to notes, notebooks and spaces, and the tests check what the other side can then read,
 * change or receive. Calls go through clients bound to a token, so one person can act with their
 * own token, with that of a share, or with that of a business. A right is typically granted first,
 * then exchanged for a token, then tried out, and later narrowed or withdrawn while the same token
 * stays in use. Some tests reach behind the clients into the service's accounts and libraries to
 * set up states or to see what was stored.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { sleep } from '../../core/promises';
import {
  TBusinessUserRole,
  TContactType,
  TMessageAttachmentType,
  TPinnedEntityType,
  TUserIdentityType,
  TWorkspaceType,
} from '../../protocol/service';
import { joinBusiness } from '../accounts/business';
import { type TestPerson, type TestService, testService } from '../testClient';

/**
 * Replaced before each test, so helpers at the top level must read it when they are called and
 * must not keep a copy from loading time.
 */
let service: TestService;
beforeEach(async () => {
  service = await testService();
});
afterEach(() => service.end());

/**
 * An email address is enough to name a recipient, so something can also be shared with a person
 * who has no account yet.
 */
const contact = (id: string) => ({ type: TContactType.EMAIL, id });
/**
 * With the expunged items included, a chunk also tells what has gone out of sight since a given
 * point. The tests on moving, leaving and withdrawn rights depend on that list.
 */
const everything = {
  includeNotes: true,
  includeNotebooks: true,
  includeWorkspaces: true,
  includeWorkspacesContent: true,
  includeTags: true,
  includeExpunged: true,
};
/**
 * Starting from 0 gives the whole state; starting from an earlier updateCount gives what came
 * after it. The tests read one chunk and don't ask for a next one, so their data has to stay below
 * 1000 entries. Any client with a note function fits, also one made from the token of a share.
 */
const changes = (person: Pick<TestPerson, 'note'>, afterUSN = 0) =>
  person.note('getFilteredSyncChunk', { afterUSN, maxEntries: 1000, filter: everything });
/**
 * A chunk without notes may lack the list altogether, which counts as empty here.
 */
const titles = (chunk: { notes?: { title?: string | null }[] | null }) =>
  (chunk.notes ?? []).map(({ title }) => title);

// One guest token is kept through the whole test while the share behind it goes from reading to
// editing and then away. What the token can do has to follow the share at the time of the call,
// not the state in which the token was issued.
test('a guest of a notebook sees and changes what lies in it, as far as the share goes', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const book = await ann.note('createNotebook', { notebook: { seed: 'b', name: 'Trips' } });
  const inside = await ann.note('createNote', {
    note: { seed: '1', title: 'Ferry', notebookGuid: book.guid },
  });
  // Made without a notebook, so it lands in another one than the shared book. Its notebookGuid
  // later serves as the place to move the first note to.
  const outside = await ann.note('createNote', { note: { seed: '2', title: 'Secret' } });
  const shareTemplate = { notebookGuid: book.guid, recipientContacts: [contact(ben.email)], privilege: 2 };
  const { matchingShares } = await ann.note('createOrUpdateNotebookShares', { shareTemplate });
  const share = matchingShares![0]!;
  // The share is compared with itself in the last field: on a new share, the time of creation and
  // that of the last update have to be equal.
  expect(share).toMatchObject({
    recipientUserId: ben.id,
    userId: ann.id,
    serviceCreated: share.serviceUpdated,
  });

  const linked = await ben.note('getOrCreateLinkedNotebook', {
    request: { sharedNotebookGlobalId: share.globalId, shareName: 'Ann’s trips' },
  });
  // The second request leaves out the name and still has to find the existing link. Opening the
  // same share twice must not give Ben two linked notebooks.
  const again = await ben.note('getOrCreateLinkedNotebook', {
    request: { sharedNotebookGlobalId: share.globalId },
  });
  expect(again.guid).toBe(linked.guid);

  const { authenticationToken } = await ben.note('authenticateToSharedNotebook', {
    shareKeyOrGlobalId: share.globalId,
  });
  const guest = service.withToken(authenticationToken!);
  const chunk = await changes(guest);
  expect(titles(chunk)).toEqual(['Ferry']);
  // Privilege 2 of the share template shows up as a restriction on the notebook, so a device can
  // tell in advance that editing will be refused.
  expect(chunk.notebooks).toMatchObject([{ name: 'Trips', restrictions: { noUpdateNotes: true } }]);
  // A note outside the share is answered as if its guid were unknown, whereas the edit further
  // down, on a note that the guest can see, gets the refusal with code 3.
  await expect(guest.note('getNote', { guid: outside.guid })).rejects.toMatchObject({
    identifier: 'Note.guid',
  });
  const edit = { note: { guid: inside.guid, title: 'Ferry, 7:40' } };
  await expect(guest.note('updateNote', edit)).rejects.toMatchObject({ errorCode: 3 });
  // The token of a share opens nothing else.
  await expect(guest.note('createTag', { tag: { name: 'mine' } })).rejects.toMatchObject({ errorCode: 3 });
  await expect(guest.user('getUser')).rejects.toMatchObject({ errorCode: 8 });

  // The change is made by Ann alone. The guest doesn't authenticate again, and the edit that was
  // refused above succeeds with the old token.
  await ann.note('manageNotebookShares', {
    parameters: {
      notebookGuid: book.guid,
      membershipsToUpdate: [{ recipientUserId: ben.id, individualPrivilege: 20 }],
    },
  });
  await expect(guest.note('updateNote', edit)).resolves.toMatchObject({ title: 'Ferry, 7:40' });

  // Remembers how far the guest has synced, so that the next chunk holds just the effect of the
  // move.
  const before = await changes(guest);
  // The note still exists for Ann. For the guest it has left the shared notebook, so it has to
  // arrive as expunged, or it would stay on their device.
  await ann.note('updateNote', { note: { guid: inside.guid, notebookGuid: outside.notebookGuid } });
  expect((await changes(guest, before.updateCount!)).expungedNotes).toEqual([inside.guid]);
  // One of the two entries matches nobody. It is reported by itself, and the valid one beside it
  // takes effect all the same, as the failing sync afterwards shows.
  const { unshareErrors } = await ann.note('manageNotebookShares', {
    parameters: {
      notebookGuid: book.guid,
      unshares: [
        { type: 1, longIdentifier: ben.id },
        { type: 3, longIdentifier: 999 },
      ],
    },
  });
  expect(unshareErrors).toHaveLength(1);
  await expect(changes(guest)).rejects.toMatchObject({ errorCode: 3, parameter: 'SharedNotebook.id' });
});

test('a note that is shared alone, also with somebody who comes later', async () => {
  const ann = await service.signIn();
  const { guid } = await ann.note('createNote', { note: { seed: '1', title: 'Menu', content: 'Soup' } });
  const other = await ann.note('createNote', { note: { seed: '2', title: 'Other' } });
  // Nobody has signed in with this address yet. The share is stored for the address, and its
  // identity is marked as not connected.
  const request = { noteGuid: guid, recipientContacts: [contact('late@example.com')], privilege: 0 };
  const [share] = await ann.note('createOrUpdateSharedNotes', { request });
  expect(share!.recipientIdentity).toMatchObject({
    contact: { id: 'late@example.com' },
    userConnected: false,
  });

  const late = await service.signIn('late@example.com');
  // Signing in with the invited address was enough to connect the share; Ann does nothing further
  // in between.
  const { authenticationToken } = await late.note('authenticateToNote', { guid });
  const guest = service.withToken(authenticationToken!);
  await expect(guest.note('getNote', { guid, withContent: true })).resolves.toMatchObject({
    content: 'Soup',
  });
  // The other note belongs to the same owner, but the token is bound to a single note.
  await expect(guest.note('getNote', { guid: other.guid })).rejects.toMatchObject({ errorCode: 3 });
  // One identifier belongs to the guest and the other, 4711, to no member. The result has to name
  // just the second, while the first loses access at once.
  const parameters = { noteGuid: guid, membershipsToUnshare: [late.id, 4711] };
  const { errors } = await ann.note('manageNoteShares', { parameters });
  expect(errors).toMatchObject([{ userID: 4711 }]);
  await expect(guest.note('getNote', { guid })).rejects.toMatchObject({ errorCode: 3 });
});

// Checks that a failed commit takes the share back everywhere: in what the desk lists, and in what
// the recipient can open.
test('a share that can’t be kept opens nothing', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const { guid } = await ann.note('createNote', { note: { title: 'Menu' } });
  // Goes to the service directly, because the failure has to happen inside a commit, after the
  // share was made.
  const desk = service.service.desk(ann.token);
  const share = () => {
    desk.shareNote(guid!, service.service.people.ofEmail(ben.email).id, 0);
    // The share is visible inside the commit. This proves that its absence afterwards comes from
    // undoing it, and not from a share that was never made.
    expect(desk.sharesOf(guid!)).toHaveLength(1);
    throw new Error('The disk is full');
  };
  expect(() => desk.library.commit(share)).toThrow('The disk is full');
  // Looking up the recipient's shares must not find the one that was undone, so the note is
  // unknown to Ben.
  await expect(ben.note('authenticateToNote', { guid })).rejects.toMatchObject({ identifier: 'Note.guid' });
  expect(desk.sharesOf(guid!)).toEqual([]);
});

test('a guest who edits a single note keeps its present text beside it, and writes nothing else there', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const book = await ann.note('createNotebook', { notebook: { seed: 'b', name: 'Trips' } });
  // Seed, title and content are the same word, so the present text of a note is known from its
  // name: the one called Menu contains Menu.
  const make = (seed: string) =>
    ann.note('createNote', { note: { seed, title: seed, content: seed, notebookGuid: book.guid } });
  const [menu, other] = [await make('Menu'), await make('Other')];
  // Called twice for the same person, first with 0 and then with 1. The second call raises the
  // right of the existing share, and the guest's token from the first remains valid.
  const share = (privilege: number) =>
    ann.note('createOrUpdateSharedNotes', {
      request: { noteGuid: menu.guid, recipientContacts: [contact(ben.email)], privilege },
    });
  await share(0);
  const { authenticationToken } = await ben.note('authenticateToNote', { guid: menu.guid! });
  const guest = service.withToken(authenticationToken!);
  const given = { title: 'Mine', content: 'Menu', notebookGuid: book.guid };
  // Asks for a copy of a note's text, naming the note it came from in conflictSourceNoteGuid. The
  // last parameter overrides single fields of a request that is otherwise valid; inside this
  // function it hides the changes helper from above.
  const keep = (seed: string, conflictSourceNoteGuid: string | null | undefined, changes = {}) =>
    guest.note('createNote', {
      note: { seed, ...given, ...changes, attributes: { conflictSourceNoteGuid } },
    });
  // The request itself is in order, but with privilege 0 the guest can't write over the note
  // either, so there is nothing to keep a copy from.
  await expect(keep('1', menu.guid)).rejects.toMatchObject({ errorCode: 3 });
  await share(1);
  const { guid } = await ann.note('getDefaultNotebook');
  // Each row departs from the valid request in what it claims: a note that isn't shared, no
  // source, a text that isn't the present one, another notebook of Ann's, and no notebook. With a
  // right to one note, a guest must not be able to place other things in its owner's account.
  for (const [source, changes] of [
    [other.guid, { content: 'Other' }],
    [undefined, {}],
    [menu.guid, { content: 'Something else' }],
    [menu.guid, { notebookGuid: guid }],
    [menu.guid, { notebookGuid: null }],
  ] as const)
    await expect(keep('1', source, changes)).rejects.toThrow();

  const copy = await keep('1', menu.guid);
  // The guest sent the title Mine, yet the copy carries that of the source. What is kept comes
  // from the note and not from the wording of the request.
  expect(copy).toMatchObject({ title: 'Menu', attributes: { conflictSourceNoteGuid: menu.guid } });
  // Another seed with the same text gives back the existing copy. Repeating the request from a
  // second device therefore doesn't pile up notes.
  expect((await keep('2', menu.guid)).guid).toBe(copy.guid);
  // Three are the two notes made by Ann and the one copy. A fourth would mean that a refused or
  // repeated request has left something behind.
  expect(service.service.library(ann.id).notesIn(book.guid!)).toHaveLength(3);
  // Making the copy gives no right to it. It belongs to the notebook's owner, and the guest's
  // token still opens just the one note.
  await expect(guest.note('getNote', { guid: copy.guid })).rejects.toMatchObject({ errorCode: 3 });
  await expect(guest.note('updateNote', { note: { guid: copy.guid, title: 'Mine' } })).rejects.toMatchObject({
    errorCode: 3,
  });
  // Its owner has gone on writing there, so the text isn't kept any more.
  await ann.note('updateNote', { note: { guid: copy.guid, title: 'Menu', content: 'Soup' } });
  // The seed of the first copy is taken by a note whose text is now Soup. Handing that note back
  // would pretend that the text was kept, so the request fails, and a fresh seed is needed for a
  // new copy.
  await expect(keep('1', menu.guid)).rejects.toMatchObject({ parameter: 'Note.guid' });
  expect((await keep('2', menu.guid)).guid).not.toBe(copy.guid);
});

// The roles are turned round: the owner asks for the copy, and the guest's own library has to
// receive it. The first steps are cases in which nothing may arrive there.
test('what a guest has written in a single note is also kept for them when its owner writes over it', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const { guid, notebookGuid } = await ann.note('createNote', { note: { title: 'Menu', content: 'Soup' } });
  const request = { noteGuid: guid, recipientContacts: [contact(ben.email)], privilege: 1 };
  await ann.note('createOrUpdateSharedNotes', { request });
  const { authenticationToken } = await ben.note('authenticateToNote', { guid: guid! });
  const guest = service.withToken(authenticationToken!);
  const attributes = { conflictSourceNoteGuid: guid };
  // The seed defaults to the content, so two requests for one text are the same note unless
  // another seed is given, as is done near the end.
  const keep = (content: string, seed = content) =>
    ann.note('createNote', { note: { seed, title: 'Menu', content, notebookGuid, attributes } });
  // Friends read his first notebook.
  const own = service.service.library(ben.id);
  const diary = own.createNotebook({ name: 'Diary' }).guid!;
  const kept = () => own.notesIn(diary).map(({ content }) => content);
  const home = { notebookGuid: own.defaultNotebook.guid, recipientContacts: [contact('dan@example.com')] };
  // This gives somebody else the right to read Ben's default notebook. A copy meant for him alone
  // can't go there, which is why the test looks for it in the diary.
  await ben.note('createOrUpdateNotebookShares', { shareTemplate: { ...home, privilege: 1 } });
  // The text contains the hash of the photo. That mention is what makes the photo part of the
  // text, and the other file not.
  const cake = `Cake ${md5('photo')}`;
  // Soup is Ann's own text, and Ben has written nothing yet, so this copy must not reach him.
  await keep('Soup');
  await guest.note('updateNote', { note: { guid, title: 'Menu', content: cake } });
  // The second is no longer in the text.
  for (const data of ['photo', 'secret'].map((words) => new TextEncoder().encode(words)))
    service.service.library(ann.id).addResource({ noteGuid: guid!, data, mime: 'image/png', attributes: {} });
  // The note's present text is the one with the cake. A copy with different content says nothing
  // about what Ben wrote, so he gets nothing.
  await keep('Something else');
  // Somebody who can't see the note only says that this is a copy of it.
  const cora = await service.signIn('cora@example.com');
  const book = await ann.note('createNotebook', { notebook: { seed: 'b', name: 'Trips' } });
  const shareTemplate = { notebookGuid: book.guid, recipientContacts: [contact(cora.email)], privilege: 3 };
  const { matchingShares } = await ann.note('createOrUpdateNotebookShares', { shareTemplate });
  const opened = await cora.note('authenticateToSharedNotebook', {
    shareKeyOrGlobalId: matchingShares![0]!.globalId,
  });
  // Text and source are both correct here, and Cora may write in this notebook. She has no right
  // to the source note, however, so her claim must have no effect on Ben's account.
  const note = { seed: 'c', title: 'Menu', content: cake, notebookGuid: book.guid, attributes };
  await service.withToken(opened.authenticationToken!).note('createNote', { note });
  // Sums up the three attempts so far: before Ben wrote, with another text, and by somebody who
  // can't see the source.
  expect(kept()).toEqual([]);
  await keep(cake);
  // Same text under a new seed: Ann may get a second note from it, but Ben must still end up with
  // one copy.
  await keep(cake, 'again');
  expect(kept()).toEqual([cake]);
  // Files travel with the copy if the text mentions them. Of the two attached to the source, just
  // the photo may turn up in Ben's library.
  expect([...own.table<{ hash: string }>('resource').values()].map(({ hash }) => hash)).toEqual([
    md5('photo'),
  ]);
  await guest.note('updateNote', { note: { guid, title: 'Menu', content: 'Tea' } });
  // The share ends between Ben's edit and Ann's copy. From then on his account receives nothing
  // more from this note, though he wrote the words; the earlier copy stays.
  await ann.note('manageNoteShares', { parameters: { noteGuid: guid, membershipsToUnshare: [ben.id] } });
  await keep('Tea');
  expect(kept()).toEqual([cake]);
});

// Ann, Ben and Cora write in turn and Dora, before overwriting them, asks for a copy. One request
// has to serve the three whose words would be lost, and later requests just those who have written
// since.
test('before a guest writes over a single note, all who have words in it get one copy, also in a full account', async () => {
  const ann = await service.signIn();
  const { guid, notebookGuid } = await ann.note('createNote', { note: { title: 'Menu', content: 'Soup' } });
  const { accounts, uploads } = service.service;
  // Signs somebody in, gives them the right to edit the note, and returns a client bound to that
  // note together with their id. The note must exist before this is called.
  const open = async (name: string) => {
    const { id, email, note } = await service.signIn(`${name}@example.com`);
    const request = { noteGuid: guid, recipientContacts: [contact(email)], privilege: 1 };
    await ann.note('createOrUpdateSharedNotes', { request });
    const { authenticationToken } = await note('authenticateToNote', { guid: guid! });
    return { id, ...service.withToken(authenticationToken!) };
  };
  const [ben, cora, dora] = [await open('ben'), await open('cora'), await open('dora')];
  // Ann's limit of one note is already reached by the shared note itself. Copies that save
  // overwritten text have to be stored regardless, otherwise a full account would mean lost words.
  for (const { id } of [ann, ben, cora]) accounts.update(id, { limits: { userNoteCountMax: 1 } });
  const write = (person: Pick<TestPerson, 'note'>, content: string) =>
    person.note('updateNote', { note: { guid, title: 'Menu', content } });
  // Dora is the one who asks, with her guest token, so nothing is created under her own name. The
  // content has to match the note's present text at that moment.
  const keep = (content: string) => {
    const note = { seed: content, title: 'Menu', content, notebookGuid };
    return dora.note('createNote', { note: { ...note, attributes: { conflictSourceNoteGuid: guid } } });
  };
  // Reads the stored notes of the three accounts, leaving out the shared note, which lies in Ann's
  // library. The result keeps the order Ann, Ben, Cora.
  const copies = () =>
    [ann, ben, cora].map(({ id }) =>
      [...service.service.library(id).table<{ guid: string; content: string }>('note').values()]
        .filter((note) => note.guid !== guid)
        .map(({ content }) => content),
    );
  // Each adds to the text of the one before, so the latest version holds words of Ann, Ben and
  // Cora together.
  await write(ben, 'Soup, tea');
  await write(cora, 'Soup, tea, cake');
  const before = uploads.of(dora.id);
  const copy = await keep('Soup, tea, cake');
  expect(copies()).toEqual(Array(3).fill(['Soup, tea, cake']));
  // The upload is counted for Dora, whose request caused the copies.
  expect(uploads.of(dora.id)).toBeGreaterThan(before);

  // Ann renames her copy. Dora's next requests must still be answered with exactly what the first
  // one returned, so she doesn't learn the new title.
  await ann.note('updateNote', { note: { guid: copy.guid, title: 'Secret' } });
  for (const text of ['Rice', 'Rye']) {
    // Dora overwrites her own words here. Since the last copy nobody else has added anything, so
    // the older copy is sufficient and no new one is made for Rice or Rye.
    await write(dora, text);
    // Nobody else has written since.
    expect(await keep(text)).toEqual(copy);
  }
  await write(ann, 'Rye and salt');
  await keep('Rye and salt');
  // Just Ann wrote after the first copy, so the second goes to her alone, although it takes her
  // further past her limit. Ben and Cora keep the one they had.
  expect(copies()).toEqual([['Soup, tea, cake', 'Rye and salt'], ['Soup, tea, cake'], ['Soup, tea, cake']]);
});

test('a guest sees the tags of a shared notebook alone, none with a single note, and strangers learn nothing', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const { guid, notebookGuid } = await ann.note('createNote', { note: { title: 'Menu' } });
  // The three tags play different parts: one lies on no note and must stay hidden, one is on the
  // note from the start, and one is put on it after the guest's first sync.
  const [secret, food, late] = await Promise.all(
    ['secret', 'food', 'late'].map((name) => ann.note('createTag', { tag: { name } })),
  );
  await ann.note('updateNote', { note: { guid, tagGuids: [food!.guid!] } });
  const request = { noteGuid: guid, recipientContacts: [contact(ben.email)], privilege: 0 };
  const [share] = await ann.note('createOrUpdateSharedNotes', { request });
  const single = await ben.note('authenticateToNote', { guid });
  const { notes, tags } = await changes(service.withToken(single.authenticationToken!));
  // The note comes without any list of tags, although it carries one. Names of tags belong to the
  // owner's account and aren't part of a share of a single note.
  expect([notes!.length, tags]).toEqual([1, undefined]);
  const shareTemplate = { ...request, notebookGuid };
  await ann.note('createOrUpdateNotebookShares', { shareTemplate });
  // The guid of the notebook works here in place of the share's own id.
  const key = await ben.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: notebookGuid! });
  const guest = service.withToken(key.authenticationToken!);
  const names = (chunk: Awaited<ReturnType<typeof changes>>) => chunk.tags?.map(({ name }) => name);
  const first = await changes(guest);
  expect([names(first), secret!.name]).toEqual([['food'], 'secret']);
  // The new tag was created before the guest's first sync, so its own change is older than the
  // point from which the guest asks next. It has to be sent nevertheless, because it has only now
  // come into the guest's sight.
  await ann.note('updateNote', { note: { guid, tagGuids: [late!.guid!] } });
  expect(names(await changes(guest, first.updateCount!))).toEqual(['late']);

  const identityIds = [share!.recipientIdentity!.id!];
  const stranger = await service.signIn('zoe@example.com');
  // An identity that a person has nothing to do with is left out silently. The answer is an empty
  // object and not an error, while Ann, who shared with this identity, gets it.
  expect(await stranger.user('getConnectedIdentities', { identityIds })).toEqual({});
  expect(Object.keys(await ann.user('getConnectedIdentities', { identityIds }))).toHaveLength(1);
});

test('files of what is shared and of a business are read with the person’s own token', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const cora = await service.signIn('cora@example.com');
  const data = new TextEncoder().encode('a file');
  const content = `<qd-note><qd-media hash="${md5('a file')}" type="text/plain"/></qd-note>`;
  const note = await ann.note('createNote', { note: { seed: '1', title: 'Plan', content } });
  // The bytes go into the file store, and the next call attaches them to the note. Both are needed
  // before a request for the file can be answered.
  service.service.files.write(data);
  const { guid } = service.service
    .library(ann.id)
    .addResource({ noteGuid: note.guid!, data, mime: 'text/plain', attributes: {} });
  const { matchingShares } = await ann.note('createOrUpdateNotebookShares', {
    shareTemplate: { notebookGuid: note.notebookGuid, recipientContacts: [contact(ben.email)], privilege: 2 },
  });
  // The path names the share, so the person's own token can be checked against it. Cora has an
  // account too, but she isn't a recipient of this share.
  const path = `/shard/s1/share/${matchingShares![0]!.globalId}/res/${guid}`;
  expect(await (await ben.get(path)).text()).toBe('a file');
  expect((await cora.get(path)).status).toBe(403);
  // The same file and the same person, but the path doesn't mention the share. Ben has no right to
  // the note itself, so here the file doesn't exist for him, and the path of a business is refused
  // because he belongs to none.
  expect((await ben.get(`/shard/s1/res/${guid}`)).status).toBe(404);
  expect((await ben.get(`/shard/s1/business/dispatch/res/${guid}`)).status).toBe(403);
  const request = { noteGuid: note.guid, recipientContacts: [contact(cora.email)], privilege: 0 };
  await ann.note('createOrUpdateSharedNotes', { request });
  // For a note that is shared alone, the plain path is sufficient, and Cora didn't have to
  // exchange the share for a token first.
  expect(await (await cora.get(`/shard/s1/res/${guid}`)).text()).toBe('a file');
  // Cora's right to the note must not open the plain path for Ben, whose right still comes from
  // the notebook.
  expect((await ben.get(`/shard/s1/res/${guid}`)).status).not.toBe(200);
});

/** Ann and Ben of one business, with the tokens of their identities there. */
async function colleagues() {
  const people = [await service.signIn('ann@example.com'), await service.signIn('ben@example.com')];
  // The results keep the order of the people, so callers can take the first as Ann and the second
  // as Ben even though both are set up at the same time.
  return Promise.all(
    people.map(async (person) => {
      // Has to come before authenticateToBusiness, which gives a token for the business that the
      // account belongs to. The business id 7 is used again where a test opens the library of the
      // business.
      joinBusiness(service.service.accounts, person.id, { id: 7, name: 'Harbour Works' });
      const { authenticationToken, user } = await person.user('authenticateToBusiness');
      // The spread puts the client with the business token on the object itself, while person
      // keeps the client with the personal token. A call on ben.note therefore acts within the
      // business, and one on ben.person.note outside it.
      return { person, identity: user!.id!, ...service.withToken(authenticationToken!) };
    }),
  );
}

test('a notebook published to a business is found and joined with the right it was published with', async () => {
  const [ann, ben] = await colleagues();
  const { guid } = await ann!.note('createNotebook', { notebook: { name: 'Recipes' } });
  const note = await ann!.note('createNote', { note: { title: 'Soup', notebookGuid: guid } });
  const joining = { notebookGuid: guid, recipientSettings: { recipientStatus: 2 } };
  // Before it is published, Ben can't join the notebook even if he knows its guid.
  await expect(ben!.person.note('setNotebookRecipientSettings', joining)).rejects.toThrow('Notebook');
  // Privilege 0 is what colleagues get on joining. It is why Ben can read the note at the end but
  // gets a refusal when he edits it.
  const businessNotebook = { notebookDescription: 'What the canteen cooks', privilege: 0 };
  const notebook = { guid, name: 'Recipes', published: true, businessNotebook };
  await ann!.note('updateNotebookWithResultSpec', { notebook, resultSpec: {} });

  const [listed] = await ben!.note('listPublishedBusinessNotebooks');
  // Status 1 stands in the list for a notebook that is on offer but not joined; after joining, the
  // same entry shows 2.
  expect(listed).toMatchObject({ guid, businessNotebook, recipientSettings: { recipientStatus: 1 } });
  // The number of notes is visible to Ben before he has joined, and the exact comparison makes
  // sure that nothing else comes with it.
  expect(await ben!.note('findInBusiness', { query: { includeNotesCounts: true } })).toEqual({
    totalNotesByNotebook: { [guid!]: 1 },
  });
  await ben!.person.note('setNotebookRecipientSettings', joining);
  expect(titles(await changes(ben!))).toEqual(['Soup']);
  const edit = ben!.note('updateNote', { note: { guid: note.guid, title: 'Stew' } });
  await expect(edit).rejects.toMatchObject({ errorCode: 3 });
  const [joined] = await ben!.note('listPublishedBusinessNotebooks');
  expect(joined!.recipientSettings!.recipientStatus).toBe(2);
});

test('a space of a business: found, joined, filled, ordered and left', async () => {
  const [ann, ben] = await colleagues();
  const { workspace, member, memberships } = await ann!.note('createWorkspace', {
    workspace: { seed: 's', name: 'Quay', workspaceType: TWorkspaceType.OPEN, defaultPrivilegeLevel: 2 },
  });
  const guid = workspace!.guid!;
  // Whoever creates a space is a member from the start. The membership refers to the personal
  // account and not to the identity in the business, which matters when a membership has to be
  // looked up.
  expect({ member, holder: memberships![0]!.common!.recipientId }).toEqual({
    member: true,
    holder: ann!.person.id,
  });
  // Notes that lie directly in a space are stored in its backing notebook.
  const note = await ann!.note('createNote', {
    note: { seed: 'n', title: 'Tides', notebookGuid: workspace!.backingNotebookGuid },
  });
  // Both notes use the seed n, yet they are different notes, because the seeds come from different
  // people. Ben's note also stays invisible to Ann although they share a business.
  const own = await ben!.note('createNote', { note: { seed: 'n', title: 'Own' } });
  expect(titles(await changes(ben!))).toEqual(['Own']);
  await expect(ann!.note('getNote', { guid: own.guid })).rejects.toMatchObject({ identifier: 'Note.guid' });
  // An open space can be found by a colleague before they join, while its notes were still missing
  // from the sync just above.
  expect(await ben!.utility('listWorkspacesWithResultSpec', { filter: {} })).toMatchObject([
    { workspace: { name: 'Quay' } },
  ]);

  await ben!.note('joinWorkspace', { workspaceGuid: guid });
  const joined = await changes(ben!);
  expect(titles(joined).sort()).toEqual(['Own', 'Tides']);
  // The two notes lie in two notebooks, but one is listed. The space's count of notebooks is 0 as
  // well: its backing notebook is not presented as one of its own.
  expect(joined.notebooks!.map(({ name }) => name)).toHaveLength(1);
  expect(joined.workspaces).toMatchObject([
    { member: true, aggregations: { notesCount: 1, notebooksCount: 0 } },
  ]);
  await ben!.note('updateNote', { note: { guid: note.guid, title: 'Tides, by heart' } });
  // Devices send all that the screen shows. Only who manages the space may change who gets in.
  const screen = { guid, name: 'Pier', workspaceType: TWorkspaceType.OPEN, defaultPrivilegeLevel: 2 };
  await ben!.note('updateWorkspace', { workspace: screen });
  expect((await ann!.note('getWorkspace', { workspaceGuid: guid })).workspace!.name).toBe('Pier');
  // The same request with a single value changed is refused. With unchanged values it went
  // through, so the check compares with what is stored and doesn't reject the mere presence of
  // these fields.
  for (const change of [{ workspaceType: TWorkspaceType.INVITE_ONLY }, { defaultPrivilegeLevel: 3 }])
    await expect(ben!.note('updateWorkspace', { workspace: { ...screen, ...change } })).rejects.toMatchObject(
      { errorCode: 3 },
    );

  const pin = { entityGuid: note.guid, entityType: 1, workspaceGuid: guid };
  const change = { workspaceGuid: guid, toBePinnedContentList: [pin], toBeUnpinnedContentList: [] };
  await ben!.utility('updateContentOfPinnedWidget', change);
  // The pin was sent without a title. It is taken from the note, and already shows the name that
  // Ben gave it.
  expect(await ann!.utility('listPinnedContent', { workspaceGuid: guid })).toMatchObject([
    { entityTitle: 'Tides, by heart', sortIndex: 0 },
  ]);
  // Taken before the layout is changed, for two purposes: the layout must not move it, and it is
  // the point from which Ben later asks what he lost by leaving.
  const count = (await changes(ben!)).updateCount!;
  await ben!.note('setWorkspaceUserInterfaceLayoutStyle', { workspaceGuid: guid, layoutStyle: 1 });
  expect(
    await ann!.note('getWorkspaceUserInterfaceProperties', { request: { workspaceGuid: guid } }),
  ).toMatchObject({
    layoutStyle: 1,
  });
  expect((await changes(ben!)).updateCount).toBe(count);

  await ann!.note('updateWorkspace', { workspace: { guid, workspaceType: TWorkspaceType.INVITE_ONLY } });
  const { workspace: closed } = await ann!.note('getWorkspace', { workspaceGuid: guid });
  // A default right makes sense where people can join by themselves. Closing the space to invited
  // people removes it, without the request mentioning it.
  expect(closed!.defaultPrivilegeLevel).toBeUndefined();

  await ben!.note('leaveWorkspace', { workspaceGuid: guid });
  const left = await changes(ben!, count);
  // After leaving, the space and the note in it arrive as expunged, so Ben's device can remove
  // them. For Ann both continue to exist.
  expect(left.expungedWorkspaces).toEqual([guid]);
  expect(left.expungedNotes).toEqual([note.guid]);
  await expect(ben!.note('getNote', { guid: note.guid })).rejects.toMatchObject({ identifier: 'Note.guid' });
});

test('the last manager stays while others are in a space, and who is alone in it takes along what lies there', async () => {
  const [ann, ben] = await colleagues();
  const { workspace, memberships } = await ann!.note('createWorkspace', {
    workspace: { name: 'Quay', workspaceType: TWorkspaceType.OPEN, defaultPrivilegeLevel: 2 },
  });
  const workspaceGuid = workspace!.guid!;
  const { guid } = await ann!.note('createNotebook', { notebook: { name: 'Boats', workspaceGuid } });
  const make = (title: string, notebookGuid: string | null | undefined) =>
    ann!.note('createNote', { note: { title, notebookGuid } });
  await make('Oars', guid);
  await make('Tides', workspace!.backingNotebookGuid);
  await ben!.note('joinWorkspace', { workspaceGuid });
  // Ann's own membership with a lower privilege. The loop tries to remove her and to demote her,
  // as either would leave the space without a manager while Ben is still in it.
  const membership = { common: { guid: memberships![0]!.common!.guid }, privilege: 2 };
  for (const request of [
    { workspaceGuid, membershipsToRemove: [membership.common.guid!] },
    { workspaceGuid, membershipsToUpdate: [membership] },
  ])
    await expect(ann!.note('manageWorkspaceSharing', { request })).rejects.toMatchObject({ errorCode: 3 });
  await expect(ann!.note('leaveWorkspace', { workspaceGuid })).rejects.toMatchObject({ errorCode: 3 });

  // The second time, there is nothing left to leave.
  for (let i = 0; i < 2; i++) await ben!.note('leaveWorkspace', { workspaceGuid });
  // Ben has left by now, so Ann is alone and the same request that was refused above is allowed.
  const before = (await changes(ann!)).updateCount!;
  await ann!.note('leaveWorkspace', { workspaceGuid });
  const { notebooks, notes, expungedWorkspaces } = await changes(ann!, before);
  expect(expungedWorkspaces).toEqual([workspaceGuid]);
  // Looks notebooks up by guid, to show for each note the name of the place where it ended up.
  const places = new Map(notebooks!.map((one) => [one.guid, one]));
  const placed = notes!.map(({ title, notebookGuid }) => [title, places.get(notebookGuid)?.name]);
  // The backing notebook now turns up as an ordinary one, named after the space. Oars is missing
  // from this chunk because it stayed in its own notebook, which merely lost its link to the
  // space.
  expect(placed).toEqual([['Tides', 'Quay']]);
  expect(places.get(guid)!.workspaceGuid ?? null).toBeNull();
  expect(titles(await changes(ann!)).sort()).toEqual(['Oars', 'Tides']);
});

test('who leaves a space has no rights left to notebooks that they made in it, or brought along', async () => {
  const [ann, ben] = await colleagues();
  const { workspace } = await ann!.note('createWorkspace', {
    workspace: { name: 'Quay', workspaceType: TWorkspaceType.OPEN, defaultPrivilegeLevel: 3 },
  });
  const workspaceGuid = workspace!.guid!;
  await ben!.note('joinWorkspace', { workspaceGuid });
  // One notebook comes into being inside the space, and the next is Ben's own at first and is
  // moved in afterwards. Both ways must end with the same loss of rights.
  const made = await ben!.note('createNotebook', { notebook: { name: 'Boats', workspaceGuid } });
  const brought = await ben!.note('createNotebook', { notebook: { name: 'Oars' } });
  const notebook = { guid: brought.guid, workspaceGuid };
  await ben!.note('updateNotebookWithResultSpec', { notebook, resultSpec: {} });
  const { memberships } = await ann!.note('getWorkspace', { workspaceGuid });
  // Memberships are removed by their own guid, so Ben's has to be found first, by the id of his
  // personal account.
  const his = memberships!.find(({ common }) => common!.recipientId === ben!.person.id)!.common!.guid!;
  await ann!.note('manageWorkspaceSharing', { request: { workspaceGuid, membershipsToRemove: [his] } });
  for (const { guid } of [made, brought]) {
    // Having created the notebook gives Ben no lasting right to it: once he is out of the space,
    // it is unknown to him.
    await expect(ben!.note('getNotebook', { guid: guid! })).rejects.toMatchObject({
      identifier: 'Notebook.guid',
    });
    // Ann created neither notebook, but as manager of the space she can rename both, so they
    // aren't left without anybody in charge.
    await ann!.note('renameNotebook', { guid: guid!, name: `${guid}`.slice(0, 9) });
  }
});

test.each(['account', 'other space'])(
  'who saw a notebook in a space alone loses it when it moves to an %s',
  async (place) => {
    const [ann, ben] = await colleagues();
    const make = async (name: string) => {
      const workspace = { name, workspaceType: TWorkspaceType.OPEN, defaultPrivilegeLevel: 2 };
      return (await ann!.note('createWorkspace', { workspace })).workspace!.guid!;
    };
    const [from, to] = [await make('Quay'), await make('Pier')];
    // Ben joins just the first space. His right to the notebook comes from there and nowhere else,
    // so he must lose it whether the notebook goes to a space he isn't in or back to the account.
    await ben!.note('joinWorkspace', { workspaceGuid: from });
    const { guid } = await ann!.note('createNotebook', { notebook: { name: 'Boats', workspaceGuid: from } });
    const note = await ann!.note('createNote', { note: { title: 'Oars', notebookGuid: guid } });
    const { updateCount } = await changes(ben!);
    const notebook = { guid, workspaceGuid: to };
    if (place === 'account') await ann!.utility('moveNotebookToAccount', { notebookGuid: guid! });
    else await ann!.note('updateNotebookWithResultSpec', { notebook, resultSpec: {} });
    const { expungedNotebooks, expungedNotes } = await changes(ben!, updateCount!);
    // The notes have to be reported along with the notebook, since Ben's device has them as well.
    expect([expungedNotebooks, expungedNotes]).toEqual([[guid], [note.guid]]);
  },
);

test('somebody always keeps the notes of a business’s notebook within reach, and can share them', async () => {
  const [ann, ben] = await colleagues();
  const { guid: notebookGuid } = await ann!.note('createNotebook', { notebook: { name: 'Boats' } });
  const user = (longIdentifier: number) => ({ type: TUserIdentityType.QUILLDEX_USERID, longIdentifier });
  const share = (person: string, privilege: number) =>
    ann!.note('createOrUpdateNotebookShares', {
      shareTemplate: { notebookGuid, recipientContacts: [contact(person)], privilege },
    });
  // Removes a person's own share with their own client. The intersection in the type takes
  // undefined out, because elements of the destructured array may be undefined for the compiler.
  const leave = ({ note, person }: typeof ann & {}) =>
    note('manageNotebookShares', { parameters: { notebookGuid, unshares: [user(person.id)] } });
  const [READ, MANAGE] = [0, 5];
  const refused = { errorCode: 3 };
  // The right to manage goes to an address under which nobody has signed in. Such a promise
  // doesn't count, so Ann is still the one person who has the notebook.
  await share('somebody@school.example', MANAGE);
  await expect(leave(ann!), 'alone').rejects.toMatchObject(refused);
  await share(ben!.person.email, READ);
  await expect(leave(ann!), 'the only manager').rejects.toMatchObject(refused);
  // Lowering one's own right would have the same result as leaving, so it is refused too, as is
  // removing everybody in a single call.
  await expect(share(ann!.person.email, READ)).rejects.toMatchObject(refused);
  const all = [user(ann!.person.id), user(ben!.person.id)];
  await expect(
    ann!.note('manageNotebookShares', { parameters: { notebookGuid, unshares: all } }),
  ).rejects.toMatchObject(refused);

  await share(ben!.person.email, MANAGE);
  // Ben opens the share, after which he holds the right to manage himself.
  await ben!.person.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: notebookGuid! });
  const { accounts } = service.service;
  const { business } = accounts.byID(ben!.person.id)!;
  // Ben's share still exists, but he can't act in the business now. He doesn't count as a manager
  // for the time being, so Ann has to stay.
  accounts.update(ben!.person.id, { business: { ...business!, isDeactivated: true } });
  await expect(leave(ann!), 'after the other has left the business').rejects.toMatchObject(refused);
  accounts.update(ben!.person.id, { business });
  await leave(ann!);
  // Once Ann has gone, the rule applies to Ben. Giving up the last share is refused, but deleting
  // the notebook is allowed, because then nothing is left out of reach.
  await expect(leave(ben!)).rejects.toMatchObject(refused);
  // Nobody else needs it.
  await ben!.note('expungeNotebook', { guid: notebookGuid!, updateCount: 0 });
});

// The number is the right that colleagues have before Ann leaves, with null for no colleagues at
// all. The last column names who must be able to manage the notebook and the space afterwards.
test.each([
  ['who writes there', 2, 'ben'],
  ['who has been able to write there for the longest time', 2, 'dan'],
  ['an administrator, before who only reads', 0, 'cora'],
  ['an administrator, if nobody else is there', null, 'cora'],
])('when its last manager leaves the business, %s takes over', async (_, right, heir) => {
  const { accounts } = service.service;
  const [ann, ben, cora, dan] = await Promise.all(
    ['ann', 'ben', 'cora', 'dan'].map(async (name) => {
      const person = await service.signIn(`${name}@example.com`);
      const role = name === 'cora' ? TBusinessUserRole.ADMIN : TBusinessUserRole.NORMAL;
      joinBusiness(accounts, person.id, { id: 7, name: 'Harbour Works', role });
      const { authenticationToken } = await person.user('authenticateToBusiness');
      return { ...service.withToken(authenticationToken!), id: person.id, email: person.email };
    }),
  );
  const { guid } = await ann!.note('createNotebook', { notebook: { name: 'Boats' } });
  const { workspace } = await ann!.note('createWorkspace', { workspace: { name: 'Quay' } });
  const workspaceGuid = workspace!.guid!;
  // One note lies in the shared notebook and one directly in the space, so both takeovers can be
  // seen in the result.
  for (const notebookGuid of [guid, workspace!.backingNotebookGuid])
    await ann!.note('createNote', { note: { title: 'Oars', notebookGuid } });
  // Decides who gets rights, and in which order. If Dan is to win, he comes before Ben with the
  // same right, so that time alone makes the difference; otherwise it is Ben, or nobody.
  for (const { email, id } of right === null ? [] : heir === 'dan' ? [dan!, ben!] : [ben!]) {
    // Turns the row's number into a privilege: 2 becomes 1, and 0 stays 0. For the space below, 2
    // stays 2 and 0 becomes 1, so the person who only reads has a membership there as well.
    await ann!.note('createOrUpdateNotebookShares', {
      shareTemplate: { notebookGuid: guid, recipientContacts: [contact(email)], privilege: right && 1 },
    });
    const invitationsToCreate = [{ common: { recipientId: id }, privilege: right || 1 }];
    await ann!.note('manageWorkspaceSharing', { request: { workspaceGuid, invitationsToCreate } });
    // The next one comes at another time.
    await sleep(2);
  }
  const { business } = accounts.byID(ann!.id)!;
  // Ann doesn't hand anything over. Her being deactivated is the whole cause of the change that
  // follows.
  accounts.update(ann!.id, { business: { ...business!, isDeactivated: true } });

  const next = { ben, cora, dan }[heir]!;
  // Sharing the notebook and changing the type of the space both need the right to manage, so
  // these two calls succeed only if the expected person has taken over.
  await next.note('createOrUpdateNotebookShares', {
    shareTemplate: { notebookGuid: guid, recipientContacts: [contact('new@example.com')], privilege: 0 },
  });
  await next.note('updateWorkspace', { workspace: { guid: workspaceGuid, workspaceType: 2 } });
  // Cora sees the two notes if she is the heir. Otherwise her role as administrator must not show
  // her what colleagues keep between them.
  expect(titles(await changes(cora!))).toEqual(heir === 'cora' ? ['Oars', 'Oars'] : []);
});

test('a business keeps a notebook that is left to somebody from outside', async () => {
  const [ann, ben] = await colleagues();
  const gus = await service.signIn('gus@example.com');
  const { guid: notebookGuid } = await ann!.note('createNotebook', { notebook: { name: 'Boats' } });
  const share = (by: Pick<TestPerson, 'note'>, { email }: { email: string }, privilege: number) =>
    by.note('createOrUpdateNotebookShares', {
      shareTemplate: { notebookGuid, recipientContacts: [contact(email)], privilege },
    });
  await share(ann!, ben!.person, 0);
  // Gus has an account but doesn't belong to the business. Ben, who does, can just read at this
  // point.
  await share(ann!, gus, 4);
  await gus.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: notebookGuid! });
  const unshares = [{ type: TUserIdentityType.QUILLDEX_USERID, longIdentifier: ann!.person.id }];
  await ann!.note('manageNotebookShares', { parameters: { notebookGuid, unshares } });
  // Ann was allowed to leave, and Ben can now share the notebook although he was given privilege
  // 0. The right to manage has gone to somebody inside the business and not to Gus alone.
  await share(ben!, { email: 'new@example.com' }, 0);
});

test.each([
  ['deleted', true],
  ['closed to them', false],
])(
  'who comes back to a business has a notebook of their own, also if the first was taken over and %s',
  async (_, isDeleted) => {
    const [ann, ben] = await colleagues();
    const { accounts } = service.service;
    // Merges the given fields into the stored business entry, so that a change of role doesn't
    // lose the id, and a deactivation doesn't lose the role.
    const setRole = (id: number, more: object) =>
      accounts.update(id, { business: { ...accounts.byID(id)!.business!, ...more } });
    // Makes Ben the administrator, so that he is the one who takes over Ann's notebooks when she
    // is deactivated.
    setRole(ben!.person.id, { role: TBusinessUserRole.ADMIN });
    // Without a notebook given, the note goes to Ann's default one. That is the notebook which
    // will be deleted, or closed to her, while she is away.
    const { notebookGuid } = await ann!.note('createNote', { note: { title: 'Oars' } });
    await ann!.note('createNotebook', { notebook: { name: 'Boats' } });
    setRole(ann!.person.id, { isDeactivated: true });
    const unshares = [{ type: TUserIdentityType.QUILLDEX_USERID, longIdentifier: ann!.person.id }];
    if (isDeleted) await ben!.note('expungeNotebook', { guid: notebookGuid!, updateCount: 0 });
    else await ben!.note('manageNotebookShares', { parameters: { notebookGuid, unshares } });
    setRole(ann!.person.id, { isDeactivated: false });
    const made = await ann!.note('createNote', { note: { title: 'Sails' } });
    // The new note again names no notebook. It must not go to the former default, which either no
    // longer exists or is out of Ann's reach.
    expect(made.notebookGuid).not.toBe(notebookGuid);
    expect(await ann!.note('getNote', { guid: made.guid! })).toMatchObject({ title: 'Sails' });
    // The notebook has to be really hers. If the note had gone to one that Ben took over, he could
    // read it here.
    await expect(ben!.note('getNote', { guid: made.guid! })).rejects.toThrow();
  },
);

test('a space that has too many pins can lose them one by one', async () => {
  const [ann] = await colleagues();
  const { workspace } = await ann!.note('createWorkspace', { workspace: { name: 'Quay' } });
  const workspaceGuid = workspace!.guid!;
  const pinTo = (place: number) => ({
    workspaceGuid,
    guid: `pin-${place}`,
    entityType: TPinnedEntityType.EXTERNAL,
    entityUri: `https://harbour.example/${place}`,
  });
  // The library of a business is stored under the negated business id: colleagues join the
  // business 7, so theirs is -7.
  const library = service.service.library(-7);
  // Writes 102 pins straight into the library, because the ordinary request would refuse that
  // many.
  library.commit(() =>
    library.put(
      'pins',
      workspaceGuid,
      Array.from({ length: 102 }, (_, i) => pinTo(i)),
    ),
  );
  const change = (toBePinnedContentList: object[], toBeUnpinnedContentList: object[]) =>
    ann!.utility('updateContentOfPinnedWidget', {
      workspaceGuid,
      toBePinnedContentList,
      toBeUnpinnedContentList,
    });
  // 102 less one is 101, still too many for a new pin, as the last line shows. Removing has to
  // work all the same, or such a space could not get back below the limit.
  await change([], [pinTo(0)]);
  expect(await ann!.utility('listPinnedContent', { workspaceGuid })).toHaveLength(101);
  await expect(change([pinTo(200)], [])).rejects.toMatchObject({ parameter: 'PinnedContent' });
});

test('who asks for access to a space is announced to those who manage it, until they are invited', async () => {
  const [ann, ben] = await colleagues();
  const workspaceType = TWorkspaceType.DISCOVERABLE;
  const { workspace } = await ann!.note('createWorkspace', { workspace: { name: 'Quay', workspaceType } });
  const workspaceGuid = workspace!.guid!;
  const mail = async () => (await service.withToken('').get('/mail')).text();
  // A discoverable space can be seen but not simply joined, and so there is a request for access.
  await expect(ben!.note('joinWorkspace', { workspaceGuid })).rejects.toMatchObject({ errorCode: 3 });
  await ben!.utility('requestAccessToWorkspace', { workspaceGuid });
  expect(await mail()).toMatch(/To ann@.*\(ben@example.com\) asks for access to the space “Quay”/);

  const common = { recipientId: ben!.person.id };
  const invitationsToCreate = [{ common, privilege: 1 }];
  // The invitation answers the request, so the announcement has to disappear from the mail without
  // anybody dismissing it.
  await ann!.note('manageWorkspaceSharing', { request: { workspaceGuid, invitationsToCreate } });
  expect(await mail()).not.toContain('asks for access');
});

test('who may share what lies in somebody else’s notebook can write an invitation to a single note', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const book = await ann.note('createNotebook', { notebook: { name: 'Trips' } });
  const make = (notebookGuid?: string | null) =>
    ann.note('createNote', { note: { title: 'Ferry', notebookGuid } });
  const [inside, outside] = [await make(book.guid), await make()];
  const participants = [contact('new@example.com')];
  const share = (noteGuid?: string | null) => ({
    request: { noteGuid, recipientContacts: participants, privilege: 0 },
  });
  // Privilege 4 is what allows Ben to pass on notes from Ann's notebook. Without it, sharing the
  // inner note below would not be his to do.
  const shareTemplate = { notebookGuid: book.guid, recipientContacts: [contact(ben.email)], privilege: 4 };
  const { matchingShares } = await ann.note('createOrUpdateNotebookShares', { shareTemplate });
  const { authenticationToken } = await ben.note('authenticateToSharedNotebook', {
    shareKeyOrGlobalId: matchingShares![0]!.globalId,
  });
  await service.withToken(authenticationToken!).note('createOrUpdateSharedNotes', share(inside.guid));
  // The other note is shared with the same recipient too, by Ann. The recipient may see both
  // notes, so the difference between the two invitations lies with Ben alone.
  await ann.note('createOrUpdateSharedNotes', share(outside.guid));
  // Uses Ben's personal client, since messages don't go through the token of the share. The
  // service has to find out by itself that he may share this note.
  const invite = (guid?: string | null) => {
    const attachments = [{ type: TMessageAttachmentType.NOTE, title: 'Ferry', guid }];
    return ben.message('createMessageThread', { spec: { message: { body: '', attachments }, participants } });
  };
  await expect(invite(outside.guid)).rejects.toMatchObject({ identifier: 'MessageAttachment.guid' });
  expect((await invite(inside.guid)).messageThreadId).toBeTruthy();
});

test('a note that was deleted for good is no longer offered', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const { guid } = await ann.note('createNote', { note: { title: 'Tides' } });
  const participants = [contact(ben.email)];
  const request = { noteGuid: guid, recipientContacts: participants, privilege: 0 };
  await ann.note('createOrUpdateSharedNotes', { request });
  const attachments = [{ type: TMessageAttachmentType.NOTE, title: 'Tides', guid }];
  await ann.message('createMessageThread', { spec: { message: { body: '', attachments }, participants } });
  // Reduces each message to whether its attachment still has an address at which the note can be
  // opened. The message itself stays in the conversation in either case.
  const offers = async () =>
    (await ben.message('getMessageSyncChunk', { filter: {} })).messages!.map(
      (message) => !!message.attachments![0]!.noteStoreUrl,
    );
  expect(await offers()).toEqual([true]);
  await ann.note('expungeNotes', { guids: [guid!] });
  expect(await offers()).toEqual([false]);
});

test('an invitation comes again once it is accepted, but not as the latest message', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const { guid } = await ann.note('createNote', { note: { title: 'Tides' } });
  const participants = [contact(ben.email)];
  const request = { noteGuid: guid, recipientContacts: participants, privilege: 0 };
  await ann.note('createOrUpdateSharedNotes', { request });
  const attachments = [{ type: TMessageAttachmentType.NOTE, title: 'Tides', guid }];
  const spec = { message: { body: '', attachments }, participants };
  const { messageThreadId } = await ann.message('createMessageThread', { spec });
  // A later message, so that the invitation isn't the newest one when it is sent again.
  await ann.message('sendMessageToThread', { message: { messageThreadId, body: 'When?' } });
  const news = (afterEventId: number) => ben.message('getMessageSyncChunk', { filter: { afterEventId } });
  const { chunkMaxEventId } = await news(0);
  // Opening the note is what counts as accepting the invitation.
  await ben.note('authenticateToNote', { guid });
  const { messages } = await news(chunkMaxEventId!);
  // The invitation is repeated so that devices learn that it was accepted. The last message
  // follows it again, although Ben already had it, and so stays the latest of the thread.
  expect(messages).toMatchObject([{ attachments: [{ isAccepted: true }] }, { body: 'When?' }]);
});

test('who has left the business is no longer offered what colleagues have shared, until they come back', async () => {
  const [ann, ben] = await colleagues();
  const { accounts } = service.service;
  const { id, email } = ben!.person;
  const { guid } = await ann!.note('createNotebook', { notebook: { name: 'Boats' } });
  const participants = [contact(email)];
  const shareTemplate = { notebookGuid: guid, recipientContacts: participants, privilege: 0 };
  await ann!.note('createOrUpdateNotebookShares', { shareTemplate });
  const attachments = [{ type: TMessageAttachmentType.NOTEBOOK, title: 'Boats', guid }];
  const spec = { message: { body: '', attachments }, participants };
  await ann!.person.message('createMessageThread', { spec });
  let afterEventId = 0;
  // Moves the starting point forward with each call, so a result holds just what was sent since
  // the last one. That the same invitation appears three times means it is sent again when Ben
  // leaves and when he returns.
  const news = async () => {
    const chunk = await ben!.person.message('getMessageSyncChunk', { filter: { afterEventId } });
    afterEventId = chunk.chunkMaxEventId!;
    return chunk.messages!.map((message) => !!message.attachments![0]!.noteStoreUrl);
  };
  expect(await news()).toEqual([true]);
  const { business } = accounts.byID(id)!;
  accounts.update(id, { business: { ...business!, isDeactivated: true } });
  expect(await news()).toEqual([false]);
  // Putting back the entry from before the deactivation stands for the return. The share was not
  // made anew, so the offer has to revive by itself.
  accounts.update(id, { business });
  expect(await news()).toEqual([true]);
});

test('invitations and copies of notes can be read where mail is shown, with the way to the note', async () => {
  const ann = await service.signIn();
  const { guid } = await ann.note('createNote', {
    note: {
      title: 'Tides',
      content: '<qd-note><div><qd-todo checked="true"/>High at noon</div></qd-note>',
    },
  });
  const participants = [contact('new@example.com')];
  const invite = (id = guid) => {
    const attachments = [{ type: TMessageAttachmentType.NOTE, title: 'Tides', guid: id }];
    // The body contains escaped text of three kinds: a word in angle brackets, an escaped
    // ampersand, and a line break. In the mail the first two must remain plain text, and just the
    // line break becomes a real one.
    const message = { body: '<msg>Bring &lt;rope&gt; &amp;amp; tea&lt;br/&gt;Ann</msg>', attachments };
    return ann.message('createMessageThread', { spec: { message, participants } });
  };
  // An id comes into the letter, so it is one of a note that these people may see.
  await expect(invite()).rejects.toMatchObject({ identifier: 'MessageAttachment.guid' });
  await ann.note('createOrUpdateSharedNotes', {
    request: { noteGuid: guid, recipientContacts: participants, privilege: 0 },
  });
  // With anything added to the guid, the request fails over its form and not over rights: the
  // error names a parameter, where the one before named an unknown identifier.
  await expect(invite(`${guid}"><b>`)).rejects.toMatchObject({ parameter: 'MessageAttachment.guid' });
  await invite();
  const copyTo = (address: string) =>
    ann.note('sendNoteByEmail', { parameters: { guid, toAddresses: [address] } });
  await copyTo('old@example.com');
  // One address with a comma at the end is refused as a whole, so a single entry can't turn into a
  // list of recipients.
  await expect(copyTo('old@example.com,')).rejects.toMatchObject({
    parameter: 'NoteEmailParameters.toAddresses',
  });
  const read = async () => (await service.withToken('').get('/mail')).text();
  const mail = await read();
  expect(mail).toContain('Bring &lt;rope&gt; &amp;amp; tea<br>Ann');
  expect(mail).toMatch(new RegExp(`nl/\\d+/${guid}`));
  // The task in the note becomes a ticked checkbox that can't be changed, as a letter has no way
  // back to the note.
  expect(mail).toMatch(/To old@example.com:.*<input type="checkbox" disabled checked>High at noon/);
  // The repeated phrase has 14 characters, so 8000 of them make 112,000. That is too long for a
  // letter, and the closing words lie beyond the cut.
  const content = `<qd-note>${'High and low. '.repeat(8000)}The end.</qd-note>`;
  await ann.note('updateNote', { note: { guid, title: 'Tides', content } });
  await copyTo('old@example.com');
  // Finds both phrases wherever they occur in the mail. One match means that the long letter was
  // cut and says so, and that the short one sent before carries no such remark.
  expect((await read()).match(/The end|The rest of this note/g)).toEqual(['The rest of this note']);
});

test('what somebody writes who was blocked reaches only the others of a conversation', async () => {
  const [ann, ben, cora] = await Promise.all(
    ['ann', 'ben', 'cora'].map((name) => service.signIn(`${name}@example.com`)),
  );
  const { messageThreadId } = await ann!.message('createMessageThread', {
    spec: { message: { body: 'Lunch?' }, participants: [ben!, cora!].map(({ email }) => contact(email)) },
  });
  const say = (person: TestPerson, body: string) =>
    person.message('sendMessageToThread', { message: { messageThreadId, body } });
  // Cora blocks Ben after the conversation has begun, so the thread stays common to the three, and
  // the message alone has to be held back from her.
  await cora!.message('updateBlockStatus', { userId: ben!.id, blockStatus: true });
  await say(ben!, 'Not with Cora');
  // Looks at the three ways in which a message could show: in the sync, in the preview of the
  // thread, and in the search. An empty query finds every message that the person may see.
  const seen = async (person: TestPerson) => {
    const { messages, threads } = await person.message('getMessageSyncChunk', {
      filter: { afterEventId: 0 },
    });
    const { messages: found } = await person.message('findMessages', { filter: { query: '' } });
    return [messages!.map(({ body }) => body), threads![0]!.messageThread!.snippet, found!.length];
  };
  const whole = [['Lunch?', 'Not with Cora'], 'Not with Cora', 2];
  // Ben gets the same view as Ann, so nothing tells him that his message didn't reach Cora.
  expect([await seen(ann!), await seen(ben!), await seen(cora!)]).toEqual([
    whole,
    whole,
    [['Lunch?'], 'Lunch?', 1],
  ]);
  await say(ann!, 'At one');
  // Later messages by others reach Cora as usual. The thread holds three by now, but she sees and
  // finds two, without a gap being mentioned.
  expect(await seen(cora!)).toEqual([['Lunch?', 'At one'], 'At one', 2]);
});

test('messages reach everybody of a thread once, and nobody else', async () => {
  const ann = await service.signIn();
  const ben = await service.signIn('ben@example.com');
  const cora = await service.signIn('cora@example.com');
  const news = (person: TestPerson, afterEventId = 0) =>
    person.message('getMessageSyncChunk', { filter: { afterEventId } });
  const { messageThreadId } = await ann.message('createMessageThread', {
    spec: { message: { body: '<msg>Lunch?</msg>' }, participants: [contact(ben.email)] },
  });
  const first = await news(ben);
  expect(first.messages).toMatchObject([{ body: '<msg>Lunch?</msg>', senderId: ann.id, messageThreadId }]);
  // Ben receives the identities of both people in the thread, his own included, so that the ids in
  // the messages can be given names.
  expect(first.identities!.map(({ userId }) => userId).sort()).toEqual([ann.id, ben.id]);
  expect(first.threads).toMatchObject([{ messageThread: { id: messageThreadId, snippet: 'Lunch?' } }]);
  // Asking again with nothing new must return the same chunkMaxEventId. If it fell back, the
  // device would fetch everything once more.
  const nothing = await news(ben, first.chunkMaxEventId!);
  expect(nothing).toMatchObject({ chunkMaxEventId: first.chunkMaxEventId, messages: [], threads: [] });
  expect((await news(cora)).messages).toEqual([]);
  const intrusion = { message: { messageThreadId: messageThreadId!, body: '<msg>Me too</msg>' } };
  // Cora knows the id of the thread but takes no part in it. She is told that it is unknown, which
  // doesn't confirm that it exists.
  await expect(cora.message('sendMessageToThread', intrusion)).rejects.toMatchObject({
    identifier: 'MessageThread.id',
  });

  const answer = await ben.message('sendMessageToThread', {
    message: { messageThreadId: messageThreadId!, body: '<msg>One o’clock</msg>' },
  });
  // Moves Ann's reading mark to Ben's answer. Her next sync shows it on the thread, so that her
  // other devices can follow.
  await ann.message('updateReadStatus', { threadId: messageThreadId!, messageId: answer.id! });
  expect((await news(ann)).threads).toMatchObject([{ lastReadMessageId: answer.id }]);
  await ben.message('updateBlockStatus', { userId: ann.id, blockStatus: true });
  // The reasons stand in the order of the contacts: 2 for Ben, who has just blocked Ann, and 0 for
  // the two that aren't valid addresses. The comma after the last one is enough to make it
  // invalid.
  await expect(
    ann.message('validateRecipients', {
      contacts: [contact(ben.email), contact('no address'), contact('cora@example.com,')],
    }),
  ).rejects.toMatchObject({ reasons: [2, 0, 0] });
});
