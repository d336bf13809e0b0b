/*
 * Starts real workers on the same private files, one after another or overlapping. Each good start
 * adds one row and answers with the count, so a count that is one higher shows both that the start
 * succeeded and that the earlier rows are still there.
 */
import { expect, test } from 'vitest';

function begin(failure?: string) {
  const worker = new Worker(new URL('./openFiles.worker.ts', import.meta.url), { type: 'module' });
  const answer = new Promise((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = ({ message }) => reject(new Error(message));
  });
  worker.postMessage(failure);
  return { answer, worker };
}

test('a start that finds files in use waits for them, and one that fails leaves them as they are', async () => {
  const first = begin();
  const rows = (await first.answer) as number;
  const second = begin('InvalidStateError');
  // Long enough for the second worker to meet files in use, and far below the ten seconds for
  // which it tries again.
  await new Promise((done) => setTimeout(done, 300));
  // Its page has gone.
  first.worker.terminate();
  expect(await second.answer).toBe(rows + 1);
  second.worker.terminate();
  const broken = begin('NotReadableError');
  expect(await broken.answer).toBe('NotReadableError');
  // The files can be opened again, although the worker still runs.
  const last = begin();
  // Two more than at first, since the broken start added no row.
  expect(await last.answer).toBe(rows + 2);
  broken.worker.terminate();
  last.worker.terminate();
});

test('files that could not all be listed early are opened by the library', async () => {
  const first = begin();
  const rows = (await first.answer) as number;
  first.worker.terminate();
  // This worker's listing breaks after one entry.
  const second = begin('list');
  expect(await second.answer).toBe(rows + 1);
  second.worker.terminate();
});

test('a worker that has closed the store leaves its files to the next one, although it still runs', async () => {
  const first = begin();
  const rows = (await first.answer) as number;
  first.worker.postMessage('close');
  const second = begin();
  expect(await second.answer).toBe(rows + 1);
  for (const { worker } of [first, second]) worker.terminate();
});
