/*
 * Lets several devices of one user work against a service that runs inside the test, and checks
 * that nothing is lost, doubled or brought back when answers get lost or when two devices change
 * the same thing. `run` makes a change on a device, `push` sends what is waiting there and `pull`
 * downloads, so the order of these calls decides who knows what at which moment. Faults are set on
 * the service's switches for the next call of a method: `before` breaks off ahead of the change,
 * `after` loses only the answer. The results are read from the service's own tables and from the
 * devices.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import type { UserRecord } from '../../noteservice/accounts/accounts';
import type { NoteRecord } from '../../noteservice/library';
import { NoteAttributes, QDRSErrorCode, QDRSUserException } from '../../protocol/service';
import { type TestDevice, type TestService, testDevice, testService, trc } from '../../test/device';
import { type CoreEntityType, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { NodeRecord } from '../contracts/graph';
import { threadID } from './message';
import { addNewIdentity } from './people';
import { PromotionConverter } from './promotion';
import { profileRef } from './shared';
import { ThreadConverter } from './thread';

/**
 * Shared by the whole file. The tests keep out of each other's way because `pair` makes a new user
 * each time.
 */
let service: TestService;
beforeAll(async () => {
  service = await testService();
});
afterAll(() => service.close());
// A fault that was set but never met would otherwise hit a later test, which uses the same
// service.
afterEach(() => service.service.switches.clear());

/**
 * One block for each word, so a text made by adding a word differs from the one before it, and the
 * words show whose edit has survived.
 */
const text = (...words: string[]) =>
  `<qd-note>${words.map((word) => `<div>${word}</div>`).join('')}</qd-note>`;

/**
 * Both devices start with the note “Plan”, which the service has too. `notes` reads the service's
 * table anew at each call and includes notes in the trash, so a list of one note also proves that
 * no copy was made.
 */
async function pair() {
  const user = service.newUser();
  const a = await testDevice(service, user);
  const b = await testDevice(service, user);
  const note = await a.run('noteCreate', { label: 'Plan', noteContent: text('start') });
  await a.push();
  await b.pull();
  const library = service.service.library(user);
  const notes = () => [...library.table<NoteRecord>('note').values()];
  return { user, a, b, note, library, notes };
}
/** What the editor sends: the text, and the one that it was made from. */
const edit = (device: TestDevice, note: string, before: string, after: string) =>
  device.run('noteSetContent', { note, noteContent: after, prevNoteHash: md5(before) });

test('an edit made over an older text leaves the newer one as a note of its own', async () => {
  const { a, b, note, notes } = await pair();
  await edit(a, note, text('start'), text('start', 'from-a'));
  // This edit still gives the hash of “start” as its source, although A's text reaches the service
  // first. That mismatch is what makes it a conflict.
  await edit(b, note, text('start'), text('start', 'from-b'));
  await a.push();
  await b.push();
  await b.push();
  expect(
    notes()
      .map(({ content }) => content)
      .sort(),
  ).toEqual([text('start', 'from-a'), text('start', 'from-b')]);
  // The text that arrived first moves into the copy, and the one sent later keeps the note and its
  // id. The copy names the note that it came from.
  const copy = notes().find(({ guid }) => guid !== note)!;
  expect(copy).toMatchObject({
    content: text('start', 'from-a'),
    attributes: { conflictSourceNoteGuid: note },
  });
  expect(await b.at('Note', note, 'x')).toEqual([]);
  await a.pull();
  expect((await a.all('Note')).length).toBe(2);
});

test.each(['before', 'after'] as const)(
  'a connection that breaks %s the change makes nothing twice',
  async (drop) => {
    const { a, b, note, notes } = await pair();
    // Each of these methods fails once. With `before` the change has to be sent again, with
    // `after` it must be recognised as done already.
    for (const method of [
      'createNote',
      'createNotebook',
      'createTag',
      'createSearch',
      'updateNoteIfUsnMatches',
    ])
      service.service.switches.next(method, { drop });
    const tag = await a.run('tagCreate', { name: 'red' });
    const notebook = await a.run('notebookCreate', { label: 'Work' });
    const made = await a.run('noteCreate', {
      label: 'New',
      noteContent: text('new'),
      container: notebook,
      tags: [tag],
    });
    await edit(a, note, text('start'), text('start', 'more'));
    // More rounds than there are faults, since a push may get no further than the next broken
    // call.
    for (let i = 0; i < 8; i++) await a.push();
    expect(a.engine.pending).toEqual([]);
    expect(a.engine.refused).toEqual([]);
    expect(
      notes()
        .map(({ title }) => title)
        .sort(),
    ).toEqual(['New', 'Plan']);
    await b.pull();
    // The tag has the id that device A gave it, before the service had heard of it. A second try
    // therefore names the same tag and can't make another.
    expect((await b.all('Tag')).map(({ id, label }) => [id, label])).toEqual([[tag, 'red']]);
    expect((await b.all('Notebook')).map(({ label }) => label).sort()).toEqual(['My notebook', 'Work']);
    expect(await b.get('Note', made)).toMatchObject({ label: 'New' });
  },
);

test('a note and a title that have arrived aren’t refused when they are sent again', async () => {
  const { a, note, notes } = await pair();
  const tag = await a.run('tagCreate', { name: 'red' });
  await a.push();
  const { switches } = service.service;
  const exception = new QDRSUserException({ errorCode: QDRSErrorCode.QUOTA_REACHED });
  // The first call of each method arrives but its answer is lost, and the second is refused for
  // lack of space. The refusal must not count, because what it refuses is there already.
  for (const method of ['createNote', 'updateNoteIfUsnMatches'])
    for (const trouble of [{ drop: 'after' } as const, { exception }]) switches.next(method, trouble);
  await a.run('noteSetLabel', { note, label: 'Trip' });
  const made = await a.run('noteCreate', { label: 'New', noteContent: text('new') });
  await a.run('tagAddNote', { note: made, tag });
  for (let i = 0; i < 4; i++) await a.push();
  expect(notes().find(({ guid }) => guid === note)?.title).toBe('Trip');
  expect([a.engine.pending, a.engine.refused]).toEqual([[], []]);
  // The tag was put on the note while its creation was still waiting, and must not get lost on the
  // way through both troubles.
  expect(notes().find(({ guid }) => guid === made)?.tagGuids).toEqual([tag]);
});

