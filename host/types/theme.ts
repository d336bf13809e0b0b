import type { Listeners } from './listeners';

export interface Theme {
  /** The device has a light and a dark appearance that apps can follow. */
  readonly hasSystemTheme: boolean;
  isDark(): boolean;
  onChange: Listeners<boolean>;
  setUIMode(mode: 'light' | 'dark' | 'system'): void;
  setRootViewBackgroundColor(colour: string): void;
}
