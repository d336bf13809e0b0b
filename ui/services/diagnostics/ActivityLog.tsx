/*
 * Loads the log into an editable field and sends the edited text by e-mail. useLogText reads the
 * file into state, the field changes that state, and send writes it to a separate copy before the
 * mail dialog is opened on that copy. A preference decides whether a warning comes between the
 * header button and sending. Reading and writing failures are logged and shown as alerts.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { UserPreferenceKeys, useUserPreferences } from '../../data';
import { textsOf } from '../../i18n';
import {
  HalcyonTextInput,
  HeaderTextButton,
  host,
  looks,
  showAlert,
  space,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { ActivityLogWarningModal } from './ActivityLogWarningModal';
import { useEditedLogFilePath, useLogFilePath, usePresentEmailActivityLogDialog } from './logFiles';

const logger = createLogger('settings');
const text = textsOf('Settings');
const { ActivityLogShowEmailWarningDialog } = UserPreferenceKeys;

/** Nothing until it is there, and for good when it can't be read. */
export function useLogText(): [string | undefined, (value: string) => void] {
  // The path depends on whether tracing is on, so it can change while the screen is open, and the
  // effect then reads again.
  const path = useLogFilePath();
  const [log, setLog] = useState<string>();
  useEffect(() => {
    // Belongs to one run of the effect. After an unmount or a change of path, a read that finishes
    // late neither sets the text nor raises an alert; its failure is still logged.
    let isCurrent = true;
    host()
      .files.readText(path)
      .then(
        (read) => isCurrent && setLog((known) => known ?? read),
        (error) => {
          logger.error('Failed to open the log:', path, error);
          if (isCurrent) showAlert(text('failedToLoadActivityLogMessage'));
        },
      );
    return () => {
      isCurrent = false;
    };
  }, [path]);
  // The setter goes out too, so that the editor can write to the same state the file was read
  // into. Since a finished read fills in only a missing text, edits survive a second read, and so
  // does a log emptied to ''.
  return [log, setLog];
}

/** The app's own log. Lines can be taken out before it is sent; the file itself stays as it is. */
export const ActivityLog: Screen = () => {
  const { bgPrimaryColor, primaryColor, textColor, list } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const userPrefs = useUserPreferences();
  // Undefined means not loaded and shows the spinner; an empty string counts as loaded and can be
  // edited and sent.
  const [log, setLog] = useLogText();
  const [isWarning, setIsWarning] = useState(false);
  // Must name the same file that present sends. Both come from useEditedLogFilePath, so they
  // follow the tracing preference together.
  const copy = useEditedLogFilePath();
  const present = usePresentEmailActivityLogDialog();

  // Order matters: the old copy is removed, the edited text written, and only then is the dialog
  // opened. A failed write returns early, so an incomplete copy is not offered for sending.
  const send = async () => {
    // Closes the warning first, as this also runs from its continue button; without a warning it
    // changes nothing.
    setIsWarning(false);
    // The header button is there while the log still loads, so a press may come before there is
    // any text.
    if (log === undefined) return;
    try {
      // A failed removal is ignored, since on a first send there may be no earlier copy; a real
      // problem with the file shows up in the write.
      await host()
        .files.unlink(copy)
        .catch(() => {});
      await host().files.write(copy, log);
    } catch (error) {
      logger.error('Failed to save the log:', copy, error);
      return showAlert(text('failedToSaveActivityLogMessage'));
    }
    await present();
  };
  // When the preference is true, sending waits for the modal's onContinue; otherwise it starts at
  // once.
  const askAndSend = () => {
    if (userPrefs.safeBooleanFor(ActivityLogShowEmailWarningDialog)) setIsWarning(true);
    else void send();
  };
  useBar({
    title: text('activityLogTitle'),
    buttons: <HeaderTextButton onPress={askAndSend}>{text('emailActivityLogButtonLabel')}</HeaderTextButton>,
  });

  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingBottom: bottom }}>
      {log === undefined ? (
        <View style={styles.wait}>
          <ActivityIndicator size="large" color={list.subtitleColor} />
        </View>
      ) : (
        <HalcyonTextInput
          multiline
          autoCorrect={false}
          spellCheck={false}
          accessibilityLabel={text('activityLogTitle')}
          selectionColor={primaryColor}
          textAlignVertical="top"
          value={log}
          onChangeText={setLog}
          style={[styles.log, { color: textColor }]}
        />
      )}
      <ActivityLogWarningModal
        visible={isWarning}
        onCancel={() => setIsWarning(false)}
        onContinue={() => void send()}
        shouldShowAgainPreferenceKey={ActivityLogShowEmailWarningDialog}
      />
    </View>
  );
};

const styles = StyleSheet.create({
  wait: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  log: { ...looks.detail, flex: 1, padding: space.lg },
});
