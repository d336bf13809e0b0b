/*
 * Draws a centred row of dots, one for each page, with the current one at full opacity and the
 * others at half.
 */
import { StyleSheet, View } from 'react-native';
import { corners, space, useTheme } from '../kit';

interface Props {
  count: number;
  current: number;
  /** Without it, what they tell is told elsewhere. */
  label?: string;
}
/**
 * Pages count from 0: with count 3 and current 1 the opacities are 0.5, 1, 0.5. An empty label
 * hides the dots from screen readers just as a missing one does.
 */
export function PageDots({ count, current, label }: Props) {
  const { primaryColor } = useTheme();
  return (
    <View
      role={label ? 'img' : undefined}
      accessibilityLabel={label}
      aria-hidden={!label}
      style={styles.dots}
    >
      {Array.from({ length: count }, (_, page) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
          key={page}
          style={[styles.dot, { backgroundColor: primaryColor, opacity: page === current ? 1 : 0.5 }]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  dots: { flexDirection: 'row', justifyContent: 'center', gap: space.xs },
  dot: { width: 8, height: 8, borderRadius: corners.round },
});
