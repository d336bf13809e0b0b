/*
 * Tests two settings in which the service may refuse: the choice of a default notebook and the
 * manual sync. Each test holds a flag that decides whether the service agrees, tries once against
 * a refusal and then again with consent. The list of requests shows what was really sent.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { DefaultNotebookPicker } from './DefaultNotebookPicker';
import { SyncSettings } from './SyncSettings';

/**
 * The label equals the id, so one name finds the row and also appears in the list of requests.
 */
const notebook = (id: string, canMakeDefault: boolean) => ({
  id,
  label: id,
  CommandPolicy: { canMakeDefault },
});
test('the first notebook that is pressed becomes the default, or the last one stays', async () => {
  const asked: unknown[] = [];
  let isWilling = false;
  testDataLayer({
    // The present default can't be made the default, nor can what one may only read.
    NotebookList: () => ({
      list: [
        notebook('Garden', true),
        notebook('House', false),
        notebook('Read', false),
        notebook('Work', true),
      ],
    }),
    me: () => ({ defaultNotebook: { id: 'House' } }),
    notebookSetAsDefault({ notebookId }) {
      asked.push(notebookId);
      if (!isWilling) throw new Error('Permission Denied: cannot make notebook default');
      return { success: true };
    },
  });
  await show(<DefaultNotebookPicker />);
  const row = (name: string) => page.getByRole('button', { name });
  await expect.element(row('House')).toBeDisabled();
  // Neither House nor Read can be made the default, but House is it already and stays visible,
  // disabled. Read is left out.
  expect(row('Read').elements()).toHaveLength(0);
  await row('Garden').click();
  await expect.poll(() => asked).toEqual(['Garden']);
  // After the refusal Garden can be pressed again and House is back as the default.
  await expect.element(row('Garden')).toBeEnabled();
  await expect.element(row('House')).toBeDisabled();

  // Who has missed the row chooses again at once.
  isWilling = true;
  // Nothing is checked between these two presses. Both must arrive in order, and the later one
  // wins, although me goes on answering House.
  await row('Work').click();
  await row('Garden').click();
  await expect.element(row('Garden')).toBeDisabled();
  await expect.poll(() => asked).toEqual(['Garden', 'Work', 'Garden']);
});

test('"Sync now" asks for a network first, and says when it is done and only then', async () => {
  let isDone = false;
  const layer = testDataLayer({ ForceDownsync: () => ({ success: isDone }) });
  const { device } = await show(<SyncSettings />);
  const button = page.getByRole('button', { name: 'Sync now' });
  // Null has to count as no connection here: the message appears and no request is made.
  device.setReachable(null);
  await button.click();
  await expect.element(page.getByText('You need an internet connection to sync.')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  expect(layer.asked).toEqual([]);

  device.setReachable(true);
  await button.click();
  await expect.poll(() => layer.asked).toEqual(['ForceDownsync']);
  // The button being enabled again marks the end of the first attempt. Without this wait the next
  // line could pass too early.
  await expect.element(button).toBeEnabled();
  expect(page.getByText('Sync complete').elements()).toHaveLength(0);
  isDone = true;
  await button.click();
  await expect.element(page.getByText('Sync complete')).toBeVisible();
});
