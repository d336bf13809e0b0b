/*
 * Renders a name field with an optional icon before it, in a row with a line beneath. The text
 * lives with the caller: it comes in as the value, and each edit goes out through onNameChanged.
 * The caller's extra settings are spread in the middle of the field's props, so their place in
 * that order decides which side wins.
 */
import { StyleSheet, View } from 'react-native';
import { isAndroid } from '../../base/host';
import { barFontScale, GrowingIcons } from '../environment';
import { type IconComponent, type PictureLike, TintedPicture } from '../icons';
import { HalcyonTextInput, type HalcyonTextInputProps } from '../text';
import { fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface NodeLabelTextInputProps {
  /**
   * The caller must store what onNameChanged reports and pass it back here, or React Native puts
   * the old text back.
   */
  nameTextInput?: string;
  placeholderText?: string;
  /** Further settings of the field; the ones below win. */
  placeholderStyle?: HalcyonTextInputProps;
  icon?: PictureLike;
  IconSvg?: IconComponent;
  iconAccessibilityLabel?: string;
  textInputLimit?: number;
  onNameChanged: (name: string) => void;
  multiline?: boolean;
  /**
   * In React Native a multiline field adds a line break on return unless this is true; then return
   * submits and blurs. It matters here because multiline is the default.
   */
  blurOnSubmit?: boolean;
  /**
   * Only withholds the submit handler; the field can still be edited.
   */
  disableOnSubmit?: boolean;
  onSubmit?: () => void;
}

/** The large name field of the forms that create or rename something. */
export function NodeLabelTextInput({
  nameTextInput,
  placeholderText,
  placeholderStyle,
  icon,
  IconSvg,
  iconAccessibilityLabel,
  textInputLimit,
  onNameChanged,
  multiline = true,
  blurOnSubmit,
  disableOnSubmit,
  onSubmit,
}: NodeLabelTextInputProps) {
  const { nodeLabelCreation: colors, iconTintColor } = useTheme();
  // When both are given, icon wins over IconSvg.
  const picture = icon ?? IconSvg;
  // Props after the spread win even when undefined, so a blurOnSubmit or style inside
  // placeholderStyle is lost, while a maxFontSizeMultiplier there replaces the default.
  return (
    <View
      style={[styles.row, { borderBottomColor: colors.dividerColor, paddingVertical: isAndroid() ? 4 : 14 }]}
    >
      {picture && (
        <GrowingIcons most={barFontScale}>
          <TintedPicture
            picture={picture}
            tint={iconTintColor}
            accessibilityLabel={iconAccessibilityLabel || undefined}
          />
        </GrowingIcons>
      )}
      <HalcyonTextInput
        // One line has to hold the hint.
        maxFontSizeMultiplier={barFontScale}
        {...placeholderStyle}
        autoFocus
        disableFullscreenUI
        value={nameTextInput}
        placeholder={placeholderText}
        placeholderTextColor={colors.placeholderText}
        maxLength={textInputLimit}
        multiline={multiline}
        numberOfLines={1}
        blurOnSubmit={blurOnSubmit}
        returnKeyType="done"
        enablesReturnKeyAutomatically
        onChangeText={onNameChanged}
        onSubmitEditing={disableOnSubmit ? undefined : onSubmit}
        style={[fonts.main.semiBold, styles.field, { color: colors.labelTextInputColor }]}
      />
    </View>
  );
}

/**
 * The field's minimum of 44 plus the row's padding and border makes the row at least 53 high on
 * Android (44 + 2 × 4 + 1) and 73 elsewhere.
 */
const styles = StyleSheet.create({
  row: { width: '100%', flexDirection: 'row', alignItems: 'center', borderBottomWidth: 1 },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    ...looks.title,
    paddingStart: space.lg,
    paddingVertical: 7,
    // A long name ends with dots until it is changed.
    ...({ textOverflow: 'ellipsis' } as object),
  },
});
