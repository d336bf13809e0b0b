import {
  type ReactNode,
  type Ref,
  useContext,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import {
  Animated,
  Easing,
  PanResponder,
  Pressable,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { InFrontContext, useCloseHandler } from '../../base/back';
import { press } from '../../base/taps';
import { useLatest } from '../../base/timing';
import { useLatch } from '../../base/useLatch';
import { useNativeDriver } from '../animation';
import { arrowKeys } from '../arrowKeys';
import { GrowingIcons, useFontScale, useSafeAreaInsets, useTraitCollection } from '../environment';
import { FocusHolder, openerOfMenu, rememberOpener } from '../FocusHolder';
import { corners, shadows } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

export interface BottomSheetHandle {
  /** Slides out, then calls `onClosed` and `then`. */
  close(then?: () => void): void;
  isClosing(): boolean;
}
interface BottomSheetProps {
  /** Called when the sheet has left the screen, so that the caller removes it. */
  onClosed: () => void;
  /** Asked when the user closes the sheet. While it answers false, the sheet stays open. */
  canClose?: () => boolean;
  children?: ReactNode;
  testID?: string;
  /** On a wide window, shows the sheet as a menu next to the button that opened it. */
  isMenu?: boolean;
  ref?: Ref<BottomSheetHandle>;
}

const MENU_WIDTH = 320;
const EDGE = 8;
const LEAST_HEIGHT = 240;
/**
 * Below the button, or above it where there is more room. If there is too little, it covers the button rather than lose its
 * last rows. If possible, it ends where the button does.
 */
function besideButton(
  button: DOMRect,
  window: { width: number; height: number },
  fontScale: number,
  height: number,
): ViewStyle {
  const width = MENU_WIDTH * Math.min(1.5, Math.max(1, fontScale));
  const below = window.height - button.bottom - 2 * EDGE;
  const isBelow = below >= LEAST_HEIGHT || below >= button.top - 2 * EDGE;
  const endingThere = button.right - width;
  const start = endingThere < EDGE ? button.left : endingThere;
  const within = (distance: number) => Math.max(EDGE, Math.min(distance, window.height - height - EDGE));
  return {
    position: 'absolute',
    width,
    left: Math.max(EDGE, Math.min(start, window.width - width - EDGE)),
    maxHeight: window.height - 2 * EDGE,
    ...(isBelow
      ? { top: within(button.bottom + EDGE / 2) }
      : { bottom: within(window.height - button.top + EDGE / 2) }),
  };
}

/** Slides in from below; a tap beside it, a pull on its head or a back step closes it. */
export function BottomSheet({ onClosed, canClose, children, testID, isMenu = false, ref }: BottomSheetProps) {
  const { actionMenu, modalBackgroundColor } = useTheme();
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  /** 0 is open; 1 is below the window. */
  const position = useRef(new Animated.Value(1)).current;
  const [height, setHeight] = useState(window.height);
  const heightNow = useLatest(height);
  const isClosing = useRef(false);
  const [isLeaving, setIsLeaving] = useState(false);
  const isInFront = useContext(InFrontContext);
  const root = useRef<View>(null);
  const closed = useLatest(onClosed);
  const mayClose = useLatest(canClose);

  const fontScale = useFontScale();
  const isWide = !useTraitCollection().isHorizontalSizeCompact;
  const [opener] = useState(() => (isMenu ? openerOfMenu() : null));
  const [place, setPlace] = useState(() => opener?.getBoundingClientRect());
  // After a change of the window's size, the button is elsewhere.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useLayoutEffect(() => {
    if (opener?.checkVisibility()) setPlace(opener.getBoundingClientRect());
  }, [opener, window]);
  // When a narrow window widens, its screens only come beside each other later, and take the button along.
  const isSheet = useLatch(!isWide);
  const button = isSheet ? undefined : place;
  const sheet = useRef<View>(null);
  useLayoutEffect(() => {
    if (opener) rememberOpener(sheet.current as unknown as Element, opener);
  }, [opener]);

  const { slide, close, leave, responder } = useMemo(() => {
    const slide = (toValue: number, duration: number) =>
      Animated.timing(position, { toValue, duration, easing: Easing.out(Easing.cubic), useNativeDriver });
    const handOn = (event: MouseEvent) => {
      event.stopPropagation();
      position.stopAnimation();
      setTimeout(() => {
        const target = document.elementFromPoint(event.clientX, event.clientY);
        if (target) press(target, event);
      });
    };
    const close = (then?: () => void) => {
      if (isClosing.current) return;
      isClosing.current = true;
      setIsLeaving(true);
      // A tap while the sheet slides away is meant for what lies below it, so it is passed on.
      if (!then) (root.current as unknown as HTMLElement).addEventListener('click', handOn, true);
      slide(1, 200).start(() => {
        closed.current();
        then?.();
      });
    };
    const leave = () => {
      if (isClosing.current) return;
      if (mayClose.current?.() ?? true) close();
      else slide(0, 180).start();
    };
    const responder = PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderMove: (_, { dy }) => position.setValue(Math.max(0, dy / heightNow.current)),
      onPanResponderRelease: (_, { dy, vy }) => {
        if (vy > 0.5 || dy > heightNow.current / 3) leave();
        else slide(0, 180).start();
      },
      onPanResponderTerminate: () => slide(0, 180).start(),
    });
    return { slide, close, leave, responder };
  }, [position, closed, mayClose, heightNow]);

  useEffect(() => {
    const opening = slide(0, 260);
    opening.start();
    return () => opening.stop();
  }, [slide]);
  useCloseHandler(true, leave);
  useImperativeHandle(ref, () => ({ close, isClosing: () => isClosing.current }), [close]);

  return (
    <View ref={root} style={[StyleSheet.absoluteFill, { justifyContent: 'flex-end', overflow: 'hidden' }]}>
      <Animated.View
        aria-hidden
        style={[
          StyleSheet.absoluteFill,
          {
            backgroundColor: modalBackgroundColor,
            opacity: position.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }),
          },
        ]}
      >
        <Pressable testID="sheet-backdrop" tabIndex={-1} style={{ flex: 1 }} onPress={leave} />
      </Animated.View>
      <Animated.View
        ref={sheet}
        role="dialog"
        aria-modal
        {...arrowKeys}
        testID={testID}
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[
          styles.sheet,
          {
            backgroundColor: actionMenu.backgroundColor,
            maxHeight: window.height * 0.88,
            paddingBottom: insets.bottom + 8,
          },
          button
            ? [
                styles.menu,
                besideButton(button, window, fontScale, height),
                { opacity: position.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }) },
              ]
            : {
                transform: [
                  { translateY: position.interpolate({ inputRange: [0, 1], outputRange: [0, height] }) },
                ],
              },
        ]}
      >
        {/* While it slides away, the screen below can be used again. */}
        <InFrontContext.Provider value={isInFront && !isLeaving}>
          <FocusHolder />
        </InFrontContext.Provider>
        {!button && (
          <View {...responder.panHandlers} style={styles.head}>
            <View style={[styles.handle, { backgroundColor: actionMenu.handleColor }]} />
          </View>
        )}
        <GrowingIcons>{children}</GrowingIcons>
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  sheet: {
    width: '100%',
    maxWidth: 560,
    alignSelf: 'center',
    borderTopStartRadius: 12,
    borderTopEndRadius: 12,
    overflow: 'hidden',
  },
  menu: { paddingTop: EDGE, paddingBottom: EDGE, borderRadius: corners.panel, ...shadows.middle },
  head: { height: 24, alignItems: 'center', justifyContent: 'center', touchAction: 'none' as never },
  handle: { width: 36, height: 4, borderRadius: 2 },
});
