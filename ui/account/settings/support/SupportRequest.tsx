/*
 * Takes a subject and a description and files them as a support ticket. The text lives in the form
 * from useWrittenForm, and the button in the bar calls submit. That either sends at once or, when
 * the log goes along and the warning is still wanted, first opens the modal, whose onContinue is
 * the same send. After success the form is forgotten and the screen left; after an error both stay
 * for another try.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { logFilename } from '../../../app/shell/configuration';
import { useBar } from '../../../app/shell/useBar';
import { getClientVersion, gql, UserPreferenceKeys, useUserPreferences, useWrittenForm } from '../../../data';
import {
  ActivityIndicatorOverlayBox,
  HalcyonText,
  HalcyonTextInput,
  HeaderTextButton,
  host,
  looks,
  SettingsRow,
  showAlert,
  space,
  useNavigation,
  useTheme,
  useWork,
} from '../../../kit';
import { ActivityLogWarningModal } from '../../../services/diagnostics/ActivityLogWarningModal';
import { text } from '../texts';

const logger = createLogger('settings');
const SUBJECT_LENGTH = 100;
/**
 * Limits the description field and is also where the count of characters left begins.
 */
const ISSUE_LENGTH = 3000;
/**
 * Defined outside the component, so each render passes the same object to the form.
 */
const nothing = { subject: '', issue: '' };
const { SupportTicketShowEmailWarningDialog } = UserPreferenceKeys;

/**
 * Only the subject and the body are required. The other variables are nullable, so the log can be
 * left out entirely.
 */
const fileSupportTicketMutation = gql(`
  mutation ($subject: String!, $body: String!, $logUri: String, $applicationVersion: String, $deviceInfo: String) {
    fileSupportTicket(subject: $subject, body: $body, logUri: $logUri, applicationVersion: $applicationVersion, deviceInfo: $deviceInfo) {
      success
    }
  }
`);

/** A message to those who can help, with the log if the person wants that. */
export const SupportRequest: Screen = () => {
  const navigation = useNavigation<'SupportRequest'>();
  const { bgPrimaryColor, textColor, list } = useTheme();
  const userPrefs = useUserPreferences();
  const { written, change, forget, isReady } = useWrittenForm('support request', nothing);
  const { subject, issue } = written;
  // Off at first: the log is sent only if the person switches it on.
  const [hasLog, setHasLog] = useState(false);
  const [isWarning, setIsWarning] = useState(false);
  // Blanks don't count. A subject of three spaces is empty after trimming and keeps the button
  // disabled.
  const isComplete = subject.trim() !== '' && issue.trim() !== '';

  const [send, isBusy] = useWork(async () => {
    // The modal may have started this, so it is closed before the work begins. After a direct
    // submit the value is false already.
    setIsWarning(false);
    const { documentsDir } = host().files;
    const { brand, model } = host().device;
    try {
      // The spread at the end adds logUri only when hasLog is true; spreading false adds no
      // property at all.
      await fileSupportTicketMutation.execute({
        subject: subject.trim(),
        body: issue.trim(),
        applicationVersion: getClientVersion(),
        deviceInfo: `${brand} ${model}`,
        ...(hasLog && { logUri: `${documentsDir}/${logFilename}` }),
      });
    } catch (error) {
      // The return below skips forgetting and leaving, so the text is still there after the alert.
      logger.error('The support request could not be sent', error);
      return showAlert(text('supportRequestFailAlertTitle'), text('supportRequestFailAlertMessage'));
    }
    // Reached only if the request didn't throw; forgetting any earlier would lose the text on a
    // failure. The alert can still quote the subject, because this closure holds the value from
    // its render.
    forget();
    navigation.pop();
    showAlert(
      text('supportRequestAlertTitle'),
      text('supportRequestAlertMessage', { TICKET_TITLE: subject.trim() }),
    );
  });
  const disableSubmit = !isComplete || isBusy;
  const submit = () => {
    // Repeats the disabled state of the button, so a call while the form is incomplete or being
    // sent has no effect.
    if (disableSubmit) return;
    // Without the log there is nothing to warn about. The modal receives the same preference key,
    // which decides whether the warning is still shown.
    if (hasLog && userPrefs.safeBooleanFor(SupportTicketShowEmailWarningDialog)) setIsWarning(true);
    else send();
  };
  useBar({
    title: text('supportRequestHeaderTitle'),
    buttons: (
      <HeaderTextButton isBold disabled={disableSubmit} onPress={submit}>
        {text('submitSupportRequestButtonLabel')}
      </HeaderTextButton>
    ),
  });

  const label = [styles.label, { color: list.subtitleColor }];
  const section = [styles.section, { borderBottomColor: list.headerDividerColor }];
  // Counts the untrimmed text, as maxLength does: 2990 characters leave 10. The number is passed
  // twice below, once to be shown and once for the plural.
  const left = ISSUE_LENGTH - issue.length;
  // Must come after all the hooks, because React needs them in the same order on each render.
  // Until the form is ready no field is drawn, so nothing can be typed into it too early.
  if (!isReady) return null;
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={{ margin: space.lg }}>
        <View style={section}>
          <HalcyonText style={label}>{text('subjectLabel')}</HalcyonText>
          <HalcyonTextInput
            autoFocus
            accessibilityLabel={text('subjectLabel')}
            placeholder={text('subjectHint')}
            placeholderTextColor={list.subtitleColor}
            maxLength={SUBJECT_LENGTH}
            value={subject}
            onChangeText={(typed) => change({ subject: typed })}
            style={[styles.field, { color: textColor }]}
          />
        </View>
        <View style={section}>
          <HalcyonText style={label}>
            {text('issueLabel') + text('characterLimitLabel', { CHAR_COUNT: left, CHAR_COUNT_PLURAL: left })}
          </HalcyonText>
          <HalcyonTextInput
            multiline
            accessibilityLabel={text('issueLabel')}
            placeholder={text('issueHint')}
            placeholderTextColor={list.subtitleColor}
            maxLength={ISSUE_LENGTH}
            value={issue}
            onChangeText={(typed) => change({ issue: typed })}
            textAlignVertical="top"
            style={[styles.field, styles.issue, { color: textColor }]}
          />
        </View>
        <View style={styles.log}>
          <SettingsRow
            text={text('activityLogOptionText')}
            subText={text('activityLogHint')}
            isSwitch
            isSwitchSelected={hasLog}
            showDividerBelow={false}
            onPress={() => setHasLog(!hasLog)}
          />
        </View>
      </ScrollView>
      <ActivityIndicatorOverlayBox visible={isBusy} modalBehavior={false} />
      <ActivityLogWarningModal
        visible={isWarning}
        onCancel={() => setIsWarning(false)}
        onContinue={send}
        shouldShowAgainPreferenceKey={SupportTicketShowEmailWarningDialog}
      />
    </View>
  );
};

const styles = StyleSheet.create({
  section: { borderBottomWidth: 1, marginBottom: space.lg },
  label: { ...looks.detail },
  field: { ...looks.body, paddingVertical: space.md },
  issue: { minHeight: 160 },
  // The row brings the margins of a list.
  log: { marginHorizontal: -space.lg },
});
