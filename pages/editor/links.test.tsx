/*
 * Checks how a Google Drive link gets the name of its file as its text. `answer` plays the app: it
 * takes one question from the page, replies under the same `correlationId`, and returns whether
 * the page wanted a connection made. The tests share `page`, which is closed after each of them.
 */
import { afterEach, expect, test } from 'vitest';
import { TestPage } from './testPage';

let page: TestPage;
afterEach(() => page?.close());

const href = 'https://drive.google.com/file/d/plan/view';
/** Answers the page's latest question about the drive. */
async function answer(count: number, connectivity: 'connected' | 'disconnected' | 'offline', name?: string) {
  const { correlationId, resourceIds, makeConnection } = await page.next('useGoogleDriveData', count);
  // Without a name, the spread adds nothing and the entry holds only its `fileId`.
  const metadata = resourceIds.map((fileId) => ({ fileId, ...(name && { data: { label: name } }) }));
  await page.call('resolveUseGoogleDriveData', { correlationId, connectivity, metadata });
  return makeConnection;
}

test('a file chosen on Google Drive is connected from its card, and its name comes into the text', async () => {
  page = await TestPage.edit('<div>a</div>');
  await page.call('createLink', href, null, true);
  await answer(0, 'offline');
  expect(await answer(1, 'disconnected')).toBe(false);
  expect(await page.body()).toContain(`>${href}</a>`);
  // "Connect" stands at the card's end.
  await page.tap(innerWidth - 50, 122);
  expect(await answer(2, 'connected', 'Floor plan')).toBe(true);
  expect(await page.body()).toContain(`href="${href}">Floor plan</a>`);
  // One undo takes away the link together with its name, so the name must not become an undo step
  // of its own.
  await page.call('performUndo');
  expect(await page.body()).toBe('<div>a</div>');
});

test('the name of a file changes no text that was there before', async () => {
  // The link's text equals its address, as in a new link, yet it must stay because it was loaded
  // with the note.
  const body = `<div><a style="--qd-rich-link:true;" href="${href}">${href}</a></div>`;
  page = await TestPage.edit(body);
  await answer(0, 'connected', 'Floor plan');
  expect(await page.body()).toBe(body);
});
