import { type ReactElement, useContext, useEffect, useRef, useState } from 'react';
import { Pressable, type StyleProp, View, type ViewStyle } from 'react-native';
import { InFrontContext } from '../../base/back';
import { host, isAndroid } from '../../base/host';
import { useLatest } from '../../base/timing';
import { getStatusBarHeight } from '../environment';
import { bringIntoSight, isScrolledAway, scrollerOf } from './bringIntoSight';
import { TooltipContext } from './TooltipProvider';
import {
  type ActiveTooltips,
  type Offsets,
  TOOLTIP_TRIANGLE_HEIGHT,
  TOOLTIP_TRIANGLE_MARGIN,
  type TooltipEvent,
  TooltipEventKey,
  TooltipEventTypes,
  type TooltipLocation,
  TooltipPosition,
} from './tooltipTypes';

/** Room for the pointer between the anchor and the bubble. */
const verticalTriangleTranslation = TOOLTIP_TRIANGLE_HEIGHT + TOOLTIP_TRIANGLE_MARGIN;

/**
 * A control counts as still once it hasn't moved for this long and for this many frames: a busy device may draw only one
 * frame in that time.
 */
const STILL_MS = 100;
const STILL_FRAMES = 4;

interface TooltipAnchorProps {
  tooltipLocation: TooltipLocation;
  position?: TooltipPosition;
  offsets?: Offsets;
  style?: StyleProp<ViewStyle>;
  onPress?: () => void;
  disabled?: boolean;
  /** A function hears whether the tooltip shows, so that the control can look different meanwhile. */
  children: ReactElement | ((isActive: boolean) => ReactElement);
}

const noOffsets: Offsets = { horizontal: 0, vertical: 0 };

const pressable = (content: ReactElement, onPress?: () => void, disabled?: boolean) =>
  onPress ? (
    <Pressable onPress={onPress} disabled={disabled}>
      {content}
    </Pressable>
  ) : (
    content
  );

/**
 * Tells where its control lies while the tooltip of its location is active. The wrapping view is always there and
 * takes no part in the layout while inactive, so that the control keeps its state when a tooltip comes or goes.
 */
export function TooltipAnchor({
  tooltipLocation,
  position = TooltipPosition.BottomRight,
  offsets = noOffsets,
  style,
  onPress,
  disabled,
  children,
}: TooltipAnchorProps) {
  const { activeTooltips, setAnchorProps } = useContext(TooltipContext);
  const isActive = activeTooltips.has(tooltipLocation);
  /** A tooltip that is shown again has lost its frame, and needs a new one at once. */
  const needsFrame = isActive && !activeTooltips.get(tooltipLocation)?.anchorProps;
  const view = useRef<View>(null);
  const pending = useRef(0);
  const isInFront = useContext(InFrontContext);
  const place = useLatest({ position, offsets, isInFront });

  /**
   * At first the control is scrolled into sight. After that the user scrolls, and the tooltip is hidden while the control is
   * out of sight.
   */
  const isAway = useRef(false);

  // Reports the place only when the control stands still: while its screen slides in, the bubble would jump after it.
  const measure = useLatest((before = '', since = 0, frames = 0) => {
    cancelAnimationFrame(pending.current);
    pending.current = requestAnimationFrame((time) => {
      pending.current = 0;
      view.current?.measureInWindow((x, y, width, height) => {
        if (!view.current) return;
        const now = `${x} ${y} ${width} ${height}`;
        if (now !== before) return measure.current(now, time);
        if (time - since < STILL_MS || frames < STILL_FRAMES) return measure.current(now, since, frames + 1);
        // Without an area on the screen, the control's screen lies below another one, and the bubble must not cover that. A
        // control whose own size is zero still counts as shown.
        const isShown = (view.current as unknown as HTMLElement).getClientRects().length > 0;
        const wasAway = isAway.current;
        isAway.current = (wasAway || !needsFrame) && isScrolledAway(view.current);
        if (!isShown || !place.current.isInFront || isAway.current) return setAnchorProps(tooltipLocation);
        if (needsFrame && !wasAway && bringIntoSight(view.current)) return measure.current();
        const { position, offsets } = place.current;
        setAnchorProps(tooltipLocation, {
          anchorPosition: { x, y, width, height },
          position,
          offsets: { ...offsets, vertical: offsets.vertical + verticalTriangleTranslation },
        });
      });
    });
  });
  useEffect(() => {
    if (!isActive) return;
    // Lets a measurement that is under way finish, however long its frames take.
    const timer = setInterval(() => pending.current || measure.current(), 1000);
    const scroller = scrollerOf(view.current);
    const follow = () => {
      isAway.current = true;
      setAnchorProps(tooltipLocation);
      measure.current();
    };
    scroller?.addEventListener('scroll', follow);
    return () => {
      clearInterval(timer);
      scroller?.removeEventListener('scroll', follow);
      isAway.current = false;
      cancelAnimationFrame(pending.current);
      pending.current = 0;
      setAnchorProps(tooltipLocation);
    };
  }, [isActive, tooltipLocation, setAnchorProps, measure]);
  useEffect(() => {
    if (needsFrame) measure.current();
  }, [needsFrame, measure]);
  // On a wide window, a screen may stay visible below a card, but its tooltips must go.
  useEffect(() => {
    if (!isActive) return;
    if (isInFront) measure.current();
    else setAnchorProps(tooltipLocation);
  }, [isActive, isInFront, tooltipLocation, setAnchorProps, measure]);

  const content = typeof children === 'function' ? children(isActive) : children;
  return pressable(
    <View
      ref={view}
      onLayout={() => isActive && measure.current()}
      style={isActive ? [{ flex: 1, zIndex: 1 }, style] : ({ display: 'contents' } as ViewStyle)}
    >
      {content}
    </View>,
    onPress,
    disabled,
  );
}

