/*
 * Checks how the tasks in a note are written, split, deleted, pasted and updated from outside. The
 * text only marks where a group stands, while labels, states and dates travel in `taskGroups`, so
 * the two are compared separately. Changes made in the page come out as `tasksChanged` reports
 * with a revision. `updateAllTasks` hands a revision back, and answers false when words written in
 * the page have to win.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { taskGroupBlock } from '../../qdml';
import { Resources } from './features/attachments/Resources';
import { taskNode } from './features/tasks/groups';
import { TaskView } from './features/tasks/TaskView';
import type { NoteTask, NoteTaskGroup } from './protocol';
import { type Device, TestPage } from './testPage';

let page: TestPage;
afterEach(() => page?.close());

/**
 * The id serves as the sort weight, too: '0' comes before '1' unless `more` brings another weight.
 */
const task = (noteLevelID: string, label: string, more: Partial<NoteTask> = {}): NoteTask => ({
  noteLevelID,
  label,
  status: 'open',
  sortWeight: noteLevelID,
  ...more,
});
const group = (...children: NoteTask[]): NoteTaskGroup => ({ noteLevelID: 'g', sortWeight: '1', children });
const text = `${taskGroupBlock('g')}<div>After</div>`;
/**
 * An empty `task` is enough to turn tasks on, as the set-up only asks whether it is defined.
 */
const open = (...children: NoteTask[]) =>
  TestPage.edit(text, { task: {}, rte: { taskGroups: [group(...children)] } });

/**
 * Undefined when the note has no group. A task without words shows as " open", with the space in
 * front.
 */
const tasks = async () =>
  (await page.call('taskGroups'))[0]?.children.map(({ label, status }) => `${label} ${status}`);
test('tasks are written, split, ticked and undone, and the text stays the same', async () => {
  page = await open(task('1', 'Buy milk'), task('2', 'Call Ada', { dueDate: 5, flag: true }));
  const before = await page.call('snapshot');
  await userEvent.keyboard('{End}{Enter}- bread');
  // Ticks the third row, which was the second until Enter put a new task above it. The point
  // depends on the layout: another test ticks the second row at 138.
  await page.tap(46, 186);
  expect(await tasks()).toEqual(['Buy milk open', '- bread open', 'Call Ada completed']);
  const now = await page.call('snapshot');
  expect(now.qdml).toBe(before.qdml);
  expect(now.revision).toBeGreaterThan(before.revision);
  const { children } = now.taskGroups[0]!;
  expect(children[2]).toMatchObject({ noteLevelID: '2', dueDate: 5, flag: true });
  const weights = children.map(({ sortWeight }) => sortWeight);
  expect(weights).toEqual([...weights].sort());
  // Sorted order alone would let equal weights pass. Three different ones show that the new task
  // has a place of its own between its neighbours.
  expect(new Set(weights).size).toBe(3);
  const reports = page.infos('tasksChanged');
  expect(reports.at(-1)!.taskGroups).toEqual(now.taskGroups);
  await page.call('performUndo');
  expect(await tasks()).toContain('Call Ada open');
});

test('a keyboard that has no keys begins a task with Enter, too', async () => {
  page = await open(task('1', 'Buy milk'));
  await userEvent.keyboard('{End}');
  const devtools = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  // Only the character arrives, with no `keydown` before it, so code that waits for the Enter key
  // alone would miss it.
  await devtools.send('Input.dispatchKeyEvent', { type: 'char', text: '\r' });
  await userEvent.keyboard('bread');
  await expect.poll(tasks, { timeout: 2000 }).toEqual(['Buy milk open', 'bread open']);
});

