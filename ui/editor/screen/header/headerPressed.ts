/*
 * Connects presses on the breadcrumb, the tags and the reminder to the screens behind them. Tags
 * and reminders are first checked against the trash and the user's rights, and a press that isn't
 * allowed silently does nothing. Failures there are logged, since nobody awaits these handlers.
 */
import { createLogger } from '../../../../core/logger';
import { notePermissionQuery } from '../../../data';
import { paramsOfReminder } from '../../../notes/reminders/paramsOfReminder';
import type { Editor } from '../Editor';
import type { HandlersOf } from '../notifications';
import { ceBreadcrumbPressed } from './breadcrumbPressed';

const logger = createLogger('editor');

/** Opens the list of tags, where they can be added and removed. */
async function showTags({ state, session, navigation }: Editor): Promise<void> {
  const noteID = state.noteID ?? (await session?.make());
  // The permission is asked last, since it needs an id and would be a wasted query for a note in
  // the trash.
  if (!noteID || state.note?.inTrash || !(await notePermissionQuery.execute({ id: noteID })).canTag) return;
  navigation.push('TagSelectionStack', { isBackButtonVisible: true, noteID });
}
/**
 * Unlike the tags, this makes no note: without an id and a loaded note, nothing opens.
 */
async function showReminder({ state: { noteID, note }, navigation }: Editor): Promise<void> {
  if (!noteID || !note || note.inTrash) return;
  if ((await notePermissionQuery.execute({ id: noteID })).canUpdateMetadata)
    navigation.push('ReminderStack', paramsOfReminder(noteID, note.Attributes.Reminder));
}
/**
 * Serves both tag notifications, so a press on a tag and one on the overflow open the same screen.
 */
const openTags = (editor: Editor): void =>
  void showTags(editor).catch((error) => logger.error('Could not open the tags of the note', error));

/** Pressing something around the title opens the screen on which it can be changed. */
export const headerNotifications: HandlersOf<
  'breadcrumbPressed' | 'tagPressed' | 'tagOverflowPressed' | 'reminderPressed'
> = {
  breadcrumbPressed: (editor, crumb) => void ceBreadcrumbPressed(editor, crumb),
  tagPressed: openTags,
  tagOverflowPressed: openTags,
  reminderPressed: (editor) =>
    void showReminder(editor).catch((error) => logger.error('Could not open the reminder', error)),
};
