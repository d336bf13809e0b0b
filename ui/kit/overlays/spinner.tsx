import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { isAndroid } from '../host';
import { HalcyonText } from '../text';
import { useTheme } from '../theme/ThemeProvider';
import { hideToast, showToast } from './toasts';

function Spinner({ text }: { text?: string }) {
  const { spinnerColor, primaryColor } = useTheme();
  return (
    <View style={styles.cover} role="progressbar" accessibilityLabel={text}>
      <ActivityIndicator size="large" color={isAndroid() ? spinnerColor : undefined} />
      {text ? <HalcyonText style={[styles.text, { color: primaryColor }]}>{text}</HalcyonText> : null}
    </View>
  );
}

/** Shows that something longer runs. Each call needs a `hideSpinner` of its own. */
export const showSpinner = (text?: string): void =>
  showToast({ data: <Spinner text={text} />, position: 'over' });
export const hideSpinner = (): void => hideToast({ position: 'over' });

const styles = StyleSheet.create({
  cover: {
    ...StyleSheet.absoluteFill,
    justifyContent: 'center',
    alignItems: 'center',
    gap: 12,
    zIndex: 2,
    pointerEvents: 'none',
  },
  text: { fontSize: 14, width: '100%', textAlign: 'center' },
});
