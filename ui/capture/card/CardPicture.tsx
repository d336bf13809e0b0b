/*
 * Frames the picture of the card and moves a coloured line down and up over it while `isReading`
 * holds. One animated value places the line, and the effect starts and stops its loop together
 * with that flag.
 */
import { useEffect, useRef } from 'react';
import { Animated, Easing, StyleSheet, View } from 'react-native';
import { CachedImage, corners, useNativeDriver, useTheme } from '../../kit';

const PASS_MS = 1600;
/**
 * Serves as the height of the frame and as the end of the line's way, so the two stay equal.
 */
const HEIGHT = 160;

/** The card, and a line that wanders over it while it is being read. */
export function CardPicture({ url, isReading }: { url: string; isReading: boolean }) {
  const { list, primaryColor } = useTheme();
  // Kept in a ref, so a new render doesn't put the line back to the top.
  const place = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    if (!isReading) return;
    const go = (toValue: number) =>
      Animated.timing(place, {
        toValue,
        duration: PASS_MS,
        easing: Easing.inOut(Easing.ease),
        useNativeDriver,
      });
    // One round takes 3200 ms: 1600 from 0 down to 160, and 1600 back.
    const pass = Animated.loop(Animated.sequence([go(HEIGHT), go(0)]));
    pass.start();
    return () => pass.stop();
  }, [isReading, place]);
  return (
    <View style={[styles.frame, { borderColor: list.dividerColor }]}>
      <CachedImage source={url} style={styles.picture} />
      {isReading ? (
        <Animated.View
          style={[styles.line, { backgroundColor: primaryColor, transform: [{ translateY: place }] }]}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: {
    alignSelf: 'center',
    width: 272,
    maxWidth: '100%',
    height: HEIGHT,
    borderWidth: 1,
    borderRadius: corners.button,
    overflow: 'hidden',
  },
  picture: { flex: 1 },
  line: { position: 'absolute', top: 0, start: 0, end: 0, height: 2 },
});
