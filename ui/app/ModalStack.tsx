import { type ReactNode, useEffect, useRef } from 'react';
import { Animated, StyleSheet, useWindowDimensions, View } from 'react-native';
import {
  corners,
  isAndroid,
  testID,
  useIsDeviceLandscape,
  useKeyboardAttached,
  useNativeDriver,
  useTheme,
  useTraitCollection,
  WithoutSafeArea,
} from '../kit';
import { useKeyboardHeight } from '../kit/keyboard';
import type { NavigatorConfig, RouteConfig, RouteTable } from './navigation/routes';

/** Height of the card on a wide window, and the most that it may take. */
function cardSize(
  isLandscape: boolean,
  {
    isSoftKeyboardUp,
    availableVerticalSpace: space,
  }: { isSoftKeyboardUp: boolean; availableVerticalSpace: number },
  keyboardHeight: number,
): { height: `${number}%`; maxHeight: number } {
  const isTight = (isLandscape && keyboardHeight > 72) || (space !== 0 && space < 650);
  return {
    height: isLandscape && isSoftKeyboardUp ? '95%' : '75%',
    maxHeight: isTight ? space + 40 : 650,
  };
}

/** On a phone a modal stack fills the screen; elsewhere it is a card that comes up from below. */
function ModalFrame({ config, children }: { config: NavigatorConfig; children: ReactNode }) {
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  const window = useWindowDimensions();
  const isLandscape = useIsDeviceLandscape();
  const keyboard = useKeyboardAttached();
  const height = useKeyboardHeight();
  const keyboardHeight = isAndroid() ? 0 : height;
  const { modalBackgroundColor, bgPrimaryColor } = useTheme();
  const isCard = !isHorizontalSizeCompact && !isVerticalSizeCompact;
  const way = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const rising = Animated.timing(way, { toValue: 1, duration: 700, useNativeDriver });
    rising.start();
    return () => rising.stop();
  }, [way]);
  // Use the same elements for both, with different styles. So the screens keep their state when the window changes its size.
  return (
    <View style={isCard ? [styles.centre, { maxHeight: window.height - keyboardHeight }] : styles.fill}>
      <Animated.View
        style={[
          styles.backdrop,
          { backgroundColor: modalBackgroundColor, opacity: way, display: isCard ? 'flex' : 'none' },
        ]}
      />
      <Animated.View
        role={isCard ? 'dialog' : undefined}
        style={
          isCard
            ? [
                styles.card,
                cardSize(isLandscape, keyboard, keyboardHeight),
                { backgroundColor: bgPrimaryColor },
                {
                  transform: [
                    { translateY: way.interpolate({ inputRange: [0, 1], outputRange: [window.height, 0] }) },
                  ],
                },
              ]
            : styles.fill
        }
        {...testID(Object.values(config.routes)[0]?.dialogTestID)}
      >
        <WithoutSafeArea isOff={!isCard}>{children}</WithoutSafeArea>
      </Animated.View>
    </View>
  );
}

/** A route of the root stack that holds a stack of its own. */
export const createModalStackNavigator = (routes: RouteTable): RouteConfig => ({
  navigator: { routes, View: ModalFrame },
});

const styles = StyleSheet.create({
  fill: { flex: 1 },
  centre: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  backdrop: { position: 'absolute', width: '100%', height: '500%' },
  card: { width: '60%', maxWidth: 500, borderRadius: corners.panel, overflow: 'hidden' },
});
