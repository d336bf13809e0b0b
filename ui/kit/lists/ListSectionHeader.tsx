/*
 * Draws the title line above a section of a list, with a divider under it and, if wanted, an
 * action at its end. The caller's style is shared out: the border width goes to the row, the rest
 * to the title's text. The action appears only when icon, text and handler are all given.
 */
import { type StyleProp, StyleSheet, type TextStyle, TouchableOpacity, View } from 'react-native';
import { type PictureLike, TintedPicture } from '../icons';
import { HalcyonText } from '../text';
import { fonts, heldOpacity, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface ListSectionHeaderProps {
  title: string;
  /** Its `borderBottomWidth` is the divider's. */
  style?: StyleProp<TextStyle>;
  backgroundColor?: string;
  actionIcon?: PictureLike;
  actionText?: string;
  onActionPress?: () => void;
  /**
   * Without it a given action is still drawn, but in the disabled colour and deaf to presses.
   */
  canCreateFolder?: boolean;
}

export function ListSectionHeader({
  title,
  style,
  backgroundColor,
  actionIcon,
  actionText,
  onActionPress,
  canCreateFolder = false,
}: ListSectionHeaderProps) {
  const { list, actionMenu } = useTheme();
  // The style may be nested arrays or missing, so it is flattened first. From `{
  // borderBottomWidth: 0, fontSize: 20 }` the row gets no divider and the title gets only the font
  // size.
  const { borderBottomWidth = 1, ...textStyle } = StyleSheet.flatten(style) ?? {};
  const actionColor = canCreateFolder ? list.creationTitleColor : actionMenu.disabledButtonTextColor;
  return (
    <View style={[styles.row, { backgroundColor, borderBottomWidth, borderBottomColor: list.dividerColor }]}>
      <HalcyonText
        role="heading"
        numberOfLines={1}
        look="head"
        style={[{ flexShrink: 1, color: list.subtitleColor }, textStyle]}
      >
        {title}
      </HalcyonText>
      {actionIcon && actionText && onActionPress && (
        <TouchableOpacity
          role="button"
          activeOpacity={heldOpacity}
          disabled={!canCreateFolder}
          onPress={onActionPress}
          style={styles.action}
        >
          <TintedPicture
            picture={actionIcon}
            size={14}
            tint={actionColor}
            style={{ marginHorizontal: space.xs }}
          />
          <HalcyonText look="detail" style={[fonts.main.semiBold, { color: actionColor }]}>
            {actionText}
          </HalcyonText>
        </TouchableOpacity>
      )}
    </View>
  );
}

/**
 * The action's top padding of 28 is taken back by its margin of -28: its touch area reaches up by
 * 28, and the row gets no taller.
 */
const styles = StyleSheet.create({
  row: {
    marginHorizontal: space.lg,
    paddingBottom: space.xs,
    flexDirection: 'row',
    alignItems: 'flex-end',
    justifyContent: 'space-between',
  },
  action: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingTop: 28,
    marginTop: -28,
    paddingStart: space.md,
  },
});
