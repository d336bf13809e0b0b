/** The folder of the service is put back to an earlier state, or damaged, while devices know what came later. */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { md5 } from '../../core/md5';
import { serviceWithBackup } from '../../noteservice/testBackup';
import { taskGroupBlock } from '../../qdml';
import { registerNoteAttribute } from '../sync/schemaMigrations';
import { signedInClient, text } from './testClient';

vi.setConfig({ testTimeout: 60_000 });
const email = 'ann@example.com';
/**
 * Signing out reports whether changes are left that haven't reached the service. Many tests end
 * with it, as `false` shows that a device doesn't keep trying to send something after the return.
 */
const signOut = 'clientLogout(reason: "test") { hasUnsentChanges }';

/**
 * Starts a service with one account and one note, whose text is `one`. `service` and `library` are
 * functions and must be called anew for each look: a restart or a return to the backup replaces
 * what they give, and a library held from before would show the old state.
 */
async function setUp() {
  const { url, dataDir, service, restart, save, putBack, end } = await serviceWithBackup();
  onTestFinished(end);
  const { id } = service().accounts.create({ email, password: 'secret1' });
  const library = () => service().library(id);
  const note = library().createNote({ seed: 'n', title: 'Note', content: text('one') }).guid;
  return {
    ...{ note, service, library, restart, save, putBack },
    log: join(dataDir, 'changes.log'),
    titles: () => [...library().table<{ title: string }>('note').values()].map(({ title }) => title),
    // The whole notes as one JSON string, with titles and other fields. It suits a search for
    // words; a text with quotation marks is escaped in it and has to be passed through
    // JSON.stringify before it is looked for.
    texts: () => JSON.stringify([...library().table('note').values()]),
    /** What they lead to, in their order. */
    shortcuts: () =>
      (library().preferences()['quilldex.shortcuts'] ?? []).map((entry): string => JSON.parse(entry)[1]),
    // Signs in another device for the address and closes it when the test ends. Two calls with the
    // same address give two devices of one person, which know nothing of each other except through
    // the service.
    async device(address = email) {
      const client = await signedInClient(url, address);
      const { assembled, host, read, run } = client;
      onTestFinished(() => assembled.close());
      return {
        ...client,
        email: address,
        create: (label: string) => run(`noteCreate(label: "${label}", noteContent: "${text(label)}")`),
        /** `before` is the text on which the new one is based, if that isn't the newest. */
        async write(noteID: string, content: string, before?: string) {
          // The hash of the text that the device has now is sent as the base of the new text. With
          // `before`, the hash is that of an older text, as if an editor had been open since then.
          const { content: stored } = await read<{ content: { hash: string } }>(
            `Note(id: "${noteID}") { content { hash } }`,
          );
          const prevNoteHash = before ? md5(before) : stored.hash;
          await run('noteSetContent', { note: noteID, noteContent: content, prevNoteHash });
        },
        // The device needs the file in its own folder before the engine can take it. The name is
        // the same at each call, so a later picture overwrites the file of an earlier one.
        async addPicture(parentID: string, picture: Uint8Array) {
          await host.files.write('cache/taken.png', picture);
          const file = { path: 'cache/taken.png', mime: 'image/png', filename: 'taken.png' };
          await assembled.engine.uploadFile({ ...file, parentID, parentType: 'Note' });
        },
        addShortcut: (source: string, weight: string) =>
          run(`shortcutCreate(source: "${source}", weight: "${weight}")`),
        // Leaves only the ids of what the shortcuts lead to, sorted, so that the order in the list
        // doesn't matter to a test.
        async shortcuts() {
          const { list } = await read<{ list: { label: string }[] }>('Shortcuts { list { label } }');
          return list.map(({ label }) => label.replace('Shortcut for ', '')).sort();
        },
        setOnline: (isOnline: boolean) => host.setOnline(isOnline),
        // Goes online first, and stays so. Errors of a round are swallowed because the service may
        // be refusing calls or have just returned to an earlier state; tests therefore poll for a
        // result instead of relying on one round.
        async sync(times = 1) {
          host.setOnline(true);
          for (let i = 0; i < times; i++) await client.sync().catch(() => {});
        },
        /** Goes online to synchronize, and then offline again. */
        async look() {
          // Unlike sync, this lets an error through. The device learns of the return to the backup
          // here, and going offline again leaves it little time to send what it has to.
          host.setOnline(true);
          await client.refresh();
          host.setOnline(false);
        },
      };
    },
  };
}

/**
 * Taken from the result of setUp, so the two types follow when a helper is added there.
 */
type Library = ReturnType<Awaited<ReturnType<typeof setUp>>['library']>;
type Device = Awaited<ReturnType<Awaited<ReturnType<typeof setUp>>['device']>>;
/**
 * Shares the single note or, if a notebook is given, all of that notebook, for editing. `what`
 * leaves its bracket open, and the next line adds the same remaining arguments to both forms. The
 * function returns only when the guest can read the note, so a test can go on from a working
 * share.
 */
async function invite(owner: Device, note: string, guest: Device, notebook?: string) {
  const what = notebook ? `notebookInvite(notebook: "${notebook}"` : `noteInvite(note: "${note}"`;
  await owner.run(`${what}, emails: ["${guest.email}"], privilege: EDIT)`);
  const invited = async () =>
    (await guest.read<{ list: { id: string }[] }>('InvitationsForMe { list { id } }')).list[0]?.id;
  // The invitation reaches the guest with a later synchronization, so each attempt synchronizes
  // before it looks. An empty list gives undefined, and the poll goes on.
  await expect.poll(() => guest.sync().then(invited)).toBeTruthy();
  await guest.run(`invitationAccept(invitation: "${await invited()}")`);
  const read = () => guest.read(`Note(id: "${note}") { label }`).catch(() => null);
  await expect.poll(() => guest.sync().then(read)).toBeTruthy();
}

test.each([
  ['that the backup has', true],
  ['that is younger than the backup', false],
])('what is written into a note %s reaches a service that was put back to it', async (_, isInBackup) => {
  // The case decides whether the note itself is in the backup or was made after it. In the second,
  // the service no longer knows the note that the device writes into.
  const { note, texts, save, putBack, device } = await setUp();
  const phone = await device();
  save();
  const id = isInBackup ? note : await phone.create('Later');
  // Each of the twelve texts is sent on its own, which takes the device well beyond the state that
  // the backup has before the service goes back.
  for (let i = 0; i < 12; i++) {
    await phone.write(id, text('one', `${i}`));
    await phone.sync();
  }
  phone.setOnline(false);
  await putBack();
  // The device meets the service that was put back before it writes, so the new text has to go out
  // from what it learned there.
  await phone.sync();
  await phone.write(id, text('one', 'written later'));
  await expect.poll(() => phone.sync().then(texts), { timeout: 20_000 }).toContain('written later');
});

test('a text is sent again if the service is put back while its answer is on the way', async () => {
  const { note, texts, save, putBack, device } = await setUp();
  const phone = await device();
  await phone.sync();
  save();
  // The return happens within the handling of the answer to the update. The service has accepted
  // the text and lost it again before the device could note that it was sent, and the refresh
  // shows the device the older state in the midst of that.
  const hasHappened = phone.onceAnswered(['updateNoteIfUsnMatches'], async () => {
    await putBack();
    await phone.refresh();
  });
  await phone.write(note, text('one', 'written later'));
  // Makes sure that the hook has run. Without this check the test could pass on a text that was
  // sent without any disturbance.
  await expect.poll(hasHappened, { timeout: 10_000 }).toBe(true);
  await expect.poll(() => phone.sync().then(texts), { timeout: 10_000 }).toContain('written later');
});

describe('a text that the service has lost, and whose notebook is deleted before the device knows of that,', () => {
  // The notebook and the note within it are in the backup, the second text isn't. The phone is
  // offline at the end, with that text sent, so what the service loses next is unknown to it.
  const setUpLoss = async () => {
    const known = await setUp();
    const { note, library, texts, save, device } = known;
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    library().updateNote({ guid: note, notebookGuid: place });
    const phone = await device();
    await phone.sync();
    save();
    await phone.write(note, text('one', 'lost at the service'));
    await expect.poll(() => phone.sync().then(texts)).toContain('lost at the service');
    phone.setOnline(false);
    return { ...known, place, phone };
  };

  test('writes over no other', async () => {
    const { note, place, library, texts, phone, putBack } = await setUpLoss();
    await putBack();
    // Others write into the note after the return. The phone's deletion of the notebook must
    // neither replace this text nor drop the lost one.
    library().updateNote({ guid: note, content: text('from the tablet') });
    // The note leaves the notebook before that is deleted.
    phone.onceAnswered(['updateNote'], phone.refresh);
    await phone.run(`notebookDelete(notebook: "${place}")`);
    await expect.poll(() => phone.sync().then(texts), { timeout: 10_000 }).toContain('lost at the service');
    // The deletion is still carried out. The text of the others stays in its note, and the lost
    // one must turn up somewhere else in the library.
    expect(library().table('notebook').has(place)).toBe(false);
    expect(library().note(note).content).toBe(text('from the tablet'));
  });
  test('stays when its note is restored', async () => {
    const { note, place, library, texts, phone, putBack } = await setUpLoss();
    await phone.run(`notebookDelete(notebook: "${place}")`);
    // Deleting the notebook took the note to the trash, and this brings it out again, all before
    // the phone hears of the return.
    await phone.run(`noteRestore(note: "${note}")`);
    await putBack();
    // Another note at the service after the return, so that it has something newer than the backup
    // when the phone comes back.
    library().createNote({ seed: 'later', title: 'Later', content: text('one') });
    await expect.poll(() => phone.sync().then(() => phone.read('IsAnythingUnsent'))).toBe(false);
    expect(texts()).toContain('lost at the service');
  });
});
// The order of events is what counts: two backups, a lost text, a deleted notebook, then two
// returns that the phone hears of one after the other. Its deletion belongs to a state before
// both, so it has no say over what others wrote after the second.
test('what others have written since a second return, to an older backup, stays though its notebook had been deleted before the first', async () => {
  const { note, library, texts, save, restart, putBack, device } = await setUp();
  const place = library().createNotebook({ seed: 'place', name: 'Boats' }).guid!;
  library().updateNote({ guid: note, notebookGuid: place });
  const phone = await device();
  // Each start goes on from a higher number. The one after the second return stays below the newer backup.
  for (let i = 0; i < 5; i++) {
    await restart();
    library().createNote({ seed: `${i}`, title: `Note ${i}`, content: text('one') });
    // The older backup is taken after the first of five starts, the other after the fifth. Both
    // have the notebook and the note with its first text.
    if (i === 0) save('older');
  }
  save();
  await phone.sync(2);
  await phone.write(note, text('one', 'lost at the service'));
  await phone.run(`notebookDelete(notebook: "${place}")`);
  // The deletion has reached the service before the returns, so it counts as done for the phone
  // until it hears that it was lost.
  await expect.poll(() => phone.sync().then(() => library().table('notebook').has(place))).toBe(false);
  await phone.sync();
  phone.setOnline(false);
  const { http } = phone.host;
  const { request } = http;
  // The phone learns of both returns before it can delete the notebook again.
  http.request = async (asked) => {
    // Fails a call that asks for notes by their metadata, with the error of a broken connection. A
    // request without a body is treated as an empty one and passes.
    if (Buffer.from((asked.body as Uint8Array) ?? []).includes('findNotesMetadata'))
      throw new TypeError('fetch failed');
    return request(asked);
  };
  await putBack();
  await phone.look();
  await putBack('older');
  // Written between the second return and the phone's next look, so the phone meets the newer text
  // together with the news of the return.
  library().updateNote({ guid: note, content: text('from the tablet') });
  await phone.look();
  // From here on the phone can do what it had to put off, namely bring its lost text back and deal
  // with the notebook.
  http.request = request;
  await expect.poll(() => phone.sync().then(texts), { timeout: 10_000 }).toContain('lost at the service');
  expect(library().note(note).content).toBe(text('from the tablet'));
});

