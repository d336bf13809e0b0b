import { Animated as Moving, type Animated as Types } from 'react-native-web';
import { isMotionReduced } from './motion';

const { timing, spring, loop } = Moving;
/** The next frame shows the end. Its end is reported then, as always. */
const atOnce = { duration: 1 };

type Timing = typeof timing;
/** Many things glide to where they already are when they are first drawn, and would take time from every frame for it. */
const briefly: Timing = (value, config) => {
  const animation = timing(value, config);
  const isThere = () => (value as { __getValue?(): unknown }).__getValue?.() === config.toValue;
  const start: typeof animation.start = (onEnd) =>
    isThere() ? timing(value, { ...config, ...atOnce }).start(onEnd) : animation.start(onEnd);
  return { ...animation, start };
};

/** For people whom motion makes ill, all of the app, its navigation library included, jumps to where it would glide. */
export const Animated: typeof Types = {
  ...Moving,
  timing: (value, config) => briefly(value, isMotionReduced() ? { ...config, ...atOnce } : config),
  spring: (value, config) => {
    if (!isMotionReduced()) return spring(value, config);
    const { delay, useNativeDriver } = config;
    const toValue = config.toValue as Types.TimingAnimationConfig['toValue'];
    return timing(value, { toValue, delay, useNativeDriver, ...atOnce });
  },
  // It has no end to jump to, so it stands still.
  loop: (animation, config) =>
    isMotionReduced() ? { ...animation, start() {}, stop() {}, reset() {} } : loop(animation, config),
};
