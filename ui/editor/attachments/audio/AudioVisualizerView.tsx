/*
 * Listens to the loudness that the device reports and draws it as a row of lines that moves one
 * place to the left at each tick of a timer. Levels that arrive between two ticks are reduced to
 * their maximum, so the timer sets the pace of rendering, however often the device reports.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { corners, host, space, useBarScale, useTheme } from '../../../kit';

const COUNT = 48;
const STEP_MS = 100;
const TALLEST = 26;
/**
 * The row is full from the start, with 48 zeros. At one line per 100 ms it covers the last 4.8
 * seconds.
 */
const silence: readonly number[] = Array.from({ length: COUNT }, () => 0);

/** How loud it was in the last seconds, the newest on the right. */
export function AudioVisualizerView() {
  const { errorColor } = useTheme();
  /** Behind the button that ends the recording. */
  const start = 2 * space.lg + 30 * useBarScale();
  const [levels, setLevels] = useState(silence);
  useEffect(() => {
    let loudest = 0;
    const stop = host().audio.onLevel((level) => {
      loudest = Math.max(loudest, level);
    });
    const timer = setInterval(() => {
      // Copied before the reset, because React may run the updater below later, when `loudest` is
      // already 0 again.
      const level = loudest;
      loudest = 0;
      setLevels((before) => [...before.slice(1), level]);
    }, STEP_MS);
    return () => {
      stop();
      clearInterval(timer);
    };
  }, []);
  return (
    <View aria-hidden style={[styles.levels, { start }]}>
      {levels.map((level, place) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: a line is its place
          key={place}
          style={[styles.line, { height: 2 + level * TALLEST, backgroundColor: errorColor }]}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  levels: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    end: 16,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    opacity: 0.5,
  },
  line: { width: 2, borderRadius: corners.round },
});
