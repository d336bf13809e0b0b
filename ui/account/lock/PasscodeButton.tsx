/*
 * Builds one key from two layers: a picture that ignores touches and is hidden from screen
 * readers, and over it a pressable without a look of its own, which carries the label. Touching it
 * swaps the picture; a completed press hands padkey to the parent, which decides what it means.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { corners, space, testID, testIDs } from '../../kit';

/** A touch between two keys presses neither. */
const DEAD_EDGE = 10;

interface Props {
  padkey: string;
  /** What a screen reader says, when it isn't the key's own name. */
  label?: string;
  image: ReactNode;
  imagePressed: ReactNode;
  /** Less distance between the keys, for low windows. */
  isClose?: boolean;
  onPress(padkey: string): void;
}
export function PasscodeButton({ padkey, label = padkey, image, imagePressed, isClose, onPress }: Props) {
  // Follows the touch alone: a finger that slides off brings the first picture back without
  // sending the key.
  const [isHeld, setIsHeld] = useState(false);
  return (
    <View style={[styles.key, isClose && { marginVertical: space.xs / 2 }]}>
      <View aria-hidden style={styles.image}>
        {isHeld ? imagePressed : image}
      </View>
      <Pressable
        role="button"
        accessibilityLabel={label}
        onPressIn={() => setIsHeld(true)}
        onPressOut={() => setIsHeld(false)}
        onPress={() => onPress(padkey)}
        style={styles.touch}
        {...testID(`${testIDs.passcodeKeyPrefix}${padkey}`)}
      />
    </View>
  );
}

/**
 * With 10 taken off at each edge, a key of 76 has a touch area of 56 by 56.
 */
const styles = StyleSheet.create({
  key: { width: 76, height: 76, marginVertical: space.sm, marginHorizontal: space.lg },
  image: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  touch: {
    position: 'absolute',
    top: DEAD_EDGE,
    bottom: DEAD_EDGE,
    start: DEAD_EDGE,
    end: DEAD_EDGE,
    borderRadius: corners.round,
  },
});
