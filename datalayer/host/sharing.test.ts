/*
 * Plays sharing between devices of Ann and Ben against a service in the same process: notebooks,
 * single notes, spaces, tags, tasks and conversations, with rights that change while somebody is
 * offline or still typing. Each test has a service of its own, on which both are signed up afresh;
 * `deviceOf` signs in a device, and what it shows is compared with what the service holds. Trouble
 * comes from `switches`, which fail, delay or drop calls, from taking a device offline or from a
 * failing disk. Devices learn of changes in their own time, so a state that arrives by itself is
 * polled for.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { md5 } from '../../core/md5';
import { createTraceContext } from '../../core/trace';
import { joinBusiness } from '../../noteservice/accounts/business';
import type { NoteRecord } from '../../noteservice/library';
import { confirmAddress } from '../../noteservice/signIn/confirmation';
import { type TestService, testService } from '../../noteservice/testClient';
import { QDRSErrorCode, QDRSSystemException, TContactType } from '../../protocol/service';
import { ClientVantleTypes } from '../../protocol/vantle';
import { taskGroupBlock } from '../../qdml';
import { recordShareAcceptMetadata } from '../plugins/noteFetch/shareMetadata';
import { person, until } from './testClient';

let running: TestService;
/**
 * Emptied before each test and filled by `signUp`. The key is the name, which is also the part of
 * the address before the @.
 */
let people: Record<string, ReturnType<typeof signUp>>;
beforeEach(async () => {
  running = await testService();
  onTestFinished(running.end);
  people = {};
  // `signUp` is a constant that is defined further down. This works because hooks run after the
  // whole module has been evaluated.
  for (const name of ['Ann', 'Ben']) signUp(name);
});
afterEach(() => void vi.restoreAllMocks());

const signUp = (name: string, isUnconfirmed = false) => {
  const somebody = person(running, { email: `${name}@example.com`, name, isUnconfirmed });
  people[name] = somebody;
  return somebody;
};
/**
 * Each call signs in a further device, so calling it twice with one name gives that person a phone
 * and a tablet. `list` fits queries whose answer has a `list` of entries with `id` and `label`.
 */
async function deviceOf(name: string) {
  const device = await people[name]!.device();
  const list = async (query: string) =>
    (await device.read<{ list: { id: string; label: string }[] }>(`${query} { list { id label } }`)).list;
  return {
    ...device,
    list,
    /** Synchronizes until the list has that many entries. */
    awaitList: (query: string, count: number) =>
      until(`${count} in ${query}`, async () => {
        // The number has to match exactly, so too many entries also mean waiting. With a count of
        // 0 the result is an empty array, which is truthy and therefore ends the waiting, unlike
        // null.
        await device.refresh();
        const found = await list(query);
        return found.length === count ? found : null;
      }),
  };
}
const idOf = (name: string) => people[name]!.id;
/** Another device of Ben, which knows notebooks of friends only by their links until it is told to synchronize. */
async function deviceWithLinks() {
  const { switches } = running.service;
  // The first poll may come before the pause, and would join them.
  const exception = new QDRSSystemException({ errorCode: QDRSErrorCode.INTERNAL_ERROR });
  // This call fails from before the sign-in until `clear`, so no poll can join a notebook before
  // the pause takes effect. Afterwards it works again, and the tests can join one through the
  // links on purpose.
  switches.chance = (method) => (method === 'authenticateToSharedNotebook' ? { exception } : undefined);
  const device = await deviceOf('Ben');
  await device.run('PauseSync { success }');
  switches.clear();
  return device;
}
/**
 * Both lists have to come to exactly one entry, so this is for a guest who has no other invitation
 * and no other note yet.
 */
async function acceptNote(guest: Awaited<ReturnType<typeof deviceOf>>): Promise<void> {
  const [invitation] = await guest.awaitList('InvitationsForMe', 1);
  await guest.run(`invitationAccept(invitation: "${invitation!.id}")`);
  await guest.awaitList('NotesNotInTrash', 1);
}

