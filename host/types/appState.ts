import type { Listeners } from './listeners';

export type AppStateStatus = 'active' | 'inactive' | 'background';
export interface AppState {
  current(): AppStateStatus;
  onChange: Listeners<AppStateStatus>;
}

export interface Lifecycle {
  startLifecycle(): void;
  /** A secured app is covered when it goes out of sight, and stays so. */
  setAppSecured(isSecured: boolean): void;
  /** The person may see the app again, or the lock screen. */
  dismissObscuredSnapshot(): void;
}
