/*
 * A text button within a thin rounded frame. The outer view draws the border and the touchable
 * inside it takes the presses, so callers style frame, button and text separately.
 */
import {
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  View,
  type ViewStyle,
} from 'react-native';
import { barFontScale } from '../environment';
import { HalcyonText } from '../text';
import { corners, heldOpacity, space } from '../theme';

interface Props {
  text: string;
  onPress?: () => void;
  disabled?: boolean;
  /** The colours, too. */
  buttonStyles?: {
    /**
     * The frame. A border colour belongs here, not on the button.
     */
    container?: StyleProp<ViewStyle>;
    /**
     * The area that reacts to touch, at least 44 high unless this says otherwise.
     */
    button?: StyleProp<ViewStyle>;
    text?: StyleProp<TextStyle>;
  };
}
export const TextButtonWithBorder = ({ text, onPress, disabled, buttonStyles = {} }: Props) => (
  <View style={[styles.box, buttonStyles.container]}>
    <TouchableOpacity
      role="button"
      activeOpacity={heldOpacity}
      disabled={disabled}
      onPress={onPress}
      style={[styles.button, buttonStyles.button]}
    >
      <HalcyonText look="body" maxFontSizeMultiplier={barFontScale} style={buttonStyles.text}>
        {text}
      </HalcyonText>
    </TouchableOpacity>
  </View>
);

const styles = StyleSheet.create({
  box: { borderWidth: 1, borderRadius: corners.thumbnail },
  button: { minHeight: 44, paddingHorizontal: space.md, alignItems: 'center', justifyContent: 'center' },
});
