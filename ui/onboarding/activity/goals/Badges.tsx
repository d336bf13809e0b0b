/*
 * Turns a list of levels into a dropdown panel of badge names. `Badges` builds one item for each
 * level with a `Title` in it, and `GoalDropdownBase` orders the items and hands them to the panel
 * with the theme's colours. Whether a badge is locked is told twice, to the item for the sorting
 * and to its title for the looks, and the two must agree.
 */
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../../../i18n';
import { Colors, DoneIcon, fonts, HalcyonText, LockIcon, looks, space, useTheme } from '../../../kit';
import { type DropdownItem, DropdownPanel, DropdownTitle } from '../DropdownPanel';
import { type LevelID, levelColors, levelData } from '../levels/levels';

const text = textsOf('UserActivity');

interface TitleProps {
  children: string;
  activeIconColor: string;
  disabled?: boolean;
}
/** A badge's name, behind a lock until it is reached. */
export function Title({ children, activeIconColor, disabled = false }: TitleProps) {
  const { myActivity, dropdownPanel } = useTheme();
  // The same flag picks the icon, its colour, the colour of the name and the spoken label, so a
  // lock isn't conveyed by looks alone.
  const Icon = disabled ? LockIcon : DoneIcon;
  return (
    <DropdownTitle minHeight={54}>
      <Icon color={disabled ? myActivity.lockColor : activeIconColor} />
      <HalcyonText
        accessibilityLabel={disabled ? text('lockedLevelAccessibilityLabel', { LEVEL: children }) : undefined}
        style={[
          fonts.main.semiBold,
          { ...looks.title, flexShrink: 1, color: disabled ? myActivity.lockColor : dropdownPanel.textColor },
        ]}
      >
        {children}
      </HalcyonText>
    </DropdownTitle>
  );
}

/** Badges that are still locked come first. */
export function GoalDropdownBase({ dropdownItems }: { dropdownItems: readonly DropdownItem[] }) {
  const { bgPrimaryColor, myActivity } = useTheme();
  // Two passes keep the given order within each group: open A, locked B, open C, locked D becomes
  // B, D, A, C. The caller's array is left as it is.
  const sorted = [
    ...dropdownItems.filter(({ disabled }) => disabled),
    ...dropdownItems.filter(({ disabled }) => !disabled),
  ];
  return (
    <View style={styles.list}>
      <DropdownPanel
        dropdownItems={sorted}
        openBackgroundColor={bgPrimaryColor}
        closedBackgroundColor={bgPrimaryColor}
        dividerColor={myActivity.goalDropdownDividerColor}
      />
    </View>
  );
}

/**
 * Yellow has to stand after the spread, since the later key wins; the other colours are those of
 * the levels.
 */
const iconColors = { ...levelColors, yellow: Colors.KeyLimePieDark };
/** All are locked, since nothing counts yet what earns tokens. */
export function Badges({ levels }: { levels: readonly LevelID[] }) {
  // The level's name is both the item's id and its text key. With every item disabled the sorting
  // keeps the order of `levels`, and `Title` draws with the lock colour instead of
  // `activeIconColor`.
  const items = levels.map((id) => {
    const { name, themeColors } = levelData[id];
    return {
      id: name,
      disabled: true,
      title: (
        <Title activeIconColor={iconColors[themeColors]} disabled>
          {text(name)}
        </Title>
      ),
    };
  });
  return <GoalDropdownBase dropdownItems={items} />;
}

const styles = StyleSheet.create({
  list: { marginTop: space.md },
});
