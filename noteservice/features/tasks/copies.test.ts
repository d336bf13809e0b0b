/** What becomes of a task in the copy that a conflict has made, when the original changes. */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { md5 } from '../../../core/md5';
import { heirSeed } from '../../../protocol/ids';
import { ClientVantleTypes } from '../../../protocol/vantle';
import { taskGroupBlock } from '../../../qdml';
import type { UserRecord } from '../../accounts/accounts';
import { joinBusiness } from '../../accounts/business';
import { runCommand } from '../../commands/commands';
import { Desk } from '../../desk';
import type { Library } from '../../library';
import { type TestService, testService } from '../../testClient';

const { NOTE, REMINDER, TASK } = ClientVantleTypes.EntityType;
/**
 * One service serves all tests here, so notes, accounts and records of earlier tests remain. Each
 * test must work with users and ids of its own.
 */
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/**
 * Commands carry this time unless a test passes another, while taskCopyIntoNote stamps the copy
 * with the service's own clock. A change that is to look later than the copy needs service.now() +
 * 60_000 instead.
 */
const BEFORE = 1000;
const DUE = 5000;
/**
 * The group id g is the one that conflict() puts its task into. A text without this block doesn't
 * show that list, however many tasks the note still has.
 */
const WITH_LIST = `<qd-note>${taskGroupBlock('g')}</qd-note>`;
let people = 0;
const newUser = () =>
  running.service.accounts.create({ email: `copies${++people}@example.com`, password: 'secret1' });
/**
 * Goes into each id, since the same user often runs the same command twice in a test.
 */
let runs = 0;
/**
 * Hands back the error instead of throwing it, for tests in which a refusal is the expected
 * answer. The one id serves both as mutationID and as the id of a task or reminder that the
 * command makes, so callers know it without reading the result.
 */
function answerTo(user: UserRecord, name: string, params: object, timestamp = BEFORE) {
  const id = `${name} ${user.id} ${++runs}`;
  const ids = { 'Task|': ['', id], 'Reminder|': ['', id] };
  const request = { mutationID: id, name, params: { ...params }, timestamp, ids };
  return { id, error: runCommand(running.service, user, request).error };
}
/** Returns the id of what the command has made. */
function runAs(...command: Parameters<typeof answerTo>): string {
  const { id, error } = answerTo(...command);
  // Makes each call of runAs a check as well: a command that is refused ends the test here, even
  // if the task was kept.
  expect(error).toBeUndefined();
  return id;
}
/** A note whose text no longer shows its task "task" of the group g, and the copy whose text does. */
function conflict() {
  const { service } = running;
  const user = newUser();
  const library = service.library(user.id);
  const note = (title: string) =>
    library.createNote({ seed: title, title, content: '<qd-note></qd-note>' }).guid;
  const [original, copy, other] = [note('Original'), note('Copy'), note('Other')];
  const run = (name: string, params: object, timestamp?: number) => runAs(user, name, params, timestamp);
  // Label and due date are the same for each task made here. Expectations such as the label Pack,
  // or a date counted from DUE, rely on that.
  const create = (container: string, taskGroupNoteLevelID: string) =>
    run('taskCreate', { container, taskGroupNoteLevelID, label: 'Pack', dueDate: DUE });
  const task = create(original, 'g');
  // Returned as well, so that a test can ask for the same copying a second time.
  const copyTasks = () =>
    run('taskCopyIntoNote', { noteID: copy, sourceNoteID: original, taskGroupNoteLevelIDs: ['g'] });
  // From here on the original and the copy each have one task, with different ids. The command
  // also records the copy under the original's id in COPIES, which is how later changes of the
  // original find their way to it.
  copyTasks();
  const tasks = () => service.entities.list({ note: copy }, TASK);
  const reminders = () => service.entities.list({ note: copy }, REMINDER);
  return {
    library,
    original,
    copy,
    other,
    task,
    copied: tasks()[0]!.ref.id,
    run,
    create,
    copyTasks,
    tasks,
    reminders,
  };
}

