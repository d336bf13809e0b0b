/** What devices send again after the service was put back to a backup, and others have gone on since. */
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { md5 } from '../../core/md5';
import { homeWidgetID, WidgetType } from '../../protocol/boards';
import { ClientVantleTypes } from '../../protocol/vantle';
import { type TestService, testService } from '../testClient';
import { testDisk } from '../testDisk';
import { runCommand } from './commands';

const { REMINDER, TASK, WIDGET, WIDGET_CONTENT_CONFLICT } = ClientVantleTypes.EntityType;
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());

/**
 * All tests share one service, so each setUp() needs its own account, and the counter keeps the
 * email addresses apart.
 */
let people = 0;
/** A note with the task "task". Lost commands are those of a phone, all others those of a tablet. */
function setUp() {
  const { service } = running;
  const user = service.accounts.create({ email: `lost${++people}@example.com`, password: 'secret1' });
  const library = service.library(user.id);
  const note = library.createNote({ seed: 'n', title: 'Trip', content: '<qd-note></qd-note>' }).guid;
  let count = 0;
  // The timestamp is the device's clock and is independent of the order of the calls: a lost
  // command of 2000 may be sent after a later one of 3000, which is what these tests are about.
  // The last parameter is the ID of a new thing and matters for commands that create one.
  const send = (isLost: boolean, timestamp: number, name: string, params: object, id = name) => {
    const ids = { 'Task|': ['', id], 'Reminder|': ['', id] };
    // A new ID for each call, so that a command sent twice counts as two commands and isn't
    // answered from memory.
    const mutationID = `${user.id} ${++count}`;
    const request = { mutationID, name, params: { ...params }, timestamp, ids, isLost };
    // A command that has to wait for its thing must also be answered without an error. What
    // runCommand() throws passes through to the test.
    expect(runCommand(service, user, request).error).toBeUndefined();
  };
  // Entities of all users are in one table under keys made from their refs, so the user's ID keeps
  // those of different tests apart.
  const [task, reminder] = [`task ${user.id}`, `reminder ${user.id}`];
  const make = { container: note, taskGroupNoteLevelID: 'g', label: 'Pack' };

  return {
    library,
    note,
    task,
    reminder,
    make,
    lost: (...command: [number, string, object, string?]) => send(true, ...command),
    later: (...command: [number, string, object, string?]) => send(false, ...command),
    tasks: (of = note) => service.entities.list({ note: of }, TASK),
    reminders: () => service.entities.list({ note }, REMINDER),
    // Boards and widgets have a single user as their audience, not a note, so they are listed by
    // user.
    own: (type: number) => service.entities.list({ user: user.id }, type),
    widget: homeWidgetID(user.id, WidgetType.ScratchPad),
  };
}
test.each<[string, object, object, object]>([
  ['the same field', { label: 'Pack all' }, { label: 'Pack two' }, { label: 'Pack two' }],
  [
    'another field',
    { label: 'Pack all' },
    { status: 'completed' },
    { label: 'Pack all', status: 'completed' },
  ],
  // It had been done and opened again. The service has lost both.
  ['nothing', { status: 'completed' }, { status: 'open' }, { status: 'open' }],
])('a change of %s that was made since stays', (_, lostChange, laterChange, expected) => {
  const { task, make, lost, later, tasks } = setUp();
  later(1000, 'taskCreate', make, task);
  later(3000, 'taskUpdate', { task, ...laterChange });
  lost(2000, 'taskUpdate', { task, ...lostChange });
  // Each field is judged by its own time. In the second row only the status has the time 3000, so
  // the lost label of 2000 is still written. In the third, "open" replaces "open", but a field
  // that the command names counts as changed, so "completed" comes too late. `updated` is kept in
  // the same way, since 3000 is newer than 2000.
  expect(tasks()).toMatchObject([{ ...expected, updated: 3000 }]);
});

