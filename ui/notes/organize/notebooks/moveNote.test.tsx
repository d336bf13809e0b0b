import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppNavigationContext } from '../../../app/shell/AppNavigation';
import { CalendarStore } from '../../../calendar/store/CalendarStore';
import { testEvent } from '../../../calendar/store/testEvent';
import { CalendarStoreContext } from '../../../calendar/store/useCalendar';
import { featuresEnabled, UserPreferences } from '../../../data';
import { testDataLayer } from '../../../data/testDataLayer';
import { show } from '../../../kit/testScreen';
import { Framed } from '../../testFramed';
import { MoveNoteCreation } from './MoveNoteCreation';

const done = () => page.getByRole('button', { name: 'Done' });
const isOff = (locator = done()) => locator.element().matches(':disabled, [aria-disabled=true]');
const notebook = (label: string, stackID: string | null = null) => ({
  id: label,
  label,
  type: 'Notebook',
  stackID,
});

const supper = testEvent('supper', '18:00', '19:00');
featuresEnabled.home = true;
const pinnedWidget = { widgetType: 'Pinned', contentProvider: { id: 'soup', label: 'Soup' } };
async function showMove(move: (target: unknown) => unknown, isGone = () => false) {
  const pinned: unknown[] = [];
  testDataLayer({
    Note: () => {
      if (isGone()) throw new Error('Missing');
      return {
        label: 'Soup',
        attachments: [],
        parent: { id: 'Recipes', label: 'Recipes', stack: { id: 'Home' } },
      };
    },
    me: () => ({ serviceLevel: 1 }),
    WorkspaceList: () => ({ list: [] }),
    StackedNotebookList: () => ({
      list: [
        { id: 'Home', label: 'Home', type: 'Stack' },
        notebook('Recipes', 'Home'),
        notebook('Sam’s'),
        notebook('Travel'),
      ],
    }),
    Notebook: ({ id }) => ({ label: id, shareCount: 1, CommandPolicy: { canCreateNote: id !== 'Sam’s' } }),
    noteMove: ({ containerID }) => move(containerID),
    HomeBoards: () => ({ list: [{ unindexed: { platformWidgets: { list: [pinnedWidget] } } }] }),
    notePin: ({ note }) => ({ success: pinned.push(note) > 0 }),
  });
  const opened: unknown[] = [];
  const calendar = new CalendarStore(new UserPreferences());
  calendar.attachNoteToEvent(supper, 'soup', false);
  const actions = { showNoteEditor: async (...of: unknown[]) => void opened.push(of) };
  const { log } = await show(
    <AppNavigationContext value={actions as never}>
      <CalendarStoreContext value={calendar}>
        <Framed Content={MoveNoteCreation} />
      </CalendarStoreContext>
    </AppNavigationContext>,
    { params: { noteID: 'soup' } },
  );
  await expect.element(page.getByRole('radio', { name: 'Recipes' })).toBeChecked();
  return { log, opened, calendar, pinned };
}

test.each([
  ['with all its files', true],
  ['without a file that is kept with the original in the trash', false],
])(
  'a note goes only where it may be written, and is opened again under its new id, %s',
  async (_, isWhole) => {
    const asked: unknown[] = [];
    const { log, opened, calendar, pinned } = await showMove(
      (target) => {
        asked.push(target);
        return { success: true, result: 'soup in another account' };
      },
      () => isWhole && asked.length > 0,
    );
    expect(isOff()).toBe(true);
    await expect.poll(() => isOff(page.getByRole('radio', { name: 'Travel' }))).toBe(false);
    expect(isOff(page.getByRole('radio', { name: 'Sam’s' }))).toBe(true);
    await page.getByRole('radio', { name: 'Travel' }).click();
    await expect.poll(isOff).toBe(false);
    await page.getByRole('radio', { name: 'Recipes' }).click();
    await expect.poll(isOff).toBe(true);
    await page.getByRole('radio', { name: 'Travel' }).click();
    await done().click();
    await expect.element(page.getByText('Moved to “Travel”')).toBeVisible();
    expect(asked).toEqual(['Travel']);
    expect(log).toContain('pop');
    await expect.poll(() => opened).toEqual([['soup in another account', { replaceScreen: true }]]);
    expect(calendar.noteIdsOf(supper)).toEqual(['soup in another account']);
    expect(pinned).toEqual(['soup in another account']);
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(page.getByText('Some files stayed behind').elements()).toHaveLength(isWhole ? 0 : 1);
    if (!isWhole) await page.getByRole('button', { name: 'OK', exact: true }).click();
  },
);

test('a refused move tells of no success', async () => {
  let isAsked = false;
  const { opened } = await showMove(() => {
    isAsked = true;
    throw new Error('Permission Denied');
  });
  await expect.poll(() => isOff(page.getByRole('radio', { name: 'Travel' }))).toBe(false);
  await page.getByRole('radio', { name: 'Travel' }).click();
  await done().click();
  await expect.poll(() => isAsked).toBe(true);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(page.getByText('Moved to').query()).toBeNull();
  expect(opened).toEqual([]);
});