test('a note that has arrived in a space isn’t taken for deleted when it is sent again', async () => {
  const { a, library, notes } = await pair();
  // Puts the default notebook, and with it the new note, into a space.
  library.commit(() => library.putNotebook({ ...library.defaultNotebook, backs: 'space' }));
  service.service.switches.next('createNote', { drop: 'after' });
  const made = await a.run('noteCreate', { label: 'New', noteContent: text('new') });
  await a.push();
  await a.pull();
  // Somebody changes the title after the note has arrived, but before the device tries again.
  // Sending the whole note once more would put “New” back over “Newer”.
  library.updateNote({ guid: made, title: 'Newer' });
  await a.push();
  expect([a.engine.pending, a.engine.refused]).toEqual([[], []]);
  expect(notes().map(({ title }) => title)).toEqual(['Plan', 'Newer']);
  expect(await a.get('Note', made)).not.toBeNull();
});

test('a place that was taken off a note is gone for others, with its name', async () => {
  const { a, note, notes } = await pair();
  await a.run('noteSetLocation', { note, latitude: 50, longitude: 10, altitude: 0 });
  await a.run('noteSetPlaceName', { note, placeName: 'Home' });
  await a.push();
  expect(notes()[0]!.attributes).toMatchObject({ latitude: 50, placeName: 'Home' });
  // Without coordinates the mutator takes the place off. Nobody asks for the name to go, yet it
  // has to go along, since it would otherwise name a place that the note no longer has.
  await a.run('noteSetLocation', { note });
  await a.push();
  // A field that is null passes as well as one that is absent, because `expect.anything()` matches
  // neither null nor undefined.
  for (const field of ['latitude', 'longitude', 'altitude', 'placeName'])
    expect(notes()[0]!.attributes).not.toHaveProperty(field, expect.anything());
});

test.each([
  // Only newer versions of the app know this field.
  ['Trip', { mood: 'calm' }],
  ['', {}],
])('the new title “%s” clears no other field of the note', async (label, more) => {
  const { a, note, library, notes } = await pair();
  // The service works out two of these when a note is read, and the third is about its title.
  const { lastEditedBy: _, shareDate: __, noteTitleQuality: ___, ...fields } = NoteAttributes;
  // One value for each type that a field can have. The fields come from the protocol's own table,
  // so one that is added there is covered here too if its type is in this list.
  const values: Partial<Record<string, unknown>> = { string: 'abc', bool: true, double: 1, i32: 1, i64: 1 };
  const given = Object.entries(fields).map(([name, [, type]]) => [name, values[String(type)]]);
  const all = { ...Object.fromEntries(given), ...more };
  const { attributes } = library.updateNote({ guid: note, attributes: all });
  // The device learns the full attributes first, and then changes nothing but the title.
  await a.pull();
  await a.run('noteSetLabel', { note, label, untitledNoteLabel: 'Untitled' });
  await a.push();
  // Compared with what the service itself returned for the update, so a single attribute that got
  // dropped or changed on the way fails the test. An empty title becomes the given “Untitled”.
  expect(notes()[0]).toMatchObject({ title: label || 'Untitled', attributes });
});

test('typing on after a lost answer is no conflict', async () => {
  const { a, note, notes } = await pair();
  // The service has “one” from here on, but the device doesn't know that. The texts typed
  // afterwards are built on “one”, so the service's text must be recognised as the device's own
  // and not as somebody else's.
  service.service.switches.next('updateNoteIfUsnMatches', { drop: 'after' });
  await edit(a, note, text('start'), text('start', 'one'));
  await a.push();
  await edit(a, note, text('start', 'one'), text('start', 'one', 'two'));
  // After a restart, the earlier try has to be known from what the device has stored.
  await a.restart();
  await edit(a, note, text('start', 'one', 'two'), text('start', 'one', 'two', 'three'));
  await a.push();
  await a.push();
  expect(notes().map(({ content }) => content)).toEqual([text('start', 'one', 'two', 'three')]);
});

test.each([true, false])(
  'what another device has written on a text whose answer got lost stays in the note (seen: %s)',
  async (isSeen) => {
    const { a, b, note, notes } = await pair();
    // A's “one” arrives without an answer, and B goes on writing from it. When A asks again, its
    // older text must neither replace “one two” nor be saved as a conflict.
    service.service.switches.next('updateNoteIfUsnMatches', { drop: 'after' });
    await edit(a, note, text('start'), text('start', 'one'));
    await a.push();
    await b.pull();
    await edit(b, note, text('start', 'one'), text('start', 'one', 'two'));
    await b.push();
    // If A has downloaded B's text, it can tell from its own store that the note went on.
    // Otherwise it finds out only when it sends.
    if (isSeen) await a.pull();
    await a.restart();
    await a.push();
    expect(notes().map(({ content }) => content)).toEqual([text('start', 'one', 'two')]);
    expect([a.engine.pending, a.engine.refused]).toEqual([[], []]);
  },
);

/**
 * A mutator with its parameters, in which the names from `household` stand for ids that exist only
 * once the test runs.
 */