// Each case gives the words for the test's name, the word to be found afterwards, and the step
// that brings it. The first step writes `second` on the base of the text without `first`, so the
// two texts differ from a common beginning.
test.each<[string, string, (phone: Device, note: string) => Promise<void>]>([
  [
    'a text that was written without it',
    'second',
    (phone, note) => phone.write(note, text('New', 'second'), text('New')),
  ],
  ['a picture', 'taken.png', (phone, note) => phone.addPicture(note, new TextEncoder().encode('a picture'))],
])(
  'a text written since the backup stays when its device brings %s before it knows of the return',
  async (_, added, add) => {
    const { library, texts, save, putBack, device } = await setUp();
    const phone = await device();
    await phone.sync();
    save();
    // Made after the backup, so the note, its text and the new piece are all unknown to the
    // service after the return.
    const note = await phone.create('New');
    await phone.write(note, text('New', 'first'));
    await expect.poll(() => phone.sync().then(texts)).toContain('first');
    phone.setOnline(false);
    await putBack();
    // Done while the phone is offline and before it has heard of the return. It still believes
    // that `first` is at the service.
    await add(phone, note);
    await expect.poll(() => phone.sync().then(() => phone.read('IsAnythingUnsent'))).toBe(false);
    expect(texts()).toContain('first');
    // The addition may be in a note's text or, as a file name, among the resources, so both tables
    // are searched in one string.
    expect(texts() + JSON.stringify([...library().table('resource').values()])).toContain(added);
  },
);

// The number says how often the service goes back before the phone writes, and the flag whether it
// is started once more after the backup was taken.
test.each([
  ['was put back to a backup', 0, false],
  ['was put back to one that is older than its last start', 0, true],
  ['was put back to the same one twice', 1, false],
])('a device that was away gets what others write after the service %s', async (_, times, isOld) => {
  const { note, titles, save, restart, putBack, device } = await setUp();
  const phone = await device();
  save();
  // This start is newer than the backup, so the later return also takes the service back behind a
  // start that had taken place.
  if (isOld) await restart();
  for (let i = 0; i < times; i++) await putBack();
  // Five new notes and one new text come from the phone, and all six changes are lost with the
  // return.
  for (let i = 0; i < 5; i++) await phone.create(`Phone ${i}`);
  await phone.write(note, text('lost at the service'));
  await phone.sync();
  phone.setOnline(false);
  await putBack();
  const tablet = await device();
  await tablet.write(note, text('from the tablet'));
  // With the text above, the tablet makes thirteen changes, more than the six that were lost. The
  // service thus moves past the point that the phone had reached, which mustn't make the phone
  // skip some of them.
  for (let i = 0; i < 12; i++) await tablet.create(`Tablet ${i}`);
  await tablet.sync(2);
  await phone.sync(3);
  const { list } = await phone.read<{ list: { label: string }[] }>('NotesNotInTrash { list { label } }');
  expect(titles()).toContain('Tablet 11');
  // Every title at the service has to be shown on the phone. The phone may show more, so only this
  // direction is checked.
  expect(list.map(({ label }) => label)).toEqual(expect.arrayContaining(titles()));
  expect(await phone.read(`Note(id: "${note}") { content { content } }`)).toEqual({
    content: { content: text('from the tablet') },
  });
});

// Three versions play a part: the phone's with `lost`, the others' that goes on from it, and the
// backup's with neither. The phone then writes on from its own version while it knows of the
// second only by hearsay.
test('a line that the service has lost stays in what is written below it, though others had gone on there', async () => {
  const { note, service, library, texts, save, putBack, device } = await setUp();
  const phone = await device();
  save();
  await phone.write(note, text('one', 'lost'));
  await phone.sync();
  library().updateNote({ guid: note, content: text('one', 'lost', 'from others') });
  // The device hears of that text, but can't read it yet.
  service().switches.chance = (method) => (method === 'getNoteWithResultSpec' ? { status: 503 } : undefined);
  // The phone gets the news of the change, while the call that reads a note's text is refused with
  // 503. Its own text stays the last that it has seen.
  await phone.sync();
  phone.setOnline(false);
  await putBack();
  // A new title gives the note a change after the return, so the phone finds a note that differs
  // from what it knew, but with the text of the backup.
  library().updateNote({ guid: note, title: 'Renamed' });
  // The text before and the one after are passed together with the hash of the first. From the
  // pair it can be seen that only `written below` is new, although `lost` is no longer at the
  // service either.
  const [before, written] = [text('one', 'lost'), text('one', 'lost', 'written below')];
  await phone.run('noteSetContent', {
    note,
    noteContent: written,
    textBefore: before,
    prevNoteHash: md5(before),
  });
  await expect.poll(() => phone.sync().then(texts)).toContain('written below');
  // Looks for the complete content. Finding only the last line would also be possible if `lost`
  // had been dropped.
  expect(texts()).toContain(written);
});

describe('a text that was sent right before the service was put back to a backup', () => {
  const lost = text('one', 'lost at the service');
  // Prepares the common case: a text that the service has accepted and that it will lose. By
  // default the phone and the tablet belong to the same person; with `isGuest` the phone belongs
  // to somebody else, to whom the tablet's owner gives the note.
  const setUpLoss = async ({ isGuest = false, written = lost, picture = null as Uint8Array | null } = {}) => {
    const known = await setUp();
    const { note, library, texts, save, restart, putBack, device } = known;
    // A second note in the backup, made after the first. Tests that expect two titles count this
    // one and the note itself, so a third title would be a copy.
    library().createNote({ seed: 'later', title: 'Later than the note', content: text('one') });
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    const guest = 'ben@example.com';
    if (isGuest) known.service().accounts.create({ email: guest, password: 'secret1' });
    const [phone, tablet] = [await device(isGuest ? guest : email), await device()];
    if (isGuest) await invite(tablet, note, phone);
    await phone.sync();
    await tablet.sync();
    save();
    // Each start goes on from a higher number, so that the phone's change has the highest.
    for (let i = 0; i < 4; i++) {
      await restart();
      library().createNote({ seed: `${i}`, title: `Note ${i}`, content: text('one') });
    }
    // The picture goes first, so that the text that shows it finds it among the attachments of the
    // note.
    if (picture) await phone.addPicture(note, picture);
    await phone.write(note, written);
    // Waits for the sending but doesn't synchronize, so the phone hasn't yet looked at the service
    // again since its text was taken.
    await phone.sent();
    expect(texts()).toContain('lost at the service');
    // The text as the given device shows it, which may differ from that at the service until the
    // device has synchronized.
    const read = async (of: typeof phone) =>
      (await of.read<{ content: { content: string } }>(`Note(id: "${note}") { content { content } }`)).content
        .content;
    return {
      ...{ ...known, phone, tablet, place, read },
      /** Without the numbered ones above, which a device brings back if it has got their text by then. */
      titles: () => known.titles().filter((title) => !/^Note \d$/.test(title)),
      /** In the phone's account. */
      ownTexts() {
        const service = known.service();
        const { id: owner } = service.accounts.find(isGuest ? guest : email)!;
        return JSON.stringify([...service.library(owner).table('note').values()]);
      },
      // Both devices are offline before the service goes back, so neither sees it happen. A test
      // decides by its order of calls which of them finds out first.
      goBack: async () => {
        phone.setOnline(false);
        tablet.setOnline(false);
        await putBack();
      },
    };
  };

  test.each([
    ['', false],
    [', also that of a guest', true],
  ])('is kept in a copy when others have written something else since%s', async (_, isGuest) => {
    const { note, ownTexts, phone, tablet, read, goBack } = await setUpLoss({ isGuest });
    // The tablet hasn't synchronized since the phone's text was sent, and it writes into the note
    // of the backup without knowing of the other text.
    await goBack();
    await tablet.sync();
    await tablet.write(note, text('from the tablet'));
    await tablet.sync();
    await phone.sync(2);
    // The note itself follows what others have written since the return. The lost text must be in
    // the account of the person who wrote it, which for a guest isn't the one that has the note.
    expect(await read(phone)).toBe(text('from the tablet'));
    await expect.poll(ownTexts).toContain('lost at the service');
    expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
  });
  test('needs no copy when another device that had it has gone on from there', async () => {
    const { note, texts, phone, tablet, read, goBack } = await setUpLoss();
    // Here the tablet fetches the phone's text before the return. What it writes afterwards
    // includes that text, so nothing would be lost without a copy.
    await tablet.sync();
    await goBack();
    await tablet.sync();
    await tablet.write(note, text('one', 'lost at the service', 'and more'));
    await tablet.sync();
    await phone.sync(2);
    expect(await read(phone)).toBe(text('one', 'lost at the service', 'and more'));
    // `lost` is a complete content. The longer text has the same lines, yet doesn't contain it as
    // a whole, so a match here could only be an unneeded copy.
    expect(texts()).not.toContain(lost);
  });
  test.each([
    ['devices', false],
    ['people', true],
  ])('needs no copy when two %s write on below it, one after the other', async (_, isGuest) => {
    const { note, library, titles, phone, tablet, read, goBack } = await setUpLoss({ isGuest });
    // The phone looks at the service and the tablet fetches the text, so that both hold the same
    // lost version before the return.
    await phone.sync();
    await expect.poll(() => tablet.sync().then(() => read(tablet))).toBe(lost);
    await goBack();
    // The devices write in turn, each on the base of the lost text and not of what the other has
    // added. Each passes that base, so that its line can be told apart from what was there.
    for (const [device, line] of [[phone, 'phone'] as const, [tablet, 'tablet'] as const]) {
      const noteContent = text('one', 'lost at the service', line);
      const before = { textBefore: lost, prevNoteHash: md5(lost) };
      await device.run('noteSetContent', { note, noteContent, ...before });
      await device.sync(2);
    }
    // Both lines were written directly below the lost one. The phone's came first, so the tablet's
    // is put between: `one`, the lost line, `tablet`, `phone`.
    expect(library().note(note).content).toBe(text('one', 'lost at the service', 'tablet', 'phone'));
    expect(titles()).toHaveLength(2);
  });
  // Each case names one piece that the text of the others doesn't have, while the rest of their
  // text agrees. The copy may be left out only if nothing is lost, so even small differences must
  // count: a line with the same words a second time, or another target behind the same word of a
  // link.
  test.each([
    ['tasks', taskGroupBlock('t1')],
    ['second line with the same words', 'one'],
    ['encrypted words', '<qd-crypt>c2VjcmV0</qd-crypt>'],
    [
      'link',
      `<a href="https://a.example/Ann's-boat">here</a>`,
      `<a href="https://a.example/Ann's-house">here</a>`,
    ],
  ])(
    'is kept in a copy when what others have sent since only lacks its %s',
    async (_, part, others = 'from others') => {
      // For the repeated line the lost text is `one`, the lost line, `one`, and the others have
      // `one`, the lost line, `from others`. Each line of the lost text can be found in theirs,
      // but `one` only once, so they still lack something.
      const written = text('one', 'lost at the service', part);
      const { note, library, texts, phone, goBack } = await setUpLoss({ written });
      await goBack();
      library().updateNote({ guid: note, content: text('one', 'lost at the service', others) });
      await phone.sync(2);
      // The link has quotation marks, which are escaped within the JSON string, so the text is
      // searched for in the same form.
      await expect.poll(texts).toContain(JSON.stringify(written));
    },
  );
  test('is kept in a copy when others have deleted its note for good', async () => {
    const { note, library, texts, phone, goBack } = await setUpLoss();
    await goBack();
    // The note is gone for good when the phone comes back, so its text can't be put back in place
    // and needs a note of its own.
    library().expungeNotes([note]);
    await phone.sync(2);
    await expect.poll(texts).toContain('lost at the service');
  });
  test('is kept in a copy when others write at the moment when it is sent again', async () => {
    const { note, service, library, texts, phone, goBack } = await setUpLoss();
    await goBack();
    // The title and its later time come from others, so the phone's own new title meets a note
    // that has changed since the return.
    library().updateNote({ guid: note, title: 'By others', updated: library().note(note).updated + 1 });
    // Synchronization is slow, so that the new title of the phone comes first.
    service().switches.next('getMessageSyncChunk', { delay: 1000 });
    await phone.run('noteSetLabel', { note, label: 'By the phone' });
    const { http } = phone.host;
    const { request } = http;
    // Waits for the request that sends the lost text again. Just before it goes to the service,
    // others write into the note, so the phone's update rests on a state that no longer holds. The
    // original function is put back first, so this happens a single time.
    http.request = (asked) => {
      const body = Buffer.from(asked.body as Uint8Array);
      if (body.includes('updateNoteIfUsnMatches') && body.includes('lost at the service')) {
        http.request = request;
        library().updateNote({ guid: note, content: text('one', 'from the tablet') });
      }
      return request(asked);
    };
    phone.setOnline(true);
    // The function is back in place as soon as the moment has come, which serves as the sign that
    // the text was in fact being sent again.
    await expect.poll(() => http.request === request, { timeout: 10_000 }).toBe(true);
    await expect.poll(() => phone.sync().then(texts), { timeout: 10_000 }).toContain('lost at the service');
  });
  // The phone changes only the tick and the others only the line. Both changes are expected in the
  // note, but the phone's old line exists nowhere else, so it needs a copy although the last
  // change of the phone was just the tick.
  test('is kept in a copy when it was only ticked since, and others have written something else', async () => {
    const list = (isDone: boolean, line: string) =>
      `<qd-note><ul><li><qd-todo checked="${isDone}"/>milk</li></ul><div>${line}</div></qd-note>`;
    const { note, library, texts, phone, goBack, read } = await setUpLoss({
      written: list(false, 'lost at the service'),
    });
    await goBack();
    await phone.sync();
    phone.setOnline(false);
    library().updateNote({ guid: note, content: list(false, 'from the tablet') });
    // Based on the lost text, which the phone still shows. It has heard of the return by now, but
    // not of what the others wrote after it.
    await phone.write(note, list(true, 'lost at the service'));
    await phone.sync(2);
    // The tick comes from the phone and the line from the others.
    expect(await read(phone)).toBe(list(true, 'from the tablet'));
    await expect.poll(texts).toContain('lost at the service');
  });
  test('goes on in a copy when somebody writes on before the device knows what others have written since', async () => {
    const { note, library, texts, phone, read, goBack } = await setUpLoss();
    await goBack();
    library().updateNote({ guid: note, content: text('from the tablet') });
    // Written offline, on a text that the service lost and others have replaced. The phone knows
    // neither of the return nor of the other text, so it sends this as an ordinary next version.
    await phone.write(note, text('one', 'lost at the service', 'and the phone'));
    await expect
      .poll(() => phone.sync().then(texts))
      .toContain(text('one', 'lost at the service', 'and the phone'));
    // The note keeps the text of the others. The phone's whole text goes on in the copy, and the
    // phone itself shows the others' version in the note.
    expect(library().note(note).content).toBe(text('from the tablet'));
    await expect.poll(() => phone.sync().then(() => read(phone))).toBe(text('from the tablet'));
  });
  const picture = new TextEncoder().encode('a picture');
  const shown = `<qd-media type="image/png" hash="${md5(picture)}"/>`;
  // The second case leaves out the synchronization, so the new text may be sent before the phone
  // has noticed that the service lost the picture, too.
  test.each([
    ['', true],
    [', also before anything else is synchronized', false],
  ])('arrives with its picture and without a copy when somebody writes on%s', async (_, isSynced) => {
    const { note, library, service, titles, texts, phone, goBack } = await setUpLoss({
      written: text('lost at the service', shown),
      picture,
    });
    await goBack();
    if (isSynced) await phone.sync();
    await phone.write(note, text('lost at the service', shown, 'and more'));
    // Only the connection comes back here, without a call to synchronize: the waiting text has to
    // go out by itself.
    phone.setOnline(true);
    await expect.poll(texts).toContain('and more');
    await phone.sync();
    const files = () => [...library().table('resource').values()];
    // The list must have exactly one entry, so the picture has come back once, belongs to the note
    // and is in use.
    await expect.poll(files).toMatchObject([{ noteGuid: note, active: true }]);
    // The bytes themselves are compared, as an entry in the table could exist without the file
    // behind it.
    expect(service().files.read(md5(picture))).toEqual(Buffer.from(picture));
    expect(titles()).toHaveLength(2);
  });
  test('stays when the downloads of its notebook are cleared', async () => {
    const { note, library, phone, read, goBack } = await setUpLoss();
    await goBack();
    await phone.sync();
    const { notebookGuid } = library().note(note);
    // Clearing downloads drops texts that could be fetched again. After the return, the service
    // can't be relied on to have this one, so the device must keep it.
    await phone.run(
      `notebookToggleAvailableOffline(id: "${notebookGuid}", setOffline: false, clearData: true) { success }`,
    );
    expect(await read(phone)).toBe(lost);
  });
  // Each case gives the mutation, its further arguments and the fields that must be found at the
  // service. Both functions get the notebook's id, which exists only once a test runs; only the
  // move makes use of it.
  describe.each([
    ['renamed', 'noteSetLabel', () => ', label: "New name"', () => ({ title: 'New name' })],
    [
      'moved',
      'noteMove',
      (place: string) => `, targetContainer: "${place}"`,
      (notebookGuid: string) => ({ notebookGuid }),
    ],
    ['moved to the trash', 'noteDelete', () => '', () => ({ deleted: expect.any(Number) })],
  ])('stays in its note when that is %s', (_, mutator, more, expected) => {
    // The change is made either before the phone hears of the return or after it. In both cases a
    // small change of the note must not take the lost text and its picture down with it.
    test.each([
      ['right after', false],
      ['once the device knows of', true],
    ])('%s the return to the backup', async (_, isSynced) => {
      const written = text('lost at the service', shown);
      const { note, place, library, titles, phone, read, goBack } = await setUpLoss({ written, picture });
      await goBack();
      if (isSynced) await phone.sync();
      phone.setOnline(false);
      await phone.run(`${mutator}(note: "${note}"${more(place)})`);
      phone.setOnline(true);
      // The content and the change are expected in the same note at the same time. Either alone
      // would mean that one had overwritten the other.
      await expect
        .poll(() => library().note(note), { timeout: 10_000 })
        .toMatchObject({ content: written, ...expected(place) });
      await phone.sync(2);
      expect(await read(phone)).toBe(written);
      const files = () => [...library().table('resource').values()];
      await expect.poll(files, { timeout: 20_000 }).toMatchObject([{ noteGuid: note, active: true }]);
      // Still the two notes of the backup, so the text came back in place and not as a copy.
      expect(titles()).toHaveLength(2);
      expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
    });
  });
});

