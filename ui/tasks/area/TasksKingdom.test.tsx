/*
 * Draws the task screen in a real browser with made-up answers and checks what can be seen,
 * reached and measured. Each test sets its answers with testDataLayer before drawing, and those
 * after the first empty the watcher cache if they use such answers, because the made-up notes
 * share one id. Tests of large type draw nothing first, set the device's font scale, and only then
 * draw the screen within the provider that reads it.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { destroyWatcherCache } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { FontScaleProvider, GrowingIcons } from '../../kit';
import { show } from '../../kit/testScreen';
import { initialValue, TasksKingdomContext } from '../state';
import type { TaskFilter } from './documents';
import { filterSections } from './filters';
import { TaskList } from './TaskList';
import { TasksKingdom } from './TasksKingdom';

const COUNT = 2000;

/**
 * Ids and the note's id are the same in each call, so two calls give tasks that collide unless
 * their ids are replaced. The sort weight is padded because it is a string: without zeros "10"
 * would come before "2".
 */
const tasksIn = (label: string, count: number) =>
  Array.from({ length: count }, (_, i) => ({
    id: `t${i}`,
    label: `Task ${i + 1}`,
    status: 'open',
    dueDate: null,
    flag: null,
    sortWeight: String(i).padStart(4, '0'),
    taskGroupNoteLevelID: 'g',
    reminders: [],
    parent: { id: 'n', label, updated: 1, noteContentInfo: { taskGroupNoteLevelIDs: ['g'] } },
  }));

test('two thousand tasks can be scrolled through, and only the rows near the screen exist', async () => {
  testDataLayer({
    TaskList: () => ({ list: tasksIn('Moving house', COUNT) }),
    Note: () => ({ CommandPolicy: { canEditContent: true } }),
  });
  await page.viewport(390, 844);
  const { getByRole } = await show(<TasksKingdom />);
  await expect.element(getByRole('checkbox', { name: 'Task 1', exact: true })).toBeVisible();
  const first = getByRole('checkbox', { name: 'Task 1', exact: true }).element();
  let scroller = first.parentElement!;
  // Climbs from the first checkbox to the nearest ancestor that has over 1000 pixels to scroll,
  // which passes by small overflows on the way.
  while (scroller.scrollHeight <= scroller.clientHeight + 1000) scroller = scroller.parentElement!;
  for (const share of [0.5, 1]) {
    // The height is read anew in each pass. Half of it should bring Task 1000 near the screen, the
    // whole of it Task 2000; the browser stops at the end by itself.
    scroller.scrollTop = share * scroller.scrollHeight;
    const name = `Task ${Math.round(share * COUNT)}`;
    await expect.element(getByRole('checkbox', { name, exact: true })).toBeInTheDocument();
    // Without this limit a list that draws all 2000 rows would pass as well.
    expect(getByRole('checkbox').elements().length).toBeLessThan(100);
  }
});

test.each([true, false])(
  'completed tasks are only reopened by who may change them (%s)',
  async (canEditContent) => {
    destroyWatcherCache();
    // Completed tasks are needed because the heading offers its options only if there is one.
    const tasks = tasksIn('Plan', 2).map((task) => ({ ...task, status: 'completed' }));
    testDataLayer({
      TaskList: () => ({ list: tasks }),
      Note: () => ({ CommandPolicy: { canEditContent } }),
    });
    const { getByRole } = await show(<TasksKingdom />);
    const options = getByRole('button', { name: 'Options for “Plan”' });
    await expect.element(getByRole('button', { name: /^Plan/ })).toBeVisible();
    // Polled rather than read once: the button counts as allowed until the note's policy arrives,
    // so in the false case it may be there for a moment.
    await expect.poll(() => options.elements().length).toBe(canEditContent ? 1 : 0);
  },
);

test('a day’s tasks are those for this day, wherever it was chosen', async () => {
  destroyWatcherCache();
  // With a time zone the date stands for a day in that zone, without one for a moment in the local
  // zone.
  const on = (label: string, dueDate: number, timeZone?: string) => ({
    ...tasksIn('Trip', 1)[0],
    id: label,
    label,
    dueDate,
    dueDateUIOption: timeZone ? 'date_only' : 'date_time',
    timeZone,
  });
  // Fourteen hours ahead of UTC, so its days begin well before those of most other places. Seen
  // from UTC, nine o'clock there on the 6th is 19:00 on the 5th, and on the 7th it is 19:00 on the
  // 6th.
  const timeZone = 'Pacific/Kiritimati';
  const tasks = [
    on('Late on the 5th', new Date(2027, 0, 5, 23, 30).getTime()),
    on('Late on the 6th', new Date(2027, 0, 6, 23, 30).getTime()),
    on('The 6th there', Date.parse('2027-01-06T09:00+14:00'), timeZone),
    on('The 7th there', Date.parse('2027-01-07T09:00+14:00'), timeZone),
  ];
  testDataLayer({
    // Filters by the asked range as a server would. Where the local zone is UTC, "The 6th there"
    // lies before the chosen day, so it is only found if the question reaches further than that
    // day.
    TaskList: ({ filters }) => {
      const { min, max } = (filters as TaskFilter[]).find(({ field }) => field === 'dueDate')!;
      return { list: tasks.filter(({ dueDate }) => dueDate >= min!.int && dueDate <= max!.int) };
    },
    Note: () => ({ CommandPolicy: { canEditContent: true } }),
  });
  // From local midnight to the last millisecond before the next one, both ends included.
  const dueDateRange = {
    fromDate: new Date(2027, 0, 6).getTime(),
    toDate: new Date(2027, 0, 7).getTime() - 1,
  };
  // A fixed state with a dispatch that does nothing takes the place of the screen's reducer, so
  // the range can be given directly.
  const { getByRole } = await show(
    <TasksKingdomContext value={[{ ...initialValue, filters: { dueDateRange } }, vi.fn()]}>
      <TaskList />
    </TasksKingdomContext>,
  );
  await expect.element(getByRole('checkbox').first()).toBeVisible();
  const names = getByRole('checkbox')
    .elements()
    .map((box) => box.getAttribute('aria-label'));
  // Sorted, since only the choice of tasks matters here and not their order.
  expect(names.sort()).toEqual(['Late on the 6th', 'The 6th there']);
});