type Run = [mutator: string, params: Record<string, string | boolean | string[]>];
/** Two devices that have nodes of every kind. `run` replaces the names in a mutator's parameters by their `ids`. */
async function household() {
  const { user, a, b, note, library } = await pair();
  const { accounts, journal, messages } = service.service;
  const [own, friend] = [user, service.newUser()].map((id) => accounts.byID(id)!) as [UserRecord, UserRecord];
  const work = await a.run('notebookCreate', { label: 'Work' });
  const red = await a.run('tagCreate', { name: 'red' });
  const old = await a.run('savedSearchCreate', { label: 'Old', query: 'plan' });
  await a.run('shortcutCreate', { source: old, weight: 'a' });
  const jobs = await a.run('stackCreate', { name: 'Jobs', notebook: work });
  await a.push();
  // The invitation does two things for the tests: it makes the membership that `reader` means, and
  // a thread between the two people.
  await a.command('notebookInvite', { notebook: work, privilege: 'READ', emails: [friend.email] });
  const messageThreadId = messages.threadsOf(own).threads[0]!.messageThread!.id!;
  // The friend's reply gives the thread a message that the user has not written, so there is
  // something to mark as read.
  messages.send(friend, { messageThreadId, body: '<msg>Thanks</msg>' });
  const data = new TextEncoder().encode('file');
  const file = library.addResource({ noteGuid: note, seed: 'f', data, mime: 'text/plain', attributes: {} });
  const { threads, identities } = messages.threadsOf(own);
  for (const device of [a, b]) {
    await device.pull();
    // Identities, the thread and the promotion are handed to the converters directly, on both
    // devices alike.
    await device.convert(async (params) => {
      const known = [trc(), params, PERSONAL_USER_CONTEXT] as const;
      for (const identity of identities) await addNewIdentity(...known, identity);
      await ThreadConverter.convertFromService(...known, threads[0]!);
      await PromotionConverter.convertFromService(...known, { promotionId: 'p' });
    });
  }
  const ids: Record<string, string> = {
    home: library.defaultNotebook.guid!,
    ...{ work, red, old, jobs, note },
    file: file.guid,
    friend: profileRef(friend.id).id,
    reader: (await a.all('Membership'))[0]!.id,
    talk: `Thread:${messageThreadId}`,
    toOld: `Shortcut:${old}`,
    toRed: `Shortcut:${red}`,
  };
  const run = (device: TestDevice, [mutator, params]: Run) => {
    // A value that is no key of `ids` goes through as it is. A label must therefore not be one of
    // these names: a notebook labelled `red` would get the tag's id as its label.
    const given = Object.entries(params).map(([name, value]) => [name, ids[String(value)] ?? value]);
    return device.run(mutator, Object.fromEntries(given));
  };
  // The tables in which the changes below leave a trace, of the library as well as of the journal.
  // `state` lists their entries at the time of the call, so that two moments can be compared.
  const tables = [
    ...['note', 'notebook', 'tag', 'search', 'share', 'preferences', 'resource'].map((name) =>
      library.table(name),
    ),
    ...['blocked', `promotions:${user}`, 'messages', `threads:${user}`].map((name) => journal.table(name)),
  ];
  return { a, b, ids, run, state: () => tables.map((table) => [...table]) };
}

// Each row has the method whose answer gets lost, the change that A makes with it, and a later
// change by B. Where the second undoes or replaces the first, a blind repeat would show: if A
// moves the note to `work` and B moves it back to `home`, it must end in `home`. Where the second
// is about something else, A's change must hold. `made` stands for what the first change has
// created.
test.each<[method: string, first: Run, later: Run]>([
  [
    'updateNoteIfUsnMatches',
    ['noteSetLabel', { note: 'note', label: 'First' }],
    ['noteSetLabel', { note: 'note', label: 'Second' }],
  ],
  [
    'updateNoteIfUsnMatches',
    ['noteMoveInternal', { note: 'note', targetContainer: 'work' }],
    ['noteMoveInternal', { note: 'note', targetContainer: 'home' }],
  ],
  [
    'updateNoteIfUsnMatches',
    ['tagAddNote', { note: 'note', tag: 'red' }],
    ['tagRemoveNote', { note: 'note', tag: 'red' }],
  ],
  ['updateNoteIfUsnMatches', ['noteDelete', { note: 'note' }], ['noteRestore', { note: 'note' }]],
  // These would be refused now, had they not arrived before.
  ...[
    ['noteSetLabel', { note: 'note', label: 'First' }] as Run,
    ['tagAddNote', { note: 'note', tag: 'red' }] as Run,
  ].map((first): [string, Run, Run] => ['updateNoteIfUsnMatches', first, ['noteDelete', { note: 'note' }]]),
  [
    'updateNotebookWithResultSpec',
    ['notebookSetAsDefault', { notebook: 'work' }],
    ['noteSetLabel', { note: 'note', label: 'Second' }],
  ],
  [
    'updateNotebookWithResultSpec',
    ['stackCreate', { name: 'New', notebook: 'home' }],
    ['stackDelete', { stack: 'Stack:New' }],
  ],
  [
    'renameNotebook',
    ['notebookRename', { notebook: 'work', label: 'First' }],
    ['notebookRename', { notebook: 'work', label: 'Second' }],
  ],
  [
    'updateNotebookWithResultSpec',
    ['notebookSetAsDefault', { notebook: 'work' }],
    ['notebookSetAsDefault', { notebook: 'home' }],
  ],
  [
    'updateNotebookWithResultSpec',
    ['stackDelete', { stack: 'jobs' }],
    ['stackCreate', { name: 'Jobs', notebook: 'home' }],
  ],
  [
    'updateTag',
    ['tagSetName', { tag: 'red', name: 'First' }],
    ['tagSetName', { tag: 'red', name: 'Second' }],
  ],
  [
    'updateSearch',
    ['savedSearchSetLabel', { search: 'old', label: 'First' }],
    ['savedSearchSetLabel', { search: 'old', label: 'Second' }],
  ],
  [
    'manageNotebookShares',
    ['membershipUpdatePrivilege', { membership: 'reader', privilege: 'EDIT' }],
    ['membershipUpdatePrivilege', { membership: 'reader', privilege: 'MANAGE' }],
  ],
  [
    'updatePreferences',
    ['shortcutCreate', { source: 'red', weight: 'b' }],
    ['shortcutRemove', { id: 'toRed' }],
  ],
  [
    'updateBlockStatus',
    ['profileUpdateBlockStatus', { profile: 'friend', blockStatus: true }],
    ['profileUpdateBlockStatus', { profile: 'friend', blockStatus: false }],
  ],
  [
    'updatePreferences',
    ['shortcutRemove', { id: 'toOld' }],
    ['shortcutCreate', { source: 'old', weight: 'b' }],
  ],
  [
    'updateResource',
    ['attachmentSetFileName', { attachmentID: 'file', fileName: 'First' }],
    ['attachmentSetFileName', { attachmentID: 'file', fileName: 'Second' }],
  ],
  [
    'sendMessageToThread',
    ['messageSendToThread', { thread: 'talk', content: 'First' }],
    ['messageSendToThread', { thread: 'talk', content: 'Second' }],
  ],
  [
    'updateReadStatus',
    ['threadUpdateReadStatus', { thread: 'talk' }],
    ['messageSendToThread', { thread: 'talk', content: 'Second' }],
  ],
  [
    'updateDeleteStatus',
    ['threadDelete', { thread: 'talk' }],
    ['messageSendToThread', { thread: 'talk', content: 'Second' }],
  ],
  ['createTag', ['tagCreate', { name: 'blue' }], ['tagDelete', { tag: 'made' }]],
  ['createNotebook', ['notebookCreate', { label: 'New' }], ['notebookDelete', { notebook: 'made' }]],
  [
    'createSearch',
    ['savedSearchCreate', { label: 'New', query: 'x' }],
    ['savedSearchDelete', { search: 'made' }],
  ],
  [
    'createNote',
    ['noteCreate', { label: 'New', noteContent: text('new') }],
    ['noteExpunge', { note: 'made' }],
  ],
  [
    'createNote',
    ['noteCreate', { label: 'New', noteContent: text('new') }],
    ['noteMoveInternal', { note: 'made', targetContainer: 'work' }],
  ],
  [
    'updateNoteIfUsnMatches',
    ['noteCreate', { label: 'New', noteContent: text('new'), attachmentHashes: ['0'.repeat(32)] }],
    ['noteMoveInternal', { note: 'made', targetContainer: 'work' }],
  ],
  [
    'promotionsShown',
    ['promotionMarkShown', { promotion: 'Promotion:p' }],
    ['promotionOptOut', { promotion: 'Promotion:p' }],
  ],
])('a lost answer to %s, %o: the change doesn’t come back over %o', async (method, first, later) => {
  // Runs once with A asking again in ignorance of B's change, and once after A has downloaded it.
  // Each round has its own household.
  for (const isSeen of [false, true]) {
    const { a, b, ids, run, state } = await household();
    service.service.switches.next(method, { drop: 'after' });
    const before = state();
    ids.made = await run(a, first);
    await a.push();
    // Makes sure that the first change did arrive. If it hadn't, nothing could come back, and the
    // rest would prove nothing.
    expect(state()).not.toEqual(before);
    await a.restart();
    // B knows A's change before it makes its own, so the later one is a decision about the first
    // and no conflict.
    await b.pull();
    await run(b, later);
    await b.push();
    // What the service has now is the final word. A's second try must leave every one of these
    // tables as it is.
    const after = state();
    if (isSeen) await a.pull();
    await a.push();
    expect([a.engine.pending, a.engine.refused]).toEqual([[], []]);
    expect(state()).toEqual(after);
    for (const device of [a, b]) await device.pull();
    // The devices must agree with each other as well, and not only leave the service alone: a
    // wrong guess about the lost answer could remain on A's screen.
    for (const type of ['Note', 'Notebook', 'Tag', 'SavedSearch', 'Shortcut', 'Membership'] as const)
      expect((await a.all(type)).map(shown)).toEqual((await b.all(type)).map(shown));
    // Stacks are compared by their ids alone.
    const stacksOf = async (device: TestDevice) => (await device.all('Stack')).map(({ id }) => id).sort();
    expect(await stacksOf(a)).toEqual(await stacksOf(b));
  }
});
/**
 * What has to be the same on both devices. Of the node's own fields only the privilege is
 * compared.
 */
