/*
 * Lets the person pick a colour theme from a radio list. The marked row comes from ThemeContext,
 * while a press goes to choose, which after a short delay records the event, changes the theme in
 * use and then stores the name in the global preferences.
 */
import { useContext } from 'react';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { GlobalPreferenceKeys, recordClientEvent, useGlobalPreferences } from '../../data';
import { host, SettingsRow, ThemeContext, ThemeName } from '../../kit';
import { SettingsList } from './SettingsList';
import { text } from './texts';
import { themeTitles } from './themes';

/** Shows that the row was pressed before all colours change. */
const CHANGE_DELAY_MS = 100;

const actions = {
  [ThemeName.System]: 'set-follow-device',
  [ThemeName.Light]: 'set-light-mode',
  [ThemeName.Dark]: 'set-dark-mode',
} as const;

export const ThemeSettingsScreen: Screen = () => {
  useBar({ title: text('darkModeSetting') });
  const { selectedThemeName, changeTheme } = useContext(ThemeContext);
  const globalPrefs = useGlobalPreferences();
  // The timer isn't cancelled, so a choice still takes effect if the screen is left within the
  // delay. Two quick presses both run, in their order, and the later one stands.
  const choose = (name: ThemeName) =>
    void setTimeout(() => {
      recordClientEvent({ category: 'account', action: actions[name], label: 'settings>dark-mode' });
      changeTheme(name);
      globalPrefs.setValue(name, GlobalPreferenceKeys.ThemeName);
    }, CHANGE_DELAY_MS);
  // Three rows where the host has a system theme, otherwise two. The divider check uses this
  // length, so the last row has none in either case.
  const options = [
    ...(host().theme.hasSystemTheme ? [ThemeName.System] : []),
    ThemeName.Light,
    ThemeName.Dark,
  ] as const;
  return (
    <SettingsList role="radiogroup" accessibilityLabel={text('darkModeSetting')}>
      {options.map((name, i) => (
        <SettingsRow
          key={name}
          text={themeTitles[name]()}
          subText={name === ThemeName.System ? text('themeSettingSystemDescription') : undefined}
          isSelected={name === selectedThemeName}
          onPress={() => choose(name)}
          showDividerBelow={i < options.length - 1}
        />
      ))}
    </SettingsList>
  );
};
