/** What damaged files, old backups and a full disk do to the service, and that it goes on all the same. */
import fs, {
  appendFileSync,
  chmodSync,
  cpSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { md5 } from '../core/md5';
import { heirSeed } from '../protocol/ids';
import { TContactType } from '../protocol/service';
import { ClientVantleTypes } from '../protocol/vantle';
import { Service } from '.';
import type { UserRecord } from './accounts/accounts';
import { runCommand } from './commands/commands';
import { Desk } from './desk';
import { FileStore } from './files';
import { Journal } from './journal';
import { testService } from './testClient';
import { testDisk } from './testDisk';

/**
 * Each call makes a new folder, which is removed when the test ends, also if it fails.
 */
const folder = () => {
  const made = mkdtempSync(join(tmpdir(), 'accidents-'));
  onTestFinished(() => rmSync(made, { recursive: true, force: true }));
  return made;
};
/**
 * Keeps expected errors out of the output. The spy is returned for tests that check what was
 * logged.
 */
const quiet = () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  return log;
};

// Two lines of the log are spoiled between two starts. The numbers in them can't be read any more,
// yet they must not be given to a new account or conversation, or its owner would see what belongs
// to the earlier one.
test('after a damaged line, nobody gets the account or the conversation of somebody else', () => {
  quiet();
  const dataDir = folder();
  const before = new Service({ dataDir });
  const names = ['ann', 'ben', 'cora'];
  const [ann, ben, cora] = names.map((name) =>
    before.accounts.create({ email: `${name}@example.com`, password: 'secret1' }),
  );
  const say = (service: Service, body: string, from = ann!, to = ben!) =>
    service.messages.create(from, [{ type: TContactType.EMAIL, id: to.email }], { body }, false);
  before.library(cora!.id).createNote({ seed: 'd', title: 'Diary' });
  say(before, 'Hello Ben');
  say(before, 'Hello Cora', ben, cora);
  before.journal.close();
  const log = join(dataDir, 'changes.log');
  const bytes = readFileSync(log);
  // Offset 3 is the second letter of the table's name, so `users` becomes `uMers` and `messages`
  // becomes `mMssages`. Only the first place where the words occur is changed, and the length of
  // the file stays the same.
  for (const words of ['["users","1002"', '["messages","']) bytes[bytes.indexOf(words) + 3] = 0x4d;
  writeFileSync(log, bytes);

  const after = new Service({ dataDir });
  const emil = after.accounts.create({ email: 'emil@example.com', password: 'secret1' });
  // The diary is in Cora's library. An account that got her number would find it here.
  expect(after.library(emil.id).table('note').size).toBe(0);
  expect(after.accounts.byID(cora!.id)).toMatchObject({ email: 'cora@example.com' });
  say(after, 'For Emil alone', ann, emil);
  const heard = ({ messages }: { messages?: { body?: string }[] }) => messages!.map(({ body }) => body);
  // Cora would also read the message to Emil if the new conversation had taken the number of hers.
  expect(heard(after.messages.chunk(cora!, 0) as never)).toEqual(['Hello Cora']);
  // Everything else can still be read.
  expect(heard(after.messages.chunk(ann!, 0) as never)).toEqual(['For Emil alone']);
  after.journal.close();
});

test('an account is found by its present address alone, also after a change that failed, and after a restart', () => {
  const dataDir = folder();
  const { accounts, journal } = new Service({ dataDir });
  const [ann, ben] = ['ann', 'ben'].map((name) =>
    accounts.create({ email: `${name}@example.com`, password: null }),
  );
  accounts.update(ann!.id, { email: 'Ann@Example.org' });
  // Both changes are made before the error, so the commit has to take back the changed address and
  // the new account, and also what `find` knows about them.
  const failing = () =>
    journal.commit(() => {
      accounts.update(ann!.id, { email: 'ann@example.net' });
      accounts.create({ email: 'cora@example.com', password: null });
      throw new Error('no room');
    });
  expect(failing).toThrow('no room');
  // Removes the record directly in the journal, past `accounts`, and `find` must notice that too.
  journal.commit(() => journal.set('users', String(ben!.id), null));
  const names = ['ann', 'ann@example.com', 'ann@example.org', 'ann@example.net', 'ben', 'cora@example.com'];
  // In the order of `names`: the bare name and the present address lead to Ann, the latter
  // although it was saved with capitals. Her former address, the one from the failed commit, the
  // removed account and the one never completed lead to nobody.
  const found = [ann!.id, undefined, ann!.id, undefined, undefined, undefined];
  // The first round asks the running service, the second one a service that has read everything
  // from the folder again.
  for (const { accounts: present } of [{ accounts }, new Service({ dataDir })])
    expect(names.map((name) => present.find(name)?.id)).toEqual(found);
});

