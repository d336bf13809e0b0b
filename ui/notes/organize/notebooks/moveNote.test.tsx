/*
 * Runs the screen that moves a note, from choosing a notebook to what follows the move, against a
 * made-up data layer. Each test starts with showMove, which shows the screen for the note “soup”,
 * waits until its own notebook is checked, and hands back the places where side effects are
 * recorded. The tests then choose a notebook, press Done, and look at what was asked of the
 * server, opened, pinned and told. Whether the target shares an account with the note decides if
 * files are fetched first, so the answers for the notebooks differ in that.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Navigator, NavigatorContext } from '../../../app/navigation/controller';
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
/**
 * Accepts either way of being switched off, the native attribute or the ARIA one, so that it works
 * for the Done button as well as for the radio rows.
 */
const isOff = (locator = done()) => locator.element().matches(':disabled, [aria-disabled=true]');
const notebook = (label: string, stackID: string | null = null) => ({
  id: label,
  label,
  type: 'Notebook',
  stackID,
});

/**
 * The calendar links this event to “soup”, so a test can see whether the link follows the note to
 * its new id.
 */
const supper = testEvent('supper', '18:00', '19:00');
featuresEnabled.home = true;
const pinnedWidget = { widgetType: 'Pinned', contentProvider: { id: 'soup', label: 'Soup' } };
/**
 * The callback plays the server's part in the move: it gets the target's id, and what it returns
 * or throws is the answer to the mutation. The file URLs become attachments of the note.
 */
async function showMove(move: (target: unknown) => unknown, { params = {}, files = [] as string[] } = {}) {
  const pinned: unknown[] = [];
  testDataLayer({
    Note: () => ({
      label: 'Soup',
      attachments: files.map((url) => ({ data: { url } })),
      syncContexts: ['PersonalUser'],
      parent: { id: 'Recipes', label: 'Recipes', stack: { id: 'Home' } },
    }),
    me: () => ({ serviceLevel: 1 }),
    WorkspaceList: () => ({ list: [] }),
    StackedNotebookList: () => ({
      list: [
        { id: 'Home', label: 'Home', type: 'Stack' },
        notebook('Recipes', 'Home'),
        notebook('Sam’s'),
        notebook('Travel'),
        notebook('Garden'),
      ],
    }),
    // The ids double as labels. Sam’s refuses new notes, so its row can't be chosen. Travel shares
    // no account with the note, which makes a move there one between accounts, while Garden has
    // “PersonalUser” in common with it.
    Notebook: ({ id }) => ({
      label: id,
      shareCount: 1,
      CommandPolicy: { canCreateNote: id !== 'Sam’s' },
      syncContexts: [id === 'Travel' ? 'VaultUser' : 'PersonalUser'],
    }),
    noteMove: ({ containerID }) => move(containerID),
    HomeBoards: () => ({ list: [{ unindexed: { platformWidgets: { list: [pinnedWidget] } } }] }),
    // push returns the new length, which is at least 1, so the pin is recorded and reported as
    // successful in one expression.
    notePin: ({ note }) => ({ success: pinned.push(note) > 0 }),
  });
  const opened: unknown[] = [];
  const calendar = new CalendarStore(new UserPreferences());
  calendar.attachNoteToEvent(supper, 'soup', false);
  const actions = { showNoteEditor: async (...of: unknown[]) => void opened.push(of) };
  // Two editors lie in the history. Only the one for “soup” may get a new id; “bread” is there to
  // show that other notes keep theirs.
  const routes = ['soup', 'bread'].map((noteID) => ({ key: noteID, name: 'NoteEditor', params: { noteID } }));
  const navigator = new Navigator({ NoteEditor: null }, { routes });
  const { log, device, redraw } = await show(
    <NavigatorContext value={navigator}>
      <AppNavigationContext value={actions as never}>
        <CalendarStoreContext value={calendar}>
          <Framed Content={MoveNoteCreation} />
        </CalendarStoreContext>
      </AppNavigationContext>
    </NavigatorContext>,
    { params: { noteID: 'soup', ...params } },
  );
  // Until the note's own notebook is checked, the screen hasn't loaded, and a test that went on
  // would race with that first selection.
  await expect.element(page.getByRole('radio', { name: 'Recipes' })).toBeChecked();
  return { log, opened, calendar, pinned, device, redraw, navigator };
}

