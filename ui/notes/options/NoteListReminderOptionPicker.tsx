import { NoteListReminderTabOptions, UserPreferenceKeys, useUserPreferences } from '../../data';
import { textsOf } from '../../i18n';
import { ActionSheetRowTitle, ActionSheetSublist } from '../../kit';
import { useStored } from './useStored';

const text = textsOf('Actions');
const key = UserPreferenceKeys.NoteListReminderTabOptions;
const { UpcomingReminders, CompletedReminders } = NoteListReminderTabOptions;
const rows = [
  { key: UpcomingReminders, title: 'noteListShowUpcomingRemindersOption' },
  { key: CompletedReminders, title: 'noteListShowCompletedRemindersOption' },
] as const;

/** Which reminders the tab of a list shows. */
export function NoteListReminderOptionPicker() {
  const userPrefs = useUserPreferences();
  const read = () => userPrefs.numberFor(key);
  const shown = useStored({ userPrefs, key }, read);
  return (
    <>
      <ActionSheetSublist
        items={rows}
        titleForRow={(row) => text(rows[row]!.title)}
        selectedOptions={rows.map((row) => row.key).filter((kind) => (shown & kind) !== 0)}
        onPressRow={(_, kind) => userPrefs.setValue(read() ^ kind, key)}
      />
      <ActionSheetRowTitle title={text('reminderSettingsActionTitle')} height={50} isDividerVisible />
    </>
  );
}
