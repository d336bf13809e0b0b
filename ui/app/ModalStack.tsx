import { type ReactNode, useEffect, useRef } from 'react';
import { Animated, StyleSheet, useWindowDimensions, View } from 'react-native';
import {
  isAndroid,
  testID,
  useKeyboardAttached,
  useNativeDriver,
  useTheme,
  useTraitCollection,
  WithoutSafeArea,
} from '../kit';
import { useKeyboardHeight } from '../kit/keyboard';
import type { NavigatorConfig, RouteConfig, RouteTable } from './navigation/routes';

/** Height of the card on a wide window, and the most that it may take. */
export function cardSize(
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
  if (!isCard) return <View style={styles.fill}>{children}</View>;
  return (
    <View style={[styles.centre, { maxHeight: window.height - keyboardHeight }]}>
      <Animated.View style={[styles.backdrop, { backgroundColor: modalBackgroundColor, opacity: way }]} />
      <Animated.View
        role="dialog"
        style={[
          styles.card,
          cardSize(window.width > window.height, keyboard, keyboardHeight),
          { backgroundColor: bgPrimaryColor },
          {
            transform: [
              { translateY: way.interpolate({ inputRange: [0, 1], outputRange: [window.height, 0] }) },
            ],
          },
        ]}
        {...testID(Object.values(config.routes)[0]?.dialogTestID)}
      >
        <WithoutSafeArea>{children}</WithoutSafeArea>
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
  card: { width: '60%', maxWidth: 500, borderRadius: 12, overflow: 'hidden' },
});
