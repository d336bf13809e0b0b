/**
 * What screens read of services whose own modules come later, with the values that hold while there is nothing to tell.
 * A feature that brings such a service fills its context from one of its layers.
 */
import { type ComponentType, createContext } from 'react';
import { type FlowId, Flows } from '../../base/onboardingFlow';

export const NotificationsContext = createContext({ dueRemindersCount: 0, unReadThreadCount: 0 });

export interface DueReminder {
  title: string;
  noteId: string;
  dueTime: number;
}
/** Open reminders that are due today: by note, and how many each notebook or space has. */
export const DueRemindersContext = createContext<{
  reminders: Readonly<Record<string, DueReminder>>;
  notebookReminderCounts: Readonly<Record<string, number>>;
  /** False until the notes were asked for them. */
  isKnown: boolean;
}>({ reminders: {}, notebookReminderCounts: {}, isKnown: false });

/** Connects a calendar and lets go of one. Null while nothing can; what leads there stays hidden. */
export const CalendarConnectionContext = createContext<{
  connect(): Promise<void>;
  disconnect(email: string): Promise<void>;
} | null>(null);

/** What was shared into the app from others and is still being imported. */
export const PendingClipsContext = createContext<{
  pendingClips: readonly { label?: string }[];
  isPendingClipsBannerDismissed: boolean;
  setPendingClipsBannerDismissed(isDismissed: boolean): void;
}>({ pendingClips: [], isPendingClipsBannerDismissed: false, setPendingClipsBannerDismissed() {} });

export const NoteInterstitialType = {
  Audio: 'audio',
  Camera: 'camera',
  Sketch: 'sketch',
  Reminder: 'reminder',
} as const;
export type NoteInterstitialType = (typeof NoteInterstitialType)[keyof typeof NoteInterstitialType];
const tooEarly = (name: string) => (): never => {
  throw new Error(`${name} was invoked before initialization`);
};
interface Onboarding {
  /** Runs the action once: now, or when the person goes on from what introduces that kind of note. */
  showNoteInterstitialIfNeededAndPerformAction(type: NoteInterstitialType, action: () => void): void;
  /** Beside the list a lesson at the note button is playing, which the keyboard would cover. */
  isAnyAnimationRunningOnlySplitView(): boolean;
  /** The person's first notes are still counted. */
  shouldSaveNoteCreationEvent(): boolean;
  /** Sees to it that the first reminder can reach the person. Call it soon after a press. */
  askForNotificationIfNecessary(): void;
  /** In milliseconds; 0 while it isn't known. */
  userCreatedTime: number;
}
export const OnboardingContext = createContext<Onboarding>({
  showNoteInterstitialIfNeededAndPerformAction: tooEarly('showNoteInterstitialIfNeededAndPerformAction'),
  isAnyAnimationRunningOnlySplitView: () => false,
  shouldSaveNoteCreationEvent: tooEarly('shouldSaveNoteCreationEvent'),
  askForNotificationIfNecessary: tooEarly('askForNotificationIfNecessary'),
  userCreatedTime: 0,
});

export { type FlowId, Flows };
/** Which tour runs: other hints wait meanwhile. */
export const FlowManagerContext = createContext({
  currentFlow: Flows.None as FlowId,
  next(_value?: unknown): void {},
  forceFlow(_id: FlowId): void {},
  forceCloseFlow(): void {},
});

/** What a tour shows over the whole window: a clip, or a bubble in its middle. */
export interface OverlayScreen {
  // biome-ignore lint/suspicious/noExplicitAny: each takes what it was set with
  Component: ComponentType<any>;
  props: Readonly<Record<string, unknown>>;
}
export const OverlayScreenContext = createContext({
  /** Takes the place of the one that shows. The component is given `close` as well. */
  setOverlayScreen(_Component: OverlayScreen['Component'], _props?: OverlayScreen['props']): void {},
  hideOverlayScreen(): void {},
  isOverlayScreenOpen: false,
  CurrentOverlayScreen: null as OverlayScreen | null,
});

/** The note button's first lessons: none is due before the onboarding tells so. */
export interface NoteCreationLesson {
  isEnabled: boolean;
  setAnimationAsShown(result: { finished: boolean }): void;
}
interface NoteCreationLessons {
  afterFirstNote: NoteCreationLesson;
  afterSecondNote: NoteCreationLesson;
  /** The person has found the menu of all that can be created. */
  tellMenuOpened?(): void;
}
export const NoteCreationLessonsContext = createContext<NoteCreationLessons>({
  afterFirstNote: { isEnabled: false, setAnimationAsShown() {} },
  afterSecondNote: { isEnabled: false, setAnimationAsShown() {} },
});

/** While one of them is on, tours that could start by themselves wait. */
export const OnboardingGateContext = createContext<{
  hasNewUserExperience: boolean;
  hasExistingUserSeries: boolean;
  /** People from the older apps are being introduced. Undefined while that isn't known. */
  isExistingUserTourOn?: boolean;
}>({ hasNewUserExperience: false, hasExistingUserSeries: false, isExistingUserTourOn: false });
