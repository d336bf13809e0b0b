import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { TasksKingdom } from './TasksKingdom';

const COUNT = 2000;

test('two thousand tasks can be scrolled through, and only the rows near the screen exist', async () => {
  const list = Array.from({ length: COUNT }, (_, i) => ({
    id: `t${i}`,
    label: `Task ${i + 1}`,
    status: 'open',
    dueDate: null,
    flag: null,
    sortWeight: String(i).padStart(4, '0'),
    taskGroupNoteLevelID: 'g',
    reminders: [],
    parent: { id: 'n', label: 'Moving house', updated: 1, noteContentInfo: { taskGroupNoteLevelIDs: ['g'] } },
  }));
  testDataLayer({ TaskList: () => ({ list }), Note: () => ({ CommandPolicy: { canEditContent: true } }) });
  await page.viewport(390, 844);
  const { getByRole } = await show(<TasksKingdom />);
  await expect.element(getByRole('checkbox', { name: 'Task 1', exact: true })).toBeVisible();
  const first = getByRole('checkbox', { name: 'Task 1', exact: true }).element();
  let scroller = first.parentElement!;
  while (scroller.scrollHeight <= scroller.clientHeight + 1000) scroller = scroller.parentElement!;
  for (const share of [0.5, 1]) {
    scroller.scrollTop = share * scroller.scrollHeight;
    const name = `Task ${Math.round(share * COUNT)}`;
    await expect.element(getByRole('checkbox', { name, exact: true })).toBeInTheDocument();
    expect(getByRole('checkbox').elements().length).toBeLessThan(100);
  }
});