test.each<[device: Device, keys: string, expected: string[]]>([
  ['ios', '{End}{Enter}', ['milk 1', '~ undefined', 'mint 2', 'mild 3']],
  ['android', '{End}{Enter}', ['milk 1', '~ undefined', 'mint 2', 'mild 3']],
  // From the first to the last task.
  ['android', '{ArrowRight}{Shift>}{ArrowDown}{ArrowDown}{/Shift}{Enter}', ['m 1', '~ild 3']],
  ['mac', '{ArrowRight}{Shift>}{ArrowDown}{ArrowDown}{/Shift}{Enter}', ['m 1', '~ild 3']],
  ['mac', '{ArrowRight}{Shift>}{ArrowDown}{ArrowDown}{ArrowDown}{/Shift}{Enter}', ['m 1', '~ undefined']],
])('on %s, Enter begins one task, and the others keep their dates: %s', async (device, keys, expected) => {
  // The dates tell which task is left after a split; a new one has none and shows as "undefined".
  // If the selection runs from behind the "m" of "milk" to behind the "m" of "mild", Enter leaves
  // "m" with date 1 and "ild" with date 3.
  const children = ['milk', 'mint', 'mild'].map((label, i) => task(`${i}`, label, { dueDate: i + 1 }));
  page = await TestPage.edit(text, { task: {}, rte: { taskGroups: [group(...children)] } }, device);
  await userEvent.keyboard(keys);
  // Some keys are answered only after a while.
  await new Promise((resolve) => setTimeout(resolve, 250));
  await userEvent.keyboard('~');
  const [found] = await page.call('taskGroups');
  expect(found!.children.map(({ label, dueDate }) => `${label} ${dueDate}`)).toEqual(expected);
});

test('Backspace below the tasks leads into the last one, and takes none away', async () => {
  page = await open(task('1', 'One'), task('2', 'Two'));
  // The first Backspace only moves the caret from the text into "Two". The second deletes the "o",
  // and "~" takes its place.
  await userEvent.keyboard('{Control>}{End}{/Control}{Home}{Backspace}{Backspace}~');
  expect(await tasks()).toEqual(['One open', 'Tw~ open']);
});

test('an empty task ends the group, and the last one takes it along', async () => {
  page = await open(task('1', 'One'));
  // The first Enter makes an empty task, and the second turns it into a line of text below the
  // group.
  await userEvent.keyboard('{End}{Enter}{Enter}below');
  expect(await tasks()).toEqual(['One open']);
  expect((await page.call('snapshot')).qdml).toMatch(/--qd-task-group.*<div>below<\/div><div>After<\/div>/);
  await userEvent.keyboard('{ArrowUp}{End}');
  // The caret is in the task once the page says so.
  await expect.poll(() => page.infos('contextChanged').at(-1)!.context.task).toBeTruthy();
  // Three of them delete the letters of "One", and the fourth takes away the empty task together
  // with its group.
  await userEvent.keyboard('{Backspace}{Backspace}{Backspace}{Backspace}');
  const { qdml, taskGroups } = await page.call('snapshot');
  expect(qdml).not.toContain('--qd-task-group');
  expect(taskGroups).toEqual([]);
});

test('what changes elsewhere comes in, but never over words that were just written', async () => {
  page = await open(task('1', 'Milk'), task('2', 'Eggs'));
  const update = (revision: number, ...children: NoteTask[]) =>
    page.call('updateAllTasks', [group(...children)], revision);
  await userEvent.keyboard('{ArrowDown}{End}');
  // Nothing has been written yet, so revision 0 still holds. The caret must stay in "Eggs"
  // although a task comes in above it.
  await update(0, task('0', 'New'), task('1', 'Milk', { status: 'completed' }), task('2', 'Eggs'));
  expect(await tasks()).toEqual(['New open', 'Milk completed', 'Eggs open']);
  expect(page.infos('tasksChanged')).toEqual([]);
  await userEvent.keyboard(' and ham');
  // The words just written have raised the revision, so a list based on revision 0 is out of date
  // and refused.
  expect(await update(0, task('2', 'Eggs'))).toBe(false);
  expect(await tasks()).toEqual(['New open', 'Milk completed', 'Eggs and ham open']);

  // A task without text isn't reported yet.
  await userEvent.keyboard('{Enter}');
  const [last] = (await page.call('snapshot')).taskGroups;
  const { revision } = page.infos('tasksChanged').at(-1)!;
  // "New" is left out and so deleted by the update, while the empty task that wasn't reported
  // stays and takes "Bread".
  const [, milk, eggs] = last!.children;
  expect(await update(revision, { ...milk!, label: 'Oat milk' }, eggs!)).toBe(true);
  await userEvent.keyboard('Bread');
  expect(await tasks()).toEqual(['Oat milk completed', 'Eggs and ham open', 'Bread open']);
  // Undo has to take back " and ham", which was written here, but not "Oat milk", which came from
  // outside. Each poll undoes once more, and the first match ends it.
  const undo = async () => {
    await page.call('performUndo');
    return (await tasks())?.slice(0, 2);
  };
  // On a slow machine, there may be several undo steps.
  await expect.poll(undo).toEqual(['Oat milk completed', 'Eggs open']);

  await page.call('snapshot');
  // Deleted beside the page, right after it was written in.
  (document.activeElement as HTMLElement).blur();
  await update(page.infos('tasksChanged').at(-1)!.revision);
  expect(await tasks()).toEqual([' open']);
});

