import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { navBarHeightDefaultAndroid, space, TitleLine, useSafeAreaInsets, useTheme } from '../../kit';

/** Of a screen that has no other bar. */
export function TopBar({ title, start, end }: { title: string; start: ReactNode; end: ReactNode }) {
  const { top } = useSafeAreaInsets();
  const { navbar } = useTheme();
  return (
    <View style={[styles.bar, { paddingTop: top, backgroundColor: navbar.backgroundColor }]}>
      {start}
      <View style={styles.title}>
        <TitleLine title={title} />
      </View>
      {end}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    minHeight: navBarHeightDefaultAndroid,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.xs,
    zIndex: 1,
  },
  title: { flex: 1, marginStart: space.sm },
});
