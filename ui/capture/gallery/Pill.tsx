import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { corners, shadows, useTheme } from '../../kit';

/** Controls that can be told from any picture below them. */
export function Pill({ children }: { children: ReactNode }) {
  const { popup } = useTheme();
  return <View style={[styles.pill, { backgroundColor: popup.backgroundColor }]}>{children}</View>;
}

const styles = StyleSheet.create({
  pill: { flexDirection: 'row', alignItems: 'center', borderRadius: corners.round, ...shadows.low },
});