const shown = ({ id, label, version, inputs, outputs, NodeFields }: NodeRecord) => [
  ...[id, label, version, inputs, outputs, NodeFields.privilege],
];

// Here nobody else interferes. The question is whether the device that made the change goes on
// showing it, whether the service has carried it out or not.
test.each<[method: string, change: Run, type: CoreEntityType, id: string, fields: object]>([
  [
    'manageNotebookShares',
    ['membershipUpdatePrivilege', { membership: 'reader', privilege: 'EDIT' }],
    ...(['Membership', 'reader', { privilege: 'EDIT' }] as const),
  ],
  [
    'updateBlockStatus',
    ['profileUpdateBlockStatus', { profile: 'friend', blockStatus: true }],
    ...(['Profile', 'friend', { isBlocked: true }] as const),
  ],
  [
    'updateResource',
    ['attachmentSetFileName', { attachmentID: 'file', fileName: 'New' }],
    ...(['Attachment', 'file', { filename: 'New' }] as const),
  ],
])('without an answer to %s, %o stays on the screen', async (method, change, type, id, fields) => {
  for (const drop of ['before', 'after'] as const) {
    const { a, ids, run } = await household();
    service.service.switches.next(method, { drop });
    await run(a, change);
    // The first push meets the fault, and the second sends the change again.
    for (let i = 0; i < 2; i++) await a.push();
    expect(a.engine.pending).toEqual([]);
    // Read without a pull, so the value comes from the device's own handling of the lost answer.
    expect((await a.get(type, ids[id]!))?.NodeFields).toMatchObject(fields);
  }
});

test('a note stays when the one that was to take its place is deleted before anybody heard of it', async () => {
  const { a, b, note, notes } = await pair();
  service.service.switches.next('createNote', { drop: 'after' });
  // The new note is to replace the old one, which is deleted once the new one is there.
  const more = { sourceNoteID: note, deleteSourceNote: true };
  const made = await a.run('noteCreate', { label: 'Moved', noteContent: text('start'), ...more });
  await a.push();
  await b.pull();
  // B deletes the new note for good, while A still doesn't know that it had arrived. If A now went
  // on to delete the source, the text would be gone altogether.
  await b.run('noteExpunge', { note: made });
  await b.push();
  await a.pull();
  await a.push();
  expect(a.engine.pending).toEqual([]);
  expect(notes().map(({ guid }) => guid)).toEqual([note]);
});