test.each([
  ['with all its files', true],
  ['without a file that is kept with the original in the trash', false],
])(
  'a note goes only where it may be written, and is opened again under its new id, %s',
  async (_, isWhole) => {
    const asked: unknown[] = [];
    const { log, opened, calendar, pinned } = await showMove((target) => {
      asked.push(target);
      return { result: 'soup in another account', lacksFile: !isWhole };
    });
    // The checked notebook is the one that the note is in already, so there is nothing to do yet.
    expect(isOff()).toBe(true);
    // Polls because the row has to become available first. Once Travel is on, the check that Sam’s
    // is off comes from a loaded list as well.
    await expect.poll(() => isOff(page.getByRole('radio', { name: 'Travel' }))).toBe(false);
    expect(isOff(page.getByRole('radio', { name: 'Sam’s' }))).toBe(true);
    await page.getByRole('radio', { name: 'Travel' }).click();
    await expect.poll(isOff).toBe(false);
    // Going back to the note's own notebook must switch Done off again, and choosing alone must
    // send nothing: only Travel is in the list of requests at the end.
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
    // The alert about files comes after the note has been opened under its new id. Without this
    // pause, the check that there is none would pass before it had a chance to appear.
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(page.getByText('Some files stayed behind').elements()).toHaveLength(isWhole ? 0 : 1);
    if (!isWhole) await page.getByRole('button', { name: 'OK', exact: true }).click();
  },
);

async function moveTo(name: string) {
  const row = page.getByRole('radio', { name });
  await expect.poll(() => isOff(row)).toBe(false);
  await row.click();
  await done().click();
}

test('a refused move is told as one', async () => {
  const { opened } = await showMove(() => {
    throw new Error('Permission Denied');
  });
  await moveTo('Travel');
  // By now the screen has been closed, since moveNote closes it before it sends the request; the
  // alert is what tells the user.
  await expect.element(page.getByText('Couldn’t move this note')).toBeVisible();
  expect(page.getByText('Moved to').query()).toBeNull();
  expect(opened).toEqual([]);
  await page.getByRole('button', { name: 'OK', exact: true }).click();
});

test('a note that wasn’t open stays closed under its new id, by which earlier screens know it', async () => {
  const { opened, navigator } = await showMove(() => ({ result: 'new', lacksFile: false }), {
    params: { staysClosed: true },
  });
  await moveTo('Travel');
  await expect.element(page.getByText('Moved to “Travel”')).toBeVisible();
  await expect
    .poll(() => navigator.state.routes.map(({ params }) => params?.noteID))
    .toEqual(['new', 'bread']);
  expect(opened).toEqual([]);
});

test.each([
  ['Travel', 'waits for its files, and ends when the screen is left', []],
  ['Garden', 'needs no files', ['Garden']],
])('a move to “%s” %s', async (name, _, expected) => {
  const moved: unknown[] = [];
  const { device, redraw } = await showMove(
    (target) => {
      moved.push(target);
      return { result: 'soup', lacksFile: false };
    },
    { files: ['soup.zip'] },
  );
  // Replaced as soon as a file is asked for. For Garden that doesn't happen, and calling it at the
  // end does nothing.
  let arrive = () => {};
  const getBlob = () =>
    new Promise<void>((end) => {
      arrive = end;
    });
  // No file counts as cached, so each one needed has to be fetched, and that fetch hangs until the
  // test lets it end.
  Object.assign(device.host, { resourceCache: { isItemCachedForURL: async () => false, getBlob } });
  await moveTo(name);
  const spinner = page.getByRole('progressbar');
  // An empty expectation means that the move has to wait, which the spinner shows. Otherwise the
  // request must go out although no file has arrived.
  if (!expected.length) await expect.element(spinner).toBeVisible();
  else await expect.poll(() => moved).toEqual(expected);
  // Takes the screen away in the middle of the wait. That has to end the spinner, too, not just
  // the move.
  await redraw(null);
  await expect.poll(() => spinner.query()).toBeNull();
  // The file arrives too late. The short wait gives a move that wrongly goes on the time to be
  // recorded.
  arrive();
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(moved).toEqual(expected);
});
