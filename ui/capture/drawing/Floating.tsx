import { StyleSheet, View } from 'react-native';
import { barFontScale, Colors, corners, HalcyonText, space } from '../../kit';

/** A short text over the paper that vanishes by itself, such as the page number. */
export function Passing({ children }: { children: string }) {
  return (
    <View role="status" style={styles.passing}>
      <HalcyonText look="detail" maxFontSizeMultiplier={barFontScale} style={styles.text}>
        {children}
      </HalcyonText>
    </View>
  );
}

interface ThumbProps {
  /** The start of the visible part and its size, as parts of the whole. */
  from: number;
  share: number;
  isAcross?: boolean;
}
/** Shows where one is in something larger than the screen. */
export function Thumb({ from, share, isAcross }: ThumbProps) {
  if (share >= 0.999) return null;
  const length = `${Math.max(4, 100 * share)}%` as const;
  const start = `${100 * from}%` as const;
  return (
    <View
      style={[
        styles.thumb,
        isAcross
          ? { left: start, width: length, bottom: 2, height: 4 }
          : { top: start, height: length, end: 2, width: 4 },
      ]}
    />
  );
}

const styles = StyleSheet.create({
  passing: {
    borderRadius: corners.round,
    paddingVertical: space.xs,
    paddingHorizontal: space.md,
    backgroundColor: 'rgba(38, 38, 38, 0.85)',
    pointerEvents: 'none',
  },
  text: { color: Colors.White, fontWeight: '600' },
  thumb: {
    position: 'absolute',
    borderRadius: corners.round,
    backgroundColor: 'rgba(128, 128, 128, 0.75)',
    pointerEvents: 'none',
  },
});
