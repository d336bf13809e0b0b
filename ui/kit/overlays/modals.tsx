/*
 * Draws the kit's modal surfaces: full-window pages, a card over a dimmed screen, a plain page
 * with a close button, and a popup. The full-window pages share FullScreen and the popup uses
 * KitModal directly, whereas the card and the plain page are ordinary views that hook into back
 * handling themselves and show for as long as they are mounted. The main buttons run their handler
 * through useButtonPress, while close buttons are given theirs directly. Page and title colours
 * fall back to the theme, and text sizes come largely from sheets with a value per size class.
 */
import type { ComponentProps, ReactElement, ReactNode } from 'react';
import {
  Image,
  type ImageSourcePropType,
  type ImageStyle,
  Pressable,
  SafeAreaView,
  ScrollView,
  type StyleProp,
  StyleSheet,
  type TextStyle,
  TouchableOpacity,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { FocusHolder, KitModal, useBackHandler } from '../back';
import { CloseButton } from '../buttons';
import { useSafeAreaInsets, useTraitCollection } from '../environment';
import { useResponsiveStylesheet } from '../responsive';
import { HalcyonText } from '../text';
import { Colors, fonts, type PictureSource } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { usePressOnce } from '../timing';
import { OverlayView } from './OverlayView';

type AnimationType = ComponentProps<typeof KitModal>['animationType'];
type ModalPicture = PictureSource | ImageSourcePropType;

/**
 * Gives both kinds of picture the same box, so a page's layout does not depend on which one it
 * gets. A function is told the width alone and its result is centred in the box, while an image is
 * scaled to fit inside without being cropped: a square picture in a box of 242 by 218 is drawn 218
 * by 218.
 */
const ModalImage = ({
  source,
  width,
  height,
  style,
}: {
  source: ModalPicture;
  width: number;
  height: number;
  /**
   * Comes after the size in the list, so it can override width and height as well as add margins.
   */
  style?: StyleProp<ViewStyle>;
}) =>
  typeof source === 'function' ? (
    <View style={[{ width, height, alignItems: 'center', justifyContent: 'center' }, style]}>
      {source({ width })}
    </View>
  ) : (
    <Image source={source} resizeMode="contain" style={[{ width, height }, style as StyleProp<ImageStyle>]} />
  );

interface FullScreenProps {
  visible: boolean;
  animationType?: AnimationType;
  backgroundColor?: string;
  onRequestClose?: () => void;
  children?: ReactNode;
}
/** Runs what a button asks for; the second tap of a double tap asks for nothing. */
const useButtonPress = () => usePressOnce((run?: () => void) => run?.());

/** A page over everything that scrolls when the window is too low for it. */
function FullScreen({
  visible,
  animationType = 'slide',
  backgroundColor,
  onRequestClose,
  children,
}: FullScreenProps) {
  const { modal } = useTheme();
  // Used as a minimum, not a fixed height: in a window 600 high a page of 400 fills all 600, and
  // one of 900 scrolls.
  const { height } = useWindowDimensions();
  const color = backgroundColor ?? modal.backgroundColor;
  // flex: 1 makes the safe area fill the scroll content's minimum height. Without it the pages
  // inside, which also use flex: 1, would have no spare height to spread their parts over.
  return (
    <KitModal visible={visible} animationType={animationType} onRequestClose={onRequestClose}>
      <ScrollView style={{ backgroundColor: color }} contentContainerStyle={{ minHeight: height }}>
        <SafeAreaView style={{ flex: 1, backgroundColor: color, alignItems: 'center' }}>
          {children}
        </SafeAreaView>
      </ScrollView>
    </KitModal>
  );
}

/**
 * The annotation is needed: without it TypeScript would widen the value to string, which a text
 * style does not accept.
 */
const centred: TextStyle = { textAlign: 'center' };

// ------------------------------------------------------------------------------------------------ two buttons

const fullSheet = {
  heading: {
    fontSize: { compactX: 24, regularX: 28 },
    lineHeight: { compactX: 29, regularX: 35 },
    marginBottom: { compactX: 16, regularX: 20 },
  },
  body: { fontSize: { compactX: 18, regularX: 21 }, lineHeight: { compactX: 23, regularX: 25 } },
  cta: { marginHorizontal: { compactX: 41, regularX: '25%' } },
  ctaText: { fontSize: { compactX: 16, regularX: 20 }, lineHeight: { compactX: 19, regularX: 23 } },
  cancelText: { fontSize: { compactX: 15, regularX: 19 }, lineHeight: { compactX: 18, regularX: 22 } },
} as const;

/**
 * A request to close is treated as cancelling, so callers cannot pass an onRequestClose of their
 * own.
 */
interface ModalFullScreen2BtnProps extends Omit<FullScreenProps, 'children' | 'onRequestClose'> {
  textColor?: string;
  imageSrc: ModalPicture;
  headerText: string;
  bodyText: string;
  ctaText: string;
  cancelText: string;
  onCtaTap: () => void;
  onCancel: () => void;
}
/** An announcement with a picture, the thing to do and the way past it. */
export function ModalFullScreen2Btn({
  textColor,
  imageSrc,
  headerText,
  bodyText,
  ctaText,
  cancelText,
  onCtaTap,
  onCancel,
  ...page
}: ModalFullScreen2BtnProps) {
  const theme = useTheme();
  const sized = useResponsiveStylesheet(fullSheet);
  // One guard for both buttons: each tap hands it the handler to run, so nothing is kept apart per
  // button.
  const press = useButtonPress();
  const color = textColor ?? theme.modal.titleColor;
  // space-evenly shares out spare height around the announcement and the button block; when there
  // is none, the scroll view outside takes over. sized.cta supplies the side margins that
  // wideButton lacks: 41 for compactX and 25% for regularX, which leaves half the row.
  return (
    <FullScreen {...page} onRequestClose={onCancel}>
      <View style={{ flex: 1, width: '100%', justifyContent: 'space-evenly' }}>
        <View style={styles.announcement}>
          <ModalImage source={imageSrc} width={242} height={218} style={{ marginBottom: 36 }} />
          <HalcyonText role="heading" style={[fonts.main.bold, centred, sized.heading, { color }]}>
            {headerText}
          </HalcyonText>
          <HalcyonText style={[centred, sized.body, { color }]}>{bodyText}</HalcyonText>
        </View>
        <View style={{ marginBottom: 35 }}>
          <TouchableOpacity
            role="button"
            onPress={() => press(onCtaTap)}
            style={[styles.wideButton, styles.green, sized.cta, { marginBottom: 23 }]}
          >
            <HalcyonText style={[fonts.main.semiBold, centred, sized.ctaText, { color: Colors.White }]}>
              {ctaText}
            </HalcyonText>
          </TouchableOpacity>
          <TouchableOpacity
            role="button"
            onPress={() => press(onCancel)}
            style={[styles.wideButton, { marginHorizontal: 41 }]}
          >
            <HalcyonText
              style={[fonts.main.semiBold, centred, sized.cancelText, { color: theme.primaryColor }]}
            >
              {cancelText}
            </HalcyonText>
          </TouchableOpacity>
        </View>
      </View>
    </FullScreen>
  );
}

// ------------------------------------------------------------------------------------------------ header, content, one button

const pageSheet = {
  column: { maxWidth: { regularXRegularY: 385 }, maxHeight: { regularXRegularY: 630 } },
  ctaText: {
    fontSize: { compactAny: 16, regularXRegularY: 18 },
    lineHeight: { compactAny: 19, regularXRegularY: 21 },
  },
  footer: { lineHeight: { compactAny: 21, regularXRegularY: 24 } },
} as const;

interface TopHeaderPageProps extends FullScreenProps {
  headerText: string;
  headerColor?: string;
  ctaText: string;
  ctaSubText?: string;
  onCtaTap: () => void;
  footer?: ReactNode;
}
function TopHeaderPage({
  headerText,
  headerColor,
  ctaText,
  ctaSubText,
  onCtaTap,
  footer,
  children,
  ...page
}: TopHeaderPageProps) {
  const { modal } = useTheme();
  // pageSheet.column limits the column to 385 by 630 for regularXRegularY and has no entry for
  // other sizes, where flex and width of the page style are left to decide.
  const sized = useResponsiveStylesheet(pageSheet);
  const press = useButtonPress();
  // In the second button line the font size of 16 follows sized.ctaText and replaces its 16 or 18,
  // but the line height of 19 or 21 stays.
  return (
    <FullScreen {...page}>
      <View style={[styles.page, sized.column]}>
        <View style={styles.pageTop}>
          <HalcyonText
            role="heading"
            style={[
              fonts.main.semiBold,
              centred,
              styles.pageHeader,
              { color: headerColor ?? modal.titleColor },
            ]}
          >
            {headerText}
          </HalcyonText>
          {children}
        </View>
        <View style={{ width: '100%' }}>
          <TouchableOpacity
            role="button"
            onPress={() => press(onCtaTap)}
            style={[styles.wideButton, styles.green, { marginHorizontal: 41, marginBottom: 20 }]}
          >
            <HalcyonText style={[fonts.main.semiBold, centred, sized.ctaText, { color: Colors.White }]}>
              {ctaText}
            </HalcyonText>
            {ctaSubText ? (
              <HalcyonText
                style={[centred, sized.ctaText, { fontSize: 16, color: Colors.White, opacity: 0.9 }]}
              >
                {ctaSubText}
              </HalcyonText>
            ) : null}
          </TouchableOpacity>
          {footer}
        </View>
      </View>
    </FullScreen>
  );
}

interface FixedContentProps extends Omit<FullScreenProps, 'children'> {
  headerText: string;
  /**
   * Called during render and not mounted as a component, so hooks in it would join those of this
   * component.
   */
  renderContent?: () => ReactNode;
  ctaText: string;
  onCtaTap: () => void;
  footerText?: string;
  footerTextColor?: string;
  titleTextColor?: string;
}
export function FixedContentModalFullScreen1Btn({
  renderContent,
  footerText,
  footerTextColor,
  titleTextColor,
  ...page
}: FixedContentProps) {
  const sized = useResponsiveStylesheet(pageSheet);
  return (
    <TopHeaderPage
      {...page}
      headerColor={titleTextColor}
      footer={
        footerText ? (
          <HalcyonText
            style={[
              centred,
              styles.pageFooter,
              sized.footer,
              footerTextColor ? { color: footerTextColor } : null,
            ]}
          >
            {footerText}
          </HalcyonText>
        ) : null
      }
    >
      {renderContent?.()}
    </TopHeaderPage>
  );
}

interface TopHeaderProps extends Omit<FullScreenProps, 'onRequestClose'> {
  headerText: string;
  headerTextColor?: string;
  ctaText: string;
  ctaSubText?: string;
  /**
   * Without it there is no cancel text to tap, but onCancel still answers a request to close.
   */
  cancelText?: string;
  cancelTextColor?: string;
  onCtaTap: () => void;
  onCancel?: () => void;
}
export function ModalFullScreen2BtnTopHeader({
  headerTextColor,
  cancelText,
  cancelTextColor,
  onCancel,
  ...page
}: TopHeaderProps) {
  const sized = useResponsiveStylesheet(pageSheet);
  return (
    <TopHeaderPage
      {...page}
      headerColor={headerTextColor}
      onRequestClose={onCancel}
      footer={
        cancelText ? (
          <HalcyonText
            role="button"
            onPress={onCancel}
            style={[
              centred,
              styles.pageFooter,
              sized.footer,
              cancelTextColor ? { color: cancelTextColor } : null,
            ]}
          >
            {cancelText}
          </HalcyonText>
        ) : null
      }
    />
  );
}

// ------------------------------------------------------------------------------------------------ a card over the screen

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

/**
 * Has no visible, unlike the pages above: the card shows while it is mounted, and the caller takes
 * it away in its handlers.
 */
interface ModalPartialScreen2BtnProps {
  headerText?: string;
  bodyText?: string;
  ctaText: string;
  cancelText?: string;
  onCtaTap: () => void;
  onCancel?: () => void;
  onClose?: () => void;
  hasCloseButton?: boolean;
  /**
   * Called without a size, unlike a function in imageSrc. If both are given both are drawn, this
   * one first.
   */
  svg?: () => ReactElement;
  imageSrc?: ModalPicture;
  /** Between the two buttons. */
  extraElement?: ReactNode;
  backgroundColor?: string;
  titleColor?: string;
  bodyTextColor?: string;
  ctaTextColor?: string;
  ctaButtonBackgroundColorPressed?: string;
  containerStyle?: StyleProp<ViewStyle>;
  contentStyle?: StyleProp<ViewStyle>;
  /**
   * Applies to imageSrc only; svg has to bring its own style.
   */
  imageStyle?: StyleProp<ViewStyle>;
  textContainerStyle?: StyleProp<ViewStyle>;
  bodyTextStyle?: StyleProp<TextStyle>;
  /**
   * Comes last, so it can replace the 75% width and the margins around the buttons.
   */
  buttonContainerStyle?: StyleProp<ViewStyle>;
  /**
   * Comes after the pressed colour too, so a background colour set here stays the same while the
   * button is held down.
   */
  ctaButtonStyle?: StyleProp<ViewStyle>;
}
/**
 * Lays a card over the area of its parent, with scrolling words above and fixed buttons below. The
 * call to useTraitCollection has to stay in front of the && so that it runs on each render: React
 * relies on hooks being called in the same order every time.
 */
export function ModalPartialScreen2Btn(props: ModalPartialScreen2BtnProps) {
  const { modal, button } = useTheme();
  const sized = useResponsiveStylesheet(cardSheet);
  const press = useButtonPress();
  // A low window has room for the words, not for the picture.
  const hasPicture = !useTraitCollection().isVerticalSizeCompact && !!(props.svg || props.imageSrc);
  const { headerText, bodyText, ctaText, cancelText, onCtaTap, onCancel, onClose, svg, imageSrc } = props;
  // A separate onClose takes over for the close button and back only where an onCancel exists too.
  // With onCancel alone, cancelling and closing are the same thing.
  const close = onClose && onCancel ? onClose : onCancel;
  // Back is claimed only while there is a handler to give it to.
  useBackHandler(!!close, () => close?.());
  // The buttons stand outside the scroll view, and the scroll view may shrink, so long words
  // scroll instead of pushing the buttons off the card. The words start 54 down when there is a
  // close button and no picture, and 24 down otherwise, which keeps them clear of the close
  // button's corner. On the main button marginBottom: 8 replaces the lower -2 of reach, while the
  // upper -2 stays.
  return (
    <View style={[styles.dimmed, sized.margin]}>
      <View
        role="dialog"
        aria-modal
        accessibilityLabel={headerText}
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
                    centred,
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
                    centred,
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
        <View style={[{ width: '75%' }, sized.buttons, props.buttonContainerStyle]}>
          <Pressable
            role="button"
            onPress={() => press(onCtaTap)}
            style={[styles.reach, { marginBottom: 8 }]}
          >
            {({ pressed }) => (
              <View
                style={[
                  styles.cardButton,
                  styles.green,
                  sized.button,
                  pressed && {
                    backgroundColor:
                      props.ctaButtonBackgroundColorPressed ?? button.ctaButtonBackgroundColorPressed,
                  },
                  props.ctaButtonStyle,
                ]}
              >
                <HalcyonText
                  style={[
                    fonts.main.semiBold,
                    centred,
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
            <TouchableOpacity role="button" onPress={() => press(onCancel)} style={styles.reach}>
              <View style={[styles.cardButton, sized.button]}>
                <HalcyonText style={[centred, sized.cancelText, { color: modal.cancelButtonTextColor }]}>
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

// ------------------------------------------------------------------------------------------------ plain page, popup

export function HalcyonModal({ onClose, children }: { onClose: () => void; children?: ReactNode }) {
  const { bgPrimaryColor } = useTheme();
  const insets = useSafeAreaInsets();
  const { height } = useWindowDimensions();
  // Passed true without a condition, so back goes to onClose for as long as this page is mounted.
  useBackHandler(true, onClose);
  // The top inset is already spent as padding, so the content's minimum height leaves it out: 800
  // high with an inset of 44 gives 756. The close button adds the inset itself, giving 62, because
  // padding does not move an absolutely placed child; its zIndex keeps it above the scroll view
  // that is drawn after it.
  return (
    <View
      role="dialog"
      aria-modal
      style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingTop: insets.top }}
    >
      <FocusHolder />
      <CloseButton
        onPress={onClose}
        style={{ position: 'absolute', zIndex: 2, right: 18, top: 18 + insets.top }}
      />
      <ScrollView
        contentContainerStyle={{
          minHeight: height - insets.top,
          justifyContent: 'space-around',
          paddingBottom: insets.bottom,
        }}
      >
        {children}
      </ScrollView>
    </View>
  );
}

/**
 * Frames its children in a centred card that scrolls inside. Without onClose it has no close
 * button, and KitModal gets no close handler either.
 */
export function PopupBase({ onClose, children }: { onClose?: () => void; children?: ReactNode }) {
  const { popup } = useTheme();
  // The dimming is a sibling of the card and not its parent, since an opacity of 0.6 on a parent
  // would fade the card as well. Their zIndex values, 1 and 2, keep the card's layer on top;
  // box-none on that layer lets touches beside the card fall through to what lies beneath.
  return (
    <KitModal transparent animationType="fade" onRequestClose={onClose}>
      <OverlayView
        type="dark"
        color={Colors.Gray15}
        style={[StyleSheet.absoluteFill, { opacity: 0.6, zIndex: 1 }]}
      />
      <SafeAreaView style={styles.popupPlace}>
        <View style={[styles.popup, { backgroundColor: popup.backgroundColor }]}>
          <ScrollView bounces={false} showsVerticalScrollIndicator>
            {children}
          </ScrollView>
          {onClose && <CloseButton onPress={onClose} style={{ position: 'absolute', top: 8, right: 8 }} />}
        </View>
      </SafeAreaView>
    </KitModal>
  );
}

/**
 * reach makes a button of 40 answer to touches over 44, while its negative margins give the 4 back
 * to the layout. popup counts its padding in its maximum height: with 800 available it grows to
 * 720, of which 2 times 38 are padding, leaving 644 for the scrolled content. dimmed covers its
 * parent by absolute position, so the card's layer is only as large as the view it is put in.
 */
const styles = StyleSheet.create({
  announcement: {
    minHeight: 350,
    marginBottom: 35,
    paddingHorizontal: 24,
    alignItems: 'center',
    justifyContent: 'center',
  },
  wideButton: {
    minHeight: 44,
    borderRadius: 6,
    padding: 12,
    alignSelf: 'stretch',
    alignItems: 'center',
    justifyContent: 'center',
  },
  green: { backgroundColor: Colors.QuilldexGreen },
  page: { flex: 1, width: '100%', alignItems: 'center', justifyContent: 'space-between' },
  pageTop: { width: '100%', minHeight: 300, alignItems: 'center', justifyContent: 'center' },
  pageHeader: { fontSize: 22, lineHeight: 29, maxWidth: '75%', marginTop: 70, marginBottom: 45 },
  pageFooter: { fontSize: 16, minHeight: 65, paddingBottom: 16, marginHorizontal: 40 },
  dimmed: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(50, 50, 50, 0.75)',
  },
  /** As high as its words need; only a window that is too low makes them scroll. */
  card: {
    flexShrink: 1,
    width: '100%',
    minWidth: 250,
    minHeight: 350,
    maxWidth: 768,
    borderRadius: 4,
    alignItems: 'center',
    justifyContent: 'space-between',
    overflow: 'hidden',
  },
  cardClose: { position: 'absolute', top: 10, right: 10, zIndex: 1 },
  /** A long text scrolls; the buttons stay in sight. */
  cardScroll: { width: '100%', flexShrink: 1 },
  centred: { alignItems: 'center' },
  cardButton: { borderRadius: 4, paddingHorizontal: 8, alignItems: 'center', justifyContent: 'center' },
  /** A finger needs more height than the button shows. */
  reach: { paddingVertical: 2, marginVertical: -2 },
  popupPlace: {
    flex: 1,
    zIndex: 2,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'box-none',
  },
  popup: {
    width: '90%',
    maxHeight: '90%',
    borderRadius: 6,
    padding: 38,
    boxShadow: '0 8px 28px rgba(0, 0, 0, 0.25)',
  },
});
