/*
 * Opens real bytes in the viewer and checks what it shows for a long file, for something that is
 * no PDF, and when the network fails. Each test goes through `open`, which stores the bytes under
 * the path that the screen is then given.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { privateFiles } from '../../../host/browser/files';
import { pdfOfPages } from '../../../host/fake/pdfFile';
import { show } from '../../kit/testScreen';
import { PDFViewerScreen } from './PDFViewerScreen';

const files = privateFiles();
/**
 * The test screen is first shown empty, because its device exists only after that. The files have
 * to be in the host before the viewer is drawn and looks for its path.
 */
async function open(bytes: Uint8Array) {
  await files.write('cache/a.pdf', bytes);
  const params = { path: 'cache/a.pdf', filename: 'a.pdf' };
  const { redraw, device, ...shown } = await show(null, { params });
  Object.assign(device.host, { files });
  await redraw(<PDFViewerScreen />);
  return shown;
}

/**
 * Answers with headers, but the body never sends a byte or ends. Only an abort breaks it off, with
 * the signal's reason, as a real fetch would.
 */
const silent: typeof fetch = async (_, options) => {
  const start = (body: ReadableStreamDefaultController) =>
    options?.signal?.addEventListener('abort', () => body.error(options.signal?.reason));
  return new Response(new ReadableStream({ start }), { headers: { 'content-type': 'application/wasm' } });
};
test.each([
  ['can’t be reached', () => Promise.reject(new TypeError('Failed to fetch'))],
  ['has fallen silent', silent],
])('what opens PDFs may be missing when the network %s: the file isn’t called damaged', async (_, answer) => {
  // Only these two timers are faked, so that the wait for a silent network can be skipped while
  // other clocks run on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(answer);
  onTestFinished(() => {
    vi.useRealTimers();
    fetched.mockRestore();
  });
  const { getByText } = await open(pdfOfPages(['one']));
  // The request has to be under way before time is moved on, or its time limit might not have
  // started yet.
  await expect.poll(() => fetched.mock.calls.length).toBe(1);
  await vi.advanceTimersByTimeAsync(20_000);
  await expect.element(getByText('Unable to download this attachment.')).toBeVisible();
});

test('pages are shown as people come to them, and read to those who don’t see them', async () => {
  const { getByRole } = await open(pdfOfPages(Array.from({ length: 200 }, (_, i) => `page ${i + 1}`)));
  await expect.element(getByRole('img', { name: 'page 1', exact: true })).toBeVisible();
  // Far fewer pictures than the 200 pages: only pages near the visible part are drawn.
  expect(getByRole('img').all().length).toBeLessThan(6);
  // The keys go to the element in focus, so the group of pages needs it before End can lead to the
  // last page.
  (getByRole('group', { name: 'a.pdf' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{End}');
  await expect.element(getByRole('img', { name: 'page 200' })).toBeVisible();
});

test('what is no PDF says so', async () => {
  const { getByText } = await open(new TextEncoder().encode('hello'));
  await expect.element(getByText('This file is damaged, or it isn’t a PDF.')).toBeVisible();
});