describe('what a guest wrote', () => {
  // The phone is the guest's here and the tablet the owner's. The first backup is taken before the
  // invitation; with `isInvitationSaved` a second one follows, which has the share but not the
  // guest's text, written after it.
  const setUpGuest = async (isNotebook = false, isInvitationSaved = false) => {
    const known = await setUp();
    const { note, library, service, texts, save, device } = known;
    const { guid } = library().createNotebook({ name: 'Boats' });
    library().updateNote({ guid: note, notebookGuid: guid! });
    const guest = 'ben@example.com';
    const { id } = service().accounts.create({ email: guest, password: 'secret1' });
    const [phone, tablet] = [await device(guest), await device()];
    await phone.sync();
    save();
    await tablet.sync();
    await invite(tablet, note, phone, isNotebook ? guid! : undefined);
    if (isInvitationSaved) save();
    await phone.write(note, text('written by Ben'));
    await expect.poll(texts).toContain('written by Ben');
    await phone.sync(2);
    phone.setOnline(false);
    tablet.setOnline(false);
    // Reads the guest's own library, where nothing is unless it is rescued there. An empty library
    // gives `[]`.
    const ownTexts = () => JSON.stringify([...service().library(id).table('note').values()]);
    return { ...known, phone, tablet, place: guid!, ownTexts };
  };
  test.each([
    ['note', false],
    ['notebook', true],
  ])(
    'is kept in their own account when the service was put back to a backup older than the invitation to the %s',
    async (_, isNotebook) => {
      const { phone, putBack, ownTexts } = await setUpGuest(isNotebook);
      await putBack();
      // The guest no longer has access to the note after the return, so the text can't go back
      // into it. Their own account is the one place where they can still write.
      await expect.poll(() => phone.sync().then(ownTexts), { timeout: 10_000 }).toContain('written by Ben');
      expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
    },
  );
  // The backup has the share, but the owner ends it before the guest is back, by removing either
  // the note or the notebook around it.
  test.each([
    ['deletes the note', (library: Library, note: string) => library.expungeNotes([note])],
    [
      'deletes its notebook',
      (library: Library, note: string) => library.expungeNotebook(library.note(note).notebookGuid),
    ],
  ])(
    'is kept in their own account when the backup has only the invitation, and the owner %s before they come back',
    async (_, end) => {
      const { note, library, phone, putBack, ownTexts } = await setUpGuest(true, true);
      await putBack();
      // Runs between the return and the guest's next synchronization, so the guest hears of both
      // at once.
      end(library(), note);
      await expect.poll(() => phone.sync().then(ownTexts), { timeout: 10_000 }).toContain('written by Ben');
      expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
    },
  );
  test.each([
    ['is kept', true],
    ['is kept without what they have only renamed,', false],
  ])('%s though its owner had put the note away before the repeated answer', async (_, isText) => {
    const { note, library, phone, place, putBack, ownTexts } = await setUpGuest(true, true);
    library().updateNote({ guid: note, content: text('written by Ann') });
    await phone.sync();
    // Makes the guest's device fetch the owner's text, so it holds a text that the guest has read
    // but not written.
    await phone.read(`Note(id: "${note}") { content { content } }`);
    phone.setOnline(false);
    const { http } = phone.host;
    const { request } = http;
    // Lets the service carry out the update but drops its answer. The owner then moves the note
    // out of the shared notebook, and the same request is sent a second time. The device gets only
    // the second answer, in which the note is already out of its reach.
    http.request = async (asked) => {
      const answer = await request(asked);
      if (!Buffer.from(asked.body as Uint8Array).includes('updateNoteIfUsnMatches')) return answer;
      http.request = request;
      library().updateNote({ guid: note, notebookGuid: library().createNotebook({ name: 'Away' }).guid });
      return request(asked);
    };
    if (isText) await phone.write(note, text('written by Ben', 'and later'));
    else await phone.run(`noteSetLabel(note: "${note}", label: "New")`);
    phone.setOnline(true);
    // Checks every millisecond, to catch the phone right after the change has left it and take it
    // offline before it looks at the service again.
    await expect.poll(() => phone.read('IsAnythingUnsent'), { interval: 1 }).toBe(false);
    phone.setOnline(false);
    await putBack();
    library().expungeNotebook(place);
    const isThere = () => phone.read(`Note(id: "${note}") { id }`).then(Boolean, () => false);
    await expect.poll(() => phone.sync().then(isThere), { timeout: 10_000 }).toBe(false);
    await phone.sync(2);
    // If the guest wrote a text, it has to be in their account. If they only renamed the note, the
    // text was the owner's, and it must not appear there.
    await expect.poll(() => ownTexts().includes(isText ? 'and later' : 'written by Ann')).toBe(isText);
  });
  test('comes back into the notebook of its owner once, if that is still shared', async () => {
    const { library, texts, phone, tablet, place, ownTexts, putBack } = await setUpGuest(true, true);
    phone.setOnline(true);
    const create = `noteCreate(container: "${place}", label: "Later", noteContent: "${text('new by Ben')}")`;
    const later = await phone.run(create);
    await expect.poll(texts).toContain('new by Ben');
    await phone.sync();
    await tablet.sync();
    // Now both devices could send it again.
    await tablet.read(`Note(id: "${later}") { content { content } }`);
    // Both devices have the new note with its text now. Whichever comes second must recognize that
    // it is back already.
    for (const device of [phone, tablet]) device.setOnline(false);
    await putBack();
    // Looks only into the shared notebook, so a note that came back at another place would be
    // noticed as one too few.
    const notes = () =>
      [...library().table<ReturnType<Library['note']>>('note').values()]
        .filter(({ notebookGuid }) => notebookGuid === place)
        .map(({ content }) => content);
    const all = [text('written by Ben'), text('new by Ben')];
    await expect.poll(() => phone.sync().then(notes), { timeout: 10_000 }).toEqual(all);
    await tablet.sync(3);
    expect(notes()).toEqual(all);
    // The share still exists, so there is no need to rescue anything into the guest's own account.
    expect(ownTexts()).toBe('[]');
  });
  test('is all that goes into their account: what the owner has written comes back from the owner’s devices', async () => {
    const { library, titles, texts, phone, tablet, place, ownTexts, putBack } = await setUpGuest(true, true);
    tablet.setOnline(true);
    const create = `noteCreate(container: "${place}", label: "Later", noteContent: "${text('written by Ann')}")`;
    const result = await tablet.run(create);
    await expect.poll(texts).toContain('written by Ann');
    const read = () => phone.read(`Note(id: "${result}") { content { content } }`).catch(() => null);
    // The guest's device must really hold the owner's text before the return. Otherwise it would
    // have nothing that it could bring to the wrong place.
    await expect
      .poll(() => phone.sync().then(read))
      .toEqual({ content: { content: text('written by Ann') } });
    for (const device of [phone, tablet]) device.setOnline(false);
    await putBack();
    await phone.sync(3);
    // Three rounds give the guest's device time to do it, and still nothing of the owner's may
    // land in the guest's account.
    expect(ownTexts()).toBe('[]');
    await expect.poll(() => tablet.sync().then(texts)).toContain('written by Ann');
    await phone.sync(2);
    expect(titles().sort()).toEqual(['Later', 'Note']);
    // The first note of the table is the shared one from setUp. It has the guest's text again,
    // while the other came back from the owner's tablet.
    expect(library().note(library().table('note').keys().next().value).content).toBe(text('written by Ben'));
  });
  test('goes with the share when its owner deletes the note, also after a restart of the service', async () => {
    const { note, library, phone, restart, ownTexts } = await setUpGuest();
    // A restart without a return to a backup. The owner's deletion is then an ordinary one, which
    // the guest's device must follow without rescuing the text.
    await restart();
    library().expungeNotes([note]);
    const read = () => phone.read(`Note(id: "${note}") { label }`).catch(() => null);
    await expect.poll(() => phone.sync().then(read), { timeout: 10_000 }).toBeNull();
    await phone.sync();
    expect(ownTexts()).toBe('[]');
  });
});

