/** What a notification is about, so that a press on it can open that. */
export const NotificationType = { Note: 0, Thread: 1, TaskReminder: 2, Event: 3 } as const;
export type NotificationType = (typeof NotificationType)[keyof typeof NotificationType];

/** A notification, as it was requested. */
export interface ScheduledNotification {
  payload: string;
  message: string;
  type: number;
  sendAt: number;
}

/** What the data layer can do with notifications. It isn't told whether the person sees them. */
export interface NotificationScheduler {
  /**
   * Shows the message at `sendAt` (milliseconds since the epoch; 0 for now), in place of an earlier one with the same id.
   * One that was already shown for that time doesn't ring again. `payload` and `type` come back with a tap.
   */
  displayNotification(id: string, payload: string, message: string, type: number, sendAt: number): void;
  removeNotificationById(id: string): void;
}

export const NotificationTapEventName = 'NotificationTapEvent';
/** A notification was due, but the person hasn't allowed notifications. */
export const NotificationUnshownEventName = 'NotificationUnshownEvent';
export const DateChangedEventName = 'DateChangedEvent';
export interface NotificationEvents {
  NotificationTapEvent: { localNotificationType: number; payload: string };
  NotificationUnshownEvent: { localNotificationType: number; payload: string; message: string };
  /** A new day has begun where the device is. */
  DateChangedEvent: undefined;
}

export interface LocalNotifications extends NotificationScheduler {
  /** False if the device has no notifications. Hide buttons that lead to them then. */
  readonly isAvailable: boolean;
  removeNotification(id: string, payload: string, message: string, type: number, sendAt: number): void;
  /** Sets the number on the app's icon. */
  setBadge(count: number): void;
  /** Starts the events. Those for what has happened before are sent at once. */
  applicationDidLoad(): void;
  isNotificationChannelPermissionEnabled(): Promise<boolean>;
  on<E extends keyof NotificationEvents>(
    event: E,
    listener: (payload: NotificationEvents[E]) => void,
  ): () => void;
}

/** The name of the event with which the data layer's calls reach the page. */
export const NotificationCallEvent = 'NotificationCall';
export interface NotificationCall {
  method: keyof NotificationScheduler;
  args: unknown[];
}
