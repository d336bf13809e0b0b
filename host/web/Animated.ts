import { Animated as Moving, type Animated as Types } from 'react-native-web';
import { isMotionReduced } from './motion';

const { timing, spring, loop } = Moving;
/** Shows the end in the next frame, and reports it as always. */
const atOnce = { duration: 1 };

type Timing = typeof timing;
/** Many animations lead to where the view already is when it is first drawn. They would take time from every frame. */
const briefly: Timing = (value, config) => {
  const animation = timing(value, config);
  const isThere = () => (value as { __getValue?(): unknown }).__getValue?.() === config.toValue;
  const start: typeof animation.start = (onEnd) =>
    isThere() ? timing(value, { ...config, ...atOnce }).start(onEnd) : animation.start(onEnd);
  return { ...animation, start };
};

/** If the user wants reduced motion, the whole app jumps to the end of each animation, including its navigation library. */
export const Animated: typeof Types = {
  ...Moving,
  timing: (value, config) => briefly(value, isMotionReduced() ? { ...config, ...atOnce } : config),
  spring: (value, config) => {
    if (!isMotionReduced()) return spring(value, config);
    const { delay, useNativeDriver } = config;
    const toValue = config.toValue as Types.TimingAnimationConfig['toValue'];
    return timing(value, { toValue, delay, useNativeDriver, ...atOnce });
  },
  // A loop has no end to jump to, so it doesn't start.
  loop: (animation, config) =>
    isMotionReduced() ? { ...animation, start() {}, stop() {}, reset() {} } : loop(animation, config),
};