describe('what only a device has after the return to a backup reaches the service by itself', () => {
  // The expected values use the words `place`, `tag` and `a time`, because ids and times aren't
  // known when the table of cases is made.
  test.each<[string, (phone: Device, ids: Record<'note' | 'place' | 'tag', string>) => string, object]>([
    ['the title', (_, { note }) => `noteSetLabel(note: "${note}", label: "New name")`, { title: 'New name' }],
    [
      'the notebook',
      (_, { note, place }) => `noteMove(note: "${note}", targetContainer: "${place}")`,
      { notebookGuid: 'place' },
    ],
    ['a tag', (_, { note, tag }) => `tagAddNote(note: "${note}", tag: "${tag}")`, { tagGuids: ['tag'] }],
    ['that it is in the trash', (_, { note }) => `noteDelete(note: "${note}")`, { deleted: 'a time' }],
  ])('%s of a note, whose text is the same', async (_, mutation, expected) => {
    const { note, library, titles, save, putBack, device } = await setUp();
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    const tag = library().createTag({ name: 'Sails' }).guid!;
    const phone = await device();
    await phone.sync();
    save();
    const ids = { note, place, tag };
    await phone.run(mutation(phone, ids));
    // Translates the real ids into those words. A deletion time becomes `a time`, and a note that
    // isn't deleted keeps its empty value.
    const present = () => {
      const { title, notebookGuid, tagGuids, deleted } = library().note(note);
      const named = (id: string) => (id === place ? 'place' : id === tag ? 'tag' : id);
      return {
        ...{ title, notebookGuid: named(notebookGuid), tagGuids: tagGuids.map(named) },
        deleted: deleted && 'a time',
      };
    };
    await expect.poll(present).toMatchObject(expected);
    phone.setOnline(false);
    await putBack();
    // Shows that the return has really undone the change. Without this, the last check could pass
    // although nothing was sent again.
    expect(present()).not.toMatchObject(expected);
    await expect.poll(() => phone.sync().then(present), { timeout: 10_000 }).toMatchObject(expected);
    // One title means that the note was changed in place. As its text is the same in both states,
    // there is no reason for a copy.
    expect(titles()).toHaveLength(1);
    expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
  });

  test('notebooks, tags and searches that were made since, with the notes in them, and new names of others', async () => {
    const { note, library, save, putBack, device } = await setUp();
    const [phone, tablet] = [await device(), await device()];
    const old = library().createNotebook({ name: 'Boats' }).guid!;
    const search = library().createSearch({ name: 'Rope', query: 'rope' }).guid!;
    await phone.sync();
    save();
    // These changes depend on each other: the tag is put on a note and into another tag, and the
    // note goes into the new notebook. After the return, the things have to exist before others
    // can refer to them.
    const { run } = phone;
    await run(`notebookRename(notebook: "${old}", label: "Ships")`);
    const place = await run('notebookCreate(label: "Harbours")');
    await run('notebookCreate(label: "Empty")');
    await run('savedSearchCreate(label: "Ports", query: "port")');
    await run(`savedSearchSetQuery(search: "${search}", query: "ropes")`);
    const above = await run('tagCreate(name: "Sea")');
    const tag = await run(`tagCreate(name: "Sails", note: "${note}")`);
    await run(`tagAddChildTag(parent: "${above}", child: "${tag}")`);
    await run(`noteMove(note: "${note}", targetContainer: "${place}")`);
    // Gathers the state by names and not by ids, so it compares what a user would see. A tag is
    // given with the one that it is in, as `Sails in Sea`.
    const present = () => {
      const { notebookGuid, tagGuids } = library().note(note);
      const notebooks = [...library().table<{ name: string }>('notebook').values()];
      const parent = (guid: string) => library().tag(library().tag(guid).parentGuid).name;
      return {
        notebooks: notebooks.map(({ name }) => name).sort(),
        place: library().notebook(notebookGuid).name,
        tags: tagGuids.map((guid) => `${library().tag(guid).name} in ${parent(guid)}`),
        searches: [...library().table<{ query: string }>('search').values()].map(({ query }) => query).sort(),
      };
    };
    const notebooks = [library().defaultNotebook.name, 'Empty', 'Harbours', 'Ships'].sort();
    const all = { notebooks, place: 'Harbours', tags: ['Sails in Sea'], searches: ['port', 'ropes'] };
    await expect.poll(present).toEqual(all);
    await phone.sync();
    await tablet.sync();
    for (const each of [phone, tablet]) each.setOnline(false);
    await putBack();
    await expect.poll(() => phone.sync().then(present), { timeout: 10_000 }).toEqual(all);
    // The tablet has seen the same things and could bring them a second time. The lists must stay
    // as the phone has left them.
    await tablet.sync(3);
    expect(present()).toEqual(all);
    for (const each of [phone, tablet]) {
      const { list } = await each.read<{ list: { label: string }[] }>('Notebooks { list { label } }');
      expect(list.map(({ label }) => label).sort()).toEqual(notebooks);
      expect(await each.run(signOut)).toEqual({ hasUnsentChanges: false });
    }
  });

  // Both cases put a note into a notebook that the service doesn't know after the return, in one
  // case a new note, in the other an existing one.
  test.each([
    [
      'made in',
      (place: string) => `noteCreate(container: "${place}", label: "New", noteContent: "${text('new')}")`,
    ],
    ['moved into', (place: string, note: string) => `noteMove(note: "${note}", targetContainer: "${place}")`],
  ])(
    'a notebook that was made since, for a note that is %s it before the device knows',
    async (_, change) => {
      const { note, library, save, putBack, device } = await setUp();
      const phone = await device();
      await phone.sync();
      save();
      const place = await phone.run('notebookCreate(label: "Harbours")');
      await expect.poll(() => library().table('notebook').has(place)).toBe(true);
      await phone.sync();
      await putBack();
      // The phone was online all the time, but hasn't been told of the return, so it names the
      // notebook by the id that it knows.
      await phone.run(change(place, note));
      const places = () =>
        [...library().table<ReturnType<Library['note']>>('note').values()].map(
          ({ notebookGuid }) => library().notebook(notebookGuid).name,
        );
      // The name is looked up through the note's own notebook, so it is found only if both the
      // notebook is back and the note is in it.
      await expect.poll(() => phone.sync().then(places), { timeout: 10_000 }).toContain('Harbours');
      expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
    },
  );
  // The flag says whether the phone looks at the service before the change. Only the deletion
  // does: the phone then already means to bring the notebook back, and must give that up.
  test.each<[string, (ids: Record<'note' | 'place' | 'tag', string>) => string, boolean, object]>([
    [
      'a tag that was made since, which is put on a note',
      ({ note, tag }) => `tagAddNote(tag: "${tag}", note: "${note}")`,
      false,
      { tags: ['Sails'], tagsOfNote: ['Sails'] },
    ],
    [
      'a notebook that was made since, which gets another name',
      ({ place }) => `notebookRename(notebook: "${place}", label: "Ports")`,
      false,
      { notebooks: ['Ports'] },
    ],
    [
      'that a notebook which was made since is deleted',
      ({ place }) => `notebookDelete(notebook: "${place}")`,
      true,
      { notebooks: [] },
    ],
  ])('%s right after the return', async (_, change, isSynced, expected) => {
    const { note, library, save, putBack, device } = await setUp();
    const phone = await device();
    await phone.sync();
    save();
    const { run } = phone;
    const place = await run('notebookCreate(label: "Harbours")');
    const tag = await run('tagCreate(name: "Sails")');
    await expect.poll(() => library().table('tag').has(tag)).toBe(true);
    await phone.sync();
    phone.setOnline(false);
    await putBack();
    if (isSynced) await phone.look();
    await phone.run(`${change({ note, place, tag })}`);
    const namesIn = (table: string) =>
      [...library().table<{ name: string }>(table).values()].map(({ name }) => name);
    // The default notebook is left out, so the expected list is empty when the notebook made since
    // is gone. Each case compares only the fields that it names.
    const present = () => ({
      notebooks: namesIn('notebook').filter((name) => name !== library().defaultNotebook.name),
      tags: namesIn('tag'),
      tagsOfNote: library()
        .note(note)
        .tagGuids.map((guid) => library().tag(guid).name),
    });
    await expect.poll(() => phone.sync().then(present), { timeout: 10_000 }).toMatchObject(expected);
    expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
  });
  test('notebooks, tags and searches only until somebody deletes them for good', async () => {
    const { library, save, putBack, device } = await setUp();
    const [phone, tablet] = [await device(), await device()];
    await phone.sync();
    save();
    const makers = ['notebookCreate(label: "Sea")', 'tagCreate(name: "Sea")'];
    for (const make of [...makers, 'savedSearchCreate(label: "Sea", query: "sea")']) await phone.run(make);
    const tables = ['notebook', 'tag', 'search'];
    // Gives the id of the thing named `Sea` in each table, or undefined. Three undefined values
    // therefore mean that nothing is left, which is what `gone` stands for.
    const present = () =>
      tables.map(
        (table) => [...library().table<{ name: string }>(table)].find(([, { name }]) => name === 'Sea')?.[0],
      );
    const shown = async (of: Device) => {
      const lists = ['Notebooks', 'Tags', 'SavedSearches'].map((type) =>
        of.read<{ list: { id: string; label: string }[] }>(`${type} { list { id label } }`),
      );
      return (await Promise.all(lists)).map(({ list }) => list.find(({ label }) => label === 'Sea')?.id);
    };
    const gone = [undefined, undefined, undefined];
    await expect.poll(present).not.toContain(undefined);
    // The tablet must have these things, too, as it is the device that could wrongly bring them
    // back later.
    for (const each of [phone, tablet])
      await expect.poll(() => each.sync().then(() => shown(each))).toEqual(present());
    for (const each of [phone, tablet]) each.setOnline(false);
    await putBack();
    expect(present()).toEqual(gone);
    await expect.poll(() => phone.sync().then(present)).not.toContain(undefined);
    // Read anew after the return, because the deletions below need the ids that the service has
    // now.
    const [place, tag, search] = present();
    for (const what of [
      `notebookDelete(notebook: "${place}")`,
      `tagDelete(tag: "${tag}")`,
      `savedSearchDelete(search: "${search}")`,
    ])
      await phone.run(what);
    await expect.poll(() => phone.sync().then(present)).toEqual(gone);
    // The tablet was away during the return, the coming back and the deletion. It holds the things
    // from before, but has to take over the deletion instead of sending them again.
    await expect.poll(() => tablet.sync().then(() => shown(tablet))).toEqual(gone);
    expect(present()).toEqual(gone);
    expect(await tablet.run(signOut)).toEqual({ hasUnsentChanges: false });
  });
  test('tags, though others have put them into each other the other way round', async () => {
    // After the return, neither tag is within the other. The phone wants `Ships` within `Sea`
    // again, while the tablet has meanwhile put `Sea` into `Ships`; doing both would make a
    // circle.
    const { library, titles, save, putBack, device } = await setUp();
    const [sea, ships] = ['Sea', 'Ships'].map((name) => library().createTag({ name }).guid!);
    const phone = await device();
    await phone.sync();
    save();
    const putInto = (parent?: string, child?: string) =>
      `tagAddChildTag(parent: "${parent}", child: "${child}")`;
    await phone.run(putInto(sea, ships));
    await phone.run(`tagSetName(tag: "${sea}", name: "Oceans")`);
    await expect
      .poll(() => [library().tag(ships!).parentGuid, library().tag(sea!).name])
      .toEqual([sea, 'Oceans']);
    await phone.sync();
    phone.setOnline(false);
    await putBack();
    const tablet = await device();
    await tablet.run(putInto(ships, sea));
    await expect.poll(() => library().tag(sea!).parentGuid).toBe(ships);
    // A new note is sent to show that the phone goes on. A change that can't be carried out must
    // not block those behind it.
    await phone.create('Later');
    await expect.poll(() => phone.sync().then(titles), { timeout: 10_000 }).toContain('Later');
    await phone.sync(2);
    const { list } = await phone.read<{ list: object[] }>('Tags { list { id parent { id } } }');
    // The order made after the return wins: `Ships` is at the top and `Sea` within it. The phone's
    // own wish is given up, and nothing stays unsent.
    expect(list).toContainEqual({ id: ships, parent: null });
    expect(list).toContainEqual({ id: sea, parent: { id: ships } });
    expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
  });

  test('notes with pictures, in the notebook that was made for them', async () => {
    const { library, save, putBack, device } = await setUp();
    const phone = await device();
    await phone.sync();
    save();
    const place = await phone.run('notebookCreate(label: "Harbours")');
    const picture = new TextEncoder().encode('a picture');
    const shown = `<qd-media type="image/png" hash="${md5(picture)}"/>`;
    const notes: string[] = [];
    // Three notes share one picture and a notebook, all made after the backup, so each of them
    // needs the notebook and its own attachment again.
    for (const label of ['Quay', 'Pier', 'Mole']) {
      const note = await phone.create(label);
      await phone.run(`noteMove(note: "${note}", targetContainer: "${place}")`);
      await phone.addPicture(note, picture);
      await phone.write(note, text(label, shown));
      notes.push(note);
    }
    await phone.sync(2);
    phone.setOnline(false);
    await putBack();
    // Written offline, before the phone knows of the return, and followed by a restart. What is
    // still to be sent must therefore survive in the device's store.
    for (const note of notes) await phone.write(note, text('written later', shown));
    await phone.restart();
    // Gives a notebook's name only for notes with exactly the new text and picture. Three names
    // mean that each note came back once and at the right place.
    const places = () =>
      [...library().table<ReturnType<Library['note']>>('note').values()].flatMap(
        ({ content, notebookGuid }) =>
          content === text('written later', shown) ? library().notebook(notebookGuid).name : [],
      );
    await expect
      .poll(() => phone.sync().then(places), { timeout: 20_000 })
      .toEqual(['Harbours', 'Harbours', 'Harbours']);
  });

  test('the newest text, though a device that has an earlier one comes first', async () => {
    const { note, library, titles, save, putBack, device } = await setUp();
    const [phone, tablet] = [await device(), await device()];
    save();
    await phone.write(note, text('one', 'two'));
    await expect.poll(() => library().note(note).content).toBe(text('one', 'two'));
    // Both devices fetch the text with two lines. The tablet then goes offline, so the third line
    // stays unknown to it.
    for (const each of [tablet, phone]) {
      await each.sync();
      await each.read(`Note(id: "${note}") { content { content } }`);
    }
    tablet.setOnline(false);
    await phone.write(note, text('one', 'two', 'three'));
    await expect.poll(() => library().note(note).content).toBe(text('one', 'two', 'three'));
    phone.setOnline(false);
    await putBack();
    // The tablet comes first and restores its two lines, which is right as far as it knows. The
    // phone then brings all three, and they must replace the tablet's and not go into a copy.
    for (const [each, lines] of [
      [tablet, ['one', 'two']],
      [phone, ['one', 'two', 'three']],
    ] as const)
      await expect.poll(() => each.sync().then(() => library().note(note).content)).toBe(text(...lines));
    // The tablet must take over the longer text and not put its own back once more.
    await tablet.sync(2);
    expect(titles()).toHaveLength(1);
  });
  test('the notebook into which a note was moved last, though a device that doesn’t know of that comes first', async () => {
    const { note, library, save, putBack, device } = await setUp();
    const [phone, tablet] = [await device(), await device()];
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    save();
    // A text that both devices get after the backup gives the tablet something to bring back. The
    // move happens once it is offline, so it still has the note in its former notebook.
    await phone.write(note, text('two'));
    await expect.poll(() => library().note(note).content).toBe(text('two'));
    for (const each of [tablet, phone]) {
      await each.sync();
      await each.read(`Note(id: "${note}") { content { content } }`);
    }
    tablet.setOnline(false);
    await phone.run(`noteMove(note: "${note}", targetContainer: "${place}")`);
    await expect.poll(() => library().note(note).notebookGuid).toBe(place);
    phone.setOnline(false);
    await putBack();
    // The tablet restores the text first, with the notebook that it knows. That must not count as
    // a newer decision against the phone's move.
    await expect.poll(() => tablet.sync().then(() => library().note(note).content)).toBe(text('two'));
    await expect.poll(() => phone.sync().then(() => library().note(note).notebookGuid)).toBe(place);
  });
  test('a text that only a guest has read, though a device of its owner that couldn’t read it comes first', async () => {
    const { note, service, texts, library, save, putBack, device } = await setUp();
    const guest = 'ben@example.com';
    const { id } = service().accounts.create({ email: guest, password: 'secret1' });
    const [phone, tablet] = [await device(guest), await device()];
    await invite(tablet, note, phone);
    save();
    // Refuses to give a note's text to anybody but the guest. The owner's tablet can thus hear
    // that the note has changed without getting to know how.
    service().switches.chance = (method, user) =>
      method === 'getNoteWithResultSpec' && user !== id ? { status: 503 } : undefined;
    library().updateNote({ guid: note, content: text('one', 'two') });
    const read = `Note(id: "${note}") { content { content } }`;
    await expect
      .poll(() => phone.sync().then(() => phone.read(read)))
      .toEqual({ content: { content: text('one', 'two') } });
    phone.setOnline(false);
    await tablet.look();
    await putBack();
    const { updated } = library().note(note);
    // The note's time changes, so the tablet has brought back something of the note. The line
    // after this makes sure that it wasn't the text, which it never got.
    await expect.poll(() => tablet.sync().then(() => library().note(note).updated)).not.toBe(updated);
    expect(texts()).not.toContain('two');
    // The tablet's update must not make the guest's text look outdated. The guest is the only one
    // who has it.
    await expect.poll(() => phone.sync().then(texts)).toContain('two');
  });
  test('a text, though its user signs out as soon as the service is there again', async () => {
    const { note, texts, save, putBack, device } = await setUp();
    const phone = await device();
    await phone.sync();
    save();
    await phone.write(note, text('lost at the service'));
    await expect.poll(texts).toContain('lost at the service');
    await putBack();
    expect(texts()).not.toContain('lost at the service');
    // There is no synchronization between the return and this call. Signing out has to find out by
    // itself what the service lost and send it, before the device lets go of it.
    expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
    expect(texts()).toContain('lost at the service');
  });

  // Each mutation is a beginning, to which the note's id is added as the last argument. With null,
  // nothing is changed after the return.
  test.each([
    ['', null, 'Later', false],
    [
      ', which gets a reminder before the device knows',
      'noteSetReminder(reminderTime: 1900000000000, ',
      'Later',
      false,
    ],
    [', which is renamed before the device knows', 'noteSetLabel(label: "New name", ', 'New name', false],
    [', which is thrown away before the device knows', 'noteDelete(', 'Later', true],
  ])('a note that was made since%s', async (_, mutation, title, isTrashed) => {
    const { library, save, putBack, device } = await setUp();
    const [phone, tablet] = [await device(), await device()];
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    await phone.sync();
    save();
    const note = await phone.create('Later');
    await phone.run(`noteMove(note: "${note}", targetContainer: "${place}")`);
    const notes = () => [...library().table<ReturnType<Library['note']>>('note').values()];
    await expect.poll(() => notes().map(({ notebookGuid }) => notebookGuid)).toContain(place);
    await phone.sync();
    await tablet.sync();
    phone.setOnline(false);
    tablet.setOnline(false);
    await putBack();
    if (mutation) await phone.run(`${mutation}note: "${note}")`);
    // Finds the note by its text and gives just the fields that a case may change. Comparing with
    // a list of one entry also shows that the note came back only once.
    const later = () =>
      notes().flatMap(({ content, title, notebookGuid, deleted, attributes }) =>
        content === text('Later')
          ? { title, notebookGuid, isTrashed: Boolean(deleted), isDue: Boolean(attributes.reminderTime) }
          : [],
      );
    await expect
      .poll(() => phone.sync().then(later), { timeout: 10_000 })
      .toEqual([{ title, notebookGuid: place, isTrashed, isDue: Boolean(mutation?.includes('Reminder')) }]);
    // The tablet has the note, too, without the last change. It must not bring a second one.
    await tablet.sync(3);
    expect(later()).toHaveLength(1);
    for (const each of [phone, tablet]) expect(await each.run(signOut)).toEqual({ hasUnsentChanges: false });
  });
});

