import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import {
  Animated,
  Easing,
  I18nManager,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { host } from '../../base/host';
import { takesSecondTap } from '../../base/taps';
import { useNativeDriver } from '../animation';
import { useTraitCollection } from '../environment';
import { FocusHolder } from '../FocusHolder';
import { space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { seenTooltip, TooltipContext } from './TooltipProvider';
import {
  type AnchorFrame,
  TOOLTIP_TRIANGLE_HEIGHT,
  TOOLTIP_TRIANGLE_WIDTH,
  TooltipPosition,
} from './tooltipTypes';

interface Size {
  width: number;
  height: number;
}

/**
 * Where the bubble goes in the window, and where its pointer goes on the bubble. A centred bubble needs the width
 * `max-content`: otherwise its width would depend on the room at its right, which changes with its place.
 */
export function placeTooltip(
  { anchorPosition, position, offsets }: AnchorFrame,
  windowWidth: number,
  bubble: Size,
) {
  const { x, y, width, height } = anchorPosition;
  const { horizontal, vertical, triangleOffsets } = offsets;
  const isBelow =
    position === TooltipPosition.BottomLeft ||
    position === TooltipPosition.BottomRight ||
    position === TooltipPosition.BottomCenter;
  const isCentred = position === TooltipPosition.TopCenter || position === TooltipPosition.BottomCenter;
  const isAtStart = position === TooltipPosition.TopLeft || position === TooltipPosition.BottomLeft;
  // In languages that are written from right to left, the whole screen is turned round.
  const isLeft = isAtStart !== I18nManager.isRTL;

  const top = isBelow ? y + height + vertical : y - bubble.height - vertical;
  const side = isCentred
    ? { left: x + horizontal + width / 2 - bubble.width / 2 }
    : isLeft
      ? { left: x + horizontal }
      : { right: windowWidth - (x + width) + horizontal };
  const edge = isBelow ? { top: -TOOLTIP_TRIANGLE_HEIGHT } : { bottom: -TOOLTIP_TRIANGLE_HEIGHT };
  const along = TOOLTIP_TRIANGLE_WIDTH + (isBelow ? 0 : (triangleOffsets?.horizontal ?? 0));
  const pointerSide = isCentred
    ? { left: bubble.width / 2 - TOOLTIP_TRIANGLE_WIDTH }
    : isLeft
      ? { left: along }
      : { right: along };
  return { bubble: { top, ...side }, pointer: { ...edge, ...pointerSide }, isTurned: !isBelow, isCentred };
}

const MARGIN = 8;
const above: Partial<Record<TooltipPosition, TooltipPosition>> = {
  [TooltipPosition.BottomLeft]: TooltipPosition.TopLeft,
  [TooltipPosition.BottomRight]: TooltipPosition.TopRight,
  [TooltipPosition.BottomCenter]: TooltipPosition.TopCenter,
};
/** If there is no room below, the bubble would cover what it points at, so it goes above if there is room. */
export function placeWithRoom(frame: AnchorFrame, window: Size, size: Size) {
  const usual = placeTooltip(frame, window.width, size);
  const other = above[frame.position];
  if (other === undefined || usual.bubble.top + size.height <= window.height - MARGIN) return usual;
  const higher = placeTooltip({ ...frame, position: other }, window.width, size);
  return higher.bubble.top >= MARGIN ? higher : usual;
}

/**
 * Moves a bubble that sticks out into the window, while its pointer stays where it is. Does nothing if what it points at is
 * itself out of sight.
 */
function keepInWindow(
  { bubble, pointer, ...rest }: ReturnType<typeof placeTooltip>,
  { anchorPosition: { x, y, width, height } }: AnchorFrame,
  window: Size,
  size: Size,
) {
  const isIn = (at: number, length: number) => at > 0 && at < length;
  if (!isIn(x + width / 2, window.width) || !isIn(y + height / 2, window.height))
    return { bubble, pointer, ...rest };
  const within = (at: number, own: number, whole: number) =>
    Math.max(MARGIN, Math.min(at, whole - own - MARGIN));
  const side = 'left' in bubble ? 'left' : 'right';
  const before = bubble[side as never] as number;
  const after = size.width ? within(before, size.width, window.width) : before;
  return {
    bubble: { top: size.height ? within(bubble.top, size.height, window.height) : bubble.top, [side]: after },
    pointer: { ...pointer, [side]: (pointer[side as never] as number) + before - after },
    ...rest,
  };
}

/** Keeps the focus in the note: what the bubble points at may disappear when the note loses the focus. */
const leavesFocus = {
  onMouseDown: (event: { preventDefault(): void }) => event.preventDefault(),
} as object;

interface PresenterProps {
  anchorProps: AnchorFrame;
  backgroundColor?: string;
  borderRadius?: number;
  /** Nothing else can be used meanwhile, so the bubble takes the keys as well. */
  isBlocking?: boolean;
  children: ReactNode;
}
export function TooltipPresenter({
  anchorProps,
  backgroundColor,
  borderRadius = 8,
  isBlocking = false,
  children,
}: PresenterProps) {
  const theme = useTheme();
  const { isExternalKeyboard } = useTraitCollection();
  // On a phone, taking the focus would hide the keyboard, and it would come up again after each bubble.
  const hasKeys = isExternalKeyboard || !host().device.hasTouch;
  const window = useWindowDimensions();
  const [size, setSize] = useState<Size>({ width: 0, height: 0 });
  const opacity = useRef(new Animated.Value(0)).current;
  const scale = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const appearing = Animated.parallel([
      Animated.timing(opacity, { toValue: 1, duration: 300, useNativeDriver }),
      Animated.timing(scale, {
        toValue: 1,
        duration: 300,
        easing: Easing.inOut(Easing.back(2)),
        useNativeDriver,
      }),
    ]);
    appearing.start();
    return () => appearing.stop();
  }, [opacity, scale]);

  const color = backgroundColor ?? theme.personalizedOnboarding.tooltip.backgroundColor;
  const { bubble, pointer, isTurned, isCentred } = keepInWindow(
    placeWithRoom(anchorProps, window, size),
    anchorProps,
    window,
    size,
  );
  return (
    <Animated.View
      role="tooltip"
      // People may tap through a tour as fast as they like.
      {...takesSecondTap}
      {...leavesFocus}
      onLayout={({ nativeEvent }) => setSize(nativeEvent.layout)}
      style={[
        styles.bubble,
        { backgroundColor: color, borderRadius },
        bubble,
        { maxWidth: window.width - 2 * MARGIN },
        isCentred && { width: 'max-content' as never },
        { opacity, transform: [{ scale }] },
      ]}
    >
      {isBlocking && hasKeys && <FocusHolder />}
      <View style={[styles.pointer, pointer as ViewStyle, isTurned && { transform: [{ rotate: '180deg' }] }]}>
        <Svg width={2 * TOOLTIP_TRIANGLE_WIDTH} height={TOOLTIP_TRIANGLE_HEIGHT} viewBox="0 0 24 9">
          <Path d="M0 9C5 9 8 1 12 0.5C16 1 19 9 24 9Z" fill={color} />
        </Svg>
      </View>
      {children}
    </Animated.View>
  );
}

