/*
 * Shows one switch for each typing shortcut, in the order of the array. The array drives
 * everything: each name in it leads to a preference and to the texts of its row, and the rows work
 * independently of each other.
 */
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { GlobalPreferenceKeys, useGlobalPreference, useGlobalPreferences } from '../../data';
import { textsOf } from '../../i18n';
import { SettingsRow } from '../../kit';
import { SettingsList } from './SettingsList';

const text = textsOf('NotesSettings');

/** What the editor makes of certain signs as they are typed. */
const shortcuts = [
  'Lists',
  'Checkbox',
  'Divider',
  'CodeBlock',
  'Table',
  'Emoji',
  'URL',
  'Email',
  'Heading',
  'Phone',
] as const;

/**
 * A shortcut's name is part of three keys. 'Table' gives the preference NoteEditorTypebehindTable
 * and the texts notesSettingsAdvancedTable and notesSettingsAdvancedTableDescription, so a new
 * entry needs all three.
 */
function ShortcutRow({ shortcut, isLast }: { shortcut: (typeof shortcuts)[number]; isLast: boolean }) {
  const globalPrefs = useGlobalPreferences();
  const key = GlobalPreferenceKeys[`NoteEditorTypebehind${shortcut}`];
  // A hook for each shortcut is the reason why a row is a component and not just markup inside the
  // map.
  const isOn = useGlobalPreference(key, Boolean);
  return (
    <SettingsRow
      text={text(`notesSettingsAdvanced${shortcut}`)}
      subText={text(`notesSettingsAdvanced${shortcut}Description`)}
      isSwitch
      isSwitchSelected={isOn}
      showDividerBelow={!isLast}
      onPress={() => globalPrefs.setValue(!isOn, key)}
    />
  );
}

export const NotesSettingsAdvanced: Screen = () => {
  useBar({ title: text('notesSettingsAdvancedTitle') });
  return (
    <SettingsList>
      {shortcuts.map((shortcut, i) => (
        <ShortcutRow key={shortcut} shortcut={shortcut} isLast={i === shortcuts.length - 1} />
      ))}
    </SettingsList>
  );
};
