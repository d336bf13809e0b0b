/*
 * Draws the rows, tiles and nested choice lists of action sheets in the colours of the theme's
 * `actionMenu`. `ActionSheetRow` turns an option into a pressable title and, while expanded, the
 * area below it; `ActionSheetSublist` is a list of choices to put into such an area. Nothing here
 * stores what is selected or expanded: both come in as props, and presses go out through
 * callbacks, so the caller must render again with new props for a press to show.
 */
import { isValidElement, type ReactElement } from 'react';
import { Pressable, type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native';
import { onFirstTap } from '../../base/taps';
import { barFontScale, useFontScale, useIsTypeLarge } from '../environment';
import { CheckIcon, type PictureLike, TintedPicture } from '../icons';
import { testID as withTestID } from '../testing';
import { HalcyonText } from '../text';
import { corners, fonts, looks, space, type Theme, textAlignEnd, textAlignStart } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import type { ActionSheetOption } from './types';

/**
 * The least height of a row's text area when the caller gives no height. Sublist rows start from
 * the same number, so both kinds line up unless one is told otherwise.
 */
export const ActionSheetRowContentViewDefaultHeight = 50;
const usualHeight = ActionSheetRowContentViewDefaultHeight;

/** A style's own tint wins over the one that the row has chosen. */
function RowIcon({
  image,
  tint,
  keepsColors,
  imageProps,
}: {
  image?: PictureLike;
  tint: string;
  keepsColors?: boolean;
  imageProps?: ActionSheetOption['imageStyle'];
}) {
  // Without a picture a narrow blank keeps the title off the edge. Such a title starts further
  // left than one beside an icon, which takes at least 24 plus a margin on both sides.
  if (!image) return <View style={{ width: space.lg }} />;
  // The tint is taken out of the style because it goes to the picture as a prop of its own.
  // `flatten` gives undefined for an absent style, hence the empty object.
  const { tintColor, ...style } = (StyleSheet.flatten(imageProps) ?? {}) as ViewStyle & {
    tintColor?: string;
  };
  // Both conditions count: a picture passed as a component is still tinted when `keepsColors` is
  // set, since only a finished element brings colours of its own. A kept element ignores the
  // style's `tintColor` too.
  const isKept = keepsColors && isValidElement(image);
  return (
    <View style={styles.icon}>
      <TintedPicture picture={image} tint={isKept ? undefined : (tintColor ?? tint)} style={style} />
    </View>
  );
}

interface ActionSheetRowTitleProps {
  /** A check box where several can be selected. */
  role?: 'button' | 'checkbox';
  title?: string;
  subTitle?: string;
  image?: PictureLike;
  imageProps?: ActionSheetOption['imageStyle'];
  disableImageTint?: boolean;
  textStyle?: StyleProp<TextStyle>;
  isDestructive?: boolean;
  isDisabled?: boolean;
  isSelected?: boolean;
  /** Absent for a row that doesn't open. */
  isExpanded?: boolean;
  /** The selection mark; a check mark when absent. */
  icon?: PictureLike;
  /**
   * Shown after the subtitle, on one line; an empty string draws nothing.
   */
  selectedOption?: string;
  /**
   * Fixes the height of the whole row and is also the minimum for its texts. When absent, the row
   * starts at the usual 50 and grows with its content.
   */
  height?: number;
  numberOfLines?: number;
  ellipsizeMode?: ActionSheetOption['ellipsizeMode'];
  isDividerVisible?: boolean;
  testID?: string;
  onPress?: () => void;
}
/** The part of a row that is pressed; rows of other screens draw themselves with it. */
export function ActionSheetRowTitle({
  role = 'button',
  title,
  subTitle,
  image,
  imageProps,
  disableImageTint,
  textStyle,
  isDestructive,
  isDisabled = false,
  isSelected,
  isExpanded,
  icon = CheckIcon,
  selectedOption,
  height,
  numberOfLines,
  ellipsizeMode,
  isDividerVisible,
  testID,
  onPress,
}: ActionSheetRowTitleProps) {
  const { actionMenu } = useTheme();
  // Disabled is asked first, so a row that is both disabled and destructive looks disabled.
  // Undefined lets the icon and the title fall back to their separate theme colours. A colour in
  // `textStyle` still wins for the texts, because it comes last in their style arrays.
  const special = isDisabled
    ? actionMenu.disabledButtonTextColor
    : isDestructive
      ? actionMenu.destructiveTextColor
      : undefined;
  const text = [isSelected ? fonts.main.semiBold : fonts.main.regular, { ...looks.name }];
  const cut = { numberOfLines, ellipsizeMode };
  // Above the scale at which bar titles stop growing, the texts may wrap, and the chosen value may
  // take the full width and aligns to the start. At exactly that scale the row keeps its usual
  // layout.
  const isLarge = useFontScale() > barFontScale;
  return (
    <Pressable
      role={role}
      {...(role === 'checkbox'
        ? { 'aria-checked': !!isSelected }
        : { 'aria-current': isSelected || undefined })}
      aria-expanded={isExpanded}
      disabled={isDisabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { height },
        isDividerVisible && { borderBottomWidth: 1, borderBottomColor: actionMenu.dividerColor },
        pressed && { backgroundColor: actionMenu.rowHighlightColor },
      ]}
      {...withTestID(testID)}
    >
      <RowIcon
        image={image}
        tint={special ?? actionMenu.imageTintColor}
        keepsColors={disableImageTint}
        imageProps={imageProps}
      />
      <View style={[styles.texts, { minHeight: height ?? usualHeight }, isLarge && styles.wrapping]}>
        <HalcyonText
          {...cut}
          style={[text, styles.title, { color: special ?? actionMenu.textColor }, textStyle]}
        >
          {title}
        </HalcyonText>
        {subTitle ? (
          <HalcyonText
            {...cut}
            style={[text, styles.subTitle, { color: actionMenu.subtitleTextColor }, textStyle]}
          >
            {subTitle}
          </HalcyonText>
        ) : null}
        {selectedOption ? (
          <HalcyonText
            numberOfLines={1}
            style={[
              styles.subTitle,
              isLarge && styles.below,
              { ...looks.name, color: actionMenu.selectedOptionTextColor },
            ]}
          >
            {selectedOption}
          </HalcyonText>
        ) : null}
      </View>
      {isSelected && (
        <TintedPicture picture={icon} tint={actionMenu.selectionMarkColor} style={{ marginEnd: space.lg }} />
      )}
    </Pressable>
  );
}

