/*
 * Declares the editor's screens to the app: the editor itself, two cards for links and forms, the
 * template preview, and two pickers that lie over the note. The types of their params are merged
 * into the app's route table, and the definition below says how each route is shown and where its
 * screen is loaded from. The screens are imported on demand, whereas the session's provider is
 * imported at once and handed over as a layer.
 */
import type { NoteEditorParams } from '../app/shell/AppNavigation';
import { defineFeature } from '../app/shell/defineFeature';
import type { MicrotemplatePreviewParams } from './bars/templates/MicrotemplatePreview';
import type { FormParams } from './screen/forms/form';
import type { LinkEditorParams } from './screen/links/links';
import { NoteEditorManagerProvider } from './session/NoteEditorManagerProvider';
import type { ChosenDueDate, ChosenReminder, PickedTask } from './tasks/dueDates';

/**
 * Module augmentation adds these keys to the shared interface, so a screen that names its route
 * gets typed params. Each key has to match one under routes below.
 */
declare module '../base/navigation' {
  interface Routes {
    NoteEditor: NoteEditorParams;
    LinkEditorStack: LinkEditorParams;
    FormStack: FormParams;
    MicrotemplatePreviewStack: MicrotemplatePreviewParams;
    /**
     * A choice may be null, so whoever opens the picker has to handle that besides a due date. The
     * reminder picker follows the same rule with a list.
     */
    DueDatePicker: { task: PickedTask; onChoose(due: ChosenDueDate | null): void };
    TaskReminderPicker: { task: PickedTask; onChoose(reminders: ChosenReminder[] | null): void };
  }
}

export default defineFeature({
  routes: {
    NoteEditor: {
      level: 'main',
      path: 'note/:id',
      isWarm: true,
      sample: { newNoteParams: {} },
      // The module is loaded when this is called, not at startup. A plain import of the screen at
      // the top would undo that; the imports of its param types are erased and load nothing.
      getScreen: () => import('./screen/NoteEditorRoute').then((file) => file.NoteEditorRoute),
    },
    LinkEditorStack: {
      level: 'card',
      sample: { isTitleEditable: true, applyLink() {} },
      getScreen: () => import('./screen/links/LinkEditorScreen').then((file) => file.LinkEditorScreen),
    },
    FormStack: {
      level: 'card',
      sample: {
        info: {
          titleText: 'Password',
          submitText: 'Open',
          formElements: [{ type: 'passwordInput', id: 'password', label: 'Password' }],
        },
        didSubmitForm() {},
        didCancelForm() {},
      },
      getScreen: () => import('./screen/forms/FormScreen').then((file) => file.FormScreen),
    },
    MicrotemplatePreviewStack: {
      level: 'card',
      sample: {
        editorPayload: {
          templatePayload: { id: 'todoList', buttonText: '', selected: true },
          // Has to be async, because the preview calls catch on what it returns.
          applyTemplate: async () => {},
        },
      },
      getScreen: () =>
        import('./bars/templates/MicrotemplatePreview').then((file) => file.MicrotemplatePreview),
    },
    DueDatePicker: {
      level: 'over',
      transition: 'transparent',
      sample: { task: {}, onChoose() {} },
      getScreen: () => import('./tasks/DueDatePicker').then((file) => file.DueDatePicker),
    },
    TaskReminderPicker: {
      level: 'over',
      transition: 'transparent',
      sample: { task: {}, onChoose() {} },
      getScreen: () => import('./tasks/TaskReminderPicker').then((file) => file.TaskReminderPicker),
    },
  },
  layers: { NoteEditorManagerProvider },
});