test('a new note whose answer got lost isn’t taken for deleted while the first download has yet to bring it', async () => {
  const { a, note, notes } = await pair();
  service.service.switches.next('createNote', { drop: 'after' });
  const more = { sourceNoteID: note, deleteSourceNote: true };
  const made = await a.run('noteCreate', { label: 'Moved', noteContent: text('start'), ...more });
  await a.push();
  // Moves the stored count far ahead, without a pull that brings the new note. That the count has
  // passed the note while the note wasn't downloaded is then no proof that it was deleted.
  await a.store.transact(trc(), 'ahead', (tx) =>
    tx.replaceSyncState(trc(), [PERSONAL_USER_CONTEXT, 'notestore'], { lastUpdateCount: 1e9 }),
  );
  await a.push();
  expect([a.engine.pending, a.engine.refused]).toEqual([[], []]);
  // The new note has to be there. Whether the source is gone already is left open.
  expect(notes().map(({ guid }) => guid)).toContain(made);
  expect((await a.get('Note', made))?.label).toBe('Moved');
});

test('a tag goes with those below it, also when the connection breaks in between', async () => {
  const { a, library } = await pair();
  const parent = await a.run('tagCreate', { name: 'colours' });
  const child = await a.run('tagCreate', { name: 'red' });
  await a.run('tagAddChildTag', { parent, child });
  await a.push();
  // The first call goes through and the second breaks off before the service does anything, so
  // that exactly one of the two tags is deleted.
  for (const misfortune of [{}, { drop: 'before' }] as const)
    service.service.switches.next('expungeTag', misfortune);
  await a.run('tagDelete', { tag: parent, removeChildren: true });
  await a.push();
  // Half of the work is done. The pull that follows shows the device one tag fewer, and the rest
  // still has to be deleted.
  expect(library.table('tag').size).toBe(1);
  await a.pull();
  await a.push();
  expect([library.table('tag').size, await a.all('Tag')]).toEqual([0, []]);
});

test('what was read on another device stays read when a lost answer is asked for again', async () => {
  const { user, a, b } = await pair();
  const { accounts, messages, switches } = service.service;
  const [me, friend] = [user, service.newUser()].map((id) => accounts.byID(id)!) as [UserRecord, UserRecord];
  const sent = messages.create(friend, [{ type: 4, id: me.email }], { body: '<msg>One</msg>' }, false);
  const thread = threadID(sent.messageThreadId!);
  // Brings a device the threads as the service has them now, through the converter and without a
  // pull.
  const learn = (device: TestDevice) =>
    device.convert(async (params) => {
      for (const news of messages.chunk(me, 0).threads!)
        await ThreadConverter.convertFromService(trc(), params, PERSONAL_USER_CONTEXT, news);
    });
  await learn(a);
  switches.next('updateReadStatus', { drop: 'after' });
  await a.run('threadUpdateReadStatus', { thread });
  await a.push();
  // A has marked the thread as read up to “One”, and its answer got lost. “Two” comes in
  // afterwards, and B reads that as well.
  const newest = messages.send(friend, { messageThreadId: sent.messageThreadId!, body: '<msg>Two</msg>' });
  await learn(b);
  await b.run('threadUpdateReadStatus', { thread });
  await b.push();
  await learn(a);
  // A asks again for its older mark. It must not set the thread back to “One”, neither at the
  // service nor on its own screen.
  await a.push();
  expect(a.engine.pending).toEqual([]);
  expect(messages.chunk(me, 0).threads).toMatchObject([{ lastReadMessageId: newest.id }]);
  expect((await a.get('Thread', thread))?.NodeFields.internal_maxReadMessageID).toBe(`Message:${newest.id}`);
});

test('shortcuts that were made on two devices are both there', async () => {
  const { a, b, note } = await pair();
  const red = await a.run('tagCreate', { name: 'red' });
  await a.push();
  await b.pull();
  // Neither device knows of the other's shortcut, and both are kept in one list at the service.
  // The second to send has to add to that list instead of replacing it.
  await a.run('shortcutCreate', { source: note, weight: 'b' });
  await b.run('shortcutCreate', { source: red, weight: 'b' });
  await a.push();
  await b.push();
  await a.pull();
  const made = [note, red].map((id) => `Shortcut:${id}`).sort();
  // B has not pulled since it sent its own, so sending must have brought it A's shortcut too.
  for (const device of [a, b])
    expect((await device.all('Shortcut')).map(({ id }) => id).sort()).toEqual(made);
});

test('a shortcut stays that another device makes in the moment before this one sends the list', async () => {
  const { a, note, library } = await pair();
  const red = await a.run('tagCreate', { name: 'red' });
  await a.push();
  const { switches } = service.service;
  // Called with the name of a method when it is about to run. Returning undefined lets the call go
  // on undisturbed, after the list has been changed behind the device's back.
  switches.chance = (called) => {
    if (called !== 'updatePreferences') return undefined;
    // Cleared first, so that this happens once and a second try finds the list at rest.
    switches.clear();
    library.updatePreferences({ 'quilldex.shortcuts': [JSON.stringify(['Tag', red])] });
    return undefined;
  };
  const made = await a.run('shortcutCreate', { source: note, weight: 'b' });
  await a.push();
  expect(library.preferences()['quilldex.shortcuts']).toHaveLength(2);
  expect((await a.all('Shortcut')).map(({ id }) => id).sort()).toEqual([made, `Shortcut:${red}`].sort());
});

test('a name given elsewhere stays when a device that doesn’t know it sorts the thing in', async () => {
  const { a, b, library } = await pair();
  const notebook = await a.run('notebookCreate', { label: 'Work' });
  const tag = await a.run('tagCreate', { name: 'red' });
  const parent = await a.run('tagCreate', { name: 'colours' });
  await a.push();
  await b.pull();
  await b.run('notebookRename', { notebook, label: 'Office' });
  await b.run('tagSetName', { tag, name: 'crimson' });
  await b.push();
  // A still has the old names. If it sent the whole notebook or tag along with the stack, the
  // default mark or the parent, “Work” and “red” would come back.
  await a.run('stackCreate', { notebook, name: 'Jobs' });
  await a.run('notebookSetAsDefault', { notebook });
  await a.run('tagAddChildTag', { parent, child: tag });
  await a.push();
  // The same the other way round: B doesn't know the new parent, and its change of name must not
  // take the tag out again.
  await b.run('tagSetName', { tag, name: 'scarlet' });
  await b.push();
  expect(library.table('notebook').get(notebook)).toMatchObject({
    name: 'Office',
    stack: 'Jobs',
    defaultNotebook: true,
  });
  expect(library.table('tag').get(tag)).toMatchObject({ name: 'scarlet', parentGuid: parent });
});

