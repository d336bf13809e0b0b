/*
 * Checks that notes stay whole when they are imported, copied, moved between accounts or merged,
 * including when the network, the service or the app fails in between. One test service runs for
 * all tests, and each test makes its own person, business and device through a shared helper. The
 * tests act through the device's mutations, wait until its pending changes have been sent, and
 * then compare what the service holds with what the device answers. Failures and delays are
 * planned through the service's switches, which are shared too and so are cleared after each test.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { md5 } from '../../core/md5';
import { createTraceContext } from '../../core/trace';
import { joinBusiness } from '../../noteservice/accounts/business';
import { type TestService, testService } from '../../noteservice/testClient';
import { QDRSErrorCode, QDRSUserException } from '../../protocol/service';
import { ClientVantleTypes } from '../../protocol/vantle';
import { taskGroupBlock } from '../../qdml';
import { person, until } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
// The service outlives the single test, so a failure that is planned but not used up would
// otherwise hit the next one.
afterEach(() => running.service.switches.clear());

const picture = new TextEncoder().encode('a picture');
/**
 * The service's resources and the links in a note's text are both compared with this hash of the
 * picture's bytes.
 */
const hash = md5(picture);

/** A member of a business with notes in both accounts, and one device. */
async function member() {
  const { id, library: own, device } = person(running);
  joinBusiness(running.service.accounts, id, { id, name: 'Harbour Works' });
  // The business has the same number as its member, and its library is found under the negative of
  // it. The person's own library comes from `person`.
  const business = running.service.library(-id);
  const phone = await device();
  // Read the store directly: a query would make synchronization pause.
  const { confirmed } = phone.assembled.accounts.current!.store;
  // One notebook belongs to each account, so two of them mean that both accounts have reached the
  // device. Until then the callback gives null and is asked again.
  const notebooks = await until('the notebooks of both are there', async () => {
    const found = await confirmed.getGraphNodesByType(createTraceContext('test'), null, 'Notebook');
    return found.length === 2 ? found : null;
  });
  // The notebook whose first sync context is `VaultUser` is the one in the business. Tests use its
  // id as the target of a move.
  const office = notebooks.find(({ syncContexts }) => syncContexts[0] === 'VaultUser')!.id;
  // The attachments of the imports below are read from this path. An import takes the file away,
  // so a test that imports it a second time has to cope without it.
  await phone.host.files.write('cache/a.png', picture);
  return {
    ...{ ...phone, device, own, business, office },
    sent: () =>
      until('everything is sent', async () => {
        // The answer is kept before the network is switched, so it tells about this flush and not
        // about what the switch sets off. If something was left, the whole step runs again.
        const isUnsent = await phone.assembled.accounts.current!.work.flush(10_000);
        // When the network comes back, nothing waits for its next try.
        phone.host.setOnline(false);
        // The device is online after this, so waiting with `sent` also ends an offline phase that
        // a test has begun.
        phone.host.setOnline(true);
        return !isUnsent;
      }),
    /** A note with a picture, a tag and a task. */
    async trip(label: string, before = () => {}) {
      // The tag is made at the service and fetched by the refresh, so the device knows it before
      // the import names it.
      const tag = own.createTag({ seed: label, name: label }).guid;
      await phone.refresh();
      // Runs between the refresh and the import. A test that goes offline here has the tag on the
      // device, but none of the import at the service.
      before();
      // The text shows the picture twice under the hash 1, which the first attachment declares as
      // its `placeholderHash`. Both attachments are the same file, so one resource has to serve
      // two attachments and two places in the text.
      const media = '<qd-media type="image/png" hash="1"/>';
      const { noteID } = await phone.run<{ noteID: string }>('noteImport { noteID }', {
        ...{ label, untitledNoteLabel: 'Untitled', tags: [tag], created: 5000 },
        noteContent: `<qd-note><div>${label}</div>${media}${media}</qd-note>`,
        sourceUrl: 'https://trips.example',
        attachments: ['one', 'two'].map((filename) => ({
          ...{ path: 'cache/a.png', filename, mime: 'image/png' },
          placeholderHash: filename === 'one' ? '1' : undefined,
        })),
        tasksData: {
          taskGroupNoteLevelIDs: ['g'],
          tasks: [{ label: 'Pack', taskGroupNoteLevelID: 'g', sourceOfChange: '' }],
        },
      });
      return noteID;
    },
  };
}

