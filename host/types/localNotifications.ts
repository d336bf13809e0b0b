/** What a notification is about, so that a press on it can open that. */
export const NotificationType = { Note: 0, Thread: 1, TaskReminder: 2 } as const;
export type NotificationType = (typeof NotificationType)[keyof typeof NotificationType];

/** The device's own notifications. What is scheduled is forgotten when the app ends. */
export interface LocalNotifications {
  /** Shows the message at that time, or at once when it has passed; the same id replaces what was scheduled with it. */
  displayNotification(
    id: string,
    payload: string,
    message: string,
    type: NotificationType,
    sendAt: number,
  ): void;
  /** Takes back what is scheduled and what is shown. */
  removeNotificationById(id: string): void;
}
