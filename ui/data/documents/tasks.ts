import { taskSettingsNames } from '../../../protocol/tasks';
import { gql } from '../client';

/** Null for a person who has never set any. */
export const taskUserSettingsQuery = gql(`{
  getTaskUserSettings {
    id
    defaultTaskNoteId
    defaultTaskNoteLabel
    ${taskSettingsNames}
    pinDefaultTaskNote
  }
}`);