test('an imported note arrives with its picture, tag and task, and the same file once', async () => {
  const { own, run, trip, sent, host, ask } = await member();
  // Offline from before the import, so the first answer below can come only from the device. The
  // same answer is expected again once the service has taken the note.
  const note = await trip('Rome', () => host.setOnline(false));
  const shown = `{ Note(id: "${note}") { label created tags { label } tasks { label } attachments { filename } } }`;
  const expected = {
    label: 'Rome',
    created: 5000,
    tags: [{ label: 'Rome' }],
    tasks: [{ label: 'Pack' }],
    attachments: [{ filename: 'one' }],
  };
  expect(await ask(shown)).toEqual({ Note: expected });
  host.setOnline(true);
  await sent();
  expect(await ask(shown)).toEqual({ Note: expected });
  const { content, resources, tagGuids, attributes } = own.note(note);
  // Both places in the text have to carry the real hash instead of 1.
  expect(content.match(new RegExp(`hash="${hash}"`, 'g'))).toHaveLength(2);
  // Two attachments with equal bytes become a single resource, and its data has arrived as well.
  expect(resources.map((guid) => own.resource(guid).active)).toEqual([true]);
  expect([tagGuids.length, attributes?.sourceURL]).toEqual([1, 'https://trips.example']);
  // Without attachments the list of hashes is empty, not null.
  expect(
    await run('noteImport(noteContent: "<qd-note></qd-note>", untitledNoteLabel: "U") { attachmentHashes }'),
  ).toEqual({ attachmentHashes: [] });
});

test('a note arrives though other programs have given it an address, a place or a kind that the service refuses', async () => {
  const { own, run, sent } = await member();
  // Each value breaks one limit, and the note must arrive with the rest. The address has 18 + 5000
  // = 5018 characters and is cut to 4096, the line break in the author becomes a space, the
  // latitude 91 becomes 90, and the content class is dropped.
  const { noteID } = await run<{ noteID: string }>('noteImport { noteID }', {
    noteContent: '<qd-note></qd-note>',
    untitledNoteLabel: 'U',
    sourceUrl: `https://a.example/${'x'.repeat(5000)}`,
    author: 'Ann\nBell',
    latitude: 91,
    contentClass: 'no kind',
  });
  await sent();
  const { sourceURL, ...attributes } = own.note(noteID).attributes!;
  expect(sourceURL).toHaveLength(4096);
  expect(attributes).toMatchObject({ author: 'Ann Bell', latitude: 90 });
  expect(attributes).not.toHaveProperty('contentClass');
});

test('a file arrives though another program has written about it what the service refuses', async () => {
  const { own, run, sent } = await member();
  // Only the second entry fits: the first has a space in its key and the third has a value of 5000
  // characters. They are left out one by one, so that neither the file nor the good entry is lost
  // with them.
  const applicationData = { 'my app': 'a', app: 'b', long: 'c'.repeat(5000) };
  const { noteID } = await run<{ noteID: string }>('noteImport { noteID }', {
    noteContent: '<qd-note></qd-note>',
    untitledNoteLabel: 'U',
    attachments: [{ path: 'cache/a.png', filename: 'a.png', mime: 'image/png', applicationData }],
  });
  await sent();
  const [file] = own.note(noteID).resources;
  expect(own.resource(file).appData).toEqual({ app: 'b' });
});

test('an import that was broken off and is tried again leaves one note, with what was written since', async () => {
  const { own, run, sent, host } = await member();
  // Each call passes the same `noteSeed`, which is what makes a repeated import lead to the same
  // note.
  const add = () =>
    run<{ noteID: string; attachmentHashes: string[] }>(
      `noteImport {
        noteID attachmentHashes
      }`,
      {
        noteSeed: 'clip-1',
        noteContent: '<qd-note></qd-note>',
        untitledNoteLabel: 'U',
        attachments: [{ path: 'cache/a.png', filename: 'a.png', mime: 'image/png' }],
      },
    );
  const first = await add();
  // Changes the note between the tries. If the second import wrote the note anew, this label would
  // be lost.
  await run(`noteSetLabel(note: "${first.noteID}", label: "Mine")`);
  // The first try took the file away.
  await host.files.unlink('cache/a.png');
  // The file is gone now, so the answer with the same id and hash can't depend on reading it
  // again.
  expect(await add()).toEqual(first);
  await sent();
  // Once more after sending, since the import must also be recognized when it is no longer
  // pending.
  expect(await add()).toEqual(first);
  expect(first.attachmentHashes).toEqual([hash]);
  // The table holds exactly one note, with the label that was given after the first try.
  expect([...own.table('note').values()]).toMatchObject([{ guid: first.noteID, title: 'Mine' }]);
  expect(own.note(first.noteID).resources).toHaveLength(1);
});

