/** What is written for notes that are gone by the time it is sent. */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { joinBusiness } from '../../noteservice/accounts/business';
import type { Library, NoteRecord } from '../../noteservice/library';
import { type TestService, testService } from '../../noteservice/testClient';
import { heirSeed, VAULT_USER_CONTEXT } from '../../protocol/ids';
import { getDefaultTaskNoteSeed } from '../../protocol/tasks';
import { ClientVantleTypes } from '../../protocol/vantle';
import { taskGroupBlock } from '../../qdml';
import { ACCOUNT_LIMITS_REF } from '../contracts/constants';
import { conflictSeed } from '../model/mutators/conflict';
import { person, type Device as SignedIn, text, until } from './testClient';

/**
 * One service is shared by all the tests here, which keeps them quick. They don't meet, because
 * each test takes new people from writer() or guestIn() and compares only the libraries of those
 * people.
 */
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
// A test that sets switches.chance may end, or fail, while it still drops requests. The service is
// shared, so the next test would lose its requests, too, if this were not cleared.
afterEach(() => running.service.switches.clear());

/** Each note outside the trash with its words, files and tasks. */
const notesIn = (library: Library) =>
  [...library.table<NoteRecord>('note').values()]
    .filter(({ deleted }) => !deleted)
    .map(({ guid, title, content, resources }) => [
      title,
      content
        .replace(taskGroupBlock('g'), '')
        .replace(/<[^>]*>/g, ' ')
        .trim(),
      resources.length,
      ...running.service.entities
        .list({ note: guid }, ClientVantleTypes.EntityType.TASK)
        .map(({ label }) => label),
    ]);
/**
 * The notes that own() gives are read from the service and not from a device, so a test sees what
 * has really arrived there. Each call of device() signs in one more device of the same person;
 * tests with a phone and a tablet call it twice.
 */
function writer() {
  const { id, email, library, device } = person(running);
  return { id, email, library, own: () => notesIn(library), device: async () => withActions(await device()) };
}
/**
 * The actions reach the device through the parameter and don't use `this`. Tests rely on that when
 * they destructure them, as in `{ addTask, run, send, host }`. What `run` gives back is passed on,
 * so addTask and move give the new id.
 */
const withActions = (phone: SignedIn) => ({
  ...phone,
  /** Opens the note, as people do before they write in it. */
  open: (note: string) => phone.ask(`{ Note(id: "${note}") { content { content } } }`),
  // The write says that it is based on the text 'one', whatever the note holds by now. That is
  // right for notes that were made with text('one'), and it is what makes a later text on the
  // service count as somebody else's. A second write to the same note needs another hash, or none,
  // as a test further down does.
  write: (note: string, noteContent: string) =>
    phone.run('noteSetContent', { note, noteContent, prevNoteHash: md5(text('one')) }),
  addTask: (note: string, label: string) =>
    phone.run(`taskCreate(container: "${note}", label: "${label}", taskGroupNoteLevelID: "g")`),
  /** The id of the note in its new place. */
  move: (note: string, notebook: string) =>
    phone.run(`noteMove(note: "${note}", targetContainer: "${notebook}")`),
  // The file goes to the same path each time, so a second photo replaces the first one there. A
  // test that needs two has to send the first before it attaches the second. A text shows the
  // photo by the md5 of its bytes, which for the default is md5('a photo').
  async attach(note: string, photo = 'a photo') {
    await phone.host.files.write('cache/photo', new TextEncoder().encode(photo));
    const file = { path: 'cache/photo', mime: 'text/plain', filename: 'photo.txt' };
    await phone.assembled.engine.uploadFile({ ...file, parentID: note, parentType: 'Note' });
  },
  // Brings the device online and leaves it so; a test that goes on without a network has to switch
  // it off again. The draft is saved after the first sync, so what was typed meets a device that
  // may already have heard of the note's end.
  async send() {
    phone.host.setOnline(true);
    await phone.sync();
    // As the next start does with what an editor has left.
    await phone.run('noteSaveDraft(session: "s") { success }');
    await phone.sent();
    // Changes that are still waiting are fine here, but a refused one fails the test. A test that
    // expects a refusal therefore has to call sync() instead of send().
    const left = phone.assembled.accounts.current!.store.loadPending();
    expect(left.filter(({ state }) => state === 'refused')).toEqual([]);
  },
});
type Device = ReturnType<typeof withActions>;

/**
 * Leaves words in the journal as an open editor does, without saving them to the note. The order
 * lists pieces of the old text as ranges and new blocks by their id: first all but the last ten
 * characters, then block 1, then those ten. A closing qd-note tag is ten characters long, so the
 * new line lands just inside it: 'one' becomes 'one' and 'typed'.
 */
const typed = (note: string, device: Device, words = 'typed') => {
  const below = text('one');
  const changes = {
    ...{ base: 0, baseLength: below.length, revision: 1, removed: [] },
    blocks: [{ id: 1, position: 1, text: `<div>${words}</div>` }],
    order: [[0, below.length - 10], 1, [below.length - 10, below.length]],
  };
  // The session is the one that send() saves, so a draft that is kept under another name would
  // stay in the journal there. The hash and the base text belong together; a caller's note must
  // have started as text('one').
  return device.run('noteKeepDraft { isKept }', {
    session: 's',
    note,
    baseHash: md5(below),
    baseText: below,
    changes,
  });
};
// Each row ends with what notesIn() has to give: title, words, number of files and then the labels
// of the tasks. Two lines have two spaces between them, as the closing tag of the one and the
// opening tag of the next become a space each.
test.each<[what: string, write: (note: string, device: Device) => Promise<unknown>, left: unknown[][]]>([
  [
    'what is written with a photo',
    async (note, device) => {
      await device.attach(note);
      await device.write(note, text('one', 'from the phone'));
    },
    [['Note', 'one  from the phone', 1]],
  ],
  [
    'a title and what is written after it',
    async (note, device) => {
      // Two titles follow each other before the text. The second has to win, and the text that
      // comes after them must land in the same note.
      for (const label of ['New', 'New title'])
        await device.run(`noteSetLabel(note: "${note}", label: "${label}")`);
      await device.write(note, text('one', 'from the phone'));
    },
    [['New title', 'one  from the phone', 0]],
  ],
  ['a task that is made', (note, { addTask }) => addTask(note, 'Pack'), [['Note', '', 0, 'Pack']]],
  [
    'a task that gets new words',
    async (note, { addTask, run, send, host }) => {
      // The task reaches the service before the network goes, so the new label is all that is left
      // to send. When its note is gone, that change has to bring the task along, and no second one
      // labelled 'Call' may appear.
      const task = await addTask(note, 'Call');
      await send();
      host.setOnline(false);
      await run(`taskUpdate(task: "${task}", label: "Call at nine")`);
    },
    [['Note', '', 0, 'Call at nine']],
  ],
  [
    'a note that was taken out of the trash',
    async (note, { run, send, host }) => {
      // The deletion is sent first, which leaves the restoring as the one change that waits. The
      // note then comes with its text 'one', though nobody has written in it, whereas a task that
      // is made in a note leaves the words empty in the row above.
      await run(`noteDelete(note: "${note}")`);
      await send();
      host.setOnline(false);
      await run(`noteRestore(note: "${note}")`);
    },
    [['Note', 'one', 0]],
  ],
  [
    'a task that is made in a thrown away note',
    async (note, { addTask, run, send, host }) => {
      await run(`noteDelete(note: "${note}")`);
      await send();
      host.setOnline(false);
      await run(`noteRestore(note: "${note}", isForWords: true)`);
      await addTask(note, 'Pack');
    },
    [['Note', 'one', 0, 'Pack']],
  ],
  [
    'what is written in a note that is thrown away and taken back',
    async (note, { run, write }) => {
      // Nothing is sent between the three changes, so the words have to outlast a deletion and a
      // restoring that the service hears of only afterwards.
      await write(note, text('one', 'from the phone'));
      for (const name of ['noteDelete', 'noteRestore']) await run(`${name}(note: "${note}")`);
    },
    [['Note', 'one  from the phone', 0]],
  ],
  ['what is typed and still in the journal', typed, [['Note', 'one  typed', 0]]],
])(
  '%s without a network is kept though its note and the one that took over were deleted for good',
  async (_, write, left) => {
    // The order matters: the note is opened while there is a network, so the device has its text;
    // then the words are written without one; and only then do the notes vanish on the service.
    const { library, own, device } = writer();
    const note = library.createNote({ seed: 'n', title: 'Note', content: text('one') }).guid;
    const phone = await device();
    await phone.open(note);
    phone.host.setOnline(false);
    await write(note, phone);
    // Another device of theirs has saved something for the note, too.
    const heir = library.createNote({ seed: md5(heirSeed(note)), title: 'Note' }).guid;
    // With both gone there is neither the note to write to nor the one that took over to join. A
    // device that looked only one step ahead would lose the words here.
    library.expungeNotes([note, heir]);
    await phone.send();
    await expect.poll(own).toEqual(left);
  },
);

