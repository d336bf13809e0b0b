/*
 * Draws placeholder rows, each with a small square and a bar of random length, in the divider
 * colour of the selectors.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { corners, space, useTheme } from '../../kit';

/**
 * The width is a percentage of the space beside the square.
 */
function LoadingItem({ width }: { width: number }) {
  const { dividerColor } = useTheme().selectors;
  return (
    <View style={[styles.item, { borderBottomColor: dividerColor }]}>
      <View style={[styles.mark, { backgroundColor: dividerColor }]} />
      <View style={{ flex: 1 }}>
        <View style={[styles.line, { width: `${width}%`, backgroundColor: dividerColor }]} />
      </View>
    </View>
  );
}

/** Stands for rows that are on their way. */
export function SelectorLoadingItems({ items }: { items: number }) {
  // The initialiser runs once, so the bars keep their lengths when the component renders again; a
  // later change of items has no effect. Lengths run from 30 to 99 percent: a random 0.5 gives 30
  // + 35 = 65.
  const [widths] = useState(() => Array.from({ length: items }, () => 30 + Math.floor(70 * Math.random())));
  return widths.map((width, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: they never change their order
    <LoadingItem key={place} width={width} />
  ));
}

const styles = StyleSheet.create({
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    marginHorizontal: space.lg,
    paddingVertical: space.lg,
    borderBottomWidth: 1,
  },
  mark: { width: 16, height: 16, borderRadius: corners.thumbnail },
  line: { height: 8, borderRadius: corners.round },
});
