/*
 * Draws the rows for settings, account and add account as one picture with a single accessibility
 * label. `step` says which row is lit; on the phone a chain of timers moves it down a row every
 * 1500 ms until it rests on the last. A press pauses or resumes the chain, or starts it again from
 * the top once it has ended. The window starts on the last row, so no timer runs there and presses
 * are disabled.
 */
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import { Colors, corners, HalcyonText, PersonIcon, PlusIcon, SettingsIcon, space } from '../../kit';

const text = textsOf('Settings');
const STEP_MS = 1500;

/** Where to press, in this order. */
const steps = [
  { Icon: SettingsIcon, name: () => text('settingsTitle') },
  { Icon: PersonIcon, name: () => text('account') },
  { Icon: PlusIcon, name: () => text('addAccount') },
];

/** The way to the second account, drawn as a phone or as a window. On the phone the steps light up one after the other. */
export function SwitchAccountsPicture({ isPhone = false }: { isPhone?: boolean }) {
  const last = steps.length - 1;
  // With three steps `last` is 2, so the phone begins at 0 and the window at 2. Only the first
  // render reads this; a later change of `isPhone` doesn't move the step.
  const [step, setStep] = useState(isPhone ? 0 : last);
  const [isPaused, setIsPaused] = useState(false);
  useEffect(() => {
    // Each run sets one timer for one step, and the new `step` runs the effect again: 0 to 1 after
    // 1.5 s, 1 to 2 after 3 s, then no more. A pause clears the timer through the cleanup, so
    // going on waits the full 1500 ms again.
    if (isPaused || step === last) return;
    const timer = setTimeout(() => setStep(step + 1), STEP_MS);
    return () => clearTimeout(timer);
  }, [step, isPaused, last]);
  const press = () => {
    // `isPaused` is false here, because a paused picture never reaches the last step. Going back
    // to 0 is therefore enough to set the timers going.
    if (step === last) setStep(0);
    else setIsPaused(!isPaused);
  };
  return (
    <Pressable
      role="img"
      disabled={!isPhone}
      accessibilityLabel={steps.map(({ name }) => name()).join(' › ')}
      onPress={press}
      style={[styles.frame, isPhone ? styles.phone : styles.window]}
    >
      {steps.map(({ Icon, name }, i) => {
        const colour = i === step ? Colors.QuilldexGreen : Colors.Gray45;
        return (
          <View key={name()} style={[styles.row, i === step && styles.lit]}>
            <Icon color={colour} />
            <HalcyonText look="body" style={{ flexShrink: 1, color: colour }}>
              {name()}
            </HalcyonText>
          </View>
        );
      })}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  frame: {
    maxWidth: '100%',
    maxHeight: '100%',
    justifyContent: 'center',
    gap: space.sm,
    padding: space.sm,
    overflow: 'hidden',
    borderWidth: 1,
    borderColor: Colors.Gray80,
  },
  phone: { height: 360, aspectRatio: 375 / 667, borderRadius: corners.panel },
  window: { width: 420, aspectRatio: 3 / 2, borderRadius: corners.button },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    minHeight: 44,
    paddingHorizontal: space.sm,
    borderRadius: corners.button,
  },
  lit: { backgroundColor: Colors.Gray97 },
});
