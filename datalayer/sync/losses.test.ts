/** Ways in which people could lose what they have written, one test each. */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { StorageError } from '../../core/errors';
import { md5 } from '../../core/md5';
import { sleep } from '../../core/promises';
import { joinBusiness } from '../../noteservice/accounts/business';
import { Desk } from '../../noteservice/desk';
import { Notes } from '../../noteservice/library/notes';
import type { Misfortune } from '../../noteservice/switches';
import { type TestService, testService } from '../../noteservice/testClient';
import { QDRSErrorCode, QDRSUserException } from '../../protocol/service';
import { ClientVantleTypes } from '../../protocol/vantle';
import { taskGroupBlock } from '../../qdml';
import { person, text, until } from '../host/testClient';
import { conflictSeed } from '../model/mutators/conflict';
import { registerMigration } from './migrations';

// The tests run against a real exchange between devices and service, with waits of up to 20
// seconds inside a single test, so tests and hooks both get 30 seconds before they count as hung.
vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
/**
 * One service serves the whole run. Notes belong to the person that setUp signs in, but switches
 * act on calls to the whole service, so whatever a test sets there would reach the next one if it
 * weren't cleared.
 */
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
// Runs after failed tests too. A test that stops halfway can leave a switch that answers 503, or a
// spy on a shared prototype such as that of Notes, and the tests behind it would then fail for no
// reason of their own.
afterEach(() => {
  running.service.switches.clear();
  vi.restoreAllMocks();
});

interface ServiceNote {
  guid: string;
  title: string;
  content: string;
  notebookGuid: string;
  deleted: number | null;
}
/** Two devices that have the same note. */
async function setUp(content = text('one')) {
  const { id, library, device: signIn } = person(running);
  const { guid } = library.createNote({ seed: 'n', title: 'Note', content });
  const device = async () => {
    const client = await signIn();
    const readText = async () =>
      (
        await client.read<{ content: { hash: string; content: string } }>(
          `Note(id: "${guid}") { content { hash content } }`,
        )
      ).content;
    // What the editor on this device would be showing: a hash and the text that belongs to it.
    // Synchronizing doesn't change it. A device that syncs and then writes therefore still writes
    // over the old text, as an editor does that was left open, and that is how most conflicts here
    // come about.
    let open = await readText();
    return {
      ...client,
      readText,
      // Takes over what the device now has as the text that is shown. Without this call before a
      // write, the write counts as based on the older text and meets a conflict, even if the
      // device has long received the newer one.
      reopen: async () => void (open = await readText()),
      /** Over the text that was shown. Unless it tells what is in that, nothing can be joined. */
      async write(content: string, over = open.hash, textBefore: string | null = null) {
        const given = { note: guid, noteContent: content, prevNoteHash: over, textBefore };
        // The hash that the mutation answers with becomes the base of the next write, so two
        // writes in a row on one device follow each other and don't conflict. To play a second
        // editor with an old text, a test passes the older hash itself.
        open = { hash: await client.run('noteSetContent', given), content };
      },
      /** As the editor does it. */
      writeOn(content: string) {
        // The content that was open goes along as the third text, next to the new one and the one
        // on the service, so that changes of both sides can be told apart. It calls write through
        // this, so it has to be called on the device and can't be taken off it.
        return this.write(content, open.hash, open.content);
      },
      // Goes online first, so it also ends an offline period. Tests rely on that: the order in
      // which they sync the devices decides whose text is at the service first, and who meets the
      // conflict.
      async sync() {
        client.host.setOnline(true);
        await client.sync();
      },
    };
  };
  const [phone, tablet] = [await device(), await device()];
  // Read anew at each call, so it can be polled. Notes in the trash are left out like those that
  // are deleted for good; a test that needs to tell them apart must look at the table. Several
  // tests expect the original before its copy, in the order of the table.
  const notes = () => [...library.table<ServiceNote>('note').values()].filter((note) => !note.deleted);
  return { id, library, guid, phone, tablet, notes };
}

/** The phone has saved the other text in a copy, and goes offline before it has sent its own. */
async function breakOffBehindCopy({ phone, tablet, notes, guid }: Awaited<ReturnType<typeof setUp>>) {
  const { switches } = running.service;
  await tablet.sync();
  let failures = 0;
  // With one note there, updates pass and may run into the conflict as usual. From the moment the
  // copy makes it two, the update that should follow gets a 503. The count of failures shows that
  // the phone has really come that far.
  switches.chance = (method) => {
    if (method !== 'updateNoteIfUsnMatches' || notes().length < 2) return undefined;
    failures++;
    return { status: 503 };
  };
  phone.host.setOnline(true);
  await until('the text fails behind its copy', () => failures > 0);
  // Offline before the switch is taken away. The other way round, a new try could slip through in
  // between, and the text would have arrived after all.
  phone.host.setOnline(false);
  switches.chance = undefined;
  return notes().find((note) => note.guid !== guid)!.guid;
}

test('what the app calls saved arrives, also when the program ends at that moment', async () => {
  const { phone, guid, notes } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'last letters'));
  // Closed straight after the write has resolved, with no sync in between and the device offline.
  // The letters can be found again after the restart only if they were stored before the write was
  // reported as done.
  await phone.assembled.close();
  phone.host.setOnline(true);
  await phone.restart();
  await until('it has arrived', () =>
    notes()
      .find((note) => note.guid === guid)
      ?.content.includes('last letters'),
  );
});

test.each([
  ['both add a line', text('one', 'from the phone'), [text('one', 'from the tablet')]],
  ['one deletes a long passage, the other writes behind it', text('one'), [text('one', 'long', 'behind it')]],
  [
    'one comes back after weeks with an old text',
    text('one', 'old'),
    [text('1'), text('1', '2'), text('1', '2', '3')],
  ],
])('%s: both texts are kept', async (_name, late, early) => {
  const { phone, tablet, notes, guid } = await setUp(text('one', 'long'));
  phone.host.setOnline(false);
  // Written without the text before, so the two versions can't be joined and the conflict has to
  // end in a copy.
  await phone.write(late);
  for (const each of early) {
    await tablet.write(each);
    await tablet.sync();
  }
  await phone.sync();
  // Two texts are expected even where the tablet has written three times, since it was only going
  // on with its own: of "1", "1 2" and "1 2 3" the last one counts. The sets leave open which of
  // the two texts stays in the original.
  expect(new Set(notes().map(({ content }) => content))).toEqual(new Set([late, early.at(-1)]));
  await tablet.sync();
  await expect(tablet.readText()).resolves.toMatchObject({
    content: notes().find((note) => note.guid === guid)?.content,
  });
});

test.each(['is deleted for good elsewhere', 'may no longer be written'])(
  'a file added offline goes on with its text when the note %s',
  async (what) => {
    const { phone, tablet, notes, guid, library } = await setUp();
    phone.host.setOnline(false);
    const bytes = new TextEncoder().encode('a plan');
    await phone.host.files.write('cache/plan.txt', bytes);
    const file = { path: 'cache/plan.txt', mime: 'text/plain', filename: 'plan.txt' };
    await phone.assembled.engine.uploadFile({ ...file, parentID: guid, parentType: 'Note' });
    const hash = md5(bytes);
    // The text names its file by the hash of the bytes. A new note that got the text alone would
    // have a tag that points to nothing, so text and file have to move together.
    const late = text('one', `<qd-media type="text/plain" hash="${hash}"/>`);
    await phone.writeOn(late);
    if (what.startsWith('is deleted')) {
      await tablet.run('noteDelete', { note: guid });
      await tablet.run('noteExpunge', { note: guid });
      await tablet.sync();
      expect(notes()).toEqual([]);
    } else {
      // Whoever may still read it there needs no copy.
      await tablet.writeOn(text('one', 'tablet'));
      await tablet.sync();
      // The service's own methods are wrapped for this library: whatever writes to the old note is
      // refused, and calls for other notes go through to the originals. They are called with the
      // library as this, since they were taken off it.
      const { addResource, updateNote } = library;
      const check = (note: unknown) => {
        if (note === guid)
          throw new QDRSUserException({ errorCode: QDRSErrorCode.PERMISSION_DENIED, parameter: 'Note' });
      };
      library.addResource = (given, ...more) => {
        check(given.noteGuid);
        return addResource.call(library, given, ...more);
      };
      library.updateNote = (given, ...more) => {
        check(given.guid);
        return updateNote.call(library, given, ...more);
      };
    }
    await phone.sync();
    // Where writing is refused, the original stays with the tablet's text, so it is left out here.
    // What remains must be the one note that the phone has made for its own text.
    const others = () => notes().filter((note) => note.guid !== guid);
    await until('the text has arrived', () => others()[0]?.content === late);
    expect(others()).toMatchObject([{ title: 'Note' }]);
    const resources = [...library.table('resource').values()];
    // The list must match as a whole: one resource in the table, in the new note, with the hash
    // that the text names. A second one, or one still tied to the old guid, fails the test.
    expect(resources).toMatchObject([{ noteGuid: others()[0]!.guid, hash, active: true }]);
  },
);

