/** What the settings store for a choice. How lists are sorted stands in `sortOrders.ts`. */
import type { NotificationOptions } from '../schemaEnums.generated';

export const NoteListPreviewType = { Small: 0, Medium: 1, Card: 2, Default: 1 } as const;
export type NoteListPreviewType = (typeof NoteListPreviewType)[keyof typeof NoteListPreviewType];
/** What a row shows, as bits of one number. */
export const NoteListPreviewEnabledElements = {
  Images: 1,
  BodyText: 2,
  Tags: 4,
  Reminders: 8,
  Default: 7,
} as const;

/** Which reminders the tab of a list shows, as bits. Whether completed ones are shown is an element, see above. */
export const NoteListReminderTabOptions = { UpcomingReminders: 1, Default: 1 } as const;

/** Which notebooks are kept on the device. */
export const OfflineNotebooksSetting = { NoDownload: 0, DownloadAll: 1, DownloadSelected: 2 } as const;
export type OfflineNotebooksSetting = (typeof OfflineNotebooksSetting)[keyof typeof OfflineNotebooksSetting];

/** How long the app may stay in the background before the lock is due again, in minutes. */
export const PasscodeIntervalValue = {
  DEFAULT: 0,
  IMMEDIATELY: 0,
  AFTER_1_MIN: 1,
  AFTER_5_MIN: 5,
  AFTER_15_MIN: 15,
  AFTER_60_MIN: 60,
  AFTER_240_MIN: 240,
} as const;

/** A reminder that is absent is off. */
export interface CalendarSettings {
  /** Notes for events begin with the template for meetings. */
  useTemplateForNewNote: boolean;
  desktopCreateNoteReminderMins?: NotificationOptions;
  desktopOpenNoteReminderMins?: NotificationOptions;
  mobileCreateNoteReminderMins?: NotificationOptions;
  mobileOpenNoteReminderMins?: NotificationOptions;
}

export const MaybeBoolean = { None: 1, True: 2, False: 3 } as const;

/** What a creation button can offer. */
export const ButtonAction = {
  NewNote: 0,
  Task: 1,
  TaskNote: 2,
  Camera: 3,
  Audio: 4,
  Template: 5,
  Attachment: 6,
  Sketch: 7,
  Calendar: 8,
  Reminder: 9,
  Scan: 10,
  SwapSides: 11,
} as const;
export type ButtonAction = (typeof ButtonAction)[keyof typeof ButtonAction];
