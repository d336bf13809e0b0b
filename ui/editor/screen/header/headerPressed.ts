import { createLogger } from '../../../../core/logger';
import { isHere } from '../../../app/shell/NotHereYet';
import { notePermissionQuery } from '../../../data';
import type { Editor } from '../Editor';
import type { HandlersOf } from '../notifications';
import { ceBreadcrumbPressed } from './breadcrumbPressed';

const logger = createLogger('editor');

/** Where a tag is given, it is taken away as well. */
async function showTags({ state, session, navigation }: Editor): Promise<void> {
  const noteID = state.noteID ?? (await session?.make());
  if (!noteID || state.note?.inTrash || !(await notePermissionQuery.execute({ id: noteID })).canTag) return;
  navigation.push('TagSelectionStack', { isBackButtonVisible: true, noteID });
}
const openTags = (editor: Editor): void =>
  void showTags(editor).catch((error) => logger.error('Could not open the tags of the note', error));

/** What stands around the title leads to where it can be changed. */
export const headerNotifications: HandlersOf<
  'breadcrumbPressed' | 'tagPressed' | 'tagOverflowPressed' | 'reminderPressed'
> = {
  breadcrumbPressed: (editor, crumb) => void ceBreadcrumbPressed(editor, crumb),
  tagPressed: openTags,
  tagOverflowPressed: openTags,
  reminderPressed({ state, navigation }) {
    const { noteID: noteId, note } = state;
    const { reminderTime, reminderOrder, reminderDoneTime } = note?.Attributes.Reminder ?? {};
    if (!noteId || note?.inTrash || !isHere('ReminderStack')) return;
    const reminderDate = reminderTime ? new Date(reminderTime) : undefined;
    const params = { noteId, isBackButtonVisible: true, reminderDate, reminderOrder, reminderDoneTime };
    navigation.push('ReminderStack', params);
  },
};
