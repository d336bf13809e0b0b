import { useContext } from 'react';
import { logAndDiscardError } from '../../core/logger';
import {
  useOpenInkScreen,
  useShowAddReminder,
  useShowCameraForNewNote,
  useShowNewNoteEditor,
  useShowTaskEditor,
  useShowTemplateGallery,
} from '../app/accessors';
import { NoteInterstitialType, OnboardingContext } from '../app/later';
import { CameraCaptureMode } from '../app/NewNoteNavigation';
import { isHere } from '../app/NotHereYet';
import { featuresEnabled, recordClientEvent } from '../data';

/** Stored as the user's choice, so the numbers stay. */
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

const nothing = () => {};

/** What each way to create something opens. The label tells which button it was begun from. */
export function useCreateButtonActions(label: string) {
  const { showNoteInterstitialIfNeededAndPerformAction: afterIntroduction } = useContext(OnboardingContext);
  const showNewNoteEditor = useShowNewNoteEditor();
  const showCamera = useShowCameraForNewNote();
  const showTaskEditor = useShowTaskEditor();
  const showAddReminder = useShowAddReminder();
  const showTemplateGallery = useShowTemplateGallery();
  const openInkScreen = useOpenInkScreen();

  const record = (action: string) => recordClientEvent({ category: 'note', action, label });
  const open = (opening: Promise<void>) => void logAndDiscardError(opening, 'Could not open a new note');
  const handlers = {
    newNote: () => {
      record('create-text');
      open(
        showNewNoteEditor({
          noteViewEvent: { category: 'note', action: 'create-text', label: 'main-nav>new-note' },
        }),
      );
    },
    task: () => {
      record('add-task-click');
      record('create-task');
      open(showTaskEditor());
    },
    taskNote: () => {
      record('create-task-note');
      open(showNewNoteEditor({ taskNote: true }));
    },
    camera: () => {
      record('create-camera');
      afterIntroduction(NoteInterstitialType.Camera, () => showCamera(CameraCaptureMode.Photo));
    },
    scanner: () => {
      record('create-scan');
      showCamera(CameraCaptureMode.Auto);
    },
    template: () => {
      record('create-template');
      open(showTemplateGallery());
    },
    sketch: () => {
      record('create-sketch');
      afterIntroduction(NoteInterstitialType.Sketch, () => open(openInkScreen()));
    },
    reminder: () => {
      record('create-reminder');
      afterIntroduction(NoteInterstitialType.Reminder, showAddReminder);
    },
    calendar: () => record('create-calendar'),
  };
  const byAction: Partial<Record<ButtonAction, () => void>> = {
    [ButtonAction.NewNote]: handlers.newNote,
    [ButtonAction.Task]: handlers.task,
    [ButtonAction.TaskNote]: handlers.taskNote,
    [ButtonAction.Camera]: handlers.camera,
    [ButtonAction.Template]: handlers.template,
    [ButtonAction.Sketch]: handlers.sketch,
    [ButtonAction.Calendar]: handlers.calendar,
    [ButtonAction.Scan]: handlers.scanner,
  };
  return { ...handlers, getActionInefficient: (action: ButtonAction) => byAction[action] ?? nothing };
}

export const isButtonActionDisabled = (action: ButtonAction): boolean =>
  action === ButtonAction.Calendar ||
  ((action === ButtonAction.Task || action === ButtonAction.TaskNote) && !featuresEnabled.tasks);

/** The screen that an action opens. Recording and files come with the editor's own parts. */
const opens: Partial<Record<ButtonAction, string>> = {
  [ButtonAction.NewNote]: 'NoteEditor',
  [ButtonAction.TaskNote]: 'TaskEditor',
  [ButtonAction.Task]: 'TaskEditor',
  [ButtonAction.Camera]: 'Camera',
  [ButtonAction.Scan]: 'Camera',
  [ButtonAction.Template]: 'TemplateStack',
  [ButtonAction.Sketch]: 'InkStack',
  [ButtonAction.Reminder]: 'ReminderStack',
};
export const isButtonActionHere = (action: ButtonAction): boolean => {
  const route = opens[action];
  return route !== undefined && isHere(route);
};
