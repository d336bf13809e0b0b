import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useFontScale, useIsTypeLarge } from '../environment';
import type { IconComponent } from '../icons';
import { HalcyonText, Highlighter } from '../text';
import { fonts, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { ExpandCollapseArrow } from './ExpandCollapseArrow';

interface PlaceRowProps {
  Icon?: IconComponent;
  label: string;
  accessibilityLabel?: string;
  /** Is highlighted in the label. */
  searchText?: string;
  /** How many things are in it. */
  count?: number;
  /** Marks behind the label. */
  children?: ReactNode;
  /** A second line. */
  detail?: ReactNode;
  /** The colour of icon and label, instead of the usual ones. */
  tint?: string;
  /** How much further in than others the row begins. */
  indent?: number;
  /** Under the label, or under the whole row where a group ends. */
  divider?: 'label' | 'row' | 'none';
  /** For rows that can be chosen. Without it, a press on the row does something. */
  isSelected?: boolean;
  /** Choosing this one doesn't deselect the others. */
  isOneOfSeveral?: boolean;
  isDisabled?: boolean;
  onPress: () => void;
  isExpanded?: boolean;
  /** With it, an arrow at the end of the row opens what it holds. */
  onToggleExpand?: () => void;
  /** A control before the icon. */
  leading?: ReactNode;
  /** Further controls, at the very end. They stand in one column, whether or not the rows have an arrow before them. */
  controls?: ReactNode;
  /** Smaller, for the side navigation. */
  isSmall?: boolean;
  /** The row leads to what is already on the screen. */
  isCurrent?: boolean;
}
/** For rows that have only a name, in all lists. Large type has room for a second line. */
export const usePlaceRowHeight = (): number => Math.round(50 * Math.max(1, useFontScale()));

/** A notebook, stack, space or tag in a list. It takes the height that the list gives it. */
export function PlaceRow({
  Icon,
  label,
  accessibilityLabel,
  searchText,
  count,
  children,
  detail,
  tint,
  indent = 0,
  divider = 'label',
  isSelected,
  isOneOfSeveral = false,
  isDisabled,
  onPress,
  isExpanded = false,
  onToggleExpand,
  leading,
  controls,
  isSmall = false,
  isCurrent = false,
}: PlaceRowProps) {
  const { list, collectionList, iconTintColor } = useTheme();
  const isLarge = useIsTypeLarge();
  const line = { borderBottomWidth: 1, borderBottomColor: list.dividerColor };
  const counted = `(${count})`;
  const labelLine = divider === 'label' && line;
  return (
    <View
      style={[
        styles.row,
        divider === 'row' && line,
        isCurrent && { backgroundColor: collectionList.selectedRowColor },
      ]}
    >
      {leading}
      <Pressable
        role={isSelected === undefined ? 'button' : isOneOfSeveral ? 'checkbox' : 'radio'}
        aria-checked={isSelected}
        aria-current={isCurrent ? 'page' : undefined}
        accessibilityLabel={accessibilityLabel}
        disabled={isDisabled}
        onPress={onPress}
        style={({ pressed }) => [
          styles.press,
          isSmall && styles.small,
          { paddingStart: space.lg + indent },
          pressed && { backgroundColor: list.highlightColor },
        ]}
      >
        {Icon && <Icon size={isSmall ? 20 : 24} color={tint ?? iconTintColor} />}
        <View style={[styles.text, labelLine]}>
          <View style={styles.label}>
            <Highlighter
              textToHighlight={label}
              searchWords={searchText ? [searchText] : []}
              highlightStyle={fonts.main.bold}
              // Rows grow with the type, and have room for a second line of their own.
              numberOfLines={isLarge && !detail ? 2 : 1}
              look={isSmall ? 'body' : 'name'}
              style={{ flexShrink: 1, color: tint ?? list.titleColor }}
            />
            {count !== undefined && (
              <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
                {counted}
              </HalcyonText>
            )}
            {children}
          </View>
          {detail}
        </View>
      </Pressable>
      {onToggleExpand && (
        <View style={[styles.arrow, labelLine]}>
          <ExpandCollapseArrow isExpanded={isExpanded} label={label} onPress={onToggleExpand} />
        </View>
      )}
      {controls && <View style={[styles.arrow, labelLine]}>{controls}</View>}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row' },
  press: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.lg },
  small: { gap: 10 },
  text: { flex: 1, height: '100%', justifyContent: 'center', paddingEnd: space.lg },
  label: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  arrow: { justifyContent: 'center' },
});