// Builds a chain of three: the note, the one that took over, and the one that took over from that.
// Only the last still exists, and it holds words from a tablet. Restoring the first one means its
// old text 'one', which has to arrive in a note of its own instead of over 'from the tablet'.
test('a note that is taken out of the trash without a network replaces nothing that was written in the one that took over', async () => {
  const { library, own, device } = writer();
  const make = (seed: string, ...lines: string[]) =>
    library.createNote({ seed, title: 'Note', content: text(...lines) }).guid;
  const note = make('n', 'one');
  const phone = await device();
  await phone.open(note);
  await phone.run(`noteDelete(note: "${note}")`);
  await phone.send();
  phone.host.setOnline(false);
  await phone.run(`noteRestore(note: "${note}")`);
  const heir = make(md5(heirSeed(note)));
  make(md5(heirSeed(heir)), 'from the tablet');
  library.expungeNotes([note, heir]);
  await phone.send();
  const left = [
    ['Note', 'one', 0],
    ['Note', 'from the tablet', 0],
  ];
  await expect.poll(own).toEqual(left);
});

// Here the news comes before anything can be sent, the other way round from the tests above. The
// text stands between the two titles among the waiting changes, so whoever brings them to a new
// note must not stop at 'New'.
test('the last title stays if the device hears that its note was deleted for good before it sends what was written', async () => {
  const { library, own, device } = writer();
  const note = library.createNote({ seed: 'n', title: 'Note', content: text('one') }).guid;
  const phone = await device();
  await phone.open(note);
  phone.host.setOnline(false);
  const name = (label: string) => phone.run(`noteSetLabel(note: "${note}", label: "${label}")`);
  await name('New');
  await phone.write(note, text('one', 'from the phone'));
  await name('New title');
  library.expungeNotes([note]);
  const { switches } = running.service;
  // Requests whose method begins with create or update are dropped, while the others get through.
  // The device can thus learn what is new without sending its own changes.
  switches.chance = (method) => (/^(create|update)/.test(method) ? { drop: 'before' } : undefined);
  phone.host.setOnline(true);
  const { confirmed } = phone.assembled.accounts.current!.store;
  // Clearing the switches any earlier would let the changes go out before the device knows of the
  // deletion, and the test would pass through the other order.
  await until('it has heard of that', () => !confirmed.read(null, { id: note, type: 'Note' }));
  switches.clear();
  await phone.send();
  await expect.poll(own).toEqual([['New title', 'one  from the phone', 0]]);
});

// The note is in the trash here and not gone for good, so it can still take the words itself. The
// one called Tides has the seed of its successor and would be the place for them otherwise; it
// must keep its title and its text.
test.each<[string, (note: string, device: Device) => Promise<unknown>, left: unknown[]]>([
  [
    'a title',
    (note, { run }) => run(`noteSetLabel(note: "${note}", label: "New title")`),
    ['New title', 'one', 0],
  ],
  ['what is typed and still in the journal', typed, ['Note', 'one  typed', 0]],
])(
  '%s brings back an own note from the trash, though another one has once taken over',
  async (_, write, left) => {
    const { library, own, device } = writer();
    const note = library.createNote({ seed: 'n', title: 'Note', content: text('one') }).guid;
    library.createNote({ seed: md5(heirSeed(note)), title: 'Tides', content: text('low') });
    const phone = await device();
    await phone.open(note);
    phone.host.setOnline(false);
    await write(note, phone);
    library.updateNote({ guid: note, active: false });
    const { switches } = running.service;
    switches.chance = (method) => (/^(create|update)/.test(method) ? { drop: 'before' } : undefined);
    phone.host.setOnline(true);
    const { confirmed } = phone.assembled.accounts.current!.store;
    // The note stays in the device's store when it is thrown away, so this waits for its `deleted`
    // field. For a note that was deleted for good, the other tests wait until it can't be read at
    // all.
    await until('it has heard of that', async () => {
      await phone.refresh();
      return confirmed.read(null, { id: note, type: 'Note' })?.NodeFields.deleted;
    });
    switches.clear();
    await phone.send();
    expect(own()).toEqual([left, ['Tides', 'low', 0]]);
  },
);

// Phone and tablet have both written below 'one', and the tablet's note already has the id that
// the phone would take. Both texts stay, in two notes with the same title. With 'New title' both
// get that; a title that was cleared has nothing to give, so both are called 'Tides'.
test.each([
  ['a new title stays', 'New title', 'New title'],
  ['a title that was cleared leaves the other one', '', 'Tides'],
])('%s though another device has just made the note that takes over', async (_, given, left) => {
  const { library, own, device } = writer();
  const note = library.createNote({ seed: 'n', title: 'Note', content: text('one') }).guid;
  const phone = await device();
  await phone.open(note);
  phone.host.setOnline(false);
  await phone.run(`noteSetLabel(note: "${note}", label: "${given}")`);
  await phone.write(note, text('one', 'from the phone'));
  library.createNote({ seed: md5(heirSeed(note)), title: 'Tides', content: text('one', 'from the tablet') });
  library.expungeNotes([note]);
  await phone.send();
  await expect.poll(own).toEqual([
    [left, 'one  from the phone', 0],
    [left, 'one  from the tablet', 0],
  ]);
});

// The same object is used to make the note and to check what is left, so the attribute has to come
// along with the title. The check reads the whole table, where notesIn() would leave the
// attributes out, and it also fails if there is a second note.
test.each<[what: string, write: (note: string, device: Device) => Promise<unknown>]>([
  ['what is written', (note, { write }) => write(note, text('one', 'more'))],
  ['what is typed and still in the journal', typed],
  [
    'what is written after its title was cleared',
    async (note, { run, write }) => {
      const title = 'label: "", untitledNoteLabel: "Untitled"';
      await run(`noteSetLabel(note: "${note}", ${title})`);
      await write(note, text('one', 'more'));
    },
  ],
])('%s in a note without a title is named after its text when another note takes over', async (_, write) => {
  const { library, device } = writer();
  const untitled = { title: 'Untitled', attributes: { noteTitleQuality: 0 } };
  const note = library.createNote({ seed: 'n', ...untitled, content: text('one') }).guid;
  const phone = await device();
  await phone.open(note);
  phone.host.setOnline(false);
  await write(note, phone);
  library.expungeNotes([note]);
  await phone.send();
  await expect.poll(() => [...library.table<NoteRecord>('note').values()]).toMatchObject([untitled]);
});

