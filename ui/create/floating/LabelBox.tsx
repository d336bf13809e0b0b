import { Pressable, type StyleProp, StyleSheet, type TextStyle, type ViewStyle } from 'react-native';
import { barFontScale, corners, fonts, HalcyonText, looks, space } from '../../kit';

interface Props {
  text: string;
  textColor: string;
  labelColor: string;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
}
/** The name beside a round button, which can be pressed as well. */
export function LabelBox({ text, textColor, labelColor, onPress, style, textStyle }: Props) {
  return (
    // Keys and screen readers have the button itself, which says the same.
    <Pressable
      aria-hidden
      tabIndex={-1}
      onPress={onPress}
      style={[styles.box, { backgroundColor: labelColor }, style]}
    >
      <HalcyonText
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, styles.text, { color: textColor }, textStyle]}
      >
        {text}
      </HalcyonText>
    </Pressable>
  );
}
const styles = StyleSheet.create({
  box: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: space.md,
    borderRadius: corners.thumbnail,
  },
  text: looks.body,
});
