/*
 * Pairs each theme with a function, so its title is looked up when called.
 */
import { ThemeName } from '../../kit';
import { text } from './texts';

export const themeTitles: Readonly<Record<ThemeName, () => string>> = {
  [ThemeName.System]: () => text('themeSettingSystem'),
  [ThemeName.Light]: () => text('themeSettingLight'),
  [ThemeName.Dark]: () => text('themeSettingDark'),
};
