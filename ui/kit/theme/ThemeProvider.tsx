import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { host } from '../../base/host';
import { IconTintContext } from '../icons';
import { DarkTheme, LightTheme, type Theme, ThemeName } from '.';

export const TraitCollectionUIModes = { Light: 'light', Dark: 'dark', System: 'system' } as const;
export type TraitCollectionUIModes = (typeof TraitCollectionUIModes)[keyof typeof TraitCollectionUIModes];
type ResolvedName = 'Light' | 'Dark';

export const getUnderlyingResolvedThemeName = (mode: string): ResolvedName =>
  mode === TraitCollectionUIModes.Dark ? ThemeName.Dark : ThemeName.Light;

export interface ThemeContextValue {
  selectedThemeName: ThemeName;
  theme: Theme;
  /** The device has told its appearance. */
  isSystemThemeKnown: boolean;
  /** Shows the theme at once; storing the choice is the caller's. */
  changeTheme(name: ThemeName): string;
  underlyingResolvedSystemThemeName?: ResolvedName;
}

export const ThemeContext = createContext<ThemeContextValue>({
  selectedThemeName: ThemeName.Light,
  theme: new LightTheme(),
  isSystemThemeKnown: false,
  changeTheme: (name) => name,
});

export const useTheme = (): Theme => useContext(ThemeContext).theme;

const themeForName = (name: ThemeName, system: ResolvedName): Theme =>
  (name === ThemeName.System ? system : name) === ThemeName.Dark ? new DarkTheme() : new LightTheme();

interface Props {
  themeName?: ThemeName | '' | null;
  /** Whether the device is known to be dark at the start. */
  isDark?: boolean;
  children: ReactNode;
}

/** Starts from the stored choice; later changes come through `changeTheme`, not through the property. */
export function ThemeProvider({ themeName, isDark, children }: Props) {
  const [state, setState] = useState(() => {
    const selected = themeName || (host().theme.hasSystemTheme ? ThemeName.System : ThemeName.Light);
    const system: ResolvedName = selected === ThemeName.System ? (isDark ? 'Dark' : 'Light') : selected;
    return { selected, system, theme: themeForName(selected, system), isKnown: false };
  });
  const { selected, system, theme, isKnown } = state;
  const followsDevice = useRef(selected === ThemeName.System);

  // The status bar and the edges of the screen show what lies behind the app.
  useEffect(
    () => host().theme.setRootViewBackgroundColor(theme.rootBackgroundColor),
    [theme.rootBackgroundColor],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the device follows the stored choice, at the start only
  useEffect(() => host().theme.setUIMode(TraitCollectionUIModes[selected]), []);

  useEffect(() => {
    if (!host().theme.hasSystemTheme) return;
    const report = (dark: boolean) =>
      setState((old) => {
        const system = getUnderlyingResolvedThemeName(dark ? 'dark' : 'light');
        const follows = old.selected === ThemeName.System && old.theme.name !== system;
        return { ...old, system, isKnown: true, theme: follows ? themeForName(system, system) : old.theme };
      });
    const stop = host().theme.onChange(report);
    // The setting "follow the device" overrides what the caller has passed.
    if (isDark === undefined || followsDevice.current) report(host().theme.isDark());
    return stop;
  }, [isDark]);

  const changeTheme = useCallback(
    (name: ThemeName) => {
      const next = themeForName(name, system);
      setState((old) => ({ ...old, selected: name, theme: next }));
      return next.name;
    },
    [system],
  );

  const value = useMemo<ThemeContextValue>(
    () => ({
      selectedThemeName: selected,
      theme,
      isSystemThemeKnown: isKnown,
      changeTheme,
      underlyingResolvedSystemThemeName: system,
    }),
    [selected, theme, isKnown, changeTheme, system],
  );
  return (
    <ThemeContext.Provider value={value}>
      <IconTintContext.Provider value={theme.iconTintColor}>{children}</IconTintContext.Provider>
    </ThemeContext.Provider>
  );
}
