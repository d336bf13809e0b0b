import { type ReactNode, useState } from 'react';
import { type GestureResponderEvent, View } from 'react-native';

interface Run {
  /** The longest pause within a run, in milliseconds. */
  timeout: number;
  /** So many taps come before the one that completes the run. */
  numTaps: number;
  /** The longest a whole run may take. */
  totalTime: number;
}
/** Is told when each tap comes, and answers whether it completes a quick run. */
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
/** For what only those find who know about it. */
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
