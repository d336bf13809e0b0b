/*
 * Walks through a change of goal in a browser, once abandoned and once confirmed, and checks the
 * badges after each. The goal lives in a small wrapper that stands in for the context's provider.
 * The steps build on each other, since the card's state carries over from one to the next.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../kit/testScreen';
import { GoalPickers } from '../../firstRun/choices';
import { initialState, PersonalizationOnboardingContext } from '../../firstRun/personalization';
import { Goals } from './Goals';

/**
 * Passes the state setter as `updateGoal`, so a goal stored by `Goals` comes back to it as
 * `currentGoal`.
 */
function WithGoal() {
  const [currentGoal, updateGoal] = useState<GoalPickers>(GoalPickers.NOTE_TAKER);
  return (
    <PersonalizationOnboardingContext.Provider
      value={{ ...initialState, currentGoal, updateGoal, dispatch() {} }}
    >
      <Goals />
    </PersonalizationOnboardingContext.Provider>
  );
}
const button = (name: string) => page.getByRole('button', { name, exact: true });
const goal = (name: string) => page.getByRole('radio', { name });

test('another goal brings its own badges, once that is confirmed', async () => {
  await show(<WithGoal />);
  await expect.element(page.getByText('Collector')).toBeInTheDocument();
  await button('Change goal').click();
  // Nothing else is picked yet, so there is no button. `query()` looks once, without waiting.
  expect(button('Continue').query()).toBeNull();
  await goal('Get more organized').click();
  await expect.element(button('Continue')).toBeVisible();
  // Picking the current goal again has to withdraw the button.
  await goal('Take better notes').click();
  await expect.element(button('Continue')).not.toBeInTheDocument();

  await goal('Get more organized').click();
  await button('Continue').click();
  // Closing drops the change; the card folds 500 ms later and the old badges stay.
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await expect.element(button('Change goal')).toBeVisible();
  await expect.element(page.getByText('Collector')).toBeInTheDocument();

  await button('Change goal').click();
  await goal('Get more organized').click();
  await button('Continue').click();
  await button('Change my goal').click();
  // The old badges go about 1900 ms after confirming: 1000 in the switcher and 900 in `Goals`,
  // hence the longer timeout.
  await expect.element(page.getByText('Collector'), { timeout: 4000 }).not.toBeInTheDocument();
  // Until the change has settled both pages may show the new goal, so the name can occur twice.
  await expect.element(page.getByText('Tagger').first()).toBeInTheDocument();
});
