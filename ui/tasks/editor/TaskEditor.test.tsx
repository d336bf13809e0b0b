/*
 * Runs the task editor in a browser against a data layer whose answers each test can replace.
 * `open` shows the sheet and gives back its field, its buttons, a log of navigation and a record
 * of what was written. Unmounting without saving or discarding plays the end of the app, and a
 * second `open` then shows which drafts outlived it. Several tests rename or delete the task
 * behind the sheet's back, to see that neither the user's words nor the newer data are lost
 * unasked.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { NotFoundError } from '../../../core/errors';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import type { EditedTask } from './draft';
import { TaskEditor } from './TaskEditor';

/**
 * Without a task, the editor begins a new one. `answers` are spread last, so they take the place
 * of the defaults of the same name; a replaced write is no longer recorded in `written`.
 */
async function open(task?: EditedTask, answers: Parameters<typeof testDataLayer>[0] = {}) {
  const written: unknown[] = [];
  const write = (name: string) => (given: Record<string, unknown>) => {
    // Records the label, or the id if no label was sent. An entry of update and t therefore says
    // that the words were left alone.
    written.push([name, given.label ?? given.id]);
    return { result: 't', success: true };
  };
  // Clears what an earlier `open` in the same test may have left, before the new answers are set
  // up.
  destroyWatcherCache();
  const { push } = testDataLayer({
    getTaskUserSettings: () => null,
    taskGroupCreateDefaultTaskNoteUpsert: () => ({ result: { taskGroupID: 'g', defaultTaskNoteID: 'n' } }),
    taskGroupForNewTasks: () => ({ taskGroupNoteLevelID: 'g' }),
    Note: () => ({ taskGroups: [] }),
    Task: () => ({ taskGroupNoteLevelID: 'g', parent: { id: 'n' } }),
    taskCreate: write('create'),
    taskUpdate: write('update'),
    taskDelete: write('delete'),
    ...answers,
  });
  const screen = await show(<TaskEditor />, { params: task ? { task } : {} });
  const field = screen.getByPlaceholder('What needs to be done?');
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  return { ...screen, written, field, press, push };
}
const stored: EditedTask = {
  id: 't',
  label: 'Pack',
  status: 'open',
  sortWeight: '5',
  note: { id: 'n', label: 'Trip' },
};

test('a task is saved with Enter, as one line, and the editor goes', async () => {
  const { field, written, log } = await open();
  await field.fill('  Call Maren,\nreally  ');
  await userEvent.keyboard('{Enter}');
  // Outer spaces are gone and the line break has become a space.
  await expect.poll(() => written).toEqual([['create', 'Call Maren, really']]);
  await expect.poll(() => log).toContain('pop');
});

test('a new task that was being written when the app ended is there when the next one is begun, until it is saved', async () => {
  const { field, unmount } = await open();
  await field.fill('Call Maren');
  // Neither saved nor discarded, so the draft has to be there for the next `open`.
  await unmount();
  const next = await open();
  await expect.element(next.field).toHaveValue('Call Maren');
  await next.press('Save');
  await expect.poll(() => next.log).toContain('pop');
  await next.unmount();
  // A third opening shows that saving removed the draft, and didn't merely close the sheet.
  await expect.element((await open()).field).toHaveValue('');
});

test('what was being changed of a task when the app ended is there when that is opened again, beside what it is by now', async () => {
  const { field, unmount } = await open(stored);
  await field.fill('Pack warm things');
  await unmount();
  // Another task is opened and saved in between. Its field must not show the first task's draft,
  // and saving it must not remove that draft.
  const other = await open({ ...stored, id: 'u', label: 'Call Maren' });
  await expect.element(other.field).toHaveValue('Call Maren');
  await other.field.fill('Call Maren now');
  await other.press('Save');
  await expect.poll(() => other.log).toContain('pop');
  await other.unmount();
  // The flag was set while the draft lay waiting. The changed words and the newer flag are both
  // expected, as they touch different parts of the task.
  const next = await open({ ...stored, flag: true });
  await expect.element(next.field).toHaveValue('Pack warm things');
  await expect.element(next.getByRole('button', { pressed: true })).toBeVisible();
  await next.press('Save');
  await expect.poll(() => next.log).toContain('pop');
  await next.unmount();
  // The draft went with the save, so the sheet shows the label it is opened with.
  await expect.element((await open(stored)).field).toHaveValue('Pack');
});

test('whoever finds a task renamed that was being reworded chooses between both, whenever the app ends', async () => {
  const { field, unmount } = await open(stored);
  await field.fill('Pack warm');
  await unmount();
  const renamed = { ...stored, label: 'Pack light' };
  const next = await open(renamed);
  // Both the draft and the stored task have a new label, so neither can win silently: the question
  // quotes the stored one while the field keeps the user's.
  await expect.element(next.getByText('“Pack light”', { exact: false })).toBeVisible();
  await expect.element(next.field).toHaveValue('Pack warm');
  // Ends the app with the question unanswered. It has to come up again at the next opening.
  await next.unmount();
  const last = await open(renamed);
  await last.press('Discard');
  await expect.element(last.field).toHaveValue('Pack light');
  await last.unmount();
  // Once discarded, the old words don't return.
  await expect.element((await open(renamed)).field).toHaveValue('Pack light');
});

