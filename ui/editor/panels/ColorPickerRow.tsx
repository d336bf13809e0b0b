/*
 * Draws one row of swatches from a palette and emits the pressed colour for the owner. It keeps no
 * state: the mark comes from the parent by exact comparison of strings, so a colour spelled
 * differently from the palette's marks nothing.
 */
import { StyleSheet, View } from 'react-native';
import { space } from '../../kit';
import { emitItem } from '../bars/events';
import { Swatch } from './Swatch';

interface Props {
  owner: string;
  /**
   * Each colour is also the key of its swatch, so a palette must not repeat one.
   */
  colorPalette: readonly string[];
  currentColor?: string | null;
}

/** These can't be told from the panel's ground in one of the themes. */
const needsOutline = (color: string) => color === 'rgb(0, 0, 0)' || color === 'rgb(255, 255, 255)';

export function ColorPickerRow({ owner, colorPalette, currentColor }: Props) {
  return (
    <View style={styles.row}>
      {colorPalette.map((color) => (
        <Swatch
          key={color}
          color={color}
          isOutlined={needsOutline(color)}
          isMarked={color === currentColor}
          onPress={() => emitItem(owner, { color })}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-between', marginTop: space.md },
});
