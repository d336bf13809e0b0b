/*
 * Starts the app for one widget command and then hands over to CommandManager. Two conditions must
 * both be met first: initAppVellora has resolved, and the app status has been 'active' at some
 * moment. Until then a ring is drawn, and a failure puts FatalError in place of either. Answers
 * leave through finish, which a failed start uses directly and CommandManager receives as
 * onFinishAction.
 */
import { useCallback, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { logger } from '../../../core/logger';
import type { StartProperties } from '../../../host/types';
import { useLatch } from '../../base/useLatch';
import { useAppStatus } from '../../data';
import { CircularProgressBar, host } from '../../kit';
import { FatalError } from '../shell/Splash';
import { initAppVellora } from '../start';
import { CommandManager } from './CommandManager';
import { CommandReturnCode } from './commands';

/** The root of what a widget on the home screen asks for, without opening the app. */
export function ActionApp(properties: StartProperties) {
  return <ActionAppImpl {...properties} />;
}

function ActionAppImpl(properties: StartProperties) {
  const [isInitialized, setIsInitialized] = useState(false);
  const [failure, setFailure] = useState<unknown>();
  // The latch keeps CommandManager mounted when the app later leaves the foreground. Without it
  // the action would be unmounted and would begin again on return.
  const wasInForeground = useLatch(useAppStatus() === 'active');
  const finish = useCallback((code: CommandReturnCode, text: string) => {
    host().widgetHelper?.finishActivityWithResult(code, text);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: one start for each command
  useEffect(() => {
    if (host().os !== 'android') {
      setFailure('Actions are not implemented for iOS yet');
      return;
    }
    // The cleanup clears this flag, so a start that settles after the command has changed or the
    // component has gone neither sets state nor sends an answer.
    let isCurrent = true;
    initAppVellora(properties).then(
      () => isCurrent && setIsInitialized(true),
      (error: unknown) => {
        if (!isCurrent) return;
        logger.error('Error initializing:', error);
        setFailure(error);
        // The widget gets a fixed text; the error itself goes to the log and to FatalError.
        finish(CommandReturnCode.ERROR, JSON.stringify({ error: 'App initializing error' }));
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [properties.command, finish]);

  if (failure !== undefined) return <FatalError error={failure} />;
  if (isInitialized && wasInForeground) return <CommandManager {...properties} onFinishAction={finish} />;
  return (
    <View style={styles.waiting}>
      <View style={styles.ring}>
        <CircularProgressBar
          progress={1}
          size={88}
          strokeWidth={10.5}
          showBackCircle
          backCircleRotationSpeed={14_000}
          backCircleDashArray="0 4.2"
          backCircleStrokeWidth={5.2}
        />
      </View>
    </View>
  );
}
const styles = StyleSheet.create({
  waiting: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  ring: { top: 4, start: -9 },
});
