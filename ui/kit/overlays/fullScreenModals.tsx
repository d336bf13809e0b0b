/*
 * Draws modal pages that fill the window: an announcement with a picture and two buttons, and a
 * headed page with one main button and an optional text below it. The exported components end in
 * FullScreen, which supplies the modal, the scrolling and the background; the two headed ones pass
 * through TopHeaderPage first. Each wrapper takes out the properties it renames or draws and
 * spreads the rest downward, which is how visible gets to KitModal. No state is kept here, so
 * closing a page is up to the caller's handlers.
 */
import type { ComponentProps, ReactNode } from 'react';
import {
  SafeAreaView,
  ScrollView,
  StyleSheet,
  TouchableOpacity,
  useWindowDimensions,
  View,
} from 'react-native';
import { onFirstTap } from '../../base/taps';
import { barFontScale } from '../environment';
import { KitModal } from '../KitModal';
import { useResponsiveStylesheet } from '../responsive';
import { HalcyonText } from '../text';
import { balanced, Colors, corners, fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { green, ModalImage, type ModalPicture } from './modalParts';

type AnimationType = ComponentProps<typeof KitModal>['animationType'];

interface FullScreenProps {
  visible: boolean;
  animationType?: AnimationType;
  /**
   * Left out, it gives way to the theme's modal colour.
   */
  backgroundColor?: string;
  /**
   * Handed straight to KitModal; nothing here turns visible off in response, so the handler has
   * to.
   */
  onRequestClose?: () => void;
  children?: ReactNode;
}
/** A page over everything that scrolls when the window is too low for it. */
function FullScreen({
  visible,
  animationType = 'slide',
  backgroundColor,
  onRequestClose,
  children,
}: FullScreenProps) {
  const { modal } = useTheme();
  // Comes from a hook, so the minimum height follows a rotated or resized window. At a height of
  // 800, content of 500 is stretched to 800, while content of 1000 keeps its height and scrolls.
  const { height } = useWindowDimensions();
  const color = backgroundColor ?? modal.backgroundColor;
  return (
    <KitModal visible={visible} animationType={animationType} onRequestClose={onRequestClose}>
      <ScrollView style={{ backgroundColor: color }} contentContainerStyle={{ minHeight: height }}>
        <SafeAreaView style={[styles.screen, { backgroundColor: color }]}>{children}</SafeAreaView>
      </ScrollView>
    </KitModal>
  );
}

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
 * Without onRequestClose, because onCancel is put in its place, and without children, because the
 * page builds its own content.
 */
interface ModalFullScreen2BtnProps extends Omit<FullScreenProps, 'children' | 'onRequestClose'> {
  /**
   * Colours heading and body alike; the button labels keep their own colours.
   */
  textColor?: string;
  imageSrc: ModalPicture;
  headerText: string;
  bodyText: string;
  ctaText: string;
  cancelText: string;
  onCtaTap: () => void;
  /**
   * Answers the second button and also the modal's close request, so it can be called with no tap
   * on the page.
   */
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
  // The theme's title colour serves the body text as well when no textColor is given.
  const color = textColor ?? theme.modal.titleColor;
  // onRequestClose stands after the spread so that onCancel wins. The main button stretches across
  // its row and is narrowed by its margins alone: in a row 375 wide, 41 on either side leaves 293,
  // and in one 800 wide, 25% on either side leaves 400.
  return (
    <FullScreen {...page} onRequestClose={onCancel}>
      <View style={{ flex: 1, width: '100%', justifyContent: 'space-evenly' }}>
        <View style={styles.announcement}>
          <ModalImage source={imageSrc} width={242} height={218} style={{ marginBottom: 36 }} />
          <HalcyonText role="heading" style={[fonts.main.bold, balanced, sized.heading, { color }]}>
            {headerText}
          </HalcyonText>
          <HalcyonText style={[balanced, sized.body, { color }]}>{bodyText}</HalcyonText>
        </View>
        <View style={{ marginBottom: 35 }}>
          <TouchableOpacity
            role="button"
            onPress={onFirstTap(() => onCtaTap?.())}
            style={[styles.wideButton, green, sized.cta, { marginBottom: 23 }]}
          >
            <HalcyonText
              maxFontSizeMultiplier={barFontScale}
              style={[fonts.main.semiBold, balanced, sized.ctaText, { color: Colors.White }]}
            >
              {ctaText}
            </HalcyonText>
          </TouchableOpacity>
          <TouchableOpacity
            role="button"
            onPress={onFirstTap(() => onCancel?.())}
            style={[styles.wideButton, { marginHorizontal: 41 }]}
          >
            <HalcyonText
              maxFontSizeMultiplier={barFontScale}
              style={[fonts.main.semiBold, balanced, sized.cancelText, { color: theme.primaryColor }]}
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
  /**
   * A second line inside the button; an empty string leaves it out too.
   */
  ctaSubText?: string;
  onCtaTap: () => void;
  footer?: ReactNode;
}
/**
 * children goes under the header and onRequestClose stays in page, so FullScreen gets both the
 * finished column and the close handler.
 */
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
  const sized = useResponsiveStylesheet(pageSheet);
  // space-between in the page style keeps the header block at the top and the button at the bottom
  // when the content is short. In the second button line looks.body comes after sized.ctaText, so
  // what it defines wins.
  return (
    <FullScreen {...page}>
      <View style={[styles.page, sized.column]}>
        <View style={styles.pageTop}>
          <HalcyonText
            role="heading"
            style={[
              fonts.main.semiBold,
              balanced,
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
            onPress={onFirstTap(() => onCtaTap?.())}
            style={[styles.wideButton, green, { marginHorizontal: 41, marginBottom: 20 }]}
          >
            <HalcyonText
              maxFontSizeMultiplier={barFontScale}
              style={[fonts.main.semiBold, balanced, sized.ctaText, { color: Colors.White }]}
            >
              {ctaText}
            </HalcyonText>
            {ctaSubText ? (
              <HalcyonText
                maxFontSizeMultiplier={barFontScale}
                style={[balanced, sized.ctaText, { ...looks.body, color: Colors.White, opacity: 0.9 }]}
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

/**
 * Keeps onRequestClose, since this page has no cancel button whose handler could stand in for it.
 */
interface FixedContentProps extends Omit<FullScreenProps, 'children'> {
  headerText: string;
  /**
   * Called as a plain function during render, so a hook inside it would count as one of this
   * component's own and must run on every render.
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
              balanced,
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

/**
 * children stays allowed: it travels in the spread and ends up under the header.
 */
interface TopHeaderProps extends Omit<FullScreenProps, 'onRequestClose'> {
  headerText: string;
  headerTextColor?: string;
  ctaText: string;
  ctaSubText?: string;
  cancelText?: string;
  cancelTextColor?: string;
  onCtaTap: () => void;
  /**
   * Runs for the cancel text and for a close request; without cancelText only the second way is
   * left.
   */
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
              balanced,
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

/**
 * wideButton has a minimum height, not a fixed one, so a label that wraps makes the button grow.
 * Its side margins are left to each use because they differ.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  announcement: {
    minHeight: 350,
    marginBottom: 35,
    paddingHorizontal: space.xl,
    alignItems: 'center',
    justifyContent: 'center',
  },
  wideButton: {
    minHeight: 44,
    borderRadius: corners.button,
    padding: space.md,
    alignSelf: 'stretch',
    alignItems: 'center',
    justifyContent: 'center',
  },
  page: { flex: 1, width: '100%', alignItems: 'center', justifyContent: 'space-between' },
  pageTop: { width: '100%', minHeight: 300, alignItems: 'center', justifyContent: 'center' },
  pageHeader: { fontSize: 22, lineHeight: 29, maxWidth: '75%', marginTop: 70, marginBottom: 45 },
  pageFooter: { ...looks.body, minHeight: 65, paddingBottom: space.lg, marginHorizontal: 40 },
});
