import { memo, useContext } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { GlobalPreferenceKeys, recordClientEvent, useGlobalPreferences } from '../../data';
import { CheckIcon, fonts, HalcyonText, host, space, ThemeContext, ThemeName, useTheme } from '../../kit';
import { SettingsList } from './SettingsList';
import { text } from './texts';
import { themeTitles } from './themes';

/** The row shows that it was pressed before the whole screen changes its colours. */
const CHANGE_DELAY_MS = 100;

const actions = {
  [ThemeName.System]: 'set-follow-device',
  [ThemeName.Light]: 'set-light-mode',
  [ThemeName.Dark]: 'set-dark-mode',
} as const;

interface RowProps {
  id: ThemeName;
  text: string;
  subtitle?: string;
  isSelected: boolean;
  onPress(id: ThemeName): void;
  showDividerBelow?: boolean;
}
const ThemeSettingsRow = memo(function ThemeSettingsRow({
  id,
  text: title,
  subtitle,
  isSelected,
  onPress,
  showDividerBelow = true,
}: RowProps) {
  const { list, selectionColor } = useTheme();
  return (
    <Pressable
      role="radio"
      aria-checked={isSelected}
      onPress={() => onPress(id)}
      style={({ pressed }) => pressed && { backgroundColor: list.highlightColor }}
    >
      <View
        style={[
          styles.row,
          showDividerBelow && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
        ]}
      >
        <View style={styles.texts}>
          <HalcyonText
            look="name"
            numberOfLines={1}
            style={[isSelected && fonts.main.semiBold, { color: list.titleColor }]}
          >
            {title}
          </HalcyonText>
          {subtitle ? (
            <HalcyonText look="detail" style={[styles.subtitle, { color: list.subtitleColor }]}>
              {subtitle}
            </HalcyonText>
          ) : null}
        </View>
        {isSelected ? <CheckIcon color={selectionColor} /> : <View style={styles.noCheck} />}
      </View>
    </Pressable>
  );
});

export const ThemeSettingsScreen: Screen = () => {
  useBar({ title: text('darkModeSetting') });
  const { selectedThemeName, changeTheme } = useContext(ThemeContext);
  const globalPrefs = useGlobalPreferences();
  const choose = (name: ThemeName) =>
    void setTimeout(() => {
      recordClientEvent({ category: 'account', action: actions[name], label: 'settings>dark-mode' });
      changeTheme(name);
      globalPrefs.setValue(name, GlobalPreferenceKeys.ThemeName);
    }, CHANGE_DELAY_MS);
  const options = [
    ...(host().theme.hasSystemTheme ? [ThemeName.System] : []),
    ThemeName.Light,
    ThemeName.Dark,
  ] as const;
  return (
    <SettingsList role="radiogroup" accessibilityLabel={text('darkModeSetting')}>
      {options.map((name, i) => (
        <ThemeSettingsRow
          key={name}
          id={name}
          text={themeTitles[name]()}
          subtitle={name === ThemeName.System ? text('themeSettingSystemDescription') : undefined}
          isSelected={name === selectedThemeName}
          onPress={choose}
          showDividerBelow={i < options.length - 1}
        />
      ))}
    </SettingsList>
  );
};

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    minHeight: 50,
    marginStart: space.lg,
    paddingEnd: space.lg,
    paddingVertical: space.md,
  },
  texts: { flex: 1 },
  subtitle: { marginTop: space.xs },
  noCheck: { width: 24 },
});