test('a note without a title is named as other lists name it', async () => {
  destroyWatcherCache();
  const note = { label: 'Untitled', isUntitled: true, snippet: 'Party plan · Order cake' };
  testDataLayer({
    TaskList: () => ({ list: tasksIn('Untitled', 1) }),
    Note: () => ({ ...note, CommandPolicy: { canEditContent: true } }),
  });
  const { getByRole, getByText } = await show(<TasksKingdom />);
  await expect.element(getByText('Party plan')).toBeVisible();
  await getByRole('tab', { name: 'By date' }).click();
  // By date there is no note heading, so the name has to appear in the task's own row. The s flag
  // lets the pattern run across line breaks.
  await expect.element(getByRole('button', { name: /Task 1.*Party plan/s })).toBeVisible();
});

test.each([1, 2])(
  'a task’s circle is level with its name, in the middle of the row, with texts %i times as large',
  async (fontScale) => {
    destroyWatcherCache();
    testDataLayer({
      TaskList: () => ({ list: tasksIn('Trip', 1) }),
      Note: () => ({ CommandPolicy: { canEditContent: true } }),
    });
    const { device, redraw, getByRole, getByText } = await show(null);
    device.state.fontScale = fontScale;
    await redraw(
      <FontScaleProvider>
        <TasksKingdom />
      </FontScaleProvider>,
    );
    const label = getByText('Task 1', { exact: true });
    await expect.element(label).toBeVisible();
    const middleOf = (element: Element) => {
      const { top, height } = element.getBoundingClientRect();
      return top + height / 2;
    };
    // The checkbox is a touch area at least 44 wide; its first child is the circle that is seen.
    const circle = getByRole('checkbox').element().firstElementChild!;
    // With 0 digits the two middles may differ by less than half a pixel.
    expect(middleOf(circle)).toBeCloseTo(middleOf(label.element()), 0);
    expect(middleOf(circle)).toBeCloseTo(middleOf(getByRole('button', { name: 'Task 1' }).element()), 0);
    expect(circle.getBoundingClientRect().width).toBe(24 * fontScale);
  },
);

test('large names take a second line, and every row is as high as its texts', async () => {
  destroyWatcherCache();
  // The first argument names the note, so this long text is measured in the heading, while the
  // second task gets a long label of its own.
  const [short, long] = tasksIn('Sixteen letters for the harbour office', 2);
  const label = 'Ask the harbour office for the room';
  testDataLayer({
    TaskList: () => ({ list: [{ ...long, label }, short] }),
    Note: () => ({ CommandPolicy: { canEditContent: true } }),
  });
  await page.viewport(390, 844);
  const { device, redraw, getByText } = await show(null);
  device.state.fontScale = 2;
  await redraw(
    <FontScaleProvider>
      <TasksKingdom />
    </FontScaleProvider>,
  );
  await expect.element(getByText(label)).toBeVisible();
  for (const [name, lines] of [
    ['Sixteen letters for the harbour office', 2],
    [label, 2],
    ['Task 1', 1],
  ] as const) {
    const words = getByText(name, { exact: true }).element();
    const { top, bottom, height } = words.getBoundingClientRect();
    const row = words.closest('[role=listitem], li')!.getBoundingClientRect();
    // Height divided by line height gives the number of lines drawn.
    expect(Math.round(height / Number.parseFloat(getComputedStyle(words).lineHeight))).toBe(lines);
    expect(top).toBeGreaterThanOrEqual(row.top);
    expect(bottom).toBeLessThanOrEqual(row.bottom);
    // Catches a height worked out with a line too many. At scale 2, a task row without details has
    // 2 × 2 × 14.5 = 58 around its name, just below the limit.
    expect(row.height - height).toBeLessThan(65);
  }
});

test('large icons of the filter menu keep clear of its words', async () => {
  const { device, redraw, getByText } = await show(null);
  device.state.fontScale = 2;
  // The first section holds the menu's rows; the default only satisfies the types, as the loop
  // below fails if no row is drawn.
  const [{ data } = { data: [] }] = filterSections({}, vi.fn(), vi.fn());
  await redraw(
    <FontScaleProvider>
      <GrowingIcons>
        {data.map(({ key, RowComponent }) => RowComponent && <RowComponent key={key} onPress={vi.fn()} />)}
      </GrowingIcons>
    </FontScaleProvider>,
  );
  for (const name of ['Show completed tasks', 'Due date', 'Location', 'Creator']) {
    const words = getByText(name, { exact: true }).element();
    const icon = words.parentElement!.querySelector('svg')!;
    // More than 8 pixels must remain between the icon's right edge and the words.
    expect(words.getBoundingClientRect().left).toBeGreaterThan(icon.getBoundingClientRect().right + 8);
  }
});
