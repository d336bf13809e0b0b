/** How lists are sorted and how their rows look: what is stored, and what it means to the data layer. */
import {
  NotebookSortField,
  NoteSortField,
  type NotificationOptions,
  SearchExSortOrder,
  StackedNotebookSortField,
  WorkspaceDirectorySortField,
  WorkspaceSortField,
} from '../schemaEnums.generated';

export const NoteListSortOption = {
  DateUpdated: 0,
  DateCreated: 1,
  Title: 2,
  DateDeleted: 3,
  Relevance: 4,
  Default: 0,
  DefaultTrash: 3,
  DefaultSearch: 4,
} as const;
export const RemindersListSortOption = {
  Title: 1,
  ReminderDate: 2,
  DateUpdated: 3,
  DateCreated: 4,
  Default: 2,
} as const;
export const NotebookListSortOption = { Title: 1, DateUpdated: 2, DateCreated: 4, Default: 1 } as const;
export type NotebookListSortOption = (typeof NotebookListSortOption)[keyof typeof NotebookListSortOption];
export const SpaceListSortOption = { Title: 1, DateUpdated: 2, DateCreated: 3, Default: 1 } as const;
export const WorkspaceDirectorySortOption = SpaceListSortOption;
export const SharedWithMeListSortOption = { Date: 1, SharedBy: 2, Title: 3, Default: 1 } as const;
export type SharedWithMeListSortOption =
  (typeof SharedWithMeListSortOption)[keyof typeof SharedWithMeListSortOption];
export const SpaceSortOption = { Title: 1, DateUpdated: 2, DateCreated: 3, Default: 2 } as const;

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

type Option = number | undefined;
const by =
  <T>(fields: Readonly<Record<number, T>>, otherwise: T) =>
  (option: Option): T =>
    (option === undefined ? undefined : fields[option]) ?? otherwise;

const note = NoteListSortOption;
const noteListField = by<NoteSortField>(
  {
    [note.DateCreated]: NoteSortField.Created,
    [note.Title]: NoteSortField.Label,
    [note.DateDeleted]: NoteSortField.Deleted,
  },
  NoteSortField.Updated,
);
const reminder = RemindersListSortOption;
const reminderListField = by<NoteSortField>(
  {
    [reminder.ReminderDate]: NoteSortField.ReminderTime,
    [reminder.DateCreated]: NoteSortField.Created,
    [reminder.Title]: NoteSortField.Label,
  },
  NoteSortField.Updated,
);
export const noteListSortType = (
  option: Option,
  mode: 'noteList' | 'reminderList' = 'noteList',
): NoteSortField => (mode === 'reminderList' ? reminderListField : noteListField)(option);

export const searchResultsSortType = by<SearchExSortOrder>(
  {
    [note.DateCreated]: SearchExSortOrder.Created,
    [note.Title]: SearchExSortOrder.Title,
    [note.DateUpdated]: SearchExSortOrder.Updated,
  },
  SearchExSortOrder.Relevance,
);

export const notebookListSortType = by<StackedNotebookSortField>(
  {
    [NotebookListSortOption.DateUpdated]: StackedNotebookSortField.Updated,
    [NotebookListSortOption.DateCreated]: StackedNotebookSortField.Created,
  },
  StackedNotebookSortField.Label,
);

const space = SpaceListSortOption;
export const spaceListSortType = by<WorkspaceSortField>(
  {
    [space.Title]: WorkspaceSortField.Label,
    [space.DateCreated]: WorkspaceSortField.Created,
  },
  WorkspaceSortField.Updated,
);
export const workspaceDirectorySortType = by<WorkspaceDirectorySortField>(
  {
    [space.Title]: WorkspaceDirectorySortField.Label,
    [space.DateCreated]: WorkspaceDirectorySortField.Created,
  },
  WorkspaceDirectorySortField.Updated,
);
/** For the notebooks and for the notes of one space. */
export const spaceSortType = by<readonly [NotebookSortField, NoteSortField]>(
  {
    [SpaceSortOption.Title]: [NotebookSortField.Label, NoteSortField.Label],
    [SpaceSortOption.DateCreated]: [NotebookSortField.Created, NoteSortField.Created],
  },
  [NotebookSortField.Updated, NoteSortField.Updated],
);
