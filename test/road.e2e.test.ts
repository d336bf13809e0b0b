import { expect, onTestFinished, test } from 'vitest';
import { beginNote, Device, openApp } from './app';

test('a note goes through all layers, and no letter is lost on the way', async () => {
  const { app, device: a } = await openApp({ isKept: true });
  const b = new Device(app.url);
  onTestFinished(() => b.close());
  await b.open();
  const { id } = app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const content = '<qd-note><div>Bread</div></qd-note>';
  const shopping = app.service.library(id).createNote({ seed: 'x', title: 'Shopping', content });
  await Promise.all([a, b].map((device) => device.signIn('ann@example.com', 'secret1')));

  // An edit shows on the other device without being asked for.
  await a.row('Shopping').click();
  await a.page.getByRole('button', { name: 'Edit' }).click();
  await a.note.getByText('Bread').click();
  await a.page.keyboard.press('End');
  await a.page.keyboard.type(' and ');
  await a.page.getByRole('button', { name: 'Bold' }).click();
  // The page is a frame of its own: on a busy machine it hears of the button after the next letter.
  await a.page.getByRole('button', { name: 'Bold', pressed: true }).waitFor();
  await a.page.keyboard.type('butter');
  await a.back();
  await b.row('Bread and butter').waitFor();
  await b.row('Shopping').click();
  await expect.poll(() => b.note.locator('b, strong').allTextContents()).toEqual(['butter']);
  // Waits until it has slid into its place.
  await b.note.getByText('Bread').click({ trial: true });
  // The text is in a frame, and a swipe over it from the edge opens the side navigation all the same.
  await b.swipe({ x: 20, y: 400 }, { x: 320, y: 405 });
  const notes = b.page.getByRole('link', { name: 'Notes' });
  await notes.waitFor();
  await b.page.keyboard.press('Escape');
  await notes.waitFor({ state: 'hidden' });
  await b.back();

  // A new note outlives the end of the browser 100 ms after its last letter.
  await beginNote(a);
  const text = 'Every letter of this counts, up to the very last one';
  await a.page.keyboard.type(text, { delay: 15 });
  await new Promise((done) => setTimeout(done, 100));
  await a.kill();

  await app.stop();
  await a.open();
  await a.openNote(text.slice(0, 20));
  await expect.poll(() => a.note.innerText()).toContain(text);

  await app.resume();
  await Promise.all([a, b].map((device) => device.reconnect()));
  await b.row(text.slice(0, 20)).waitFor();
  await b.row(text.slice(0, 20)).click();
  await expect.poll(() => b.note.innerText()).toContain(text);

  // The writing goes on behind an added link. One to another note opens that in the app.
  await b.page.getByRole('button', { name: 'Edit' }).click();
  await b.page.getByRole('button', { name: 'Link' }).click();
  await b.page.getByRole('textbox', { name: 'Title' }).fill('the list');
  await b.page.getByRole('textbox', { name: 'URL' }).fill(`quilldex:///view/${id}/s1/${shopping.guid}/`);
  await b.page.getByRole('button', { name: 'Apply' }).click();
  await b.page.getByRole('tab', { name: 'Link', selected: true }).waitFor();
  await b.page.keyboard.type(' for tomorrow');
  await b.page.getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => b.note.innerText()).toContain('the list for tomorrow');
  await b.note.getByRole('link', { name: 'the list' }).click();
  const opened = b.page.frameLocator('iframe[title="Shopping"]').locator('main');
  await expect.poll(() => opened.innerText()).toContain('Bread and butter');
}, 240_000);
