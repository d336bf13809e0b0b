import type { Listeners } from './listeners';

export interface SoftKeyboard {
  /** 0 while it is down. */
  height: number;
  /** How much of the page lies behind it; nothing where the page gives way. */
  covers: number;
}
export interface Keyboard {
  onChange: Listeners<SoftKeyboard>;
}
