import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { deployment } from '../../protocol/deployment';
import { LogoImage } from '../app/shell/Splash';
import { AuthStateEnum } from '../data';
import {
  fonts,
  HalcyonText,
  looks,
  showAlert,
  space,
  useBackHandler,
  useSafeAreaInsets,
  useTheme,
} from '../kit';
import { alertNoConnection, getAuthErrorAlertParams, isUnreachable } from './alerts';
import { createNewUserSignUpMutation, loginMutation } from './documents';
import { extractEmailAndServiceHostFromInput } from './hostSuffix';
import { LoginEmail } from './LoginEmail';
import { LoginCreateAccount, LoginPassword } from './LoginPassword';
import { LoginTwoFactor } from './LoginTwoFactor';
import { logger } from './logger';
import { requestResetPassword } from './resetPassword';
import { text } from './texts';

/** A name, the same in every language. */
const NAME = 'Quilldex';
/** Below this height, as over an open keyboard, the fields need all the room. */
const LOW = 600;

type Step =
  | { name: 'email' | 'password' | 'create' }
  | { name: 'code'; secondFactorTempToken: string; secondFactorDeliveryHint?: string };

/** From an address to a signed-in account. */
export function SignIn({ onLoginSuccessful }: { onLoginSuccessful?: () => void }) {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const isLow = useWindowDimensions().height < LOW;
  const [step, setStep] = useState<Step>({ name: 'email' });
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [serviceHost, setServiceHost] = useState<string>(deployment.serviceHost);
  const [isBusy, setIsBusy] = useState(false);
  const [isCorrecting, setIsCorrecting] = useState(false);
  const isResetting = useRef(false);

  const goBack = () => {
    if (isBusy) return;
    setPassword('');
    setIsCorrecting(true);
    setStep({ name: 'email' });
  };
  useBackHandler(step.name === 'password' || step.name === 'create', goBack);

  const run = async (work: () => Promise<void>, explain: (error: unknown) => void) => {
    if (isBusy) return;
    setIsBusy(true);
    try {
      await work();
    } catch (error) {
      explain(error);
    } finally {
      setIsBusy(false);
    }
  };
  const account = {
    serviceHost: `https://${serviceHost}`,
    email: extractEmailAndServiceHostFromInput(email).email,
  };

  const resetPassword = async () => {
    if (isResetting.current) return;
    isResetting.current = true;
    await requestResetPassword(serviceHost, email);
    isResetting.current = false;
  };
  const signIn = () => {
    if (!password) return showAlert(text('genericLoginErrorTitle'), text('errorMessageMustEnterPassword'));
    return run(
      async () => {
        const { state, secondFactorTempToken, secondFactorDeliveryHint } = await loginMutation.execute({
          ...account,
          password,
        });
        if (state === AuthStateEnum.Authorized) return onLoginSuccessful?.();
        if (state === AuthStateEnum.NeedTwoFactor && secondFactorTempToken)
          setStep({
            name: 'code',
            secondFactorTempToken,
            ...(secondFactorDeliveryHint !== null && { secondFactorDeliveryHint }),
          });
        else {
          logger.warn('The sign-in was answered with', state);
          const isOld = state === AuthStateEnum.PasswordResetRequired;
          const message = isOld ? 'passwordExpiredErrorMessage' : 'genericLoginErrorContactSupport';
          showAlert(text('genericLoginErrorTitle'), text(message));
        }
      },
      (error) => {
        if (isUnreachable(error)) return alertNoConnection();
        const params = getAuthErrorAlertParams({ error, requestResetPassword: resetPassword });
        showAlert(params.title, params.message, params.buttons);
      },
    );
  };
  const createAccount = () => {
    const explain = (reason: unknown) => {
      if (isUnreachable(reason))
        return showAlert(text('noConnection'), text('errorMessageNoConnectionRegistration'));
      logger.error('Failed to create the account:', reason);
      showAlert(text('genericLoginErrorTitle'), text('genericCreateAccountErrorMessage'));
    };
    return run(async () => {
      const state = await createNewUserSignUpMutation.execute({ ...account, password });
      if (state === AuthStateEnum.Authorized) onLoginSuccessful?.();
      else explain(state);
    }, explain);
  };

  if (step.name === 'code') {
    const { name: _, ...secondFactor } = step;
    return (
      <LoginTwoFactor
        {...secondFactor}
        serviceHost={account.serviceHost}
        onLoginSuccessful={onLoginSuccessful}
        onCancel={() => setStep({ name: 'password' })}
      />
    );
  }
  const form = {
    email: account.email,
    password,
    setPassword,
    goBack,
    isActivityIndicatorVisible: isBusy,
  };
  return (
    <ScrollView
      role="main"
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: theme.bgPrimaryColor }}
      contentContainerStyle={[
        styles.page,
        { paddingTop: insets.top + (isLow ? 24 : 64), paddingBottom: insets.bottom + 24 },
      ]}
    >
      <View style={styles.form}>
        <View style={[styles.brand, isLow && styles.lowBrand]}>
          <LogoImage size={isLow ? 32 : 44} />
          <HalcyonText
            // It belongs to the picture beside it, which has one size.
            maxFontSizeMultiplier={1}
            style={[fonts.main.bold, { fontSize: isLow ? 24 : 34, color: theme.primaryColor }]}
          >
            {NAME}
          </HalcyonText>
        </View>
        {isLow ? null : (
          <HalcyonText style={[styles.invitation, { color: theme.authentication.subTitleTextColor }]}>
            {text('keepEverythingMatters')}
          </HalcyonText>
        )}
        {step.name === 'email' ? (
          <LoginEmail
            email={email}
            setEmail={setEmail}
            serviceHost={serviceHost}
            setServiceHost={setServiceHost}
            nextStep={(isNewAccount) => setStep({ name: isNewAccount ? 'create' : 'password' })}
            landing={!isCorrecting}
          />
        ) : step.name === 'password' ? (
          <LoginPassword {...form} onPressLogin={signIn} requestResetPassword={resetPassword} />
        ) : (
          <LoginCreateAccount {...form} onPressCreateAccount={createAccount} />
        )}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', paddingHorizontal: space.lg },
  form: { width: '100%', maxWidth: 420 },
  brand: { flexDirection: 'row', alignItems: 'center', gap: space.md, marginBottom: space.md },
  lowBrand: { marginBottom: space.lg },
  invitation: { ...looks.name, marginBottom: space.xxl },
});
