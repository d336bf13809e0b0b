/*
 * Draws a button whose arrow makes half a turn between closed and open. The parent owns
 * `isExpanded`, while `turnedTo` remembers which way the arrow was last sent. A tap and a change
 * of the prop both go through `turnTo`, and the effect compares the two states so that a turn
 * begun by a tap isn't started again when the prop catches up.
 */
import { useEffect, useRef } from 'react';
import { Animated, Easing, Pressable, StyleSheet } from 'react-native';
import { textsOf } from '../../i18n';
import { useNativeDriver } from '../animation';
import { ArrowDownIcon } from '../icons';
import { testID, testIDs } from '../testing';
import { Colors, space } from '../theme';

const text = textsOf('HalcyonUIComponents');

interface ExpandCollapseArrowProps {
  isExpanded: boolean;
  /** The name of what it opens and closes. */
  label?: string;
  onPress?: () => void;
  marginEnd?: number;
  arrowImageTestId?: string;
}

/** Turns as soon as it is tapped, without waiting for `isExpanded` to change. */
export function ExpandCollapseArrow({
  isExpanded,
  label,
  onPress,
  marginEnd = 0,
  arrowImageTestId,
}: ExpandCollapseArrowProps) {
  // Starts at the end that fits the first `isExpanded`, so nothing turns on mount.
  const turn = useRef(new Animated.Value(isExpanded ? 1 : 0)).current;
  const turnedTo = useRef(isExpanded);
  // Kept from the first render, which works because it uses nothing but the two refs' lasting
  // objects and its argument.
  const turnTo = useRef((expanded: boolean) => {
    turnedTo.current = expanded;
    Animated.timing(turn, {
      toValue: expanded ? 1 : 0,
      duration: 300,
      easing: Easing.inOut(Easing.ease),
      useNativeDriver,
    }).start();
  }).current;
  useEffect(() => {
    // Differs only when the parent changed the state without a tap here, for example by closing
    // another row.
    if (turnedTo.current !== isExpanded) turnTo(isExpanded);
  }, [isExpanded, turnTo]);

  // Without an id of its own, the test id changes with the state.
  const id = arrowImageTestId ?? (isExpanded ? testIDs.drawerArrowUpTestId : testIDs.drawerArrowDownTestId);
  const name = text(isExpanded ? 'collapseButton' : 'expandButton');
  return (
    <Pressable
      role="button"
      accessibilityLabel={label ? `${name}, ${label}` : name}
      aria-expanded={isExpanded}
      onPress={() => {
        turnTo(!isExpanded);
        onPress?.();
      }}
      style={[styles.area, { marginEnd }]}
      {...testID(id)}
    >
      <Animated.View
        style={{
          transform: [{ rotateX: turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '180deg'] }) }],
        }}
      >
        <ArrowDownIcon color={Colors.Gray65} />
      </Animated.View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  /** The arrow ends where the buttons of the bar do, whatever its size. */
  area: {
    minWidth: 50,
    minHeight: 44,
    alignSelf: 'stretch',
    alignItems: 'flex-end',
    justifyContent: 'center',
    paddingEnd: space.lg,
  },
});