/** Ben, who works without a network in a note of Ann's. */
async function guestIn(shared: 'notebook' | 'note', join?: (ben: ReturnType<typeof writer>) => void) {
  // Gives a guest who has accepted, has the note open and has lost the network; the owner's device
  // stays as it was. Both people are new. `join` is called before any device is made, because
  // devices look for a business when they start.
  const [ann, ben] = [writer(), writer()];
  join?.(ben);
  const trips = ann.library.createNotebook({ seed: 'b', name: 'Trips' }).guid!;
  const given = { seed: 'f', title: 'Ferry', content: text('one'), notebookGuid: trips };
  const ferry = ann.library.createNote(given).guid;
  const [owner, guest] = [await ann.device(), await ben.device()];
  // What is shared decides both the name of the request and the id: with 'note' it is noteInvite
  // for the ferry, with 'notebook' it is notebookInvite for the trips.
  const thing = shared === 'note' ? ferry : trips;
  await owner.run(`${shared}Invite(${shared}: "${thing}", emails: ["${ben.email}"], privilege: EDIT)`);
  // The device hears of things some time after they happen, so this refreshes until the list has
  // something and then gives its first entry. The second use waits for the note itself, since it
  // can't be opened before the device has it.
  const first = (name: string) =>
    until(`there is one of the ${name}`, async () => {
      await guest.refresh();
      return (await guest.read<{ list: { id: string }[] }>(`${name} { list { id } }`)).list[0];
    });
  const { id } = await first('InvitationsForMe');
  await guest.run(`invitationAccept(invitation: "${id}")`);
  await first('NotesNotInTrash');
  await guest.open(ferry);
  guest.host.setOnline(false);
  return { ann, ben, owner, guest, ferry, trips };
}
/** What Ann does meanwhile. */
const ends = {
  'the notebook is deleted': async ({ owner, trips }) => {
    // This goes through Ann's own device and has to be sent. The other three change the service
    // directly, so they are in force as soon as they are done.
    await owner.run(`notebookDelete(notebook: "${trips}")`);
    await owner.send();
  },
  'the note is deleted for good': async ({ ann, ferry }) => ann.library.expungeNotes([ferry]),
  'the share ends': async ({ ann, ben, trips }) => {
    const { note } = running.withToken(running.service.accounts.newToken(ann.id, 'd'));
    const unshares = [{ type: 1, longIdentifier: ben.id }];
    await note('manageNotebookShares', { parameters: { notebookGuid: trips, unshares } });
  },
  'the guest may only read': async ({ ann, ben, trips }) => {
    const { note } = running.withToken(running.service.accounts.newToken(ann.id, 'd'));
    const membershipsToUpdate = [{ recipientUserId: ben.id, individualPrivilege: 0 }];
    await note('manageNotebookShares', { parameters: { notebookGuid: trips, membershipsToUpdate } });
  },
} satisfies Record<string, (all: Awaited<ReturnType<typeof guestIn>>) => Promise<unknown>>;

// The text doesn't show the photo and the title is changed last, so three separate changes have to
// find their way to one note of Ben's. Three notes, or a note without its file, would fail.
test('what a guest has written, with its photo, is in a note of theirs when the notebook was deleted meanwhile', async () => {
  const all = await guestIn('notebook');
  const { ben, guest, ferry } = all;
  await guest.attach(ferry);
  await guest.write(ferry, text('one', 'bring the tickets'));
  await guest.run(`noteSetLabel(note: "${ferry}", label: "Ferry at nine")`);
  await ends['the notebook is deleted'](all);
  await guest.send();
  await expect.poll(ben.own).toEqual([['Ferry at nine', 'one  bring the tickets', 1]]);
});

// Moving and taking over are two ways to bring the words into Ben's library. If both happened
// there would be two notes, so the test wants exactly one, with its text, photo and task.
test.each<['notebook' | 'note', keyof typeof ends]>([
  ['notebook', 'the notebook is deleted'],
  ['notebook', 'the share ends'],
  ['note', 'the note is deleted for good'],
])(
  'a note of a shared %s that its guest writes in and moves into their own is there once, though %s meanwhile',
  async (shared, end) => {
    const all = await guestIn(shared);
    const { ben, guest, ferry } = all;
    await guest.attach(ferry);
    const photo = `<qd-media type="text/plain" hash="${md5('a photo')}"/>`;
    await guest.write(ferry, text('one', `bring the tickets${photo}`));
    await guest.addTask(ferry, 'Pack');
    // The first key is a notebook of Ben's own library. The changes in the note come before the
    // move, so they wait for a place that no longer takes them by the time they are sent.
    const [own] = ben.library.table('notebook').keys();
    await guest.move(ferry, own!);
    await ends[end](all);
    await guest.send();
    await expect.poll(ben.own).toEqual([['Ferry', 'one  bring the tickets', 1, 'Pack']]);
  },
);

// The copy has never been on the service: its making and its text both wait on the device. It has
// to arrive in Ben's library with the words and the label 'Return', and not once for the making
// and once for the text.
test('a copy that a guest has written in is there once, though its notebook was closed to them before it came there', async () => {
  const all = await guestIn('notebook');
  const { ben, guest, ferry, trips } = all;
  const copy = await guest.run(`noteCopy(note: "${ferry}", container: "${trips}", label: "Return")`);
  await guest.write(copy, text('one', 'bring the tickets'));
  await ends['the share ends'](all);
  await guest.send();
  await expect.poll(ben.own).toEqual([['Return', 'one  bring the tickets', 0]]);
});

// Each of the two new notes has 200 letters and its markup, so together they need more than 400,
// above the limit of 350 that is set below. Tides belongs to Ben's own notes from the start; Bag
// comes there only because its notebook is closed, and finds no room.
test('a title for a new note whose notebook was closed to a guest is kept, though there is no room for it in their own', async () => {
  const all = await guestIn('notebook');
  const { ben, guest, trips } = all;
  const words = 'x'.repeat(200);
  const given = { noteContent: text(words), noteSeed: 'm' };
  const note = await guest.run('noteCreate', { ...given, label: 'Bag', container: trips });
  await guest.run('noteCreate', { noteContent: text(words), label: 'Tides' });
  const { accounts, switches } = running.service;
  accounts.update(ben.id, { limits: { uploadLimit: 350 } });
  switches.chance = (method) => (/^(create|update)/.test(method) ? { drop: 'before' } : undefined);
  guest.host.setOnline(true);
  // The limit is looked for as text in whatever is stored for the account, so the test doesn't
  // depend on where in there it stands. The device must know it before it may send, which is why
  // creating and updating are dropped until then.
  const { combined } = guest.assembled.accounts.current!.store;
  await until('it has heard of that', async () => {
    await guest.refresh();
    return JSON.stringify(combined.read(null, ACCOUNT_LIMITS_REF)).includes('"uploadLimit":350');
  });
  await ends['the share ends'](all);
  switches.clear();
  // Uses sync() because send() would fail on the very refusal that this test waits for.
  await guest.sync();
  await until('it is refused', async () => (await guest.read<[]>('RefusedMutations { isKept }')).length);
  // The editor is still open.
  const title = { label: 'Packing list', untitledNoteLabel: '', revision: 1 };
  // The title is typed after the refusal, for a note that is on no service yet. It has to replace
  // 'Bag' when the making is tried again.
  await guest.run('noteKeepDraft { isKept }', { session: 'm', note, title });
  // With the limits lifted there is room again, and the start of the app tries what was refused.
  // That takes longer than a usual send, hence the longer time. Tides may be there as well, so the
  // check asks only whether this note is among them.
  accounts.update(ben.id, { limits: {} });
  await guest.restart();
  await expect.poll(ben.own, { timeout: 10_000 }).toContainEqual(['Packing list', words, 0]);
});

