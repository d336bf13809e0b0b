import { type ComponentType, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import {
  Animated,
  Easing,
  PanResponder,
  Pressable,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { isFirstScreenShown } from '../base/firstScreen';
import { slidesIn } from '../base/taps';
import { I18NTable, translate } from '../i18n';
import {
  arrowKeys,
  FocusHolder,
  testID,
  towardsEnd,
  useBarScale,
  useCloseHandler,
  useLatest,
  useNativeDriver,
  useTheme,
} from '../kit';
import { useNavigationState, useNavigator } from './navigation/controller';
import { isNoteInEditMode } from './shell/appTree';

interface DrawerContentProps {
  /** 0 closed, 1 open. */
  drawerOpenProgress: Animated.Value;
}

const edge = 55;
const leastDistance = 15;
const atRestMs = 100;
/** At least this much of the screen below stays visible, however large the texts are. */
const leastBeside = 48;
const drawerWidth = (width: number, height: number, scale: number): number => {
  const side = Math.min(width, height);
  const usual = Math.min(360, 0.8 * side);
  return Math.max(usual, Math.min(usual * scale, side - leastBeside));
};

/** The side navigation: it follows the finger in from the edge where lines start, and back out. */
export function Drawer({
  Content,
  children,
}: {
  Content: ComponentType<DrawerContentProps>;
  children: ReactNode;
}) {
  const { drawer } = useNavigator();
  const isOpen = drawer.use();
  useCloseHandler(isOpen, () => drawer.set(false));
  /** While it is out of view, keyboards and screen readers can't reach its rows. */
  const [isInView, setIsInView] = useState(false);
  /** Not needed until the first screen has been drawn. */
  const isFirstScreenDrawn = isFirstScreenShown.use();
  const hasContent = isFirstScreenDrawn || isOpen || isInView;
  const window = useWindowDimensions();
  const width = drawerWidth(window.width, window.height, useBarScale());
  const { rootBackgroundColor } = useTheme();
  const progress = useRef(new Animated.Value(0)).current;
  // While a note is being edited, a swipe selects text instead of opening the drawer.
  const isLocked = useNavigationState(isNoteInEditMode);
  const now = useLatest({ isOpen, width, isLocked, windowWidth: window.width });

  const { settle, responder } = useMemo(() => {
    const slide = (toValue: number, duration: number) =>
      Animated.timing(progress, { toValue, duration, easing: Easing.out(Easing.cubic), useNativeDriver });
    const settle = (isOpening: boolean, duration: number) => {
      if (isOpening) setIsInView(true);
      const moving = slide(isOpening ? 1 : 0, duration);
      moving.start(({ finished }) => {
        if (finished && !isOpening) setIsInView(false);
      });
      return moving;
    };
    const at = (dx: number) => {
      const { isOpen, width } = now.current;
      return Math.max(0, Math.min(1, (isOpen ? 1 : 0) + dx / width));
    };
    const end = (dx: number, speed: number) => {
      const wanted = at(dx) + speed / 3 > 0.5;
      if (wanted === now.current.isOpen) settle(wanted, 160);
      else drawer.set(wanted);
    };
    /** The finger's first position, measured from the edge of the drawer. */
    let begunAt = 0;
    let movedAt = 0;
    const responder = PanResponder.create({
      onStartShouldSetPanResponderCapture: ({ nativeEvent }) => {
        begunAt = towardsEnd() === 1 ? nativeEvent.pageX : now.current.windowWidth - nativeEvent.pageX;
        return false;
      },
      onMoveShouldSetPanResponderCapture: (_, { dx, dy }) => {
        const isInwards = dx * towardsEnd() > 0;
        return (
          Math.abs(dx) > leastDistance &&
          Math.abs(dx) > 2 * Math.abs(dy) &&
          (now.current.isOpen ? !isInwards : isInwards && begunAt < edge && !now.current.isLocked)
        );
      },
      onPanResponderGrant: () => setIsInView(true),
      onPanResponderMove: (_, { dx }) => {
        movedAt = performance.now();
        progress.setValue(at(dx * towardsEnd()));
      },
      // Once the finger has stopped, only its position counts, not its last speed.
      onPanResponderRelease: (_, { dx, vx }) =>
        end(dx * towardsEnd(), performance.now() - movedAt < atRestMs ? vx * towardsEnd() : 0),
      onPanResponderTerminate: () => end(0, 0),
    });
    return { settle, responder };
  }, [progress, drawer, now]);

  useEffect(() => {
    const moving = settle(isOpen, 220);
    return () => moving.stop();
  }, [isOpen, settle]);

  return (
    // Browsers use a swipe from the edge to go back.
    <View style={[styles.fill, { touchAction: 'pan-y' } as never]} {...responder.panHandlers}>
      <View style={styles.fill}>{children}</View>
      <Animated.View
        aria-hidden
        style={[
          StyleSheet.absoluteFill,
          styles.shade,
          { opacity: progress, pointerEvents: isOpen ? 'auto' : 'none' },
        ]}
      >
        <Pressable tabIndex={-1} style={styles.fill} onPress={() => drawer.set(false)} />
      </Animated.View>
      <Animated.View
        role="navigation"
        aria-label={translate(I18NTable.MainNavigation, 'sidebarButtonAccessibilityLabel')}
        aria-hidden={!isOpen}
        // While it slides out, touches are meant for the screen below.
        {...({ inert: !isOpen } as object)}
        {...arrowKeys}
        {...slidesIn}
        style={[
          styles.panel,
          {
            width,
            visibility: isInView ? 'visible' : 'hidden',
            backgroundColor: rootBackgroundColor,
            transform: [
              {
                translateX: progress.interpolate({
                  inputRange: [0, 1],
                  outputRange: [-width * towardsEnd(), 0],
                }),
              },
            ],
          },
        ]}
        {...testID('drawer')}
      >
        {isOpen && isInView && <FocusHolder />}
        {hasContent && <Content drawerOpenProgress={progress} />}
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  shade: { backgroundColor: 'rgba(0, 0, 0, 0.44)' },
  panel: { position: 'absolute', top: 0, bottom: 0, start: 0 },
});