test('what was changed since isn’t deleted, and what was deleted since doesn’t change', () => {
  const { task, reminder, make, lost, later, tasks, reminders } = setUp();
  later(1000, 'taskCreate', make, task);
  later(1000, 'reminderCreate', { source: task, reminderDate: 9000 }, reminder);
  later(3000, 'taskUpdate', { task, label: 'Pack two' });
  // The task has changed at 3000, so remove() leaves it. The reminder was made at 1000, before the
  // lost command, so the deletion must stop at the task and not take the reminder along.
  lost(2000, 'taskDelete', { task });
  expect(tasks()).toMatchObject([{ label: 'Pack two' }]);
  expect(reminders()).toHaveLength(1);
  later(4000, 'taskDelete', { task });
  // The deleted task is still in the table, with isGone and the time 4000. That is how a lost
  // change of 2000 is known to be overtaken.
  lost(2000, 'taskUpdate', { task, label: 'Pack all' });
  expect(tasks()).toEqual([]);
});

test('a change waits for the thing that another device is still to bring back', () => {
  const { task, reminder, make, lost, later, tasks, reminders } = setUp();
  later(4000, 'taskUpdate', { task, label: 'Pack two' });
  // This waits for the task, and the next command waits for the reminder. When the task is back,
  // the waiting commands run in the order in which they came; the reminder that this creates then
  // sets off its own update.
  lost(3000, 'reminderCreate', { source: task, reminderDate: 9000 }, reminder);
  lost(3500, 'reminderUpdate', { reminder, reminderDate: 9500 });
  lost(1000, 'taskCreate', make, task);
  // The label has the time 4000 from the command that had waited, so "Pack all" is dropped.
  // Nothing newer has set the flag, so it is taken from the same command.
  lost(2000, 'taskUpdate', { task, label: 'Pack all', flag: true });
  expect(tasks()).toMatchObject([{ label: 'Pack two', flag: true }]);
  expect(reminders()).toMatchObject([{ reminderDate: 9500 }]);
});

test('it is made also if the disk was full when the thing came back first', () => {
  const { task, make, lost, later, tasks } = setUp();
  const disk = testDisk();
  // Runs even if an expectation fails, since the tests after this one use the same service.
  onTestFinished(() => disk.end());
  later(4000, 'taskUpdate', { task, label: 'Pack two' });
  disk.isFull = true;
  expect(() => lost(1000, 'taskCreate', make, task)).toThrow();
  disk.isFull = false;
  // Waiting commands are removed from their table only after they have been carried out, so the
  // failed attempt leaves the label of 4000 there for this one.
  lost(1000, 'taskCreate', make, task);
  expect(tasks()).toMatchObject([{ label: 'Pack two' }]);
});

test('a task that was moved on since stays where it is, with its reminders', () => {
  const { library, note, task, reminder, make, lost, later, tasks, reminders } = setUp();
  const [other, third] = ['Other', 'Third'].map(
    (title) => library.createNote({ seed: title, title, content: '<qd-note></qd-note>' }).guid,
  );
  later(1000, 'taskCreate', make, task);
  later(1000, 'reminderCreate', { source: task, reminderDate: 9000 }, reminder);
  later(3000, 'taskMove', { task, destNoteID: other, destTaskGroupNoteLevelID: 'g' });
  // The time of `parentEntity` decides about the note: 3000 is newer than 2000, so write() keeps
  // the audience that the task has.
  lost(2000, 'taskMove', { task, destNoteID: third, destTaskGroupNoteLevelID: 'g' });
  expect(tasks()).toEqual([]);
  later(4000, 'taskMove', { task, destNoteID: note, destTaskGroupNoteLevelID: 'g' });
  lost(2000, 'taskMove', { task, destNoteID: third, destTaskGroupNoteLevelID: 'g' });
  // Arrays must have the same length to match, so this means exactly one task and one reminder,
  // whatever their fields are.
  expect([tasks(), reminders()]).toMatchObject([[{}], [{}]]);
});

