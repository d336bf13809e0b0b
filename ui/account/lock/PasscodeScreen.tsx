/*
 * Draws the keypad with its title and a row of dots, and feeds digits from the on-screen keys and
 * from a hardware keyboard into one `press`. `usePasscodeEntry` takes them and gives back the
 * step, the digits so far and a failure, from which the pad chooses its title, fills its dots and
 * turns red. A biometric prompt runs beside it and ends in the same callback as the passcode:
 * `onDone`, or else passing the lock through `PasscodeContext`. The exported component just
 * settles the theme around the pad.
 */
import { Delete, FingerprintPattern } from 'lucide-react-native';
import { type ReactNode, useContext, useEffect, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { LogoImage } from '../../app/shell/Splash';
import { I18NTable, type TextKey, textsOf, translate } from '../../i18n';
import {
  balanced,
  barFontScale,
  corners,
  GrowingIcons,
  HalcyonText,
  icon,
  looks,
  navBarHeightDefaultAndroid,
  space,
  type ThemeName,
  ThemeProvider,
  useLatest,
  useSafeAreaInsets,
  useTheme,
  useWork,
} from '../../kit';
import { BioApi, type BiometricError, localizedBiometricError } from './biometrics';
import { PasscodeButton } from './PasscodeButton';
import { PasscodeAction, PasscodeContext, PasscodeLoginState } from './PasscodeContext';
import { usePasscodeEntry } from './usePasscodeEntry';

const text = textsOf('Pinlock');
const DeleteIcon = icon(Delete);
const FingerprintIcon = icon(FingerprintPattern);

const HEAD_TOP = 128;
const DIGIT_SIZE = 30;

/**
 * The two mismatch steps have no entry here, since the pad words them itself as a problem with the
 * number of tries. A step without an entry gives no title.
 */
const titles: Partial<Record<PasscodeAction, TextKey<'Pinlock'>>> = {
  [PasscodeAction.Enter]: 'pinlockEnterPasscode',
  [PasscodeAction.EnterOld]: 'pinlockEnterOldPasscode',
  [PasscodeAction.EnterNew]: 'pinlockEnterNewPasscode',
  [PasscodeAction.Reenter]: 'pinlockReenterPasscode',
  [PasscodeAction.ReenterNew]: 'pinlockReenterNewPasscode',
  [PasscodeAction.LogIn]: 'pinlockEnterYourPasscode',
};
const passcodeScreenTitle = (step: PasscodeAction): string | undefined => titles[step] && text(titles[step]);

export interface PasscodeScreenProps {
  /** Offers the fingerprint or face as well. */
  useBiometrics?: boolean;
  /**
   * The step the entry begins with; `usePasscodeEntry` moves on from there.
   */
  initialAction: PasscodeAction;
  /** The device shows it by itself, without the app. */
  isNative?: boolean;
  /**
   * Wins over `theme` when both are given.
   */
  forceDarkMode?: boolean;
  theme?: ThemeName;
  /** Called after the last step. Without it, the lock is passed. */
  onDone?: () => void;
  /** Lies within a screen that has a bar of its own. */
  isEmbedded?: boolean;
}
/**
 * The provider has to lie outside the pad, because the pad itself calls `useTheme` and would
 * otherwise read the colours of the surrounding theme.
 */
export function PasscodeScreen({ forceDarkMode, theme, ...props }: PasscodeScreenProps) {
  const screen = <PasscodePad {...props} />;
  const forced = forceDarkMode ? 'Dark' : theme;
  return forced ? <ThemeProvider themeName={forced}>{screen}</ThemeProvider> : screen;
}

/** The person's own finger or face opens the lock; a failure leaves the keys. */
function useBiometricPrompt(isOffered: boolean, onPassed: () => void) {
  const [failure, setFailure] = useState<string>();
  // `pass` is a new function on every render, and a prompt can outlast many renders, so the
  // callback is looked up when the answer comes.
  const passed = useLatest(onPassed);
  const [ask] = useWork(async () => {
    setFailure(undefined);
    try {
      // An answer of false does nothing at all: no message appears, and the keys stay ready.
      if (await BioApi.authenticate(text('pinlockUnlockQuilldex'))) passed.current();
    } catch (error) {
      // A known error that isn't for showing, such as the person's own cancelling, ends the prompt
      // quietly.
      const { message, displayable } = localizedBiometricError(error as BiometricError);
      if (displayable) setFailure(message);
    }
  });
  // Reading `ask` through this keeps it out of the effect's dependencies. The prompt then opens by
  // itself when it is first offered, and not again because a render made a new `ask`.
  const latest = useLatest(ask);
  useEffect(() => {
    if (isOffered) latest.current();
  }, [isOffered, latest]);
  return { failure, ask };
}

function PasscodePad({
  useBiometrics = false,
  initialAction,
  onDone,
  isEmbedded = false,
}: PasscodeScreenProps) {
  const { bgPrimaryColor, textColor, primaryColor, errorColor, list } = useTheme();
  const insets = useSafeAreaInsets();
  const { width, height } = useWindowDimensions();
  const context = useContext(PasscodeContext);
  // The reset isn't waited for, so the lock goes away at once.
  const pass = () => {
    void context.resetRemainingTries();
    context.setLoginState(PasscodeLoginState.HidePasscode);
  };
  const { step, digits, length, failure, press } = usePasscodeEntry(initialAction, onDone ?? pass);
  const biometrics = useBiometricPrompt(useBiometrics, onDone ?? pass);
  // While the app is locked, only the lock gets keys.
  const latestPress = useLatest(isEmbedded && !context.isAuthorized ? () => {} : press);
  // Registered once for the life of the pad; the handler finds the current `press` through
  // `latestPress`.
  useEffect(() => {
    const type = (event: KeyboardEvent) => {
      const { key, code, repeat, ctrlKey, metaKey, altKey } = event;
      // Shortcuts keep their usual effect and enter no digit.
      if (ctrlKey || metaKey || altKey) return;
      // Otherwise the next field would get this key, as something that was typed ahead.
      const isTyped = key === 'Backspace' || (key.length === 1 && key !== ' ');
      // Space and Enter keep their default action, so that a focused key can still be pressed with
      // them.
      if (isTyped && !(event.target as Element).matches('input')) event.preventDefault();
      // This comes after `preventDefault`, so a key held down is swallowed throughout but counts
      // once.
      if (repeat) return;
      // Keyboards of other scripts have digits of their own.
      const digit = /^\p{Nd}$/u.test(key) ? /\d$/.exec(code + key.replace(/\D/, ''))?.[0] : undefined;
      // The last digit of `code` and `key` together counts. An Arabic ٣ on the key Digit3 is cut
      // from `key`, which leaves "Digit3" and so 3; a plain 5 on KeyT makes "KeyT5" and so 5. The
      // text "0" is truthy, so zero gets through as well.
      if (digit) latestPress.current(digit);
      else if (key === 'Backspace') latestPress.current('delete');
    };
    // The lock's window stops all keys from leaving it, so catch them before that.
    addEventListener('keydown', type, true);
    // The capture flag has to match the one above, or the listener would stay behind.
    return () => removeEventListener('keydown', type, true);
  }, [latestPress]);

  // The mismatch steps come first. A failure shows while no digit is entered, so the first digit
  // typed wipes it; one from the passcode goes before one from biometrics.
  const problem =
    step === PasscodeAction.ShowMismatch
      ? text('pinlockPasscodeMismatch')
      : step === PasscodeAction.ShowCountdownMismatch
        ? text('pinlockIncorrect', { N: context.remainingTries })
        : digits === '' && (failure ?? biometrics.failure);
  const isWrong = Boolean(problem);
  const round = (isHeld: boolean) => ({
    backgroundColor: isHeld ? list.dividerColor : list.highlightColor,
  });
  // What is left for the pad once the bar of the surrounding screen is taken off.
  const room = height - (isEmbedded ? navBarHeightDefaultAndroid : 0);
  const isLow = room < 720;
  // A phone on its side, say 800 by 360, has little height and more width than height, so the head
  // moves beside the keys. A small upright window of 320 by 480 keeps them stacked.
  const isWide = room < 500 && width > room;
  const digitKey = (digit: string) => {
    const face = (isHeld: boolean) => (
      <View style={[styles.face, styles.round, round(isHeld)]}>
        <HalcyonText maxFontSizeMultiplier={barFontScale} style={[styles.digit, { color: textColor }]}>
          {digit}
        </HalcyonText>
      </View>
    );
    return (
      <PasscodeButton
        key={digit}
        padkey={digit}
        isClose={isWide}
        image={face(false)}
        imagePressed={face(true)}
        onPress={press}
      />
    );
  };
  // An icon has no text to be named by, hence the label. Delete shares `press` with the digits,
  // and its padkey is the same word that Backspace sends.
  const iconKey = (padkey: string, label: string, image: ReactNode, onPress: (key: string) => void) => (
    <PasscodeButton
      padkey={padkey}
      isClose={isWide}
      label={label}
      image={<View style={styles.face}>{image}</View>}
      imagePressed={<View style={[styles.face, styles.round, round(true)]}>{image}</View>}
      onPress={onPress}
    />
  );
  return (
    <ScrollView
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={[
        styles.screen,
        isWide && styles.wide,
        { paddingBottom: insets.bottom + (isLow ? space.sm : space.xxxl) },
        !isEmbedded && { paddingTop: insets.top },
      ]}
    >
      <View style={[styles.head, (isLow || isEmbedded) && styles.lowHead]}>
        {isLow || isEmbedded ? null : <LogoImage size={56} />}
        <HalcyonText
          role={isWrong ? 'alert' : 'heading'}
          maxFontSizeMultiplier={barFontScale}
          style={[styles.title, isWrong && styles.wrong, { color: isWrong ? errorColor : textColor }]}
        >
          {problem || passcodeScreenTitle(step)}
        </HalcyonText>
        <View aria-hidden style={styles.dots}>
          {Array.from({ length }, (_, i) => (
            <View
              // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
              key={i}
              style={[
                styles.dot,
                { borderColor: isWrong ? errorColor : list.subtitleColor },
                i < digits.length && { borderColor: primaryColor, backgroundColor: primaryColor },
              ]}
            />
          ))}
        </View>
      </View>
      <View style={styles.keys}>
        <GrowingIcons most={barFontScale}>
          {['1', '2', '3', '4', '5', '6', '7', '8', '9'].map(digitKey)}
          {useBiometrics ? (
            iconKey('biometrics', text('pinlockUnlockQuilldex'), <FingerprintIcon />, biometrics.ask)
          ) : (
            <View style={styles.gap} />
          )}
          {digitKey('0')}
          {iconKey('delete', translate(I18NTable.Alert, 'alertDeleteButtonTitle'), <DeleteIcon />, press)}
        </GrowingIcons>
      </View>
    </ScrollView>
  );
}

/**
 * `keys` is three times as wide as `gap`, 324 to 108. Without biometrics the gap fills the first
 * third of the last row and keeps the 0 in the middle column.
 */
const styles = StyleSheet.create({
  screen: { flexGrow: 1, alignItems: 'center', justifyContent: 'space-between' },
  wide: { flexDirection: 'row', justifyContent: 'space-evenly' },
  head: { alignItems: 'center', paddingTop: HEAD_TOP, paddingHorizontal: space.lg, flexShrink: 1 },
  lowHead: { paddingTop: space.sm },
  title: { ...looks.title, ...balanced, marginTop: space.xl },
  // As high as the title, so that nothing moves when it appears.
  wrong: { fontSize: looks.heading.fontSize },
  dots: { flexDirection: 'row', gap: space.lg, marginTop: space.xl },
  dot: { width: 12, height: 12, borderRadius: corners.round, borderWidth: 1.5 },
  // Keypads count from left to right in every language.
  keys: { width: 324, flexDirection: 'row', flexWrap: 'wrap', direction: 'ltr' },
  gap: { width: 108 },
  face: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  round: { borderRadius: corners.round },
  digit: { fontSize: DIGIT_SIZE, lineHeight: DIGIT_SIZE * 1.25 },
});
