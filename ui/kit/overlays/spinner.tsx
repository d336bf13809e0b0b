/*
 * Draws a loading sign over the screens through the toasts' "over" slot, which holds one element
 * at a time and queues the rest. No timer clears it.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { isAndroid } from '../../base/host';
import { I18NTable, translate } from '../../i18n';
import { HalcyonText } from '../text';
import { looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { hideToast, showToast } from './toasts';

/**
 * Without a text, or with an empty one, only the indicator is drawn and the translated label is
 * its name.
 */
function Spinner({ text }: { text?: string }) {
  const { spinnerColor, primaryColor, popup } = useTheme();
  return (
    <View
      style={styles.cover}
      role="progressbar"
      accessibilityLabel={text || translate(I18NTable.Alert, 'Loading')}
    >
      <View style={[styles.block, { backgroundColor: popup.backgroundColor }]}>
        <ActivityIndicator aria-hidden size="large" color={isAndroid() ? spinnerColor : undefined} />
        {text ? <HalcyonText style={[styles.text, { color: primaryColor }]}>{text}</HalcyonText> : null}
      </View>
    </View>
  );
}

/** Shows that something longer runs. Each call needs a `hideSpinner` of its own. */
export const showSpinner = (text?: string): void =>
  showToast({ data: <Spinner text={text} />, position: 'over' });
/**
 * Clears whatever holds the slot, not a certain call's spinner: after two shows, the first hide
 * brings up the second text, the next empties the slot.
 */
export const hideSpinner = (): void => hideToast({ position: 'over' });

/**
 * The cover takes no touches, so what lies beneath still gets them.
 */
const styles = StyleSheet.create({
  cover: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'center',
    alignItems: 'center',
    zIndex: 2,
    pointerEvents: 'none',
  },
  /** Whatever the spinner comes to lie over, it stays readable. */
  block: {
    padding: 18,
    gap: space.md,
    borderRadius: 14,
    alignItems: 'center',
    boxShadow: '0 4px 16px rgba(0, 0, 0, 0.18)',
  },
  text: { ...looks.detail, textAlign: 'center' },
});
