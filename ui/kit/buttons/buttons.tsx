/*
 * The app's text buttons and its close button, drawn with theme and palette colours. None of them
 * keeps state: a press goes straight to the caller's `onPress`, and the pressed look comes from
 * the touch component. The two that can be disabled use `Pressable`, since their colours depend on
 * the press, while the others just fade when held. Text growth is capped by the same factor
 * throughout, and the caller's style for a box comes last in its list, so it overrides the
 * defaults.
 */
import { Children, type ReactNode } from 'react';
import {
  Pressable,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  View,
  type ViewStyle,
} from 'react-native';
import { I18NTable, translate } from '../../i18n';
import { barFontScale } from '../environment';
import { CloseIcon } from '../icons';
import { useResponsiveStylesheet } from '../responsive';
import { HalcyonText } from '../text';
import { Colors, corners, fonts, heldOpacity, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

/**
 * Shared by the two buttons below, each of which adds one style of its own.
 */
interface CtaProps {
  text: string;
  onPress?: () => void;
  /**
   * Applies to the visible box in both, not to the larger touch area around the secondary one.
   */
  style?: StyleProp<ViewStyle>;
  disabled?: boolean;
}

/** The heights grow with the font size, up to the limit for buttons. */
const heights = {
  cta: { minHeight: { compactY: 44, regularY: 48 } },
  secondary: { minHeight: { compactY: 28, regularY: 32 } },
};

/** The main button of a screen. */
export function CtaButton({
  text,
  onPress,
  style,
  textStyle,
  disabled,
}: CtaProps & { textStyle?: StyleProp<TextStyle> }) {
  // Disabled is checked before pressed, so a disabled button keeps its disabled background
  // whatever the press state is.
  const colors = useTheme().button;
  const { cta } = useResponsiveStylesheet(heights);
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.cta,
        cta,
        {
          backgroundColor: disabled
            ? colors.disabledBackgroundColor
            : pressed
              ? colors.ctaButtonBackgroundColorPressed
              : colors.ctaButtonBackgroundColorNormal,
        },
        style,
      ]}
    >
      <HalcyonText
        maxFontSizeMultiplier={barFontScale}
        style={[
          fonts.main.semiBold,
          styles.label,
          { ...looks.name, color: disabled ? colors.disabledTextColor : colors.ctaButtonTextColor },
          textStyle,
        ]}
      >
        {text}
      </HalcyonText>
    </Pressable>
  );
}

/**
 * The touch area and the visible button are separate views here: the `Pressable` has extra padding
 * above and below, and the bordered view inside it is what the user sees. That is why the press
 * state arrives through a function as the child. `style` changes the visible button,
 * `containerStyle` the outermost view, for instance its place in a row.
 */
export function CtaButtonSecondary({
  text,
  onPress,
  style,
  containerStyle,
  disabled,
}: CtaProps & { containerStyle?: StyleProp<ViewStyle> }) {
  // When disabled, only the text colour changes and presses are ignored; border and background
  // stay as they are.
  const { button, bgPrimaryColor, primaryColor, disabledColor } = useTheme();
  const { secondary } = useResponsiveStylesheet(heights);
  return (
    <View style={containerStyle}>
      <Pressable role="button" disabled={disabled} onPress={onPress} style={styles.reach}>
        {({ pressed }) => (
          <View
            style={[
              styles.cta,
              secondary,
              { borderWidth: 1, paddingVertical: 3, borderColor: button.ctaButtonBorderColor },
              { backgroundColor: pressed ? button.ctaButtonSecondaryBgColorPressed : bgPrimaryColor },
              style,
            ]}
          >
            <HalcyonText
              maxFontSizeMultiplier={barFontScale}
              style={[
                fonts.main.semiBold,
                styles.label,
                { ...looks.body, color: disabled ? disabledColor : primaryColor },
              ]}
            >
              {text}
            </HalcyonText>
          </View>
        )}
      </Pressable>
    </View>
  );
}

/** A button without a frame, for leaving. */
export function CancelButton({ text, onPress }: { text: string; onPress?: () => void }) {
  // There is no `disabled` here, so leaving stays possible while the other buttons are blocked.
  const { cancelButtonTextColor } = useTheme().button;
  return (
    <TouchableOpacity role="button" activeOpacity={heldOpacity} onPress={onPress} style={styles.cancel}>
      <HalcyonText
        maxFontSizeMultiplier={barFontScale}
        style={[styles.label, { ...looks.body, color: cancelButtonTextColor }]}
      >
        {text}
      </HalcyonText>
    </TouchableOpacity>
  );
}

