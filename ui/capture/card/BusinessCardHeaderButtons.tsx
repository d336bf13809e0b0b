/*
 * Draws a bar with a delete button in the error colour at one end and the kit's save button at the
 * other. It holds no state: both presses go straight to the parent's callbacks, and the parent
 * asks before it deletes and ignores a second save.
 */
import { StyleSheet, TouchableOpacity, View } from 'react-native';
import { textsOf } from '../../i18n';
import { barFontScale, fonts, HalcyonText, heldOpacity, SaveButton, space, useTheme } from '../../kit';

const text = textsOf('BusinessCardScreen');

interface Props {
  onLeftButton(): void;
  onRightButton(): void;
  /**
   * Turns off the save button alone. The left button still works, so a card can be given up while
   * it is being read.
   */
  isSaveDisabled?: boolean;
}
/** Gives up the card, or makes a note of it. */
export function BusinessCardHeaderButtons({ onLeftButton, onRightButton, isSaveDisabled = false }: Props) {
  const { errorColor } = useTheme();
  return (
    <View style={styles.bar}>
      <TouchableOpacity
        role="button"
        activeOpacity={heldOpacity}
        onPress={onLeftButton}
        style={styles.button}
      >
        <HalcyonText
          look="name"
          numberOfLines={1}
          maxFontSizeMultiplier={barFontScale}
          style={[fonts.main.semiBold, { color: errorColor }]}
        >
          {text('deleteButton')}
        </HalcyonText>
      </TouchableOpacity>
      <View style={styles.gap} />
      <SaveButton disabled={isSaveDisabled} onPress={onRightButton} />
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { height: 56, flexDirection: 'row', alignItems: 'center', paddingHorizontal: space.sm },
  button: { minHeight: 44, justifyContent: 'center', paddingHorizontal: space.sm },
  gap: { flex: 1 },
});
