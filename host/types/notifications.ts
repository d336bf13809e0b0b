/** What a notification is about, so that a press on it can open that. */
export const NotificationType = { Note: 0, Thread: 1, TaskReminder: 2, Event: 3 } as const;
export type NotificationType = (typeof NotificationType)[keyof typeof NotificationType];

/** As it was asked for. */
export interface ScheduledNotification {
  payload: string;
  message: string;
  type: number;
  sendAt: number;
}

/** What the data layer asks of the device's notifications. Whether the person sees them isn't reported. */
export interface NotificationScheduler {
  /**
   * Shows the message at `sendAt` (milliseconds since the epoch; 0 for now), in place of an earlier one with the same id.
   * `payload` and `type` come back with a tap.
   */
  displayNotification(id: string, payload: string, message: string, type: number, sendAt: number): void;
  removeNotificationById(id: string): void;
}

export const NotificationTapEventName = 'NotificationTapEvent';
/** One is due that the person hasn't allowed the device to show. */
export const NotificationUnshownEventName = 'NotificationUnshownEvent';
export const DateChangedEventName = 'DateChangedEvent';
export interface NotificationEvents {
  NotificationTapEvent: { localNotificationType: number; payload: string };
  NotificationUnshownEvent: { localNotificationType: number; payload: string; message: string };
  /** A new day has begun where the device is. */
  DateChangedEvent: undefined;
}

export interface LocalNotifications extends NotificationScheduler {
  /** False where the device has none: what only leads to them stays hidden. */
  readonly isAvailable: boolean;
  removeNotification(id: string, payload: string, message: string, type: number, sendAt: number): void;
  /** Of the app's icon. */
  setBadge(count: number): void;
  /** Begins to listen; what has happened before is told at once. */
  applicationDidLoad(): void;
  isNotificationChannelPermissionEnabled(): Promise<boolean>;
  on<E extends keyof NotificationEvents>(
    event: E,
    listener: (payload: NotificationEvents[E]) => void,
  ): () => void;
}

/** The name under which the page's `events` pass on what the data layer asks for. */
export const NotificationCallEvent = 'NotificationCall';
export interface NotificationCall {
  method: keyof NotificationScheduler;
  args: unknown[];
}