test('a copy whose picture takes long holds up nothing but what is changed in it', async () => {
  const { own, run, trip, sent, host } = await member();
  const note = await trip('Rome');
  await sent();
  // The real request function is kept, because the replacement below passes everything on to it.
  const { request } = host.http;
  let isSlow = true;
  // Only requests to an upload address wait until `isSlow` is false. All others go through at
  // once, so a delay elsewhere would show that something waits for the picture without need.
  host.http.request = async (asked) => {
    if (asked.url.includes('/upload?')) await until('the network is fast', () => !isSlow);
    return request(asked);
  };
  const copy = await run(`noteCopy(note: "${note}", container: "${own.note(note).notebookGuid}")`);
  // This change belongs to the copy, so it has to wait behind the copy's picture, while the new
  // note of the next line must not.
  await run(`noteSetLabel(note: "${copy}", label: "Lisbon")`);
  await run('noteCreate(label: "New", noteContent: "<qd-note></qd-note>")');
  const titles = () => [...own.table<{ title: string }>('note').values()].map(({ title }) => title).sort();
  // Two notes called Rome show that the copy has been made at the service but not yet renamed. New
  // has got past both.
  await expect.poll(titles).toEqual(['New', 'Rome', 'Rome']);
  isSlow = false;
  // With the upload through, the label follows and turns one Rome into Lisbon.
  await expect.poll(titles).toEqual(['Lisbon', 'New', 'Rome']);
  expect(own.note(copy).resources).toHaveLength(1);
});

test('a note outlives its notebook in a business, if it is taken out of the trash before that is sent', async () => {
  const { business, run, sent, host, assembled } = await member();
  const notebook = await run('notebookCreate(label: "Boats")');
  const note = await run(
    `noteCreate(label: "Hull", noteContent: "<qd-note>red</qd-note>", container: "${notebook}")`,
  );
  await sent();
  // Both the deletion and the restoring are made offline, so they are pending together when the
  // network returns. Sent carelessly one by one, the deletion of the notebook could take the note
  // with it.
  host.setOnline(false);
  await run(`notebookDelete(notebook: "${notebook}")`);
  await run(`noteRestore(note: "${note}")`);
  host.setOnline(true);
  await sent();
  expect(business.note(note).deleted).toBeNull();
  await assembled.close();
});

test.each(['online', 'offline'])('a note moves into a business with everything, %s', async (state) => {
  const { own, business, office, run, trip, sent, host, ask, read } = await member();
  const note = await trip('Rome');
  // The shortcut points to the note and the reminder to its task. Both ids change with the move,
  // so these references have to be carried over.
  await run(`shortcutCreate(source: "${note}", weight: "5")`);
  const { tasks } = await read<{ tasks: { id: string }[] }>(`Note(id: "${note}") { tasks { id } }`);
  await run(`reminderCreate(source: "${tasks[0]!.id}", reminderDate: 7000)`);
  await sent();
  // Offline, the move is only queued, yet the list must show the note once right away. Online, the
  // same checks run while the sending may already have begun.
  if (state === 'offline') host.setOnline(false);
  const result = await run(`noteMove(note: "${note}", targetContainer: "${office}")`);
  // A note gets a new id in the other account, so from here on the test uses the result and not
  // the former id.
  expect(result).not.toBe(note);
  const labels = async () =>
    (await read<{ list: object[] }>('NotesNotInTrash(orderBy: label) { list { label } }')).list;
  // Neither both notes nor none: the former one is hidden as soon as the new one is shown.
  expect(await labels()).toEqual([{ label: 'Rome' }]);
  host.setOnline(true);
  // The first upload fails after the note has been made.
  running.service.switches.next('upload', { status: 503 });
  await sent();
  const moved = business.note(result);
  expect(moved).toMatchObject({ title: 'Rome', notebookGuid: office, created: 5000 });
  // Tags belong to an account, so the business gets one of the same name, and the note refers to
  // that.
  expect(moved.tagGuids.map((tag) => business.tag(tag).name)).toEqual(['Rome']);
  expect(moved.resources.map((guid) => business.resource(guid))).toMatchObject([{ hash, active: true }]);
  // The former note is removed from the person's account altogether, not put into its trash.
  expect(() => own.note(note)).toThrow();
  // The deletion and the new tag may arrive one after the other.
  await expect.poll(labels).toEqual([{ label: 'Rome' }]);
  expect(await ask(`{ Note(id: "${result}") { tasks { label reminders { reminderDate } } } }`)).toEqual({
    Note: { tasks: [{ label: 'Pack', reminders: [{ reminderDate: 7000 }] }] },
  });
  const { REMINDER } = ClientVantleTypes.EntityType;
  // Asks the service and not the device, since reminders can arrive there after the note does.
  await expect
    .poll(() => running.service.entities.list({ note: result }, REMINDER))
    .toMatchObject([{ reminderDate: 7000, status: 'active' }]);
  expect(await ask('{ ShortcutList { list { source { id } } } }')).toEqual({
    ShortcutList: { list: [{ source: { id: result } }] },
  });
});

