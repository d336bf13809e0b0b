/*
 * Plays a clip under a layer that takes touches, with its own dimming and buttons. A touch pauses
 * the clip and brings up a play button, and the end of the clip brings up a restart button.
 * Pressing either one lets its icon fade out first, and a timer then clears the buttons and sets
 * the film going. The flags for playing, paused and finished steer the film and the choice of
 * button, while the button list decides what is drawn on top.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { Animated, Pressable, StyleSheet, View } from 'react-native';
import { isMotionReduced } from '../../../host/web/motion';
import { textsOf } from '../../i18n';
import {
  Film,
  type IconComponent,
  type LottieDocument,
  PauseIcon,
  PlayIcon,
  RestoreIcon,
  useNativeDriver,
} from '../../kit';

const text = textsOf('PersonalizationOnboarding');

const DIMMING_MS = 100;
/** The icon that was pressed grows and fades; only then does the clip go on. */
const LEAVING_MS = 500;
/**
 * Longer than LEAVING_MS, so the play icon starts to appear 100 ms after the pause icon has gone.
 */
const COMING_AFTER_MS = 600;

const icons = { play: PlayIcon, pause: PauseIcon, restart: RestoreIcon };
interface Button {
  /**
   * Also picks the icon and, in ClipButton, the spoken name.
   */
  kind: keyof typeof icons;
  motion?: 'comes' | 'goes';
}

/** Plays a clip once. A touch stops it where it is, and offers to go on or to begin again. */
export function ClipPlayer({ load }: { load(): Promise<LottieDocument> }) {
  const [isPlaying, setPlaying] = useState(true);
  const [isPaused, setPaused] = useState(false);
  const [isFinished, setFinished] = useState(false);
  const [buttons, setButtons] = useState<readonly Button[]>([]);
  // Runs from 0 to 1 and is multiplied by 0.7 when drawn, so the picture stays faintly visible at
  // full dimming.
  const dim = useRef(new Animated.Value(0)).current;
  const goingOn = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this, a press shortly before unmounting would still run the timer's callback
  // afterwards.
  useEffect(() => () => clearTimeout(goingOn.current), []);

  // The callback runs just when the animation reaches its end. If a new one starts on the same
  // value, the old one reports finished as false, so a touch during lift keeps its buttons.
  const dimTo = useCallback(
    (toValue: 0 | 1, then?: () => void) =>
      Animated.timing(dim, { toValue, duration: DIMMING_MS, useNativeDriver }).start(
        ({ finished }) => finished && then?.(),
      ),
    [dim],
  );
  // The buttons are removed after the dimming has faded, because the dark layer is drawn just
  // while there are buttons. The paused state isn't touched, so the clip stays where it is.
  const lift = () => dimTo(0, () => setButtons([]));
  const finish = useCallback(() => {
    setFinished(true);
    dimTo(1);
    setButtons([{ kind: 'restart' }]);
  }, [dimTo]);

  // On a clip already stopped, the button comes back at once and without motion; the two moving
  // icons belong to the moment of pausing.
  const touch = () => {
    dimTo(1);
    if (isFinished) setButtons([{ kind: 'restart' }]);
    else if (isPaused) setButtons([{ kind: 'play' }]);
    else {
      setPaused(true);
      setButtons([
        { kind: 'play', motion: 'comes' },
        { kind: 'pause', motion: 'goes' },
      ]);
    }
  };
  const goOn = () => {
    const isAgain = isFinished;
    setButtons([{ kind: isAgain ? 'restart' : 'play', motion: 'goes' }]);
    // Playing goes off now and on again in the timer, so the film sees a change from false to
    // true; setting true over true would change nothing.
    if (isAgain) setPlaying(false);
    // A second press replaces the timer of the first instead of adding another.
    clearTimeout(goingOn.current);
    goingOn.current = setTimeout(() => {
      lift();
      setFinished(false);
      setPlaying(true);
      setPaused(false);
    }, LEAVING_MS);
  };

  return (
    <>
      <Film
        load={load}
        isPlaying={isPlaying}
        isPaused={isPaused}
        onFinish={finish}
        style={{ width: '100%', height: '100%' }}
      />
      {isMotionReduced() ? null : (
        <Pressable
          role="button"
          aria-label={text('pauseClip')}
          onPress={touch}
          style={StyleSheet.absoluteFill}
        />
      )}
      {buttons.length > 0 && (
        <>
          <Animated.View
            style={[StyleSheet.absoluteFill, styles.dark, { opacity: Animated.multiply(dim, 0.7) }]}
          />
          <Pressable aria-hidden tabIndex={-1} onPress={lift} style={StyleSheet.absoluteFill} />
          {buttons.map(({ kind, motion }) => (
            <ClipButton
              key={`${kind} ${motion}`}
              Icon={icons[kind]}
              motion={motion}
              name={kind}
              onPress={goOn}
            />
          ))}
        </>
      )}
    </>
  );
}

const REACH = 150;
/**
 * The leaving icon grows by REACH / ICON, which is 150 / 50 = 3, and so ends as large as the area
 * that takes the touch.
 */
const ICON = 50;

function ClipButton({
  Icon,
  name,
  motion,
  onPress,
}: {
  Icon: IconComponent;
  name: string;
  motion: Button['motion'];
  onPress(): void;
}) {
  // A leaving button is just a picture: it is disabled, hidden from screen readers and lets
  // touches through.
  const isGoing = motion === 'goes';
  // Read on mount alone. The key in ClipPlayer includes the motion, so a button that changes from
  // coming to going is mounted anew and starts from 0. Without motion the value is 1, and the icon
  // is visible from the start.
  const way = useRef(new Animated.Value(motion ? 0 : 1)).current;
  useEffect(() => {
    if (!motion) return;
    const timing = isGoing ? { duration: LEAVING_MS } : { delay: COMING_AFTER_MS, duration: DIMMING_MS };
    const moving = Animated.timing(way, { toValue: 1, useNativeDriver, ...timing });
    moving.start();
    return () => moving.stop();
  }, [way, motion, isGoing]);
  // While leaving, the value still runs from 0 to 1, but opacity turns it round and falls from 1
  // to 0.
  const opacity = isGoing ? way.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }) : way;
  const scale = isGoing ? way.interpolate({ inputRange: [0, 1], outputRange: [1, REACH / ICON] }) : 1;
  return (
    <View style={[styles.place, StyleSheet.absoluteFill]}>
      <Pressable
        role="button"
        aria-hidden={isGoing}
        disabled={isGoing}
        aria-label={text(name === 'pause' ? 'pauseClip' : 'playClip')}
        onPress={onPress}
        style={[styles.button, isGoing && styles.untouchable]}
      >
        <Animated.View style={{ opacity, transform: [{ scale }] }}>
          <Icon size={ICON} color="#FFFFFF" />
        </Animated.View>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  dark: { backgroundColor: '#000', pointerEvents: 'none' },
  place: { alignItems: 'center', justifyContent: 'center', pointerEvents: 'box-none' },
  button: { width: REACH, height: REACH, alignItems: 'center', justifyContent: 'center' },
  untouchable: { pointerEvents: 'none' },
});
