/*
 * Draws the filter screens in a browser, presses their controls and checks what Done hands back.
 * The callbacks in the params push into a local array, so a test sees the full list of calls and
 * not just the last. The tags are made up and use their ids as labels, so a query, a label and a
 * row's name can be matched by eye. Two tests stand apart: one counts the offered contents, the
 * other measures a date in large type.
 */
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { Screen } from '../../../app/navigation/routes';
import { testDataLayer } from '../../../data/testDataLayer';
import { FontScaleProvider } from '../../../kit';
import { show } from '../../../kit/testScreen';
import { Framed } from '../../testFramed';
import type { SearchFilter } from '../grammar';
import { FilterNotes } from './FilterNotes';
import { FilterNotesMainScreen } from './FilterNotesMainScreen';
import { FilterSelectContains, offeredContents } from './FilterSelectContains';
import { FilterSelectSource } from './FilterSelectSource';
import { FilterSelectTags } from './FilterSelectTags';
import { SelectDateRange } from './SelectDateRange';

const done = page.getByRole('button', { name: 'Done' });
/**
 * Accepts either way of marking a button as disabled. It reads the element at once, so checks
 * after a press poll it until the new state is drawn.
 */
const isOff = () => done.element().matches(':disabled, [aria-disabled=true]');
/**
 * The label and the icon are fillers, as the assertions compare only queries.
 */
const filter = (query: string): SearchFilter => ({ label: query, icon: 'tag', query });
const tag = (id: string) => ({
  id,
  label: id,
  refsCount: 1,
  indentationLevel: 0,
  isBusiness: false,
  isShared: false,
  isPersonal: true,
});

// Each case gives a name, the screen, the given query, the rows to press, whether Done is enabled
// at first, and the queries handed back. In the first, `work` is removed and added again after
// `home`, yet comes out first, because useFilters puts given filters before new ones.
test.each<[string, Screen, string, string[], boolean, string]>([
  ['tags', FilterSelectTags, 'tagGuid:work', ['home', 'work', 'work'], false, 'tagGuid:work tagGuid:home'],
  ['tags', FilterSelectTags, 'tagGuid:work', ['work'], false, ''],
  ['contents', FilterSelectContains, 'contains:attachment', ['Attachments'], false, ''],
  [
    'contents',
    FilterSelectContains,
    'contains:"table"',
    ['Audio'],
    false,
    'contains:"table" contains:"fileAudio"',
  ],
  // Another word for the same source is written anew.
  ['the source', FilterSelectSource, 'source:mobile.ios', [], true, 'source:mobile.*'],
  ['the source', FilterSelectSource, 'source:web.clip', ['Web'], false, 'source:web.*'],
])('%s are handed back once they differ', async (_, Content, given, presses, isOnAtFirst, expected) => {
  testDataLayer({ AllTagsWithHierarchy: () => [tag('home'), tag('work')], Tag: ({ id }) => ({ label: id }) });
  const back: string[] = [];
  await show(<Framed Content={Content} />, {
    params: {
      rowSpecificFilters: [filter(given)],
      // Joined into one text, so that handing back no filters gives one empty entry, which differs
      // from not being called.
      setRowSpecificFilters: (filters: SearchFilter[]) =>
        back.push(filters.map(({ query }) => query).join(' ')),
    },
  });
  // Checked before the presses: only a source that is written anew may start with Done enabled.
  await expect.poll(isOff).toBe(!isOnAtFirst);
  // The source allows one choice and so has radios; the other screens have checkboxes. An exact
  // name keeps longer names that contain it from matching.
  for (const name of presses)
    await page
      .getByRole(Content === FilterSelectSource ? 'radio' : 'checkbox', { name, exact: true })
      .click();
  await expect.poll(isOff).toBe(false);
  await done.click();
  expect(back).toEqual([expected]);
});

test('what a note can hold depends on whether there are tasks', () => {
  expect([offeredContents(false).length, offeredContents(true).length]).toEqual([29, 32]);
});

test('filters that no row stands for stay', async () => {
  const back: string[][] = [];
  // `notebook` isn't a known prefix, and `creatorID` belongs to a kind without a row. Both have to
  // survive, in their old order, when the switch takes away the reminder filter.
  await show(<Framed Content={FilterNotes} />, {
    params: {
      filters: ['notebook:"x"', 'creatorID:7', 'reminderOrder:*', 'tagGuid:a'].map(filter),
      onSubmit: (filters: SearchFilter[]) => back.push(filters.map(({ query }) => query)),
    },
  });
  expect(isOff()).toBe(true);
  await page.getByRole('switch').click();
  await expect.poll(isOff).toBe(false);
  await done.click();
  expect(back).toEqual([['notebook:"x"', 'creatorID:7', 'tagGuid:a']]);
});

test('the days that were chosen are shown in full, also in large type', async () => {
  const { device, redraw } = await show(null);
  // Nothing is drawn until the scale is set, which is why the test starts with an empty screen.
  device.state.fontScale = 2;
  await redraw(
    <FontScaleProvider>
      <View style={{ width: 360 }}>
        <FilterNotesMainScreen
          createdLabel="Dec 22 - Dec 28"
          tagCount={0}
          containsCount={0}
          reminderSwitchValue={false}
          onPressReminderSwitchValue={() => {}}
          navigateToFilterScreen={() => {}}
        />
      </View>
    </FontScaleProvider>,
  );
  // Text that is cut has a scroll width greater than its visible width.
  const days = page.getByText('Dec 22 - Dec 28').element();
  expect(days.scrollWidth).toBeLessThanOrEqual(days.clientWidth);
});

test('the pill of a suggestion leads to its own days', async () => {
  const back: { selectedOption?: string }[] = [];
  const { log } = await show(<Framed Content={SelectDateRange} />, {
    params: {
      dateRangeSuggestions: ['dateRangeSuggToday', 'dateRangeSuggLast7Days', 'dateRangeSuggCustom'],
      onSubmit: (range: object) => back.push(range),
    },
  });
  await page.getByRole('radio', { name: 'Today' }).click();
  // Today begins and ends on the same day, so the pill names a single date, such as "Dec 22". The
  // pattern matches that and not a range.
  await page.getByRole('button', { name: /^\w{3} \d+$/ }).click();
  expect(log).toContain('push SelectCustomDateRange');
  await expect.element(page.getByRole('radio', { name: /Custom/ })).toBeChecked();
  await done.click();
  // Midnight in local time. No date callback is called in this test, so the date is the one that
  // openCustom stored.
  const start = new Date().setHours(0, 0, 0, 0);
  expect(back).toMatchObject([{ selectedOption: 'dateRangeSuggCustom', fromDate: start }]);
});