test('a note that moves gets the tag that is there, whatever its capitals', async () => {
  const { business, office, run, trip, sent } = await member();
  // The business already has the tag in small letters, while the note that moves has it with a
  // capital. The note must get this guid, and not a second tag that differs only in case.
  const { guid } = business.createTag({ seed: 'rome', name: 'rome' });
  const note = await trip('Rome');
  const moved = await run(`noteMove(note: "${note}", targetContainer: "${office}")`);
  await sent();
  expect(business.note(moved).tagGuids).toEqual([guid]);
});

test('a note that moves into a business and back keeps its reminders, and links lead to it', async () => {
  const { own, business, office, run, trip, sent, host, ask, assembled, read } = await member();
  const note = await trip('Rome');
  // An open note follows where it is.
  const places: unknown[] = [];
  // Collects each answer of the live query, so the last element is where an open note would
  // believe itself to be.
  const onUpdate = ({ data }: { data?: unknown }) => void places.push(data);
  const options = { watcherGuid: 'open', onUpdate };
  await assembled.engine.getData(`{ movedNote(note: "${note}") }`, {}, options);
  const tasksOf = async (id: unknown) => {
    const fields = 'tasks { id label reminders { reminderDate reminderDateUIOption } }';
    return (await read<{ tasks: { id: string }[] }>(`Note(id: "${id}") { ${fields} }`)).tasks;
  };
  const [task] = await tasksOf(note);
  await run(`reminderCreate(source: "${task!.id}", reminderDate: 9e12, reminderDateUIOption: date_time)`);
  await sent();
  // The first notebook in the person's own account, to which the note returns in the second round.
  const back = own.table<{ guid: string }>('notebook').keys().next().value;
  // The chain of ids that the note has had. It starts with the first one and grows by one with
  // each move, so the last is the current one.
  const ids = [note];
  for (const [container, account] of [
    [office, business],
    [back, own],
  ] as const) {
    // The move is made offline and sent afterwards, so each round passes through a state in which
    // only the device knows the new id.
    host.setOnline(false);
    ids.push(await run(`noteMove(note: "${ids.at(-1)}", targetContainer: "${container}")`));
    host.setOnline(true);
    await sent();
    expect(account.table('note').has(ids.at(-1)!)).toBe(true);
    // Reminders and the deletion may arrive a moment later.
    await expect
      .poll(() => tasksOf(ids.at(-1)))
      .toMatchObject([
        { label: 'Pack', reminders: [{ reminderDate: 9e12, reminderDateUIOption: 'date_time' }] },
      ]);
    // Each former id has to lead straight to the latest. After the second move, `ids[0]` gives
    // `ids[2]` and not `ids[1]`.
    for (const former of ids.slice(0, -1))
      await expect.poll(() => ask(`{ movedNote(note: "${former}") }`)).toEqual({ movedNote: ids.at(-1) });
    await expect.poll(() => places.at(-1)).toEqual({ movedNote: ids.at(-1) });
  }
});

