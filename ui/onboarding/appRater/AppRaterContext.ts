import { createContext } from 'react';

/** What led to the question how people like the app. */
export const AppRaterTrigger = {
  CameraNote: 'cameraNote',
  PhoneClip: 'phoneClip',
  OtherClient: 'otherClient',
  SharedNote: 'sharedNote',
  FileAttach: 'fileAttach',
  SearchedNote: 'searchedNote',
  TwoNotesSevenDays: '2Notes7Days',
  TwoNotesWithinAWeek: '2NoteCreates',
  NoteSecondWeek: 'note2ndWeek',
  TwoSessions: '2Sessions',
  ThreeSessions: '3Sessions',
} as const;
export type AppRaterTrigger = (typeof AppRaterTrigger)[keyof typeof AppRaterTrigger];

type Trigger = AppRaterTrigger | undefined;
export interface AppRater {
  showAppRater(trigger: AppRaterTrigger): void;
  /** The others answer whether what has just happened is a moment to ask. */
  triggerForOpenNote(isNewNote: boolean, noteSource?: string | null, searchRequest?: string): Trigger;
  triggerForCameraAttach(): Trigger;
  triggerForFileAttach(): Trigger;
  triggerForShare(): Trigger;
}
export const AppRaterContext = createContext<AppRater>({
  showAppRater() {},
  triggerForOpenNote: () => undefined,
  triggerForCameraAttach: () => undefined,
  triggerForFileAttach: () => undefined,
  triggerForShare: () => undefined,
});
