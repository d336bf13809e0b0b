import type { Listeners } from './listeners';

export type AppStateStatus = 'active' | 'inactive' | 'background';
export interface AppState {
  current(): AppStateStatus;
  onChange: Listeners<AppStateStatus>;
}

export interface Lifecycle {
  startLifecycle(): void;
  /** Whether to cover the app when it goes to the background. The cover stays until `dismissObscuredSnapshot` is called. */
  setAppSecured(isSecured: boolean): void;
  /** Removes the cover. Call it if the person may see the app or the lock screen. */
  dismissObscuredSnapshot(): void;
}