test('what is still typed and added while a note leaves a business goes into the note that it has become', async () => {
  const { own, business, office, run, sent } = await member();
  const below = '<qd-note><div>one</div></qd-note>';
  const note = await run(
    `noteCreate(label: "Rome", noteContent: "${below}", container: "${office}", noteSeed: "new")`,
  );
  await sent();
  // The draft is written against the text in `below`, which `baseHash` names, and it isn't saved
  // until the note has moved.
  await run('noteKeepDraft { isKept }', {
    session: 's',
    note,
    baseHash: md5(below),
    changes: {
      ...{ base: 0, baseLength: below.length, revision: 1, removed: [] },
      blocks: [{ id: 1, position: 1, text: '<div>two</div>' }],
      order: [[0, below.length - 10], 1, [below.length - 10, below.length]],
    },
  });
  const keep = (id: string, addition: object) => run('additionKeep { isDone }', { id, addition });
  await keep('a', { note, markup: '<div>three</div>' });
  // It was begun before the note had an id.
  const begun = { untitledNoteLabel: '', noteSeed: 'new' };
  await keep('b', { note: begun, markup: '<div>four</div>' });
  const home = own.table<{ guid: string }>('notebook').keys().next().value;
  const result = await run(`noteMove(note: "${note}", targetContainer: "${home}")`);
  // The draft and the additions still name the former note when they are finished. They are
  // finished in the order two, three, four, which is the order expected in the text.
  await run('noteSaveDraft(session: "s") { success }');
  for (const id of ['a', 'b']) await run(`additionFinish(id: "${id}") { note }`);
  await sent();
  expect(own.note(result).content).toContain('<div>one</div><div>two</div><div>three</div><div>four</div>');
  // In the business the former note is still there, marked as deleted, unlike a note that leaves
  // the person's own account.
  expect(business.note(note).deleted).toBeTruthy();
});

test('a move that the other account refuses, or the end of the app breaks off, leaves one whole note', async () => {
  const { own, business, office, run, trip, sent, assembled, read, restart } = await member();
  const note = await trip('Rome');
  await sent();
  const move = `noteMove(note: "${note}", targetContainer: "${office}")`;
  // What a whole note looks like in the list: one entry, with its one attachment. Both halves of
  // the test must end with it, first in the old place and then in the new.
  const whole = [{ label: 'Rome', attachments: [{ filename: 'one' }] }];
  const shown = async () =>
    (await read<{ list: object[] }>('NotesNotInTrash { list { label attachments { filename } } }')).list;
  const exception = new QDRSUserException({
    errorCode: QDRSErrorCode.QUOTA_REACHED,
    parameter: 'Accounting.uploadLimit',
  });
  // Only the next `createNote` is refused, so the second move further down can succeed.
  running.service.switches.next('createNote', { exception });
  await run(move);
  const [change] = await until('it is refused', () => {
    const pending = assembled.accounts.current!.store.loadPending();
    return pending[0]?.state === 'refused' ? pending : null;
  });
  // The refused change is the one that makes the note in the other account. The former note must
  // not have been touched before that succeeds.
  expect(change!.name).toBe('noteImportInternal');
  await expect.poll(shown).toEqual(whole);
  expect([own.note(note).resources.length, business.table('note').size]).toEqual([1, 0]);

  // The note has arrived, its picture hasn't yet.
  running.service.switches.chance = (method) => (method === 'upload' ? { status: 503 } : undefined);
  // Every upload fails meanwhile, so the note gets made in the business but stays without its
  // picture.
  const result = await run(move);
  await until('the note is made', () => business.table('note').has(result));
  await assembled.close();
  // The app ends halfway. The former note must still be there, because its successor isn't
  // complete.
  expect(own.note(note).deleted).toBeFalsy();
  // Cleared before the restart, so that the upload which was left over can now go through.
  running.service.switches.clear();
  await restart();
  const { store } = assembled.accounts.current!;
  // The change from the first half stays in the list as refused, so an empty list would never
  // come. It is enough that nothing else is pending.
  await until('it is complete', () => store.loadPending().every(({ state }) => state === 'refused'));
  expect(own.table('note').has(note)).toBe(false);
  expect(business.note(result).resources).toHaveLength(1);
  await expect.poll(shown).toEqual(whole);
});

