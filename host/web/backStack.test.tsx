import { expect, test, vi } from 'vitest';
import type { BackHandler } from '../types';
import { BackStack } from './backStack';

const position = () => (history.state as { quilldex?: number } | null)?.quilldex ?? 0;
const tap = () => dispatchEvent(new PointerEvent('pointerup'));
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Screens that lie on each other, and a dialog over them. */
function start() {
  const log: string[] = [];
  const stack = new BackStack(() => log.push('reload'));
  let screens = 0;
  let left = 0;
  const listeners = new Set<() => void>();
  const show = (count: number) => {
    screens = count;
    for (const listener of listeners) listener();
  };
  const handler: BackHandler = Object.assign(
    () => {
      if (screens === 0) return false;
      log.push(`screen ${screens}`);
      left++;
      show(screens - 1);
      return true;
    },
    {
      steps: () => screens,
      onStepsChange: (listener: () => void) => {
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
      forward: () => {
        if (left === 0) return false;
        left--;
        show(screens + 1);
        return true;
      },
      forget: () => {
        left = 0;
      },
    },
  );
  stack.addHandler(handler);
  const openDialog = () => {
    const close = stack.addHandler(() => {
      log.push('dialog');
      close();
      return true;
    });
    return close;
  };
  return { stack, log, show, openDialog, shown: () => screens };
}

test('each step through the browser’s history closes one thing or brings one back', async () => {
  const { stack, log, show, openDialog, shown } = start();
  tap();
  show(2);
  openDialog();
  expect(position()).toBe(3);
  // Quickly, and without a touch in between.
  for (let step = 1; step <= 3; step++) {
    history.back();
    await expect.poll(() => log.length).toBe(step);
  }
  expect(log).toEqual(['dialog', 'screen 2', 'screen 1']);
  expect(position()).toBe(0);

  history.forward();
  await expect.poll(shown).toBe(1);
  history.back();
  await expect.poll(shown).toBe(0);

  // What was opened since has taken the place of the screen that was left: forward leads to neither.
  tap();
  const close = openDialog();
  expect(position()).toBe(1);
  close();
  await expect.poll(position).toBe(0);
  history.forward();
  await wait(50);
  expect(shown()).toBe(0);
  await expect.poll(position).toBe(0);

  // What is closed in the app leaves no step behind that would do nothing.
  tap();
  show(1);
  openDialog()();
  show(0);
  await expect.poll(position).toBe(0);
  await wait(50);
  expect(log).toHaveLength(4);

  // A page that is being loaded isn't broken off. If none comes after all, the next touch puts things right.
  tap();
  openDialog()();
  dispatchEvent(new Event('beforeunload'));
  openDialog()();
  await wait(400);
  expect(position()).toBe(1);
  tap();
  await expect.poll(position).toBe(0);

  // The browser drops a page that it begins to load while a step is on its way.
  const { go } = history;
  vi.spyOn(history, 'go').mockImplementationOnce((steps) => {
    dispatchEvent(new Event('beforeunload'));
    go.call(history, steps);
  });
  openDialog()();
  await expect.poll(() => log.at(-1)).toBe('reload');
  log.pop();
  tap();

  // A question that insists on an answer stays, however often one steps back.
  const insist = stack.addHandler(() => log.push('insists') > 0);
  for (let step = 5; step <= 6; step++) {
    history.back();
    await expect.poll(() => log.length).toBe(step);
    await expect.poll(position).toBe(1);
  }
  insist();
});
