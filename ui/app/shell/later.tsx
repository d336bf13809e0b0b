/**
 * Contexts of services whose code is loaded later, with default values until then. The feature that brings such a service
 * provides its context in one of its layers.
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
  /** Those of yesterday that are still open. */
  earlier: readonly DueReminder[];
  notebookReminderCounts: Readonly<Record<string, number>>;
  /** False until the reminders were read. */
  isKnown: boolean;
}>({ reminders: {}, earlier: [], notebookReminderCounts: {}, isKnown: false });

/** Connects and disconnects a calendar. Null if that isn't possible; then everything that leads there is hidden. */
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
  /** Runs the action once: at once, or after the introduction to this kind of note. */
  showNoteInterstitialIfNeededAndPerformAction(type: NoteInterstitialType, action: () => void): void;
  /** Whether a lesson is playing at the note button beside the list. The keyboard would cover it. */
  isAnyAnimationRunningOnlySplitView(): boolean;
  /** Whether to count this note, since it is one of the user's first. */
  shouldSaveNoteCreationEvent(): boolean;
  /** Asks for the permission to show notifications before the first reminder, if necessary. Call it soon after a press. */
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
/** The running tour. Other hints wait until it ends. */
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
  /** Replaces the current one. The component also gets `close`. */
  setOverlayScreen(_Component: OverlayScreen['Component'], _props?: OverlayScreen['props']): void {},
  hideOverlayScreen(): void {},
  isOverlayScreenOpen: false,
  CurrentOverlayScreen: null as OverlayScreen | null,
});

/** The first lessons at the note button. The onboarding enables them. */
export interface NoteCreationLesson {
  isEnabled: boolean;
  setAnimationAsShown(result: { finished: boolean }): void;
}
interface NoteCreationLessons {
  afterFirstNote: NoteCreationLesson;
  afterSecondNote: NoteCreationLesson;
  /** Call it when the user has found the menu with everything that can be created, or wants no hint to it. */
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
