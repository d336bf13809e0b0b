/*
 * Shows two rows for notes: one leads to the advanced settings, the other switches editing by
 * double tap. The switch has no state of its own, but is derived from the global preference for
 * staying in edit mode.
 */
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { GlobalPreferenceKeys, useGlobalPreference, useGlobalPreferences } from '../../data';
import { textsOf } from '../../i18n';
import { SettingsRow, useNavigation } from '../../kit';
import { SettingsList } from './SettingsList';

const text = textsOf('NotesSettings');
const { NoteEditorStayInEditMode } = GlobalPreferenceKeys;

export const NotesSettings: Screen = () => {
  useBar({ title: text('notesSettingsTitle') });
  const { navigate } = useNavigation<'NotesSettings'>();
  const globalPrefs = useGlobalPreferences();
  // The switch shows the opposite of this value. With true stored it is off, and a press stores
  // false, which turns it on. Both negations belong together: dropping just one would make the
  // switch show the wrong state or have a press change nothing.
  const staysInEditMode = useGlobalPreference(NoteEditorStayInEditMode, Boolean);
  return (
    <SettingsList>
      <SettingsRow
        id="NotesSettingsAdvanced"
        text={text('notesSettingsAdvanced')}
        subText={text('notesSettingsAdvancedDescription')}
        showRightArrow
        onPress={() => navigate('NotesSettingsAdvanced')}
      />
      <SettingsRow
        id="DoubleTapToEdit"
        text={text('notesSettingsDoubleTapToEdit')}
        subText={text('notesSettingsDoubleTapToEditDescription')}
        isSwitch
        isSwitchSelected={!staysInEditMode}
        showDividerBelow={false}
        onPress={() => globalPrefs.setValue(!staysInEditMode, NoteEditorStayInEditMode)}
      />
    </SettingsList>
  );
};
