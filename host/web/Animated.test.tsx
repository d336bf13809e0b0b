/*
 * Checks in a real browser, with reduced motion emulated, that timed and sprung values reach their
 * ends within a few frames and that a loop leaves its value alone.
 */
import { Animated } from 'react-native';
import { expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';

const frames = async (count: number) => {
  for (let i = 0; i < count; i++) await new Promise(requestAnimationFrame);
};

test('who wants no motion sees where it would lead, at once, and nothing that goes on for ever', async () => {
  const browser = cdp() as unknown as { send(method: string, params: object): Promise<unknown> };
  const prefer = (value: string) =>
    browser.send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] });
  await prefer('reduce');
  // The emulated preference outlasts the test's own code, so it is taken back even when an
  // expectation fails.
  onTestFinished(async () => {
    await prefer('');
  });
  const usual = { toValue: 1, useNativeDriver: false };
  const ends: string[] = [];
  const [slid, sprung, pulsing] = [0, 0, 0].map((start) => new Animated.Value(start)) as [
    Animated.Value,
    Animated.Value,
    Animated.Value,
  ];
  const seen = new Set<number>();
  pulsing.addListener(({ value }) => seen.add(value));
  // Five seconds is far longer than the ten frames waited for below, so a value of 1 can only come
  // from the jump to the end.
  Animated.timing(slid, { ...usual, duration: 5000 }).start(() => ends.push('slid'));
  Animated.spring(sprung, { ...usual, speed: 0.1 }).start(() => ends.push('sprung'));
  Animated.loop(Animated.timing(pulsing, { ...usual, duration: 50 })).start();
  await frames(10);
  expect([slid, sprung].map((value) => JSON.stringify(value))).toEqual(['1', '1']);
  expect(ends.sort()).toEqual(['slid', 'sprung']);
  expect([...seen]).toEqual([]);
});