test('whose task was deleted elsewhere goes on in its list, not in the text below', async () => {
  page = await open(task('1', 'Milk'));
  await userEvent.keyboard('{End}');
  expect(await page.call('updateAllTasks', [group()], 0)).toBe(true);
  await userEvent.keyboard('Eggs');
  expect(await tasks()).toEqual(['Eggs open']);
});

test.each([
  ['come without an empty one', '{End}, then', ['Milk open']],
  ['leave the line in which somebody is about to write', '{ArrowUp}', ['Bread open', 'Milk open']],
])('the first tasks of others %s', async (_, keys, expected) => {
  page = await TestPage.edit('<div>After</div>', { task: {} });
  // The group comes without tasks and shows an empty line. The first update replaces that line if
  // the caret is in the text below, and keeps it if the caret is in the line.
  await page.call('setContent', `<qd-note>${text}</qd-note>`, 'qdml');
  await userEvent.keyboard(keys);
  expect(await page.call('updateAllTasks', [group(task('1', 'Milk'))], 0)).toBe(true);
  await userEvent.keyboard('Bread');
  expect(await tasks()).toEqual(expected);
});

test('the line for which somebody is choosing a due date stays when the first tasks of others come', async () => {
  page = await open();
  const [line] = (await page.call('taskGroups'))[0]!.children;
  await page.call('taskSetDueDate', line!);
  // Now the caret can't be what keeps the line; only the unanswered question for a due date can.
  await page.call('blur');
  expect(await page.call('updateAllTasks', [group(task('1', 'Milk'))], 0)).toBe(true);
  expect(await tasks()).toEqual([' open', 'Milk open']);
});

test('the words of others wait until nobody writes in the same task', async () => {
  page = await open(task('1', 'Milk'), task('2', 'Eggs'));
  await userEvent.keyboard('{End} and');
  await page.call('snapshot');
  const update = (...children: NoteTask[]) =>
    page.call('updateAllTasks', [group(...children)], page.infos('tasksChanged').at(-1)!.revision);
  expect(await update(task('1', 'Milk and'), task('2', 'Ten eggs'))).toBe(true);
  const reword = () => update(task('1', 'Oat milk without sugar'), task('2', 'Ten eggs'));
  // The revision is the last one reported, so age isn't the reason for the refusal: somebody has
  // just written in this task. After `wordEnded`, the same call succeeds.
  expect(await reword()).toBe(false);
  await userEvent.keyboard(' ham');
  expect(await tasks()).toEqual(['Milk and ham open', 'Ten eggs open']);
  expect(await reword()).toBe(false);
  await page.next('wordEnded');
  expect(await reword()).toBe(true);
  await userEvent.keyboard(', honey');
  expect(await tasks()).toEqual(['Oat milk without sugar, honey open', 'Ten eggs open']);

  await page.call('snapshot');
  // Deleting the task in which somebody writes is refused, too. Its words go on under a new id, as
  // the last check shows.
  expect(await update(task('2', 'Ten eggs'))).toBe(false);
  await userEvent.keyboard(' for Ann');
  expect(await tasks()).toEqual(['Oat milk without sugar, honey for Ann open', 'Ten eggs open']);
  await page.call('snapshot');
  expect(page.infos('tasksChanged').at(-1)!.taskGroups[0]!.children[0]!.noteLevelID).not.toBe('1');
});