test('numbers that were given after a backup aren’t given again, also by who returns to it twice', () => {
  const [dataDir, backup] = [folder(), folder()];
  const given: number[] = [];
  // Opens the journal anew each time, so that the next number has to come from what is in the
  // folder and not from memory.
  const run = () => {
    const journal = new Journal(dataDir);
    for (let i = 0; i < 50; i++)
      journal.commit(() => {
        const id = journal.numbers.next();
        journal.set('people', String(id), {});
        given.push(id);
      });
    journal.close();
  };
  run();
  cpSync(dataDir, backup, { recursive: true });
  // Also if it was started again since the backup was made.
  run();
  for (let i = 0; i < 2; i++) {
    run();
    // Overwrites files of the same name and leaves others in the folder. The run after the first
    // return starts from records that know of 50 numbers, although 150 have been given.
    cpSync(backup, dataDir, { recursive: true });
  }
  // Four runs of 50 numbers each: one before the backup, one after it and two in the loop. A
  // number given twice would make the set smaller.
  expect(new Set(given).size).toBe(200);
});

test('on a full disk everybody goes on reading, also who signs in or opens what is shared, and nothing is half saved', async () => {
  const log = quiet();
  const disk = testDisk();
  onTestFinished(() => disk.end());
  const dataDir = folder();
  const running = await testService({ dataDir });
  const ann = await running.signIn();
  // Ben signs in once while there is room, so that his later sign-in on the full disk is to an
  // account that exists.
  await (await running.signIn('ben@example.com')).note('getSyncState');
  const { guid } = await ann.note('createNote', { note: { title: 'Tides' } });
  await ann.note('createOrUpdateSharedNotes', {
    request: {
      noteGuid: guid,
      recipientContacts: [{ type: TContactType.EMAIL, id: 'ben@example.com' }],
      privilege: 0,
    },
  });
  const create = (title: string) => ann.note('createNote', { note: { seed: title, title } });
  const { journal } = running.service;
  // The next start is that of a newer version.
  journal.commit(() => journal.set('limits', 'all', null));

  disk.isFull = true;
  // The second attempt shows that the first failure hasn't left the service in a state where it
  // accepts a note that it can't save. 507 is the HTTP status for insufficient storage.
  for (const title of ['Lost', 'Lost again']) await expect(create(title)).rejects.toThrow('507');
  expect(log.mock.calls.flat().join()).toMatch(/disk is full/);
  const upload = `${running.url}/utility/upload?noteID=${guid}&mime=text/plain`;
  const headers = { 'x-mono-authn-token': ann.token };
  expect((await fetch(upload, { method: 'POST', body: 'a file', headers })).status).toBe(507);
  // A refused upload must not leave the part that was written before the room ran out.
  expect(readdirSync(join(dataDir, 'files'))).toEqual([]);
  // The token has to work at once although it can't be written yet. The end of the test looks for
  // it after a restart.
  const ben = await running.signIn('ben@example.com');
  const { authenticationToken } = await ben.note('authenticateToNote', { guid: guid! });
  const shared = await running.withToken(authenticationToken!).note('getNoteWithResultSpec', { guid });
  expect(shared.title).toBe('Tides');
  // The damaged service starts, too.
  expect(new Service({ dataDir }).library(ann.id).note(guid).title).toBe('Tides');

  disk.isFull = false;
  await create('Kept');
  const parameters = { guid, toAddresses: ['dora@school.example'] };
  await ann.note('sendNoteByEmail', { parameters });
  await running.end();
  // The server ends before its journal is closed, and both happen before another service opens the
  // same folder.
  running.service.journal.close();
  const again = await testService({ dataDir });
  onTestFinished(() => again.end());
  const titles = [...again.service.library(ann.id).table<{ title: string }>('note').values()];
  // The refused notes must not come back from the log after the restart, and the one made once
  // there was room must be there.
  expect(titles.map(({ title }) => title)).toEqual(['Tides', 'Kept']);
  // A device that gets no answer asks again, and is told that the letter is sent.
  expect(again.service.mail).toMatchObject([parameters]);
  // The sign-in was written as soon as there was room.
  expect(again.service.accounts.userOfAccountToken(ben.token).email).toBe('ben@example.com');
});

