import type { Listeners } from './listeners';

/** Settings that the service changes without a new app. */
export interface RemoteConfig {
  /** Returns null for a setting that isn't set. */
  getText(name: string): string | null;
  fetchConfigFromRemote(): Promise<void>;
  onChange: Listeners<Readonly<Record<string, string>>>;
}

export interface RemoteNotificationEvents {
  DidRegisterForNotificationsEvent: undefined;
  DidSyncNewInAppMessagesEvent: undefined;
  OpenInitialUrlFromPushEvent: { url?: string };
  ShowInAppEvent: undefined;
}
/** Messages that the maker of the app sends to everybody. */
export interface RemoteNotifications {
  setupIterablePushForEmail(email: string, token: string): void;
  disablePushForPreviousUser(): void;
  /** The callback isn't called if there is no message. */
  showNextAvailableInAppMessage(callback: (error: Error | null, url?: string) => void): void;
  notifyIsReadyForDeepLinking(): void;
  on<E extends keyof RemoteNotificationEvents>(
    event: E,
    listener: (payload: RemoteNotificationEvents[E]) => void,
  ): () => void;
}

/** On the device's home screen. */
export interface WidgetHelper {
  createNoteWidget(userNumber: string, noteID: string, title: string, thumbnailUrl: string): Promise<void>;
  /** Ends an action that a widget has requested. */
  finishActivityWithResult(code: number, text: string): void;
}