// Each row gives the change made to the original's task, then what the copied task and its
// reminder must look like. In the first row the reminder stands at 4990 for a due date of 5000.
// The date moves to 5100, and the reminder must keep its distance of 10 and go to 5090.
test.each([
  ['moves with the due date', { dueDate: DUE + 100 }, { dueDate: DUE + 100 }, { reminderDate: DUE + 90 }],
  ['falls silent with the task', { status: 'completed' }, { status: 'completed' }, { status: 'muted' }],
  // Another user has put it there since, and counts on the date.
  [
    'keeps its due date',
    { dueDate: null, label: 'Go' },
    { dueDate: DUE, label: 'Go' },
    { reminderDate: DUE - 10 },
  ],
])('a reminder in the copy %s after a late change', (_name, change, task, reminder) => {
  const { run, copied, task: id, tasks, reminders } = conflict();
  const reminderDateUIOption = 'relative_to_due';
  // The reminder belongs to the copied task and the change below to the original. The reminder can
  // therefore only move or fall silent through what is carried over to the copy.
  run('reminderCreate', { source: copied, reminderDate: DUE - 10, reminderDateUIOption });
  run('taskUpdate', { task: id, ...change });
  expect(tasks()).toMatchObject([task]);
  expect(reminders()).toMatchObject([reminder]);
});

test('a reminder stays silent while the copy is in the trash, whatever comes late', () => {
  const { run, copy, library, copied, task, reminders } = conflict();
  run('reminderCreate', { source: copied, reminderDate: DUE });
  run('taskUpdate', { task, status: 'completed' });
  library.updateNote({ guid: copy, active: false });
  run('taskNoteMoveToTrash', { noteID: copy });
  // Reopening the task would wake its reminder if the copy weren't in the trash. The new status
  // must reach the copied task all the same, because taskNoteMoveFromTrash works out the
  // reminder's status from it, and the last line expects active.
  run('taskUpdate', { task, status: 'open' });
  expect(reminders()).toMatchObject([{ status: 'muted' }]);
  library.updateNote({ guid: copy, active: true });
  run('taskNoteMoveFromTrash', { noteID: copy });
  expect(reminders()).toMatchObject([{ status: 'active' }]);
});

test('what is written in an editor that still shows the task reaches the copy, whatever the clocks say', () => {
  const { run, task, tasks } = conflict();
  // A minute ahead of the service, so by its time the change comes after the copy was made. Both
  // updates below use it and differ only in label and sourceOfChange: the one from the editor is
  // carried over, the one with an empty source isn't.
  const later = running.service.now() + 60_000;
  run('taskUpdate', { task, label: 'Pack the tent', sourceOfChange: 'editor' }, later);
  expect(tasks()).toMatchObject([{ label: 'Pack the tent' }]);
  run('taskUpdate', { task, label: 'From a list', sourceOfChange: '' }, later);
  expect(tasks()).toMatchObject([{ label: 'Pack the tent' }]);
});

test('late words for a task that was reworded in the copy stand beside it there', () => {
  const { run, task, copied, tasks } = conflict();
  run('taskUpdate', { task: copied, label: 'Pack the tent' });
  // Two late changes in a row, but only one more task may come of them: the second label has to
  // replace the first beside the copy's own words, not add a third task.
  for (const label of ['Pack so', 'Pack socks']) run('taskUpdate', { task, label });
  expect(tasks().map(({ label }) => label)).toEqual(['Pack the tent', 'Pack socks']);
  // The two need different noteLevelIDs, because dropEarlier, for one, tells tasks of a note apart
  // by that id alone.
  expect(new Set(tasks().map(({ noteLevelID }) => noteLevelID)).size).toBe(2);
});

test('a task that comes late into a group of the copy is shown there', () => {
  const { run, create, original, other, tasks } = conflict();
  // Neither task is in the copy yet, as only group g was copied. They come into g by the two ways
  // there are: taskMove from another note, and taskUpdate with a new group inside the original.
  // The count goes from 1 to 2 to 3.
  const [fromNote, fromGroup] = [create(other, 'x'), create(original, 'x')];
  run('taskMove', { task: fromNote, destNoteID: original, destTaskGroupNoteLevelID: 'g' });
  expect(tasks()).toHaveLength(2);
  run('taskUpdate', { task: fromGroup, taskGroupNoteLevelID: 'g' });
  expect(tasks()).toHaveLength(3);
});

