/*
 * Drives the screens for choosing a place, a person, a range of dates and a note to pin, in a real
 * browser. Apart from the two tests of dates, each fills testDataLayer with resolvers before it
 * shows a screen, so that the first query finds them. The tests then act through roles and visible
 * text. What a screen hands back is gathered in a local array, whose order and length are checked
 * too.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { gql } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { Framed } from '../testFramed';
import { SelectDateRangeCustom } from './SelectDateRangeCustom';
import { SelectLocation } from './SelectLocation';
import { SelectNoteScreen } from './SelectNoteScreen';
import { SelectUser } from './SelectUser';

const text = (value: string) => page.getByText(value, { exact: true });
const done = () => page.getByRole('button', { name: 'Done' });
/**
 * Off counts whether the button carries the native attribute or only the ARIA one. With no such
 * button element() throws, so a missing Done fails the test.
 */
const isOff = () => done().element().matches(':disabled, [aria-disabled=true]');

const note = (label: string) => ({ id: label, type: 'Note', label });
const notebook = (label: string, children: object[] = []) => ({
  id: label,
  type: 'Notebook',
  label,
  children,
  inWorkspace: false,
  stack: null,
});

test('a place is found, chosen, removed and handed back', async () => {
  testDataLayer({
    StackList: () => ({
      list: [
        {
          id: 'Travel',
          type: 'Stack',
          label: 'Travel',
          notebooks: [notebook('Porto', [note('Hotel')]), notebook('Athens')],
        },
      ],
    }),
    // Porto comes twice, here with its stack and above inside Travel, yet the rows below must show
    // it once.
    NotebookList: () => ({ list: [notebook('Recipes'), { ...notebook('Porto'), stack: { id: 'Travel' } }] }),
    WorkspaceList: () => ({ list: [] }),
  });
  const told: unknown[] = [];
  const initialLocation = { id: 'Recipes', type: 'Notebook', label: 'Recipes' };
  const params = { initialLocation, onSubmit: (location?: { id: string }) => told.push(location?.id) };
  await show(<Framed Content={SelectLocation} />, { params });
  await expect.element(text('Travel')).toBeVisible();
  // The keyboard would cover the places.
  expect(document.activeElement).not.toBeInstanceOf(HTMLInputElement);
  expect(text('Porto').query()).toBeNull();
  // The choice still equals initialLocation, so there is nothing to hand back. Travel turns Done
  // on, Recipes turns it off again, and clearing turns it on, since no place also differs from
  // Recipes.
  expect(isOff()).toBe(true);
  await page.getByRole('button', { name: 'Expand' }).click();
  await expect.element(text('Porto')).toBeVisible();
  const rows = page.getByRole('radio').elements();
  // Athens precedes Porto though the data have them the other way round. The number tells how much
  // lies directly inside: two notebooks in Travel, one note in Porto.
  expect(rows.map((row) => row.textContent)).toEqual(['Travel(2)', 'Athens(0)', 'Porto(1)', 'Recipes(0)']);
  await page.getByRole('radio', { name: 'Travel' }).click();
  await expect.poll(isOff).toBe(false);
  await page.getByRole('radio', { name: 'Recipes' }).click();
  await expect.poll(isOff).toBe(true);
  await page.getByRole('button', { name: 'Clear Recipes' }).click();
  await expect.poll(isOff).toBe(false);
  await done().click();
  await page.getByRole('searchbox').or(page.getByRole('textbox')).fill('rec');
  await expect.element(text('Travel')).not.toBeInTheDocument();
  // A click needs exactly one match, so this also proves that the search left a single row.
  await page.getByRole('radio').click();
  // The one entry is from Done after the clearing, when there was no location. Choosing a row
  // submits nothing by itself.
  expect(told).toEqual([undefined]);
});

test('a person is offered once, and by an address or a label where there is no name', async () => {
  const user = (id: string, more = {}) => ({
    user: { id, label: id, name: null, email: `${id}@a.example`, ...more },
  });
  testDataLayer({
    // Six entries make three rows: the second ada repeats an id, the entry with an empty label is
    // left out despite its address, and the empty object has no user. With no name, bo is shown by
    // address; cy lacks that as well and is shown by label.
    MembershipList: () => ({
      list: [
        user('ada', { name: 'Ada' }),
        user('ada'),
        user('bo'),
        user('cy', { email: null }),
        user('x', { label: '' }),
        {},
      ],
    }),
  });
  const userProfilesQuery = gql('{ MembershipList { list { id } } }');
  await show(<Framed Content={SelectUser} />, { params: { userProfilesQuery, onSubmit() {} } });
  await expect.element(text('Ada')).toBeVisible();
  expect(page.getByRole('radio').elements()).toHaveLength(3);
  await expect.element(text('cy')).toBeVisible();
  await page.getByRole('radio', { name: /bo@/ }).click();
  await expect.element(page.getByRole('button', { name: 'Clear bo@a.example' })).toBeVisible();
});