test('a moved note stays where it was with a text that comes right before it is deleted there', async () => {
  const { own, business, office, run, trip, sent, refresh } = await member();
  const note = await trip('Rome');
  await sent();
  const { switches } = running.service;
  let arrival: Promise<unknown> | undefined;
  // Asked for each call to the service. It lets everything pass until the business has the note,
  // and then uses the next sync request as the moment for the late text.
  switches.chance = (method) => {
    if (method !== 'getFilteredSyncChunk' || business.table('note').size === 0) return undefined;
    // Switched off first, so that the refresh started below isn't caught by the same rule.
    switches.clear();
    own.updateNote({ guid: note, content: '<qd-note>late</qd-note>' });
    arrival = refresh();
    // Holds the answer back, so that the new text and the refresh come in between the making of
    // the new note and the deletion of the former one.
    return { delay: 500 };
  };
  await run(`noteMove(note: "${note}", targetContainer: "${office}")`);
  await sent();
  await until('the text has arrived', () => arrival);
  await arrival;
  // The text was written after the move had read the note, so deleting the note would lose it. It
  // stays, outside the trash.
  expect(own.note(note)).toMatchObject({ content: '<qd-note>late</qd-note>', deleted: null });
});

test('merged notes keep what they had, and only what was read goes to the trash', async () => {
  const { own, run, trip, sent, read } = await member();
  // The first label contains characters that have a meaning in markup. They must come out escaped
  // in the heading.
  const notes = [await trip('Rome & <Pisa'), await trip('Oslo')];
  const copy = await run(
    `noteCopy(note: "${notes[0]}", container: "${own.defaultNotebook.guid}", label: "Copy")`,
  );
  await sent();
  const { mergedNoteID, failedNotes } = await run<{ mergedNoteID: string; failedNotes: string[] }>(
    `noteMerge {
      mergedNoteID failedNotes
    }`,
    {
      noteIDs: [...notes, 'gone', copy],
      label: 'All',
      separateContent: true,
      keepLabels: true,
      keepOriginalNotes: false,
    },
  );
  expect(failedNotes).toEqual(['gone']);
  await sent();
  const merged = own.note(mergedNoteID);
  // A rule separates the three parts, and each part begins with its note's label, in the order in
  // which the ids were given.
  expect(merged.content.split('<hr />').map((part) => /<h1>.*<\/h1>/.exec(part)?.[0])).toEqual([
    '<h1><b>Rome &amp; &lt;Pisa</b></h1>',
    '<h1><b>Oslo</b></h1>',
    '<h1><b>Copy</b></h1>',
  ]);
  // All three notes have the same picture, which is kept once. The copy shares its tag with the
  // first note, so two tags are left, not three.
  expect(merged.resources).toHaveLength(1);
  expect(merged.tagGuids).toHaveLength(2);
  for (const note of [...notes, copy]) expect(own.note(note).deleted).toBeGreaterThan(0);
  const { tasks } = await read<{ tasks: { taskGroupNoteLevelID: string }[] }>(
    `Note(id: "${mergedNoteID}") { tasks { label taskGroupNoteLevelID } }`,
  );
  // Each of the notes has its tasks in a group called `g`. If the merged note kept that id, the
  // three groups would fall together, so each gets an id of its own.
  expect(new Set(tasks.map((task) => task.taskGroupNoteLevelID)).size).toBe(3);
});

test.each(['copied', 'moved into a business'])(
  'the tasks of a note that is %s before they are on the device go along',
  async (how) => {
    const { own, business, office, device, run, sent, refresh } = await member();
    const { guid } = own.createNote({
      title: 'Plan',
      content: `<qd-note>${taskGroupBlock('g')}</qd-note>`,
    });
    await refresh();
    await run(`taskCreate(container: "${guid}", label: "Pack", taskGroupNoteLevelID: "g")`);
    await sent();
    // Without the stream, the second device has the note but hasn't been given its tasks when it
    // copies or moves it.
    const params = { syncConfig: { stream: { isEnabled: false } } };
    const other = await device({ params });
    const note = await other.run(
      how === 'copied'
        ? `noteCopy(note: "${guid}", container: "${own.defaultNotebook.guid}")`
        : `noteMove(note: "${guid}", targetContainer: "${office}")`,
    );
    await other.assembled.accounts.current!.work.flush(10_000);
    // A copy stays in the person's account and a moved note is in the business, so the note is
    // looked for in different places.
    expect((how === 'copied' ? own : business).table('note').has(note)).toBe(true);
    const { TASK } = ClientVantleTypes.EntityType;
    // Looks under the id of the new note. The tasks must have come there although the device that
    // made it didn't have them.
    await expect
      .poll(() => running.service.entities.list({ note }, TASK))
      .toMatchObject([{ label: 'Pack', taskGroupNoteLevelID: 'g' }]);
  },
);

