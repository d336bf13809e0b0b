/*
 * Fills the screen with a spinner below a bar that has the title and a cancel button. It keeps no
 * state; what leaving means is up to onLeave.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { CancelButton, useTheme } from '../../kit';
import { TopBar } from '../drawing/TopBar';

/** As long as the attachment isn't there, one can still leave. */
export function Opening({ title, onLeave }: { title: string; onLeave(): void }) {
  const { highlightColor, primaryColor } = useTheme();
  return (
    <View style={styles.screen}>
      <TopBar title={title} start={<CancelButton onPress={onLeave} />} end={null} />
      <View style={[styles.ground, { backgroundColor: highlightColor }]}>
        <ActivityIndicator color={primaryColor} />
      </View>
    </View>
  );
}

/**
 * The ground takes the height left below the bar, so the spinner is centred there.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  ground: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