test('a task that is moved from the copy back into the original does not stay in the copy', () => {
  const { run, original, copied, tasks } = conflict();
  // taskMove hands moved tasks on to the copies of the target note, and the copy is one of them.
  // It passes the old note's id along, and the task must not come straight back to where it was
  // taken from.
  run('taskMove', { task: copied, destNoteID: original, destTaskGroupNoteLevelID: 'g' });
  expect(tasks()).toEqual([]);
});

test('a late change leaves the copied task alone once it lies in a note that its writer may not change', () => {
  const { run, task, tasks } = conflict();
  const { service } = running;
  // A second call of conflict() makes another user, so this note is closed to the first one.
  const note = conflict().other;
  const fields = { ...tasks()[0]!, parentEntity: { id: note, type: NOTE } };
  // Put there directly, since taskMove would call needEditable for a note that this user can't
  // change. The id stays the same, so the record of the copy still leads to the task.
  service.entities.put(fields, { note });
  run('taskUpdate', { task, label: 'Go' });
  expect(service.entities.get(fields.ref)).toMatchObject({ label: 'Pack' });
});

// The text that was written over the copied one may have lost the whole group: the copy is there to keep it.
test('a task stays in the copy when the original is deleted, until somebody deletes it there', () => {
  const { run, copyTasks, task, copied, tasks } = conflict();
  run('taskDelete', { task });
  expect(tasks()).toHaveLength(1);
  run('taskDelete', { task: copied });
  // Copying again must not bring back what was deleted in the copy. The command finds its earlier
  // record for this note and replaces it, so the copy isn't listed twice.
  copyTasks();
  expect(tasks()).toEqual([]);
});

/**
 * Only sends the invitation. Privilege 0 lets the guest read, as the tests of guests who may only
 * read use it, and 1 lets them change the note.
 */
function invite(library: Library, note: string, guest = newUser(), privilege = 0) {
  // Renamed because people is the counter for the e-mail addresses in this module.
  const { accounts, people: all } = running.service;
  const owner = accounts.byID(library.owner)!;
  new Desk(library, owner, owner.id, all, null).shareNote(note, all.ofUser(guest).id, privilege);
}
/** Returns the guest. */
function shareAlone(library: Library, note: string, guest = newUser(), privilege = 0) {
  const { people: all } = running.service;
  invite(library, note, guest, privilege);
  // The guest's desk is opened for this one note. Without this step they would only be invited,
  // which is a case of its own in the table below.
  new Desk(library, guest, guest.id, all, { note }).acceptShare();
  return guest;
}

/** What takes the note's place has this id. */
const heirIn = (library: Library, note: string) =>
  library.createNote({ seed: md5(heirSeed(note)), title: 'Heir' }).guid;
