/** The built app in a browser of its own, for as long as a test runs. */
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { Device, startApp } from '../tools/device';

export { Device, startApp };

/** What a failed test has seen last. */
async function keepPicture(device: Device, name: string): Promise<void> {
  const path = join('.data', 'failed', `${name.replace(/\W+/g, ' ').trim()}.png`);
  await device.page.screenshot({ path, timeout: 10_000 }).then(
    () => console.log(`The screen of the failed test is in ${path}`),
    (error) => console.log('There is no picture of the failed test', error),
  );
}

/** An app of the test's own, and a browser that shows it. */
export async function openApp(options?: Parameters<typeof startApp>[0]) {
  const app = await startApp(options);
  onTestFinished(app.close);
  const device = new Device(app.url);
  onTestFinished(async ({ task }) => {
    if (task.result?.state === 'fail') await keepPicture(device, task.name);
    await device.close();
  });
  await device.open();
  return { app, device };
}
export async function signedIn(options?: Parameters<typeof startApp>[0]) {
  const { app, device } = await openApp(options);
  const { id: userID } = app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  await device.signIn('ann@example.com', 'secret1');
  return { app, device, userID };
}

/** Begins a note, and waits until the caret is in its text. */
export async function beginNote({ page, newNoteButton }: Device): Promise<void> {
  await newNoteButton.click();
  await expect.poll(() => page.getByRole('button', { name: 'Bold' }).isEnabled()).toBe(true);
}
/** Gives a title to the note that is being written. Until the caret is there, keys would reach the text. */
export async function typeTitle({ page, note }: Device, title: string): Promise<void> {
  const field = note.getByPlaceholder('Title');
  await field.click();
  await expect.poll(() => field.evaluate((element) => element.matches(':focus'))).toBe(true);
  await page.keyboard.type(title);
}

/** Of the notes that the device lists. */
export const titles = async (device: Device) =>
  (await device.ask<{ label: string }[]>('{ NoteList { list { label } } }')).map(({ label }) => label).sort();

/** All that the app has written into a folder of the device's files, as it is after the browser's end. */
export const written = (device: Device, folder: string) =>
  device.page.evaluate(async (name) => {
    const textsIn = async (directory: FileSystemDirectoryHandle): Promise<string> => {
      const texts: string[] = [];
      for await (const entry of directory.values()) {
        if (entry instanceof FileSystemDirectoryHandle) texts.push(await textsIn(entry));
        // Until a file is whole, the browser writes into another one beside it.
        else if (!entry.name.endsWith('.crswap'))
          texts.push(await (await (entry as FileSystemFileHandle).getFile()).text());
      }
      return texts.join('\n');
    };
    const documents = await (await navigator.storage.getDirectory()).getDirectoryHandle('documents');
    return textsIn(await documents.getDirectoryHandle(name));
  }, folder);
