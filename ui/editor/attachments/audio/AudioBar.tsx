/*
 * Animates the height of a strip between zero and its scaled full size whenever `isHidden` or the
 * scale changes. The children are mounted only while it is shown, so they lose their state as soon
 * as it is hidden, while the empty strip still slides shut.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { space, useBarScale, useLatest, useNativeDriver, useTheme } from '../../../kit';
import { keepsFocus } from '../../bars/keepsFocus';

const HEIGHT = 40;
const SLIDE_MS = 300;

interface Props {
  isHidden: boolean;
  accessibilityLabel: string;
  /** The bar has its full height. */
  onShown?: () => void;
  children: ReactNode;
}

/** A bar above the note that takes no room until it is needed. */
export function AudioBar({ isHidden, accessibilityLabel, onShown, children }: Props) {
  const { noteEditor, formattingBar } = useTheme();
  // Starts at zero, so a bar that is first rendered visible slides open too.
  const height = useRef(new Animated.Value(0)).current;
  const fullHeight = HEIGHT * useBarScale();
  const shown = useLatest(onShown);
  useEffect(() => {
    const toValue = isHidden ? 0 : fullHeight;
    const sliding = Animated.timing(height, { toValue, duration: SLIDE_MS, useNativeDriver });
    // A slide that is stopped early ends with `finished` false and reports nothing. A change of
    // scale while the bar is shown slides it again, so `onShown` can be called more than once.
    sliding.start(({ finished }) => finished && !isHidden && shown.current?.());
    return () => sliding.stop();
  }, [isHidden, height, fullHeight, shown]);
  return (
    <Animated.View
      {...keepsFocus}
      role="group"
      accessibilityLabel={accessibilityLabel}
      aria-hidden={isHidden}
      style={[
        styles.bar,
        { height, backgroundColor: noteEditor.panelBackgroundColor, borderColor: formattingBar.borderColor },
        isHidden ? { pointerEvents: 'none' } : styles.lines,
      ]}
    >
      {isHidden ? null : <View style={styles.row}>{children}</View>}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  bar: { overflow: 'hidden' },
  lines: { borderTopWidth: 1, borderBottomWidth: 1 },
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', paddingHorizontal: space.lg },
});