/**
 * A shadow that fades from one edge of its parent towards the middle. It lies over the content
 * without taking part in layout, and it lets touches through, so controls under it can still be
 * pressed.
 */
const ShadowStrip = ({ edge }: { edge: 'top' | 'bottom' }) => {
  const { expandedShadowColor } = useTheme().actionMenu;
  const toward = edge === 'top' ? 'to bottom' : 'to top';
  return (
    <View
      style={[
        styles.shadow,
        {
          [edge]: 0,
          backgroundImage: `linear-gradient(${toward}, ${expandedShadowColor}, transparent)`,
        } as ViewStyle,
      ]}
    />
  );
};

interface ActionSheetRowProps {
  option: ActionSheetOption;
  isExpanded?: boolean;
  isSelected?: boolean;
  isDisabled?: boolean;
  height?: number;
  icon?: PictureLike;
  testID?: string;
  theme?: Theme;
  shouldShowDivider?: boolean;
  /** Is told whether the option opens an area below it. */
  onPress: (hasExpandedArea: boolean) => void;
}
/**
 * Draws one option and reports presses, leaving it to the caller to run the option's `onPress` or
 * `onDismissAfterPress`. `isExpanded` opens an area only if the option has `renderExpandedArea`;
 * otherwise the row isn't announced as expandable either. The option's current value is hidden
 * while `isExpanded` is set.
 */
export function ActionSheetRow({
  option,
  isExpanded,
  isSelected,
  isDisabled,
  height,
  icon,
  testID,
  theme,
  shouldShowDivider,
  onPress,
}: ActionSheetRowProps) {
  // Read even when `theme` is given, because a hook has to run on every render.
  const current = useTheme();
  const { actionMenu } = theme ?? current;
  // What is left of the option is spread into the title, but the props written after the spread
  // win, even when undefined. So an option with `isDisabled: true` stays pressable unless the
  // caller also passes `isDisabled` to the row; the same goes for `isSelected`, `testID` and
  // `onPress`.
  const { key: _, RowComponent, renderExpandedArea, ...title } = option;
  // Each tap may open or close the row, but its action runs only once.
  const act = onFirstTap(onPress);
  // An expandable row skips the first-tap guard, since the second tap is the one that closes it
  // again. A custom `RowComponent` gets the same function, so both kinds of row report alike.
  const press = () => (renderExpandedArea ? onPress(true) : act(false));
  if (RowComponent) return <RowComponent onPress={press} />;
  return (
    <View style={isExpanded && { zIndex: 1, overflow: 'hidden' }}>
      <ActionSheetRowTitle
        {...title}
        imageProps={option.imageStyle}
        selectedOption={isExpanded ? undefined : option.selectedOption?.()}
        isSelected={isSelected}
        isExpanded={renderExpandedArea && isExpanded}
        isDisabled={isDisabled}
        isDividerVisible={shouldShowDivider}
        icon={icon}
        height={height}
        testID={testID}
        onPress={press}
      />
      {isExpanded && renderExpandedArea && (
        <View
          style={{
            minHeight: option.expandedAreaHeight?.(),
            backgroundColor: actionMenu.expandedBackgroundColor,
          }}
        >
          {renderExpandedArea()}
          <ShadowStrip edge="top" />
          <ShadowStrip edge="bottom" />
        </View>
      )}
    </View>
  );
}

