/*
 * Runs the creation button in its different styles in a real browser and checks focus, menu state
 * and the order of what is logged. Each test draws the button in the shared frame with a style
 * preference, acts on it, and reads the open state from the frame's text. The log mixes recorded
 * events with opened screens, so one comparison proves their order. Every test ends its recording
 * with stop.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ButtonAction, featuresEnabled, UserPreferenceKeys } from '../data';
import { wait } from '../kit/testScreen';
import { CreationButton } from './buttonChoice';
import { CreationButtonComponent } from './CreationButtonComponent';
import { orbRowsOf } from './orbs/Orbs';
import { showCreation } from './testFrame';

const { Default, SplitNote, Crescent, Pancake, BottomsUp, Orbs, AndroidFab } = CreationButton;
const choose = (style: CreationButton, actions: ButtonAction[] = []) => ({
  [UserPreferenceKeys.CreationButtonSelection]: style,
  [UserPreferenceKeys.CreationButtonSelectedButtons]: actions,
});

test.each([Default, SplitNote, Crescent, Pancake, BottomsUp, AndroidFab])(
  'the keys come back to button %d when its menu closes',
  async (style) => {
    const { screen, device, stop } = await showCreation(<CreationButtonComponent />, choose(style));
    const button = screen.getByRole('button', { name: 'New note options' });
    const menu = screen.getByTestId('menu');
    await expect.element(button).toBeVisible();
    // The menu is opened by keyboard, so that there is a focus to come back.
    button.element().focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(menu).toHaveTextContent('true');
    device.goBack();
    await expect.element(menu).toHaveTextContent('false');
    await expect.element(button).toHaveFocus();
    stop();
  },
);

// The first column completes the label under which the style records its events.
test.each([
  ['crescent', Crescent],
  ['pancake', Pancake],
  ['bottoms-up', BottomsUp],
  ['floating', AndroidFab],
])('the menu of the %s closes before its action runs, and by a step back', async (name, style) => {
  const { screen, device, log, stop } = await showCreation(<CreationButtonComponent />, choose(style));
  const plus = screen.getByTestId('new-button');
  const menu = screen.getByTestId('menu');
  await plus.click();
  await expect.element(menu).toHaveTextContent('true');
  // The layer for the second tap goes after 1100 ms; until then it would still lie over the
  // button.
  await wait(1200); // The second tap of the pancake is over.
  await screen.getByRole('menuitem', { name: 'Add an attachment' }).click();
  await expect.element(menu).toHaveTextContent('false');
  const label = `create-button-${name}`;
  // The dismissal stands before the action, because an item's press handler closes the menu first.
  expect(log).toEqual([`expand ${label}`, `dismiss ${label}`, `create-attachment ${label}`, 'files']);
  // Opening a second time also shows that the first closing left the button usable.
  await plus.click();
  await expect.element(menu).toHaveTextContent('true');
  device.goBack();
  await expect.element(menu).toHaveTextContent('false');
  expect(log.at(-1)).toBe(`dismiss ${label}`);
  stop();
});

test('the orbs act at once, without a menu', async () => {
  featuresEnabled.tasks = true;
  const { screen, log, stop } = await showCreation(<CreationButtonComponent />, choose(Orbs));
  await screen.getByRole('button', { name: 'Task', exact: true }).click();
  expect(log).toEqual(['add-task-click create-button-orbs', 'create-task create-button-orbs', 'task editor']);
  // The flag belongs to an object shared by the tests of this file, so it is put back.
  featuresEnabled.tasks = false;
  stop();
  const { NewNote, Camera, Audio, Sketch } = ButtonAction;
  // The new note moves from first place to the middle, and the fourth action starts the next row.
  expect(orbRowsOf([NewNote, Camera, Audio, Sketch])).toEqual([[Camera, NewNote, Audio], [Sketch]]);
  // A row of two has no middle and keeps its order.
  expect(orbRowsOf([NewNote, Camera])).toEqual([[NewNote, Camera]]);
});

test('a quick second tap takes the row that is nearest to the pancake', async () => {
  const { Camera, Audio } = ButtonAction;
  const { screen, log, stop } = await showCreation(
    <CreationButtonComponent />,
    choose(Pancake, [Camera, Audio]),
  );
  // On a busy machine the test's own mouse is slower than any finger.
  const tap = (id: string) => (screen.getByTestId(id).element() as HTMLElement).click();
  const menu = screen.getByTestId('menu').element();
  tap('new-button');
  // Asks every 10 ms, to leave as much as possible of the 1100 ms for the second tap.
  await expect.poll(() => menu.textContent, { interval: 10 }).toBe('true');
  tap('quick-tap');
  await wait(300);
  await expect.element(screen.getByTestId('menu')).toHaveTextContent('false');
  // The first entry, from opening the menu, is skipped. Audio is last in the choice and so nearest
  // to the button, and its label names the quick access.
  expect(log.slice(1)).toEqual([
    'dismiss create-button-pancake',
    'create-audio create-button-pancake>quick-access',
    'recorder',
  ]);
  stop();
});
