/*
 * Checks the events sent about the creation button and the two screens that set it up. The screens
 * run in a real browser page with fresh preferences, and the tests read these back to see what was
 * stored. Events are caught by a telemetry destination that lasts until its stop function is
 * called.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { logger } from '../../../core/logger';
import { applyTelemetryDestination } from '../../../core/telemetry';
import { CreationButton } from '../../create';
import { ButtonAction, UserPreferenceKeys, UserPreferences } from '../../data';
import { UserPreferencesContext } from '../../data/preferences/providers';
import { show } from '../../kit/testScreen';
import { CreationButtonContentSettings } from './CreationButtonContentSettings';
import { CreationButtonSettings } from './CreationButtonSettings';
import { sendActionStoreEvents, sendSwipeEvent } from './events';

/**
 * Collects the labels of recorded events. The caller has to call stop at the end, or the
 * destination would stay in place for later tests.
 */
function recorded() {
  const labels: string[] = [];
  const stop = applyTelemetryDestination({
    // The pattern is greedy and cuts up to the last '>', so that the common prefix goes and
    // 'note-stored-1' remains.
    recordEvent: ({ label }) => void labels.push(String(label).replace(/^.*>/, '')),
    recordMetric() {},
  });
  return { labels, stop };
}

test('what is told of the choice: places, an overflow, and what has no name', () => {
  const error = vi.spyOn(logger, 'error').mockImplementation(() => {});
  const { labels, stop } = recorded();
  const { NewNote, Camera, Reminder } = ButtonAction;
  sendActionStoreEvents([]);
  // Ten actions: NewNote, Reminder and eight times Camera. The tenth lies beyond the last position
  // that is counted.
  sendActionStoreEvents([NewNote, Reminder, ...Array<ButtonAction>(8).fill(Camera)]);
  sendSwipeEvent(CreationButton.AndroidFab);
  // Ten stored actions and one swipe give eleven labels. Those at index 3 to 7 are left out, as
  // they just repeat the camera at places 4 to 8.
  expect(labels.filter((_, i) => i < 3 || i > 7)).toEqual([
    'note-stored-1',
    'unknown-stored-2',
    'camera-stored-3',
    'camera-stored-9',
    'camera-stored-overflow',
    'floating',
  ]);
  // One for Reminder, which has no label, and one for the tenth place.
  expect(error).toHaveBeenCalledTimes(2);
  stop();
  error.mockRestore();
});

test('a style that is pressed counts at once, whatever the carousel passes on its way there', async () => {
  const { labels, stop } = recorded();
  const userPrefs = new UserPreferences();
  await show(
    <UserPreferencesContext.Provider value={{ userPrefs }}>
      <CreationButtonSettings />
    </UserPreferencesContext.Provider>,
  );
  const chosen = () => userPrefs.valueFor(UserPreferenceKeys.CreationButtonSelection);
  await page.getByRole('radio', { name: 'Default' }).click();
  const seen = new Set<unknown>();
  // Looks at the preference in each frame for 800 ms. That is longer than the carousel needs to
  // count as settled, so a style picked up on the way would be seen here.
  for (const end = Date.now() + 800; Date.now() < end; await new Promise(requestAnimationFrame))
    seen.add(chosen());
  expect([...seen]).toEqual([CreationButton.Default]);
  // A press must not be reported as a swipe.
  expect(labels).toEqual([]);
  stop();
});

test('actions are kept in the order in which they were pressed', async () => {
  const userPrefs = new UserPreferences();
  await show(
    <UserPreferencesContext.Provider value={{ userPrefs }}>
      <CreationButtonContentSettings />
    </UserPreferencesContext.Provider>,
    { params: { initalButtonSelection: CreationButton.Default } },
  );
  // Matches just the beginning, since the number of a chosen action becomes part of its name.
  const action = (name: string) => page.getByRole('checkbox', { name: new RegExp(`^${name}`) });
  for (const name of ['Note', 'Attach']) await action(name).click();
  await expect.element(action('Attach')).toHaveTextContent('Attach2');
  // Gives up the first action, so the second moves up. Pressed once more, Note joins at the end,
  // and that is the order expected in the preferences.
  await action('Note').click();
  await expect.element(action('Attach')).toHaveTextContent('Attach1');
  await action('Note').click();
  await expect.element(action('Note')).toHaveTextContent('Note2');
  await page.getByRole('button', { name: 'Save changes' }).click();
  const { CreationButtonSelection, CreationButtonSelectedButtons } = UserPreferenceKeys;
  expect(userPrefs.valueFor(CreationButtonSelection)).toBe(CreationButton.Default);
  expect(userPrefs.valueFor(CreationButtonSelectedButtons)).toEqual([
    ButtonAction.Attachment,
    ButtonAction.NewNote,
  ]);
});
