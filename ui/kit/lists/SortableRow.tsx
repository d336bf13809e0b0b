/*
 * Wraps the content of a list row so that it can be picked up, and shows it lifted. The row only
 * reports: a touch on the grip or a long press on a child calls `toggleRowActive`, and the owner
 * answers through `active`. On iOS that drives the animated shadow; elsewhere the elevation
 * changes at once.
 */
import {
  Children,
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useEffect,
  useState,
} from 'react';
import { Animated, Easing, Pressable, StyleSheet, View } from 'react-native';
import { host } from '../../base/host';
import { I18NTable, translate } from '../../i18n';
import { DragHandleIcon } from '../icons';
import { elevations } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

interface Props {
  /** The row is being dragged. */
  active: boolean;
  toggleRowActive(): void;
  children: ReactNode;
}
/**
 * What each child element is given. It replaces the child's own props of these names, and a child
 * that ignores `onLongPress` can be lifted only by the grip.
 */
type RowProps = { onLongPress?: () => void; underlayColor?: string };

/** A row that is lifted while it is dragged: by its grip, or by a long press on its content. */
export function SortableRow({ active, toggleRowActive, children }: Props) {
  const { list, shortcutList } = useTheme();
  // Made once by the initializer, so redraws in the middle of a lift keep the same value.
  const [lift] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const animation = Animated.timing(lift, {
      toValue: active ? 1 : 0,
      duration: 300,
      easing: Easing.bounce,
      useNativeDriver: false,
    });
    animation.start();
    // When `active` flips halfway, the old run ends and the new one starts from the height reached
    // so far.
    return () => animation.stop();
  }, [active, lift]);
  // The shadow's radius follows the lift from 0 to 10, so at 0.5 it is 5.
  const isIOS = host().os === 'ios';
  const shadow = isIOS
    ? {
        shadowColor: list.dragAndDropShadowColor,
        shadowOpacity: 1,
        shadowOffset: { width: 2, height: 2 },
        shadowRadius: lift.interpolate({ inputRange: [0, 1], outputRange: [0, 10] }),
      }
    : { elevation: active ? elevations.md : 0 };
  return (
    <Animated.View style={[{ backgroundColor: list.backgroundColor }, shadow]}>
      <View style={[styles.content, { backgroundColor: list.backgroundColor }]}>
        <View style={styles.children}>
          {Children.map(children, (child) =>
            isValidElement(child)
              ? cloneElement(child as ReactElement<RowProps>, {
                  onLongPress: toggleRowActive,
                  underlayColor: list.backgroundColor,
                })
              : child,
          )}
        </View>
        <Pressable
          role="button"
          accessibilityLabel={translate(I18NTable.HalcyonUIComponents, 'reorderButton')}
          onPressIn={toggleRowActive}
          style={styles.grip}
        >
          <DragHandleIcon color={shortcutList.iconTintColor} />
        </Pressable>
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  content: { flexDirection: 'row', alignItems: 'center' },
  children: { flex: 1 },
  grip: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