/**
 * A filled button with palette colours, which don't change with the theme. Its children are put
 * into a text component, so they should be text or something that may stand within text.
 */
export function BasicButton({ onPress, children }: { onPress?: () => void; children: ReactNode }) {
  return (
    <TouchableOpacity role="button" activeOpacity={heldOpacity} onPress={onPress} style={styles.basic}>
      <HalcyonText
        maxFontSizeMultiplier={barFontScale}
        style={[styles.label, { ...looks.name, color: Colors.White }]}
      >
        {children}
      </HalcyonText>
    </TouchableOpacity>
  );
}

interface BasicButtonClearProps {
  onPress?: () => void;
  /**
   * For the default of 42, the minimum height is 1.1 * 42 + 4 = 50.2. The text needs 0.5 * 42 = 21
   * for its line and twice 0.3 * 42 = 12.6 for its margins, together 46.2, and the two borders of
   * 2 make up the other 4. Change these factors together, or the text no longer fits the frame
   * exactly.
   */
  height?: number;
  style?: StyleProp<ViewStyle>;
  /**
   * Strings and numbers are wrapped in a styled text. As soon as one child is an element, all
   * children are placed as they are, so text beside an icon must bring its own text component:
   * React Native doesn't allow bare strings in a view. Null and booleans don't count, as `toArray`
   * drops them.
   */
  children: ReactNode;
}
/** Outlined; everything in it follows from its height. */
export function BasicButtonClear({ onPress, height = 42, style, children }: BasicButtonClearProps) {
  const { primaryColor } = useTheme();
  return (
    <TouchableOpacity
      role="button"
      activeOpacity={heldOpacity}
      onPress={onPress}
      style={[
        styles.clear,
        { borderColor: primaryColor, minHeight: 1.1 * height + 4, marginVertical: 0.23 * height },
        style,
      ]}
    >
      {Children.toArray(children).every((child) => typeof child !== 'object') ? (
        <HalcyonText
          maxFontSizeMultiplier={barFontScale}
          style={[
            styles.label,
            {
              fontSize: 0.4 * height,
              lineHeight: 0.5 * height,
              marginVertical: 0.3 * height,
              color: primaryColor,
            },
          ]}
        >
          {children}
        </HalcyonText>
      ) : (
        children
      )}
    </TouchableOpacity>
  );
}

interface CloseButtonProps {
  /** Needed if it closes something other than the screen. */
  accessibilityLabel?: string;
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
  /**
   * Goes to the icon, while `style` goes to the touch area around it.
   */
  imageStyle?: StyleProp<ViewStyle>;
}
/**
 * A cross at the end of its column, with a padding of 10 that enlarges the touch area. The default
 * label is looked up during each render that has none given, not once at load.
 */
export function CloseButton({
  accessibilityLabel = translate(I18NTable.Actions, 'closeFormAccessibilityLabel'),
  onPress,
  style,
  imageStyle,
}: CloseButtonProps) {
  const { closeButtonColor } = useTheme();
  return (
    <TouchableOpacity
      role="button"
      activeOpacity={heldOpacity}
      accessibilityLabel={accessibilityLabel}
      onPress={onPress}
      style={[styles.close, style]}
    >
      <CloseIcon color={closeButtonColor} style={imageStyle} />
    </TouchableOpacity>
  );
}

/**
 * `cta` serves both main buttons, and the secondary one lowers its vertical padding to 3. In
 * `reach`, the negative margin cancels the padding, so the larger touch area takes up no extra
 * space in the layout.
 */
const styles = StyleSheet.create({
  cta: {
    borderRadius: 5,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    alignItems: 'center',
    justifyContent: 'center',
  },
  label: { textAlign: 'center' },
  /** Fingers need more height than the visible button. */
  reach: { paddingVertical: space.sm, marginVertical: -space.sm },
  cancel: { minHeight: 44, paddingHorizontal: space.md, alignItems: 'center', justifyContent: 'center' },
  basic: {
    minHeight: 44,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    borderRadius: corners.thumbnail,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.QuilldexGreen,
  },
  clear: {
    borderWidth: 2,
    borderRadius: corners.button,
    paddingHorizontal: space.lg,
    alignItems: 'center',
    justifyContent: 'center',
  },
  close: { alignSelf: 'flex-end', padding: 10 },
});
