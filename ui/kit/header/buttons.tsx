/*
 * Draws the buttons of a top bar. Two base buttons, one with a picture and one with a line of
 * text, take their colours from the theme and pass the remaining touchable properties on. The
 * named buttons below are these two with a fixed label or icon. Presses go through `onFirstTap`,
 * except on an image button that is repeatable. Pictures and texts grow with the user's font only
 * up to `barFontScale`, because the bar has a limited height.
 */
import type { ReactNode } from 'react';
import {
  type StyleProp,
  StyleSheet,
  TouchableOpacity,
  type TouchableOpacityProps,
  View,
  type ViewStyle,
} from 'react-native';
import { isAndroid } from '../../base/host';
import { onFirstTap } from '../../base/taps';
import { I18NTable, type TextKey, translate } from '../../i18n';
import { barFontScale, GrowingIcons } from '../environment';
import { CloseIcon, OverflowIcon, type PictureLike, ShareIcon, TintedPicture } from '../icons';
import { HalcyonText } from '../text';
import { fonts, heldOpacity, looks } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

export interface HeaderImageButtonProps extends TouchableOpacityProps {
  image: PictureLike;
  /**
   * Has no effect on a button that is disabled or has a `tintColor`.
   */
  highlighted?: boolean;
  tintColor?: string;
  /**
   * Goes to the picture, whereas `style` goes to the touchable area around it.
   */
  extraStyles?: StyleProp<ViewStyle>;
  /** For buttons within containers with gestures. Here, there is no difference. */
  useGHTouchable?: boolean;
  /** Counts each of several quick presses. */
  isRepeatable?: boolean;
}

/**
 * `useGHTouchable` is taken out here only so that it isn't spread onto the touchable.
 */
export function HeaderImageButton({
  image,
  highlighted,
  tintColor,
  extraStyles,
  useGHTouchable: _,
  isRepeatable = false,
  onPress,
  style,
  ...touchable
}: HeaderImageButtonProps) {
  const { navbar, iconTintColor, formattingBar } = useTheme();
  // The caller's colour wins even when the button is disabled; then come disabled, highlighted and
  // the theme's usual tint.
  const tint =
    tintColor ??
    (touchable.disabled
      ? formattingBar.disabledIconColor
      : highlighted
        ? navbar.highlightedButtonColor
        : iconTintColor);
  return (
    <TouchableOpacity
      role="button"
      activeOpacity={heldOpacity}
      {...touchable}
      onPress={isRepeatable ? onPress : onFirstTap(onPress)}
      style={[styles.imageButton, style]}
    >
      <GrowingIcons most={barFontScale}>
        <TintedPicture picture={image} tint={tint} style={extraStyles} />
      </GrowingIcons>
    </TouchableOpacity>
  );
}

export interface HeaderTextButtonProps extends TouchableOpacityProps {
  isBold?: boolean;
  children?: ReactNode;
}

/**
 * `disabled` is taken out of the rest because it also chooses the text's colour, and is then
 * handed on.
 */
export function HeaderTextButton({
  isBold,
  disabled = false,
  onPress,
  style,
  children,
  ...touchable
}: HeaderTextButtonProps) {
  const { navbar, primaryColor } = useTheme();
  return (
    <TouchableOpacity
      role="button"
      activeOpacity={heldOpacity}
      {...touchable}
      disabled={disabled}
      onPress={onFirstTap(onPress)}
      style={[styles.textButton, style]}
    >
      <HalcyonText
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        style={[
          isBold ? fonts.main.semiBold : fonts.main.regular,
          { ...looks.name, color: disabled ? navbar.disabledButtonTextColor : primaryColor },
        ]}
      >
        {children}
      </HalcyonText>
    </TouchableOpacity>
  );
}

type NamedTextProps = Omit<HeaderTextButtonProps, 'children'>;
/**
 * The text is translated while rendering, not when the module loads. `isBold` stands before the
 * spread, so a caller can still turn it off.
 */
const named = (key: TextKey<'HalcyonUIComponents'>) => (props: NamedTextProps) => (
  <HeaderTextButton isBold {...props}>
    {translate(I18NTable.HalcyonUIComponents, key)}
  </HeaderTextButton>
);
export const DoneButton = named('doneButton');
export const SaveButton = named('saveButton');
export const RenameButton = named('renameButton');
export const SendButton = named('sendButton');
export const ApplyButton = named('applyButton');

/**
 * A cross on Android, a word elsewhere. The spread comes last, so an `image` from the caller
 * replaces the cross on Android.
 */
export const CancelButton = (props: NamedTextProps & { image?: PictureLike }) =>
  isAndroid() ? (
    <HeaderImageButton
      image={CloseIcon}
      accessibilityLabel={translate(I18NTable.Actions, 'closeFormAccessibilityLabel')}
      {...props}
    />
  ) : (
    <HeaderTextButton {...props}>{translate(I18NTable.HalcyonUIComponents, 'cancelButton')}</HeaderTextButton>
  );

type NamedImageProps = Omit<HeaderImageButtonProps, 'image'>;
/**
 * Here the icon follows the spread and can't be replaced by a caller's property, unlike the cross
 * of `CancelButton`.
 */
export const ShareButton = (props: NamedImageProps) => <HeaderImageButton {...props} image={ShareIcon} />;
export const OverflowButton = (props: NamedImageProps) => (
  <HeaderImageButton {...props} image={OverflowIcon} />
);

export const SearchCancelButton = (props: TouchableOpacityProps) => (
  <HeaderTextButton {...props}>
    {translate(I18NTable.Actions, 'cancelSearchTagNavigationAction')}
  </HeaderTextButton>
);

/** The margin beside buttons and titles in bars. */
export const barMargin = 6;
/** The row of buttons at one end of a bar. */
export const HeaderButtonsContainer = ({
  extraStyles,
  children,
}: {
  extraStyles?: StyleProp<ViewStyle>;
  children?: ReactNode;
}) => <View style={[styles.container, extraStyles]}>{children}</View>;

/**
 * Of an image button's 44 points, 12 are padding. That leaves 32, so a picture of 24 can grow by a
 * third before it needs more room.
 */
const styles = StyleSheet.create({
  // The button doesn't grow with its icon, so that a bar has room for the same number of them.
  imageButton: { minWidth: 44, minHeight: 44, padding: 6, alignItems: 'center', justifyContent: 'center' },
  textButton: { padding: 10, minHeight: 44, justifyContent: 'center' },
  container: { flexGrow: 1, flexDirection: 'row', alignItems: 'stretch', marginHorizontal: barMargin },
});