test('a reminder that gets another time keeps the place that another device has given it', async () => {
  const { a, b, note, notes } = await pair();
  await a.run('noteSetReminder', { note, reminderTime: 5 });
  await a.push();
  await b.pull();
  await b.run('noteSetReminderOrder', { note, reminderOrder: 7 });
  await b.push();
  // A doesn't know the order that B has set. Only the time may change, from 5 to 9. The order 7 is
  // kept by the service as 7000.
  await a.run('noteSetReminder', { note, reminderTime: 9 });
  await a.push();
  expect(notes()).toMatchObject([{ attributes: { reminderTime: 9, reminderOrder: 7000 } }]);
});

test('a text arrives though a neighbour’s program has put the note’s reminder below all others', async () => {
  const { a, note, notes, library } = await pair();
  const attributes = { reminderOrder: -8.7e15 };
  // The service's text changes together with the order, so A's edit runs into a conflict, and a
  // copy has to be made of a note with this extreme value.
  library.updateNote({ guid: note, content: text('start', 'theirs'), attributes });
  await edit(a, note, text('start'), text('start', 'mine'));
  for (let i = 0; i < 5; i++) await a.push();
  expect(contents(notes())).toEqual([text('start', 'mine'), text('start', 'theirs')]);
  // Both the note and its copy have the order unchanged. Neither may be refused for it or get
  // another one.
  expect(notes().map((each) => each.attributes)).toMatchObject([attributes, attributes]);
});

test('a title that never arrived is no older for that', async () => {
  const { a, b, note, notes } = await pair();
  await b.run('noteSetLabel', { note, label: 'First' });
  // Without the pause, both titles could be set in the same millisecond, and neither would be the
  // later one.
  await new Promise((done) => setTimeout(done, 5));
  // A's title was written later but is held up, and B's older one arrives first. What counts is
  // when a title was written, not when it got through.
  service.service.switches.next('updateNoteIfUsnMatches', { drop: 'before' });
  await a.run('noteSetLabel', { note, label: 'Second' });
  await a.push();
  await b.push();
  await a.push();
  expect(notes().map(({ title }) => title)).toEqual(['Second']);
});

test('a note that comes back from the trash stays where it was moved meanwhile', async () => {
  const { a, b, note, notes } = await pair();
  const target = await a.run('notebookCreate', { label: 'Target' });
  await a.run('noteDelete', { note });
  await a.push();
  await b.pull();
  // Moved while it is in the trash, which B doesn't hear of before it restores the note.
  await a.run('noteMoveInternal', { note, targetContainer: target });
  await a.push();
  await b.run('noteRestore', { note });
  await b.push();
  // Restoring takes the note out of the trash and says nothing about its notebook. The old one,
  // which B still had in mind, must not come back with it.
  expect(notes()[0]).toMatchObject({ deleted: null, notebookGuid: target });
  // B shows the new notebook without a further pull.
  expect(await b.at('Notebook', target, 'children')).toEqual([note]);
});

/**
 * Sorted, because the order of the table says nothing about which text was written first.
 */
const contents = (notes: NoteRecord[]) => notes.map(({ content }) => content).sort();

test('a new note finds a place when its notebook and its tag were deleted elsewhere', async () => {
  const { a, b, notes } = await pair();
  const notebook = await a.run('notebookCreate', { label: 'Gone' });
  const tags = [await a.run('tagCreate', { name: 'gone' }), await a.run('tagCreate', { name: 'kept' })];
  await a.push();
  await b.pull();
  // B makes the note in a notebook and with a tag that A is about to delete. At this moment B
  // still has both.
  const made = await b.run('noteCreate', {
    label: 'Late',
    noteContent: text('late'),
    container: notebook,
    tags,
  });
  await edit(b, made, text('late'), text('late', 'more'));
  await a.run('notebookDelete', { notebook });
  await a.run('tagDelete', { tag: tags[0] });
  await a.push();
  await b.push();
  expect(b.engine.refused).toEqual([]);
  expect(b.engine.pending).toEqual([]);
  // Neither the missing notebook nor the missing tag may cost the note or the edit that followed.
  // The tag that still exists stays on it.
  expect(notes().find(({ guid }) => guid === made)).toMatchObject({
    content: text('late', 'more'),
    deleted: null,
    tagGuids: [tags[1]],
  });
  expect(await b.at('Note', made, 'tags')).toEqual([tags[1]]);
});

test('a new tag stays though the note that it was meant for is deleted elsewhere', async () => {
  const { a, b, note, library } = await pair();
  // The tag is made for a note, so two things are to be sent: the tag, and its place on the note.
  // Only the second has become pointless.
  const tag = await a.run('tagCreate', { name: 'red', forNote: note });
  await b.run('noteExpunge', { note });
  await b.push();
  await a.pull();
  await a.push();
  expect([a.engine.pending, a.engine.refused]).toEqual([[], []]);
  expect([...library.table('tag').keys()]).toEqual([tag]);
});

test.each([
  ['text', true],
  ['text', false],
  ['title', true],
  ['title', false],
])('a new %s brings a note back from the trash (seen there: %s)', async (what, isSeen) => {
  const { a, b, note, notes } = await pair();
  await a.run('noteDelete', { note });
  if (what === 'title') await b.run('noteSetLabel', { note, label: 'Late' });
  else await edit(b, note, text('start'), text('start', 'late'));
  // The deletion arrives before B sends. B wrote without knowing of it, and what was written
  // counts more than the deletion.
  await a.push();
  if (isSeen) {
    await b.pull();
    // B has heard of the deletion but has a change of its own waiting. It already shows the note
    // as it will be once that has arrived, outside the trash.
    expect((await b.get('Note', note))?.NodeFields.deleted).toBeNull();
  }
  await b.push();
  const written = what === 'title' ? { title: 'Late' } : { content: text('start', 'late') };
  expect(notes()).toMatchObject([{ ...written, deleted: null }]);
  expect(await b.get('Note', note)).toMatchObject({ NodeFields: { deleted: null } });
});

