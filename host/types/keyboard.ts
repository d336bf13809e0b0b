import type { Listeners } from './listeners';

export interface SoftKeyboard {
  /** 0 while the keyboard is closed. */
  height: number;
  /** How much of the page is behind the keyboard. 0 if the page gets smaller instead. */
  covers: number;
}
/** The page's `events` also emit "imeOpen" and "imeClosed". */
export interface Keyboard {
  onChange: Listeners<SoftKeyboard>;
  /** Whether a hardware keyboard is in use, so that the soft keyboard doesn't open. */
  isExternal(): boolean;
  onExternalChange: Listeners<boolean>;
}

export interface KeyboardHelper {
  /** Gives the focus back to what had it when the keyboard was hidden. */
  showKeyboard(): void;
  hideKeyboard(): void;
  clearViewFocus(): void;
  /** The maker of the keyboard. Null if the device doesn't tell. The event "KEYBOARD_CHANGE" reports a change. */
  getKeyboardProvider(): Promise<{ provider: string; version: string } | null>;
}