// The task goes from the shared note to Ben's first copy and from there to a second one. A command
// that still uses the task's first ID has to reach the last copy, even though the copy in the
// middle is gone.
test('what is still done with a task of a note that its guest has moved home, and on from there, is in the last one alone after a restart', () => {
  const dataDir = folder();
  const before = new Service({ dataDir });
  const [ann, ben] = ['ann', 'ben'].map((name) =>
    before.accounts.create({ email: `${name}@example.com`, password: 'secret1' }),
  ) as [UserRecord, UserRecord];
  const [library, home] = [before.library(ann.id), before.library(ben.id)];
  const run = (service: Service, name: string, params: object) => {
    // The parameters serve as the mutation's ID, so the two copying commands count as different
    // ones: their notes differ.
    const request = { mutationID: JSON.stringify(params), name, params: { ...params }, timestamp: 1 };
    expect(runCommand(service, ben, { ...request, ids: { 'Task|': ['', 'task'] } }).error).toBeUndefined();
  };
  const { guid: note } = library.createNote({ title: 'Ferry' });
  new Desk(library, ann, ann.id, before.people, null).shareNote(note, before.people.ofUser(ben).id, 1);
  new Desk(library, ben, ben.id, before.people, { note }).acceptShare();
  run(before, 'taskCreate', { container: note, label: 'Pack', taskGroupNoteLevelID: 'g', noteLevelID: 'p' });
  // The seed is derived from the shared note's ID, which ties this copy to it. The last note gets
  // no such seed, so the way there is known from the copying alone.
  const { guid: moved } = home.createNote({ seed: md5(heirSeed(note)), title: 'Ferry' });
  const { guid: last } = home.createNote({ title: 'Ferry' });
  const copy = { taskGroupNoteLevelIDs: ['g'] };
  run(before, 'taskCopyIntoNote', { noteID: moved, sourceNoteID: note, ...copy });
  run(before, 'taskCopyIntoNote', { noteID: last, sourceNoteID: moved, ...copy });
  // The shared note is only made inactive and keeps its task, while the copy in the middle is
  // removed entirely. After the restart the way to the last task must not depend on it.
  library.updateNote({ guid: note, active: false });
  home.expungeNotes([moved]);
  before.journal.close();

  const after = new Service({ dataDir });
  run(after, 'taskUpdate', { task: 'task', label: 'Pack the tent' });
  const tasks = [note, last].map((id) =>
    after.entities.list({ note: id }, ClientVantleTypes.EntityType.TASK),
  );
  // The original keeps its old label. If the update had stopped there, or had gone to both, the
  // two lists would be different from these.
  expect(tasks).toMatchObject([[{ label: 'Pack' }], [{ label: 'Pack the tent' }]]);
  after.journal.close();
});

test('a log that can’t be written anew is used on, and leaves no half copy', () => {
  quiet();
  const disk = testDisk();
  onTestFinished(() => disk.end());
  const dataDir = folder();
  const journal = new Journal(dataDir);
  journal.commit(() => journal.set('notes', 'a', 'one'));
  disk.isFull = true;
  expect(() => journal.compact()).toThrow('ENOSPC');
  // The new copy is written under this name first. What is left of it after the failure has to be
  // deleted.
  expect(existsSync(join(dataDir, 'records.json.new'))).toBe(false);
  disk.isFull = false;
  // Shows that the failed attempt hasn't closed or replaced the log to which changes are appended.
  journal.commit(() => journal.set('notes', 'b', 'two'));
  journal.close();
  expect([...new Journal(dataDir).table('notes')]).toEqual([
    ['a', 'one'],
    ['b', 'two'],
  ]);
});

