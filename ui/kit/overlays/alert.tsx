import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import { host } from '../../base/host';
import { createStore } from '../../base/store';
import { I18NTable, translate } from '../../i18n';
import { barFontScale, useFontScale } from '../environment';
import { FocusHolder } from '../FocusHolder';
import { ModalWindow, openedModals } from '../KitModal';
import { testID, testIDs } from '../testing';
import { HalcyonText } from '../text';
import { corners, fonts, looks, shadows, space, textAlignEnd } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

export interface AlertButton {
  text?: string;
  style?: 'default' | 'cancel' | 'destructive';
  /** For a safe answer that most people want: it stands last, in green, and all others are quiet. */
  isPreferred?: boolean;
  onPress?: () => void;
}
export interface AlertOptions {
  /**
   * With true, a tap beside the alert or a back step closes it. Otherwise only a back step does, and it counts as the answer
   * "cancel". If there is a single answer, it counts as that one, unless this is false.
   */
  cancelable?: boolean;
  onDismiss?: () => void;
  /** The alert closes by itself when this is settled. */
  until?: Promise<unknown>;
}
interface Alert {
  id: number;
  title: string;
  message?: string;
  buttons: readonly AlertButton[];
  options: AlertOptions;
}

const waiting = createStore<readonly Alert[]>([]);
export const isAlertOpen = (): boolean => waiting.get().length > 0;
/** For signing out: whoever uses the device next must not read them. */
export const dropAlerts = (): void => waiting.set([]);
let lastId = 0;

/** Shows a question over everything; one that comes while another is open waits for its turn. */
export function showAlert(
  title: string,
  message?: string,
  buttons: readonly AlertButton[] = [],
  options: AlertOptions = {},
): void {
  const answers = buttons.length ? buttons : [{ text: translate(I18NTable.Alert, 'alertOKButtonTitle') }];
  const shown = { id: ++lastId, title, message, buttons: answers, options };
  waiting.set([...waiting.get(), shown]);
  void options.until?.then(() => waiting.set(waiting.get().filter((alert) => alert !== shown)));
}

/** Says that something needs the network. Shown only once at a time, and closed when the network is back. */
export function showNoConnection(message: string): void {
  if (waiting.get().some((alert) => alert.message === message)) return;
  const until = new Promise<void>((done) => {
    const stop = host().network.onChange((isReachable) => {
      // Before anybody has signed in nothing calls the service, so it isn't known whether the network is back.
      if (isReachable === false) return;
      stop();
      done();
    });
  });
  showAlert(translate(I18NTable.Login, 'noConnection'), message, [], { until });
}

/**
 * A browser opens the choice of apps only shortly after a press. When preparing took longer, this asks for another press.
 */
export function askToShare(title: string, message: string, share: () => void): void {
  showAlert(title, message, [
    { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
    { text: translate(I18NTable.ShareSheet, 'shareSheetTitleAndroid'), onPress: share },
  ]);
}

/** Mounted once, after everything else. */
export function AlertContainer() {
  const [alert] = waiting.use();
  const opened = openedModals.use();
  const window = useWindowDimensions();
  const theme = useTheme();
  const fontScale = useFontScale();
  if (!alert) return null;
  const { title, message, buttons, options } = alert;
  const close = (then?: () => void) => {
    if (waiting.get()[0] !== alert) return;
    waiting.set(waiting.get().slice(1));
    then?.();
  };
  const dismiss = () => options.cancelable && close(options.onDismiss);
  const isSafe = ({ style }: AlertButton) =>
    style === 'cancel' || (options.cancelable === undefined && buttons.length === 1);
  const safe = options.cancelable ? undefined : buttons.find(isSafe);
  const goBack = () => (safe ? close(safe.onPress) : dismiss());
  const messageId = `question-${alert.id}`;
  const letters = buttons.reduce((sum, { text = '' }) => sum + text.length, 0);
  const isLong = buttons.length > 2 || letters * Math.min(fontScale, barFontScale) > 26;
  const preferred = buttons.find(({ isPreferred }) => isPreferred);
  const isQuiet = (button: AlertButton) => (preferred ? button !== preferred : button.style === 'cancel');
  // Side by side, the safe answer always has the same place.
  const ordered = isLong ? buttons : [...buttons].sort((a, b) => Number(isQuiet(b)) - Number(isQuiet(a)));
  return (
    <ModalWindow
      key={opened}
      accessibilityLabel={title || message}
      transparent
      animationType="fade"
      onRequestClose={goBack}
    >
      <Pressable
        aria-hidden
        tabIndex={-1}
        onPress={dismiss}
        style={[StyleSheet.absoluteFill, { backgroundColor: theme.modalBackgroundColor }]}
      />
      <View key={alert.id} style={styles.place}>
        <View
          role="alertdialog"
          accessibilityLabel={title || message}
          aria-describedby={title && message ? messageId : undefined}
          style={[
            styles.card,
            { backgroundColor: theme.alert.backgroundColor, maxHeight: window.height * 0.85 },
          ]}
          {...testID(testIDs.alertId)}
        >
          <FocusHolder />
          <View style={styles.texts}>
            {title ? (
              <HalcyonText
                role="heading"
                style={[fonts.main.semiBold, styles.title, { color: theme.alert.titleColor }]}
              >
                {title}
              </HalcyonText>
            ) : null}
            {message ? (
              <HalcyonText id={messageId} style={[styles.message, { color: theme.alert.messageColor }]}>
                {message}
              </HalcyonText>
            ) : null}
          </View>
          <View style={[styles.buttons, isLong && styles.column]}>
            {ordered.map((button) => (
              <Pressable
                key={button.text}
                role="button"
                onPress={() => close(button.onPress)}
                style={({ pressed }) => [styles.button, pressed && { backgroundColor: theme.highlightColor }]}
              >
                <HalcyonText
                  maxFontSizeMultiplier={barFontScale}
                  style={[
                    fonts.main.semiBold,
                    { ...looks.body, textAlign: textAlignEnd },
                    {
                      color:
                        button.style === 'destructive'
                          ? theme.errorColor
                          : isQuiet(button) && buttons.length > 1
                            ? theme.iconTintColor
                            : theme.primaryColor,
                    },
                  ]}
                >
                  {button.text}
                </HalcyonText>
              </Pressable>
            ))}
          </View>
        </View>
      </View>
    </ModalWindow>
  );
}

const styles = StyleSheet.create({
  place: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space.xl,
    pointerEvents: 'box-none',
  },
  card: {
    width: '100%',
    maxWidth: 340,
    borderRadius: corners.panel,
    overflow: 'hidden',
    ...shadows.high,
  },
  texts: {
    paddingTop: 22,
    paddingHorizontal: space.xl,
    paddingBottom: space.md,
    gap: 10,
    flexShrink: 1,
    overflowY: 'auto' as never,
  },
  title: { ...looks.heading },
  message: { ...looks.body },
  buttons: {
    flexDirection: 'row',
    justifyContent: 'flex-end',
    gap: space.xs,
    paddingHorizontal: space.md,
    paddingBottom: 10,
  },
  column: { flexDirection: 'column', alignItems: 'flex-end' },
  button: {
    minHeight: 44,
    minWidth: 64,
    paddingHorizontal: space.md,
    borderRadius: corners.button,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
