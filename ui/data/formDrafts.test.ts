/*
 * Leaves the disk full past the first retry, then makes room and checks that the latest text gets
 * there without another keystroke.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { FormDrafts } from './formDrafts';
import { testDataLayer } from './testDataLayer';

test('what a full disk didn’t take is on it as soon as there is room', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const disk = { isFull: true, drafts: {} as Record<string, unknown> };
  testDataLayer({
    formDraftKeep({ key, draft }) {
      if (disk.isFull) throw new Error('The disk is full');
      disk.drafts[String(key)] = draft;
      return { success: true };
    },
  });
  const drafts = new FormDrafts();
  for (const typed of ['Call', 'Call Maren']) drafts.set('new task', typed);
  await vi.advanceTimersByTimeAsync(6000);
  disk.isFull = false;
  // Retries follow a failure by 5 seconds: the one at 5 s still failed, the one at 10 s falls in
  // here.
  await vi.advanceTimersByTimeAsync(6000);
  expect(disk.drafts).toEqual({ 'new task': 'Call Maren' });
});