// A row prepares who can read what and may return the note to look at; with undefined it is the
// copy. Then the writer adds a task to the original. A count of 1 means that only the task copied
// at first is there, 2 that the late one has come too. The last entry is the error type that the
// writer must get, if any.
test.each<[string, (all: ReturnType<typeof conflict>) => string | undefined, number, string?]>([
  ['who can’t read the note don’t get', ({ library, copy }) => void shareAlone(library, copy), 1],
  ['who haven’t opened it yet don’t get', ({ library, copy }) => void invite(library, copy), 1],
  [
    'at its public address don’t get',
    ({ library, copy }) =>
      void library.commit(() => library.putNote({ ...library.note(copy), publicKey: 'key' })),
    1,
  ],
  [
    'who may join its notebook as colleagues don’t get',
    ({ library, original, run }) => {
      const { service } = running;
      const { accounts, people: all } = service;
      for (const { id } of [newUser(), accounts.byID(library.owner)!])
        joinBusiness(accounts, id, { id: 7, name: 'Harbour Works' });
      const owner = accounts.byID(library.owner)!;
      // The business has a library of its own under this id. The copy has to lie there, in a
      // published notebook, for colleagues to be able to join it. None has joined yet, and still
      // the late task must stay out.
      const { vaultUserID } = owner.business!;
      const work = new Desk(service.library(vaultUserID), owner, vaultUserID, all, null);
      const { guid } = work.createNotebook({ name: 'Open' });
      work.updateNotebook({ guid: guid!, published: true });
      const { guid: noteID } = work.createNote({ title: 'Copy', notebookGuid: guid! });
      run('taskCopyIntoNote', { noteID, sourceNoteID: original, taskGroupNoteLevelIDs: ['g'] });
      return noteID;
    },
    1,
  ],
  [
    'who can also read the note get',
    ({ library, original, copy }) => void shareAlone(library, copy, shareAlone(library, original)),
    2,
  ],
  [
    'who could read the note until it was deleted get',
    ({ library, original, copy }) => {
      // The inner call returns its guest, so the same person reads both notes. Two separate calls
      // would make two guests, one of whom reads the copy without ever having read the original.
      shareAlone(library, copy, shareAlone(library, original));
      library.expungeNotes([original]);
    },
    2,
  ],
  [
    // The answer makes the device keep it in a note of the user's own.
    'who had never read the deleted note don’t get',
    ({ library, original, copy }) => {
      // This guest reads the copy alone, so the task may not go there. With no copy left that
      // shows it, answerLate returns goneAnswer.
      shareAlone(library, copy);
      library.expungeNotes([original]);
    },
    1,
    'QDRSNotFoundException',
  ],
  [
    // The same answer: nobody sees what only lies in the trash.
    'who find it in the trash alone get',
    ({ library, original, copy }) => {
      // The task does reach the copy, hence the count of 2. But answerLate passes over notes that
      // are deleted, and so it still answers as if nothing showed the task.
      library.updateNote({ guid: copy, active: false });
      library.expungeNotes([original]);
    },
    2,
    'QDRSNotFoundException',
  ],
  [
    'to whom its writer has moved the note get',
    ({ library, original, run }) => {
      const { library: others } = conflict();
      const noteID = heirIn(others, original);
      // The writer is the guest here and needs privilege 1, because taskCopyIntoNote calls
      // needEditable for the note it copies into.
      shareAlone(others, noteID, running.service.accounts.byID(library.owner), 1);
      run('taskCopyIntoNote', { noteID, sourceNoteID: original, taskGroupNoteLevelIDs: ['g'] });
      library.expungeNotes([original]);
      return noteID;
    },
    2,
  ],
])('readers of a copy %s a task that comes into the list later', (_, happen, count, refusal) => {
  const all = conflict();
  const { library, original, copy } = all;
  const note = happen(all) ?? copy;
  const task = { container: original, taskGroupNoteLevelID: 'g', label: 'Call the doctor' };
  // Uses answerTo, as runAs would fail in the rows that expect a refusal.
  const { error } = answerTo(running.service.accounts.byID(library.owner)!, 'taskCreate', task);
  expect([running.service.entities.list({ note }, TASK).length, error?.errorType]).toEqual([count, refusal]);
});

test('what a guest adds who may only read goes to the note of their own that takes its place, and to no other copy that is shared', () => {
  const { library, original } = conflict();
  const guest = shareAlone(library, original);
  const own = running.service.library(guest.id);
  // Both notes are the guest's own, hold a copy and are shared with one more person each. They
  // differ in that the first has the id of the original's heir.
  const notes = [heirIn(own, original), own.createNote({ title: 'For Ben' }).guid];
  for (const noteID of notes) {
    runAs(guest, 'taskCopyIntoNote', { noteID, sourceNoteID: original, taskGroupNoteLevelIDs: ['g'] });
    shareAlone(own, noteID);
  }
  runAs(guest, 'taskCreate', { container: original, taskGroupNoteLevelID: 'g', label: 'Pack socks' });
  const counts = notes.map((note) => running.service.entities.list({ note }, TASK).length);
  // Each note has the task Pack from the copying. Pack socks comes only to the heir, which makes 2
  // and 1.
  expect(counts).toEqual([2, 1]);
});

