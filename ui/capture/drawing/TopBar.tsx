/*
 * Lays out a bar whose title takes the width that `start` and `end` leave over. The safe area is
 * added as padding, so the background reaches the top edge while the content begins below it.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  barMargin,
  HeaderButtonsContainer,
  navBarHeightDefaultAndroid,
  TitleLine,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';

/** Of a screen that has no other bar. */
export function TopBar({ title, start, end }: { title: string; start: ReactNode; end: ReactNode }) {
  const { top } = useSafeAreaInsets();
  const { navbar } = useTheme();
  return (
    <View style={[styles.bar, { paddingTop: top, backgroundColor: navbar.backgroundColor }]}>
      <HeaderButtonsContainer extraStyles={styles.buttons}>
        {start}
        <View style={styles.title}>
          <TitleLine title={title} />
        </View>
        {end}
      </HeaderButtonsContainer>
    </View>
  );
}

/**
 * The height is a minimum because the padding counts towards it; a fixed height would squeeze the
 * buttons under a large inset.
 */
const styles = StyleSheet.create({
  bar: { minHeight: navBarHeightDefaultAndroid, flexDirection: 'row', alignItems: 'center', zIndex: 1 },
  buttons: { flex: 1, alignItems: 'center' },
  title: { flex: 1, paddingHorizontal: barMargin },
});
