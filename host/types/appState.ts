import type { Listeners } from './listeners';

export type AppStateStatus = 'active' | 'inactive' | 'background';
export interface AppState {
  current(): AppStateStatus;
  onChange: Listeners<AppStateStatus>;
}

export interface Lifecycle {
  startLifecycle(): void;
  /** A secured app shows nothing of its content while it is out of sight. */
  setAppSecured(isSecured: boolean): void;
}