test('a title goes on with the text that it was given to when the note is deleted for good elsewhere', async () => {
  const { phone, notes, guid, library } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'two'));
  await phone.run('noteSetLabel', { note: guid, label: 'Plan' });
  // Gone at once, without a stay in the trash, while two changes for the note wait on the phone.
  // The text leads to a new note; the title, which still names the old guid, must be sent on to
  // that one and neither fail nor make a second note.
  library.expungeNotes([guid!]);
  await phone.sync();
  await until('both have arrived', () => notes()[0]?.title === 'Plan');
  expect(notes()).toMatchObject([{ content: text('one', 'two') }]);
});

test('the copy of a conflict is deleted on one device while the original goes on: the original stays', async () => {
  const { phone, tablet, notes, guid } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', 'tablet'));
  await tablet.sync();
  await phone.sync();
  // The tablet was first at the service, so the phone met the conflict. The original now has the
  // phone's text, and the copy has the tablet's.
  const copy = notes().find((note) => note.guid !== guid)!;
  await phone.run('noteDelete', { note: copy.guid });
  await tablet.sync();
  // Now the tablet shows the phone's text from the original, and its next write goes on from
  // there. Otherwise it would write over its own old text and cause a second conflict, which isn't
  // what is tested here.
  await tablet.reopen();
  await tablet.write(text('one', 'phone', 'and on'));
  await tablet.sync();
  await phone.sync();
  expect(notes().map(({ content }) => content)).toEqual([text('one', 'phone', 'and on')]);
});

test('others’ text that is written over gets a copy, though an earlier one is in the trash', async () => {
  const { phone, library, notes, guid, id } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  const others = text('one', 'others');
  library.updateNote({ guid, content: others });
  // Makes the copy from the seed for this note and the hash of this text, the function for which
  // comes from the data layer itself. The phone then comes upon a copy that exists already but
  // lies in the trash, so that it exists can't count as proof that the others' text is kept.
  const { guid: copy } = library.keepBeside(library.note(guid), md5(conflictSeed(guid, md5(others), 0)), id);
  library.updateNote({ guid: copy, active: false });
  expect(notes()).toHaveLength(1);
  await phone.sync();
  // The phone's text is in the note and the others' text in a second note that isn't in the trash.
  // If the phone had been content with the earlier copy, there would be one entry.
  expect(notes().map(({ content }) => content)).toEqual([text('one', 'phone'), others]);
});

test('a text with tasks is written over elsewhere: its copy has the tasks too', async () => {
  const { phone, tablet, notes, guid } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', taskGroupBlock('g')));
  // Two tasks in two groups, of which the text shows only "g". The copy is expected to get the
  // tasks of the groups that its text contains, so "elsewhere" stays with the note alone.
  for (const group of ['g', 'elsewhere'])
    await tablet.run(`taskCreate(container: "${guid}", label: "${group}", taskGroupNoteLevelID: "${group}")`);
  await tablet.sync();
  await phone.sync();
  const copy = notes().find((note) => note.guid !== guid)!;
  // Joins the labels into one string, such as "g,elsewhere". Where the note has no task groups the
  // result is undefined, which equals no expected string, so the poll below simply goes on.
  const labels = async (note: string) => {
    const { taskGroups } = await tablet.read<{ taskGroups: { tasks: { label: string }[] }[] | null }>(
      `Note(id: "${note}") { taskGroups { tasks { label } } }`,
    );
    return taskGroups?.flatMap(({ tasks }) => tasks.map(({ label }) => label)).join();
  };
  await until('the copy has its tasks', async () => {
    await tablet.sync();
    return (await labels(copy.guid)) === 'g';
  });
  expect(await labels(guid)).toBe('g,elsewhere');
});

test('a task that arrives after its text was written over elsewhere comes into the copy too', async () => {
  const { phone, tablet, notes, guid } = await setUp();
  const { switches, entities } = running.service;
  const tasks = (note: string) =>
    entities
      .list({ note }, ClientVantleTypes.EntityType.TASK)
      .map(({ label, status }) => `${label} ${status}`);
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', taskGroupBlock('g')));
  const task = await tablet.run(`taskCreate(container: "${guid}", label: "Pa", taskGroupNoteLevelID: "g")`);
  // The first task must be at the service before the switch is set. The test needs one that the
  // copy can take along under its old label, "Pa", and others that are still to come.
  await until('a task has arrived', () => tasks(guid).length === 1);
  // Text goes through while creating and updating tasks fails. The tablet's text is thus written
  // over and copied while two new tasks and a new label are still waiting on the tablet.
  switches.chance = (method) => (/^task(Create|Update)/.test(method) ? { status: 503 } : undefined);
  for (const group of ['g', 'elsewhere'])
    await tablet.run(`taskCreate(container: "${guid}", label: "${group}", taskGroupNoteLevelID: "${group}")`);
  await tablet.run(`taskUpdate(task: "${task}", label: "Pack", status: completed)`);
  await until('the text has arrived', () => notes()[0]?.content !== text('one'));
  await phone.sync();
  const copy = notes().find((note) => note.guid !== guid)!.guid;
  // Tasks are let through only once the copy has been filled with what was there. If they came
  // earlier, they would be copied in the ordinary way, and nothing would be shown about late ones.
  await until(
    'the copy has what there is',
    () => entities.list({ note: copy }, ClientVantleTypes.EntityType.NOTE_CONTENT_INFO).length > 0,
  );
  switches.chance = undefined;
  await until('the tasks have arrived', async () => {
    await tablet.sync();
    return tasks(guid).length === 3 && tasks(guid).includes('Pack completed');
  });
  // The update that came late has changed the copied task too, from "Pa" to "Pack completed", and
  // the new task of group "g" has been added. The note has three tasks, the copy two, as
  // "elsewhere" isn't in its text.
  expect(tasks(copy)).toEqual(['Pack completed', 'g open']);
});