test.each([true, false])(
  'text that the user has not seen is not deleted with the note (arrived: %s)',
  async (hasArrived) => {
    const { a, b, note, notes } = await pair();
    await a.run('noteDelete', { note });
    await edit(b, note, text('start'), text('start', 'late'));
    // The other order: here the text is at the service before the deletion is sent.
    await b.push();
    // Either A learns of the text while its deletion is still waiting, or it finds out only when
    // it sends it.
    if (hasArrived) await a.pull();
    await a.push();
    await a.pull();
    expect(notes()).toMatchObject([{ deleted: null }]);
    // The note comes back on A as well, where the user had deleted it.
    expect(await a.get('Note', note)).toMatchObject({ NodeFields: { deleted: null } });
  },
);

test('deleting for good counts what is gone already as deleted', async () => {
  const { a, b, note, notes } = await pair();
  const more: string[] = [];
  for (let i = 0; i < 6; i++)
    more.push(await a.run('noteCreate', { label: `n${i}`, noteContent: text(`${i}`) }));
  await a.push();
  await b.pull();
  // A deletes five of the six notes and B all six, neither knowing of the other. Five are gone
  // when B sends, and they must not keep the sixth from being deleted.
  await a.run('notesExpunge', { notes: more.slice(0, 5) });
  await b.run('notesExpunge', { notes: more });
  await a.push();
  await b.push();
  expect(b.engine.refused).toEqual([]);
  expect(notes().map(({ guid }) => guid)).toEqual([note]);
  expect((await b.all('Note')).map(({ id }) => id)).toEqual([note]);
});

test('a conflict keeps the text that the service has now, not the one last seen here', async () => {
  const { a, b, note, notes } = await pair();
  // B's text is made from “start”. It then sees “first” by its pull, but never “second”.
  await edit(b, note, text('start'), text('mine'));
  await edit(a, note, text('start'), text('first'));
  await a.push();
  await b.pull();
  await edit(a, note, text('first'), text('second'));
  await a.push();
  // Loses one answer for each of these calls. A repeat must neither make a second copy nor mistake
  // B's own text for that of somebody else.
  for (const drop of ['copyNote', 'updateNote', 'updateNoteIfUsnMatches'])
    service.service.switches.next(drop, { drop: 'after' });
  for (let i = 0; i < 5; i++) await b.push();
  // “first” isn't kept: its author replaced it with “second”, which is the text that B's would
  // otherwise overwrite.
  expect(contents(notes())).toEqual([text('mine'), text('second')]);
});

test.each([true, false])(
  'text written in a note that was deleted for good is saved once (seen there: %s)',
  async (isSeen) => {
    const { user, a, b, note, notes } = await pair();
    const c = await testDevice(service, user);
    await edit(b, note, text('start'), text('start', 'b1'));
    // B's first text doesn't arrive, so a second one is waiting on top of it by the time the note
    // is gone. Together they must make one new note, not two.
    service.service.switches.next('updateNoteIfUsnMatches', { drop: 'before' });
    await b.push();
    await edit(b, note, text('start', 'b1'), text('start', 'b1', 'b2'));
    await edit(c, note, text('start'), text('start', 'c'));
    await a.run('noteExpunge', { note });
    await a.push();
    if (isSeen) await b.pull();
    // Taken in turns, so that each device sends again after the other has saved its text.
    for (const device of [b, c, b, c]) await device.push();
    for (const { engine } of [b, c]) expect([engine.pending, engine.refused]).toEqual([[], []]);
    // B's and C's texts were written independently of each other, so each gets a note of its own.
    // Both have the title of the lost one.
    expect(contents(notes())).toEqual([text('start', 'b1', 'b2'), text('start', 'c')]);
    expect(notes().map(({ title }) => title)).toEqual(['Plan', 'Plan']);
    await c.pull();
    expect((await c.all('Note')).length).toBe(2);
  },
);

test.each([
  [true, false],
  [false, false],
  [false, true],
])(
  'emptying the trash spares what was written elsewhere since (arrived: %s, in a space: %s)',
  async (hasArrived, isInSpace) => {
    const { a, b, note, notes, library } = await pair();
    const backing = { ...library.defaultNotebook, backs: 'space' };
    // In a space the note belongs to a different owner's notebook rules, so the same is tried
    // there.
    if (isInSpace) library.commit(() => library.putNotebook(backing));
    const other = await a.run('noteCreate', { label: 'Old', noteContent: text('old') });
    for (const each of [note, other]) await a.run('noteDelete', { note: each });
    await a.push();
    await a.pull();
    // The text takes the note out of the trash before A empties it. A has seen only the older
    // text, and deletes both notes by name.
    await edit(b, note, text('start'), text('start', 'late'));
    await a.run('notesExpunge', { notes: [note, other] });
    await b.push();
    if (hasArrived) await a.pull();
    await a.push();
    // `other` is really gone, since nobody has written in it. Sparing one note must not stop the
    // deletion of the rest.
    expect(notes()).toMatchObject([{ guid: note, content: text('start', 'late'), deleted: null }]);
    expect(await a.all('Note')).toMatchObject([{ id: note, NodeFields: { deleted: null } }]);
  },
);

/**
 * The service's method, the mutator that leads to it, and the parameter that names what is
 * deleted.
 */