// Ben's write is based on 'one', but the service has Ann's text by then. Ben's text takes the
// note, and Ann's goes into a copy beside it in her notebook.
test('a text that a guest writes over stays beside it in the notebook, with its drawing', async () => {
  const { ann, guest, ferry } = await guestIn('notebook');
  const photo = new TextEncoder().encode('a photo');
  // The bytes are put among the service's files first, since the text and the file record that
  // follow refer to them by their content.
  running.service.files.write(photo);
  const media = `<qd-media type="text/plain" hash="${md5('a photo')}"/>`;
  ann.library.updateNote({ guid: ferry, content: text('one', `from Ann${media}`) });
  const appData = { 'quilldex.handwriting': '{}' };
  ann.library.addResource({ noteGuid: ferry, data: photo, mime: 'text/plain', attributes: {}, appData });
  await guest.write(ferry, text('one', 'from Ben'));
  await guest.send();
  await expect.poll(ann.own).toEqual([
    ['Ferry', 'one  from Ben', 1],
    ['Ferry', 'one  from Ann', 1],
  ]);
  // notesIn() only counts files, so what belongs to the drawing is compared here. There have to be
  // two files, one in the note and one in the copy, both with the same appData.
  const files = [...ann.library.table<{ appData: object }>('resource').values()];
  expect(files.map((file) => file.appData)).toEqual([appData, appData]);
});

// The phone's text meets 'first' and copies it, which makes 'first,first'. At its next update the
// service's text becomes 'second', so it has to copy that as well. With three notes its updates
// are dropped, and its own text stays unsent. The tablet then meets 'second' with a copy already
// there: its text replaces it, and no fourth note is made.
test('a text that two devices write over has one copy, though one of them has already copied another', async () => {
  const { library, own, device } = writer();
  const note = library.createNote({ seed: 'n', title: 'Note', content: text('one') }).guid;
  const [phone, tablet] = [await device(), await device()];
  for (const [device, words] of [
    [phone, 'phone'],
    [tablet, 'tablet'],
  ] as const) {
    await device.open(note);
    device.host.setOnline(false);
    await device.write(note, text(words));
  }
  library.updateNote({ guid: note, content: text('first') });
  const { switches } = running.service;
  const texts = () => own().map(([, words]) => words);
  switches.chance = (method) => {
    // The list is read anew for the second condition. Changing the text to 'second' leaves two
    // notes, so that very update gets through to the service and finds the other text there,
    // instead of being dropped.
    if (!method.startsWith('updateNote')) return undefined;
    if (texts().join() === 'first,first') library.updateNote({ guid: note, content: text('second') });
    return texts().length > 2 ? { drop: 'before' } : undefined;
  };
  phone.host.setOnline(true);
  await expect.poll(texts).toEqual(['second', 'first', 'second']);
  phone.host.setOnline(false);
  switches.clear();
  await tablet.send();
  expect(texts()).toEqual(['tablet', 'first', 'second']);
});

// Just before the phone's copy of 'other' arrives, somebody else makes one with the same seed. The
// seed depends on the note and on the text that is copied, so both mean the same copy, and the
// phone has to accept the one that is there.
test('owner and guest who find another text at the same time keep one copy of it', async () => {
  const { id, library, own, device } = writer();
  const note = library.createNote({ title: 'Note', content: text('one') }).guid;
  const phone = await device();
  await phone.open(note);
  phone.host.setOnline(false);
  await phone.write(note, text('phone'));
  const other = text('other');
  library.updateNote({ guid: note, content: other });
  const { switches } = running.service;
  switches.chance = (method) => {
    const seed = md5(conflictSeed(note, md5(other), 0));
    // Once the copy exists there are two notes, so the condition keeps this from making it again
    // at a later createNote.
    if (method === 'createNote' && own().length === 1)
      library.createNote({ seed, title: 'Note', content: other }, id, writer().id);
    return undefined;
  };
  await phone.send();
  expect(own().map(([, words]) => words)).toEqual(['phone', 'other']);
});

// The text is sent by the sync, while the photo is finished only after it. The second has to find
// the note that the first has gone to, or Ben would get one note with the words and another with
// the photo.
test('what a guest has written and a photo that is on its way are in one note when they may only read there by then', async () => {
  const all = await guestIn('notebook');
  const { ben, guest, ferry } = all;
  await guest.write(ferry, text('one', 'bring the tickets'));
  await guest.host.files.write('cache/photo', new TextEncoder().encode('a photo'));
  const files = [{ path: 'cache/photo', mime: 'text/plain', filename: 'photo.txt' }];
  const addition = { note: ferry, files };
  await guest.run('additionKeep { isDone }', { id: 'a', addition });
  await ends['the guest may only read'](all);
  guest.host.setOnline(true);
  await guest.sync();
  await guest.run('additionFinish(id: "a") { note }');
  await guest.send();
  await expect.poll(ben.own).toEqual([['Ferry', 'one  bring the tickets', 1]]);
});

// The old photo is already on the service, in a note that Ben may no longer change; the new one is
// still on the device. The draft shows both, so the note that takes the words has to get one from
// each side, which gives two files.
test('photos, new and old, are in the note that gets the words beside them when a guest may only read before they are saved', async () => {
  const all = await guestIn('notebook');
  const { ben, guest, ferry } = all;
  await guest.attach(ferry, 'an old photo');
  await guest.send();
  guest.host.setOnline(false);
  await guest.attach(ferry);
  const shown = ['a photo', 'an old photo'].map(
    (photo) => `<qd-media type="text/plain" hash="${md5(photo)}"/>`,
  );
  await typed(ferry, guest, `typed${shown.join('')}`);
  await ends['the guest may only read'](all);
  await guest.send();
  await expect.poll(ben.own).toEqual([['Ferry', 'one  typed', 2]]);
});

// The second draft is again based on 'one' and is written for Ann's note, as an editor that is
// still open would do. It has to reach the note that took the first words, although that lies in
// the trash, and replace 'typed' there instead of adding a line to it.
test('what a guest goes on writing, though they may only read, brings back the note that got their words from the trash', async () => {
  const all = await guestIn('notebook');
  const { ben, guest, ferry } = all;
  await typed(ferry, guest);
  await ends['the guest may only read'](all);
  await guest.send();
  // Ann's note isn't in Ben's library, so the first key there is the note that was made for his
  // words.
  const [heir] = ben.library.table('note').keys();
  await guest.run(`noteDelete(note: "${heir}")`);
  await typed(ferry, guest, 'typed on');
  await guest.send();
  await expect.poll(ben.own).toEqual([['Ferry', 'one  typed on', 0]]);
});

