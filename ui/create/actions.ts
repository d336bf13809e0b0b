/*
 * Gives the creation buttons a set of handlers, and two checks on whether an action can be used. A
 * handler first records the press under the label of the button it came from, and then opens a
 * screen, either directly or as the callback of an introduction. Openings that return a promise go
 * through one helper, which logs a failure. Callers take a handler by name or look it up by its
 * ButtonAction.
 */
import { useContext } from 'react';
import { logAndDiscardError } from '../../core/logger';
import {
  useOpenInkScreen,
  useShowAddReminder,
  useShowCameraForNewNote,
  useShowDocumentPickerForNewNote,
  useShowNewNoteEditor,
  useShowRecorderForNewNote,
  useShowTaskEditor,
  useShowTemplateGallery,
} from '../app/shell/accessors';
import { NoteInterstitialType, OnboardingContext } from '../app/shell/later';
import { CameraCaptureMode } from '../app/shell/NewNoteNavigation';
import {
  ButtonAction,
  featuresEnabled,
  NoteEventSplitNoteAction as Pressed,
  recordClientEvent,
} from '../data';
import { host } from '../kit';

/**
 * What a lookup gives for an action without a handler, so that callers can call the result
 * unchecked.
 */
const nothing = () => {};

/** What each way to create something opens. The label tells which button it was begun from. */
export function useCreateButtonActions(label: string) {
  const { showNoteInterstitialIfNeededAndPerformAction: afterIntroduction } = useContext(OnboardingContext);
  const showNewNoteEditor = useShowNewNoteEditor();
  const showCamera = useShowCameraForNewNote();
  const showDocumentPicker = useShowDocumentPickerForNewNote();
  const showRecorder = useShowRecorderForNewNote();
  const showTaskEditor = useShowTaskEditor();
  const showAddReminder = useShowAddReminder();
  const showTemplateGallery = useShowTemplateGallery();
  const openInkScreen = useOpenInkScreen();

  const record = (action: string) => recordClientEvent({ category: 'note', action, label });
  // The press handlers wait for nothing, so a rejected promise ends here in the log instead of
  // going unhandled.
  const open = (opening: Promise<void>) => void logAndDiscardError(opening, 'Could not open a new note');
  const handlers = {
    // Two labels are in play: the record bears that of the pressed button, while the event handed
    // to the editor has a fixed one, whichever button was used.
    newNote: () => {
      record(Pressed.PressBlankNote);
      open(
        showNewNoteEditor({
          noteViewEvent: { category: 'note', action: Pressed.PressBlankNote, label: 'main-nav>new-note' },
        }),
      );
    },
    task: () => {
      record(Pressed.PressTaskLegacy);
      record(Pressed.PressTask);
      open(showTaskEditor());
    },
    taskNote: () => {
      record(Pressed.PressTaskNote);
      open(showNewNoteEditor({ taskNote: true }));
    },
    camera: () => {
      record(Pressed.PressTakePhoto);
      afterIntroduction(NoteInterstitialType.Camera, () => showCamera(CameraCaptureMode.Photo));
    },
    // Unlike the camera for photos, this opens at once, with no introduction before it.
    scanner: () => {
      record(Pressed.PressScan);
      showCamera(CameraCaptureMode.Auto);
    },
    audio: () => {
      record(Pressed.PressRecordAudio);
      afterIntroduction(NoteInterstitialType.Audio, () => open(showRecorder()));
    },
    attachment: () => {
      record(Pressed.PressAddAttachment);
      open(showDocumentPicker());
    },
    template: () => {
      record(Pressed.PressTemplate);
      open(showTemplateGallery());
    },
    sketch: () => {
      record(Pressed.PressSketch);
      afterIntroduction(NoteInterstitialType.Sketch, () => open(openInkScreen()));
    },
    reminder: () => {
      record(Pressed.PressAddReminder);
      afterIntroduction(NoteInterstitialType.Reminder, showAddReminder);
    },
    calendar: () => record(Pressed.PressCalendar),
  };
  // Reminder and SwapSides have no entry, so a lookup gives them the function that does nothing; a
  // reminder is begun with the handler named reminder.
  const byAction: Partial<Record<ButtonAction, () => void>> = {
    [ButtonAction.NewNote]: handlers.newNote,
    [ButtonAction.Task]: handlers.task,
    [ButtonAction.TaskNote]: handlers.taskNote,
    [ButtonAction.Camera]: handlers.camera,
    [ButtonAction.Audio]: handlers.audio,
    [ButtonAction.Template]: handlers.template,
    [ButtonAction.Attachment]: handlers.attachment,
    [ButtonAction.Sketch]: handlers.sketch,
    [ButtonAction.Calendar]: handlers.calendar,
    [ButtonAction.Scan]: handlers.scanner,
  };
  return { ...handlers, getActionInefficient: (action: ButtonAction) => byAction[action] ?? nothing };
}

/**
 * Calendar is disabled whatever the features are, the two task actions only while the tasks
 * feature is off.
 */
export const isButtonActionDisabled = (action: ButtonAction): boolean =>
  action === ButtonAction.Calendar ||
  ((action === ButtonAction.Task || action === ButtonAction.TaskNote) && !featuresEnabled.tasks);

/** Whether the device can do it. */
export const isButtonActionHere = (action: ButtonAction): boolean => {
  // An action without a case counts as possible, so a new one that depends on the device needs a
  // case here.
  switch (action) {
    case ButtonAction.Audio:
      return host().audio.canRecord;
    case ButtonAction.Camera:
    case ButtonAction.Scan:
      return host().CameraView !== null;
    case ButtonAction.Calendar:
    case ButtonAction.SwapSides:
      return false;
    default:
      return true;
  }
};
