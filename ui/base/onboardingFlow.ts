/**
 * How screens talk to the tours that introduce people to the app. The flow manager, which runs the tours, is loaded later.
 */
import { host } from './host';
import { createStore } from './store';

/** The tours by name. The ids are sent as events. */
export const Flows = {
  None: 'none',
  Gamification: 'gamification',
  PersonalizedOnboarding: 'personalized-onboarding',
  JexCongrats: 'jex-congrats',
  RadicalOBE: 'radical-obe',
  Reminders: 'reminders',
  Sketch: 'sketch',
  Snarfer: 'snarfer',
  Notebooks: 'notebooks',
  ShortcutsNav: 'shortcuts-nav',
  Tags: 'tags',
  Camera: 'camera',
  Audio: 'audio',
  Attachment: 'attachment',
  Editor: 'editor',
  TagsList: 'tags-list',
  NotebookCreation: 'notebook-creation',
  AttachImage: 'attach-image',
  ReminderCreation: 'reminder-creation',
  InsertPanel: 'insert-panel',
  TaskBeta: 'task-beta',
  TaskDrawer: 'task-drawer',
  TaskTabs: 'task-tabs',
  TaskEditorDefaultTaskNote: 'task-editor-default-task-note',
  TaskEditorMetadata: 'task-editor-metadata',
  TaskIntroTour: 'task-intro-tour',
  CreateButtonOBE: 'create-button-obe',
  TasksPersonalization: 'tasks-personalization',
  Example: 'example',
  NonBusinessAccountNavCallouts: 'NonBusinessAccountNavCallouts',
  BusinessAccountNavCallouts: 'BusinessAccountNavCallouts',
} as const;
export type FlowId = (typeof Flows)[keyof typeof Flows];

/** The one that runs. */
export const currentFlow = createStore<FlowId>(Flows.None);

const FLOW_EVENT = 'onboardingFlow';
type FlowEvent = { next: unknown } | { force: FlowId } | { close: true };
const tell = (event: FlowEvent): void => host().events.emit(FLOW_EVENT, event);
/** A tour that was requested before the flow manager was loaded. */
let early: FlowId | undefined;
let isHeard = false;
export function onFlowEvent(listener: (event: FlowEvent) => void): () => void {
  const end = host().events.on(FLOW_EVENT, listener);
  isHeard = true;
  if (early) listener({ force: early });
  early = undefined;
  return () => {
    isHeard = false;
    end();
  };
}

/** Goes to the next step of the running tour, which gets the value. */
export const next = (value?: unknown): void => tell({ next: value });
/** Begins a tour, unless one is running. */
export function forceFlow(id: FlowId): void {
  if (isHeard) tell({ force: id });
  else early = id;
}
/** Ends the running tour where it is. */
export const forceCloseFlow = (): void => tell({ close: true });
