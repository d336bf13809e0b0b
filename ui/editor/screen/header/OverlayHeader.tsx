/*
 * Draws a header row with the given left part, keeps it clear of the status bar and the screen's
 * insets, and lays a half-transparent shade over all of it.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { getStatusBarHeight, isAndroid, useSafeAreaInsets, useTheme, useTraitCollection } from '../../../kit';

/**
 * Used on Android only; elsewhere the right inset takes its place.
 */
const endPadding = 10;

interface Props {
  headerLeft: ReactNode;
  headerStyle?: StyleProp<ViewStyle>;
}
/** The header while a tour that shows people around dims the note. */
export function OverlayHeader({ headerLeft, headerStyle }: Props) {
  const { noteEditor, personalizedOnboarding } = useTheme();
  const { top, right, left } = useSafeAreaInsets();
  const { isVerticalSizeCompact } = useTraitCollection();
  // Comes last in the style list, so its top and end padding win over those in headerStyle.
  const room = isAndroid()
    ? { paddingTop: getStatusBarHeight(), paddingEnd: endPadding }
    : { paddingTop: top, paddingEnd: right };
  return (
    <View
      style={[
        styles.header,
        headerStyle,
        { backgroundColor: noteEditor.backgroundColor, paddingStart: isVerticalSizeCompact ? 0 : left },
        room,
      ]}
    >
      {headerLeft}
      <View
        style={[
          StyleSheet.absoluteFill,
          styles.shade,
          { backgroundColor: personalizedOnboarding.overlayColor },
        ]}
      />
    </View>
  );
}

/**
 * The shade is the last child and fills the row, so it lies above headerLeft and takes the touches
 * meant for it.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center' },
  shade: { opacity: 0.6 },
});