test('a text that comes from elsewhere shows the tasks as they are by now', async () => {
  page = await open(task('1', 'Milk'), task('2', 'Eggs'));
  await page.tap(46, 138);
  await userEvent.keyboard('{End} and oats');
  await page.call('setContent', `<qd-note>${text}<div>More</div></qd-note>`, 'qdml');
  // The tick and " and oats" were made in the page, so the groups that it was opened with mustn't
  // come back with the new text.
  expect(await tasks()).toEqual(['Milk and oats open', 'Eggs completed']);
  expect(page.infos('tasksChanged').at(-1)!.taskGroups).toEqual(await page.call('taskGroups'));
});

test('new tasks, pasted lines and a copied group have ids of their own', async () => {
  page = await TestPage.edit('<div>Plan</div>', { task: {} });
  await page.call('insertTask');
  await userEvent.keyboard('one');
  // The first line joins the task that has the caret, the blank one makes no task, and the others
  // make one each. Their boxes are dropped, and even "[x]" comes in open.
  await page.call('performPaste', [{ type: 'text/plain', value: ' more\n[x] two\n\n[ ] three' }]);
  expect(await tasks()).toEqual(['one more open', 'two open', 'three open']);
  await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}');
  const copy = await page.call('performCopy', true, true, false);
  expect(copy.plain).toContain('[ ] one more\n[ ] two\n[ ] three');
  await page.call('focus', 'notebody');
  await userEvent.keyboard('{ControlOrMeta>}{End}{/ControlOrMeta}');
  await page.call('performPaste', [{ type: 'text/html', value: copy.html! }]);
  const groups = await page.call('taskGroups');
  expect(groups.map(({ children }) => children.length)).toEqual([3, 3]);
  const ids = groups.flatMap(({ noteLevelID, children }) => [
    noteLevelID,
    ...children.map((one) => one.noteLevelID),
  ]);
  // Two groups with three tasks each make 2 + 6 = 8 ids, so a single one used twice would fail.
  expect(new Set(ids).size).toBe(8);
});

test('a task for tomorrow is one for today from midnight on, while its note stays open', () => {
  // Has to come before the view is made, so that the view's timer is a fake one. The clock stands
  // one minute before midnight.
  vi.useFakeTimers({ now: new Date(2030, 4, 2, 23, 59) });
  // Runs even when a check fails, so that later tests have the real clock again.
  onTestFinished(() => void vi.useRealTimers());
  const due = { dueDate: new Date(2030, 4, 3, 9).getTime(), dueDateUIOption: 'date_only' } as const;
  const { dom } = new TaskView(taskNode(task('1', 'Pay the rent', due)), new Resources(() => {}));
  expect(dom).toHaveTextContent(/Tomorrow$/);
  vi.advanceTimersByTime(60_000);
  expect(dom).toHaveTextContent(/Today$/);
});

test('a reminder for the day before stays one when another day is chosen', async () => {
  const day = 86_400_000;
  const due = { dueDate: Date.UTC(2030, 4, 3, 9), dueDateUIOption: 'date_only', timeZone: 'UTC' };
  const reminders = [
    { noteLevelID: 'r', reminderDate: due.dueDate - day, reminderDateUIOption: 'relative_to_due' },
  ];
  const rent = task('1', 'Pay the rent', { ...due, reminders });
  page = await open(rent);
  await page.call('taskSetDueDate', rent);
  const { correlationId } = await page.next('openDueDatePicker');
  // The reminder is one day before the due date. When that moves on by a day, the reminder has to
  // land where the due date was, which keeps the distance.
  await page.call('resolveDueDatePicker', correlationId, { ...due, dueDate: due.dueDate + day });
  expect((await page.call('taskGroups'))[0]!.children[0]!.reminders![0]!.reminderDate).toBe(due.dueDate);
});
