/*
 * Runs the creation button in a real page with the default kind chosen, and checks what ends up in
 * the event log and the preferences. Taps, swipes and vibration go through the complete component;
 * the last test renders only labels in a shared size. Each test calls stop when it is done.
 */
import { View } from 'react-native';
import { afterEach, expect, test, vi } from 'vitest';
import { featuresEnabled, UserPreferenceKeys } from '../../data';
import { i18n } from '../../i18n/I18N';
import { drag, wait } from '../../kit/testScreen';
import { CreationButton } from '../buttonChoice';
import { CreationButtonComponent } from '../CreationButtonComponent';
import { showCreation } from '../testFrame';
import { SharedFontSizeProvider, ShrinkableText } from './ShrinkableText';

const chosen = { [UserPreferenceKeys.CreationButtonSelection]: CreationButton.Default };
// Both are module-wide objects, so a value set by one test would otherwise carry over to the next.
afterEach(() => {
  featuresEnabled.tasks = false;
  i18n.setPreferredLocales(['en']);
});

test('a tap opens the panel, which closes before its items act', async () => {
  const { screen, log, stop } = await showCreation(<CreationButtonComponent />, chosen);
  const item = screen.getByRole('menuitem', { name: 'Blank note' });
  await expect.element(screen.getByRole('button', { name: 'New note options' })).toBeVisible();
  // Waiting below the screen, the panel can't be reached by keys either.
  const waiting = document.querySelector<HTMLElement>('[aria-label="Blank note"]')!;
  waiting.focus();
  expect(document.activeElement).not.toBe(waiting);

  await screen.getByTestId('new-button').click();
  // Longer than the 300 ms of the easeInEaseOut preset with which the panel opens.
  await wait(350);
  await item.click();
  // The whole log is compared, so this also proves the order: the panel is dismissed before the
  // note is created, and the editor comes last.
  expect(log).toEqual([
    'expand create-button-default',
    'dismiss create-button-default',
    'create-text create-button-default',
    expect.stringMatching(/^editor/),
  ]);
  stop();
});

// After the name come the distance, whether tasks are enabled, the expected events and whether the
// swipe is remembered as used. At the start width of 105 the way is 61, which 90 exceeds and 40
// does not.
test.each([
  ['all the way to the left', -90, false, ['create-text'], true],
  ['half of the way', -40, false, [], false],
  ['to the right while there are no tasks', 90, false, [], false],
  ['to the right', 90, true, ['add-task-click', 'create-task'], true],
])('a swipe %s creates once, when the finger leaves', async (_, distance, hasTasks, created, isUsed) => {
  featuresEnabled.tasks = hasTasks;
  const { screen, log, userPrefs, stop } = await showCreation(<CreationButtonComponent />, chosen);
  // Swipes are ignored until the button has been measured, so the drag has to wait for the first
  // layout.
  await wait(50);
  const button = screen.getByTestId('new-button').element();
  const path = [0.2, 0.5, 0.8, 1].map((part) => [distance * part, 0] as const);
  await drag(button, path);
  // Other entries, such as the editor's, are left out, so that only creations are counted.
  const events = () => log.filter((entry) => entry.startsWith('create-') || entry.startsWith('add-'));
  expect(events()).toEqual(created.map((action) => `${action} create-button-default>quick-access`));
  expect(userPrefs.booleanFor(UserPreferenceKeys.DefaultCreateButtonGesturesUsed)).toBe(isUsed);
  // A second look, in case something is created once more after a delay.
  await wait(100);
  expect(events()).toHaveLength(created.length);
  stop();
});

test('at the end of the way the device ticks, and again only after the finger has clearly left it', async () => {
  // In the browser, Vibration ends in this call.
  const ticks = vi.spyOn(navigator, 'vibrate').mockReturnValue(true);
  const { screen, stop } = await showCreation(<CreationButtonComponent />, chosen);
  await wait(50);
  // The same sum as in ButtonGestures, taken from the real width, because the text may make the
  // button wider than 105.
  const way = screen.getByTestId('new-button').element().clientWidth - 44;
  // What the finger needs to be noticed doesn’t count.
  const path = [0, way, way - 1, way + 9, way / 2, way].map((x) => [-20 - x, 0] as const);
  await drag(screen.getByTestId('new-button').element(), path);
  // The first arrival ticks. Going back by 1 and then past the end stays within the tolerance,
  // half of the way leaves it, and the last arrival ticks again.
  expect(ticks).toHaveBeenCalledTimes(2);
  ticks.mockRestore();
  stop();
});

// At 14 "Photographs" breaks within its 64 wide box, so both labels drop by one step of 2 to 12.
// "Take a photo" can wrap between words and stays at 14, and Japanese is exempt from shrinking.
test.each([
  ['en', ['Scan', 'Photographs'], 12],
  ['en', ['Scan', 'Take a photo'], 14],
  ['ja', ['Scan', 'Photographs'], 14],
])('labels in "%s" shrink together until no word is broken: %s', async (locale, labels, size) => {
  // Comes before rendering, because the labels read the locale when they are laid out.
  i18n.setPreferredLocales([locale]);
  const { screen, stop } = await showCreation(
    <SharedFontSizeProvider initialFontSize={14} minFontSize={12}>
      {labels.map((label) => (
        <View key={label} style={{ width: 64 }}>
          <ShrinkableText>{label}</ShrinkableText>
        </View>
      ))}
    </SharedFontSizeProvider>,
  );
  // Each shrinking step waits for a short timeout after a layout, so the size settles only after
  // the first render.
  await wait(200);
  expect(labels.map((label) => getComputedStyle(screen.getByText(label).element()).fontSize)).toEqual(
    labels.map(() => `${size}px`),
  );
  stop();
});
