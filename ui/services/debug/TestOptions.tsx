/*
 * Lists one switch row for each matching user preference; pressing a row writes the opposite of
 * its current value back under the same key.
 */
import { ScrollView } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { UserPreferenceKeys, usePreference, useUserPreferences } from '../../data';
import { SettingsRow, useTheme } from '../../kit';

type Name = keyof typeof UserPreferenceKeys;
/**
 * Worked out once, when the module loads, and tested against the property names, not the values
 * they map to. A new entry whose name begins with TestOption or Debug gets its row without a
 * change here.
 */
const names = (Object.keys(UserPreferenceKeys) as Name[]).filter((name) => /^(TestOption|Debug)/.test(name));

function Option({ name }: { name: Name }) {
  const userPrefs = useUserPreferences();
  const key = UserPreferenceKeys[name];
  const isOn = usePreference(key, Boolean);
  return (
    <SettingsRow id={name} text={name} isSelected={isOn} onPress={() => userPrefs.setValue(!isOn, key)} />
  );
}

/** Switches of one account with which something can be tried. */
export const TestOptions: Screen = () => {
  useBar({ title: 'Test options' });
  const { list } = useTheme();
  return (
    <ScrollView style={{ backgroundColor: list.backgroundColor }}>
      {names.map((name) => (
        <Option key={name} name={name} />
      ))}
    </ScrollView>
  );
};