test('a list that only the copy of a conflict shows is there alone, with all that is still done in the note’s', async () => {
  const { phone, tablet, notes, guid } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', taskGroupBlock('g')));
  /** In an open editor. */
  const edit = (labels: Record<string, string>, before: Record<string, string>, on = tablet) => {
    const list = (tasks: Record<string, string>) => {
      const children = Object.entries(tasks).map(([noteLevelID, label]) => {
        return { noteLevelID, label, status: 'open', timeZone: '', sortWeight: noteLevelID };
      });
      return [{ noteLevelID: 'g', sortWeight: '1', children }];
    };
    return on.ask(
      `mutation ($now: [TaskGroupInput]!, $before: [TaskGroupInput]!) {
        inNoteTaskApplyChanges(noteID: "${guid}", taskGroupList: $now, loadedTaskGroupList: $before, sourceOfChange: "e") { success }
      }`,
      { now: list(labels), before: list(before) },
    );
  };
  // Syncs before it reads, so each round of a poll also moves changes on. It puts the device
  // online as well, which ends the tablet's offline period at the first call of brief() below.
  const listed = async (on = tablet) => {
    await on.sync();
    const taskList = await on.read<{
      list: { id: string; label: string; parent: { id: string }; reminders: { reminderDate: number }[] }[];
    }>('TaskList(sorts: [{ field: label }]) { list { id label parent { id } reminders { reminderDate } } }');
    return taskList.list;
  };
  // One row for a task: its label, whether it hangs in the original note, then the dates of its
  // reminders. ['Pack', false, 5] is a task that belongs to the copy and has one reminder.
  const brief = async (on = tablet) =>
    (await listed(on)).map(({ label, parent, reminders }) => [
      label,
      parent.id === guid,
      ...reminders.map(({ reminderDate }) => reminderDate),
    ]);
  await edit({ a: 'Pack' }, {});
  const task = (await listed())[0]!.id;
  const remind = (date: number) => tablet.run(`reminderCreate(source: "${task}", reminderDate: ${date})`);
  await remind(5);
  await tablet.sync();
  tablet.host.setOnline(false);
  // Changed offline, before the tablet can know that the list is going to belong to the copy. The
  // new label has to find its way there nevertheless.
  await tablet.run(`taskUpdate(task: "${task}", label: "Pack the")`);
  await phone.sync();
  await expect.poll(() => brief(phone), { timeout: 8000 }).toEqual([['Pack', false, 5]]);
  await expect.poll(() => brief(), { timeout: 8000 }).toEqual([['Pack the', false, 5]]);
  // The editor hasn't got the new text yet.
  await edit({ a: 'Pack the tent', b: 'Pay' }, { a: 'Pack the' });
  await remind(7);
  const all = [
    ['Pack the tent', false, 5, 7],
    ['Pay', false],
  ];
  for (const device of [tablet, phone])
    await expect.poll(() => brief(device), { timeout: 8000 }).toEqual(all);
  // The list comes back, and is there at once.
  await phone.reopen();
  phone.host.setOnline(false);
  await edit({ a: 'Pack the tent', b: 'Pay' }, {}, phone);
  // The phone is offline, so the count can come from its own data alone. Two tasks in the copy and
  // two in the note make four, even before the text that shows the list again has been written.
  expect(await phone.ask('{ TaskList { count } }')).toEqual({ TaskList: { count: 4 } });
  await phone.write(text('one', 'phone', taskGroupBlock('g')));
  // The reminders 5 and 7 are now with the tasks in the note, and those in the copy have none. If
  // both had them, the person would be reminded twice of one thing.
  const both = [
    ['Pack the tent', false],
    ['Pack the tent', true, 5, 7],
    ['Pay', false],
    ['Pay', true],
  ];
  // The query sorts by label, and here two pairs have the same label, so their order isn't
  // settled. Sorting the rows as strings puts "Pack the tent,false" before "Pack the
  // tent,true,5,7".
  await expect
    .poll(async () => (await brief(phone)).sort((a, b) => (String(a) < String(b) ? -1 : 1)), {
      timeout: 8000,
    })
    .toEqual(both);
  expect(notes()).toHaveLength(2);
});

test.each([
  ['of its text', false],
  ['of words that were still in the journal', true],
])('a file that arrives while a copy is made %s comes into the copy too', async (_, isFromJournal) => {
  const data = new TextEncoder().encode('photo');
  const photo = `<qd-media type="text/plain" hash="${md5(data)}"/>`;
  const { phone, library, notes, guid } = await setUp();
  phone.host.setOnline(false);
  if (isFromJournal)
    await phone.run('noteCreate', { label: 'Copy', noteContent: text('one', photo), textOf: guid });
  else {
    await phone.write(text('one', 'phone'));
    library.updateNote({ guid, content: text('one', photo) });
  }
  const { switches, files: stored } = running.service;
  stored.write(data);
  // Used as a hook and not to cause trouble: it adds the file when the copy is being created and
  // returns undefined, so the call goes on. The file thus comes after the phone has seen a note
  // without files. The check for zero keeps a repeated createNote from adding it twice.
  switches.chance = (method) => {
    if (method === 'createNote' && library.note(guid).resources.length === 0)
      library.addResource({ noteGuid: guid, data, mime: 'text/plain', attributes: {} });
    return undefined;
  };
  await phone.sync();
  const copy = notes().find((note) => note.guid !== guid)!;
  expect(copy.content).toBe(text('one', photo));
  const files = library.note(copy.guid).resources.map((file) => library.resource(file));
  expect(files).toMatchObject([{ hash: md5(data), active: true }]);
});

test('a file that arrives after its text was written over elsewhere comes into the copy too', async () => {
  const { phone, tablet, library, notes, guid } = await setUp();
  const { switches } = running.service;
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  // Only the upload fails, so the tablet's text reaches the service with a tag whose file isn't
  // there yet. The copy that the phone makes of it can't have the file either.
  switches.chance = (method) => (method === 'upload' ? { status: 503 } : undefined);
  const bytes = new TextEncoder().encode('late');
  await tablet.host.files.write('cache/late.txt', bytes);
  const file = { path: 'cache/late.txt', mime: 'text/plain', filename: 'late.txt' };
  await tablet.assembled.engine.uploadFile({ ...file, parentID: guid, parentType: 'Note' });
  await tablet.write(text('one', `<qd-media type="text/plain" hash="${md5(bytes)}"/>`));
  await until('the text has arrived', () => notes()[0]?.content.includes('qd-media'));
  await phone.sync();
  const copy = notes().find((note) => note.guid !== guid)!.guid;
  // The tablet has to know that its text was replaced before its file goes out. By then the note's
  // text no longer names the file, and it must be sent all the same and reach the copy that does
  // name it.
  await until('the tablet knows of it', async () => {
    await tablet.refresh();
    return (await tablet.readText()).content === text('one', 'phone');
  });
  switches.chance = undefined;
  await tablet.sync();
  await until('the file has arrived', () => library.note(guid).resources.length === 1);
  expect(library.note(copy).resources).toHaveLength(1);
});

test('an imported file that arrives after others have written over its text comes into the copy too', async () => {
  const { tablet, library, notes, guid: other, id } = await setUp();
  let isWrittenOver = false;
  running.service.switches.chance = (method) => {
    // The tablet learns of nothing else until the file is there.
    const isAway = method === 'upload' ? !isWrittenOver : /Chunk$/.test(method);
    return isAway && library.table('resource').size === 0 ? { status: 503 } : undefined;
  };
  const bytes = new TextEncoder().encode('late');
  const file = { path: 'cache/late.txt', mime: 'text/plain', filename: 'late.txt' };
  await tablet.host.files.write(file.path, bytes);
  await tablet.run('noteImport { noteID }', {
    noteContent: text(`<qd-media type="text/plain" hash="${md5(bytes)}"/>`),
    untitledNoteLabel: 'U',
    attachments: [file],
  });
  const { guid } = await until('the text has arrived', () => notes().find((note) => note.guid !== other));
  // Copy and new text are made on the service directly, in the place of another device. The copy
  // comes first, while the note still has the text with the file's tag.
  const copy = library.keepBeside(library.note(guid), 'copy', id).guid;
  library.updateNote({ guid, content: text('others’ words') });
  isWrittenOver = true;
  // Else a try that fails is repeated only after a long pause, also one that is still under way.
  await tablet.sent();
  await until('the file has arrived', () => library.note(guid).resources.length === 1);
  await until('the copy has it, too', () => library.note(copy).resources.length === 1);
});

test('a file stays in its note once it has arrived, though nothing else comes from the service', async () => {
  const { phone, guid, library } = await setUp();
  const { switches } = running.service;
  // The answer to the upload is all that the phone gets to hear. It can't wait for the service to
  // list the file before it counts it as part of the note.
  switches.chance = (method) => (/^get.*Sync/.test(method) ? { status: 503 } : undefined);
  const path = `${phone.host.files.cacheDir}/photo.txt`;
  await phone.host.files.write(path, new TextEncoder().encode('photo'));
  const file = { path, mime: 'text/plain', filename: 'photo.txt' };
  const { engine } = phone.assembled;
  const { uploadedNodeID: id } = await engine.uploadFile({ ...file, parentID: guid, parentType: 'Note' });
  await until('it is sent', () => library.note(guid).resources.length === 1);
  const read = () => phone.ask(`{ Attachment(id: "${id}") { filename } }`);
  // Reads again and again for about 400 ms after the file has arrived. One read could miss a short
  // gap between the moment the waiting upload is dropped and the moment the stored file takes its
  // place.
  for (let i = 0; i < 20; i++) {
    expect(await read()).toEqual({ Attachment: { filename: 'photo.txt' } });
    await sleep(20);
  }
});