interface ActionSheetButtonProps {
  image: PictureLike;
  text: string;
  isSelected?: boolean;
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
}
/**
 * A bordered tile with a picture above a label. `style` applies to the outer pressable, whose
 * padding separates neighbouring tiles, while the border and background belong to the box inside.
 * Being pressed changes the background alone; being selected changes the border, label and tint as
 * well.
 */
export function ActionSheetButton({
  image,
  text,
  isSelected = false,
  onPress,
  style,
}: ActionSheetButtonProps) {
  const { actionMenu } = useTheme();
  // Shared by the label and the picture, except that a picture passed as an element is drawn
  // without a tint.
  const line = isSelected ? actionMenu.selectedLineColor : actionMenu.lineColor;
  return (
    <Pressable role="button" aria-pressed={isSelected} onPress={onPress} style={[styles.tile, style]}>
      {({ pressed }) => (
        <View
          style={[
            styles.tileBox,
            { borderColor: isSelected ? actionMenu.selectedLineColor : actionMenu.borderColor },
            {
              backgroundColor:
                isSelected || pressed
                  ? actionMenu.buttonHighlightedBackgroundColor
                  : actionMenu.buttonBackgroundColor,
            },
          ]}
        >
          <TintedPicture
            picture={image}
            size={27}
            tint={isValidElement(image) ? undefined : line}
            style={{ marginBottom: 5 }}
          />
          <HalcyonText numberOfLines={1} look="detail" style={[fonts.main.semiBold, { color: line }]}>
            {text}
          </HalcyonText>
        </View>
      )}
    </Pressable>
  );
}

interface SublistRowProps {
  title: string;
  image?: ReactElement;
  isSelected?: boolean;
  isDisabled?: boolean;
  icon?: PictureLike;
  dividerHidden?: boolean;
  rowHeight?: number;
  style?: StyleProp<ViewStyle>;
  onPress?: () => void;
}
export function ActionSheetSublistRow({
  title,
  image,
  isSelected,
  isDisabled = false,
  icon = CheckIcon,
  dividerHidden,
  rowHeight = usualHeight,
  style,
  onPress,
}: SublistRowProps) {
  const { actionMenu } = useTheme();
  // Undefined for an enabled row, so that the title and the selection mark each fall back to a
  // colour of their own.
  const disabled = isDisabled ? actionMenu.disabledButtonTextColor : undefined;
  const isLarge = useIsTypeLarge();
  return (
    <Pressable
      role="radio"
      aria-checked={!!isSelected}
      disabled={isDisabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.sublistRow,
        {
          minHeight: rowHeight,
          borderBottomColor: actionMenu.expandedDividerColor,
          borderBottomWidth: dividerHidden ? 0 : 1,
        },
        pressed && { backgroundColor: actionMenu.rowHighlightColor },
        style,
      ]}
    >
      {image && <View style={{ marginEnd: space.lg }}>{image}</View>}
      <HalcyonText
        numberOfLines={isLarge ? 2 : 1}
        style={[
          isSelected ? fonts.main.semiBold : fonts.main.regular,
          { flex: 1, ...looks.name, color: disabled ?? actionMenu.expandedTextColor },
        ]}
      >
        {title}
      </HalcyonText>
      {isSelected && <TintedPicture picture={icon} tint={disabled ?? actionMenu.selectionMarkColor} />}
    </Pressable>
  );
}
// Lets callers work out the height of an expanded area: 4 rows need at least 4 × 50 = 200. It is a
// minimum, as rows grow with large type, and it doesn't follow a `rowHeight` that is passed in.
ActionSheetSublistRow.defaultHeight = usualHeight;

