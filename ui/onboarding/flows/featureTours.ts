/** Tours that lead to one thing that the app can do. Each begins when a screen asks for it. */
import { type Flow, idle } from './flow';

export const remindersFlow: Flow = idle;
export const sketchFlow: Flow = idle;
export const snarferFlow: Flow = idle;
export const notebooksFlow: Flow = idle;
export const shortcutsNavFlow: Flow = idle;
export const tagsFlow: Flow = idle;
export const cameraFlow: Flow = idle;
export const audioFlow: Flow = idle;
export const attachmentFlow: Flow = idle;
export const editorFlow: Flow = idle;
export const taskChecklistFlow: Flow = idle;
export const tagsListFlow: Flow = idle;
export const notebookCreationFlow: Flow = idle;
export const attachImageFlow: Flow = idle;
export const reminderCreationFlow: Flow = idle;
export const insertPanelFlow: Flow = idle;
export const exampleFlow: Flow = idle;