// The photo and the text part ways here. While Ann's note is out of reach, the photo goes to a
// note of Ben's and the text is held back. When the note returns, the text goes there, and the
// photo it shows has to be there, too.
test('a photo is in the note whose text shows it, though that was out of reach when the photo was sent', async () => {
  const { ann, ben, guest, ferry, trips } = await guestIn('notebook');
  await guest.attach(ferry);
  const photo = `<qd-media type="text/plain" hash="${md5('a photo')}"/>`;
  await guest.write(ferry, text('one', `bring the tickets${photo}`));
  const own = ann.library.createNotebook({ seed: 'o', name: 'Own' }).guid!;
  ann.library.updateNote({ guid: ferry, notebookGuid: own });
  const { switches } = running.service;
  // Only updateNote is dropped, not the making of notes: the photo needs a new note to go to,
  // while the text must keep waiting.
  switches.chance = (method) => (method.startsWith('updateNote') ? { drop: 'before' } : undefined);
  guest.host.setOnline(true);
  await until('the photo has gone elsewhere', () => ben.own()[0]?.[2] === 1);
  ann.library.updateNote({ guid: ferry, notebookGuid: trips });
  const { confirmed } = guest.assembled.accounts.current!.store;
  await until('the guest has the note again', async () => {
    await guest.refresh();
    return confirmed.read(null, { id: ferry, type: 'Note' });
  });
  switches.clear();
  await guest.send();
  await expect.poll(ann.own).toEqual([['Ferry', 'one  bring the tickets', 1]]);
});