const deletions = [
  ['expungeNotes', 'noteExpunge', 'note'],
  ['expungeNotebook', 'notebookDelete', 'notebook'],
] as const;
// Two moments for each kind of deletion: when the deletion itself is sent, and when the device
// asks beforehand whether newer texts have come in.
test.each([
  ...deletions.map(([method, ...deletion]) => [`${method} is sent`, method, ...deletion] as const),
  ...deletions.map(
    ([method, ...deletion]) =>
      [`${method} looks for such texts, and is brought here`, 'getFilteredSyncChunk', ...deletion] as const,
  ),
])('a text is spared that comes in the moment in which %s', async (_name, method, mutator, meant) => {
  const { a, library } = await pair();
  const notebook = await a.run('notebookCreate', { label: 'Work' });
  const note = await a.run('noteCreate', { label: 'n', noteContent: text('seen'), container: notebook });
  await a.push();
  await a.pull();
  const { switches } = service.service;
  let arrival: Promise<void> | undefined;
  // Puts a new text into the note just as the chosen call is made, which no order of `push` and
  // `pull` could bring about.
  switches.chance = (called) => {
    if (called !== method) return undefined;
    // Has to come before the pull below, whose own calls would otherwise set this off again.
    switches.clear();
    library.updateNote({ guid: note, content: text('seen', 'late') });
    if (method !== 'getFilteredSyncChunk') return undefined;
    // The pull brings the text to the device while the answer to the deletion's question is held
    // back. The device then has the new text in its store, but the user had not seen it when
    // deleting.
    arrival = a.pull();
    return { delay: 100 };
  };
  await a.run(mutator, { [meant]: { note, notebook }[meant] });
  for (let i = 0; i < 3; i++) await a.push();
  // The pull runs beside the pushes, and the checks would be too early if it were still writing.
  await arrival;
  expect([a.engine.pending, a.engine.refused]).toEqual([[], []]);
  expect(library.table<NoteRecord>('note').get(note)).toMatchObject({
    content: text('seen', 'late'),
    deleted: null,
  });
});

test('a public link, a mail and application data go through the service alone', async () => {
  const { user, a, note, library } = await pair();
  // `command` goes to the service directly, so its effect can be read there at once, without a
  // push.
  const address = await a.command('noteSetSharePublic', { note, enable: true });
  expect(address).toMatch(new RegExp(`/sh/${note}/[0-9a-f]+$`));
  await a.command('noteSetSharePublic', { note, enable: false });
  expect(library.note(note).publicKey).toBeNull();
  await a.command('noteSetApplicationDataEntry', { id: note, key: 'key', value: '' });
  expect(library.note(note).appData).toEqual({ key: '' });
  // Without a value, the entry is removed.
  await a.command('noteSetApplicationDataEntry', { id: note, key: 'key' });
  expect(library.note(note).appData).toEqual({});
  await a.command('noteSendByEmail', { note, emails: ['x@example.com'], subject: 'S', ccSelf: true });
  const { email } = service.service.accounts.byID(user)!;
  // `ccSelf` adds the user's own address, which the caller doesn't have to give.
  expect(service.service.mail.at(-1)).toMatchObject({
    guid: note,
    toAddresses: ['x@example.com'],
    ccAddresses: [email],
  });
  await expect(a.command('noteSendByEmail', { note: 'none', emails: [] })).rejects.toThrow('Missing note');
});

test('text for a note that may no longer be written goes on as a note of its own', async () => {
  const { a, note, notes } = await pair();
  const exception = new QDRSUserException({ errorCode: QDRSErrorCode.PERMISSION_DENIED, parameter: 'Note' });
  // The service refuses the text once, as if the right to write had been taken away. Trying again
  // would not help, so the text has to go elsewhere.
  service.service.switches.next('updateNoteIfUsnMatches', { exception });
  await edit(a, note, text('start'), text('start', 'late'));
  for (let i = 0; i < 2; i++) await a.push();
  // The old note keeps its text, and the new one has the same title, so that it can be found.
  expect(contents(notes())).toEqual([text('start'), text('start', 'late')]);
  expect(notes().map(({ title }) => title)).toEqual(['Plan', 'Plan']);
});

test('a note stays where another device has put it while its old notebook was being deleted', async () => {
  const { a, b, note, library } = await pair();
  const [old, kept] = [
    await a.run('notebookCreate', { label: 'Old' }),
    await a.run('notebookCreate', { label: 'Kept' }),
  ];
  await a.run('noteMoveInternal', { note, targetContainer: old });
  await a.push();
  await b.pull();
  await a.run('notebookDelete', { notebook: old });
  await edit(b, note, text('start'), text('start', 'late'));
  await b.push();
  // A now knows the text that B has written, but not the move that follows. It still believes the
  // note to be in the notebook that it is deleting.
  await a.pull();
  await b.run('noteMoveInternal', { note, targetContainer: kept });
  await b.push();
  await a.push();
  // The note is spared because of its text, but its place is B's choice. Rescuing it into another
  // notebook would undo the move.
  expect(library.note(note)).toMatchObject({ notebookGuid: kept, deleted: null });
  expect(await a.get('Notebook', old)).toBeNull();
});

test('a deleted notebook takes no text along that came after the user looked', async () => {
  const { a, b, note, notes, library } = await pair();
  const notebook = await a.run('notebookCreate', { label: 'Work' });
  await a.run('noteMoveInternal', { note, targetContainer: notebook });
  const old = await a.run('noteCreate', { label: 'Old', noteContent: text('old'), container: notebook });
  await a.push();
  await b.pull();
  // A change of A's own to the same note. It must not make the note look as if A had seen its
  // latest text.
  await a.run('noteSetLabel', { note, label: 'Renamed' });
  await a.run('notebookDelete', { notebook });
  await edit(b, note, text('start'), text('start', 'late'));
  // A note that A has never heard of, in the notebook that it is deleting.
  const added = await b.run('noteCreate', { label: 'New', noteContent: text('new'), container: notebook });
  await b.push();
  await a.push();
  const live = notes().filter(({ deleted }) => !deleted);
  expect(live.map(({ guid }) => guid).sort()).toEqual([note, added].sort());
  // Both survivors lose their notebook and end up in the default one.
  expect(live.every(({ notebookGuid }) => notebookGuid === library.defaultNotebook.guid)).toBe(true);
  // The user saw this note in the notebook and nobody has touched it since, so it goes into the
  // trash as intended.
  expect(library.note(old).deleted).not.toBeNull();
});
