/*
 * Shows a picture that fades in, with one button that asks the device for notification permission
 * and another that declines. Declining opens an alert whose two buttons either end the question or
 * lead into the same request as the first button. Both endings share one flag, so the caller is
 * told a single time, and a refused or failed request ends the question just as a granted one
 * does.
 */
import { useEffect, useRef } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import { recordEvent } from '../../../core/telemetry';
import { textsOf } from '../../i18n';
import { CtaCancelButton, host, showAlert, space, useNativeDriver } from '../../kit';
import { Drawing } from '../drawings/Drawing';
import { ContinueButton } from '../firstRun/PickerList';

const logger = createLogger('onboarding');
const text = textsOf('PersonalizationOnboarding');
const FADE_MS = 600;

interface Props {
  /** What is told when the person wants them, and under which name. */
  label: string;
  /**
   * Recorded when turnOn begins, before the device has given its answer.
   */
  turnOnAction: string;
  /** Called once, whatever the answer was. */
  onAnswered(): void;
}
/** Asks for notifications before the device does. A refusal is answered with what it means. */
export function NotificationsQuestion({ label, turnOnAction, onAnswered }: Props) {
  const opacity = useRef(new Animated.Value(0)).current;
  // A ref changes at once, while state would still read false until the next render, so a second
  // press during the request finds it set and returns.
  const isAnswered = useRef(false);
  useEffect(() => {
    // The delay equals the duration: the picture stays hidden for 600 ms and is fully shown after
    // 1200 ms.
    const run = Animated.timing(opacity, { toValue: 1, duration: FADE_MS, delay: FADE_MS, useNativeDriver });
    run.start();
    return () => run.stop();
  }, [opacity]);
  const record = (action: string, under = label) =>
    recordEvent({ category: 'account', action, label: under });
  const turnOn = async () => {
    if (isAnswered.current) return;
    isAnswered.current = true;
    record(turnOnAction);
    try {
      // Just a grant adds this second event. Any other status falls through to onAnswered.
      if ((await host().permissions.request('notifications')) === 'granted') record('enabled-notifications');
    } catch (error) {
      logger.error('Error requesting notifications', error);
    }
    onAnswered();
  };
  const skip = () => {
    // The alert counts as a view of its own, under a label that keeps it apart from the screen
    // behind it.
    record('view', 'notification-permissions-modal>are-you-sure-modal');
    showAlert(
      text('skipNotificationsAlertTitle'),
      text('skipNotificationsAlertDescription'),
      [
        {
          text: text('skipNotificationsAlertDontTurnOnButton'),
          onPress() {
            if (isAnswered.current) return;
            isAnswered.current = true;
            record('remind-me-later-clicked', 'notification-permissions-modal');
            onAnswered();
          },
        },
        { text: text('skipNotificationsAlertTurnOnButton'), onPress: () => void turnOn() },
      ],
      { cancelable: false },
    );
  };
  return (
    <View style={styles.body}>
      <Animated.View style={[styles.picture, { opacity }]}>
        <Drawing name="notify" width={203} />
      </Animated.View>
      <View style={styles.foot}>
        <ContinueButton onPress={() => void turnOn()}>{text('notificationButton')}</ContinueButton>
        <CtaCancelButton text={text('notificationSkipButton')} onPress={skip} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  body: { flex: 1, justifyContent: 'space-between' },
  picture: { alignItems: 'center', paddingVertical: space.xl },
  foot: { paddingBottom: space.md },
});
