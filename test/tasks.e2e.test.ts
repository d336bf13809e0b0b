import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { Device, startApp } from './app';

const folder = mkdtempSync(join(tmpdir(), 'tasks-app-'));
let app: Awaited<ReturnType<typeof startApp>>;
const devices: Device[] = [];
beforeAll(async () => {
  // A build that has tasks, which aren't switched on yet.
  const vite = join('node_modules', 'vite', 'bin', 'vite.js');
  execFileSync(process.execPath, [vite, 'build', '--outDir', folder, '--logLevel', 'error'], {
    env: { ...process.env, VITE_FEATURES: 'tasks' },
  });
  app = await startApp({ folder });
  for (let i = 0; i < 2; i++) devices.push(new Device(app.url));
  await Promise.all(devices.map((device) => device.open()));
}, 120_000);
afterAll(async () => {
  await Promise.all(devices.map((device) => device.close()));
  await app.close();
  rmSync(folder, { recursive: true, force: true });
});

test('tasks are written and ticked on two devices, whose reminders then fall silent, and no line gets lost', async () => {
  const [a, b] = devices as [Device, Device];
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  await Promise.all([a, b].map((device) => device.signIn('ann@example.com', 'secret1')));

  await a.newNoteButton.click();
  await expect.poll(() => a.page.getByRole('button', { name: 'Bold' }).isEnabled()).toBe(true);
  await a.page.keyboard.type('This week');
  await a.page.getByRole('button', { name: 'Insert', exact: true }).click();
  await a.page.getByRole('button', { name: 'Task', exact: true }).click();
  await a.page.keyboard.type('Book the train');
  await a.page.keyboard.press('Enter');
  await a.page.keyboard.type('Pack');
  await a.back();

  const ring = async (label: string) => {
    const tasks = await a.ask<{ id: string; label: string }[]>('{ TaskList { list { id label } } }');
    const task = tasks.find((one) => one.label === label)!;
    await a.ask(
      `mutation ($source: String!, $reminderDate: Float!) {
        reminderCreate(source: $source, reminderDate: $reminderDate, reminderDateUIOption: date_time) { result }
      }`,
      { source: task.id, reminderDate: Date.now() + 3_600_000 },
    );
  };
  await ring('Book the train');
  await ring('Pack');
  /** What the browser will show. */
  const waiting = () =>
    a.page.evaluate(() => {
      const all = JSON.parse(localStorage.getItem('LocalNotifications') ?? '{}') as object;
      return Object.values(all).map(({ message }) => message as string);
    });
  await expect.poll(async () => (await waiting()).sort()).toEqual(['Book the train', 'Pack']);

  await b.openNote('This week');
  await b.note.getByRole('checkbox', { name: 'Book the train' }).click();
  await expect.poll(waiting).toEqual(['Pack']);
  // And so it is in the note itself, where it is read next.
  await a.openNote('This week');
  const boxes = a.note.getByRole('checkbox', { checked: true });
  await expect.poll(() => boxes.count()).toBe(1);

  // Both write on in it at once, each below another task.
  const write = async (device: Device, task: string, lines: readonly string[]) => {
    await device.page.getByRole('button', { name: 'Edit', exact: true }).click();
    await device.note.getByText(task).click();
    await device.page.keyboard.press('End');
    for (const line of lines) {
      await device.page.keyboard.press('Enter');
      await device.page.keyboard.type(line, { delay: 30 });
    }
  };
  const linesOf = (who: string) => [1, 2, 3, 4].map((i) => `${who} writes line ${i}`);
  await Promise.all([write(a, 'Book the train', linesOf('Ann')), write(b, 'Pack', linesOf('Bob'))]);
  const all = ['Book the train', ...linesOf('Ann'), 'Pack', ...linesOf('Bob')];
  for (const { note } of [a, b])
    await expect.poll(() => note.locator('.task > [dir]').allInnerTexts()).toEqual(all);
}, 240_000);
