/*
 * Types into a new note that has no page yet, and polls the stored additions to see that they
 * follow the keys, both before and after the letters are fetched.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Addition } from '../../../protocol/additions';
import { testDataLayer } from '../../data/testDataLayer';
import { expectTyping } from '../../kit';
import type { Editor } from './Editor';
import { claimEarly } from './earlyText';

test('letters for a new note are on the disk before its page is there, and none that were taken back', async () => {
  const { additions } = testDataLayer({});
  // An addition without markup shows its maker instead, so 'typing' stands for one whose letters
  // were all deleted.
  const texts = () => [...additions.values()].map(({ markup, maker }: Addition) => markup ?? maker);
  const begin = () => {
    expectTyping();
    return claimEarly({ manager: {}, beginning: {} } as Editor, 'session');
  };
  const fetch = begin();
  await userEvent.keyboard('tea');
  await expect.poll(texts).toEqual(['<div>tea</div>']);
  expect(fetch().letters).toBe('tea');

  const fetchNone = begin();
  await userEvent.keyboard('x');
  await expect.poll(texts).toEqual(['<div>tea</div>', '<div>x</div>']);
  await userEvent.keyboard('{Backspace}');
  await expect.poll(texts).toEqual(['<div>tea</div>', 'typing']);
  // Fetching no letters drops the empty addition, while 'tea' from the first claim stays stored.
  expect(fetchNone().letters).toBe('');
  await expect.poll(texts).toEqual(['<div>tea</div>']);
});
