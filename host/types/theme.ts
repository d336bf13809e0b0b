import type { Listeners } from './listeners';

export interface Theme {
  /** Whether the device has a light and a dark theme that apps can follow. */
  readonly hasSystemTheme: boolean;
  isDark(): boolean;
  onChange: Listeners<boolean>;
  setUIMode(mode: 'light' | 'dark' | 'system'): void;
  setRootViewBackgroundColor(colour: string): void;
}
