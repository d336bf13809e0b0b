import { type ReactNode, useState } from 'react';
import { type GestureResponderEvent, View } from 'react-native';

interface Run {
  /** The longest pause between two taps, in milliseconds. */
  timeout: number;
  /** How many taps are needed before the last one. */
  numTaps: number;
  /** The longest time for all taps together. */
  totalTime: number;
}
/** Returns a function that is called with the time of each tap, and returns whether a quick series of taps is complete. */
export function tapCounter({ timeout, numTaps, totalTime }: Run): (time: number) => boolean {
  let count = 0;
  let first = 0;
  let last: number | undefined;
  return (time) => {
    const pause = last === undefined ? 0 : time - last;
    last = time;
    if (pause > timeout) {
      first = time;
      count = 0;
      return false;
    }
    if (count < numTaps) {
      if (count++ === 0) first = time;
      return false;
    }
    count = 0;
    return time - first <= totalTime;
  };
}

interface Props extends Run {
  onResponderRelease(): void;
  children: ReactNode;
}
/** Reacts to a quick series of taps, for functions that only insiders know. */
export function MultiTapDetector({ onResponderRelease, children, ...run }: Props) {
  const [completes] = useState(() => tapCounter(run));
  const take = ({ nativeEvent }: GestureResponderEvent) =>
    nativeEvent.touches.length === 1 && completes(nativeEvent.timestamp);
  return (
    <View onStartShouldSetResponder={take} onResponderRelease={onResponderRelease}>
      {children}
    </View>
  );
}