/** If a tooltip never finds its anchor, its overlay would lock the app for ever, so it is given up after this time. */
const longestWaitForFrameMs = 1500;

/** Draws a tooltip that has found its anchor, over an overlay when one of the active ones asks for it. */
export function TooltipContainer() {
  const { activeTooltips } = useContext(TooltipContext);
  const [location, seen] = seenTooltip(activeTooltips) ?? [];
  const blocking = [...activeTooltips.values()].filter(({ options }) => options.blockingOverlayColor);
  const overlay = blocking[0]?.options.blockingOverlayColor;

  const isWaiting = blocking.length > 0 && blocking.every(({ anchorProps }) => !anchorProps);
  const [hasGivenUp, setHasGivenUp] = useState(false);
  useEffect(() => {
    setHasGivenUp(false);
    if (!isWaiting) return;
    const timer = setTimeout(() => setHasGivenUp(true), longestWaitForFrameMs);
    return () => clearTimeout(timer);
  }, [isWaiting]);

  return (
    <>
      {overlay && !(isWaiting && hasGivenUp) && (
        <View
          testID="tooltip-overlay"
          aria-hidden
          {...leavesFocus}
          style={[StyleSheet.absoluteFill, { backgroundColor: overlay, opacity: 0.1, zIndex: 1 }]}
        />
      )}
      {seen?.anchorProps && (
        <TooltipPresenter
          key={location}
          anchorProps={seen.anchorProps}
          backgroundColor={seen.options.backgroundColor}
          borderRadius={seen.options.borderRadius}
          isBlocking={!!seen.options.blockingOverlayColor}
        >
          <seen.component {...seen.options.componentProps} />
        </TooltipPresenter>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  bubble: {
    position: 'absolute',
    zIndex: 1,
    padding: space.md,
    alignItems: 'center',
    justifyContent: 'center',
    boxShadow: '2px 2px 5px rgba(0, 0, 0, 0.3)',
  },
  pointer: { position: 'absolute' },
});