// The cases differ in what the note is in the backup. Either way, it was deleted for good later,
// together with a notebook, a tag and a search.
test.each([
  ['alive', false],
  ['in the trash', true],
])(
  'what was deleted for good stays deleted, a note that the backup has %s in the trash',
  async (_, isTrashed) => {
    const { note, library, save, putBack, device } = await setUp();
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    const tag = library().createTag({ name: 'Sails' }).guid!;
    const search = library().createSearch({ name: 'Rope', query: 'rope' }).guid!;
    const [phone, tablet] = [await device(), await device()];
    // A note can be deleted for good once it is in the trash. This step is done before the backup
    // in one case and after it in the other.
    if (isTrashed) await phone.run(`noteDelete(note: "${note}")`);
    for (const each of [phone, tablet]) await each.sync(2);
    save();
    if (!isTrashed) await phone.run(`noteDelete(note: "${note}")`);
    for (const what of [
      `noteExpunge(note: "${note}")`,
      `notebookDelete(notebook: "${place}")`,
      `tagDelete(tag: "${tag}")`,
      `savedSearchDelete(search: "${search}")`,
    ])
      await phone.run(what);
    const present = () =>
      ['note', 'notebook', 'tag', 'search'].flatMap((table) => [
        ...library().table<{ title?: string; name?: string; deleted?: number }>(table).values(),
      ]);
    // What is left is the default notebook.
    await expect.poll(() => phone.sync().then(present)).toHaveLength(1);
    await tablet.sync();
    for (const each of [phone, tablet]) each.setOnline(false);
    await putBack();
    // The five are the note, two notebooks, the tag and the search, all back from the backup.
    expect(present()).toHaveLength(5);
    // The notebook, the tag and the search are deleted again. The note isn't removed for good a
    // second time but put into the trash, so two entries remain, and the note's comes first as its
    // table is read first.
    await expect.poll(() => phone.sync().then(present)).toHaveLength(2);
    expect(present()[0]).toMatchObject({ title: 'Note', deleted: expect.any(Number) });
    for (const each of [phone, tablet]) {
      await each.sync(2);
      expect(await each.read(`Note(id: "${note}") { deleted }`)).toEqual({ deleted: expect.any(Number) });
      expect(await each.run(signOut)).toEqual({ hasUnsentChanges: false });
    }
  },
);

test('a notebook that was deleted for good with its notes stays deleted', async () => {
  const { library, save, putBack, device } = await setUp();
  const phone = await device();
  const notebookGuid = library().createNotebook({ seed: 'b', name: 'Boats' }).guid!;
  // Five notes in the notebook, besides the one from setUp in the default notebook. The tables
  // thus go from two notebooks and six notes to one of each.
  const notes = ['1', '2', '3', '4', '5'].map(
    (seed) => library().createNote({ seed, title: seed, content: text(seed), notebookGuid }).guid,
  );
  await phone.sync(2);
  save();
  // Takes the notes to the trash along with the notebook's deletion; only then are they deleted
  // for good.
  await phone.run(`notebookDelete(notebook: "${notebookGuid}")`);
  await phone.sync(2);
  await phone.run(`notesExpunge(notes: ${JSON.stringify(notes)})`);
  const present = () => ['notebook', 'note'].map((table) => library().table(table).size);
  await expect.poll(() => phone.sync().then(present)).toEqual([1, 1]);
  await phone.sync();
  phone.setOnline(false);
  await putBack();
  expect(present()).toEqual([2, 6]);
  // The notebook is gone again, but its five notes are only in the trash, so all six notes still
  // exist.
  await expect.poll(() => phone.sync().then(present), { timeout: 10_000 }).toEqual([1, 6]);
  expect(notes.every((guid) => library().note(guid).deleted)).toBe(true);
  expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
});

test('a notebook is deleted again with its notes though that had been done just before the return to the backup', async () => {
  const { note, library, save, putBack, device } = await setUp();
  const notebookGuid = library().createNotebook({ name: 'Boats' }).guid!;
  library().updateNote({ guid: note, notebookGuid });
  const phone = await device();
  await phone.sync(2);
  save();
  await phone.run(`notebookDelete(notebook: "${notebookGuid}")`);
  // Looks every millisecond, so the phone is cut off as soon as its change has been accepted. It
  // has no time to see its own deletion confirmed by a synchronization.
  await expect.poll(() => phone.read('IsAnythingUnsent'), { interval: 1 }).toBe(false);
  phone.setOnline(false);
  await putBack();
  const present = () => [library().table('notebook').size, library().note(note).deleted];
  // Two notebooks and a note that isn't in the trash: the deletion has been undone by the return.
  expect(present()).toEqual([2, null]);
  await expect.poll(() => phone.sync().then(present)).toEqual([1, expect.any(Number)]);
});

