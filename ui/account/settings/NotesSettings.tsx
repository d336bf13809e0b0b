import { ScrollView } from 'react-native';
import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import {
  GlobalNoteEditorDefaultValues,
  GlobalPreferenceKeys,
  useGlobalPreference,
  useGlobalPreferences,
} from '../../data';
import { textsOf } from '../../i18n';
import { SettingsRow, useNavigation, useSafeAreaInsets, useTheme } from '../../kit';
import { settingsHeader } from './settingsHeader';

const text = textsOf('NotesSettings');
const { NoteEditorStayInEditMode } = GlobalPreferenceKeys;

export const NotesSettings: Screen = () => {
  const { navigate } = useNavigation();
  const { bottom } = useSafeAreaInsets();
  const { bgPrimaryColor } = useTheme();
  const globalPrefs = useGlobalPreferences();
  const staysInEditMode = useGlobalPreference(
    NoteEditorStayInEditMode,
    Boolean,
    GlobalNoteEditorDefaultValues.StayInEditMode,
  );
  return (
    <ScrollView
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={{ paddingBottom: bottom + 24 }}
    >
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
    </ScrollView>
  );
};
NotesSettings.navigationOptions = (of: ScreenPropsAndNavigation) =>
  settingsHeader(text('notesSettingsTitle'))(of);