/** A note with a task, whose copy has arrived in the notebook without it. */
async function copyWithoutTask(
  { run, send, host, assembled }: Device,
  name: string,
  to: string,
  hasArrived: () => boolean,
) {
  // The note and its task are sent before anything is dropped, so the service has both. After that
  // taskImportIntoNote is dropped, and the note arrives in the new place alone. The switch is
  // still set on return; callers clear it once they have done what happens meanwhile.
  const bag = await run('noteCreate', { label: 'Bag', noteContent: text('one', taskGroupBlock('g')) });
  await run(`taskCreate(container: "${bag}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await send();
  const { switches } = running.service;
  switches.chance = (method) => (method === 'taskImportIntoNote' ? { drop: 'before' } : undefined);
  const result = await run(`${name}(note: "${bag}", ${to})`);
  await until('the note has arrived', hasArrived);
  // No change is waiting by then, though the tasks haven't arrived. What is still owed must
  // therefore outlast the change that caused it, which is what the callers test.
  await until('the device knows', () => !assembled.accounts.current!.store.loadPending().length);
  host.setOnline(false);
  return result;
}

test.each<[string, (all: Awaited<ReturnType<typeof guestIn>>, bag: string) => Promise<unknown>]>([
  ['is closed to them', ends['the share ends']],
  ['has lost it', async ({ ann }, bag) => ann.library.expungeNotes([bag])],
])(
  'the tasks of a note that somebody has moved into a notebook which %s before they come there are kept',
  async (_, end) => {
    const all = await guestIn('notebook');
    const { ann, ben, guest, trips } = all;
    // Ann then has Ferry and Bag, which makes two, and Ben has nothing left of his own. Before
    // that the move isn't complete, and ending the share would test something else.
    const hasArrived = () => ann.own().length === 2 && ben.own().length === 0;
    const bag = await copyWithoutTask(guest, 'noteMove', `targetContainer: "${trips}"`, hasArrived);
    await end(all, bag);
    running.service.switches.clear();
    await guest.send();
    await expect.poll(ben.own).toEqual([['Bag', '', 0, 'Pack']]);
  },
);
// The opposite of the test above: whoever deletes the copy wants its tasks gone as well. A device
// that saved them would make another note for 'Pack', so only the first note may be left, with its
// own task.
test('the tasks of a copy that its maker deletes for good before they come there go with it', async () => {
  const { library, own, device } = writer();
  const phone = await device();
  const [notebook] = library.table('notebook').keys();
  const copy = await copyWithoutTask(phone, 'noteCopy', `container: "${notebook}"`, () => own().length === 2);
  for (const name of ['noteDelete', 'noteExpunge']) await phone.run(`${name}(note: "${copy}")`);
  running.service.switches.clear();
  await phone.send();
  expect(own()).toEqual([['Bag', 'one', 0, 'Pack']]);
});

/** Somebody who has a note of their business open, and no network. */
async function atWork() {
  // The business gets the person's own id, and its library is asked for with the negative of that,
  // so each test has a business to itself. The person joins before the device is made, which finds
  // the business when it starts.
  const { id, library: home, device } = writer();
  const { vaultUserID } = joinBusiness(running.service.accounts, id, { id, name: `Works ${id}` });
  const work = running.service.library(-id);
  const phone = await device();
  const { confirmed } = phone.assembled.accounts.current!.store;
  // Takes a notebook that the device already knows, so that it can receive the note made in it.
  // The send below fetches that note before it is opened.
  const notebookGuid = await until('there is a notebook', () =>
    [...work.table('notebook').keys()].find((one) => confirmed.read(null, { id: one, type: 'Notebook' })),
  );
  const plan = { title: 'Plan', content: text('one') };
  const note = work.createNote({ ...plan, notebookGuid }).guid;
  await phone.send();
  await phone.open(note);
  phone.host.setOnline(false);
  return {
    ...{ device, home, work, phone, note },
    trash: (library: Library, guid: string) => library.updateNote({ guid, active: false }),
    /** What a move begins with. */
    copyTo(library: Library, former = note) {
      // A move between libraries leaves a new note whose seed comes from the id of the former one,
      // and the former in the trash. This does the first half and `trash` the second, so a test
      // can put something between them. Given the id of a copy, it makes the next link of the
      // chain.
      const seed = md5(heirSeed(former));
      if (library === home) return home.createNote({ ...plan, seed }).guid;
      return work.createNote({ ...plan, seed, notebookGuid }, vaultUserID).guid;
    },
    /** The phone hears that the note is in the trash, or of another one, before it can send anything. */
    async hear(id = note) {
      const { switches } = running.service;
      // The pattern is shorter than in the other tests, so that it covers upload as well as
      // update: a photo must not go ahead either.
      switches.chance = (method) => (/^(create|up)/.test(method) ? { drop: 'before' } : undefined);
      phone.host.setOnline(true);
      await until('it has heard of that', async () => {
        await phone.refresh();
        const found = confirmed.read(null, { id, type: 'Note' });
        // The note itself is known to the device from the start, so being found says nothing; it
        // has to be in the trash. For any other id it is enough that it has come.
        return found && (id !== note || found.NodeFields.deleted);
      });
      // The network goes before the switches are cleared. The other way round, a waiting change
      // could slip out in between.
      phone.host.setOnline(false);
      switches.clear();
    },
  };
}
type AtWork = Awaited<ReturnType<typeof atWork>>;
/**
 * What is left when title, text, photo and task have all arrived in one note. Rows use it for the
 * side where the note should be and an empty list for the other side.
 */
const mine = [['My plan', 'one  for me', 1, 'Pack']];
// The columns after the action are the notes at home and then those at work. A note that was taken
// home gets the words there, even from the trash or after its deletion. One that was thrown away
// without a copy comes back at work.
test.each<[string, (all: AtWork) => unknown, atHome: unknown[][], atWork: unknown[][]]>([
  [
    'taken home',
    async ({ device, home, work, note }) => {
      const tablet = await device();
      await tablet.move(note, home.defaultNotebook.guid!);
      await until('it has left', () => work.note(note).deleted);
    },
    mine,
    [],
  ],
  [
    'taken home, as this device hears first,',
    async ({ home, work, note, copyTo, trash, hear }) => {
      copyTo(home);
      trash(work, note);
      await hear();
    },
    mine,
    [],
  ],
  [
    'taken home and thrown away there',
    ({ home, work, note, copyTo, trash }) => {
      trash(home, copyTo(home));
      trash(work, note);
    },
    mine,
    [],
  ],
  [
    'taken home and deleted for good there, as this device hears first,',
    async ({ home, work, note, copyTo, trash, hear }) => {
      home.expungeNotes([copyTo(home)]);
      trash(work, note);
      await hear();
    },
    mine,
    [],
  ],
  [
    'taken home and back',
    ({ home, work, note, copyTo, trash }) => {
      // Two links: the note leads to the one at home, and that leads to the next one at work. The
      // middle one is gone, so the device has to look past it, or the words would end up at home.
      const former = copyTo(home);
      copyTo(work, former);
      home.expungeNotes([former]);
      trash(work, note);
    },
    [],
    mine,
  ],
  [
    'taken home and back, and then thrown away,',
    ({ home, work, note, copyTo, trash }) => {
      const former = copyTo(home);
      trash(work, copyTo(work, former));
      home.expungeNotes([former]);
      trash(work, note);
    },
    [],
    mine,
  ],
  ['thrown away', ({ work, note, trash }) => trash(work, note), [], mine],
])(
  'what is written in a note of the business that was %s meanwhile is where the note is now',
  async (_, meanwhile, left, leftAtWork) => {
    const all = await atWork();
    const { home, work, phone, note } = all;
    await phone.attach(note);
    const photo = `<qd-media type="text/plain" hash="${md5('a photo')}"/>`;
    await phone.addTask(note, 'Pack');
    await phone.write(note, text('one', `for me${photo}${taskGroupBlock('g')}`));
    await phone.run(`noteSetLabel(note: "${note}", label: "My plan")`);
    await meanwhile(all);
    await phone.send();
    expect([notesIn(home), notesIn(work)]).toEqual([left, leftAtWork]);
    // Colleagues can still read it there.
    const old = work.note(note);
    // The old note must not have taken any of the changes on their way. In the last row it isn't
    // in the trash any more, as it has got the words itself, so there is nothing to compare.
    if (old.deleted) expect(old).toMatchObject({ title: 'Plan', content: text('one'), resources: [] });
  },
);

// Both sides have changed the text 'one' since: home has a line before it and the draft one after
// it. The two are joined to 'since', 'one', 'typed', so neither replaces the other.
test('what was still being typed in a note of the business is with what others have written since at home', async () => {
  const { home, work, phone, note, copyTo, trash, hear } = await atWork();
  await typed(note, phone);
  trash(work, note);
  await hear();
  // It seems to be thrown away, and comes back on this device.
  await phone.run('noteSaveDraft(session: "s") { success }');
  home.updateNote({ guid: copyTo(home), content: text('since', 'one') });
  await phone.send();
  expect([notesIn(home), notesIn(work)]).toEqual([[['Plan', 'since  one  typed', 0]], []]);
});

// The device hears of the new note while the old one isn't in the trash yet, and the draft has
// already been saved as a change for the old one. The result has to be the same as when the news
// comes in the other order.
test('a text is joined to the note that its old one has become, though the device has heard of that first', async () => {
  const { home, work, phone, note, copyTo, trash, hear } = await atWork();
  await typed(note, phone);
  await phone.run('noteSaveDraft(session: "s") { success }');
  const moved = copyTo(home);
  home.updateNote({ guid: moved, content: text('since', 'one') });
  await hear(moved);
  trash(work, note);
  await phone.send();
  expect([notesIn(home), notesIn(work)]).toEqual([[['Plan', 'since  one  typed', 0]], []]);
  // An editor that still has the old one open can't bring it back either.
  const back = phone.run(`noteRestore(note: "${note}", isForWords: true)`);
  await expect(back).rejects.toThrow('moved');
});

// Nothing but a title waits here. It goes to the note at home, which keeps its text, and the one
// at work stays in the trash.
test('a title alone doesn’t bring back a note of the business that was taken home', async () => {
  const { home, work, phone, note, copyTo, trash } = await atWork();
  await phone.run(`noteSetLabel(note: "${note}", label: "My plan")`);
  copyTo(home);
  trash(work, note);
  await phone.send();
  expect([notesIn(home), notesIn(work)]).toEqual([[['My plan', 'one', 0]], []]);
});

// Only a title was given, but the note it should go to at home no longer exists. The new one there
// must have the text 'one' as well, or it would be a title without a note.
test('a title that brings back a note of the business takes its text along if that was deleted for good at home', async () => {
  const { home, work, phone, note, copyTo, trash, hear } = await atWork();
  trash(work, note);
  await hear();
  await phone.run(`noteRestore(note: "${note}", isForWords: true)`);
  await phone.run(`noteSetLabel(note: "${note}", label: "My plan")`);
  home.expungeNotes([copyTo(home)]);
  await phone.send();
  await expect.poll(() => [notesIn(home), notesIn(work)]).toEqual([[['My plan', 'one', 0]], []]);
});

// In both rows the task has been made for the old note, so it has to change places with it. The
// last check makes sure that it isn't left in the old note as well.
test.each<[string, (all: AtWork) => unknown]>([
  ['deleted for good', ({ home, copyTo }) => home.expungeNotes([copyTo(home)])],
  ['thrown away', ({ home, copyTo, trash }) => trash(home, copyTo(home))],
])(
  'a task that brings back a note of the business is at home with its text if that was taken there and %s',
  async (_, meanwhile) => {
    const all = await atWork();
    const { home, work, phone, note, trash, hear } = all;
    trash(work, note);
    await hear();
    await phone.run(`noteRestore(note: "${note}", isForWords: true)`);
    await phone.addTask(note, 'Pack');
    meanwhile(all);
    await phone.send();
    await expect.poll(() => [notesIn(home), notesIn(work)]).toEqual([[['Plan', 'one', 0, 'Pack']], []]);
    expect(running.service.entities.list({ note }, ClientVantleTypes.EntityType.TASK)).toEqual([]);
  },
);

// Ben's own note has the seed that belongs to Ann's, and hers is in the trash, just as after a
// move. Text and task go to his, and neither may come back in hers.
test('what a guest has written is in their own note when they have taken it out of the shared notebook meanwhile', async () => {
  const { ann, ben, guest, ferry } = await guestIn('notebook');
  await guest.addTask(ferry, 'Pack');
  await guest.write(ferry, text('one', `for Ben${taskGroupBlock('g')}`));
  ben.library.createNote({ seed: md5(heirSeed(ferry)), title: 'Ferry', content: text('one') });
  ann.library.updateNote({ guid: ferry, active: false });
  await guest.send();
  expect([ann.own(), ben.own()]).toEqual([[], [['Ferry', 'one  for Ben', 0, 'Pack']]]);
  // Ann can still read the old one in the trash.
  expect(running.service.entities.list({ note: ferry }, ClientVantleTypes.EntityType.TASK)).toEqual([]);
});
// guestIn() calls the function before it makes a device, so both values are set once it returns.
// They tell the test which library is the business and in whose name to make the note there.
test('what a guest has written is in their business when they have taken the note there meanwhile', async () => {
  let [work, vaultUserID] = [0, 0];
  const { ann, guest, ferry } = await guestIn('notebook', ({ id }) => {
    work = -id;
    ({ vaultUserID } = joinBusiness(running.service.accounts, id, { id, name: `Works ${id}` }));
  });
  await guest.write(ferry, text('one', 'for Ben'));
  const library = running.service.library(work);
  const [notebookGuid] = library.table('notebook').keys();
  const moved = {
    seed: md5(heirSeed(ferry)),
    title: 'Ferry',
    content: text('one'),
    notebookGuid: notebookGuid!,
  };
  library.createNote(moved, vaultUserID);
  ann.library.updateNote({ guid: ferry, active: false });
  await guest.send();
  expect([ann.own(), notesIn(library)]).toEqual([[], [['Ferry', 'one  for Ben', 0]]]);
});
// The text waits on a device that was closed before its owner joined, so it was written without
// any knowledge of the business. Updates are dropped until the note has been taken there, or the
// text would simply go to Ann's note.
test('what a guest has written before they join a business arrives, though they have taken the note there since', async () => {
  const { ann, ben, guest, ferry } = await guestIn('notebook');
  await guest.write(ferry, text('one', 'for Ben'));
  await guest.assembled.close();
  const { accounts } = running.service;
  const { vaultUserID } = joinBusiness(accounts, ben.id, { id: ben.id, name: `Works ${ben.id}` });
  const { switches } = running.service;
  switches.chance = (method) => (method.startsWith('updateNote') ? { drop: 'before' } : undefined);
  guest.host.setOnline(true);
  // Devices look for a new business when they start.
  await guest.restart();
  // The restart opens the account anew, so its store and its work are taken from there and not
  // from anything read before. The note is made only after the device knows of the business.
  const { store, work } = await until('the account is open', () => guest.assembled.accounts.current);
  await until('it has heard of that', () => store.sync.context(VAULT_USER_CONTEXT));
  const { guid } = running.service.desk(accounts.newToken(vaultUserID, 'd')).createNotebook({ name: 'Work' });
  const moved = { seed: md5(heirSeed(ferry)), title: 'Ferry', content: text('one'), notebookGuid: guid };
  const library = running.service.library(-ben.id);
  library.createNote(moved, vaultUserID);
  ann.library.updateNote({ guid: ferry, active: false });
  switches.clear();
  await until('all is sent', async () => !(await work.flush(1000)));
  expect([ann.own(), notesIn(library)]).toEqual([[], [['Ferry', 'one  for Ben', 0]]]);
});

// The first waiting change finds the task in an old note that was already copied elsewhere with
// it. After one move the result is at home, after two it is at work again, in a third note.
test.each([
  ['out of a business', 1],
  ['out of a business and back', 2],
])(
  'what is done with the tasks of a note that was moved %s meanwhile is in the new note alone',
  async (_, times) => {
    const { device, home, work, phone, note } = await atWork();
    const content = `<qd-note>${taskGroupBlock('g')}</qd-note>`;
    work.updateNote({ guid: note, content });
    const task = await phone.addTask(note, 'Pack');
    // Reminder 4000 is on the service before the phone loses its network. Then it is deleted, and
    // 5000 is made and changed to 6000. The new note should have only 6000, while the old one
    // still has 4000, just as its task is still the open 'Pack'.
    const remind = async (reminderDate: number) => {
      const reminder = `source: "${task}", reminderDate: ${reminderDate}, reminderDateUIOption: date_time`;
      return await phone.run(`reminderCreate(${reminder})`);
    };
    const known = await remind(4000);
    await phone.send();
    phone.host.setOnline(false);
    await phone.addTask(note, 'Lock up');
    await phone.run(`taskUpdate(task: "${task}", label: "Pack the tent", status: completed)`);
    await phone.run(`reminderDelete(reminder: "${known}")`);
    const reminder = await remind(5000);
    await phone.run(`reminderUpdate(reminder: "${reminder}", reminderDate: 6000)`);

    const tablet = await device();
    let moved = note;
    // The slice takes one or two of the places. Each move starts from the id that the one before
    // has given, and it is sent before the next, so the service has the whole chain.
    for (const notebook of [home.defaultNotebook.guid, work.note(note).notebookGuid].slice(0, times)) {
      moved = await tablet.move(moved, notebook!);
      await tablet.send();
    }
    await phone.send();
    const all = ['Plan', '', 0, 'Pack the tent', 'Lock up'];
    await expect.poll(() => [notesIn(home), notesIn(work)]).toEqual(times === 1 ? [[all], []] : [[], [all]]);
    // Colleagues can still read the old one in the trash.
    const { REMINDER, TASK } = ClientVantleTypes.EntityType;
    const { entities } = running.service;
    expect(entities.list({ note }, TASK)).toMatchObject([{ label: 'Pack', status: 'open' }]);
    const dates = (id: string) =>
      entities.list({ note: id }, REMINDER).map(({ reminderDate }) => reminderDate);
    expect([note, moved].map(dates)).toEqual([[4000], [6000]]);
  },
);

// Phone and tablet have both moved the note into the business, and the tablet has taken it back
// home since. The later place counts: the phone's text and photo go home, and its own move must
// not leave another note at work.
test('what is written in a note that somebody moves into a business is kept, though another device has moved it there and back', async () => {
  const { device, home, work, phone, note: former } = await atWork();
  const notebooks = [work.note(former).notebookGuid, home.defaultNotebook.guid];
  // The note that atWork() makes isn't needed here and would spoil the check for an empty
  // business. Its notebook is read above, while the note still exists.
  work.expungeNotes([former]);
  const note = home.createNote({ title: 'Bag', content: text('one') }).guid;
  await phone.send();
  await phone.open(note);
  phone.host.setOnline(false);
  await phone.attach(note);
  await phone.write(note, text('one', `two<qd-media type="text/plain" hash="${md5('a photo')}"/>`));
  await phone.move(note, notebooks[0]!);
  const tablet = await device();
  let moved = note;
  for (const notebook of notebooks) {
    moved = await tablet.move(moved, notebook!);
    await tablet.send();
  }
  await phone.send();
  expect(notesIn(home)).toContainEqual(['Bag', 'one  two', 1]);
  expect(notesIn(work)).toEqual([]);
});

// One task existed before the note was moved and the other is made in the old note afterwards.
// Both get new words under the ids that the phone knows, and these have to reach the tasks in the
// new note.
test('a task of a note that another device has taken out of a business keeps the words that it gets after that', async () => {
  const { device, home, work, phone, note } = await atWork();
  work.updateNote({ guid: note, content: `<qd-note>${taskGroupBlock('g')}</qd-note>` });
  const known = await phone.addTask(note, 'Pack');
  await phone.send();
  phone.host.setOnline(false);
  const tablet = await device();
  await tablet.move(note, home.defaultNotebook.guid!);
  await tablet.send();
  const made = await phone.addTask(note, 'Lock');
  await phone.run(`taskUpdate(task: "${known}", label: "Pack the tent")`);
  await phone.run(`taskUpdate(task: "${made}", label: "Lock up")`);
  await phone.send();
  await expect.poll(() => notesIn(home)).toEqual([['Plan', '', 0, 'Pack the tent', 'Lock up']]);
});

const withPhoto = text('two', `<qd-media type="text/plain" hash="${md5('a photo')}"/>`);
/**
 * The send comes first because the note was made on the service, and the device can't open it
 * before it has heard of it.
 */
async function writeWithPhoto(device: Device, note: string): Promise<void> {
  await device.send();
  await device.open(note);
  await device.attach(note);
  await device.write(note, withPhoto);
  await device.send();
}
/** Another device takes home what `make` brings into the business, before its photo is there. */
async function takeHomeEarly({ home, work, phone, copyTo, trash }: AtWork, make: () => Promise<unknown>) {
  // Uploads are answered with 503 while other requests get through, so the note arrives without
  // its photo. It is then taken home in that state. Once uploads work again, the phone has to
  // bring the photo to the note at home instead of the one in the trash.
  const known = new Set(work.table('note').keys());
  const { switches } = running.service;
  let isOnItsWay = false;
  switches.chance = (method) => {
    if (method !== 'upload') return undefined;
    isOnItsWay = true;
    return { status: 503 };
  };
  await make();
  phone.host.setOnline(true);
  await until('the photo is on its way', () => isOnItsWay);
  phone.host.setOnline(false);
  // The ids were collected before `make`, so the one that is new now is what it has brought. The
  // copy at home gets the text that shows the photo, but no file.
  const made = [...work.table('note').keys()].find((id) => !known.has(id))!;
  home.updateNote({ guid: copyTo(home, made), content: withPhoto });
  trash(work, made);
  switches.clear();
  await phone.send();
  return [notesIn(home), notesIn(work)];
}
// After a copy the first note is still at home beside the one that was taken there, which makes
// two; after a move there is one. 'Plan' with 'one' is the note that atWork() makes, and nothing
// touches it.
test.each([
  ['noteCopy', 'container', 2],
  ['noteMove', 'targetContainer', 1],
])(
  'the photo of a note that %s brings into a business follows it if it is taken home early',
  async (change, to, count) => {
    const all = await atWork();
    const { home, work, phone } = all;
    const note = home.createNote({ title: 'Plan', content: text('one') }).guid;
    await writeWithPhoto(phone, note);
    const place = work.note(all.note).notebookGuid;
    const make = () => phone.run(`${change}(note: "${note}", ${to}: "${place}")`);
    const mine = Array.from({ length: count }, () => ['Plan', 'two', 1]);
    expect(await takeHomeEarly(all, make)).toEqual([mine, [['Plan', 'one', 0]]]);
  },
);
// Another device has written 'two' with a photo, while the phone still builds on 'one'. Its
// 'three' takes the note and puts 'two' into a copy, and that copy is taken home before its photo
// is there. This must not hold up 'three'.
test('a text that takes the place of another one with a photo arrives, though the copy of that is taken home early', async () => {
  const all = await atWork();
  await writeWithPhoto(await all.device(), all.note);
  const [, left] = await takeHomeEarly(all, () => all.phone.write(all.note, text('three')));
  expect(left).toContainEqual(['Plan', 'three', 1]);
});

// Bag has the seed of the page's successor but was made by somebody else, in a notebook. Words
// from a private page must not turn up there, so they go to another note called 'Page'.
test.each<[string, (page: string, phone: Device, hear: () => Promise<string>) => Promise<unknown>, string]>([
  [
    'the last words for a private page',
    (page, { write }) => write(page, text('one', 'for me')),
    'one  for me',
  ],
  [
    'what is written on in the note that takes over for one',
    async (page, { write, run }, hear) => {
      await write(page, text('one', 'for me'));
      await run('noteSetContent', { note: await hear(), noteContent: text('one', 'for me', 'alone') });
    },
    'one  for me  alone',
  ],
  [
    'what another app has shared with one',
    async (page, { run }, hear) => {
      const addition = { note: page, title: 'Page', markup: '<div>for me</div>' };
      await run('additionKeep { isDone }', { id: 'a', addition });
      await hear();
      await run('additionFinish(id: "a") { note }');
    },
    'for me',
  ],
])('%s isn’t in the note that a guest has made to take over', async (_, write, left) => {
  const { id, library, own, device } = writer();
  const trips = library.createNotebook({ name: 'Trips' }).guid!;
  const page = library.createNote({ title: 'Page', content: text('one') }).guid;
  const phone = await device();
  await phone.open(page);
  phone.host.setOnline(false);
  const end = () => {
    const bag = { seed: md5(heirSeed(page)), title: 'Bag', notebookGuid: trips };
    if (library.isTaken('note', page)) library.createNote(bag, id, writer().id);
    library.expungeNotes([page]);
  };
  // The second function is for rows in which the device hears of the end before the last step. It
  // ends the page, lets the device learn of that without sending, and gives the id of the note
  // that now stands for 'Page'.
  await write(page, phone, async () => {
    end();
    const { switches } = running.service;
    switches.chance = (method) => (/^(create|update)/.test(method) ? { drop: 'before' } : undefined);
    phone.host.setOnline(true);
    const { confirmed } = phone.assembled.accounts.current!.store;
    await until('it has heard of that', () => !confirmed.read(null, { id: page, type: 'Note' }));
    phone.host.setOnline(false);
    switches.clear();
    const { list } = await phone.read<{ list: { id: string; label: string }[] }>(
      'NotesNotInTrash { list { id label } }',
    );
    return list.find(({ label }) => label === 'Page')?.id ?? '';
  });
  // The first row doesn't ask to hear of it, so its page is still there and ends now, after the
  // words were written. The other rows have done this already.
  if (library.table('note').has(page)) end();
  await phone.send();
  await expect.poll(own).toEqual([
    ['Bag', '', 0],
    ['Page', left, 0],
  ]);
  // Bag was made first, so its key comes first. The two questions about the same page get
  // different answers: words written in it belong to the heir, while a link to it leads to Bag.
  const [bag, heir] = library.table('note').keys();
  const shown = `{ written: movedNote(note: "${page}") linked: movedNote(note: "${page}", isLink: true) }`;
  expect(await phone.ask(shown)).toEqual({ written: heir, linked: bag });
});

// The addition is kept while the page exists and finished after it is gone. By then a note with
// the seed of its successor is in a notebook that Ben can see, but it is Ann's. The words have to
// go to a note in his own library.
test('what another app has shared with a private page isn’t in the note that somebody has made to take over in a notebook that they share', async () => {
  const { ann, ben, guest, trips } = await guestIn('notebook');
  const page = ben.library.createNote({ title: 'Page', content: text('one') }).guid;
  guest.host.setOnline(true);
  await guest.sync();
  const addition = { note: page, title: 'Page', markup: '<div>for me</div>' };
  await guest.run('additionKeep { isDone }', { id: 'a', addition });
  ann.library.createNote({ seed: md5(heirSeed(page)), title: 'Bag', content: text(), notebookGuid: trips });
  ben.library.expungeNotes([page]);
  await until('Bag has come', async () => {
    await guest.refresh();
    return (await guest.read<{ count: number }>('NotesNotInTrash { count }')).count === 2;
  });
  await guest.run('additionFinish(id: "a") { note }');
  await expect.poll(ben.own).toEqual([['Page', 'for me', 0]]);
});

// The seed for this note comes from Ann's id alone, so somebody else can work it out, too. Ben
// tries to make the note in the shared notebook before her device does, and her tasks must still
// not reach him.
test('tasks without a note aren’t for a guest who wants to make the note that they get', async () => {
  const { ann, ben, owner, trips } = await guestIn('notebook');
  const { accounts, entities } = running.service;
  owner.host.setOnline(false);
  const { note } = running.withToken(accounts.newToken(ben.id, 'd'));
  const key = await note('authenticateToSharedNotebook', { shareKeyOrGlobalId: trips });
  const seed = md5(getDefaultTaskNoteSeed(ann.id));
  const made = running
    .withToken(key.authenticationToken!)
    .note('createNote', { note: { seed, title: 'Bag', notebookGuid: trips } });
  // Whether the service accepts Ben's note is left open. The test only asks where the task ends
  // up, so a refusal is as good as a success here.
  await made.catch(() => null);
  const { result } = await owner.run<{ result: { defaultTaskNoteID: string; taskGroupID: string } }>(
    'taskGroupCreateDefaultTaskNoteUpsert(defaultTaskNoteLabel: "To do") { result { defaultTaskNoteID taskGroupID } }',
  );
  const { defaultTaskNoteID: container, taskGroupID: taskGroupNoteLevelID } = result;
  await owner.run('taskCreate', { container, taskGroupNoteLevelID, label: 'Call the doctor' });
  await owner.send();
  // Ann's own note has to exist under her label with the task in it; which words it holds doesn't
  // matter. The check after it reads all that Ben would be sent from the beginning, so a task that
  // had been with him for a moment would show as well if it were still listed.
  expect(ann.own()).toContainEqual(['To do', expect.any(String), 0, 'Call the doctor']);
  expect(JSON.stringify(entities.since(ben.id, 0))).not.toContain('Call the doctor');
});