test('a note is in the trash again though it was deleted for good just before the return to the backup', async () => {
  const { note, library, titles, save, putBack, device } = await setUp();
  const phone = await device();
  await phone.sync(2);
  save();
  // Both steps are sent directly after each other. The return follows before the phone has looked
  // at the service again, yet the phone must know that the note was deleted.
  for (const what of ['noteDelete', 'noteExpunge']) await phone.run(`${what}(note: "${note}")`);
  await expect.poll(() => phone.read('IsAnythingUnsent'), { interval: 1 }).toBe(false);
  expect(titles()).toEqual([]);
  await putBack();
  await expect.poll(() => phone.sync().then(() => library().note(note).deleted)).toEqual(expect.any(Number));
});

test('a note that was thrown away and deleted for good offline stays deleted though the service was started anew meanwhile', async () => {
  const { titles, restart, device } = await setUp();
  const phone = await device();
  const note = await phone.create('Later');
  await phone.sync(2);
  phone.setOnline(false);
  for (const what of ['noteDelete', 'noteExpunge']) await phone.run(`${what}(note: "${note}")`);
  await restart();
  // Only then does the device learn of the new start.
  const hasHappened = phone.onceAnswered(['expungeNotes'], phone.refresh);
  phone.setOnline(true);
  await expect.poll(hasHappened, { timeout: 10_000 }).toBe(true);
  await phone.sync(3);
  // Only the note from setUp is left. A rescued `Later` would be a second title.
  expect(titles()).toEqual(['Note']);
});

test('what was deleted for good is deleted again though the service was started anew right after that', async () => {
  const { library, save, restart, putBack, device } = await setUp();
  const tag = library().createTag({ name: 'Sails' }).guid!;
  const phone = await device();
  await phone.sync(2);
  save();
  await phone.run(`tagDelete(tag: "${tag}")`);
  const isThere = () => library().table('tag').has(tag);
  // The restart has to come right after the deletion, so the service is watched closely and not
  // the phone.
  await expect.poll(isThere, { interval: 1 }).toBe(false);
  await restart();
  // The phone learns of the new start before the return. The deletion made under the previous
  // start must stay in its memory all the same.
  await phone.sync(3);
  phone.setOnline(false);
  await putBack();
  expect(isThere()).toBe(true);
  await expect.poll(() => phone.sync().then(isThere)).toBe(false);
});

// A lost notebook could be matched by its name. Here the other person shares a notebook that is
// also called `Work`, and a private note would get into foreign hands if the name alone decided.
test('what is put into a notebook made since the backup doesn’t go into one of the same name that somebody else shares', async () => {
  const { service, titles, library, save, putBack, device } = await setUp();
  const { id } = service().accounts.create({ email: 'ben@example.com', password: 'secret1' });
  const bens = () => service().library(id);
  const work = bens().createNotebook({ name: 'Work' }).guid!;
  const given = { seed: 's', title: 'Shown', content: text('s'), notebookGuid: work };
  const shown = bens().createNote(given).guid;
  const [ann, ben] = [await device(), await device('ben@example.com')];
  await ben.sync(2);
  await invite(ben, shown, ann, work);
  save();
  const own = await ann.run('notebookCreate(label: "Work")');
  const secret = await ann.create('Secret');
  await ann.run(`noteMove(note: "${secret}", targetContainer: "${own}")`);
  await expect.poll(() => ann.sync().then(titles)).toContain('Secret');
  for (const each of [ann, ben]) each.setOnline(false);
  await putBack();
  await expect.poll(() => ann.sync().then(titles)).toContain('Secret');
  const places = () => [...library().table<{ name: string }>('notebook').values()].map(({ name }) => name);
  expect(places()).toContain('Work');
  // The other account has just its own note. The private one came back into a notebook of its
  // owner.
  expect([...bens().table<{ title: string }>('note').values()].map(({ title }) => title)).toEqual(['Shown']);
});

describe('a name that is taken after the return to the backup', () => {
  // One notebook and one tag, both called `Boats`, are in the backup. Names must differ only
  // within a table, so the same name for both doesn't get in the way.
  const setUpNames = async () => {
    const known = await setUp();
    const { library, save, device } = known;
    const [place, tag] = [
      library().createNotebook({ name: 'Boats' }).guid!,
      library().createTag({ name: 'Boats' }).guid!,
    ];
    const phone = await device();
    await phone.sync(2);
    save();
    const namesAt = (table: string) =>
      [...library().table<{ name: string }>(table).values()].map(({ name }) => name).sort();
    // Notebooks come first and tags second, each sorted and without the default notebook. `shown`
    // gives the same form for what the phone displays, so the two can be compared directly.
    const names = () => [
      namesAt('notebook').filter((name) => name !== library().defaultNotebook.name),
      namesAt('tag'),
    ];
    const shown = async () => {
      const lists = ['Notebooks', 'Tags'].map((type) =>
        phone.read<{ list: { label: string }[] }>(`${type} { list { label } }`),
      );
      const [notebooks, tags] = await Promise.all(lists);
      const of = ({ list }: { list: { label: string }[] }) => list.map(({ label }) => label).sort();
      return [of(notebooks!).filter((name) => name !== library().defaultNotebook.name), of(tags!)];
    };
    const { run } = phone;
    return { ...known, place, tag, phone, names, shown, run };
  };

  test('by somebody else is changed a little, here and at the service', async () => {
    const { library, place, tag, phone, names, shown, run, putBack } = await setUpNames();
    await run(`notebookRename(notebook: "${place}", label: "Ships")`);
    await run(`tagSetName(tag: "${tag}", name: "Ships")`);
    await expect.poll(names).toEqual([['Ships'], ['Ships']]);
    await phone.sync();
    phone.setOnline(false);
    await putBack();
    // Others take the name while the phone is away, so its own renaming can't be repeated as it
    // was.
    library().createNotebook({ name: 'Ships' });
    library().createTag({ name: 'Ships' });
    // The name given by others stays, and the phone's thing gets a number in brackets, such as
    // `Ships (2)`. Sorted, the plain name comes first.
    const both = ['Ships', expect.stringMatching(/^Ships \(\d+\)$/)];
    await expect.poll(() => phone.sync().then(names)).toEqual([both, both]);
    await expect.poll(() => phone.sync().then(shown)).toEqual(names());
    expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
  });
  test('by what had been renamed, too, is free once that has its new name', async () => {
    const { note, library, place, tag, phone, names, shown, run, putBack } = await setUpNames();
    // Renaming frees the name `Boats`, which a new notebook and a new tag then take. After the
    // return, the old ones have it again, so the new ones can come back only after the renaming
    // has been repeated.
    await run(`notebookRename(notebook: "${place}", label: "Old boats")`);
    await run(`tagSetName(tag: "${tag}", name: "Old boats")`);
    const result = await run('notebookCreate(label: "Boats")');
    await run(`noteMove(note: "${note}", targetContainer: "${result}")`);
    await run(`tagCreate(name: "Boats", note: "${note}")`);
    const all = [
      ['Boats', 'Old boats'],
      ['Boats', 'Old boats'],
    ];
    // Names of the note's notebook and tags. Both must be the new `Boats`, not the old things that
    // bore that name in the backup.
    const placesOfNote = () => {
      const { notebookGuid, tagGuids } = library().note(note);
      return [library().notebook(notebookGuid).name, ...tagGuids.map((guid) => library().tag(guid).name)];
    };
    await expect.poll(names).toEqual(all);
    await expect.poll(placesOfNote).toEqual(['Boats', 'Boats']);
    await phone.sync();
    phone.setOnline(false);
    await putBack();
    await expect.poll(() => phone.sync().then(names), { timeout: 10_000 }).toEqual(all);
    await expect.poll(() => phone.sync().then(placesOfNote)).toEqual(['Boats', 'Boats']);
    expect(await shown()).toEqual(all);
    expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
  });
});

describe('names that went from one to the other since the backup', () => {
  // The identifiers decide which is sent first.
  const seeds = [1, 2, 3];
  const setUpPhone = async () => {
    const known = await setUp();
    const phone = await known.device();
    const { run } = phone;
    // A new note arrives only if the phone's changes aren't stuck. Names that block each other
    // could otherwise hold up all that follows.
    const newNoteArrives = async () => {
      await phone.create('Afterwards');
      await expect.poll(() => phone.sync().then(known.titles)).toContain('Afterwards');
    };
    // Two rounds before the return make sure that the phone has its own changes confirmed; then it
    // goes offline and the service goes back.
    const returnToBackup = async () => {
      await phone.sync(2);
      phone.setOnline(false);
      await known.putBack();
    };
    return { ...known, phone, run, newNoteArrives, returnToBackup };
  };

  test.each(seeds)('of a notebook that was deleted with its notes (%i)', async (n) => {
    const { library, save, phone, run, newNoteArrives, returnToBackup } = await setUpPhone();
    const [boats, ships] = ['Boats', 'Ships'].map(
      (name) => library().createNotebook({ name, seed: `${name}${n}` }).guid!,
    );
    for (const title of ['a', 'b']) {
      const content = text(title);
      library().createNote({ seed: `${title}${n}`, title, content, notebookGuid: boats! });
    }
    await phone.sync(2);
    save();
    // The deletion frees the name, which the second notebook gets below. After the return it is
    // taken again, so the deletion has to be repeated before the renaming.
    await phone.run(`notebookDelete(notebook: "${boats}")`);
    await phone.sync(2);
    await run(`notebookRename(notebook: "${ships}", label: "Boats")`);
    await returnToBackup();
    await newNoteArrives();
    const names = () => [...library().table<{ name: string }>('notebook').values()].map(({ name }) => name);
    // The default notebook and the renamed one. A name with a number added would show that the
    // renaming came too early.
    await expect.poll(() => phone.sync().then(names)).toEqual([library().defaultNotebook.name, 'Boats']);
  });
  test('of four notebooks in a row', async () => {
    const { library, save, phone, run, returnToBackup } = await setUpPhone();
    const ids = ['One', 'Two', 'Three', 'Four'].map((name) => library().createNotebook({ name }).guid!);
    await phone.sync(2);
    save();
    // Goes from the last to the first, so that each new name is free: `Four` becomes `Five`, then
    // `Three` becomes `Four`. After the return, the first can't become `Two` before the three
    // behind it have moved on.
    for (const [i, label] of [...['Two', 'Three', 'Four', 'Five'].entries()].reverse()) {
      await run(`notebookRename(notebook: "${ids[i]}", label: "${label}")`);
      await phone.sync();
    }
    await returnToBackup();
    const names = () => ids.map((id) => library().notebook(id).name);
    await expect.poll(() => phone.sync().then(names)).toEqual(['Two', 'Three', 'Four', 'Five']);
  });
  test('of thirty pairs of tags that were swapped, and of notebooks and searches', async () => {
    const { library, save, phone, run, returnToBackup } = await setUpPhone();
    const kinds = [
      ['tag', 'tagSetName(tag: ', 'name', 30],
      ['notebook', 'notebookRename(notebook: ', 'label', 2],
      ['search', 'savedSearchSetLabel(search: ', 'label', 2],
    ] as const;
    const create = {
      tag: (name: string) => library().createTag({ name }),
      notebook: (name: string) => library().createNotebook({ name }),
      search: (name: string) => library().createSearch({ name, query: name }),
    };
    const wanted: Record<string, string> = {};
    const swaps: string[] = [];
    for (const [kind, rename, field, count] of kinds)
      for (let i = 0; i < count; i++) {
        // Each pair swaps its names by a third one: the first becomes `Between`, the second takes
        // the first's name, and the first then takes the second's. `Between` is free again for the
        // next pair.
        const [a, b] = [`A${i}`, `B${i}`];
        const [first, second] = [create[kind](a).guid!, create[kind](b).guid!];
        Object.assign(wanted, { [first]: b, [second]: a });
        for (const [id, name] of [
          [first, 'Between'],
          [second, a],
          [first, b],
        ])
          swaps.push(`${rename}"${id}", ${field}: "${name}")`);
      }
    await phone.sync(2);
    save();
    for (const swap of swaps) await run(swap);
    // An id is looked for in all three tables and found in one. This lets tags, notebooks and
    // searches be compared with a single record.
    const names = () =>
      Object.fromEntries(
        Object.keys(wanted).map((id) => {
          const tables = ['tag', 'notebook', 'search'].map((kind) => library().table<{ name: string }>(kind));
          return [id, tables.flatMap((table) => table.get(id)?.name ?? [])[0]];
        }),
      );
    await expect.poll(() => phone.sync().then(names), { timeout: 20_000 }).toEqual(wanted);
    await returnToBackup();
    expect(names()).not.toEqual(wanted);
    // No simple order can repeat a swap, as each name is held by the other of the pair. Only the
    // final names are known from comparing the states, so a way through a free name has to be
    // found for 34 pairs.
    await expect.poll(() => phone.sync().then(names), { timeout: 10_000 }).toEqual(wanted);
    expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
  });
  test.each(seeds)('of a tag that others are within (%i)', async (n) => {
    const { library, save, phone, run, newNoteArrives, returnToBackup } = await setUpPhone();
    const old = library().createTag({ name: 'Boats', seed: `${n}` }).guid!;
    await phone.sync(2);
    save();
    await run(`tagSetName(tag: "${old}", name: "Old boats")`);
    await phone.sync();
    // The new tag takes the name that the old one has given up, and two others go into it. After
    // the return, they depend on the new tag, which itself has to wait for the name.
    const above = await run('tagCreate(name: "Boats")');
    for (const name of ['Sails', 'Masts'])
      await run(`tagAddChildTag(parent: "${above}", child: "${await run(`tagCreate(name: "${name}")`)}")`);
    await returnToBackup();
    await newNoteArrives();
    const names = () => [...library().table<{ name: string }>('tag').values()].map(({ name }) => name).sort();
    // Four names without an added number: the old tag kept its new name, and the one that the
    // others are in came back as `Boats`.
    await expect.poll(() => phone.sync().then(names)).toEqual(['Boats', 'Masts', 'Old boats', 'Sails']);
  });
});