test('new words of a guest who may only read are in the note of their own, though that was made before the task', () => {
  const { library, original, create } = conflict();
  const guest = shareAlone(library, original);
  const noteID = heirIn(running.service.library(guest.id), original);
  runAs(guest, 'taskCopyIntoNote', { noteID, sourceNoteID: original, taskGroupNoteLevelIDs: ['g'] });
  // The task is made by the owner after the guest's note was filled, so the guest's update is the
  // first thing to bring it there. The pattern below also fixes the number at two: the owner's
  // wording mustn't lie there as a third task.
  runAs(guest, 'taskUpdate', { task: create(original, 'g'), label: 'Pack socks' });
  expect(running.service.entities.list({ note: noteID }, TASK)).toMatchObject([{}, { label: 'Pack socks' }]);
});

/** The note is shared alone, and each reader has a copy of their own. */
function copyForEach({ library, original, copy }: ReturnType<typeof conflict>): void {
  const { service } = running;
  const guest = shareAlone(library, original);
  // Both copies name the original as their source, the owner's and the guest's. The copy from
  // conflict() doesn't do so by itself.
  const attributes = { conflictSourceNoteGuid: original };
  library.updateNote({ guid: copy, attributes });
  const { guid: own } = service.library(guest.id).createNote({ title: 'Copy', attributes });
  runAs(guest, 'taskCopyIntoNote', { noteID: own, sourceNoteID: original, taskGroupNoteLevelIDs: ['g'] });
}
// The last entry is the inNote that the original's task must have once the list is gone from the
// original's text. Only the first row, in which the owner alone has both notes and the copy is
// complete, expects false.
test.each<[string, (of: ReturnType<typeof conflict>) => void, boolean]>([
  ['isn’t listed in the note', () => {}, false],
  [
    'stays listed there while the copy lies in the trash',
    ({ library, copy }) => library.updateNote({ guid: copy, active: false }),
    true,
  ],
  [
    'stays listed there while the note is shared without the copy',
    ({ library, original }) => void shareAlone(library, original),
    true,
  ],
  [
    'stays listed there while others can read the copy',
    ({ library, copy }) => void shareAlone(library, copy),
    true,
  ],
  [
    'stays listed there while others are invited to the copy',
    ({ library, copy }) => invite(library, copy),
    true,
  ],
  [
    'stays listed there with words that the copy hasn’t got',
    ({ library, original, run, task }) => {
      // The original shows the list while the label changes, so the new words stay with it. They
      // would be seen nowhere if the task stopped being listed when the text is replaced below.
      library.updateNote({ guid: original, content: WITH_LIST });
      run('taskUpdate', { task, label: 'Pack socks' });
    },
    true,
  ],
  [
    'stays listed there if five later copies lack it',
    ({ library, original, run }) => {
      // Each of these names the original as its source but takes only group x, so none of them has
      // the task of group g.
      for (let i = 0; i < 5; i++) {
        const attributes = { conflictSourceNoteGuid: original };
        const { guid: noteID } = library.createNote({ title: 'Copy', attributes });
        run('taskCopyIntoNote', { noteID, sourceNoteID: original, taskGroupNoteLevelIDs: ['x'] });
      }
    },
    true,
  ],
])('a task whose list stands only in a copy %s', (_, happen, inNote) => {
  const all = conflict();
  const { library, copy, original } = all;
  // Must run before the next two updates, because the original's new text is what decides whether
  // the task stays listed.
  happen(all);
  library.updateNote({ guid: copy, attributes: { conflictSourceNoteGuid: original } });
  library.updateNote({ guid: original, content: '<qd-note>Other words</qd-note>' });
  const tasks = () => running.service.entities.list({ note: original }, TASK);
  expect(tasks()).toMatchObject([{ inNote }]);
  // What comes late is seen, even when the copy is gone.
  library.updateNote({ guid: copy, active: false });
  // For a task that isn't inNote, taskUpdate looks for a commonStandIn and lists the task again if
  // there is none. In the first row this turns false into true; in the others it stays true.
  all.run('taskUpdate', { task: all.task, label: 'Pack the tent' });
  expect(tasks()).toMatchObject([{ inNote: true, label: 'Pack the tent' }]);
});

