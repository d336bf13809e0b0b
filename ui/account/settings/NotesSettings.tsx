import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import {
  GlobalNoteEditorDefaultValues,
  GlobalPreferenceKeys,
  useGlobalPreference,
  useGlobalPreferences,
} from '../../data';
import { textsOf } from '../../i18n';
import { SettingsRow, useNavigation } from '../../kit';
import { SettingsList } from './SettingsList';
import { settingsHeader } from './settingsHeader';

const text = textsOf('NotesSettings');
const { NoteEditorStayInEditMode } = GlobalPreferenceKeys;

export const NotesSettings: Screen = () => {
  const { navigate } = useNavigation();
  const globalPrefs = useGlobalPreferences();
  const staysInEditMode = useGlobalPreference(
    NoteEditorStayInEditMode,
    Boolean,
    GlobalNoteEditorDefaultValues.StayInEditMode,
  );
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
NotesSettings.navigationOptions = (of: ScreenPropsAndNavigation) =>
  settingsHeader(text('notesSettingsTitle'))(of);