test('what another device has done in the tasks of a note without a network follows the note into a business', async () => {
  const { own, business, office, device, run, sent, refresh } = await member();
  const content = `<qd-note>${taskGroupBlock('g')}</qd-note>`;
  const { guid } = own.createNote({ title: 'Plan', content });
  await refresh();
  const create = (label: string) =>
    `taskCreate(container: "${guid}", label: "${label}", taskGroupNoteLevelID: "g")`;
  const [task, both] = [await run(create('Pack')), await run(create('Read'))];
  await sent();
  const other = await device();
  // Both tasks have to be on the other device before it goes offline, or it would have nothing to
  // change.
  await until('the other device has it', async () => {
    const shown = await other.read<{ tasks: unknown[] } | null>(`Note(id: "${guid}") { tasks { id } }`);
    return shown?.tasks.length === 2;
  });
  other.host.setOnline(false);
  const reword = (id: unknown, label: string) => `taskUpdate(task: "${id}", label: "${label}")`;
  // Pack is changed only on this device, Read on both. Together with a new task and a reminder,
  // these wait under the former note's id while the first device moves the note.
  await other.run(reword(task, 'Pack socks'));
  await other.run(reword(both, 'Read more'));
  await other.run(create('Call'));
  await other.run(`reminderCreate(source: "${task}", reminderDate: 7000)`);
  const result = await run(`noteMove(note: "${guid}", targetContainer: "${office}")`);
  await sent();
  await until('the note has moved', () => !own.table('note').has(guid));
  const { TASK, REMINDER } = ClientVantleTypes.EntityType;
  const there = (type: number) => running.service.entities.list({ note: result }, type);
  // Changes the moved Read task on the first device, so that the other device's wording for it
  // later meets a different one.
  await run(reword(there(TASK).find(({ label }) => label === 'Read')!.ref.id, 'Read on'));
  await sent();
  other.host.setOnline(true);
  await until('all is sent', () => other.assembled.accounts.current!.store.loadPending().length === 0);
  // Pack socks replaces Pack, since nobody else changed that task. For Read, two wordings met and
  // both are kept as separate tasks, which makes four with Call.
  expect(
    there(TASK)
      .map(({ label }) => label)
      .sort(),
  ).toEqual(['Call', 'Pack socks', 'Read more', 'Read on']);
  expect(there(REMINDER)).toMatchObject([{ reminderDate: 7000 }]);
  // The late changes must not bring the former note back or make a second one in the business.
  expect([own.table('note').size, business.table('note').size]).toEqual([0, 1]);
});

test('a copy has the scan that comes to its note from another device meanwhile, with its data, though the note is deleted', async () => {
  const { own, run, sent, host, refresh } = await member();
  // The text already refers to the picture, but the note has no such resource yet.
  const content = `<qd-note><qd-media type="image/png" hash="${hash}"/></qd-note>`;
  const { guid } = own.createNote({ title: 'Plan', content });
  await refresh();
  const copy = () =>
    run<{ result: string; lacksFile: boolean }>(
      `noteCopy(note: "${guid}", container: "${own.defaultNotebook.guid}") { result lacksFile }`,
    );
  // Not awaited yet, so that the scan can be added at the service while the copy is being made.
  const copying = copy();
  const appData = { 'quilldex.scan': '{}' };
  running.service.files.write(picture);
  own.addResource({ noteGuid: guid, data: picture, mime: 'image/png', attributes: {}, appData });
  const made = [await copying];
  host.setOnline(false);
  // The second copy and the removal of its source are both made offline, so they are pending
  // together when the network returns.
  made.push(await copy());
  await run(`noteExpunge(note: "${guid}")`);
  host.setOnline(true);
  await sent();
  expect(own.table('note').has(guid)).toBe(false);
  for (const { result, lacksFile } of made) {
    // Both copies have the file and its application data, although the note they were made from no
    // longer exists.
    expect(lacksFile).toBe(false);
    const { resources } = own.note(result);
    expect(resources.map((file) => own.resource(file).appData)).toEqual([appData]);
  }
});