test.each([
  ['closed, and the text that it makes room for refused', false],
  ['killed', true],
])('the copy of a conflict gets its file and its tasks, though the app is %s', async (_name, isKilled) => {
  const { phone, tablet, notes, guid, library } = await setUp();
  const bytes = new TextEncoder().encode('photo');
  const hash = md5(bytes);
  const path = `${tablet.host.files.cacheDir}/photo.txt`;
  await tablet.host.files.write(path, bytes);
  const file = { path, mime: 'text/plain', filename: 'photo.txt' };
  await tablet.assembled.engine.uploadFile({ ...file, parentID: guid, parentType: 'Note' });
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', `<qd-media type="text/plain" hash="${hash}"/>`, taskGroupBlock('g')));
  await tablet.run(`taskCreate(container: "${guid}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await tablet.sync();
  await until('the other text has arrived', () => notes()[0]!.content.includes(hash));

  const { switches } = running.service;
  // A proxy answers in place of the service.
  const { http } = phone.host;
  const { request } = http;
  let strangers = 1;
  // The request is really made, but the first answer for an address with /res/ is turned into a
  // 404. The counter goes down only at such addresses, so a value below 1 at the end proves that
  // this has happened. The phone must not conclude from it that the file doesn't exist.
  http.request = async (asked) => {
    const answer = await request(asked);
    return asked.url.includes('/res/') && strangers-- > 0 ? { ...answer, status: 404 } : answer;
  };
  // Each upload takes a second and then fails. That keeps the copy without its file long enough
  // for the app to be ended in between.
  switches.chance = (method) => (method === 'upload' ? { status: 503, delay: 1000 } : undefined);
  phone.host.setOnline(true);
  await until('the copy is begun', () => notes().length === 2);
  const copy = notes().find((note) => note.guid !== guid)!;
  const { sql } = phone.host;
  // To play a kill, the databases are exported before close and put back after it, so whatever
  // close still writes is lost. In the other case the list is empty, both loops do nothing, and
  // the app finds what an orderly close has left.
  const names = isKilled ? await sql.list() : [];
  const files = await Promise.all(names.map(async (name) => (await sql.open(name)).export()));
  await phone.assembled.close();
  for (const [i, name] of names.entries()) await sql.import(name, files[i]!);
  // While the phone is down, the note gets another text. The copy was begun for the earlier one,
  // and its file and tasks can no longer be worked out from what the note says now.
  await tablet.write(text('one', 'later'));
  await tablet.sync();
  switches.chance = undefined;
  const exception = new QDRSUserException({
    errorCode: QDRSErrorCode.QUOTA_REACHED,
    parameter: 'Accounting.uploadLimit',
  });
  // Starts as true for the killed app, which gets no refusal; the last wait of the test is then
  // over at once. For the closed app, the first update is refused for lack of quota, and the copy
  // must be completed although the text that it makes room for fails.
  let isRefused = isKilled;
  if (!isKilled)
    switches.chance = (method) => {
      if (isRefused || method !== 'updateNoteIfUsnMatches') return undefined;
      isRefused = true;
      return { exception };
    };
  await phone.restart();
  await until('it is complete', () => library.note(copy.guid).resources.length === 1);
  expect(strangers).toBeLessThan(1);
  const tasks = () => running.service.entities.list({ note: copy.guid }, ClientVantleTypes.EntityType.TASK);
  await until('it has its tasks', () => tasks().length === 1);
  await until('the text is refused', () => isRefused);
});

test('the copy of a conflict gets its tasks, though the text fails that made it and another one has come', async () => {
  const two = await setUp();
  const { phone, tablet, notes, guid } = two;
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', taskGroupBlock('g')));
  await tablet.run(`taskCreate(container: "${guid}", label: "Pack", taskGroupNoteLevelID: "g")`);
  const copy = await breakOffBehindCopy(two);
  // The phone's text now meets a text that the first copy doesn't contain, so a second copy is
  // needed. The first one must still get its task, though the attempt it belonged to has never
  // been finished.
  await tablet.write(text('one', 'later'));
  await tablet.sync();
  await phone.sync();
  const tasks = () => running.service.entities.list({ note: copy }, ClientVantleTypes.EntityType.TASK);
  await until('it has its tasks', () => tasks().length === 1);
  // The phone's text, the copy of the first text with the list, and the copy of "later".
  expect(notes()).toHaveLength(3);
});

// Each change is the beginning of a mutation that lacks its last argument; the note is added
// below. 'noteDelete(' becomes noteDelete(note: "…"), and the third one sets an empty text in the
// copy.
test.each([
  ['thrown away', ['noteDelete(']],
  ['deleted for good', ['noteDelete(', 'noteExpunge(']],
  ['changed', ['noteSetContent(noteContent: "<qd-note></qd-note>", ']],
])(
  'the copy of a conflict is %s before the text arrives that made it: both texts are kept',
  async (_name, changes) => {
    const two = await setUp();
    const { phone, tablet, notes } = two;
    phone.host.setOnline(false);
    await phone.write(text('one', 'phone'));
    await tablet.write(text('one', 'tablet'));
    const note = await breakOffBehindCopy(two);
    await tablet.sync();
    for (const change of changes) await tablet.run(`${change}note: "${note}")`);
    await tablet.sync();
    await phone.sync();
    // The copy that was changed is left out, whatever has become of it. Both texts have to be
    // found in other notes, so the phone must notice that its copy no longer keeps the tablet's
    // text and make a new one.
    const kept = () => notes().flatMap(({ guid, content }) => (guid === note ? [] : [content]));
    await until('both are there', () => kept().length === 2);
    expect(kept()).toEqual([text('one', 'phone'), text('one', 'tablet')]);
  },
);

test('a copy that the service stores with a slightly different text is made once, though the text behind it is tried again', async () => {
  const create = Notes.prototype.createNote;
  // Stores new notes with a line break at the end, so what comes back is never quite what was
  // sent. Whoever recognized the finished copy by comparing its text or hash would take it for
  // another note and make one more at each try. The original runs with the spied object as this.
  vi.spyOn(Notes.prototype, 'createNote').mockImplementation(function (this: Notes, note, ...by) {
    return create.call(this, { ...note, content: `${note.content}\n` }, ...by);
  });
  const two = await setUp();
  const { phone, tablet, notes } = two;
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', 'tablet'));
  await breakOffBehindCopy(two);
  await phone.sync();
  expect(notes().map(({ content }) => content)).toEqual([text('one', 'phone'), `${text('one', 'tablet')}\n`]);
});

test('a text is refused on a full disk, and somebody writes on: there is no copy of what was there before', async () => {
  const { phone, notes } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'far too long'));
  const { store } = phone.assembled.accounts.current!;
  // The refusal arrives, but noting it down fails as the disk is full. The text "far too long"
  // therefore stays in a state between waiting and refused when the person writes on.
  const keeping = vi
    .spyOn(store.pending, 'keepInstead')
    .mockRejectedValue(new StorageError('full', 'disk is full'));
  const exception = new QDRSUserException({ errorCode: QDRSErrorCode.LIMIT_REACHED, parameter: 'Note.size' });
  const { switches } = running.service;
  // Refuse every try: a change that gets a slow answer is sent phone.
  switches.chance = (method) => (method === 'updateNoteIfUsnMatches' ? { exception } : undefined);
  phone.host.setOnline(true);
  await until('the refusal can’t be kept', () => keeping.mock.calls.length > 0);
  await phone.write(text('one', 'short'));
  // The disk has room again before the switch is lifted. What is tested is how the next text copes
  // with the half-handled refusal, not a disk that stays full.
  keeping.mockRestore();
  switches.chance = undefined;
  await phone.sync();
  await until('it has arrived', () => notes().some(({ content }) => content === text('one', 'short')));
  // The refused text was never at the service and the person has replaced it, so a second note
  // with it would be a copy that nobody has asked for.
  expect(notes()).toHaveLength(1);
});

test.each([
  ['refused', 0],
  ['refused on a full disk', 1],
])('of two texts that wait, the first is %s: nothing is left of it', async (_name, failures) => {
  const { phone, notes, guid } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'far too long'));
  // Otherwise the second text would take the place of the first.
  await phone.run('noteSetLabel', { note: guid, label: 'Plan' });
  await phone.write(text('one', 'short'));
  const { store } = phone.assembled.accounts.current!;
  // Bound to its object before the spy takes its place, since the mock calls it without one.
  const save = store.pending.save.bind(store.pending);
  let left = failures;
  // Fails only for a save that replaces something, and only as often as the case says: with 0 it
  // never throws, with 1 the first such save does and the next one passes. Other saves don't use
  // up the count.
  vi.spyOn(store.pending, 'save').mockImplementation((mutation, replaced) => {
    if (replaced && left-- > 0) throw new StorageError('full', 'disk is full');
    save(mutation, replaced);
  });
  const exception = new QDRSUserException({ errorCode: QDRSErrorCode.LIMIT_REACHED, parameter: 'Note.size' });
  // Applies to one call. The first text is refused, and the second, shorter one must then go
  // through without bringing the first back as a conflict.
  running.service.switches.next('updateNoteIfUsnMatches', { exception });
  await phone.sync();
  await until('it has arrived', () => notes().some(({ content }) => content === text('one', 'short')));
  await until('nothing waits any more', () => !store.isUnsent);
  expect(notes()).toHaveLength(1);
});

test('a copy goes back into its note by hand and is thrown away, while the other device writes: both texts are kept', async () => {
  const { phone, tablet, notes, guid } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', 'tablet'));
  // The tablet's text arrives first, the phone meets it and makes the copy, and the second sync of
  // the tablet tells it about both notes.
  for (const device of [tablet, phone, tablet]) await device.sync();
  const copy = notes().find((note) => note.guid !== guid)!.guid;
  await tablet.reopen();
  tablet.host.setOnline(false);
  await phone.write(text('one', 'phone', 'and on'));
  await phone.sync();
  // By hand, the person puts the text of the copy back into the note. The tablet had opened the
  // phone's text "one, phone" for that, but the phone has gone on to "and on" since. The copy is
  // thrown away right after, so this write is the only place where the tablet's text still is.
  await tablet.write(text('one', 'tablet'));
  await tablet.run('noteDelete', { note: copy });
  await tablet.sync();
  const kept = notes().map(({ content }) => content);
  expect(kept.sort()).toEqual([text('one', 'phone', 'and on'), text('one', 'tablet')]);
});

test('a text doesn’t wait for the copy that it has begun when its note is deleted for good', async () => {
  const two = await setUp();
  const { phone, tablet, notes, guid, library } = two;
  phone.host.setOnline(false);
  await phone.write(text('one', 'phone'));
  await tablet.write(text('one', 'tablet'));
  await breakOffBehindCopy(two);
  library.expungeNotes([guid]);
  // The phone can't learn from the lists of changes that the note is gone. It has to find that out
  // from the answer to its own update, and must not wait for news of the copy before it sends its
  // text.
  running.service.switches.chance = (method) =>
    /^get.*SyncChunk/.test(method) ? { status: 503 } : undefined;
  phone.host.setOnline(true);
  await until(
    'it has arrived',
    () => notes().some(({ content }) => content === text('one', 'phone')),
    10_000,
  );
});

test('a note is thrown away on one device while the other writes: the text comes back', async () => {
  const { phone, tablet, notes, guid, library } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'still needed'));
  // Twice the same situation: first the note is only in the trash and the text brings it back,
  // then it is gone for good. In both cases one note with the newest text is expected.
  await tablet.run('noteDelete', { note: guid });
  await tablet.sync();
  expect(notes()).toEqual([]);
  await phone.sync();
  expect(notes().map(({ content }) => content)).toEqual([text('one', 'still needed')]);

  phone.host.setOnline(false);
  await phone.write(text('one', 'needed even now'));
  library.expungeNotes([guid]);
  await phone.sync();
  await phone.sync();
  expect(notes().map(({ content }) => content)).toEqual([text('one', 'needed even now')]);
});

test('a text arrives however often the note is changed elsewhere at that moment', async () => {
  const { phone, notes, guid, library } = await setUp();
  let changes = 0;
  running.service.switches.chance = (method) => {
    // Changes the title on the service just before the update is handled, so the number that the
    // phone has sent along is out of date. That happens six times, from "Note 1" to "Note 6"; the
    // seventh try meets no change. The title at the end shows that the text hasn't overwritten it.
    if (method === 'updateNoteIfUsnMatches' && changes < 6)
      library.updateNote({ guid, title: `Note ${++changes}` });
    return undefined;
  };
  await phone.write(text('one', 'phone'));
  await until('it has arrived', () => notes()[0]?.content === text('one', 'phone'));
  expect(notes()).toMatchObject([{ title: 'Note 6' }]);
});

test('a text that keeps meeting conflicts holds up nothing else, and arrives in the end', async () => {
  const { phone, notes, guid, library } = await setUp();
  let changes = 0;
  running.service.switches.chance = (method) => {
    // Without a limit this time: as long as the switch is set, each try to send the text meets a
    // newer note. The new note behind it in the queue must get past.
    if (method === 'updateNoteIfUsnMatches') library.updateNote({ guid, title: `Note ${++changes}` });
    return undefined;
  };
  await phone.write(text('one', 'phone'));
  await phone.run('noteCreate(label: "Later", noteContent: "<qd-note></qd-note>")');
  await until('the later note has arrived', async () => {
    // Each call tries at once.
    await phone.sync();
    return notes().length === 2;
  });
  running.service.switches.chance = undefined;
  await phone.sync();
  expect(library.note(guid).content).toBe(text('one', 'phone'));
});

test('an unsent text isn’t replaced by one that was written without it on the same device', async () => {
  const { phone, notes } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'left'));
  // Gives the hash of "one" and not that of "left", as a second window would that still shows the
  // old text. Taking the place of the waiting text would lose "left", which the writer of "right"
  // has never seen.
  await phone.write(text('one', 'right'), md5(text('one')));
  await phone.sync();
  await until('both have arrived', () => notes().length === 2);
  const kept = notes().map(({ content }) => content);
  expect(kept.sort()).toEqual([text('one', 'left'), text('one', 'right')]);
});

test('a disk that fails during a migration keeps nobody from synchronizing later', async () => {
  const { phone, tablet, guid, library } = await setUp();
  // Both devices are closed before the migration is registered. The tries that are counted are
  // then those of the phone, which is the only one that starts again.
  await phone.assembled.close();
  await tablet.assembled.close();
  let tries = 0;
  registerMigration('storing', async () => {
    if (++tries === 1) throw new StorageError('failing', 'disk I/O error');
  });
  await phone.restart();
  library.updateNote({ guid, title: 'Changed' });
  await until('the change is there', async () => {
    const note = await phone.read<{ label: string }>(`Note(id: "${guid}") { label }`);
    return note.label === 'Changed';
  });
  // One try that failed and one that worked. The failure of the disk passes, so the migration has
  // to be run again and not given up or taken as done.
  expect(tries).toBe(2);
});

test('unsent text outlives a failed migration', async () => {
  const { phone, tablet, notes, guid } = await setUp();
  phone.host.setOnline(false);
  await phone.write(text('one', 'unsent'));
  await phone.assembled.close();
  await tablet.assembled.close();
  // A plain error, not a StorageError as in the test before, and it comes at each try. The stored
  // data can't be carried over, and only what hasn't been sent has to be rescued from it.
  registerMigration('broken', async () => Promise.reject(new Error('no')));
  await phone.restart();
  // The phone stays offline until its data is cleared. If it were online earlier, the text could
  // be sent before that, and the test would show nothing about what outlives the clearing.
  await until('the data is cleared', () => phone.events.includes('START_SYNCING_WITH_AUTH'));
  phone.host.setOnline(true);
  await until(
    'it has arrived',
    () =>
      notes()
        .find((note) => note.guid === guid)
        ?.content.includes('unsent'),
    20_000,
  );
  expect(notes()).toHaveLength(1);
}, 30_000);

test('a note that was taken out of the trash outlives a tablet that empties the trash later', async () => {
  const { phone, tablet, guid, notes } = await setUp();
  await phone.run(`noteDelete(note: "${guid}")`);
  // Both devices must know that the note is in the trash. The tablet then empties the trash
  // offline, on the strength of something that is no longer true when its change arrives.
  for (const device of [phone, tablet]) await device.sync();
  tablet.host.setOnline(false);
  await tablet.run(`notesExpunge(notes: ["${guid}"])`);
  await phone.run(`noteRestore(note: "${guid}")`);
  await phone.sync();
  await tablet.sync();
  expect(notes().map(({ title }) => title)).toEqual(['Note']);
});

test('a note that was taken out of the trash offline becomes a new one if the trash was emptied elsewhere', async () => {
  const { phone, tablet, guid, notes } = await setUp();
  await phone.run(`noteDelete(note: "${guid}")`);
  for (const device of [phone, tablet]) await device.sync();
  phone.host.setOnline(false);
  // The reverse of the test before: here the restoring waits and the deletion is at the service
  // first. There is nothing left to take out of the trash, so the phone has to create the note
  // from what it still has, title and text included.
  await phone.run(`noteRestore(note: "${guid}")`);
  await tablet.run(`noteExpunge(note: "${guid}")`);
  await tablet.sync();
  await until('it is there again', async () => {
    await phone.sync();
    return notes().length === 1;
  });
  expect(notes()).toMatchObject([{ title: 'Note', content: text('one') }]);
});

test('another note opens while a change is on its way', async () => {
  const { phone, library, guid } = await setUp();
  const other = library.createNote({ seed: 'other', title: 'Other', content: text('two') }).guid;
  await phone.sync();
  const { calls, switches } = running.service;
  const before = calls.length;
  switches.next('updateNoteIfUsnMatches', { delay: 8000 });
  await phone.run(`noteSetLabel(note: "${guid}", label: "Slow")`);
  // The search begins at the number of calls before the change, so that an earlier update can't be
  // mistaken for this one.
  await until('it is on its way', () => calls.includes('updateNoteIfUsnMatches', before));
  // The update takes 8 seconds. That the title is still the old one after the other note has been
  // read proves that the reading didn't wait for it, without measuring any time.
  await phone.ask(`{ Note(id: "${other}") { content { content } } }`);
  expect(library.note(guid).title).toBe('Note');
});

test('tasks go along when their note is deleted for good elsewhere while somebody writes in it', async () => {
  const { phone, tablet, notes, guid } = await setUp(text('one', taskGroupBlock('g')));
  const add = (label: string) =>
    phone.run(`taskCreate(container: "${guid}", label: "${label}", taskGroupNoteLevelID: "g")`);
  const tasks = () =>
    notes()
      .flatMap((note) =>
        running.service.entities.list({ note: note.guid }, ClientVantleTypes.EntityType.TASK),
      )
      .map(({ label }) => label)
      .sort();
  await add('Buy the tickets');
  // One task is at the service when the note is deleted, and the other, "Pack", still waits on the
  // phone. Both have to turn up in the new note, so the waiting changes alone aren't enough to
  // build it from.
  await until('the task is sent', () => tasks().length === 1);
  phone.host.setOnline(false);
  await phone.write(text('one', taskGroupBlock('g'), 'more words'));
  await add('Pack');
  await tablet.ask(
    `mutation { noteDelete(note: "${guid}") { success } noteExpunge(note: "${guid}") { success } }`,
  );
  await until('it is gone', () => notes().length === 0);
  await phone.sync();
  await expect.poll(tasks, { timeout: 10_000 }).toEqual(['Buy the tickets', 'Pack']);
  expect(notes()).toHaveLength(1);
});

test.each([
  ['elsewhere: they are in a new note with their list', true, true],
  ['here: nothing comes back', false, true],
  ['here, and the answer to that gets lost: nothing comes back', false, false],
])(
  'tasks are written offline in a note that is then deleted for good %s',
  async (_, isElsewhere, isAnswered) => {
    const { phone, tablet, notes, guid } = await setUp(text('one', taskGroupBlock('g')));
    const add = ({ run }: typeof phone, label: string) =>
      run(`taskCreate(container: "${guid}", label: "${label}", taskGroupNoteLevelID: "g")`);
    const { TASK } = ClientVantleTypes.EntityType;
    const tasks = () =>
      notes().map((note) => [
        note.content,
        ...running.service.entities.list({ note: note.guid }, TASK).map(({ label }) => label),
      ]);
    const known = await add(tablet, 'Pack');
    // The phone must know the tablet's task before it goes offline, or it couldn't change it.
    // Until then the query may fail, which counts as not yet.
    await until('it is there', () => phone.ask(`{ Task(id: "${known}") { id } }`).catch(() => null));
    phone.host.setOnline(false);
    await phone.run(`taskUpdate(task: "${known}", label: "Pack all")`);
    await add(phone, 'Buy the tickets');
    for (const name of ['noteDelete', 'noteExpunge'])
      await (isElsewhere ? tablet : phone).run(`${name}(note: "${guid}")`);
    await tablet.sync();
    // Then the deletion arrives before them.
    const { switches } = running.service;
    // One failure puts the waiting change of the task behind the deletion. When it is tried again,
    // its note is gone, and this time by the person's own wish.
    if (!isElsewhere) switches.next('taskUpdate', { status: 503 });
    // They are tried again before it.
    if (!isAnswered) switches.next('expungeNotes', { delay: 1200, drop: 'after' });
    await phone.sync();
    await phone.sent();
    // The new note contains the list and not the word "one": nobody has written in the text, so
    // only what the waiting tasks need is made again.
    const list = `<qd-note>${taskGroupBlock('g')}</qd-note>`;
    await expect
      .poll(tasks, { timeout: 10_000 })
      .toEqual(isElsewhere ? [[list, 'Pack all', 'Buy the tickets']] : []);
  },
);

test('one broken connection holds up nobody', async () => {
  const { phone, notes, guid } = await setUp();
  // One request of each kind is lost before the service handles it. Both must be repeated soon by
  // themselves, as nothing here asks for a sync; hence the limit of 10 seconds.
  for (const method of ['updateNoteIfUsnMatches', 'taskCreate'])
    running.service.switches.next(method, { drop: 'before' });
  await phone.write(text('one', 'phone'));
  await phone.run(`taskCreate(container: "${guid}", label: "Pack", taskGroupNoteLevelID: "g")`);
  await until('the text arrives', () => notes()[0]!.content.includes('phone'), 10_000);
  const { TASK } = ClientVantleTypes.EntityType;
  await until('the task arrives', () => running.service.entities.list({ note: guid }, TASK).length, 10_000);
});

test('two people who write in one note at once end with two notes, each with all of one’s words', async () => {
  const { phone, tablet, notes, guid } = await setUp();
  for (let i = 0; i < 4; i++)
    for (const [who, device] of Object.entries({ phone, tablet })) {
      // Round i writes i + 1 lines, so the last one has "phone 0" to "phone 3". Neither device
      // reopens the note, so each goes on from its own text and conflicts with the other's again
      // and again. A copy for each conflict would leave far more than two notes.
      await device.write(text('one', ...Array.from({ length: i + 1 }, (_, line) => `${who} ${line}`)));
      await device.sync();
    }
  await until('all is there', () => JSON.stringify(notes()).match(/(phone|tablet) 3/g)?.length === 2);
  expect(notes()).toHaveLength(2);
  // Another device has touched the copy, so it stays as it is.
  const copy = notes().find((note) => note.guid !== guid)!.guid;
  const mine = notes().find(({ content }) => content.includes('phone 3'))!.guid;
  // The phone was first in each round, so its words have moved to the copy, and its later ones
  // have followed them there.
  expect(mine).toBe(copy);
  await tablet.sync();
  // Now the copy has a text that the phone hasn't seen. "phone 4" would otherwise go on in it; it
  // must find another place, so that "touched" and "tablet 3" both stay.
  await tablet.run(`noteSetContent(note: "${copy}", noteContent: "${text('touched')}")`);
  await until('it is touched', () => notes().some(({ content }) => content.includes('touched')));
  await phone.write(text('one', 'phone 4'));
  await phone.sync();
  await until('the words are there', () => JSON.stringify(notes()).includes('phone 4'));
  expect(JSON.stringify(notes())).toContain('touched');
  expect(JSON.stringify(notes())).toContain('tablet 3');
});

// Each case opens the copy to other people in a different way. After that it is no longer a
// private place where the phone may simply go on writing.
test.each<[string, (of: Awaited<ReturnType<typeof setUp>>, copy: string) => void]>([
  [
    'into a notebook that others may read',
    ({ library }, guid) => {
      const { guid: notebookGuid } = library.createNotebook({ seed: 'open', name: 'Open' });
      library.updateNote({ guid, notebookGuid });
    },
  ],
  [
    'to those who are invited to that',
    ({ id, library }, guid) => {
      const { accounts, people } = running.service;
      const desk = new Desk(library, accounts.byID(id)!, id, people, null);
      desk.shareNote(guid, people.ofEmail('guest@example.com').id, 0);
    },
  ],
  [
    'to its public address',
    ({ library }, guid) => library.commit(() => library.putNote({ ...library.note(guid), publicKey: 'key' })),
  ],
])('what is written on in a note doesn’t follow its copy %s', async (_, open) => {
  const all = await setUp();
  const { phone, tablet, notes, guid, library } = all;
  // The phone's text is there first, and the tablet's then takes its place in the note. The copy
  // therefore has the phone's text, which is why the phone's next words would normally go there.
  for (const device of [phone, tablet]) {
    await device.write(text(device === phone ? 'phone' : 'tablet'));
    await device.sync();
  }
  const copy = await until('there is a copy', () => notes().find((note) => note.guid !== guid));
  open(all, copy.guid);
  await phone.write(text('phone', 'private'));
  await phone.sync();
  const places = () => notes().map((note) => [note.content.includes('private'), note.notebookGuid]);
  // The private words must lie in a note of the default notebook. That the copy doesn't contain
  // them is checked apart, since they could be in two places.
  await expect.poll(places).toContainEqual([true, library.defaultNotebook.guid]);
  expect(library.note(copy.guid).content).not.toContain('private');
});

test('what others write in a copy stays, though a device reads the copy before and goes on in it after', async () => {
  const { phone, tablet, notes, guid, library } = await setUp();
  for (const device of [phone, tablet]) {
    await device.write(text(device === phone ? 'phone' : 'tablet'));
    await device.sync();
  }
  const copy = await until('there is a copy', () => notes().find((note) => note.guid !== guid));
  // Once the phone has got its answer about the copy, others write in it, and the phone hears of
  // that before it goes on. What it has just read is out of date, but a comparison with the newly
  // known state alone would not show that.
  const hasHappened = phone.onceAnswered(['getNoteWithResultSpec', copy.guid], () => {
    library.updateNote({ guid: copy.guid, content: text('phone', 'others') });
    return phone.refresh();
  });
  await phone.write(text('phone', 'mine'));
  await phone.sync();
  await until('all is there', () => JSON.stringify(notes()).includes('mine'));
  // Proves that the phone has read the copy and the change came in between. Without it, the test
  // could also pass on a way that never meets this moment.
  expect(hasHappened()).toBe(true);
  expect(library.note(copy.guid).content).toBe(text('phone', 'others'));
});

test('two colleagues who write by turns in a note of a space end with two notes', async () => {
  const people = [person(running), person(running)];
  // The id of the first person serves as the id of the business, too. The library of the business
  // is then found under the negative of it, as seen further down.
  const business = people[0]!.id;
  for (const { id } of people) joinBusiness(running.service.accounts, id, { id: business, name: 'Harbour' });
  const [ann, ben] = [await people[0]!.device(), await people[1]!.device()];
  const space = await ann.run('workspaceCreate(label: "Quay", type: OPEN, defaultRole: EDIT)');
  const note = await ann.run('noteCreate', { label: 'Plan', noteContent: text('one'), container: space });
  await ann.sync();
  await ann.sent();
  await ben.run(`workspaceJoin(workspace: "${space}")`);
  await until('the note is there', async () => {
    await ben.refresh();
    return ben.ask(`{ Note(id: "${note}") { id } }`).catch(() => null);
  });
  const write = async (turn: number) => {
    for (const device of [ann, ben]) {
      device.host.setOnline(false);
      const name = device === ann ? 'Ann' : 'Ben';
      // Each goes on from their own last text: in turn 0 that is "one", in turn 2 it is "Ann 2" or
      // "Ben 2". Neither has seen the other's words, so there is a conflict in each round.
      const prevNoteHash = md5(text(turn ? `${name} ${turn}` : 'one'));
      await device.run('noteSetContent', { note, noteContent: text(`${name} ${turn + 1}`), prevNoteHash });
    }
  };
  for (let turn = 0; turn < 4; turn++) {
    await write(turn);
    for (const device of [ann, ben]) {
      device.host.setOnline(true);
      await device.sync();
      await device.sent();
    }
  }
  const texts = () =>
    [...running.service.library(-business).table<ServiceNote>('note').values()].map(({ content }) => content);
  // Four rounds with a conflict in each, and still two notes with the last text of each person.
  // The following words have to find the copy that the earlier ones went to.
  expect(texts().sort()).toEqual([text('Ann 4'), text('Ben 4')]);
  // Their words don't wait for the list of new copies.
  running.service.switches.chance = (method) =>
    method === 'getFilteredSyncChunk' ? { status: 503 } : undefined;
  // A fifth round, for which the devices are only put online and not synced. The check asks that
  // both texts be there and leaves open whether further notes are.
  await write(4);
  for (const { host } of [ann, ben]) host.setOnline(true);
  await expect.poll(texts).toEqual(expect.arrayContaining([text('Ann 5'), text('Ben 5')]));
});

/**
 * One line for each item, with the tick as an attribute in front of the label. Two lists that
 * differ in a tick alone have the same words.
 */
const list = (...items: [string, boolean][]) =>
  text(...items.map(([label, isChecked]) => `<qd-todo checked="${isChecked}"/>${label}`));

/**
 * Chosen so that each text fits and the joined one doesn't: the two long lines have 500 letters
 * each, so that together they use up the limit before "one", "two" and the tags are counted.
 */
const most = 1000;
// The last column lists the notes that must remain. New lines at different places are joined into
// one note. Two changes of the same word can't be, and neither can a result that is too large, so
// there both versions are kept whole.
test.each([
  ['add lines to', ['tea', 'one', 'two'], ['one', 'two', 'jam'], [['tea', 'one', 'two', 'jam']]],
  [
    'change a word of',
    ['once', 'two'],
    ['only', 'two'],
    [
      ['once', 'two'],
      ['only', 'two'],
    ],
  ],
  [
    'write more than there is room for in',
    ['one', 'two', 'a'.repeat(most / 2)],
    ['b'.repeat(most / 2), 'one', 'two'],
    [
      ['b'.repeat(most / 2), 'one', 'two'],
      ['one', 'two', 'a'.repeat(most / 2)],
    ],
  ],
])('two people %s one note: all their words are there once', async (_, late, early, texts) => {
  const { phone, tablet, notes, id } = await setUp(text('one', 'two'));
  const { limits } = running.service.accounts.byID(id)!;
  running.service.accounts.update(id, { limits: { ...limits, noteSizeMax: most } });
  phone.host.setOnline(false);
  await phone.writeOn(text(...late));
  await tablet.writeOn(text(...early));
  await tablet.sync();
  await phone.sync();
  await until('all has arrived', () => notes().length === texts.length);
  const all = texts.map((lines) => text(...lines)).sort();
  await expect
    .poll(() =>
      notes()
        .map(({ content }) => content)
        .sort(),
    )
    .toEqual(all);
  await tablet.sync();
  expect(all).toContain((await phone.readText()).content);
  // Hash and text must agree on both devices, so that they go on from the same state and don't
  // start the next conflict by themselves.
  expect(await tablet.readText()).toEqual(await phone.readText());
});

test('words that the service has refused come with the next text, though others have written meanwhile', async () => {
  const { phone, tablet, notes } = await setUp();
  let isFull = true;
  running.service.switches.chance = (method) => {
    if (!isFull || method !== 'updateNoteIfUsnMatches') return undefined;
    isFull = false;
    const errorCode = QDRSErrorCode.QUOTA_REACHED;
    return { exception: new QDRSUserException({ errorCode, parameter: 'Accounting.uploadLimit' }) };
  };
  await phone.writeOn(text('one', 'refused'));
  // The phone shows the service's text again, while its editor still has "refused". That is the
  // state that the next write starts from.
  await until('it is refused', async () => (await phone.readText()).content === text('one'));
  phone.host.setOnline(false);
  await tablet.writeOn(text('one', 'tablet'));
  await tablet.sync();
  // The text before contains "refused", which the service has never had. A join that trusted it
  // would conclude that the others had deleted the word, and would drop it.
  await phone.writeOn(text('one', 'refused', 'phone'));
  await phone.sync();
  running.service.switches.chance = undefined;
  await until('all has arrived', () => /phone/.test(JSON.stringify(notes())));
  for (const word of ['refused', 'tablet']) expect(JSON.stringify(notes())).toContain(word);
});

test('two changes that wait while others write in the same lines are joined with them', async () => {
  const { phone, tablet, notes } = await setUp(text('one', 'two'));
  phone.host.setOnline(false);
  await phone.writeOn(text('one here', 'two'));
  // The second change starts from the result of the first, which the service doesn't know either.
  // When the first is joined with the tablet's words, the second has to be carried over to that
  // result: "so one here" from the one, "so two there" from the other.
  await phone.writeOn(text('one here', 'two there'));
  await tablet.writeOn(text('so one', 'so two'));
  await tablet.sync();
  await phone.sync();
  const all = () => notes().map(({ content }) => content);
  await expect.poll(all).toEqual([text('so one here', 'so two there')]);
});

test('words that come again, though they have been joined with others’, are there once', async () => {
  const { phone, tablet, notes } = await setUp();
  phone.host.setOnline(false);
  await phone.writeOn(text('one a'));
  await tablet.writeOn(text('one b'));
  await tablet.sync();
  await phone.sync();
  const all = () => notes().map(({ content }) => content);
  await expect.poll(all).toEqual([text('one a b')]);
  // The app ends before the journal is emptied.
  await phone.write(text('one a'), md5(text('one')), text('one'));
  await phone.sync();
  expect(all()).toEqual([text('one a b')]);
});

test.each([
  ['app', 'its text', []],
  ['browser', 'its text', []],
  ['browser', 'its text, joined with others’ words,', ['others’ words']],
])(
  'a line that goes on while the %s sends %s again, which is refused though it has arrived, is there once',
  async (who, _, others) => {
    const { phone, tablet, notes } = await setUp();
    await tablet.writeOn(text('one', ...others));
    await tablet.sync();
    await phone.sync();
    const { http } = phone.host;
    const { request } = http;
    // The data layer doesn't hear of that.
    if (who === 'browser') http.request = (asked) => request(asked).catch(() => request(asked));
    const exception = new QDRSUserException({ errorCode: QDRSErrorCode.QUOTA_REACHED });
    // Used up in this order: the first update is carried out and its answer is lost, the second is
    // refused after half a second. After that shift returns undefined, and updates pass.
    const troubles: Misfortune[] = [{ drop: 'after' }, { exception, delay: 500 }];
    running.service.switches.chance = (method) => {
      // Else the phone could hear in another way that its text has arrived.
      if (method === 'getFilteredSyncChunk') return { status: 503 };
      if (method !== 'updateNoteIfUsnMatches') return undefined;
      // At the first update the app loses its connection, so it is the app itself that sends the
      // text again once it is online. In the browser the repetition comes at once from the wrapped
      // request.
      if (troubles.length === 2 && who === 'app') phone.host.setOnline(false);
      return troubles.shift();
    };
    await phone.writeOn(text('new', 'one'));
    await until('it has arrived', () => notes()[0]!.content === text('new', 'one', ...others));
    // The line "new" goes on as "new line" while the phone doesn't know that "new" has arrived.
    // Taken as refused, "new" would look like somebody else's line, and both would stand in the
    // note.
    await phone.writeOn(text('new line', 'one'));
    phone.host.setOnline(true);
    await until('the rest has arrived', () => notes()[0]!.content.includes('line'));
    expect(notes().map(({ content }) => content)).toEqual([text('new line', 'one', ...others)]);
  },
);

test('a line that goes on while the text before it, which has arrived in a copy, is refused when sent again, is there', async () => {
  const { phone, notes, library, guid, id } = await setUp();
  const copy = library.keepBeside(library.note(guid), 'copy', id).guid;
  // The copy keeps "one", and the note itself gets other words. The phone still writes over "one",
  // so its text belongs in the copy.
  library.updateNote({ guid, content: text('others’ words') });
  await phone.sync();
  const { http } = phone.host;
  const { request } = http;
  // A browser repeats it by itself.
  http.request = (asked) => request(asked).catch(() => request(asked));
  const exception = new QDRSUserException({ errorCode: QDRSErrorCode.QUOTA_REACHED });
  const troubles: Misfortune[] = [{ drop: 'after' }, { exception }];
  running.service.switches.chance = (method) => {
    // No further copy can be created while the switch is set, so the text has to go to the one
    // that exists.
    if (method === 'createNote') return { status: 503 };
    return method === 'updateNoteIfUsnMatches' ? troubles.shift() : undefined;
  };
  await phone.write(text('one', 'new'));
  await until('it is refused', () => troubles.length === 0);
  await phone.assembled.accounts.current!.work.flush(500);
  await phone.write(text('one', 'new line'));
  running.service.switches.chance = undefined;
  await phone.sync();
  await phone.sent();
  // The note of the others is as they left it, the copy has the whole line, and there is no third
  // note. "new" has been continued there and not added a second time.
  expect(notes().map((note) => [note.guid, note.content])).toEqual([
    [guid, text('others’ words')],
    [copy, text('one', 'new line')],
  ]);
});

test('whoever writes in a list keeps what others tick there meanwhile, and no copy', async () => {
  const { phone, tablet, notes } = await setUp(list(['Milk', false], ['Tea', false]));
  await phone.write(list(['Milk', true], ['Tea', false]));
  await phone.sync();
  // Neither the first text nor the second has seen the tick, and it may be known here before the second is saved.
  tablet.host.setOnline(false);
  // The tablet's list has Milk without a tick, and so has the text that it started from. The
  // missing tick is therefore no change of the tablet's, and the one from the phone has to stay.
  await tablet.writeOn(list(['Bread', false], ['Milk', false], ['Tea', false]));
  await tablet.sync();
  const merged = list(['Bread', false], ['Milk', true], ['Tea', false]);
  await until('it is ticked', () => notes()[0]!.content === merged);
  await tablet.sync();
  expect((await tablet.readText()).content).toBe(merged);
  // The editor on the tablet still goes on from its own text and not from the joined one. Milk is
  // without a tick once more, which again must not be read as taking the tick away.
  await tablet.writeOn(list(['Bread', false], ['Jam', false], ['Milk', false], ['Tea', false]));
  await tablet.sync();
  const both = list(['Bread', false], ['Jam', false], ['Milk', true], ['Tea', false]);
  await until('it is still ticked', () => notes()[0]!.content === both);
  expect(notes()).toHaveLength(1);
});

const table = (...items: [string, boolean][]) =>
  text(`<table><tbody><tr><td>${list(...items)}</td></tr></tbody></table>`.replace(/<.?qd-note>/g, ''));

const tea: [string, boolean] = ['Tea', false];
// The list is written without the text before, the table with it. For the table, the others have
// also removed the line with tea, which must not come back along with the tick.
test.each([
  ['list', list, 'write', [tea]],
  ['table', table, 'writeOn', []],
] as const)(
  'a tick in a %s that others have changed and thrown away since brings it back, and makes no copy',
  async (_, lines, write, others) => {
    const { phone, tablet, notes, guid } = await setUp(lines(['Milk', false], tea));
    phone.host.setOnline(false);
    await phone[write](lines(['Milk', true], tea));
    // The expected result is the others' version with one difference, the tick at Milk. Bread,
    // which the phone has never seen, stays, and the note is out of the trash.
    const theirs = (isTicked: boolean) => lines(['Bread', false], ['Milk', isTicked], ...others);
    await tablet.write(theirs(false));
    await tablet.run(`noteDelete(note: "${guid}")`);
    await tablet.sync();
    await until('it is thrown away', () => notes().length === 0);
    await phone.sync();
    await until('it is back', () => notes().length);
    expect(notes().map(({ content }) => content)).toEqual([theirs(true)]);
  },
);

test('whoever only ticks lines in a list leaves what others have written there, and no copy', async () => {
  const egg: [string, boolean] = ['Egg', false];
  // Two lines have the same label, Egg. The phone ticks the first, and the tablet removes just
  // that one.
  const { phone, tablet, notes } = await setUp(list(egg, ['Milk', false], ['Tea', false], egg));
  phone.host.setOnline(false);
  await phone.writeOn(list(['Egg', true], ['Milk', true], ['Tea', false], egg));
  // Waits behind the first change and adds the tick at Tea. Both have to be applied to the
  // tablet's list, the second not only to the text that it was written over.
  await phone.writeOn(list(['Egg', true], ['Milk', true], ['Tea', true], egg));
  await tablet.write(list(['Bread', false], ['Milk', false], ['Tea', false], egg));
  await tablet.sync();
  await phone.sync();
  // Milk and Tea are ticked, and the Egg that is left isn't. A tick that was placed by the label
  // alone would have landed on the wrong line.
  const merged = list(['Bread', false], ['Milk', true], ['Tea', true], egg);
  await until('it is ticked', () => notes()[0]!.content === merged);
  expect(notes()).toHaveLength(1);
  expect((await phone.readText()).content).toBe(merged);
});