test('the tasks of a copy that is lost are in the note that goes on in its place', () => {
  const { library, note, task, make, lost, later, tasks } = setUp();
  later(1000, 'taskCreate', make, task);
  const into = (noteID: string, sourceNoteID: string) => ({
    noteID,
    sourceNoteID,
    taskGroupNoteLevelIDs: ['g'],
  });
  // The library has no note with this ID, as the copy itself is lost. The command must be accepted
  // all the same, because the next one takes the tasks from there.
  lost(2000, 'taskCopyIntoNote', into(`copy of ${note}`, note));
  const heir = library.createNote({ seed: 'heir', title: 'Heir', content: '<qd-note></qd-note>' }).guid;
  later(3000, 'taskCopyIntoNote', into(heir, `copy of ${note}`));
  expect(tasks(heir)).toMatchObject([{ label: 'Pack' }]);
});

test('a reminder of a task that was opened again rings', () => {
  const { task, reminder, make, lost, later, reminders } = setUp();
  later(1000, 'taskCreate', make, task);
  later(3000, 'taskUpdate', { task, status: 'open' });
  later(4000, 'reminderCreate', { source: task, reminderDate: 9000 }, reminder);
  // The status was set at 3000, so the task stays open. The reminder must not be silenced by a
  // completion that doesn't take effect.
  lost(2000, 'taskUpdate', { task, status: 'completed' });
  expect(reminders()).toMatchObject([{ status: 'active' }]);
});

test('what was taken off the board stays off, and the board’s order is that of the other device', () => {
  const { note, lost, later, own, widget } = setUp();
  const pad = () => own(WIDGET).find(({ ref }) => ref.id === widget)!;
  later(1000, 'boardCreateHome', { features: [], featureVersions: [] });
  later(3000, 'widgetCustomize', { widget, noteToUnpin: note });
  // One command, two outcomes: the pin is older than the unpinning of 3000 and is dropped, while
  // nobody has changed the order since, so the weight is written.
  lost(2000, 'widgetCustomize', { widget, noteToPin: note, mobileSortWeight: '777' });
  expect(pad()).toMatchObject({ pinnedNoteID: null, mobile: { sortWeight: '777' } });
});

test('reminders ring on if the service has lost that their note went to the trash', () => {
  const { note, task, reminder, make, lost, later, reminders } = setUp();
  later(1000, 'taskCreate', make, task);
  later(1000, 'reminderCreate', { source: task, reminderDate: 9000 }, reminder);
  // Nothing has changed since 2000, so comparing times wouldn't protect the reminder. But the note
  // is not in the trash in this library, so its reminder has to stay active.
  lost(2000, 'taskNoteMoveToTrash', { noteID: note });
  expect(reminders()).toMatchObject([{ status: 'active' }]);
});

test('a text for the scratch pad is kept beside what was written there since, once', () => {
  const { lost, later, own, widget } = setUp();
  const textOf = ({ content }: Record<string, unknown>) => (content as { content: string }).content;
  const pad = () => own(WIDGET).find(({ ref }) => ref.id === widget)!;
  later(1000, 'boardCreateHome', { features: [], featureVersions: [] });
  later(3000, 'widgetScratchPadSetContent', { widget, scratchPadContent: 'from the tablet' });

  lost(2000, 'widgetScratchPadSetContent', { widget, scratchPadContent: 'from' });
  // The hash names the text that this one continues. "from" was already put beside the pad's text,
  // so the new text takes its place there, and one conflict remains, not two.
  const goingOn = { scratchPadContent: 'from the phone', previousContentHash: md5('from') };
  lost(2500, 'widgetScratchPadSetContent', { widget, ...goingOn });
  expect(textOf(pad())).toBe('from the tablet');
  expect(own(WIDGET_CONTENT_CONFLICT).map(textOf)).toEqual(['from the phone']);
});