test('of a note that is shared alone, only tasks that each reader has in a copy aren’t listed any more', () => {
  const all = conflict();
  const { library, original, task, run, create } = all;
  // Both tasks end up in both copies. The first will have a reminder and the second won't, and
  // that alone decides which stays listed.
  const [ringing, late] = [task, create(original, 'g')];
  run('reminderCreate', { source: ringing, reminderDate: DUE });
  const { service } = running;
  copyForEach(all);
  library.updateNote({ guid: original, content: '<qd-note>Other words</qd-note>' });
  const listed = () => service.entities.list({ note: original }, TASK).filter(({ inNote }) => inNote);
  // It rings once for both, and both can change that.
  expect(listed()).toMatchObject([{ ref: { id: ringing } }]);
  expect(service.entities.list({ note: original }, REMINDER)).toHaveLength(1);
  // The guest's copy doesn't get these words.
  run('taskUpdate', { task: late, label: 'Pack socks' });
  // The owner's new words reach only the owner's copy, so the two readers no longer have the same
  // task and it must be listed again.
  expect(listed()).toMatchObject([{}, { label: 'Pack socks' }]);
});

test('a list that comes back into its note brings no reminder of a stranger', () => {
  const all = conflict();
  copyForEach(all);
  const { library, original } = all;
  library.updateNote({ guid: original, content: '<qd-note>Other words</qd-note>' });
  const { other: note, run } = conflict();
  const { entities } = running.service;
  // Whoever makes a task chooses its id, even one that a missing id could be taken for.
  const ref = { id: 'undefined', type: TASK };
  // Put in directly to choose the id, which is what a missing id turns into when it is made a
  // string. A lookup that did so would find this user's task and its reminder.
  entities.put({ ref, parentEntity: { id: note, type: NOTE }, inNote: true }, { note });
  run('reminderCreate', { source: ref.id, reminderDate: DUE });
  library.updateNote({ guid: original, content: WITH_LIST });
  expect(entities.list({ note: original }, REMINDER)).toEqual([]);
});

test('a list that is pasted back from a copy rings once, though the copy is thrown away', () => {
  const { library, original, copy, task, run } = conflict();
  // Both calls use the noteLevelID r but make reminders with different ids. The shared r is what
  // marks them as the same reminder.
  const remind = () => run('reminderCreate', { source: task, reminderDate: DUE, noteLevelID: 'r' });
  remind();
  library.updateNote({ guid: copy, attributes: { conflictSourceNoteGuid: original } });
  library.updateNote({ guid: original, content: '<qd-note>Other words</qd-note>' });
  const reminders = () => running.service.entities.list({ note: original }, REMINDER);
  expect(reminders()).toEqual([]);
  remind();
  library.updateNote({ guid: copy, active: false });
  // The list is back in the original while its copy lies in the trash. Exactly one reminder must
  // return, active and attached to the original's task, not the muted state of the copy and not
  // one for each call.
  library.updateNote({ guid: original, content: WITH_LIST });
  expect(reminders()).toMatchObject([{ status: 'active', parentEntity: { id: task } }]);
});

test('a text that goes on from a deleted note has its tasks with their reminders, and what came after the deletion', () => {
  const { library, original, other, task, run, create } = conflict();
  // The noteLevelID is needed further down: editableReminders uses it to find the reminder's
  // counterpart in the other note.
  const reminder = run('reminderCreate', { source: task, reminderDate: DUE, noteLevelID: 'r' });
  // Mutes the original's reminder. The one in the new note must be active nevertheless, as that
  // note isn't in the trash.
  run('taskNoteMoveToTrash', { noteID: original });
  library.expungeNotes([original]);
  // Made for a note that no longer exists, yet runAs expects no error: the copy from conflict()
  // still shows the task, so answerLate has nothing to refuse.
  create(original, 'g');
  run('taskCopyIntoNote', { noteID: other, sourceNoteID: original, taskGroupNoteLevelIDs: ['g'] });
  const { entities } = running.service;
  expect(entities.list({ note: other }, TASK)).toHaveLength(2);
  expect(entities.list({ note: other }, REMINDER)).toMatchObject([{ reminderDate: DUE, status: 'active' }]);
  // The id is still that of the original's reminder, the only one the device knows. The change
  // must arrive at the reminder in the other note.
  run('reminderUpdate', { reminder, reminderDate: BEFORE });
  expect(entities.list({ note: other }, REMINDER)).toMatchObject([{ reminderDate: BEFORE }]);
  run('reminderDelete', { reminder });
  expect(entities.list({ note: other }, REMINDER)).toEqual([]);
  // The device hasn't heard of that yet.
  run('taskUpdate', { task, label: 'Pack the tent' }, running.service.now() + 60_000);
  expect(entities.list({ note: other }, TASK)).toMatchObject([{ label: 'Pack the tent' }, {}]);
});

