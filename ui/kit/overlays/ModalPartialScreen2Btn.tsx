/*
 * Shows a dialog card over a dimmed background, with an optional picture, a heading, a text and
 * one or two buttons. The card keeps no state of its own and doesn't close itself: it is there as
 * long as the caller renders it, and each tap ends in one of the caller's handlers. Sizes come
 * from a responsive sheet, colours from the theme, and most parts accept a style or colour from
 * the props that is applied later and so wins.
 */
import type { ReactElement, ReactNode } from 'react';
import {
  Pressable,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  View,
  type ViewStyle,
} from 'react-native';
import { useCloseHandler } from '../../base/back';
import { onFirstTap } from '../../base/taps';
import { CloseButton } from '../buttons';
import { barFontScale, useTraitCollection } from '../environment';
import { FocusHolder } from '../FocusHolder';
import { useResponsiveStylesheet } from '../responsive';
import { HalcyonText } from '../text';
import { balanced, Colors, corners, fonts, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { green, ModalImage, type ModalPicture } from './modalParts';

/**
 * Each property holds one value per size class, and `useResponsiveStylesheet` turns the sheet into
 * the styles for the current one: a margin of 20 around the card on compact screens, 30 on regular
 * ones. `as const` keeps values such as '80%' as literal types instead of plain strings.
 */
const cardSheet = {
  margin: { padding: { compactAny: 20, regularXRegularY: 30 } },
  content: { width: { compactAny: '80%', regularXRegularY: '75%' } },
  image: { marginTop: { compactAny: 38, regularXRegularY: 60 } },
  heading: {
    fontSize: { compactAny: 18, regularXRegularY: 24 },
    lineHeight: { compactAny: 24, regularXRegularY: 35 },
  },
  body: {
    fontSize: { compactAny: 16, regularXRegularY: 20 },
    lineHeight: { compactAny: 24, regularXRegularY: 28 },
    paddingTop: { compactAny: 0, regularXRegularY: 10 },
  },
  buttons: {
    marginTop: { compactAny: 30, regularXRegularY: 54 },
    marginBottom: { compactAny: 12, regularXRegularY: 54 },
  },
  button: { minHeight: { compactAny: 40, regularXRegularY: 48 } },
  ctaText: {
    fontSize: { compactAny: 16, regularXRegularY: 18 },
    lineHeight: { compactAny: 20, regularXRegularY: 23 },
  },
  cancelText: {
    fontSize: { compactAny: 15, regularXRegularY: 16 },
    lineHeight: { compactAny: 19, regularXRegularY: 18 },
  },
} as const;

interface ModalPartialScreen2BtnProps {
  headerText?: string;
  bodyText?: string;
  ctaText: string;
  /**
   * Absent or empty, there is no second button, and the button area gets some padding at the
   * bottom in its place.
   */
  cancelText?: string;
  /**
   * Runs through `onFirstTap`, like `onCancel` on the second button. Removing the card afterwards
   * is up to the caller.
   */
  onCtaTap: () => void;
  onCancel?: () => void;
  /**
   * Takes over the close button and the close handler when `onCancel` is given too; the cancel
   * button still calls `onCancel`.
   */
  onClose?: () => void;
  /**
   * Also moves the texts down when no picture stands above them: their top margin becomes 54
   * instead of 24, which keeps them clear of the button.
   */
  hasCloseButton?: boolean;
  /**
   * Called as a plain function and skipped in a low window, so it must not use hooks itself: they
   * would count as hooks of the card and change in number. It may return an element whose
   * component uses them.
   */
  svg?: () => ReactElement;
  /**
   * Drawn 120 by 120 below the `svg`, if both are given.
   */
  imageSrc?: ModalPicture;
  /** Between the two buttons. */
  extraElement?: ReactNode;
  backgroundColor?: string;
  titleColor?: string;
  bodyTextColor?: string;
  ctaTextColor?: string;
  /**
   * Falls back to the theme's colour. A `backgroundColor` in `ctaButtonStyle` comes later in the
   * list and would hide the pressed state.
   */
  ctaButtonBackgroundColorPressed?: string;
  /**
   * Applied after `backgroundColor` and the card's own limits, so it can replace both.
   */
  containerStyle?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  imageStyle?: StyleProp<ViewStyle>;
  /**
   * Can replace the top margin that was chosen for the close button.
   */
  textContainerStyle?: StyleProp<ViewStyle>;
  bodyTextStyle?: StyleProp<TextStyle>;
  buttonContainerStyle?: StyleProp<ViewStyle>;
  ctaButtonStyle?: StyleProp<ViewStyle>;
}
export function ModalPartialScreen2Btn(props: ModalPartialScreen2BtnProps) {
  const { modal, button } = useTheme();
  const sized = useResponsiveStylesheet(cardSheet);
  // A low window has room for the words, not for the picture.
  const hasPicture = !useTraitCollection().isVerticalSizeCompact && !!(props.svg || props.imageSrc);
  const { headerText, bodyText, ctaText, cancelText, onCtaTap, onCancel, onClose, svg, imageSrc } = props;
  // With both handlers this is `onClose`, with `onCancel` alone it is `onCancel`. Without
  // `onCancel` it is undefined, and the close handler below is switched off.
  const close = onClose && onCancel ? onClose : onCancel;
  useCloseHandler(!!close, () => close?.());
  return (
    <View style={[styles.dimmed, sized.margin, { backgroundColor: modal.shadeColor }]}>
      <View
        role="dialog"
        aria-modal
        style={[
          styles.card,
          { backgroundColor: props.backgroundColor ?? modal.backgroundColor },
          props.containerStyle,
        ]}
      >
        <FocusHolder />
        {props.hasCloseButton && <CloseButton onPress={close} style={styles.cardClose} />}
        <ScrollView style={styles.cardScroll} contentContainerStyle={styles.centred}>
          <View style={[styles.centred, sized.content, props.contentStyle]}>
            {hasPicture && svg?.()}
            {hasPicture && imageSrc && (
              <ModalImage
                source={imageSrc}
                width={120}
                height={120}
                style={[sized.image as ViewStyle, props.imageStyle]}
              />
            )}
            <View
              style={[{ marginTop: props.hasCloseButton && !hasPicture ? 54 : 24 }, props.textContainerStyle]}
            >
              {headerText ? (
                <HalcyonText
                  role="heading"
                  style={[
                    fonts.main.bold,
                    balanced,
                    sized.heading,
                    { color: props.titleColor ?? modal.titleColor },
                  ]}
                >
                  {headerText}
                </HalcyonText>
              ) : null}
              {bodyText ? (
                <HalcyonText
                  style={[
                    balanced,
                    sized.body,
                    { color: props.bodyTextColor ?? modal.bodyTextColor },
                    props.bodyTextStyle,
                  ]}
                >
                  {bodyText}
                </HalcyonText>
              ) : null}
            </View>
          </View>
        </ScrollView>
        <View
          style={[
            { width: '75%' },
            sized.buttons,
            // Only a button without an edge brings some room of its own.
            !cancelText && { paddingBottom: space.md },
            props.buttonContainerStyle,
          ]}
        >
          <Pressable
            role="button"
            onPress={onFirstTap(() => onCtaTap?.())}
            style={[styles.reach, { marginBottom: space.sm }]}
          >
            {({ pressed }) => (
              <View
                style={[
                  styles.cardButton,
                  green,
                  sized.button,
                  pressed && {
                    backgroundColor:
                      props.ctaButtonBackgroundColorPressed ?? button.ctaButtonBackgroundColorPressed,
                  },
                  props.ctaButtonStyle,
                ]}
              >
                <HalcyonText
                  maxFontSizeMultiplier={barFontScale}
                  style={[
                    fonts.main.semiBold,
                    balanced,
                    sized.ctaText,
                    { color: props.ctaTextColor ?? Colors.White },
                  ]}
                >
                  {ctaText}
                </HalcyonText>
              </View>
            )}
          </Pressable>
          {props.extraElement}
          {cancelText ? (
            <TouchableOpacity role="button" onPress={onFirstTap(() => onCancel?.())} style={styles.reach}>
              <View style={[styles.cardButton, sized.button]}>
                <HalcyonText
                  maxFontSizeMultiplier={barFontScale}
                  style={[balanced, sized.cancelText, { color: modal.cancelButtonTextColor }]}
                >
                  {cancelText}
                </HalcyonText>
              </View>
            </TouchableOpacity>
          ) : null}
        </View>
      </View>
    </View>
  );
}

/**
 * The card and its scrolling part may both shrink while the buttons may not, so in a low window it
 * is the words that give way. In `reach` the padding of 2 and the margin of -2 cancel out: a
 * button 40 high can be touched over 44 without pushing its neighbours apart. The close button
 * needs its `zIndex` because the scrolling part comes after it and would otherwise lie on top.
 */
const styles = StyleSheet.create({
  dimmed: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
  },
  /** As high as its words need. They scroll only if the window is too low. */
  card: {
    flexShrink: 1,
    width: '100%',
    minWidth: 250,
    minHeight: 350,
    maxWidth: 768,
    borderRadius: corners.thumbnail,
    alignItems: 'center',
    justifyContent: 'space-between',
    overflow: 'hidden',
  },
  cardClose: { position: 'absolute', top: 10, end: 10, zIndex: 1 },
  /** A long text scrolls; the buttons stay in sight. */
  cardScroll: { width: '100%', flexShrink: 1 },
  centred: { alignItems: 'center' },
  cardButton: {
    borderRadius: corners.thumbnail,
    paddingHorizontal: space.sm,
    alignItems: 'center',
    justifyContent: 'center',
  },
  /** A finger needs more height than the button shows. */
  reach: { paddingVertical: 2, marginVertical: -2 },
});
