/*
 * Lays out a title with optional controls after it in one row.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import { HeaderLarge } from '../../kit';

const text = textsOf('UserActivity');
const HEADER_HEIGHT = 38;

/** The large title that both screens begin with. */
export const ActivityHeader = ({ children }: { children?: ReactNode }) => (
  <View style={styles.row}>
    <HeaderLarge title={text('myActivity')} style={styles.title} />
    {children}
  </View>
);

/**
 * The title takes the free width and so pushes the children to the end. The minimum height holds
 * without children too.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', minHeight: HEADER_HEIGHT },
  title: { flex: 1 },
});