test('what comes late for a deleted note isn’t held up by each reader of its copy', () => {
  const { library, original, copy, task, run } = conflict();
  for (let i = 0; i < 50; i++) shareAlone(library, copy, shareAlone(library, original));
  library.expungeNotes([original]);
  const lookThroughAll = vi.spyOn(running.service.accounts, 'all');
  run('taskUpdate', { task, label: 'Pack the tent' });
  // Read before mockRestore, which also clears the recorded calls. Restoring comes before the
  // expectation, so a failure doesn't leave the spy on the shared service.
  const count = lookThroughAll.mock.calls.length;
  lookThroughAll.mockRestore();
  // There are 50 readers, so one look through all accounts for each of them would reach the limit.
  expect(count).toBeLessThan(50);
});

test('new words for a task that was moved on hundreds of times are soon in the last note', () => {
  const { library, original, task, run } = conflict();
  const notes = [original];
  for (let i = 0; i < 300; i++) {
    const sourceNoteID = notes.at(-1)!;
    // Each note is the heir of the one before and copies its tasks from there. The 300 rounds give
    // 301 notes in a chain, of which only the last survives.
    notes.push(heirIn(library, sourceNoteID));
    run('taskCopyIntoNote', { noteID: notes.at(-1), sourceNoteID, taskGroupNoteLevelIDs: ['g'] });
  }
  const last = notes.pop()!;
  library.expungeNotes(notes);
  const begun = performance.now();
  // Names the very first task, so the words have to follow the whole chain. Only this command is
  // timed, not the building of the chain.
  run('taskUpdate', { task, label: 'Pack the tent' });
  expect(performance.now() - begun).toBeLessThan(1000);
  const labels = running.service.entities.list({ note: last }, TASK).map(({ label }) => label);
  expect(labels).toContain('Pack the tent');
});

test('copies of copies don’t double the tasks for ever', () => {
  const { service } = running;
  const user = service.accounts.create({ email: 'doubling@example.com', password: 'secret1' });
  const library = service.library(user.id);
  const notes = Array.from({ length: 12 }, (_, i) => library.createNote({ title: `${i}` }).guid);
  // Unlike runAs it ignores errors, because checkCount may refuse a copying that would go beyond
  // 5000 tasks.
  const run = (name: string, params: object) =>
    runCommand(service, user, {
      mutationID: `${name} ${Math.random()}`,
      name,
      params: { ...params },
      timestamp: 1,
      ids: {},
    });
  const tasks = Array.from({ length: 9 }, (_, i) => ({ id: `doubled ${i}`, taskGroupNoteLevelID: 'g' }));
  run('taskImportIntoNote', { noteID: notes[0], taskGroupNoteLevelIDs: ['g'], tasks });
  // Every note copies from all notes before it. If each copied task counted as new, the notes
  // would have 9, 9, 18, 36 and so on, and the twelfth 9 × 1024 = 9216, which is more than
  // MOST_IN_NOTE allows.
  notes.forEach((noteID, i) => {
    for (const sourceNoteID of notes.slice(0, i))
      run('taskCopyIntoNote', { noteID, sourceNoteID, taskGroupNoteLevelIDs: ['g'] });
  });
  const counts = notes.map((note) => service.entities.list({ note }, TASK).length);
  // The least is 9, so no note may be left empty or lose tasks to the limit.
  expect(Math.min(...counts)).toBe(9);
  expect(Math.max(...counts)).toBeLessThanOrEqual(5000);
});