test('each end of a range is told as soon as it is set, and keeps the other in its limits', async () => {
  const told: string[] = [];
  const tell = (end: string) => (time: number) => told.push(`${end} ${new Date(time).getDate()}`);
  // Months count from zero, so 4 is May. Noon keeps the day well away from either midnight.
  const day = (date: number) => new Date(2026, 4, date, 12).getTime();
  await show(<SelectDateRangeCustom />, {
    params: {
      initialFromDate: day(4),
      initialToDate: day(10),
      onSetFromDate: tell('from'),
      onSetToDate: tell('to'),
    },
  });
  const field = () => document.querySelector<HTMLInputElement>('input[type=date]')!;
  await page.getByRole('button', { name: /^Start/ }).click();
  // The start has no lower limit, and the end, 10 May, is its upper one. For the end, the start
  // becomes the lower limit.
  expect([field().value, field().min, field().max]).toEqual(['2026-05-04', '', '2026-05-10']);
  expect(field().offsetHeight).toBe(44);
  await page.getByRole('button', { name: /^End/ }).click();
  expect([field().value, field().min]).toEqual(['2026-05-10', '2026-05-04']);
  await page.elementLocator(field()).fill('2026-05-12');
  await page.getByRole('button', { name: /^Start/ }).click();
  await page.elementLocator(field()).fill('2026-05-06');
  // Only the two fills are told, in their order; opening an end tells nothing.
  expect(told).toEqual(['to 12', 'from 6']);
});

test('each press opens the calendar, and a typed date counts once its year is whole', async () => {
  // The real method would open the browser's own calendar, so a stub counts the calls instead. It
  // sits on the prototype that all inputs share, hence the restoring even after a failure.
  const showPicker = vi.spyOn(HTMLInputElement.prototype, 'showPicker').mockImplementation(() => {});
  onTestFinished(() => showPicker.mockRestore());
  const told: string[] = [];
  const params = {
    initialFromDate: new Date(2026, 4, 4).getTime(),
    initialToDate: new Date(2029, 4, 10).getTime(),
    onSetFromDate: (time: number) => told.push(new Date(time).toDateString()),
    onSetToDate() {},
  };
  await show(<SelectDateRangeCustom />, { params });
  const start = page.getByRole('button', { name: /^Start/ });
  // The second press falls on an end that is already open, and must call the picker again.
  for (const times of [1, 2]) {
    await start.click();
    expect(showPicker).toHaveBeenCalledTimes(times);
  }
  // Keys go to whatever has the focus, so the presses must have left it in the date field. They
  // fill month, day and year in turn: 02, 09, 2028.
  await userEvent.keyboard('02092028');
  expect(told.at(-1)).toBe('Wed Feb 09 2028');
  // On its way to 2028 the year reads 0002, 0020 and 0202. None of these may be told: an entry
  // must end in 2026, where the field began, or in 2028.
  expect(told.filter((day) => !/20(26|28)$/.test(day))).toEqual([]);
});

test('a note is found by its title and pinned in place of the old one', async () => {
  const asked: unknown[] = [];
  const one = { id: 'Recipes', type: 'Notebook', label: 'Recipes', childrenCount: 1, inWorkspace: false };
  testDataLayer({
    StackList: () => ({
      list: [{ ...one, type: 'Stack', label: 'Empty stack', notebooks: [{ childrenCount: 0 }] }],
    }),
    NotebookList: () => ({ list: [{ ...one, stack: null }] }),
    // Yard holds a note itself, while Dock holds only a notebook with nothing in it, so just Yard
    // is offered. The stack above is left out for the same reason as Dock.
    WorkspaceList: () => ({
      list: [
        { ...one, type: 'Workspace', label: 'Yard', id: 'Yard', children: [{ type: 'Note' }] },
        {
          ...one,
          type: 'Workspace',
          label: 'Dock',
          id: 'Dock',
          children: [{ type: 'Notebook', childrenCount: 0 }],
        },
      ],
    }),
    NoteList: () => ({
      count: 2,
      list: ['Soup', 'Bread soup'].map((label) => ({ id: label, label, updated: 1 })),
    }),
    Note: ({ id }) => ({ label: id }),
    // push returns the new length, at least 1, so the expression goes on to yield the success
    // object.
    noteUnpin: ({ note }) => asked.push(`unpin ${note}`) && { success: true },
    notePin: ({ note }) => asked.push(`pin ${note}`) && { success: true },
  });
  const { log } = await show(<Framed Content={SelectNoteScreen} />, {
    params: { isPinModeEnabled: true, pinnedNoteID: 'Soup', showReplaceTitle: true },
  });
  await expect.element(text('Recipes')).toBeVisible();
  await expect.element(text('Yard')).toBeVisible();
  // Looked for only after Recipes and Yard are visible; earlier, absence could just mean that
  // nothing had loaded.
  for (const empty of ['Empty stack', 'Dock']) expect(text(empty).query()).toBeNull();
  await page.getByPlaceholder('Find notes').fill('soup');
  await page.getByRole('radio', { name: /^Soup/ }).click();
  const pin = page.getByRole('button', { name: 'Pin', exact: true });
  // Soup is the note already pinned, so it can't be pinned again.
  expect(pin.element().matches(':disabled, [aria-disabled=true]')).toBe(true);
  await page.getByRole('radio', { name: 'Bread soup' }).click();
  await pin.click();
  await expect.element(page.getByText('Pinned “Bread soup” to Home')).toBeVisible();
  // A single call replaces the old pin, with no unpin before it.
  expect(asked).toEqual(['pin Bread soup']);
  expect(log).toContain('pop');
});