test.each([
  ['once the device knows of', true],
  ['right after', false],
])(
  'a notebook and a tag that are renamed %s the return to the backup stay where they were put since',
  async (_, isSynced) => {
    const { library, save, putBack, device } = await setUp();
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    const [above, tag] = ['Sea', 'Sails'].map((name) => library().createTag({ name }).guid!);
    const phone = await device();
    await phone.sync(2);
    save();
    const { run } = phone;
    // The notebook goes into a stack and the tag into another tag. Both are lost with the return,
    // while the phone takes them for settled.
    await run(`stackCreate(notebook: "${place}", name: "Harbour")`);
    await run(`tagAddChildTag(parent: "${above}", child: "${tag}")`);
    const present = () => [library().notebook(place), library().tag(tag)];
    const moved = [{ stack: 'Harbour' }, { parentGuid: above }];
    await expect.poll(present).toMatchObject(moved);
    await phone.sync(2);
    phone.setOnline(false);
    await putBack();
    if (isSynced) await phone.look();
    // Only the name is changed here. When it is sent, it must not carry along, or confirm, the
    // place that the service has gone back to.
    await run(`notebookRename(notebook: "${place}", label: "Ships")`);
    await run(`tagSetName(tag: "${tag}", name: "Masts")`);
    await phone.sync(3);
    // Both the new name and the place from before the return are expected, in the same notebook
    // and the same tag.
    await expect
      .poll(() => phone.sync().then(present))
      .toMatchObject([
        { name: 'Ships', ...moved[0] },
        { name: 'Masts', ...moved[1] },
      ]);
  },
);

// The first shortcut is in the backup, the second was made after it, and the third comes after the
// return. All three must be in the list at the end.
test('shortcuts and the default notebook that were chosen since the backup are chosen again', async () => {
  const { note, library, save, putBack, device } = await setUp();
  const [first, place] = [library().defaultNotebook.guid!, library().createNotebook({ name: 'Boats' }).guid!];
  const phone = await device();
  await phone.sync(2);
  await phone.addShortcut(note, 'a');
  await phone.sync(2);
  save();
  await phone.addShortcut(place, 'b');
  await phone.run(`notebookSetAsDefault(notebook: "${place}")`);
  await phone.sync(2);
  phone.setOnline(false);
  await putBack();
  const defaultName = () => library().defaultNotebook.name;
  // The default notebook comes back by itself, without a further change on the phone.
  await expect.poll(() => phone.sync().then(defaultName)).toBe('Boats');
  // The list of the service is read with the next change.
  await phone.addShortcut(first, 'c');
  await phone.sync(2);
  expect(await phone.shortcuts()).toEqual([note, place, first].sort());
});
// The device is closed during the return. On its next start it first reads its notes again because
// of the new attributes, and only later hears of the return. That reading must not wipe out the
// knowledge of what the service had.
test('what the service has lost is sent again though the device learns of the return only after an update that has it read its notes again', async () => {
  const { note, texts, shortcuts, save, putBack, device } = await setUp();
  const phone = await device();
  await phone.sync(2);
  save();
  await phone.write(note, text('one', 'written later'));
  await expect.poll(() => phone.sync().then(texts)).toContain('written later');
  await phone.addShortcut(note, 'a');
  await expect.poll(() => phone.sync().then(shortcuts)).toEqual([note]);
  await phone.sync(2);
  await phone.assembled.close();

  await putBack();
  // Both the text and the shortcut are gone at the service, so finding them later shows that the
  // phone has sent them.
  expect([texts().includes('written later'), shortcuts()]).toEqual([false, []]);
  // The time makes the names new in each run, so the attributes can't have been registered before
  // the phone's next start.
  for (const name of ['mood', 'weather']) registerNoteAttribute(`${name} ${Date.now()}`);
  await phone.restart();
  await expect.poll(() => phone.sync().then(texts), { timeout: 10_000 }).toContain('written later');
  await expect.poll(() => phone.sync().then(shortcuts), { timeout: 10_000 }).toEqual([note]);
});
// Two returns are tested here. After the first, nobody else changes the list, and after the
// second, the tablet does so before the phone is back.
test('a device that changes shortcuts after the return loses none that another one has added or removed since the backup', async () => {
  const { note, library, shortcuts, save, putBack, device } = await setUp();
  const home = library().defaultNotebook.guid!;
  const [old, place, boats] = ['Old', 'Place', 'Boats'].map(
    (name) => library().createNotebook({ name }).guid!,
  );
  const [phone, tablet] = [await device(), await device()];
  await phone.sync(2);
  await phone.addShortcut(old!, 'a');
  await phone.addShortcut(note, 'b');
  await phone.sync(2);
  await tablet.sync(2);
  save();
  for (const each of [phone, tablet]) each.setOnline(false);
  await phone.sync();
  // The phone takes one shortcut out and adds another after the backup. Its list is then the note
  // and `Place`, while the backup has `Old` and the note.
  await phone.run(`shortcutRemove(id: "Shortcut:${old}")`);
  await phone.addShortcut(place!, 'c');
  await phone.sync(2);
  phone.setOnline(false);
  await putBack();
  // Without any change, the list comes back by itself.
  const there = () => shortcuts().sort();
  await expect.poll(() => phone.sync().then(there)).toEqual([note, place].sort());
  phone.setOnline(false);
  await putBack();
  // The tablet adds its shortcut to the list of the backup, which makes `Old`, the note and
  // `Boats`.
  await tablet.addShortcut(boats!, 'd');
  await tablet.sync(2);
  expect(there()).toEqual([old, note, boats].sort());
  // The two lists are joined. `Place` is added again, but `Old` stays, since the tablet has
  // confirmed the list that contains it; the phone's earlier removal isn't repeated.
  const all = [old, note, place, boats].sort();
  await expect.poll(() => phone.sync().then(phone.shortcuts)).toEqual(all);
  await expect.poll(() => phone.sync().then(there)).toEqual(all);
  await expect.poll(() => tablet.sync().then(tablet.shortcuts)).toEqual(all);
  await phone.addShortcut(home, 'e');
  await expect.poll(() => phone.sync().then(there)).toEqual([...all, home].sort());
  for (const each of [phone, tablet]) expect(await each.run(signOut)).toEqual({ hasUnsentChanges: false });
});
test('a shortcut is there again though it was made just before the return to the backup', async () => {
  const { note, shortcuts, save, putBack, device } = await setUp();
  const phone = await device();
  await phone.sync(2);
  save();
  await phone.addShortcut(note, 'a');
  // The phone goes offline as soon as the shortcut has been taken, before it has read the list
  // again. It must remember the shortcut from the sending alone.
  await expect.poll(() => phone.read('IsAnythingUnsent'), { interval: 1 }).toBe(false);
  phone.setOnline(false);
  await putBack();
  expect(shortcuts()).toEqual([]);
  await expect.poll(() => phone.sync().then(shortcuts)).toEqual([note]);
});
test('a shortcut leads to what was made since the backup, on all devices', async () => {
  const { library, shortcuts, save, putBack, device } = await setUp();
  const [phone, tablet] = [await device(), await device()];
  for (const each of [phone, tablet]) await each.sync(2);
  save();
  const { run } = phone;
  // One thing of each kind, all made after the backup. A shortcut to them is of use only if it has
  // the id under which the thing is at the service after it came back.
  const made = [
    await run('notebookCreate(label: "Boats")'),
    await run('tagCreate(name: "Sails")'),
    await run('savedSearchCreate(label: "Rope", query: "rope")'),
    await phone.create('Masts'),
  ];
  for (const [i, source] of made.entries()) await phone.addShortcut(source, `${i}`);
  for (const each of [phone, tablet]) await each.sync(2);
  for (const each of [phone, tablet]) each.setOnline(false);
  await putBack();
  const things = ['notebook', 'tag', 'search', 'note'] as const;
  // Looks each id up in the four tables, in the order of the shortcuts. A shortcut that leads
  // nowhere gives undefined and makes the comparison fail.
  const names = () =>
    shortcuts().map((id) => {
      const found = things.flatMap(
        (table) => library().table<{ name?: string; title?: string }>(table).get(id) ?? [],
      )[0];
      return found?.name ?? found?.title;
    });
  const all = ['Boats', 'Sails', 'Rope', 'Masts'];
  await expect.poll(() => phone.sync().then(names)).toEqual(all);
  // The tablet knows the same things and shortcuts. Its coming must change neither the order nor
  // what they lead to.
  await tablet.sync(3);
  expect(names()).toEqual(all);
  const shown = async (of: Device) => {
    const { list } = await of.read<{ list: { source: { label: string } }[] }>(
      'Shortcuts { list { source { label } } }',
    );
    return list.map(({ source }) => source.label).sort();
  };
  for (const each of [phone, tablet])
    await expect.poll(() => each.sync().then(() => shown(each))).toEqual(all.toSorted());
});
test('a shortcut that is made once the device knows of the return leads to a note made since the backup', async () => {
  const { texts, shortcuts, titles, save, putBack, device } = await setUp();
  const phone = await device();
  await phone.sync();
  save();
  const note = await phone.create('New');
  await expect.poll(() => phone.sync().then(texts)).toContain('New');
  phone.setOnline(false);
  await putBack();
  // The phone hears of the return first, so it already knows that the note is lost when the
  // shortcut to it is made.
  await phone.look();
  await phone.addShortcut(note, 'a');
  await expect.poll(() => phone.sync().then(shortcuts)).toHaveLength(1);
  expect(titles()).toContain('New');
  // The id in the shortcut must occur among the notes of the service, so the shortcut leads to the
  // note that came back.
  expect(texts()).toContain(shortcuts()[0]);
});
test('of two saved searches with the same name that devices made around the return, both are kept', async () => {
  const { library, save, putBack, device } = await setUp();
  const [phone, tablet] = [await device(), await device()];
  for (const each of [phone, tablet]) await each.sync(2);
  save();
  const search = (query: string) => `savedSearchCreate(label: "Ports", query: "${query}")`;
  await phone.run(search('port'));
  await phone.sync(2);
  phone.setOnline(false);
  await putBack();
  await tablet.run(search('wine'));
  await tablet.sync(2);
  // The searches are told apart by what they look for, as a name may have to be changed a little
  // to let both exist.
  const queries = () =>
    [...library().table<{ query: string }>('search').values()].map(({ query }) => query).sort();
  await expect.poll(() => phone.sync().then(queries)).toEqual(['port', 'wine']);
});

