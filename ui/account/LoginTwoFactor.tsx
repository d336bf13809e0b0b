import { type RefObject, useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { withWesternDigits } from '../../core/digits';
import { AuthError, causeOf } from '../../core/errors';
import { I18NTable, translate } from '../i18n';
import {
  ActivityIndicatorOverlayBox,
  CancelButton,
  HalcyonText,
  looks,
  showAlert,
  space,
  useBackHandler,
  useLatest,
  useSafeAreaInsets,
  useTheme,
  useTraitCollection,
  useWork,
} from '../kit';
import { alertNoConnection, isUnreachable } from './alerts';
import { forgetPages, hasSignedIn } from './attempt';
import { loginTwoFactorMutation } from './documents';
import { columnWidth, LoginField, LoginHeaderBar, MainButton, TextLink } from './fields';
import { logger, useLogLifecycleEffect } from './logger';
import { TwoFactorHelp } from './TwoFactorHelp';
import { text } from './texts';

interface Props {
  /** The host of the service, with its scheme. */
  serviceHost: string;
  secondFactorTempToken: string;
  /** Where the code was sent, such as the end of a phone number. */
  secondFactorDeliveryHint?: string;
  /** Leaves the step when the code was right. */
  onClose(): void;
  onLoginSuccessful(): void;
  /** The user gives up the second factor, or has to begin anew. */
  onCancel(): void;
  /** The bar of the surrounding screen calls this instead of leaving the screen. */
  cancelStep?: RefObject<(() => void) | undefined> | undefined;
  isAddingNewAccount: boolean;
}

/** Asks for the code that completes a sign-in. */
export function LoginTwoFactor({
  serviceHost,
  secondFactorTempToken,
  secondFactorDeliveryHint,
  onClose,
  onLoginSuccessful,
  onCancel,
  cancelStep,
  isAddingNewAccount,
}: Props) {
  useLogLifecycleEffect('LoginTwoFactor');
  const { bgPrimaryColor, authentication } = useTheme();
  const insets = useSafeAreaInsets();
  const { isVerticalSizeCompact } = useTraitCollection();
  const [code, setCode] = useState('');
  const [isHelpVisible, setIsHelpVisible] = useState(false);
  /** Set once the help was read, which also offers longer codes. */
  const [isVerificationCode, setIsVerificationCode] = useState(false);
  useBackHandler(true, () => {
    if (!isBusy) onCancel();
  });
  const cancel = useLatest(onCancel);
  useEffect(() => {
    if (!cancelStep) return;
    cancelStep.current = () => cancel.current();
    return () => {
      cancelStep.current = undefined;
    };
  }, [cancelStep, cancel]);

  const [submit, isBusy] = useWork(async () => {
    try {
      await forgetPages();
      const answer = await loginTwoFactorMutation.execute({
        serviceHost,
        oneTimeCode: withWesternDigits(code),
        secondFactorTempToken,
      });
      if (await hasSignedIn(answer)) {
        onClose();
        return onLoginSuccessful();
      }
      showIncorrectCode();
    } catch (error) {
      logger.error('ERROR:', error);
      const cause = causeOf(error);
      if (isUnreachable(error)) alertNoConnection();
      else if (cause instanceof AuthError && cause.parameter === 'authenticationToken') {
        // After too much time or too many wrong codes, the user has to begin anew.
        onCancel();
        showAlert(text('genericLoginErrorTitle'), text('sessionExpiredLoginErrorMessage'));
      } else showIncorrectCode();
    }
  });

  const longest = isVerificationCode ? 19 : 6;
  const instruction = isVerificationCode
    ? text('enterVerificationCode')
    : secondFactorDeliveryHint === undefined
      ? text('twoFactorInstructions')
      : text('twoFactorTextInstructions', { PHONE_NUMBER: secondFactorDeliveryHint });
  return (
    <View style={[styles.screen, { backgroundColor: bgPrimaryColor, paddingTop: insets.top }]}>
      <LoginHeaderBar
        title={text('twoFactorTitle')}
        left={isAddingNewAccount ? null : <CancelButton onPress={onCancel} />}
      />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={[styles.page, { paddingBottom: insets.bottom + 24 }]}
      >
        <View style={styles.form}>
          {isVerticalSizeCompact ? null : (
            <HalcyonText style={[styles.instruction, { color: authentication.headerTextColor }]}>
              {instruction}
            </HalcyonText>
          )}
          <LoginField
            autoFocus
            value={code}
            // Codes are shown, and copied, in groups; the browser's own limit would count the blanks.
            onChangeText={(typed) => setCode(typed.replace(/\s/g, '').slice(0, longest))}
            placeholder={text(isVerificationCode ? 'verificationCode' : 'twoFactorInputFieldPlaceholder')}
            keyboardType="number-pad"
            autoComplete="one-time-code"
            returnKeyType="done"
            editable={!isBusy}
          />
          <MainButton label={text('confirmButton')} disabled={code.length < 6} onPress={submit} />
          <View style={styles.help}>
            <TextLink label={text('needVerificationCodeHelp')} onPress={() => setIsHelpVisible(true)} />
          </View>
        </View>
      </ScrollView>
      <ActivityIndicatorOverlayBox visible={isBusy} text={text('loggingIn')} modalBehavior={false} />
      <TwoFactorHelp
        visible={isHelpVisible}
        serviceHost={serviceHost}
        secondFactorTempToken={secondFactorTempToken}
        onClose={() => {
          setIsHelpVisible(false);
          setIsVerificationCode(true);
        }}
      />
    </View>
  );
}

const showIncorrectCode = () => showAlert(translate(I18NTable.Alert, 'error'), text('incorrectCode'));

const styles = StyleSheet.create({
  screen: { flex: 1 },
  page: { flexGrow: 1, alignItems: 'center', paddingHorizontal: space.xl, paddingTop: space.xl },
  form: { width: '100%', maxWidth: columnWidth },
  help: { marginTop: space.sm },
  instruction: { ...looks.body, marginBottom: space.lg },
});
