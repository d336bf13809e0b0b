import { memo, useCallback, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { Film, type LottieDocument } from '../../kit';

const PAUSE_MS = 1500;
/** Width by height of the films. */
const ASPECT = 846 / 500;

interface Props {
  lottie(): Promise<LottieDocument>;
  /** Whether this preview is the one in view. */
  isFocused: boolean;
  margin: number;
  scrollViewWidth: number;
}
/** Plays again and again while it is in view, with a pause between. */
export const AnimatedPreview = memo(function AnimatedPreview({
  lottie,
  isFocused,
  margin,
  scrollViewWidth,
}: Props) {
  const [isResting, setIsResting] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A pause from the last time in view must not end this one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each time it comes into view or leaves it
  useEffect(() => {
    setIsResting(false);
    return () => clearTimeout(timer.current);
  }, [isFocused]);
  const rest = useCallback(() => {
    clearTimeout(timer.current);
    timer.current = setTimeout(setIsResting, PAUSE_MS, true);
  }, []);
  // Go back to the first frame, and then play again. The film has to notice both.
  useEffect(() => {
    if (isResting) setIsResting(false);
  }, [isResting]);
  const width = scrollViewWidth - 2 * margin;
  return (
    <View style={{ marginHorizontal: margin, boxShadow: SHADOW }}>
      <Film
        load={lottie}
        isPlaying={isFocused && !isResting}
        onFinish={rest}
        style={{ width, height: width / ASPECT }}
      />
    </View>
  );
});
const SHADOW = '0 1px 3.5px rgba(0, 0, 0, 0.23)';