/** The same for controls that the context doesn't reach, such as those above the keyboard: it works through events alone. */
export function TooltipKeyboardAnchor({
  tooltipLocation,
  position = TooltipPosition.BottomRight,
  offsets = noOffsets,
  style,
  onPress,
  children,
}: Omit<TooltipAnchorProps, 'disabled'>) {
  const [active, setActive] = useState<ActiveTooltips>(new Map());
  const isActive = active.has(tooltipLocation);
  const needsFrame = useRef(false);
  needsFrame.current = isActive && !active.get(tooltipLocation)?.anchorProps;
  const view = useRef<View>(null);
  const place = useLatest({ position, offsets });

  useEffect(
    () =>
      host().events.on(TooltipEventKey, ({ type, data }: TooltipEvent) => {
        if (type === TooltipEventTypes.ACTIVE_TOOLTIPS && data?.activeTooltips)
          setActive(data.activeTooltips);
      }),
    [],
  );
  useEffect(() => {
    if (!isActive) return;
    let sent = '0 0 0 0';
    const send = (data: TooltipEvent['data']) =>
      host().events.emit(TooltipEventKey, { type: TooltipEventTypes.SET_POSITION_STYLES, data });
    const timer = setInterval(() => {
      view.current?.measureInWindow((x, y, width, height) => {
        const frame = `${x} ${y} ${width} ${height}`;
        if (frame === sent && !needsFrame.current) return;
        sent = frame;
        const { position, offsets } = place.current;
        const statusBar = isAndroid() ? getStatusBarHeight() : 0;
        const vertical = offsets.vertical + verticalTriangleTranslation - statusBar;
        send({
          tooltipLocation,
          anchorProps: {
            anchorPosition: { x, y, width, height },
            offsets: { horizontal: offsets.horizontal, vertical },
            position,
          },
        });
      });
    }, 300);
    return () => {
      clearInterval(timer);
      send({ tooltipLocation });
    };
  }, [isActive, tooltipLocation, place]);

  const content = typeof children === 'function' ? children(isActive) : children;
  return pressable(
    <View ref={view} style={[isActive && { flex: 1, zIndex: 1 }, style]}>
      {content}
    </View>,
    onPress,
  );
}
