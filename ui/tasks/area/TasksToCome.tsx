/*
 * Draws pale placeholder rows, each a circle and a line, in place of tasks that are still awaited.
 * Until useIsLate says so, the container stays empty, so a quick answer shows no placeholders.
 */
import { StyleSheet, View } from 'react-native';
import { useIsLate } from '../../data';
import { corners, space, useTheme } from '../../kit';

/**
 * One row for each entry. The widths are also the React keys, so no two may be equal.
 */
const widths = ['62%', '48%', '71%', '55%', '66%'] as const;

/** Stands in for the rows while the tasks aren't known yet. */
export function TasksToCome() {
  const isLate = useIsLate();
  const backgroundColor = useTheme().highlightColor;
  return (
    <View aria-hidden style={styles.rows}>
      {isLate &&
        widths.map((width) => (
          <View key={width} style={styles.row}>
            <View style={[styles.ring, { backgroundColor }]} />
            <View style={[styles.line, { width, backgroundColor }]} />
          </View>
        ))}
    </View>
  );
}

const styles = StyleSheet.create({
  rows: { flexGrow: 1, paddingTop: space.sm },
  row: { height: 64, flexDirection: 'row', alignItems: 'center', gap: space.md, paddingHorizontal: space.lg },
  ring: { width: 24, height: 24, borderRadius: corners.round },
  line: { height: space.lg, borderRadius: corners.thumbnail },
});
