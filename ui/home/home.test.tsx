import { expect, test } from 'vitest';
import { isFirstScreenShown } from '../base/firstScreen';
import { testDataLayer } from '../data/testDataLayer';
import { show } from '../kit/testScreen';
import { HorizontalNoteList } from './cards/HorizontalNoteList';

test('Home counts as shown also for people without a note', async () => {
  testDataLayer({});
  const { redraw } = await show(<HorizontalNoteList notes={null} onOpenNote={() => {}} />);
  expect(isFirstScreenShown.get()).toBe(false);
  await redraw(<HorizontalNoteList notes={[]} onOpenNote={() => {}} />);
  await expect.poll(isFirstScreenShown.get).toBe(true);
});