type Key = string | number;
interface SublistProps<K extends Key> {
  /**
   * Keys must differ as text as well, because `String(key)` names the row for React: 1 and '1'
   * would clash there, although they count as different choices.
   */
  items: readonly { key: K }[];
  titleForRow: (index: number, key: K) => string;
  imageForRow?: (index: number, key: K) => ReactElement | undefined;
  /**
   * Matched by strict equality, so a key has to be given in the same type as in `items`. Keys that
   * are not in `items` have no effect.
   */
  selectedOptions: readonly K[];
  disabledOptions?: readonly K[];
  selectedRowIcon?: PictureLike;
  onPressRow: (index: number, key: K) => void;
  style?: StyleProp<ViewStyle>;
}
/** Choices inside an opened row. The caller keeps what is selected: one key, or several. */
export function ActionSheetSublist<K extends Key>({
  items,
  titleForRow,
  imageForRow,
  selectedOptions,
  disabledOptions = [],
  selectedRowIcon,
  onPressRow,
  style,
}: SublistProps<K>) {
  return (
    <View style={style}>
      {items.map(({ key }, index) => (
        <ActionSheetSublistRow
          key={String(key)}
          title={titleForRow(index, key)}
          image={imageForRow?.(index, key)}
          isSelected={selectedOptions.includes(key)}
          isDisabled={disabledOptions.includes(key)}
          icon={selectedRowIcon}
          dividerHidden={index === items.length - 1}
          onPress={() => onPressRow(index, key)}
        />
      ))}
    </View>
  );
}

interface ContentViewProps {
  theme?: Theme;
  title: string;
  image?: PictureLike;
  imageProps?: ActionSheetOption['imageStyle'];
  isExpanded?: boolean;
  isDividerVisible?: boolean;
  height?: number;
  onPress?: () => void;
}
/**
 * A row with just a picture and a title, for callers that draw the opened area themselves:
 * `isExpanded` changes its background and adds a shadow at the top, but opens nothing. Without a
 * picture it keeps the full width of an icon, so titles stay aligned. Unlike in
 * `ActionSheetRowTitle`, the divider is on by default.
 */
export function ActionSheetRowContentView({
  theme,
  title,
  image,
  imageProps,
  isExpanded,
  isDividerVisible = true,
  height,
  onPress,
}: ContentViewProps) {
  const current = useTheme();
  const { actionMenu } = theme ?? current;
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={[
        styles.row,
        {
          height,
          backgroundColor: isExpanded ? actionMenu.expandedBackgroundColor : actionMenu.backgroundColor,
        },
        isDividerVisible && { borderBottomWidth: 1, borderBottomColor: actionMenu.dividerColor },
      ]}
    >
      {image ? (
        <RowIcon image={image} tint={actionMenu.imageTintColor} imageProps={imageProps} />
      ) : (
        <View style={styles.icon} />
      )}
      <View style={[styles.texts, { minHeight: height ?? usualHeight }]}>
        <HalcyonText style={[styles.title, { ...looks.name, color: actionMenu.textColor }]}>
          {title}
        </HalcyonText>
      </View>
      {isExpanded && <ShadowStrip edge="top" />}
    </Pressable>
  );
}

/**
 * Shrinking is weighted by width. If a title of 200 and a subtitle of 100 are 60 too wide, margins
 * aside, their weights are 1 × 200 and 4 × 100, so the title loses 20 and the subtitle 40. The
 * subtitle stops at its minimum of 50, and the title gives up the rest.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  icon: { minWidth: 24, marginHorizontal: space.lg, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, flexDirection: 'row', alignItems: 'center', paddingVertical: space.sm },
  title: { flexGrow: 1, flexShrink: 1, marginEnd: space.lg },
  /** Next to a long title, this text is shortened first. */
  subTitle: { flexShrink: 4, maxWidth: '55%', minWidth: 50, textAlign: textAlignEnd, marginEnd: space.lg },
  /** With large type the chosen value gets a line of its own. */
  wrapping: { flexWrap: 'wrap', alignContent: 'center' },
  below: { maxWidth: '100%', textAlign: textAlignStart },
  shadow: { position: 'absolute', start: 0, end: 0, height: 10, pointerEvents: 'none' },
  tile: { flex: 1, padding: space.sm },
  tileBox: {
    minWidth: 89,
    minHeight: 64,
    padding: 6,
    borderWidth: 1,
    borderRadius: corners.thumbnail,
    alignItems: 'center',
    justifyContent: 'center',
  },
  sublistRow: {
    flexDirection: 'row',
    alignItems: 'center',
    marginHorizontal: space.lg,
    paddingVertical: space.sm,
  },
});
