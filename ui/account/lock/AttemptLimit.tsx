/*
 * Tells the person that no tries are left and offers a single button. It keeps no state: its
 * parent does the work behind onConfirm and sets isBusy meanwhile, which puts a spinner in the
 * button's place so that it can't be pressed twice. When isBusy is false again the button is back,
 * and a failed attempt can be repeated.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import { CtaButton, fonts, HalcyonText, looks, space, useTheme } from '../../kit';

/**
 * Bound to the Settings table, so the calls below pass just a key.
 */
const text = textsOf('Settings');

/** Replaces the keys when no tries are left. */
export function AttemptLimit({ isBusy, onConfirm }: { isBusy: boolean; onConfirm(): void }) {
  const { bgPrimaryColor, textColor, list } = useTheme();
  return (
    <View
      role="alertdialog"
      accessibilityLabel={text('passcodeAttemptLimitReachedTitle')}
      style={[styles.screen, { backgroundColor: bgPrimaryColor }]}
    >
      <HalcyonText
        role="heading"
        style={[fonts.main.semiBold, styles.text, looks.heading, { color: textColor }]}
      >
        {text('passcodeAttemptLimitReachedTitle')}
      </HalcyonText>
      <HalcyonText style={[styles.text, { color: list.subtitleColor }]}>
        {text('passcodeAttemptLimitReachedMessage')}
      </HalcyonText>
      {isBusy ? (
        <ActivityIndicator size="large" accessibilityLabel={text('signingOut')} />
      ) : (
        <CtaButton
          text={text('passcodeAttemptLimitReachedButton')}
          onPress={onConfirm}
          style={{ width: 240 }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: space.xxl, gap: space.lg },
  text: { textAlign: 'center', maxWidth: 420 },
});
