/*
 * Browser tests for the month calendar: moving between days with the keyboard, and which days can
 * be chosen. A helper shows the calendar and collects the reported days, and the tests find its
 * buttons by their accessible names.
 */
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { formatLongDateForLocale } from '../../data';
import { MonthCalendar } from '..';
import { arrowKeys } from '../arrowKeys';
import { show } from '../testScreen';

async function open(allowsPast?: boolean) {
  const chosen: Date[] = [];
  const { getByRole, unmount } = await show(
    <View {...arrowKeys}>
      <MonthCalendar value={undefined} onChange={(day) => chosen.push(day)} allowsPast={allowsPast} />
    </View>,
  );
  // A date is turned into the same long text that the calendar uses as a day's label. The match is
  // exact, so that a name contained in a longer one doesn't match both.
  const button = (name: string | Date) =>
    getByRole('button', {
      name: typeof name === 'string' ? name : formatLongDateForLocale(name),
      exact: true,
    });
  return { chosen, button, unmount };
}
/**
 * `Date` carries months over, so this works in December and January, too.
 */
const dayOf = (monthsAhead: number, day: number) => {
  const today = new Date();
  return new Date(today.getFullYear(), today.getMonth() + monthsAhead, day);
};

test('keys lead from day to day and from week to week, in a sheet and after a stray one, too', async () => {
  const { chosen, button } = await open();
  await button('Next month').click();
  (button(dayOf(1, 1)).element() as HTMLElement).focus();
  // The 5 is the stray key and must change nothing. From the 1st, down leads to the 8th and right
  // to the 9th.
  await userEvent.keyboard('5{ArrowDown}{ArrowRight}{Enter}');
  expect(chosen).toEqual([dayOf(1, 9)]);
});

test('days that were can be chosen only where they are allowed', async () => {
  const future = await open();
  await expect.element(future.button('Previous month')).toBeDisabled();
  await future.unmount();

  const any = await open(true);
  await any.button('Previous month').click();
  // The 28th exists in every month.
  await any.button(dayOf(-1, 28)).click();
  expect(any.chosen).toEqual([dayOf(-1, 28)]);
});