test('what was renamed and deleted since the backup is so again also after a second return to it', async () => {
  const { library, save, putBack, device } = await setUp();
  const kinds = [
    ['tag', 'tagSetName(tag', 'name', 'tagDelete(tag'],
    ['notebook', 'notebookRename(notebook', 'label', 'notebookDelete(notebook'],
    ['search', 'savedSearchSetLabel(search', 'label', 'savedSearchDelete(search'],
  ] as const;
  const create = {
    tag: (name: string) => library().createTag({ name }),
    notebook: (name: string) => library().createNotebook({ name }),
    search: (name: string) => library().createSearch({ name, query: name }),
  };
  // For each kind there is a pair of ids, first the thing that is renamed and then the one that is
  // deleted.
  const ids = kinds.map(([kind]) => ['Kept', 'Gone'].map((name) => create[kind](name).guid!));
  const phone = await device();
  await phone.sync(2);
  save();
  for (const [i, [, rename, field, remove]] of kinds.entries()) {
    const [kept, gone] = ids[i]!;
    await phone.run(`${rename}: "${kept}", ${field}: "New")`);
    await phone.run(`${remove}: "${gone}")`);
  }
  const names = () =>
    kinds.map(([kind], i) => ids[i]!.map((id) => library().table<{ name: string }>(kind).get(id)?.name));
  // For each kind, the first has its new name and the second no longer exists, so its lookup gives
  // undefined.
  const wanted = kinds.map(() => ['New', undefined]);
  await expect.poll(() => phone.sync().then(names)).toEqual(wanted);
  await phone.sync(2);
  // In the second round, the phone has sent everything again but hasn't read it back from the
  // service. What it did in the first round must therefore count as something that can be lost
  // once more.
  for (let i = 0; i < 2; i++) {
    phone.setOnline(false);
    await putBack();
    expect(names()).toEqual(kinds.map(() => ['Kept', 'Gone']));
    await phone.sync();
    // The phone is gone again before it has looked at what it has sent.
    await expect.poll(names, { interval: 1 }).toEqual(wanted);
  }
});

test.each([
  ['', false],
  [', though others had changed them', true],
])(
  'notes are in the trash on all devices if their notebook was deleted just before the return, and another device brings it back%s',
  async (_, isChanged) => {
    const { note, library, save, putBack, device } = await setUp();
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    library().updateNote({ guid: note, notebookGuid: place });
    const [phone, tablet] = [await device(), await device()];
    for (const each of [phone, tablet]) await each.sync(2);
    save();
    // The tablet gives the notebook a new name after the backup, so it has a reason to bring the
    // notebook back after the return.
    await tablet.run(`notebookRename(notebook: "${place}", label: "Ships")`);
    await tablet.sync(2);
    tablet.setOnline(false);
    // In the second case the note is changed at the service before the phone deletes its notebook.
    if (isChanged) library().updateNote({ guid: note, title: 'New title' });
    await phone.run(`notebookDelete(notebook: "${place}")`);
    await expect.poll(() => phone.read('IsAnythingUnsent'), { interval: 1 }).toBe(false);
    phone.setOnline(false);
    await putBack();
    // The tablet is first and renames the notebook again, without knowing that the phone had
    // deleted it. The phone must still see to it that the note goes to the trash.
    await expect.poll(() => tablet.sync().then(() => library().notebook(place).name)).toBe('Ships');
    const isTrashed = () => Boolean(library().note(note).deleted);
    await expect.poll(() => phone.sync().then(isTrashed)).toBe(true);
  },
);
test.each([
  ['', false],
  [', and others bring the notebook back', true],
])(
  'a note that others had written in isn’t in the trash if its notebook was deleted just before the return%s',
  async (_, isBack) => {
    const { note, library, save, putBack, device } = await setUp();
    const place = library().createNotebook({ name: 'Boats' }).guid!;
    library().updateNote({ guid: note, notebookGuid: place });
    const phone = await device();
    await phone.sync(2);
    save();
    phone.setOnline(false);
    // Others write while the phone is offline, and it deletes the notebook without having seen
    // that text. A deletion that knew nothing of the text must not take the note along, neither
    // now nor after the return.
    library().updateNote({ guid: note, content: text('from others') });
    phone.setOnline(true);
    await phone.run(`notebookDelete(notebook: "${place}")`);
    await expect.poll(() => phone.read('IsAnythingUnsent'), { interval: 1 }).toBe(false);
    phone.setOnline(false);
    await putBack();
    if (isBack) library().updateNotebook({ guid: place, name: 'Ships' });
    // The note is expected in the default notebook, out of the trash, also if the old notebook
    // exists again under another name.
    const present = { deleted: null, notebookGuid: library().defaultNotebook.guid };
    await expect.poll(() => phone.sync().then(() => library().note(note))).toMatchObject(present);
  },
);
test('what two devices have brought back comes back after one more return also from the one that was slower', async () => {
  const { library, save, putBack, device } = await setUp();
  const [phone, tablet] = [await device(), await device()];
  for (const each of [phone, tablet]) await each.sync(2);
  save();
  await phone.run('savedSearchCreate(label: "Boats", query: "boat")');
  await phone.run('tagCreate(name: "Boats")');
  for (const each of [phone, tablet]) await each.sync(2);
  const names = () =>
    ['search', 'tag'].map((table) =>
      [...library().table<{ name: string }>(table).values()].map(({ name }) => name),
    );
  const wanted = [['Boats'], ['Boats']];
  for (const each of [phone, tablet]) each.setOnline(false);
  await putBack();
  // The tablet learns of the first return and goes offline at once, with the things still to be
  // sent. The second return follows before it has done so.
  await tablet.look();
  await putBack();
  await expect.poll(() => phone.sync().then(names)).toEqual(wanted);
  phone.setOnline(false);
  tablet.setOnline(true);
  // The phone has brought everything back by now, so the tablet finds that there is nothing left
  // to send. It must still remember the things as present at the service.
  await expect.poll(() => tablet.read('IsAnythingUnsent'), { interval: 1 }).toBe(false);
  tablet.setOnline(false);
  await putBack();
  // After the third return, only the tablet is there to bring them, as the phone stays offline.
  await expect.poll(() => tablet.sync().then(names)).toEqual(wanted);
});
/** A phone that has deleted a notebook for good, which a return to the backup has brought back. */
async function notebookBack() {
  // Here `service` holds everything that setUp gives, and it is passed on together with the phone
  // and the notebook's id. The phone is offline at the end, so a test can let others act first.
  const service = await setUp();
  const { library, save, putBack, device } = service;
  const place = library().createNotebook({ name: 'Boats' }).guid!;
  const phone = await device();
  await phone.sync(2);
  save();
  await phone.run(`notebookDelete(notebook: "${place}")`);
  await expect.poll(() => phone.sync().then(() => library().table('notebook').size)).toBe(1);
  phone.setOnline(false);
  await putBack();
  return { ...service, phone, place };
}
test('a notebook that was deleted for good since the backup stays if others write in it again', async () => {
  const { library, phone, place } = await notebookBack();
  // Others make a note in the notebook after the return. Deleting the notebook again would take
  // away what they have just written, so the phone has to let it stay.
  const note = library().createNote({
    seed: 'new',
    title: 'New',
    content: text('new'),
    notebookGuid: place,
  }).guid;
  const parent = `Note(id: "${note}") { parent { label } }`;
  // The phone must also show the notebook again, though it had deleted it. A read that fails while
  // the note isn't there yet counts as null.
  await expect
    .poll(() => phone.sync().then(() => phone.read(parent).catch(() => null)))
    .toEqual({ parent: { label: 'Boats' } });
  expect(library().note(note)).toMatchObject({ deleted: null, notebookGuid: place });
});
test('a notebook that was deleted for good since the backup stays if a note is written in that others have put into it', async () => {
  const { note, library, texts, phone, place } = await notebookBack();
  library().updateNote({ guid: note, notebookGuid: place });
  // Written offline, into a note that the phone still has in its former notebook. The phone learns
  // only later that the note is now in the one it had deleted.
  await phone.write(note, text('one', 'written later'));
  const { http } = phone.host;
  const { request } = http;
  // As soon as the phone's text is at the service, others rename the note, once. The phone's next
  // look thus finds a note that is newer than what it has just sent.
  http.request = async (asked) => {
    const answer = await request(asked);
    if (texts().includes('written later')) {
      http.request = request;
      library().updateNote({ guid: note, title: 'New title' });
    }
    return answer;
  };
  await expect.poll(() => phone.sync().then(() => phone.read('IsAnythingUnsent'))).toBe(false);
  // Neither the note nor its place may have changed through the old deletion.
  expect(library().note(note)).toMatchObject({ deleted: null, notebookGuid: place });
});

test('a notebook is deleted again though its new name was still to be sent again when others deleted it', async () => {
  const { service, library, save, putBack, device } = await setUp();
  const place = library().createNotebook({ name: 'Boats' }).guid!;
  const phone = await device();
  await phone.sync();
  save();
  await phone.run(`notebookRename(notebook: "${place}", label: "Ships")`);
  await phone.sync();
  phone.setOnline(false);
  await putBack();
  // A new backup of the state after the return: the notebook is in it under its old name `Boats`,
  // and the phone's new name has yet to be sent.
  save();
  service().switches.chance = (method) => (/^updateNotebook/.test(method) ? { status: 503 } : undefined);
  // The phone learns of the return and wants to repeat its renaming, which the service refuses
  // with 503. The renaming stays open while others delete the notebook, and the second look tells
  // the phone of that.
  await phone.look();
  library().expungeNotebook(place);
  await phone.look();
  phone.setOnline(false);
  await putBack();
  const names = () => [...library().table<{ name: string }>('notebook').values()].map(({ name }) => name);
  expect(names()).toContain('Boats');
  // The open renaming must not bring the notebook back. The deletion is the last that the phone
  // has heard of, so only the default notebook remains.
  await expect.poll(() => phone.sync().then(names)).toEqual(['My notebook']);
});

// The counterpart to the tests above: the service starts again but loses nothing. A device that
// took this for a return would put its own older list of shortcuts back.
test('a shortcut that another device has removed stays removed after a mere restart', async () => {
  const { library, shortcuts, restart, device } = await setUp();
  const home = library().defaultNotebook.guid!;
  const boats = library().createNotebook({ name: 'Boats' }).guid!;
  const [phone, tablet] = [await device(), await device()];
  await phone.sync(2);
  await phone.addShortcut(boats, 'a');
  await phone.sync(3);
  await tablet.sync(2);
  // The phone is gone before it has looked at the service again.
  await phone.addShortcut(home, 'b');
  await expect.poll(() => phone.read('IsAnythingUnsent'), { interval: 1 }).toBe(false);
  phone.setOnline(false);
  await tablet.sync(2);
  // The phone still has this shortcut in its list, and it doesn't hear of the removal before the
  // restart.
  await tablet.run(`shortcutRemove(id: "Shortcut:${boats}")`);
  await tablet.sync(2);
  expect(shortcuts()).toEqual([home]);
  await restart();
  await phone.sync(4);
  // Four rounds give the phone enough chances to bring the removed shortcut back, and it must not
  // use them.
  expect(shortcuts()).toEqual([home]);
});

test('after a mere restart nothing is fetched again, and no note counts as unsent', async () => {
  const { note, service, titles, restart, device } = await setUp();
  const phone = await device();
  for (const what of ['noteDelete', 'noteExpunge']) await phone.run(`${what}(note: "${note}")`);
  await expect.poll(() => phone.sync().then(titles)).toEqual([]);
  await phone.sync();
  await restart();
  await phone.sync(2);
  // Neither a list of changes from the beginning nor a note's text may be asked for. The number of
  // a start changes with each restart, and that alone is no reason to read everything again.
  for (const call of ['getFilteredSyncChunk', 'getNoteWithResultSpec'])
    expect(service().calls).not.toContain(call);
  await phone.create('Later');
  await expect.poll(titles).toContain('Later');
  await restart();
  // The first new note was sent just before the second restart and the next one after it. Both
  // must count as sent when the user signs out.
  await phone.create('Later still');
  await phone.sync(2);
  expect(await phone.run(signOut)).toEqual({ hasUnsentChanges: false });
});

test('a damaged line costs what it says, and nothing behind it', async () => {
  const { library, titles, log, restart } = await setUp();
  for (let i = 0; i < 9; i++)
    library().createNote({ seed: `${i}`, title: `Note ${i}`, content: text('one') });
  await restart(() => {
    const bytes = readFileSync(log);
    // Overwrites a single byte within one title and leaves the length as it was. The line keeps
    // its place in the file, so the ones behind it can still be found.
    bytes[bytes.indexOf('"Note 5"') + 1] = 0x4d;
    writeFileSync(log, bytes);
  });
  // Only the note whose line was damaged is gone. Those written after it are read as before.
  expect(titles()).toEqual([
    'Note',
    'Note 0',
    'Note 1',
    'Note 2',
    'Note 3',
    'Note 4',
    'Note 6',
    'Note 7',
    'Note 8',
  ]);
  // A second start reads the same folder without new damage. The count stays at nine, so the first
  // start has left the file in a state from which no more is lost.
  await restart();
  expect(titles()).toHaveLength(9);
});
