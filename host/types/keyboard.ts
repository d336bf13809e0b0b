import type { Listeners } from './listeners';

export interface SoftKeyboard {
  /** 0 while it is down. */
  height: number;
  /** How much of the page lies behind it; nothing where the page gives way. */
  covers: number;
}
/** The page's `events` tell of it too, by "imeOpen" and "imeClosed". */
export interface Keyboard {
  onChange: Listeners<SoftKeyboard>;
  /** A hardware keyboard is in use, so that none comes up on the screen. */
  isExternal(): boolean;
  onExternalChange: Listeners<boolean>;
}

export interface KeyboardHelper {
  /** Gives the focus back to what had it when the keyboard was hidden. */
  showKeyboard(): void;
  hideKeyboard(): void;
  clearViewFocus(): void;
  /** The keyboard's maker; null where the device doesn't tell. A change comes as the event "KEYBOARD_CHANGE". */
  getKeyboardProvider(): Promise<{ provider: string; version: string } | null>;
}
