/*
 * Shows two rows that can be checked, for upcoming and for completed reminders, whose states are
 * bits in two different preferences. A press flips the row's own bit with XOR and leaves the other
 * bits of that preference as they are.
 */
import {
  NoteListPreviewEnabledElements,
  NoteListReminderTabOptions,
  UserPreferenceKeys,
  usePreference,
  useUserPreferences,
} from '../../data';
import { textsOf } from '../../i18n';
import { ActionSheetRowTitle, ActionSheetSublist } from '../../kit';

const text = textsOf('Actions');
const { NoteListReminderTabOptions: optionsKey, NoteListPreviewEnabledElements: elementsKey } =
  UserPreferenceKeys;
/**
 * The preference's key is also the key by which a row is marked as selected. That works because
 * the two rows use different preferences; two rows on the same key would be marked together.
 */
const rows = [
  {
    key: optionsKey,
    bit: NoteListReminderTabOptions.UpcomingReminders,
    title: 'noteListShowUpcomingRemindersOption',
  },
  // All lists of reminders share this one.
  {
    key: elementsKey,
    bit: NoteListPreviewEnabledElements.Reminders,
    title: 'noteListShowCompletedRemindersOption',
  },
] as const;

/** Which reminders the tab of a list shows. */
export function NoteListReminderOptionPicker() {
  const userPrefs = useUserPreferences();
  const stored = {
    [optionsKey]: usePreference(optionsKey, Number),
    [elementsKey]: usePreference(elementsKey, Number),
  };
  return (
    <>
      <ActionSheetSublist
        items={rows}
        titleForRow={(row) => text(rows[row]!.title)}
        selectedOptions={rows.filter(({ key, bit }) => (stored[key] & bit) !== 0).map(({ key }) => key)}
        onPressRow={(row, key) => userPrefs.setValue(userPrefs.numberFor(key) ^ rows[row]!.bit, key)}
      />
      <ActionSheetRowTitle title={text('reminderSettingsActionTitle')} height={50} isDividerVisible />
    </>
  );
}