test.each(['its owner ends the share', 'its owner deletes it'])(
  'a notebook is shared, accepted on the other side and written in by both, until %s',
  async (end) => {
    const library = running.service.library(idOf('Ann'));
    const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
    library.createNote({ seed: 'x', title: 'Ferry', notebookGuid: guid! });
    const ann = await deviceOf('Ann');
    const ben = await deviceOf('Ben');
    await ann.run(`notebookInvite(notebook: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
    const [invitation] = await ben.awaitList('InvitationsForMe', 1);
    expect(invitation!.label).toBe('Trips');
    await ben.run(`invitationAccept(invitation: "${invitation!.id}")`);
    await ben.awaitList('NotesNotInTrash', 1);
    await ben.run(`noteCreate(label: "Return", noteContent: "", container: "${guid}")`);
    await ann.awaitList('NotesNotInTrash', 2);

    const unshares = [{ type: 1, longIdentifier: idOf('Ben') }];
    // These calls go straight to the service with a token of Ann's. Her own device has no part in
    // ending the share and isn't told by the test.
    const { note } = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
    const isDeleted = end === 'its owner deletes it';
    if (isDeleted) await note('expungeNotebook', { guid: guid! });
    else await note('manageNotebookShares', { parameters: { notebookGuid: guid, unshares } });
    // Only the deletion is helped along by a refresh. When the share is ended, the test doesn't
    // touch Ben's device, which has to find out by itself within the five seconds below.
    if (isDeleted) await ben.refresh();
    // Without a poll: the stream tells that something has changed.
    await expect.poll(() => ben.list('NotesNotInTrash'), { interval: 300, timeout: 5000 }).toEqual([]);
    await expect.poll(() => ben.list('InvitationsForMe')).toEqual([]);
    expect((await ben.list('Notebooks')).map(({ label }) => label)).not.toContain('Trips');
  },
);

/** Ben has accepted three notes that Ann shares singly. `trouble` is asked about each call of his from now on. */
async function guestOfThreeNotes(trouble: (method: string) => Error | undefined) {
  const library = running.service.library(idOf('Ann'));
  const notes = ['Ferry', 'Hotel', 'Menu'].map((title) => library.createNote({ seed: title, title }).guid);
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  for (const note of notes)
    await ann.run(`noteInvite(note: "${note}", emails: ["Ben@example.com"], privilege: EDIT)`);
  for (const { id } of await ben.awaitList('InvitationsForMe', 3))
    await ben.run(`invitationAccept(invitation: "${id}")`);
  await ben.awaitList('NotesNotInTrash', 3);
  // Their texts arrive by the same call.
  for (const note of notes) await ben.ask(`{ Note(id: "${note}") { content { content } } }`);
  const id = idOf('Ben');
  // Set after everything has been accepted and read, so that the preparations run undisturbed.
  // Calls of other people pass without asking `trouble`, and so do those for which it returns
  // nothing.
  running.service.switches.chance = (method, userID) => {
    const exception = userID === id ? trouble(method) : undefined;
    return exception && { exception };
  };
  // The change from offline to online is what makes the device ask for news at once. Setting it
  // online while it is online already wouldn't be a change.
  const comeBack = () => {
    for (const isOnline of [false, true]) ben.host.setOnline(isOnline);
  };
  return { library, notes, ben, comeBack };
}
const NOTE = 'getNoteWithResultSpec';

test('once a guest is online again, the state of an owner is asked for once, however many notes they share singly', async () => {
  const asked: string[] = [];
  // `push` returns the new length, and `void` turns that into undefined; otherwise a number would
  // be taken for the exception of this call. What is looked for below is three reads of notes in a
  // row and then one question for the state, so a question after each note wouldn't match.
  const { comeBack } = await guestOfThreeNotes((method) => void asked.push(method));
  comeBack();
  // A note may still have been on its way before that.
  await expect.poll(() => asked.join()).toContain([NOTE, NOTE, NOTE, 'getSyncState'].join());
});
test('a singly shared note that can’t be read doesn’t keep back the others', async () => {
  // Counts the reads of notes that follow each other, and any other call of Ben's sets it back to
  // 0. The third in a row fails, whichever note that is, and the other two must get their new
  // titles all the same.
  let count = 0;
  const { library, notes, ben, comeBack } = await guestOfThreeNotes((method) => {
    if (method !== NOTE) count = 0;
    else if (++count === 3) return new QDRSSystemException({ errorCode: QDRSErrorCode.INTERNAL_ERROR });
    return undefined;
  });
  // Ben is offline while the titles change, so his device finds all three notes changed when it
  // comes back and reads them in one go.
  ben.host.setOnline(false);
  for (const guid of notes) library.updateNote({ guid, title: 'New' });
  comeBack();
  const titles = async () => (await ben.list('NotesNotInTrash')).filter(({ label }) => label === 'New');
  await expect.poll(titles).toHaveLength(2);
});
test('an owner’s account is left alone for as long as the service asks', async () => {
  const { ben, comeBack } = await guestOfThreeNotes(() => undefined);
  const rest = { errorCode: QDRSErrorCode.RATE_LIMIT_REACHED, rateLimitDuration: 600 };
  const exception = new QDRSSystemException(rest);
  let [asked, polls] = [0, 0];
  const { request } = ben.host.http;
  // Looks at the calls before they leave the device. The bodies are binary, and latin1 turns each
  // byte into one character, so the name of a method can be searched for as plain text. The call
  // itself is passed on unchanged.
  ben.host.http.request = (call) => {
    const body = Buffer.from(call.body ?? '').toString('latin1');
    if (body.includes('getMessageSyncChunk')) polls++;
    // A guest's token says so.
    if (body.includes('getSyncState') && body.includes(':G=')) {
      asked++;
      // The refusal is ordered just before the call that it is meant for goes out. Ordered
      // earlier, it could hit a question for the state of Ben's own account, which has the same
      // method name.
      running.service.switches.next('getSyncState', { exception });
    }
    return request(call);
  };
  comeBack();
  await expect.poll(() => asked).toBe(1);
  const before = polls;
  // A new note of his own gives Ben's device a reason to poll again. More than two further polls
  // show that his own account goes on as usual, while the owner's account stays at a single
  // question.
  const bringNews = () => {
    running.service.library(idOf('Ben')).createNote({ title: 'News' });
    return polls;
  };
  await expect.poll(bringNews, { interval: 200 }).toBeGreaterThan(before + 2);
  expect(asked).toBe(1);
});

test('the notes of a large notebook can be written in while the others still arrive', async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
  for (let i = 0; i < 400; i++) library.createNote({ title: `Day ${i}`, notebookGuid: guid! });
  const ann = await deviceOf('Ann');
  const ben = await deviceOf('Ben');
  await ann.run(`notebookInvite(notebook: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  const [invitation] = await ben.awaitList('InvitationsForMe', 1);
  // Each part of the download is held back, so there is a time in which the device shows some of
  // the 400 notes while others are under way. The switch stays on until the text has been written.
  running.service.switches.chance = (method) =>
    method === 'getFilteredSyncChunk' ? { delay: 1000 } : undefined;
  await ben.run(`invitationAccept(invitation: "${invitation!.id}")`);
  await ben.sent();
  // With `wait: false` the call doesn't last until the download is done, which would leave nothing
  // to write in between.
  await ben.run('ForceDownsync(wait: false) { success }');
  const [first] = await until('some are there', async () => {
    const found = await ben.list('NotesNotInTrash');
    return found.length ? found : null;
  });
  await ben.run(`noteSetContent(note: "${first!.id}", noteContent: "<qd-note><div>Rain</div></qd-note>")`);
  // Proves that the download was still going on when the text was written. Without this check the
  // test would also pass if everything had arrived before.
  expect((await ben.list('NotesNotInTrash')).length).toBeLessThan(400);
  expect((await ben.list('Notebooks')).map(({ label }) => label)).toContain('Trips');
  running.service.switches.clear();
  await ben.awaitList('NotesNotInTrash', 400);
  // The rest of the download has come in by now. It must neither replace the new text on the
  // device nor keep it from reaching the owner.
  await expect.poll(() => library.note(first!.id).content).toContain('Rain');
});

test('who has just signed up shares notes and notebooks, takes them back, and invites with a confirmed address', async () => {
  const { id, library } = signUp('New', true);
  const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
  const menu = library.createNote({ seed: 'y', title: 'Menu' }).guid;
  // Without a title, it is called by its first line.
  const content = '<qd-note><div>Packing list</div><div>Tent</div></qd-note>';
  const untitled = { title: 'Untitled', attributes: { noteTitleQuality: 0 } };
  const list = library.createNote({ seed: 'z', content, ...untitled }).guid;
  const device = await deviceOf('New');
  const ben = await deviceOf('Ben');
  const to = 'emails: ["Ben@example.com"], privilege: EDIT';
  await device.run(`notebookInvite(notebook: "${guid}", ${to})`);
  await device.run(`noteInvite(note: "${menu}", ${to})`);

  const { note, message } = running.withToken(running.service.accounts.newToken(id, 'd'));
  const parameters = { noteGuid: menu, membershipsToUnshare: [idOf('Ben')] };
  // Taking back a share works before the address is confirmed. That is why 'Menu' isn't among the
  // invitations that arrive at the end.
  expect(await note('manageNoteShares', { parameters })).toEqual({});
  // Only talking waits until the address is confirmed.
  const spec = {
    message: { body: '<msg>Lunch?</msg>' },
    participants: [{ id: 'Ben@example.com', type: TContactType.EMAIL }],
  };
  await expect(message('createMessageThread', { spec })).rejects.toMatchObject({ parameter: 'User.email' });

  await device.run(`noteInvite(note: "${list}", ${to})`);
  await ben.refresh();
  // Ben hears of nothing so far, although two shares stand by now. They are handed to him when the
  // address is confirmed, and the one that was taken back isn't.
  expect(await ben.list('InvitationsForMe')).toEqual([]);
  confirmAddress(running.service, id);
  const invitations = await ben.awaitList('InvitationsForMe', 2);
  expect(invitations.map(({ label }) => label).sort()).toEqual(['Packing list', 'Trips']);
});

test('a note that has only tasks is named after them, also for those who are invited to it', async () => {
  const library = running.service.library(idOf('Ann'));
  const content = `<qd-note>${taskGroupBlock('first')}<br/>${taskGroupBlock('second')}</qd-note>`;
  const untitled = { title: 'Untitled', attributes: { noteTitleQuality: 0 } };
  const note = library.createNote({ content, ...untitled }).guid;
  const ann = await deviceOf('Ann');
  const ben = await deviceOf('Ben');
  // Created out of order on purpose. Groups follow the order of their blocks in the text, and the
  // tasks within a group follow `sortWeight`. So 'first' gives lemons (b) before limes (c), and
  // 'second' comes after them with Kim, though its weight a is the lowest of all.
  for (const [label, group, sortWeight] of [
    ['Buy limes', 'first', 'c'],
    ['Call Kim', 'second', 'a'],
    ['Buy lemons', 'first', 'b'],
  ])
    await ann.run(
      `taskCreate(container: "${note}", label: "${label}", taskGroupNoteLevelID: "${group}", sortWeight: "${sortWeight}")`,
    );
  const snippet = 'Buy lemons · Buy limes · Call Kim';
  expect(await ann.ask(`{ Note(id: "${note}") { snippet } }`)).toEqual({ Note: { snippet } });
  // Fetches the text, after which the snippet is asked for once more. It has to be the same
  // whether or not the text is on the device.
  await ann.ask(`{ Note(id: "${note}") { content { content } } }`);
  expect(await ann.ask(`{ Note(id: "${note}") { snippet } }`)).toEqual({ Note: { snippet } });
  await ann.run(`noteInvite(note: "${note}", emails: ["Ben@example.com"], privilege: EDIT)`);
  const [invitation] = await ben.awaitList('InvitationsForMe', 1);
  expect(invitation!.label).toBe('Buy lemons');
});

test('who may only read since keeps what they wrote in a note of their own, and moves nothing there', async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
  const ferry = library.createNote({ seed: 'x', title: 'Ferry', notebookGuid: guid! }).guid;
  const ann = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
  const ben = await deviceOf('Ben');
  const contact = { id: 'Ben@example.com', type: TContactType.EMAIL };
  const shareTemplate = { notebookGuid: guid, recipientContacts: [contact], privilege: 1 };
  await ann.note('createOrUpdateNotebookShares', { shareTemplate });
  // Tells the reading of notes by which share this one can be reached. Opening it on the next line
  // then joins the notebook, without an invitation being accepted.
  recordShareAcceptMetadata(ferry, { shardId: 's1', shareName: 'Trips', nbGuid: guid! });
  await ben.ask(`{ Note(id: "${ferry}") { content { content } } }`);
  await ben.awaitList('NotesNotInTrash', 1);

  const titles = () => {
    const notes = running.service.library(idOf('Ben')).table<NoteRecord>('note').values();
    // One line for each note in Ben's own library, with the tags stripped, so 'Ferry: Late' stands
    // for a note called Ferry that contains the word Late.
    return [...notes].map(({ title, content }) => `${title}: ${content.replace(/<[^>]*>/g, '')}`);
  };
  const membershipsToUpdate = [{ recipientUserId: idOf('Ben'), individualPrivilege: 0 }];
  await ann.note('manageNotebookShares', { parameters: { notebookGuid: guid, membershipsToUpdate } });
  const write = (text: string) => `noteContent: "<qd-note><div>${text}</div></qd-note>"`;
  // Ben's device hasn't heard yet that he may only read, so it accepts the text. The service
  // refuses it, and the words go into a new note in his own library under the old title.
  await ben.run(`noteSetContent(note: "${ferry}", ${write('Late')})`);
  await until('it is a note of their own', () => titles().includes('Ferry: Late'));

  // The same is true for text that was in the editor when the device learned of it.
  await ben.refresh();
  await expect(ben.run(`noteSetContent(note: "${ferry}", ${write('Typed')})`)).rejects.toThrow(
    'cannot edit note content',
  );
  const below = library.note(ferry).content;
  const blocks = [{ id: 1, position: 1, text: '<div>Typed</div>' }];
  const changes = { base: 0, baseLength: below.length, revision: 1, blocks, removed: [], order: null };
  // By now the device knows that the note may only be read, and a plain write is turned down at
  // once. A draft is still taken, because its words were typed already and would be lost with the
  // editor. Saving it leads to a note of his own.
  await ben.run('noteKeepDraft { isKept }', {
    session: 's',
    note: ferry,
    baseHash: 'x',
    baseText: below,
    changes,
  });
  await ben.run('noteSaveDraft(session: "s") { success }');
  await until('it is another note', () => titles().includes('Ferry: Typed'));
  // This draft has a title and no changes to the text. It must lead to a note, too, which shows up
  // as 'Boat: ' since nothing is left of its text without the tags.
  await ben.run('noteKeepDraft { isKept }', {
    session: 't',
    note: ferry,
    title: { label: 'Boat', untitledNoteLabel: '-', revision: 1 },
  });
  await ben.run('noteSaveDraft(session: "t") { success }');
  await until('so is a title', () => titles().includes('Boat: '));

  // The note is in Ben's own library and stays there. Its move into the notebook that he may only
  // read is kept among the pending changes with the state 'refused', and Ann's library still has
  // its single note at the end.
  const mine = await ben.run(`noteCreate(label: "Mine", ${write('Here')})`);
  await ben.run(`noteMove(note: "${mine}", targetContainer: "${guid}")`);
  const { store } = ben.assembled.accounts.current!;
  await until('the move is refused', () => store.loadPending().some(({ state }) => state === 'refused'));
  expect(titles()).toEqual(['Ferry: Late', 'Ferry: Typed', 'Boat: ', 'Mine: Here']);
  expect(library.table('note').size).toBe(1);
});

test('what two devices have typed in a note that is gone stays, and what follows it isn’t undone', async () => {
  const library = running.service.library(idOf('Ben'));
  const below = '<qd-note><div>Ferry</div></qd-note>';
  const { guid } = library.createNote({ seed: 'x', title: 'Ferry', content: below });
  const both = [await deviceOf('Ben'), await deviceOf('Ben')];
  for (const [i, device] of both.entries()) {
    const blocks = [{ id: 1, position: 1, text: `<div>from ${i}</div>` }];
    // The order puts the new text together from ranges of the base and numbers of blocks. Here
    // that is characters 0 to 9, the opening tag, then block 1, then 25 to 35, the closing tag.
    // The 16 characters between them, the line with Ferry, are left out. `baseLength` is 35, so
    // the ranges end exactly there.
    const changes = {
      base: 0,
      baseLength: below.length,
      revision: 1,
      blocks,
      removed: [],
      order: [[0, 9], 1, [25, 35]],
    };
    await device.run('noteKeepDraft { isKept }', {
      session: `s${i}`,
      note: guid,
      baseHash: md5(below),
      baseText: below,
      changes,
    });
  }
  library.expungeNotes([guid]);
  for (const [i, device] of both.entries()) {
    // Each device first learns that the note is gone and goes offline after that, so both drafts
    // are saved for a note that no longer exists, and neither device knows of the other's.
    await device.awaitList('NotesNotInTrash', 0);
    device.host.setOnline(false);
    await device.run(`noteSaveDraft(session: "s${i}") { success }`);
  }
  const texts = () =>
    [...library.table<NoteRecord>('note').values()].map(({ content }) => content.replace(/<[^>]*>/g, ''));
  const send = async (device: (typeof both)[number]) => {
    device.host.setOnline(true);
    await device.sent();
  };
  // The answer gets lost, and the other device goes on writing.
  const { switches } = running.service;
  switches.next('createNote', { drop: 'after' });
  // The first attempt has made the note, but its answer was lost. The next ten are dropped before
  // they reach the service, so the device still doesn't know about its note while the text is
  // changed below.
  for (let tries = 0; tries < 10; tries++) switches.next('createNote', { drop: 'before' });
  both[0]!.host.setOnline(true);
  await until('it has arrived', () => texts().includes('from 0'));
  const [heir] = library.table<NoteRecord>('note').values();
  library.updateNote({ guid: heir!.guid, content: '<qd-note><div>from 0 and on</div></qd-note>' });
  await both[0]!.refresh();
  switches.clear();
  // The creation is repeated now and has to be recognized as the one that was carried out before.
  // 'from 0 and on' must stay as it is, without a second note and without a return to 'from 0'.
  await send(both[0]!);
  expect(texts()).toEqual(['from 0 and on']);
  // What the second device typed is different, so it gets a note of its own and doesn't go over
  // what came of the first draft.
  await send(both[1]!);
  expect(texts().sort()).toEqual(['from 0 and on', 'from 1']);
});

// Two ways to lose the right to write and two places where the text can be at that moment make
// four cases.
test.each(
  ['may only read it', 'has lost it'].flatMap((right) =>
    ['is being sent', 'is still in the editor'].map((place) => [right, place] as const),
  ),
)('who %s since keeps the tasks and files of a text that %s', async (right, place) => {
  const library = running.service.library(idOf('Ann'));
  const data = new TextEncoder().encode('a map');
  running.service.files.write(data);
  const text = (words: string) =>
    `<qd-note><div>${words}</div><div><qd-media type="image/png" hash="${md5(data)}"/></div>${taskGroupBlock('g')}</qd-note>`;
  const { guid } = library.createNote({ seed: 'x', title: 'Ferry', content: text('one') });
  library.addResource({ noteGuid: guid, data, mime: 'image/png', attributes: {} });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  await ann.run(`taskCreate(container: "${guid}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  const [invitation] = await ben.awaitList('InvitationsForMe', 1);
  await ben.run(`invitationAccept(invitation: "${invitation!.id}")`);
  // Opening the note asks for its tasks and its text, so both are on Ben's device before his right
  // ends. What he rescues later is built from them.
  const open = () => ben.ask(`{ Note(id: "${guid}") { tasks { label } content { content } } }`);
  await expect.poll(open).toMatchObject({ Note: { tasks: [{ label: 'Pack' }] } });

  // Either the membership is removed, or it stays with privilege 0, which leaves Ben the right to
  // read. Ann's token is used directly, so the change is on the service when this returns.
  const end = () => {
    const { note } = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
    const parameters =
      right === 'has lost it'
        ? { membershipsToUnshare: [idOf('Ben')] }
        : { membershipsToUpdate: [{ recipientUserId: idOf('Ben'), privilege: 0 }] };
    return note('manageNoteShares', { parameters: { noteGuid: guid, ...parameters } });
  };
  if (place === 'is being sent') {
    ben.host.setOnline(false);
    await ben.run('noteSetContent', { note: guid, noteContent: text('Late') });
    await end();
    ben.host.setOnline(true);
  } else {
    const blocks = [{ id: 1, position: 1, text: '<div>Late</div>' }];
    // The new text is the opening tag, block 1 and what follows the first line of the base. That
    // line is 14 characters long and begins at 9, so the second range starts at 23. Picture and
    // task group lie behind it and are taken over from the base.
    const changes = {
      base: 0,
      baseLength: text('one').length,
      revision: 1,
      blocks,
      removed: [],
      order: [[0, '<qd-note>'.length], 1, ['<qd-note><div>one</div>'.length, text('one').length]],
    };
    await ben.run('noteKeepDraft { isKept }', {
      session: 's',
      note: guid,
      baseHash: md5(text('one')),
      baseText: text('one'),
      changes,
    });
    await end();
    await until('he knows', async () => {
      await ben.refresh();
      const note = (await open().catch(() => null)) as { Note: { tasks: [] } } | null;
      // When the note is lost, opening it fails, and that can be waited for. When reading is still
      // allowed nothing visible changes in this query, so one refresh has to do.
      return right === 'has lost it' ? !note : true;
    });
    await ben.run('noteSaveDraft(session: "s") { success }');
  }
  const rescued = await until('it is a note of his own', () => {
    const [note] = running.service.library(idOf('Ben')).table<NoteRecord>('note').values();
    return note;
  });
  await ben.sent();
  expect(rescued.content).toBe(text('Late'));
  // The picture and the link from the old note to the new one are checked where Ben can still read
  // the old note. Text and task have to be rescued in all four cases.
  if (right === 'may only read it') {
    await expect
      .poll(() => running.service.library(idOf('Ben')).note(rescued.guid).resources)
      .toHaveLength(1);
    // The old note leads to it.
    await ben.refresh();
    await expect(ben.ask(`{ Note(id: "${guid}") { conflictBackups { list { id } } } }`)).resolves.toEqual({
      Note: { conflictBackups: { list: [{ id: rescued.guid }] } },
    });
  }
  await expect
    .poll(() => running.service.entities.list({ note: rescued.guid }, ClientVantleTypes.EntityType.TASK))
    .toMatchObject([{ label: 'Pack' }]);
});

test.each(
  ['may only read it', 'has lost it'].flatMap((right) =>
    [true, false].map((isTextChanged) => [right, isTextChanged] as const),
  ),
)(
  'tasks that somebody writes offline who %s by then are in one note with the others (text changed: %s)',
  async (right, isTextChanged) => {
    // Empty words give no line at all, so `text('', 'g', 'k')` is a note of two task groups and
    // nothing else.
    const text = (words: string, ...groups: string[]) =>
      `<qd-note>${words && `<div>${words}</div>`}${groups.map(taskGroupBlock).join('')}</qd-note>`;
    const { guid } = running.service
      .library(idOf('Ann'))
      .createNote({ seed: 'x', title: 'Ferry', content: text('one', 'g', 'k') });
    const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
    const create = ({ run }: typeof ben, label: string, group: string, id: string = label) =>
      run(
        `taskCreate(container: "${guid}", label: "${label}", taskGroupNoteLevelID: "${group}", noteLevelID: "${id}")`,
      );
    const pack = await create(ann, 'Pack', 'g');
    await ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
    const [invitation] = await ben.awaitList('InvitationsForMe', 1);
    await ben.run(`invitationAccept(invitation: "${invitation!.id}")`);
    await expect
      .poll(() => ben.ask(`{ Note(id: "${guid}") { tasks { label } content { content } } }`))
      .toMatchObject({ Note: { tasks: [{ label: 'Pack' }] } });

    ben.host.setOnline(false);
    const write = (noteContent: string) => ben.run('noteSetContent', { note: guid, noteContent });
    if (isTextChanged) await write(text('two', 'g'));
    // As an editor does that has lost sight of its task.
    await create(ben, 'B', 'g', 'buy');
    // It has the same `noteLevelID` as the task before, 'buy', and is renamed on the next line.
    // 'B', 'Bu' and 'Buy' are therefore stages of one task and must come out as one.
    const begun = await create(ben, 'Bu', 'g', 'buy');
    await ben.run(`taskUpdate(task: "${begun}", label: "Buy")`);
    // This task was made by Ann. Ben's new label belongs into his copy, while hers has to keep the
    // old one.
    await ben.run(`taskUpdate(task: "${pack}", label: "Pack all")`);
    if (isTextChanged) {
      // The group 'h' isn't in the text yet when its first task is written; the next line adds it.
      // The task must wait for its place and not be dropped.
      await create(ben, 'Ask', 'h');
      await write(text('two', 'g', 'h'));
    } else await create(ben, 'Wash', 'k');
    const { note } = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
    const parameters =
      right === 'has lost it'
        ? { membershipsToUnshare: [idOf('Ben')] }
        : { membershipsToUpdate: [{ recipientUserId: idOf('Ben'), privilege: 0 }] };
    await note('manageNoteShares', { parameters: { noteGuid: guid, ...parameters } });
    ben.host.setOnline(true);

    const own = () => [...running.service.library(idOf('Ben')).table<NoteRecord>('note').values()];
    const { TASK } = ClientVantleTypes.EntityType;
    const tasks = (noteID: string) =>
      running.service.entities
        .list({ note: noteID }, TASK)
        .map(({ label }) => label)
        .sort();
    // With a changed text the new note has what was written last, so the group 'k' is gone with
    // it. Without a change it consists of the two task groups alone, because the line 'one' isn't
    // something that Ben wrote. The tasks are sorted by label.
    const wanted = [
      isTextChanged ? text('two', 'g', 'h') : text('', 'g', 'k'),
      isTextChanged ? ['Ask', 'Buy', 'Pack all'] : ['Buy', 'Pack all', 'Wash'],
    ];
    await expect
      .poll(() => own().map(({ guid: id, content }) => [content, tasks(id)]), { timeout: 8000 })
      .toEqual([wanted]);
    await ben.sent();
    expect(own()).toMatchObject([{ title: 'Ferry' }]);
    // In the shared note neither the new label nor a new task may turn up.
    expect(tasks(guid)).toEqual(['Pack']);
    const refusedMutations = await ben.read<{ isKept: boolean }[]>(
      'RefusedMutations { mutationName isKept }',
    );
    // A change that was refused with `isKept` would be one whose words remain on the device. There
    // must be none, since all of them have found a place in the copy.
    expect(refusedMutations.filter(({ isKept }) => isKept)).toEqual([]);
  },
);

test('the last words in the tasks of an open note, which may only be read by now, are in a note of one’s own', async () => {
  const { guid } = running.service
    .library(idOf('Ann'))
    .createNote({ seed: 'x', title: 'Ferry', content: `<qd-note>${taskGroupBlock('g')}</qd-note>` });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const place = `container: "${guid}", taskGroupNoteLevelID: "g", noteLevelID: "p", sortWeight: "5"`;
  await ann.run(`taskCreate(${place}, label: "Pack")`);
  await ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  await acceptNote(ben);
  const shown = () => ben.ask(`{ Note(id: "${guid}") { tasks { label } CommandPolicy { canEditContent } } }`);
  const seen = (canEditContent: boolean) => ({
    Note: { tasks: [{ label: 'Pack' }], CommandPolicy: { canEditContent } },
  });
  await expect.poll(shown).toEqual(seen(true));
  const { note } = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
  const membershipsToUpdate = [{ recipientUserId: idOf('Ben'), privilege: 0 }];
  await note('manageNoteShares', { parameters: { noteGuid: guid, membershipsToUpdate } });
  // Here the device has learned that the note may only be read before anything more is written,
  // unlike in the tests where it is offline at that moment.
  await expect.poll(shown, { timeout: 5000 }).toEqual(seen(false));

  const task = { noteLevelID: 'p', label: 'Pack', status: 'open', timeZone: '', sortWeight: '5' };
  const groups = (...children: object[]) => [{ noteLevelID: 'g', sortWeight: '1', children }];
  // The editor hands over what it shows now and what it had loaded, and the difference is what the
  // user did: 'p' has a new label, and 'q' is new. `mayBeLate` lets this through although the note
  // may no longer be edited, so that the words can be brought into a note of one's own.
  await ben.ask(
    `mutation ($now: [TaskGroupInput!]!, $before: [TaskGroupInput!]!) {
      inNoteTaskApplyChanges(noteID: "${guid}", taskGroupList: $now, loadedTaskGroupList: $before, sourceOfChange: "e", mayBeLate: true) { success }
    }`,
    {
      now: groups(
        { ...task, label: 'Pack all' },
        { ...task, noteLevelID: 'q', label: 'Buy', sortWeight: '6' },
      ),
      before: groups(task),
    },
  );
  const own = () => [...running.service.library(idOf('Ben')).table<NoteRecord>('note').values()];
  const tasks = (noteID: string) =>
    running.service.entities
      .list({ note: noteID }, ClientVantleTypes.EntityType.TASK)
      .map(({ label }) => label)
      .sort();
  await expect
    .poll(() => own().map(({ guid: id }) => tasks(id)), { timeout: 8000 })
    .toEqual([['Buy', 'Pack all']]);
  // The late changes have left Ann's task as it was, and Ben's copy has both of his.
  expect(tasks(guid)).toEqual(['Pack']);
  await expect.poll(shown, { timeout: 5000 }).toEqual(seen(false));
});

test('the last words in the tasks of an open note follow these when the note is taken away', async () => {
  const { guid } = running.service
    .library(idOf('Ann'))
    .createNote({ seed: 'x', title: 'Ferry', content: `<qd-note>${taskGroupBlock('g')}</qd-note>` });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  await ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  await acceptNote(ben);
  ben.host.setOnline(false);
  // What the editor takes for the loaded state. It is moved on after a write that has succeeded,
  // so a try that failed is repeated against the same state and not against one that was never
  // stored.
  let before: object[] = [];
  const write = async (label: string) => {
    const task = { noteLevelID: 'p', label, status: 'open', timeZone: '', sortWeight: '5' };
    const now = [{ noteLevelID: 'g', sortWeight: '1', children: [task] }];
    await ben.ask(
      `mutation ($now: [TaskGroupInput!]!, $before: [TaskGroupInput!]!) {
        inNoteTaskApplyChanges(noteID: "${guid}", taskGroupList: $now, loadedTaskGroupList: $before, sourceOfChange: "e") { success }
      }`,
      { now, before },
    );
    before = now;
  };
  await write('Pa');
  const { note } = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
  await note('manageNoteShares', {
    parameters: { noteGuid: guid, membershipsToUnshare: [idOf('Ben')] },
  });
  ben.host.setOnline(true);
  // Waits until opening the note fails on Ben's device. From then on the editor writes to a note
  // that is gone, though 'Pa' was written while it was still there.
  await expect
    .poll(() => ben.ask(`{ Note(id: "${guid}") { id } }`).catch(() => null), { timeout: 8000 })
    .toBeNull();
  // An editor tries again and again.
  await until('it is written', () =>
    write('Pack').then(
      () => true,
      () => null,
    ),
  );
  const own = () => [...running.service.library(idOf('Ben')).table<NoteRecord>('note').values()];
  const { TASK } = ClientVantleTypes.EntityType;
  const labels = () =>
    own().map(({ guid: id }) => running.service.entities.list({ note: id }, TASK).map(({ label }) => label));
  // There must be one note with one task. Both writes name the task 'p', so 'Pack' has to replace
  // 'Pa' in the note where that was rescued, and not begin another note.
  await expect.poll(labels, { timeout: 8000 }).toEqual([['Pack']]);
});

test('tasks that come into a note with another text are shown there', async () => {
  const content = (words: string) => `<qd-note><div>${words}</div>${taskGroupBlock('g')}</qd-note>`;
  const { guid } = running.service
    .library(idOf('Ann'))
    .createNote({ seed: 'x', title: 'Ferry', content: content('one') });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  await ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  await acceptNote(ben);
  // What was written there when the note was taken away before.
  const library = running.service.library(idOf('Ben'));
  // The seed is made from the guid of the shared note. The test relies on this leading to the same
  // note that the device picks for what it rescues from there, which is why the library still has
  // a single note at the end.
  const own = library.createNote({
    seed: md5(`after ${guid}`),
    title: 'Ferry',
    content: '<qd-note><div>mine</div></qd-note>',
  }).guid;
  await ben.awaitList('NotesNotInTrash', 2);
  for (const id of [guid, own]) await ben.ask(`{ Note(id: "${id}") { content { content } } }`);
  ben.host.setOnline(false);
  await ben.run(`taskCreate(container: "${guid}", label: "Pack", taskGroupNoteLevelID: "g")`);
  const { note } = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
  const parameters = { noteGuid: guid, membershipsToUnshare: [idOf('Ben')] };
  await note('manageNoteShares', { parameters });
  ben.host.setOnline(true);
  await ben.sent();
  // The text 'mine' must stay, and the task group has to be added to it. A task whose group isn't
  // in the text would belong to the note without being shown.
  await expect.poll(() => library.note(own).content).toBe(content('mine'));
  expect(running.service.entities.list({ note: own }, ClientVantleTypes.EntityType.TASK)).toHaveLength(1);
  expect(library.table('note').size).toBe(1);
});

test('a new note for a notebook that was closed meanwhile is in one’s own, with all that was written', async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
  const ann = await deviceOf('Ann');
  const ben = await deviceOf('Ben');
  const to = 'emails: ["Ben@example.com"], privilege: EDIT';
  // The letter about it fails once, and the notebook is shared all the same.
  running.service.switches.next('createMessageThread', { status: 503 });
  await ann.run(`notebookInvite(notebook: "${guid}", ${to})`);
  const [invitation] = await ben.awaitList('InvitationsForMe', 1);
  await ben.run(`invitationAccept(invitation: "${invitation!.id}")`);
  await until('it is there', async () =>
    (await ben.list('Notebooks')).some(({ label }) => label === 'Trips'),
  );

  ben.host.setOnline(false);
  const { note } = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
  const membershipsToUpdate = [{ recipientUserId: idOf('Ben'), individualPrivilege: 0 }];
  // Ben is offline while his right is reduced, so his device takes the notebook for writable
  // during all that follows, and the refusals come when it is online again.
  await note('manageNotebookShares', { parameters: { notebookGuid: guid!, membershipsToUpdate } });
  const create = (label: string, more = '') =>
    ben.run(
      `noteCreate(label: "${label}", noteContent: "<qd-note><div>tent</div></qd-note>", container: "${guid}"${more})`,
    );
  const short = await create('Short');
  await create('Rescued', `, textOf: "${short}"`);
  await ben.host.files.write('cache/map.png', new TextEncoder().encode('a map'));
  const noteImport = await ben.run<{
    noteID: string;
  }>(`noteImport(label: "Import", untitledNoteLabel: "-", noteContent: "<qd-note><div>map</div></qd-note>",
      container: "${guid}", attachments: [{ path: "cache/map.png", mime: "image/png", filename: "map.png" }]) { noteID }`);
  // Renames a note that the service hasn't seen yet. The change has to follow the note into the
  // other notebook, where it is called 'Map' and not 'Import'.
  await ben.run(`noteSetLabel(note: "${noteImport.noteID}", label: "Map")`);
  const long = await create('Long');
  await ben.run(
    `noteSetContent(note: "${long}", noteContent: "<qd-note><div>tent, matches</div></qd-note>")`,
  );
  await ben.host.files.write('cache/tent.png', new TextEncoder().encode('a tent'));
  const file = { path: 'cache/tent.png', mime: 'image/png', filename: 'tent.png' };
  // The file hangs on a note that is still waiting to be created. It can arrive only if it goes to
  // wherever that note ends up.
  await ben.assembled.engine.uploadFile({ ...file, parentID: long, parentType: 'Note' });
  ben.host.setOnline(true);
  const texts = () =>
    [...running.service.library(idOf('Ben')).table<NoteRecord>('note').values()]
      .map(({ title, content, resources }) =>
        [title, content.replace(/<[^>]*>/g, ''), resources.length].join(),
      )
      .sort();
  // Each line has the title, the bare text and the number of files. 'Long' comes with its second
  // text and its file, and four lines mean that no note was made twice on the way from one
  // notebook to the other.
  await expect
    .poll(texts, { timeout: 10_000 })
    .toEqual(['Long,tent, matches,1', 'Map,map,1', 'Rescued,tent,0', 'Short,tent,0']);
  expect(await ben.list('NotesNotInTrash')).toHaveLength(4);
});

test('what is no longer shared leaves the other’s lists, and isn’t offered again', async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
  library.createNote({ seed: 'x', title: 'Ferry', notebookGuid: guid! });
  const menu = library.createNote({ seed: 'y', title: 'Menu' }).guid;
  const recipe = library.createNote({ seed: 'z', title: 'Recipe' }).guid;
  const device = await deviceOf('Ann');
  const ben = await deviceOf('Ben');
  const to = 'emails: ["Ben@example.com"], privilege: EDIT';
  await device.run(`notebookInvite(notebook: "${guid}", ${to})`);
  await device.run(`noteInvite(note: "${menu}", ${to})`);
  for (const { id } of await ben.awaitList('InvitationsForMe', 2))
    await ben.run(`invitationAccept(invitation: "${id}")`);
  await ben.awaitList('NotesNotInTrash', 2);
  // This one is offered and not accepted, so that the end of a share can be seen on an invitation
  // as well as on notes that Ben already has.
  await device.run(`noteInvite(note: "${recipe}", ${to})`);
  await until('the last is offered', async () => {
    await ben.refresh();
    return (await ben.list('InvitationsForMe')).some(({ label }) => label === 'Recipe');
  });

  const ann = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
  const unshares = [{ type: 1, longIdentifier: idOf('Ben') }];
  // Nobody tells a device that is away.
  ben.host.setOnline(false);
  await ann.note('manageNotebookShares', { parameters: { notebookGuid: guid, unshares } });
  // 'Menu' was accepted and has to leave the list of notes; 'Recipe' was only offered and has to
  // leave the invitations.
  for (const noteGuid of [menu, recipe])
    await ann.note('manageNoteShares', { parameters: { noteGuid, membershipsToUnshare: [idOf('Ben')] } });
  ben.host.setOnline(true);
  await ben.awaitList('NotesNotInTrash', 0);
  // This device starts from nothing after the shares have ended, yet the old messages about them
  // are still there for it to read. They mustn't turn into invitations.
  const tablet = await deviceOf('Ben');
  for (const device of [ben, tablet]) {
    await device.refresh();
    expect(await device.list('InvitationsForMe')).toEqual([]);
  }
  expect((await ben.list('Notebooks')).map(({ label }) => label)).not.toContain('Trips');
});

test.each(['at once', 'when it is opened, though nothing else is synchronized'])(
  'a single note that is no longer shared is gone %s',
  async (when) => {
    const { guid } = running.service.library(idOf('Ann')).createNote({ seed: 'x', title: 'Menu' });
    const device = await deviceOf('Ann');
    const ben = await deviceOf('Ben');
    await device.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
    await acceptNote(ben);

    const isOpened = when !== 'at once';
    // While synchronizing is paused the device isn't told about the end of the share, so opening
    // the note has to bring it to light.
    if (isOpened) await ben.run('PauseSync { success }');
    const ann = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
    const parameters = { noteGuid: guid, membershipsToUnshare: [idOf('Ben')] };
    await ann.note('manageNoteShares', { parameters });
    const open = () =>
      ben.ask(`mutation { noteCheckForUpdates(id: "${guid}", fetchContent: true) { didUpdate } }`);
    // The service refuses the note, which makes the call fail and takes the note from the list. In
    // the other case nothing is called, and the list has to become empty by itself.
    if (isOpened) await expect(open()).rejects.toThrow();
    await expect.poll(() => ben.list('NotesNotInTrash'), { timeout: 5000 }).toEqual([]);
  },
);

test.each(['getNoteWithResultSpec', 'authenticateToNote', 'the disk'])(
  'a single note that is no longer shared is gone with the next poll if %s has failed',
  async (trouble) => {
    const { guid } = running.service.library(idOf('Ann')).createNote({ seed: 'x', title: 'Menu' });
    const [device, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
    await device.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
    await acceptNote(ben);

    const { switches, calls } = running.service;
    // The call that shows that the device has tried to look into the matter. If the disk is to
    // fail, nothing fails on the service, and `authenticateToNote` marks the moment from which the
    // disk does.
    const last = trouble === 'getNoteWithResultSpec' ? trouble : 'authenticateToNote';
    switches.chance = (method) => (method === trouble ? { status: 503 } : undefined);
    // Accepting the note has made the same calls before. Without emptying the list the waiting
    // below would end before the share does.
    calls.length = 0;
    ben.host.sql.isFailing = () => trouble === 'the disk' && calls.includes(last);
    const ann = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
    const parameters = { noteGuid: guid, membershipsToUnshare: [idOf('Ben')] };
    await ann.note('manageNoteShares', { parameters });
    await until('it has failed', () => calls.includes(last));
    await ben.refresh().catch(() => {});
    // Trouble with the service or the disk isn't taken for the end of the share, so the note is
    // still listed. It mustn't be forgotten either: the next poll without trouble removes it.
    expect(await ben.list('NotesNotInTrash')).toHaveLength(1);

    switches.clear();
    ben.host.sql.isFailing = () => false;
    await ben.refresh();
    expect(await ben.list('NotesNotInTrash')).toEqual([]);
  },
);

test('owner and guest of a single note see what the other writes without asking for it', async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNote({ seed: 'x', title: 'Menu', content: '<qd-note>one</qd-note>' });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  await ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  await acceptNote(ben);
  const write = ({ ask }: typeof ann, text: string) =>
    ask(`mutation { noteSetContent(note: "${guid}", noteContent: "<qd-note>${text}</qd-note>") { result } }`);
  // Reads what the device has, again and again, without a refresh. The text can get there only
  // because the device was told of the change or fetched it by itself.
  const sees = ({ ask }: typeof ann, text: string) =>
    expect
      .poll(() => ask(`{ Note(id: "${guid}") { content { content } } }`), { timeout: 5000 })
      .toEqual({ Note: { content: { content: `<qd-note>${text}</qd-note>` } } });
  await write(ann, 'two');
  await sees(ben, 'two');
  await write(ben, 'three');
  await sees(ann, 'three');
  // Nobody tells a device that is away.
  ben.host.setOnline(false);
  await write(ann, 'four');
  await ann.sent();
  ben.host.setOnline(true);
  await sees(ben, 'four');
});

test('a reminder rings for those who may write in its note, and no longer for who may only read it', async () => {
  const guid = running.service.library(idOf('Ann')).createNote({ seed: 'x', title: 'Trip' }).guid;
  const ann = await deviceOf('Ann');
  const ben = await deviceOf('Ben');
  const share = (privilege: string) =>
    ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: ${privilege})`);
  await share('EDIT');
  await acceptNote(ben);
  const task = await ann.run(`taskCreate(container: "${guid}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await ann.run(`reminderCreate(source: "${task}", reminderDate: ${ann.host.now() + 3_600_000})`);
  const calls = () => ben.host.notifications.calls;
  // The reminder is an hour ahead, 3,600,000 milliseconds. So 'display' means that the
  // notification was handed to the host in advance and not that it has rung.
  await expect.poll(calls, { timeout: 5000 }).toEqual(['display Pack']);
  // Inviting somebody who is a member already changes their right. With READ the notification that
  // was handed over has to be withdrawn.
  await share('READ');
  await expect.poll(calls, { timeout: 5000 }).toEqual(['display Pack', 'remove Pack']);
});

test('a reminder that was due before its notebook was accepted stays silent', async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
  const note = library.createNote({ seed: 'x', title: 'Ferry', notebookGuid: guid! }).guid;
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const remind = async (label: string, delay: number) => {
    const task = await ann.run(
      `taskCreate(container: "${note}", label: "${label}", taskGroupNoteLevelID: "g")`,
    );
    await ann.run(`reminderCreate(source: "${task}", reminderDate: ${ann.host.now() + delay})`);
  };
  await remind('Book', 500);
  // Lets the time of 'Book' pass before the notebook is shared, so that Ben hears of a reminder
  // that is already over.
  await new Promise((done) => setTimeout(done, 500));
  await ann.run(`notebookInvite(notebook: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  await acceptNote(ben);
  // A reminder that does ring gives the check something to wait for. When it is there, 'Book' must
  // still be missing from the calls.
  await remind('Pack', 3_600_000);
  await expect.poll(() => ben.host.notifications.calls, { timeout: 5000 }).toEqual(['display Pack']);
});

test('a reminder rings for colleagues once its note is moved to where they may write', async () => {
  for (const name of ['Ann', 'Ben'])
    joinBusiness(running.service.accounts, idOf(name), { id: 7, name: 'Harbour Works' });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const [read, edit] = await Promise.all(
    ['READ', 'EDIT'].map((role) =>
      ann.run(`workspaceCreate(label: "${role}", type: OPEN, defaultRole: ${role})`),
    ),
  );
  const note = await ann.run(`noteCreate(label: "Trip", noteContent: "", container: "${read}")`);
  const task = await ann.run(`taskCreate(container: "${note}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await ann.run(`reminderCreate(source: "${task}", reminderDate: ${ann.host.now() + 3_600_000})`);
  await ann.sent();
  for (const space of [read, edit]) await ben.run(`workspaceJoin(workspace: "${space}")`);
  await ben.awaitList('NotesNotInTrash', 1);
  // The query fails for as long as the device doesn't know the task, which counts as null. Without
  // this wait the missing notification would prove nothing.
  await until('the task is there', () => ben.ask(`{ Task(id: "${task}") { id } }`).catch(() => null));
  // That something doesn't happen can't be polled for, so a wrong notification gets 800
  // milliseconds to show up.
  await new Promise((done) => setTimeout(done, 800));
  expect(ben.host.notifications.calls).toEqual([]);
  await ann.run(`noteMove(note: "${note}", targetContainer: "${edit}")`);
  await expect.poll(() => ben.host.notifications.calls, { timeout: 5000 }).toEqual(['display Pack']);
});

test('a colleague joins a space and finds what lies in it', async () => {
  for (const name of ['Ann', 'Ben'])
    joinBusiness(running.service.accounts, idOf(name), { id: 7, name: 'Harbour Works' });
  const ann = await deviceOf('Ann');
  const ben = await deviceOf('Ben');
  const space = await ann.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  await ann.run(`noteCreate(label: "Tides", noteContent: "", container: "${space}")`);
  await ann.run(`notebookCreate(label: "Boats", container: "${space}")`);
  // The notebook was the last thing that Ann made. Once the service has received it, the space and
  // the note in it are expected to be there as well.
  await until('all is sent', () => running.service.calls.includes('createNotebook'));
  await ben.run(`workspaceJoin(workspace: "${space}")`);
  await ben.awaitList('NotesNotInTrash', 1);
  expect((await ben.list('Notebooks')).map(({ label }) => label)).toContain('Boats');
});

test('who leaves a space in which nobody else is keeps its notes on all devices', async () => {
  joinBusiness(running.service.accounts, idOf('Ann'), { id: 7, name: 'Harbour Works' });
  const [phone, tablet] = [await deviceOf('Ann'), await deviceOf('Ann')];
  const space = await phone.run('workspaceCreate(label: "Quay", type: INVITE_ONLY)');
  const boats = await phone.run(`notebookCreate(label: "Boats", container: "${space}")`);
  await phone.run(`noteCreate(label: "Tides", noteContent: "", container: "${space}")`);
  await phone.run(`noteCreate(label: "Oars", noteContent: "", container: "${boats}")`);
  await tablet.awaitList('NotesNotInTrash', 2);
  await phone.run(`workspaceLeave(workspace: "${space}")`);
  for (const device of [phone, tablet]) {
    await device.awaitList('WorkspaceList', 0);
    const places = async () => {
      await device.refresh();
      return device.ask(`{ NoteList(sorts: { field: label, order: ASC }) {
        list { label parent { ... on Notebook { label } ... on Workspace { label } } }
      } }`);
    };
    // 'Oars' stays in its notebook. 'Tides' lay in the space itself and still has a parent called
    // 'Quay', although no space is listed any more.
    const list = [
      { label: 'Oars', parent: { label: 'Boats' } },
      { label: 'Tides', parent: { label: 'Quay' } },
    ];
    await expect.poll(places).toEqual({ NoteList: { list } });
    // Leaving sets off several changes to what lay in the space. None of them may end up as
    // refused, on the tablet neither.
    expect(await device.ask('{ RefusedMutations { mutationName } }')).toEqual({ RefusedMutations: [] });
  }
});

test('colleagues get a tag that was made for no note, and none that is meant for a private one', async () => {
  for (const name of ['Ann', 'Ben'])
    joinBusiness(running.service.accounts, idOf(name), { id: 7, name: 'Harbour Works' });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const notebook = await ann.run('notebookCreate(label: "Diary")');
  const note = await ann.run(`noteCreate(label: "Staff", noteContent: "", container: "${notebook}")`);
  // Three tags with different purposes: one names a private note, one says that it is meant for a
  // note without naming it, and one is for none. Ben must get the last, since the names of the
  // others would tell him about private notes.
  await ann.run(`tagCreate(name: "salaries", forNote: "${note}")`);
  await ann.run('tagCreate(name: "illness", isForNote: true)');
  await ann.run('tagCreate(name: "harbour")');
  expect(await ben.awaitList('TagList', 1)).toMatchObject([{ label: 'harbour' }]);
});

test('a tag that was made for no note can be used by everybody, also when somebody has it in a private note', async () => {
  for (const name of ['Ann', 'Ben'])
    joinBusiness(running.service.accounts, idOf(name), { id: 7, name: 'Harbour Works' });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const tag = await ann.run('tagCreate(name: "harbour")');
  await ben.awaitList('TagList', 1);
  for (const device of [ann, ben]) {
    const diary = await device.run('notebookCreate(label: "Diary")');
    const note = `label: "Boats", noteContent: "", container: "${diary}", tags: ["${tag}"]`;
    const id = await device.run(`noteCreate(${note})`);
    // The note of each has to carry the very tag that Ann made. Its being in a private notebook
    // mustn't lead to a second tag of the same name.
    await expect.poll(() => running.service.entities.noteOf(id)?.tagGuids).toEqual([tag]);
  }
});

test('words for a task that has gone into a private note meanwhile stay on the device, which says so', async () => {
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const noteContent = JSON.stringify(`<qd-note>${taskGroupBlock('g')}</qd-note>`);
  const [trip, diary] = [
    await ann.run(`noteCreate(label: "Trip", noteContent: ${noteContent})`),
    await ann.run(`noteCreate(label: "Diary", noteContent: ${noteContent})`),
  ];
  const task = await ann.run(`taskCreate(container: "${trip}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await ann.run(`noteInvite(note: "${trip}", emails: ["Ben@example.com"], privilege: EDIT)`);
  await acceptNote(ben);
  await expect.poll(() => ben.list('TaskList')).toMatchObject([{ label: 'Pack' }]);
  ben.host.setOnline(false);
  await ben.run(`taskUpdate(task: "${task}", label: "Pack two")`);
  await ann.run(`taskMove(task: "${task}", destNoteID: "${diary}", destTaskGroupNoteLevelID: "g")`);
  const { TASK } = ClientVantleTypes.EntityType;
  // Waits until the move is on the service before Ben comes online. Otherwise his change might
  // arrive first and simply be accepted.
  await expect.poll(() => running.service.entities.list({ note: diary }, TASK)).toHaveLength(1);
  ben.host.setOnline(true);
  const refused = () => ben.ask('{ RefusedMutations { label isKept } }');
  // Ben can't read the diary, so there is no place for his words there. They are listed as
  // refused, with `isKept` saying that they are still on the device, and no further note is made
  // of them.
  await expect.poll(refused).toEqual({ RefusedMutations: [{ label: 'Pack two', isKept: true }] });
  expect(await ben.list('NotesNotInTrash')).toMatchObject([{ label: 'Trip' }]);
});

test('the tags of a notebook come and go with it, also the second time', async () => {
  for (const name of ['Ann', 'Ben'])
    joinBusiness(running.service.accounts, idOf(name), { id: 7, name: 'Harbour Works' });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const notebook = await ann.run('notebookCreate(label: "Rota")');
  const note = await ann.run(`noteCreate(label: "June", noteContent: "", container: "${notebook}")`);
  await ann.run(`tagCreate(name: "harbour", note: "${note}")`);
  const { accounts } = running.service;
  // Notebooks of the business belong to an account of the business and not to Ann's own, so the
  // share is ended with a token for that account.
  const work = running.withToken(accounts.newToken(accounts.byID(idOf('Ann'))!.business!.vaultUserID, 'd'));
  // The second time begins with whatever the first has left on Ben's device. A notebook that was
  // taken away once has to bring its tags again.
  for (const _time of ['first', 'second']) {
    await ann.run(`notebookInvite(notebook: "${notebook}", emails: ["Ben@example.com"], privilege: EDIT)`);
    await ben.awaitList('NotesNotInTrash', 1);
    expect(await ben.ask(`{ Note(id: "${note}") { tags { label } } }`)).toEqual({
      Note: { tags: [{ label: 'harbour' }] },
    });
    const unshares = [{ type: 1, longIdentifier: idOf('Ben') }];
    await work.note('manageNotebookShares', { parameters: { notebookGuid: notebook, unshares } });
    await ben.awaitList('NotesNotInTrash', 0);
    expect(await ben.list('TagList')).toEqual([]);
  }
});

test('a colleague writes in a note that is shared with them and tags it, without accepting anything', async () => {
  for (const name of ['Ann', 'Ben'])
    joinBusiness(running.service.accounts, idOf(name), { id: 7, name: 'Harbour Works' });
  const ann = await deviceOf('Ann');
  const notebook = await ann.run('notebookCreate(label: "Rota")');
  const note = await ann.run(`noteCreate(label: "Staff", noteContent: "", container: "${notebook}")`);
  await ann.run(`noteInvite(note: "${note}", emails: ["Ben@example.com"], privilege: EDIT)`);
  const ben = await deviceOf('Ben');
  await ben.awaitList('NotesNotInTrash', 1);
  const shown = () =>
    ben.ask(`{
      Note(id: "${note}") { CommandPolicy { canEditContent } }
      SharedWithMe { invitations { id } memberships { label } }
    }`);
  // Among colleagues the share counts as accepted right away: the note is a membership from the
  // start, the list of invitations is empty, and the text may be edited.
  await expect.poll(shown).toEqual({
    Note: { CommandPolicy: { canEditContent: true } },
    SharedWithMe: { invitations: [], memberships: [{ label: 'Staff' }] },
  });
  await ben.run(`noteSetLabel(note: "${note}", label: "Staff and guests")`);
  await expect.poll(() => running.service.entities.noteOf(note)?.title).toBe('Staff and guests');
  const tag = await ben.run(`tagCreate(name: "rota", note: "${note}")`);
  // The tag was made by the guest and has to reach the note itself on the service, with the same
  // id that Ben's device has given back.
  await expect.poll(() => running.service.entities.noteOf(note)?.tagGuids).toEqual([tag]);
});

test('a space that was left and joined again stays, even if the first answer got lost', async () => {
  for (const name of ['Ann', 'Ben'])
    joinBusiness(running.service.accounts, idOf(name), { id: 7, name: 'Harbour Works' });
  const ann = await deviceOf('Ann');
  const space = await ann.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  await until('it is there', () => running.service.calls.includes('createWorkspace'));
  const [ben, other] = [await deviceOf('Ben'), await deviceOf('Ben')];
  await ben.run(`workspaceJoin(workspace: "${space}")`);
  const { switches, calls } = running.service;
  // The service carries out the leaving, but the answer is lost each time until `clear`. Ben's
  // device therefore keeps it as unsent and will repeat it.
  switches.chance = (method) => (method === 'leaveWorkspace' ? { drop: 'after' } : undefined);
  await ben.run(`workspaceLeave(workspace: "${space}")`);
  await until('it is left', () => calls.includes('leaveWorkspace'));
  await other.run(`workspaceJoin(workspace: "${space}")`);
  switches.clear();
  // The repeated leaving arrives after the other device has joined the space again. It belongs to
  // the earlier membership and mustn't end the new one, so both devices still have to show MEMBER.
  await ben.sent();
  const roles = `{ Workspace(id: "${space}") { accessStatus memberships { recipientIsMe } } }`;
  for (const device of [ben, other])
    expect(await device.ask(roles)).toMatchObject({ Workspace: { accessStatus: 'MEMBER' } });
});

test('whoever was taken out of a space meanwhile has left it', async () => {
  for (const name of ['Ann', 'Ben'])
    joinBusiness(running.service.accounts, idOf(name), { id: 7, name: 'Harbour Works' });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const space = await ann.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  await ann.sync();
  await ben.run(`workspaceJoin(workspace: "${space}")`);
  await ben.sync();
  await ann.sync();
  const workspace = await ann.read<{ memberships: { id: string; recipientIsMe: boolean }[] }>(
    `Workspace(id: "${space}") { memberships { id recipientIsMe } }`,
  );
  // The space has two members, so the one that isn't Ann's own is Ben's. Both had to synchronize
  // before, or his membership wouldn't be on her device yet.
  const { id } = workspace.memberships.find(({ recipientIsMe }) => !recipientIsMe)!;
  ben.host.setOnline(false);
  await ben.run(`workspaceLeave(workspace: "${space}")`);
  await ann.run(`membershipDelete(membership: "${id}")`);
  await ann.sync();
  ben.host.setOnline(true);
  await ben.sync();
  await ben.sent();
  // When Ben's leaving arrives there is no membership left to end. What he wanted is already so,
  // and therefore it mustn't be reported to him as refused.
  expect(await ben.ask('{ RefusedMutations { mutationName } }')).toEqual({ RefusedMutations: [] });
});

test('what others share is on offer until it is accepted, and they see when it was', async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
  const note = library.createNote({ seed: 'x', title: 'Ferry' }).guid;
  const ann = await deviceOf('Ann');
  const ben = await deviceOf('Ben');
  const invite = (type: string, id: string) =>
    ann.run(`${type}Invite(${type}: "${id}", emails: ["Ben@example.com"], privilege: EDIT)`);
  await invite('notebook', guid!);
  await invite('note', note);
  const invitations = await ben.awaitList('InvitationsForMe', 2);
  const shared = async () => {
    const sharedWithMe = await ben.read<unknown>(`SharedWithMe(sort: { field: label }) {
      invitations { label } memberships { label parent { id } sharer { id } } }`);
    return sharedWithMe;
  };
  // Refreshes Ann's device first, since the acceptance happens on Ben's. If the notebook has no
  // membership the result is undefined, which neither of the checks below takes for an answer.
  const hasAccepted = async () => {
    await ann.refresh();
    const notebook = await ann.read<{ memberships: { hasAccepted: boolean }[] }>(
      `Notebook(id: "${guid}") { memberships { hasAccepted } }`,
    );
    return notebook.memberships[0]?.hasAccepted;
  };
  await expect(shared()).resolves.toEqual({
    invitations: [{ label: 'Ferry' }, { label: 'Trips' }],
    memberships: [],
  });
  expect(await hasAccepted()).toBe(false);

  const { id } = invitations.find(({ label }) => label === 'Trips')!;
  await ben.run(`invitationAccept(invitation: "${id}")`);
  await ben.awaitList('MembershipsForMe', 1);
  await expect(shared()).resolves.toEqual({
    invitations: [{ label: 'Ferry' }],
    memberships: [{ label: 'Trips', parent: { id: guid }, sharer: { id: `Profile:USR:${idOf('Ann')}` } }],
  });
  expect(await hasAccepted()).toBe(true);

  // As an older version of the app has stored it.
  const { store } = ann.assembled.accounts.current!;
  const trc = createTraceContext('test');
  // Sets the stored value to null in every membership on Ann's device, while nothing changes on
  // the service.
  await store.transact(trc, 'forget', async (tx) => {
    for (const membership of await tx.getGraphNodesByType(trc, null, 'Membership'))
      await tx.updateNode(trc, 'PersonalUser', membership, { NodeFields: { hasAccepted: null } });
  });
  // The refresh has to fill in the missing value although nothing new has happened to the notebook
  // since it was stored.
  expect(await hasAccepted()).toBe(true);
});

test("a public note's address is known on every device, and asking for it never makes a note public", async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNote({ seed: 'x', title: 'Recipe' });
  const [first, second] = [await deviceOf('Ann'), await deviceOf('Ann')];
  const publish = (enable: boolean) =>
    first.ask(`mutation { noteSetSharePublic(note: "${guid}", enable: ${enable}) { result } }`) as Promise<{
      noteSetSharePublic: { result: string | null };
    }>;
  const address = async (device: typeof first) =>
    (await device.read<{ shareUrl: string | null }>(`Note(id: "${guid}") { shareUrl }`)).shareUrl;

  // Asking for the address of a private note gives null. It must not create an address, which the
  // last check confirms on the service.
  expect(await address(first)).toBeNull();
  const { result } = (await publish(true)).noteSetSharePublic;
  expect(result).toMatch(/^https:/);
  expect(await address(first)).toBe(result);
  await second.refresh();
  expect(await address(second)).toBe(result);
  await publish(false);
  expect(await address(first)).toBeNull();

  // The second device learns that the note is public again, but not that this has ended.
  await publish(true);
  await second.refresh();
  await second.run('PauseSync { success }');
  await publish(false);
  // The second device still has the address stored and is paused, so it hasn't heard that the note
  // is private again. It has to find out when asked, and neither show the old address nor make the
  // note public to get a new one.
  expect(await address(second)).toBeNull();
  expect(library.note(guid).publicKey).toBeNull();
});

test('people put notebooks of others and of their business into stacks of their own', async () => {
  joinBusiness(running.service.accounts, idOf('Ben'), { id: 7, name: 'Harbour Works' });
  const { guid } = running.service.library(idOf('Ann')).createNotebook({ seed: 'b', name: 'Trips' });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  await ann.run(`notebookInvite(notebook: "${guid}", emails: ["Ben@example.com"], privilege: READ)`);
  const [invitation] = await ben.awaitList('InvitationsForMe', 1);
  await ben.run(`invitationAccept(invitation: "${invitation!.id}")`);
  await until('the notebook is there', async () => {
    await ben.refresh();
    return (await ben.list('Notebooks')).some(({ label }) => label === 'Trips');
  });
  const boats = await ben.run('notebookCreate(label: "Boats")');
  for (const [name, notebook] of [
    ['Friends', guid],
    ['Work', boats],
  ])
    await ben.run(`stackCreate(name: "${name}", notebook: "${notebook}")`);
  expect(await ben.assembled.accounts.current!.work.flush(5000)).toBe(false);
  await ben.refresh();
  const stacks = async (device: typeof ben) => {
    const query = '{ StackList(sorts: { field: label }) { list { label notebooks { label } } } }';
    type Stacks = { StackList: { list: { label: string; notebooks: { label: string }[] }[] } };
    const { list } = ((await device.ask(query)) as Stacks).StackList;
    return list.map(({ label, notebooks }) => `${label}: ${notebooks.map((one) => one.label)}`);
  };
  expect(await stacks(ben)).toEqual(['Friends: Trips', 'Work: Boats']);

  // There the notebook of the other person is known only by its link until it is opened.
  const tablet = await deviceWithLinks();
  expect(await stacks(tablet)).toEqual(['Friends: Trips', 'Work: Boats']);
  const [link] = (await tablet.list('Notebooks')).filter(({ label }) => label === 'Trips');
  // A notebook that is known only by its link has another id than the notebook itself. The stack
  // is put on the link here and has to pass over to the notebook when that is joined below.
  await tablet.run(`stackCreate(name: "Away", notebook: "${link!.id}")`);
  expect(await tablet.assembled.accounts.current!.work.flush(5000)).toBe(false);
  await tablet.run(`notebookAcceptInvite(notebook: "${link!.id}")`);
  for (const device of [tablet, ben]) {
    await device.refresh();
    // The notebook has moved from 'Friends' to 'Away', because it lies in one stack at a time.
    // 'Friends' has no notebook left and isn't listed any more.
    expect(await stacks(device)).toEqual(['Away: Trips', 'Work: Boats']);
  }
});

test.each([
  ['a guest', 'its owner'],
  ['its owner', 'a guest'],
])(
  '%s writes over what %s has just written in a singly shared note: both find it in a copy',
  async (late) => {
    const library = running.service.library(idOf('Ann'));
    const data = new TextEncoder().encode('a map');
    running.service.files.write(data);
    // Each text begins with the line of the picture, so a copy of any of them needs the file as
    // well.
    const text = (...lines: string[]) =>
      `<qd-note>${[`<qd-media type="image/png" hash="${md5(data)}"/>`, ...lines].map((line) => `<div>${line}</div>`).join('')}</qd-note>`;
    const notebookGuid = library.createNotebook({ seed: 'b', name: 'Trips' }).guid!;
    const { guid } = library.createNote({ seed: 'x', title: 'Ferry', content: text(), notebookGuid });
    library.addResource({ noteGuid: guid, data, mime: 'image/png', attributes: {} });
    const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
    await ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
    await acceptNote(ben);
    const write = async (device: typeof ann, before: string, content: string) => {
      const given = `noteContent: ${JSON.stringify(content)}, prevNoteHash: "${md5(before)}"`;
      await device.run(`noteSetContent(note: "${guid}", ${given})`);
    };
    const arrived = async ({ assembled }: typeof ann) =>
      until('it has arrived', async () => !(await assembled.accounts.current!.work.flush(1000)));

    // Whoever writes late is `second`. That device goes offline before it writes, so both start
    // from the same text, and `theirs` has reached the service before `mine` is sent.
    const [first, second] = late === 'a guest' ? [ann, ben] : [ben, ann];
    const [theirs, mine] = [text(taskGroupBlock('g')), text('late')];
    await second.ask(`{ Note(id: "${guid}") { content { content } } }`);
    second.host.setOnline(false);
    await write(second, text(), mine);
    await write(first, text(), theirs);
    await first.run(`taskCreate(container: "${guid}", label: "Pack", taskGroupNoteLevelID: "g")`);
    await arrived(first);
    second.host.setOnline(true);
    await arrived(second);
    expect(library.note(guid).content).toBe(mine);
    // The note has the late text, and the earlier one goes into a copy for each of the two. Ann's
    // lies beside the note in 'Trips'. Ben can't see that notebook, so his is in his own.
    for (const [device, name, notebook] of [
      [ann, 'Ann', 'Trips'],
      [ben, 'Ben', 'My notebook'],
    ] as const) {
      await device.refresh();
      const { conflictBackups } = await device.read<{ conflictBackups: { list: { id: string }[] } }>(
        `Note(id: "${guid}") { conflictBackups { list { id } } }`,
      );
      // `more` has to be empty: the conflict is noticed by one device, but it mustn't leave two
      // copies with the same person.
      const [copy, ...more] = conflictBackups.list;
      expect(more).toEqual([]);
      await expect(
        device.ask(`{ Note(id: "${copy!.id}") { parent { label } content { content } } }`),
      ).resolves.toEqual({ Note: { parent: { label: notebook }, content: { content: theirs } } });
      expect(running.service.library(idOf(name)).note(copy!.id).resources).toHaveLength(1);
      const tasks = running.service.entities.list({ note: copy!.id }, ClientVantleTypes.EntityType.TASK);
      expect(tasks).toMatchObject([{ label: 'Pack' }]);
    }

    // Whoever goes on from the older text does so in the copy, and no third one comes into being.
    const further = text(taskGroupBlock('g'), 'and on');
    // `first` still builds on `theirs`, which is no longer the text of the shared note but that of
    // the copy. So the words belong there.
    await write(first, theirs, further);
    await arrived(first);
    const texts = ['Ann', 'Ben'].flatMap((name) =>
      [...running.service.library(idOf(name)).table<NoteRecord>('note').values()].map((note) => note.content),
    );
    // Three notes in the two libraries: the shared one with `mine`, the copy of whoever went on
    // with `further`, and the copy of the other, which stays at `theirs`. Sorting makes the order
    // of the libraries irrelevant.
    expect(texts.sort()).toEqual([mine, theirs, further].sort());
  },
);

test('a note that is not on the device yet is fetched when somebody opens it', async () => {
  const library = running.service.library(idOf('Ann'));
  const ann = await deviceOf('Ann');
  // The note is made while the device is offline, so it isn't in its store. The first attempt to
  // open it fails for that reason, and the second can ask the service.
  ann.host.setOnline(false);
  const { guid } = library.createNote({ seed: 'x', title: 'Ferry', content: '<qd-note>At nine</qd-note>' });
  const open = () => ann.ask(`{ Note(id: "${guid}") { label content { content } } }`);
  await expect(open()).rejects.toThrow('Missing Note');
  ann.host.setOnline(true);
  await expect(open()).resolves.toEqual({
    Note: { label: 'Ferry', content: { content: '<qd-note>At nine</qd-note>' } },
  });
  await expect(ann.ask('{ Note(id: "gone") { label } }')).rejects.toThrow('Missing Note');
});

test('a notebook that is joined by opening a note that a search has found is listed once', async () => {
  joinBusiness(running.service.accounts, idOf('Ben'), { id: 7, name: 'Harbour Works' });
  const library = running.service.library(idOf('Ann'));
  const nbGuid = library.createNotebook({ seed: 'b', name: 'Trips' }).guid!;
  const { guid: note } = library.createNote({ seed: 'x', title: 'Ferry', notebookGuid: nbGuid });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  await ann.run(`notebookInvite(notebook: "${nbGuid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  const [invitation] = await ben.awaitList('InvitationsForMe', 1);
  await ben.run(`invitationAccept(invitation: "${invitation!.id}")`);
  const tablet = await deviceWithLinks();
  const trips = async () => (await tablet.list('Notebooks')).filter(({ label }) => label === 'Trips');
  // A link is listed under an id of its own that begins with 'lnb:'. After joining, the row has
  // the guid of the notebook instead. If the link stayed beside it, 'Trips' would be there twice.
  expect(await trips()).toMatchObject([{ id: expect.stringContaining('lnb:') }]);
  recordShareAcceptMetadata(note, { shardId: 's1', shareName: 'Trips', nbGuid });
  await tablet.ask(`{ Note(id: "${note}") { content { content } } }`);
  expect(await trips()).toMatchObject([{ id: nbGuid }]);
});

test('a notebook that a friend shares is joined once for all devices, and left for all until it is accepted again', async () => {
  const library = running.service.library(idOf('Ann'));
  const { guid } = library.createNotebook({ seed: 'b', name: 'Trips' });
  library.createNote({ title: 'Ferry', notebookGuid: guid! });
  const [ann, phone, tablet] = [await deviceOf('Ann'), await deviceOf('Ben'), await deviceOf('Ben')];
  const invite = async () => {
    await ann.run(`notebookInvite(notebook: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
    return (await phone.awaitList('InvitationsForMe', 1))[0]!.id;
  };
  await phone.run(`invitationAccept(invitation: "${await invite()}")`);
  const newest = await deviceWithLinks();
  const row = (await newest.list('Notebooks')).find(({ label }) => label === 'Trips')!;
  // The poll joins it while the user does.
  running.service.switches.chance = (method) =>
    method === 'authenticateToSharedNotebook' ? { delay: 200 } : undefined;
  // Not awaited yet, so the polls below run into a joining that is still under way. Both must come
  // to the same membership, and the call still has to answer with the guid of the notebook.
  const joined = newest.run(`notebookAcceptInvite(notebook: "${row.id}")`);
  for (const device of [newest, tablet, phone]) await device.awaitList('NotesNotInTrash', 1);
  await expect(joined).resolves.toBe(guid);
  running.service.switches.clear();

  // The tablet misses that the notebook is left, offered and accepted again. It later has to work
  // out from both together that the notebook stays.
  tablet.host.setOnline(false);
  await phone.run(`notebookLeave(notebook: "${guid}")`);
  const again = await invite();
  // A new invitation by itself doesn't bring the notebook back, neither on devices that had it
  // before nor on one that has just been signed in. That takes the acceptance on the next line.
  for (const device of [phone, newest, await deviceOf('Ben')]) await device.awaitList('NotesNotInTrash', 0);
  await phone.run(`invitationAccept(invitation: "${again}")`);
  // This one hears of both at once.
  tablet.host.setOnline(true);
  for (const device of [newest, tablet]) await device.awaitList('NotesNotInTrash', 1);
});

test('a note that a friend shares is accepted once for all devices, and once more when they are invited again', async () => {
  const library = running.service.library(idOf('Ann'));
  const ann = running.withToken(running.service.accounts.newToken(idOf('Ann'), 'd'));
  const [ferry, menu] = ['Ferry', 'Menu'].map((title) => library.createNote({ seed: title, title }));
  // Shares the note through the service's own calls and not through a device, because the message
  // is to claim that the note is accepted already.
  const invite = async ({ guid, title }: NoteRecord) => {
    const participants = [{ type: TContactType.EMAIL, id: 'Ben@example.com' }];
    const request = { noteGuid: guid, recipientContacts: participants, privilege: 1 };
    await ann.note('createOrUpdateSharedNotes', { request });
    // Whatever the sender says, only the reader accepts it.
    const message = { body: '', attachments: [{ type: 1, title, guid, isAccepted: true }] };
    await ann.message('createMessageThread', { spec: { message, participants } });
  };
  const [phone, tablet] = [await deviceOf('Ben'), await deviceOf('Ben')];
  for (const note of [ferry!, menu!]) await invite(note);
  const invitations = await phone.awaitList('InvitationsForMe', 2);
  const { id } = invitations.find(({ label }) => label === 'Ferry')!;
  await phone.run(`invitationAccept(invitation: "${id}")`);
  const newest = await deviceOf('Ben');
  await newest.awaitList('InvitationsForMe', 2);
  // The poll joins it while the user does.
  running.service.switches.chance = (method) =>
    method === 'authenticateToNote' ? { delay: 200 } : undefined;
  // Not awaited, so that the polls of the other devices and of this one meet the acceptance while
  // it is under way. The note has to be there once on each of them.
  const joined = newest.run(`invitationAccept(invitation: "${id}")`);
  for (const device of [newest, tablet, phone])
    expect(await device.awaitList('NotesNotInTrash', 1)).toMatchObject([{ label: 'Ferry' }]);
  await expect(joined).resolves.toBe(ferry!.guid);
  running.service.switches.clear();

  const parameters = { noteGuid: ferry!.guid, membershipsToUnshare: [idOf('Ben')] };
  await ann.note('manageNoteShares', { parameters });
  for (const device of [newest, tablet, phone]) await device.awaitList('NotesNotInTrash', 0);
  await invite(ferry!);
  // After the second invitation 'Ferry' is on offer again beside 'Menu', which was never accepted.
  // The earlier acceptance belongs to the share that has ended, so no device may list the note by
  // itself.
  for (const device of [newest, tablet, await deviceOf('Ben')]) {
    await device.awaitList('InvitationsForMe', 2);
    expect(await device.list('NotesNotInTrash')).toEqual([]);
  }
});

test.each(['notebook', 'note'])('opening a note that a search has found joins its %s', async (shared) => {
  const library = running.service.library(idOf('Ann'));
  const nbGuid = library.createNotebook({ seed: 'b', name: 'Trips' }).guid!;
  const { guid: note } = library.createNote({ seed: 'x', title: 'Ferry', notebookGuid: nbGuid });
  const [ann, ben] = [await deviceOf('Ann'), await deviceOf('Ben')];
  const id = shared === 'notebook' ? nbGuid : note;
  await ann.run(`${shared}Invite(${shared}: "${id}", emails: ["Ben@example.com"], privilege: EDIT)`);
  await ben.awaitList('InvitationsForMe', 1);
  recordShareAcceptMetadata(note, { shardId: 's1', shareName: 'Trips', nbGuid });
  // Its row among the results doesn't.
  await ben.ask(`{ Note(id: "${note}") { label } }`).catch(() => {});
  expect(await ben.list('InvitationsForMe')).toHaveLength(1);
  // Asking for the text is what counts as opening; asking for the label alone has left the
  // invitation standing. The notebook is checked as the parent only where it is what was shared.
  const opened = ben.ask(`{ Note(id: "${note}") { label content { content } parent { label } } }`);
  await expect(opened).resolves.toMatchObject({
    Note: { label: 'Ferry', ...(shared === 'notebook' && { parent: { label: 'Trips' } }) },
  });
  // The new title can reach Ann's library only if opening the note has really joined the share
  // with its right to edit.
  await ben.run(`noteSetLabel(note: "${note}", label: "Ferry at ten")`);
  await until('the title has arrived', () => library.note(note).title === 'Ferry at ten');
});

test('what is written to somebody again goes into the same conversation, which can be deleted at once', async () => {
  const ann = await deviceOf('Ann');
  const write = (text: string) => ann.run(`threadCreate(message: "${text}", emails: ["Ben@example.com"])`);
  await write('Lunch?');
  // It can be opened at once.
  const [thread] = await ann.list('Threads');
  expect(
    await ann.ask(`{ Thread(id: "${thread!.id}") { participants { email } messages { label } } }`),
  ).toMatchObject({
    Thread: { messages: [{ label: 'Lunch?' }], participants: [{}, {}] },
  });
  await write('At one');
  const ben = await deviceOf('Ben');
  // 'At one' was addressed to Ben anew and not to the thread. One thread on his side shows that it
  // went into the same conversation.
  await ben.awaitList('Threads', 1);
  const { id } = thread!;
  await ann.run(`messageSendToThread(thread: "${id}", content: "Or two")`);
  await ann.run(`threadDelete(thread: "${id}")`);
  await ann.sent();
  await ann.awaitList('Threads', 0);
  await ben.run(`messageSendToThread(thread: "${id}", content: "Two, then")`);
  await ann.awaitList('Threads', 1);
  // An answer that the user hasn't seen yet brings it back, too.
  ann.host.setOnline(false);
  await ann.run(`threadDelete(thread: "${id}")`);
  // Ben writes after Ann has deleted the conversation offline. Her deletion arrives later than his
  // words, but she hasn't seen them, so they have to bring the conversation back on her device.
  await ben.run(`messageSendToThread(thread: "${id}", content: "No, three")`);
  await ben.sent();
  ann.host.setOnline(true);
  await ann.awaitList('Threads', 1);
  expect(await ann.assembled.accounts.current!.work.flush(5000)).toBe(false);
  expect(await ann.list('Threads')).toHaveLength(1);
  // The deletion that came too late for the new answer is no failure for the user and mustn't be
  // listed as refused.
  expect(await ann.ask('{ RefusedMutations { mutationName } }')).toEqual({ RefusedMutations: [] });
});

test('the first message to somebody arrives once, though the app ended before the answer came', async () => {
  const ann = await deviceOf('Ann');
  // `attempt` ties the tries of one message together, also after the app has ended, and `isAgain`
  // says that an earlier try may have got through.
  const write = (text: string, more = '') =>
    ann.run(`threadCreate(message: "${text}", emails: ["Ben@example.com"], attempt: "a"${more})`);
  // The conversation arrives before its answer is asked for again.
  running.service.switches.next('createMessageThread', { drop: 'after' });
  // Not awaited: the answer is lost, and the poll on the next line shows the conversation before
  // the sending has been confirmed.
  const sending = write('Lunch?');
  await ann.awaitList('Threads', 1);
  await sending;
  await write('Lunch?', ', isAgain: true');
  // Whoever finds the words in the box again may change them.
  await write('Lunch at one?', ', isAgain: true');
  const ben = await deviceOf('Ben');
  await ben.awaitList('Threads', 1);
  // Of the three tries the second had the same words as the first and adds nothing. The third had
  // others, so it comes as a further message in the same conversation and doesn't replace the
  // first.
  expect(await ben.ask('{ Threads { list { messages { label } } } }')).toEqual({
    Threads: { list: [{ messages: [{ label: 'Lunch?' }, { label: 'Lunch at one?' }] }] },
  });
});

test('a first message arrives once though its answer gets lost and the other begins a conversation, too', async () => {
  const ann = await deviceOf('Ann');
  const { accounts, journal, messages, switches } = running.service;
  switches.next('createMessageThread', { drop: 'after' });
  const sending = ann.run('threadCreate(message: "Lunch?", emails: ["Ben@example.com"])');
  const [to, message] = [{ type: TContactType.EMAIL, id: 'Ann@example.com' }, { body: '<msg>Tea?</msg>' }];
  // Ben's conversation is made on the service directly, between the same two people. Ann's device
  // then finds two of them while it still lacks the answer to its own, and mustn't take the wrong
  // one for it or send 'Lunch?' again.
  messages.create(accounts.find('Ben@example.com')!, [to], message, false);
  await ann.awaitList('Threads', 2);
  await sending;
  const sent = [...journal.table<{ body: string }>('messages').values()].map(({ body }) => body);
  expect(sent.sort()).toEqual(['<msg>Lunch?</msg>', '<msg>Tea?</msg>']);
});

test('a deleted conversation stays away, also from a new device, when the other goes on writing', async () => {
  const ann = await deviceOf('Ann');
  const phone = await deviceOf('Ben');
  const say = (text: string) => ann.run(`threadCreate(message: "${text}", emails: ["Ben@example.com"])`);
  await say('Lunch?');
  await say('At one');
  const [thread] = await phone.awaitList('Threads', 1);
  await phone.run(`threadDelete(thread: "${thread!.id}")`);
  await phone.sent();
  await phone.awaitList('Threads', 0);
  await say('Tea?');
  await ann.sent();
  // The second device is new and could read the conversation from its beginning. It must show no
  // more than the phone does: the words that came after the deletion.
  for (const device of [phone, await deviceOf('Ben')]) {
    await device.awaitList('Threads', 1);
    expect(await device.ask('{ Threads { list { snippet messages { label } } } }')).toEqual({
      Threads: { list: [{ snippet: 'Tea?', messages: [{ label: 'Tea?' }] }] },
    });
  }
});

test('words to somebody who is also invited to things are all in one conversation, which is listed at once', async () => {
  const ann = await deviceOf('Ann');
  const { guid } = running.service.library(idOf('Ann')).createNote({ seed: 'n', title: 'Ferry' });
  await ann.awaitList('NotesNotInTrash', 1);
  const invite = () => ann.run(`noteInvite(note: "${guid}", emails: ["Ben@example.com"], privilege: EDIT)`);
  const write = (text: string, email = 'Ben@example.com') =>
    ann.run(`threadCreate(message: "${text}", emails: ["${email}"])`);
  // An invitation without words makes a thread that has no message and so no `maxMessageID`. Such
  // threads are left out here, and the conversations remain.
  const shown = async () => {
    const threads = await ann.read<{
      list: { id: string; maxMessageID: string | null; maxReadMessageID: string | null }[];
    }>('Threads { list { id maxMessageID maxReadMessageID } }');
    return threads.list.filter(({ maxMessageID }) => maxMessageID);
  };
  await write('Hello', 'zoe@example.com');
  await invite();
  await ann.awaitList('Threads', 2);
  await write('Lunch?');
  const [thread] = await shown();
  // The user's own message counts as read: the newest message and the last one read are the same.
  expect(thread).toMatchObject({ maxReadMessageID: thread!.maxMessageID });
  // The tenth thread comes before the second one in the order of their names.
  for (let count = 3; count <= 10; count++) await invite();
  // There were two threads, one with somebody else and one from the first invitation, which
  // 'Lunch?' went into. Eight more invitations make ten, so neither message to Ben has begun a
  // thread.
  await ann.awaitList('Threads', 10);
  await write('At one');
  expect(await shown()).toMatchObject([{ id: thread!.id }, {}]);
});

test('somebody who has blocked the user can’t be written to, and the answer says that it is about people', async () => {
  const { accounts, messages } = running.service;
  const [annHere, ben] = [accounts.find('Ann@example.com')!, accounts.find('Ben@example.com')!];
  // Only people who know each other can be blocked.
  messages.create(annHere, [{ type: TContactType.EMAIL, id: ben.email }], { body: '<msg>Hi</msg>' }, false);
  messages.block(ben, annHere.id, true);
  const ann = await deviceOf('Ann');
  // The class of the error stands at the beginning of `errorType`. By it a caller can tell that
  // the people are the trouble and not the connection.
  const errorType = expect.stringMatching(/^QDRSInvalidContactsException/);
  await expect(ann.run('threadValidateRecipients(emails: ["Ben@example.com"])')).rejects.toMatchObject({
    errorType,
  });
});

test('the name of whoever is invited to a note is there at once', async () => {
  const ann = await deviceOf('Ann');
  const note = running.service.library(idOf('Ann')).createNote({ seed: 'n', title: 'Ferry' }).guid;
  await ann.awaitList('NotesNotInTrash', 1);
  await ann.run(`noteInvite(note: "${note}", emails: ["Ben@example.com"], privilege: EDIT)`);
  // No refresh comes between the invitation and this question, so the name must be on the device
  // as soon as the invitation is answered.
  expect(await ann.ask(`{ Note(id: "${note}") { memberships { recipient { name } } } }`)).toEqual({
    Note: { memberships: [{ recipient: { name: 'Ben' } }] },
  });
});

test('a message leaves its box as it is saved, and takes nothing with it that is written there later', async () => {
  const ann = await deviceOf('Ann');
  const thread = await ann.run('threadCreate(message: "Lunch?", emails: ["Ben@example.com"])');
  ann.host.setOnline(false);
  const keep = (draft: string) => ann.run(`formDraftKeep(key: "box", draft: "${draft}") { success }`);
  const drafts = () => ann.read<object[]>('FormDrafts { draft }');
  const send = () => ann.run(`messageSendToThread(thread: "${thread}", content: "At one", formDraft: "box")`);
  await keep('At one');
  // Saving the message and emptying its box have to succeed or fail together. If the box were
  // emptied first, the words would be gone now; if it were emptied later, they could be sent
  // twice.
  ann.host.sql.isFailing = () => true;
  await expect(send()).rejects.toThrow();
  ann.host.sql.isFailing = () => false;
  expect(await drafts()).toEqual([{ draft: 'At one' }]);
  await send();
  expect(await drafts()).toEqual([]);

  await keep('Or two');
  // The answer is lost, so the message is sent again while the box already holds other words under
  // the same key. The box was emptied when the message was saved, and sending mustn't do it a
  // second time.
  running.service.switches.next('sendMessageToThread', { drop: 'after' });
  ann.host.setOnline(true);
  await until('it has arrived', () => !ann.assembled.accounts.current!.store.loadPending().length);
  expect(await drafts()).toEqual([{ draft: 'Or two' }]);
});

test('a copy by mail has the tasks of its note', async () => {
  const content = `<qd-note>${taskGroupBlock('g')}</qd-note>`;
  const note = running.service.library(idOf('Ann')).createNote({ seed: 'n', title: 'Plan', content }).guid;
  const ann = await deviceOf('Ann');
  await ann.run(`taskCreate(container: "${note}", label: "Thank Mia", taskGroupNoteLevelID: "g")`);
  await ann.run(`noteSendByEmail(note: "${note}", emails: ["new@example.com"])`);
  // The text of the note has just an empty task group, since the tasks are stored apart from it.
  // The label is in the letter only if it was put in when that was written.
  expect(await (await fetch(`${running.url}/mail`)).text()).toMatch(/new@example.com:.*Thank Mia/);
});

test('letters and messages go out once, though each answer gets lost', async () => {
  const note = running.service.library(idOf('Ann')).createNote({ seed: 'n', title: 'Plan' }).guid;
  const ann = await deviceOf('Ann');
  const { journal, switches } = running.service;
  // Lets one answer of the given call get lost after the service has carried it out. The device
  // can't tell whether it was done, so it has to try again in a way that the service recognizes.
  const run = (mutation: string, call: string) => {
    switches.next(call, { drop: 'after' });
    return ann.run(mutation);
  };
  const emails = 'emails: ["Ben@example.com"]';
  await run(`noteSendByEmail(note: "${note}", ${emails})`, 'sendNoteByEmail');
  const thread = await run(`threadCreate(message: "Lunch?", ${emails})`, 'createMessageThread');
  await run(`messageSendToThread(thread: "${thread}", content: "Or two")`, 'sendMessageToThread');
  await run(
    `noteInvite(note: "${note}", ${emails}, privilege: READ, message: "Look")`,
    'createMessageThread',
  );
  const bodies = () => [...journal.table<{ body: string }>('messages').values()].map(({ body }) => body);
  await ann.sent();
  // Three messages in the order of their sending, none of them twice. The copy by mail isn't among
  // them, because letters are counted separately below.
  expect(bodies()).toEqual(['Lunch?', 'Or two', 'Look'].map((words) => expect.stringContaining(words)));
  expect(running.service.mail).toHaveLength(1);
});

test('a message reaches the other though its writer has deleted the conversation on another device', async () => {
  const phone = await deviceOf('Ann');
  const tablet = await deviceOf('Ann');
  const thread = await phone.run('threadCreate(message: "Lunch?", emails: ["Ben@example.com"])');
  await tablet.awaitList('Threads', 1);
  await tablet.run(`threadDelete(thread: "${thread}")`);
  await tablet.sent();
  // The first try is held back and then dropped before it reaches the service. That leaves time
  // for the phone to hear of the deletion while its message is still waiting.
  running.service.switches.next('sendMessageToThread', { drop: 'before', delay: 1500 });
  await phone.run(`messageSendToThread(thread: "${thread}", content: "At one")`);
  await phone.awaitList('Threads', 0);
  // The message is sent after all and brings the conversation back for everybody, also for the
  // device that has deleted it.
  for (const device of [phone, tablet, await deviceOf('Ben')]) await device.awaitList('Threads', 1);
  // 'Lunch?' was there when the conversation was deleted and stays away. Only the words that were
  // sent afterwards are shown, and nothing is reported as refused.
  expect(await phone.ask('{ Threads { list { messages { label } } } RefusedMutations { label } }')).toEqual({
    Threads: { list: [{ messages: [{ label: 'At one' }] }] },
    RefusedMutations: [],
  });
});
