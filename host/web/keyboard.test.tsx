import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { softKeyboard } from './keyboard';

test('the keyboard is up while a field has the focus and the page is lower than usual', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  const keyboard = softKeyboard(true);
  const height = () => keyboard.current.height;
  field.focus();
  await page.viewport(390, 500);
  await expect.poll(height).toBe(344);
  expect(keyboard.current.covers).toBe(0);
  await page.viewport(390, 790);
  await expect.poll(height).toBe(0);

  // Without a field it's the window that somebody has made lower.
  field.remove();
  await page.viewport(390, 400);
  await expect.poll(() => innerHeight).toBe(400);
  expect(height()).toBe(0);
  await page.viewport(390, 844);
});
