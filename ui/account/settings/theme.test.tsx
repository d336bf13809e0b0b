/*
 * Drives the theme settings in a real browser page against a fresh set of global preferences. It
 * checks that a choice reaches other components at once and is stored, then that the option to
 * follow the device goes away when the device has no theme.
 */
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { GlobalPreferenceKeys, UserPreferences } from '../../data';
import { GlobalPreferencesContext } from '../../data/preferences/providers';
import { useTheme } from '../../kit';
import { show } from '../../kit/testScreen';
import { ThemeSettingsScreen } from './ThemeSettingsScreen';

/**
 * Stands beside the settings screen, so its text changes only if the theme in force does.
 */
const Name = () => <Text>{`Now ${useTheme().name}`}</Text>;

test('a chosen theme shows at once and is kept; without one of the device there is nothing to follow', async () => {
  const globalPrefs = new UserPreferences();
  const screen = (
    <GlobalPreferencesContext.Provider value={{ globalPrefs }}>
      <ThemeSettingsScreen />
      <Name />
    </GlobalPreferencesContext.Provider>
  );
  const { device, redraw } = await show(screen, { theme: 'System' });
  const option = (name: string) => page.getByRole('radio', { name });
  await expect.element(option('Use device setting')).toHaveAttribute('aria-checked', 'true');
  await option('Dark mode').click();
  await expect.element(page.getByText('Now Dark')).toBeVisible();
  expect(globalPrefs.valueFor(GlobalPreferenceKeys.ThemeName)).toBe('Dark');
  await option('Use device setting').click();
  await expect.element(page.getByText('Now Light')).toBeVisible();

  device.state.hasSystemTheme = false;
  // Drawing nothing unmounts the screen, so that the next redraw starts it afresh with the changed
  // device.
  await redraw(null);
  await redraw(screen);
  // Losing the device option doesn't make light the chosen one.
  await expect.element(option('Light mode')).toHaveAttribute('aria-checked', 'false');
  expect(page.getByRole('radio').elements()).toHaveLength(2);
});
