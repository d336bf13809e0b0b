/*
 * Draws the button row that ends a list of accounts. It holds no state and hands a press straight
 * to onPress. The plus sign is centred in a column as wide as a portrait, which is what lines the
 * title up with the names above.
 */
import { StyleSheet, TouchableHighlight, View } from 'react-native';
import { HalcyonText, PlusIcon, space, useIconScale, useTheme } from '../../kit';

/** The size of the portraits in the rows above it. */
export const PORTRAIT = 32;

/** The last row below accounts: its text stands below their names. */
export function AddAccountRow({ title, onPress }: { title: string; onPress(): void }) {
  // The sign's column grows with the icon scale: at a scale of 1.5 it is 32 * 1.5 = 48 wide.
  const { primaryColor, list } = useTheme();
  return (
    <TouchableHighlight
      role="button"
      accessibilityLabel={title}
      underlayColor={list.highlightColor}
      onPress={onPress}
    >
      <View style={styles.row}>
        <View style={[styles.sign, { width: PORTRAIT * useIconScale() }]}>
          <PlusIcon color={primaryColor} />
        </View>
        <HalcyonText look="name" style={[styles.title, { color: primaryColor }]}>
          {title}
        </HalcyonText>
      </View>
    </TouchableHighlight>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    minHeight: 50,
    paddingVertical: space.sm,
    paddingHorizontal: space.lg,
  },
  sign: { alignItems: 'center' },
  title: { flex: 1 },
});
