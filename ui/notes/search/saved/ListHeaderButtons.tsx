/*
 * Draws two tabs side by side and marks the one that is in focus. It keeps no state: a press only
 * calls the caller's handler, and the mark moves once the caller passes another value for the
 * focus.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { barFontScale, fonts, HalcyonText, TABS_HEIGHT, useTheme } from '../../../kit';

interface Props {
  accessibilityLabel: string;
  leftHeader: string;
  rightHeader: string;
  /**
   * False means the right tab, so exactly one of the two is selected.
   */
  isFocusedOnLeftButton: boolean;
  onPressLeftButton(): void;
  onPressRightButton(): void;
}
/** Switches between two lists. */
export function ListHeaderButtons({
  accessibilityLabel,
  leftHeader,
  rightHeader,
  isFocusedOnLeftButton,
  onPressLeftButton,
  onPressRightButton,
}: Props) {
  const { list, primaryColor } = useTheme();
  // Called as a plain function. As a component defined in here it would be a new type on each
  // render, and both tabs would be mounted anew.
  const tab = (text: string, isActive: boolean, onPress: () => void) => (
    <Pressable role="tab" aria-selected={isActive} onPress={onPress} style={styles.tab}>
      <HalcyonText
        look="body"
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[
          isActive ? fonts.main.semiBold : fonts.main.regular,
          { color: isActive ? primaryColor : list.subtitleColor },
        ]}
      >
        {text}
      </HalcyonText>
      {isActive && <View style={[styles.line, { backgroundColor: primaryColor }]} />}
    </Pressable>
  );
  return (
    <View
      role="tablist"
      aria-label={accessibilityLabel}
      style={[styles.bar, { borderBottomColor: list.dividerColor }]}
    >
      {tab(leftHeader, isFocusedOnLeftButton, onPressLeftButton)}
      {tab(rightHeader, !isFocusedOnLeftButton, onPressRightButton)}
    </View>
  );
}

/**
 * The mark is 2 high and sits 1 below its tab, so it covers the bar's border of 1.
 */
const styles = StyleSheet.create({
  bar: { flexDirection: 'row', borderBottomWidth: 1 },
  tab: { flex: 1, height: TABS_HEIGHT, alignItems: 'center', justifyContent: 'center' },
  line: { position: 'absolute', start: 0, end: 0, bottom: -1, height: 2 },
});