test('a task that is renamed elsewhere while its sheet is open has the new name, unless it is being reworded', async () => {
  const task = { label: 'Pack', parent: { id: 'n' } };
  const { field, push, press, log, getByRole } = await open(stored, {
    Task: () => ({ ...task }),
    // Sends the new name out before it answers, so the sheet hears of its own save as if somebody
    // had renamed the task. The last line of the test checks that this raises no question.
    async taskUpdate({ label }) {
      task.label = String(label);
      await push();
      return { success: true };
    },
  });
  await expect.element(field).toHaveValue('Pack');
  // Nothing has been typed yet, so the field simply follows the new name.
  task.label = 'Pack light';
  await push();
  await expect.element(field).toHaveValue('Pack light');
  // From here on the label is being reworded, and the next rename leads to a question, answered
  // with “Keep”. The double space and the one at the end are cleaned up when it is saved.
  await field.fill('Pack light  things ');
  task.label = 'Pack boots';
  await push();
  await press('Keep');
  await press('Save');
  await expect.poll(() => log).toContain('pop');
  expect(task.label).toBe('Pack light things');
  await expect.element(getByRole('alertdialog')).not.toBeInTheDocument();
});

test('of a task that was saved nothing is left to save, though its new name comes a moment later', async () => {
  const task = { label: 'Pack', parent: { id: 'n' } };
  const saved = await open(stored, {
    Task: () => ({ ...task }),
    taskUpdate({ label }) {
      task.label = String(label);
      // The name arrives 50 ms after the save was answered, when the sheet may already be closing.
      // That late change must not bring the draft back.
      setTimeout(() => void saved.push(), 50);
      return { success: true };
    },
  });
  await saved.press('Flag');
  await saved.field.fill('Pack boots');
  await saved.press('Save');
  await expect.poll(() => saved.log).toContain('pop');
  await saved.unmount();
  // The flag has been taken off in a list since.
  const next = await open({ ...stored, label: 'Pack boots' }, { Task: () => task });
  await expect.element(next.field).toHaveValue('Pack boots');
  await expect.element(next.getByRole('button', { pressed: true })).not.toBeInTheDocument();
});

test('who only flags a task writes no words, though those from its note end with a space', async () => {
  // Cleaning up this label would change it, so comparing the cleaned text with the stored one
  // would wrongly find new words.
  const label = 'Pack ';
  const { written, press, log } = await open(
    { ...stored, label },
    { Task: () => ({ label, parent: { id: 'n' } }) },
  );
  await press('Flag');
  await press('Save');
  await expect.poll(() => log).toContain('pop');
  // Without a label.
  expect(written).toEqual([['update', 't']]);
});

test('new words for a task that was deleted elsewhere are there when the next one is begun', async () => {
  const isMissing = () => {
    throw new NotFoundError('t');
  };
  const { field, unmount } = await open(stored);
  await field.fill('Pack warm things');
  await unmount();
  // Opens the editor for a new task, not for t. As t can't be found any more, its draft is offered
  // here, and saving creates a task instead of updating one.
  const next = await open(undefined, { Task: isMissing });
  await expect.element(next.field).toHaveValue('Pack warm things');
  await next.press('Save');
  await expect.poll(() => next.written).toEqual([['create', 'Pack warm things']]);
  await expect.poll(() => next.log).toContain('pop');
  await next.unmount();
  await expect.element((await open(undefined, { Task: isMissing })).field).toHaveValue('');
});

test('what can’t be saved stays as it was written, and says why', async () => {
  const isFull = { value: true };
  const { field, written, log, press, getByText, getByRole } = await open(undefined, {
    // Fails before the task itself is created, so nothing is written.
    taskGroupForNewTasks() {
      if (isFull.value) throw new Error('The disk is full');
      return { taskGroupNoteLevelID: 'g' };
    },
  });
  await field.fill('Call Maren');
  await press('Save');
  await expect.element(getByText('What you wrote is still here', { exact: false })).toBeVisible();
  await press('OK');
  await expect.element(field).toHaveValue('Call Maren');
  // Neither a write nor a pop: the sheet is still open with its text.
  expect([written, log]).toEqual([[], []]);
  await expect.element(getByRole('alertdialog')).not.toBeInTheDocument();
  // The second of two quick taps on a button doesn't count.
  await new Promise((done) => setTimeout(done, 1000));
  isFull.value = false;
  await press('Save');
  await expect.poll(() => written).toEqual([['create', 'Call Maren']]);
});

test('what was written of a task that was deleted elsewhere meanwhile becomes a new one', async () => {
  const isMissing = () => {
    throw new NotFoundError('t');
  };
  // Looking the task up and deleting it both fail as not found, while an update would still be
  // recorded. That the list holds just a create shows that no update was tried.
  const opened = () => open(stored, { Task: isMissing, taskDelete: isMissing });
  const { field, written, log, press, unmount } = await opened();
  await field.fill('Pack warm things');
  await press('Save');
  await expect.poll(() => written).toEqual([['create', 'Pack warm things']]);
  await expect.poll(() => log).toContain('pop');
  await unmount();
  // Deleting what is already gone counts as done: the sheet closes, and the draft of the earlier
  // save isn't written again.
  const next = await opened();
  await next.press('Delete task');
  await next.press('Delete');
  await expect.poll(() => next.log).toContain('pop');
  expect(next.written).toEqual([]);
});

test('nothing that was written goes without a question', async () => {
  const { field, log, press, getByTestId } = await open(stored);
  // Clicks near the corner of the backdrop, which is a try at closing the sheet.
  const leave = () => getByTestId('sheet-backdrop').click({ position: { x: 20, y: 20 } });
  await field.fill('Pack warm things');
  await leave();
  await press('Keep editing');
  await expect.element(field).toHaveValue('Pack warm things');
  // Back to the stored words, so there is nothing to lose and the sheet closes without asking.
  await field.fill('Pack');
  await leave();
  await expect.poll(() => log).toContain('pop');
});

test('a task is deleted after a question', async () => {
  const { written, press } = await open(stored);
  await press('Delete task');
  // The first press only asks; the write waits for the second.
  expect(written).toEqual([]);
  await press('Delete');
  await expect.poll(() => written).toEqual([['delete', 't']]);
});
