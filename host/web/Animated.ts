import { Animated as Moving, type Animated as Types } from 'react-native-web';
import { isMotionReduced } from './motion';

const { timing, spring, loop } = Moving;
/** The next frame shows the end. Whoever waits for it is told then, as always. */
const atOnce = { duration: 1 };

/** For people whom motion makes ill, all of the app, its navigation library included, jumps to where it would glide. */
export const Animated: typeof Types = {
  ...Moving,
  timing: (value, config) => timing(value, isMotionReduced() ? { ...config, ...atOnce } : config),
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