// The second value is added to the owner's user ID: 0 makes the process the owner of the folder, 1
// makes it somebody else.
test.each([
  ['its owner alone can open it', 0, 0o700],
  ['somebody else leaves its rights as they are', 1, 0o770],
])('in a folder that was used before, %s', (_, stranger, rights) => {
  const dataDir = folder();
  new Journal(dataDir).close();
  // The first journal has made the folder. Its rights are widened now, so that the next start
  // finds one that others can open.
  chmodSync(dataDir, 0o770);
  // Pretends to be another user, so the test needs no second account on the machine.
  const user = vi.spyOn(process, 'getuid').mockReturnValue(statSync(dataDir).uid + stranger);
  onTestFinished(() => user.mockRestore());
  new Journal(dataDir).close();
  // The mode also holds the kind of file. For a folder, 0o40700 & 0o777 leaves 0o700.
  expect(statSync(dataDir).mode & 0o777).toBe(rights);
});

test('damaged lines are kept once, however often the service starts on a full disk', () => {
  quiet();
  const disk = testDisk();
  onTestFinished(() => disk.end());
  const dataDir = folder();
  const log = join(dataDir, 'changes.log');
  new Journal(dataDir).close();
  const damage = (words: string) => appendFileSync(log, `0 [${words}]\n`);
  // Reading throws if `damaged.log` is missing, so each start also has to leave that file there,
  // if only an empty one.
  const start = () => {
    new Journal(dataDir).close();
    return readFileSync(join(dataDir, 'damaged.log'), 'utf8');
  };
  damage('one');
  disk.isFull = true;
  // Nothing can be saved yet. The damaged line must stay in the log, because a later start with
  // room still has to keep it.
  expect([start(), start()]).toEqual(['', '']);
  disk.isFull = false;
  // There is room for the lines, but not for all records.
  const copying = vi.spyOn(Journal.prototype as unknown as { writeAll(): number }, 'writeAll');
  onTestFinished(() => copying.mockRestore());
  copying.mockImplementation(() => {
    throw new Error('ENOSPC');
  });
  // As the records can't be written anew, the line is still in the log at the second start. It
  // must be recognised as already kept and not be added again.
  expect([start(), start()]).toEqual(['0 [one]\n', '0 [one]\n']);
  damage('two');
  // The log now has both lines, of which only the second is new.
  expect([start(), start()]).toEqual(['0 [one]\n0 [two]\n', '0 [one]\n0 [two]\n']);
});

test('a file is on the disk before it has its name, and an incomplete one is whole once somebody adds it again', () => {
  const dataDir = folder();
  const files = new FileStore(dataDir);
  const data = Buffer.from('a picture');
  const path = join(dataDir, md5(data));
  const namedBefore: boolean[] = [];
  // Stands in for the real sync and notes whether the final name exists at that moment. The single
  // `false` expected below means one sync, made before the file gets its name.
  const sync = vi.spyOn(fs, 'fsyncSync').mockImplementation(() => void namedBefore.push(existsSync(path)));
  onTestFinished(() => sync.mockRestore());
  files.write(data);
  expect(namedBefore).toEqual([false]);
  // Leaves 4 of the 9 bytes under the right name. The next `write` can't be content that the name
  // exists: it has to find that the file is incomplete and replace it.
  writeFileSync(path, data.subarray(0, 4));
  expect(files.read(files.write(data))).toEqual(data);
});

test('a file goes with the last note that has it', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  const { id } = await running.signIn();
  const { service, dataDir } = running;
  const library = service.library(id);
  const data = new TextEncoder().encode('my diagnosis');
  // Both notes get the same bytes. Files are named by their content, so there is one file for the
  // two of them.
  const [one, two] = ['one', 'two'].map((seed) => {
    const { guid } = library.createNote({ seed, title: seed });
    library.addResource({ noteGuid: guid, data, mime: 'text/plain', attributes: {} });
    return guid;
  });
  // Writing the same data again returns the name that it already has, which tells where to look.
  const path = join(dataDir, 'files', service.files.write(data));
  library.expungeNotes([one!]);
  // Removal may come some time after the note is gone. Without this wait, the check could pass
  // before a wrong removal had happened.
  await new Promise((done) => setTimeout(done, 1500));
  expect(existsSync(path)).toBe(true);
  library.expungeNotes([two!]);
  // Here the removal is expected, so the test asks repeatedly for up to five seconds and goes on
  // as soon as the file is gone.
  await expect.poll(() => existsSync(path), { timeout: 5000 }).toBe(false);
});
