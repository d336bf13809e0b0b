import { expect, test } from 'vitest';
import { openApp } from './app';

/** A cheap phone, when the computer that the tests run on is idle. */
const SLOWNESS = 6;

test('who types on without waiting for a slow phone finds every letter where it was meant to be', async () => {
  const { app, device } = await openApp();
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const { page, note } = device;
  const { keyboard } = page;
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
  const type = (text: string) => keyboard.type(text, { delay: 30 });
  const text = note.getByRole('textbox', { name: 'Note', exact: true });
  const field = (name: string) => expect.poll(() => page.getByLabel(name).inputValue());

  // A mistyped address has no account, and doesn't get one.
  await page.getByPlaceholder('Email').click();
  await type('anne@example.com');
  await keyboard.press('Enter');
  // In one go: nobody waits until a key is answered, and a pause on a busy machine would give time to read.
  await Promise.all([...'secret1', 'Enter'].map((key) => keyboard.press(key)));
  await field('Password').toBe('secret1');
  await page.getByPlaceholder('Email').click();
  await page.getByPlaceholder('Email').fill('ann@example.com');
  await keyboard.press('Enter');
  await type('secret1');
  await field('Password').toBe('secret1');
  expect(app.service.accounts.find('anne@example.com')).toBeUndefined();
  await keyboard.press('Enter');

  await device.newNoteButton.click();
  await type('milk');
  await expect.poll(() => text.innerText()).toBe('milk');
  await press('Note menu options');
  await page.getByRole('dialog', { name: 'Note menu options' }).waitFor();
  for (const key of ['Escape', 'Backspace', 't', 'Space', 'Control+b']) await keyboard.press(key);
  await type('fat');
  await expect.poll(() => text.locator('b').innerText()).toBe('fat');
  await press('Link');
  await type('shop');
  await field('Title').toBe('shop');
  await keyboard.press('Escape');
  await type('!');
  await expect.poll(() => text.innerText()).toBe('milt fat!');
  await press('Note menu options');
  await page.getByText('Find and replace').click();
  await type('mil');
  await field('Find in note').toBe('mil');
  expect(await text.innerText()).toBe('milt fat!');
});
