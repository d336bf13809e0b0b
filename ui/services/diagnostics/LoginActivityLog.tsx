/*
 * Shows the log read-only in a modal and mails a copy of the whole file. Display and sending are
 * separate: the text comes through useLogText, while the mail button copies the file itself and
 * then opens the mail dialog on the copy. Sending therefore works even while the text is loading
 * or could not be read into view. There is no warning step here.
 */
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import { textsOf } from '../../i18n';
import {
  DoneButton,
  HalcyonText,
  HeaderTextButton,
  host,
  KitModal,
  showAlert,
  space,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { useLogText } from './ActivityLog';
import { useEditedLogFilePath, useLogFilePath, usePresentEmailActivityLogDialog } from './logFiles';

const logger = createLogger('settings');
const text = textsOf('Settings');

/**
 * Takes just the text from useLogText and leaves the setter, so nothing can be edited. After a
 * failed read the spinner stays, with the alert raised by the hook.
 */
function EmbeddedActivityLog() {
  const { list, primaryColor, textColor } = useTheme();
  const [log] = useLogText();
  if (log === undefined)
    return (
      <View style={styles.wait}>
        <ActivityIndicator size="large" color={list.subtitleColor} />
      </View>
    );
  return (
    <ScrollView contentContainerStyle={{ padding: space.lg }}>
      <HalcyonText selectable selectionColor={primaryColor} look="detail" style={{ color: textColor }}>
        {log}
      </HalcyonText>
    </ScrollView>
  );
}

/** For those who can't sign in: the log, to be read and sent. */
export function LoginActivityLog({ onDone }: { onDone(): void }) {
  const { bgPrimaryColor } = useTheme();
  // The content pads itself at the top and bottom to keep the bar and the text clear of the
  // screen's cut-outs.
  const insets = useSafeAreaInsets();
  // Source and copy are both chosen by the tracing preference, so a trace is copied to trace.log
  // and the ordinary log to its own name.
  const path = useLogFilePath();
  const copy = useEditedLogFilePath();
  const present = usePresentEmailActivityLogDialog();
  // The copy has to be finished before the dialog opens, since present sends the file at the
  // copy's path. If copying fails, the person gets an alert and no dialog.
  const mail = async () => {
    try {
      await host().files.copy(path, copy);
    } catch (error) {
      logger.error('Failed to save the log:', copy, error);
      return showAlert(text('failedToSaveActivityLogMessage'));
    }
    await present();
  };
  return (
    <KitModal animationType="slide" accessibilityLabel={text('activityLogTitle')} onRequestClose={onDone}>
      <View
        style={{
          flex: 1,
          backgroundColor: bgPrimaryColor,
          paddingTop: insets.top,
          paddingBottom: insets.bottom,
        }}
      >
        <View style={styles.bar}>
          <HeaderTextButton onPress={() => void mail()}>
            {text('emailActivityLogButtonLabel')}
          </HeaderTextButton>
          <DoneButton onPress={onDone} />
        </View>
        <EmbeddedActivityLog />
      </View>
    </KitModal>
  );
}

const styles = StyleSheet.create({
  wait: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  bar: { minHeight: 44, flexDirection: 'row', justifyContent: 'flex-end', alignItems: 'center' },
});
