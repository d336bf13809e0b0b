import { type RefObject, useRef, useState } from 'react';
import { Pressable, ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { deployment } from '../../protocol/deployment';
import { LogoImage } from '../app/shell/Splash';
import { AuthStateEnum } from '../data';
import {
  fonts,
  HalcyonText,
  type HalcyonTextInputHandle,
  host,
  looks,
  showAlert,
  showNoConnection,
  space,
  useBackHandler,
  useKeyboardVisible,
  useSafeAreaInsets,
  useTheme,
  useWork,
} from '../kit';
import { LoginActivityLog } from '../services/diagnostics/LoginActivityLog';
import { alertNoConnection, getAuthErrorAlertParams, isUnreachable } from './alerts';
import { forgetPages } from './attempt';
import { useAlertConnection } from './connection';
import { createNewUserSignUpMutation, loginMutation } from './documents';
import { columnWidth } from './fields';
import { extractEmailAndServiceHostFromInput } from './hostSuffix';
import { ssoStartUrl } from './hosts';
import { KnownAccounts, useKnownAccounts } from './KnownAccounts';
import { LoginEmail } from './LoginEmail';
import { LoginCreateAccount, LoginPassword } from './LoginPassword';
import { LoginTwoFactor } from './LoginTwoFactor';
import { logger, useLogLifecycleEffect } from './logger';
import { Line, ProviderButtons } from './Providers';
import { requestResetPassword } from './resetPassword';
import { ServiceHostSwitcher } from './ServiceHostSwitcher';
import { SsoLogin } from './SsoLogin';
import { LoginJeXSplitFlow } from './split/LoginJeXSplitFlow';
import { text } from './texts';
import { useZir } from './useZir';

/** A name, the same in every language. */
const NAME = 'Quilldex';
/** In a lower window, for example above the keyboard, the fields need all the room. */
const LOW = 600;

type Step =
  | { name: 'email' | 'password' | 'create' | 'sso' | 'split'; oAuthLoginUrl?: string }
  | { name: 'code'; secondFactorTempToken: string; secondFactorDeliveryHint?: string };

export interface SignInProps {
  /** Shows an error to the user. */
  onError(error: Error): void;
  /** Offers other environments of the service. */
  debug: boolean;
  /** Another account stays signed in meanwhile. */
  addingNewAccount: boolean;
  onLoginSuccessful?: (() => void) | undefined;
  /** Set while the way back leads to an earlier step, instead of out of the surrounding screen. */
  cancelStep?: RefObject<(() => void) | undefined> | undefined;
}

/** From an address to a signed-in account. */
export function SignIn({ onError, debug, addingNewAccount, onLoginSuccessful, cancelStep }: SignInProps) {
  useLogLifecycleEffect('Unauthenticated');
  const knownAccounts = useKnownAccounts();
  useAlertConnection(addingNewAccount || knownAccounts?.length === 0);
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const isLow = useWindowDimensions().height < LOW;
  const isTyping = useKeyboardVisible();
  const [step, setStep] = useState<Step>({ name: 'email' });
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [serviceHost, setServiceHost] = useState<string>(deployment.serviceHost);
  /** Google sign-ins report this themselves. */
  const [isAtGoogle, setIsAtGoogle] = useState(false);
  const [isCorrecting, setIsCorrecting] = useState(false);
  const [isLogShown, setIsLogShown] = useState(false);

  /** The data layer has made the account the current one, and the signed-in app follows that by itself. */
  const completeSignIn = () => {
    if (addingNewAccount) onLoginSuccessful?.();
  };
  const zir = useZir({
    serviceHost,
    onError,
    completeSignIn,
    goToSso(address) {
      setEmail(address);
      setStep({ name: 'sso' });
    },
    goToPassword(address) {
      setEmail(address);
      setStep({ name: 'password' });
    },
    startJexSplitFlow: (oAuthLoginUrl) => setStep({ name: 'split', oAuthLoginUrl }),
    setBusy: setIsAtGoogle,
  });
  const [run, isRunning] = useWork(
    async (work: () => Promise<unknown>, explain: (error: unknown) => void) => {
      if (isAtGoogle) return;
      try {
        await forgetPages();
        await work();
      } catch (error) {
        explain(error);
      }
    },
  );
  const isBusy = isRunning || isAtGoogle;

  const goBack = () => {
    if (isBusy) return;
    setPassword('');
    setIsCorrecting(true);
    setStep({ name: 'email' });
  };
  useBackHandler(step.name === 'password' || step.name === 'create', goBack);

  const account = {
    serviceHost: `https://${serviceHost}`,
    email: extractEmailAndServiceHostFromInput(email).email,
  };

  const passwordField = useRef<HalcyonTextInputHandle>(null);
  const [resetPassword] = useWork(() => requestResetPassword(serviceHost, email));
  const signIn = () => {
    if (!password) return showAlert(text('genericLoginErrorTitle'), text('errorMessageMustEnterPassword'));
    return run(
      async () => {
        const { state, secondFactorTempToken, secondFactorDeliveryHint } = await loginMutation.execute({
          ...account,
          password,
        });
        if (state === AuthStateEnum.Authorized) return completeSignIn();
        if (state === AuthStateEnum.NeedSSO) return setStep({ name: 'sso' });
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
        // The alert gives the focus back to it, also if the button was pressed.
        passwordField.current?.select();
        const params = getAuthErrorAlertParams({ error, requestResetPassword: resetPassword });
        showAlert(params.title, params.message, params.buttons);
      },
    );
  };
  const createAccount = () => {
    const explain = (reason: unknown) => {
      if (isUnreachable(reason)) return showNoConnection(text('errorMessageNoConnectionRegistration'));
      logger.error('Failed to create the account:', reason);
      showAlert(text('genericLoginErrorTitle'), text('genericCreateAccountErrorMessage'));
    };
    return run(async () => {
      const state = await createNewUserSignUpMutation.execute({ ...account, password });
      if (state === AuthStateEnum.Authorized) completeSignIn();
      else explain(state);
    }, explain);
  };

  if (step.name === 'code') {
    const { name: _, ...secondFactor } = step;
    return (
      <LoginTwoFactor
        {...secondFactor}
        serviceHost={account.serviceHost}
        onClose={() => {}}
        onLoginSuccessful={completeSignIn}
        onCancel={() => setStep({ name: 'password' })}
        cancelStep={cancelStep}
        isAddingNewAccount={addingNewAccount}
      />
    );
  }
  if (step.name === 'split')
    return (
      <LoginJeXSplitFlow
        closeCallback={goBack}
        email={account.email}
        serviceHost={serviceHost}
        oAuthLoginUrl={step.oAuthLoginUrl}
        onLoginSuccessful={completeSignIn}
      />
    );
  const form = {
    ref: passwordField,
    email: account.email,
    password,
    setPassword,
    goBack,
    isActivityIndicatorVisible: isBusy,
  };
  const page = (
    <ScrollView
      role="main"
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: theme.bgPrimaryColor }}
      contentContainerStyle={[
        styles.page,
        {
          paddingTop: insets.top + (isLow ? 24 : addingNewAccount ? 40 : 96),
          paddingBottom: insets.bottom + 24,
        },
      ]}
    >
      <View style={styles.form}>
        <View style={isLow ? styles.lowBrand : styles.brand}>
          {/* For support: users who can't sign in can still send the log. */}
          <Pressable tabIndex={-1} aria-hidden onLongPress={() => setIsLogShown(true)}>
            <LogoImage size={isLow ? 32 : 72} />
          </Pressable>
          <HalcyonText style={[fonts.main.bold, { ...looks.title, color: theme.textColor }]}>
            {NAME}
          </HalcyonText>
        </View>
        {isLow ? null : (
          <HalcyonText style={[styles.invitation, { color: theme.authentication.subTitleTextColor }]}>
            {text('keepEverythingMatters')}
          </HalcyonText>
        )}
        {step.name === 'email' && !addingNewAccount && !isTyping && !!knownAccounts?.length && (
          <KnownAccounts accounts={knownAccounts} disabled={zir.isBusy || isBusy} />
        )}
        {step.name === 'email' || step.name === 'sso' ? (
          <LoginEmail
            email={email}
            setEmail={setEmail}
            serviceHost={serviceHost}
            setServiceHost={setServiceHost}
            nextStep={(needsAccountSplit, isNewAccount) =>
              setStep({ name: isNewAccount ? 'create' : needsAccountSplit ? 'split' : 'password' })
            }
            setSSO={() => setStep({ name: 'sso' })}
            zirSignIn={zir.start}
            landing={!isCorrecting && !host().device.hasMouse}
            isBusy={zir.isBusy || isBusy}
            run={run}
          />
        ) : step.name === 'password' ? (
          <LoginPassword {...form} onPressLogin={signIn} requestResetPassword={resetPassword} />
        ) : (
          <LoginCreateAccount {...form} onPressCreateAccount={createAccount} />
        )}
        {step.name === 'email' && (
          <>
            <Line />
            <ProviderButtons
              disabled={zir.isBusy || isBusy}
              onPress={(provider) => void zir.start(provider)}
            />
          </>
        )}
      </View>
      {isLogShown && <LoginActivityLog onDone={() => setIsLogShown(false)} />}
      {step.name === 'sso' && (
        <SsoLogin
          uri={ssoStartUrl(serviceHost, account.email)}
          serviceHost={serviceHost}
          email={account.email}
          onClose={goBack}
          onLoginSuccessful={completeSignIn}
        />
      )}
    </ScrollView>
  );
  return debug ? (
    <ServiceHostSwitcher serviceHost={serviceHost} setServiceHost={setServiceHost}>
      {page}
    </ServiceHostSwitcher>
  ) : (
    page
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', paddingHorizontal: space.lg },
  form: { width: '100%', maxWidth: columnWidth },
  brand: { alignItems: 'center', gap: space.lg },
  lowBrand: { flexDirection: 'row', alignItems: 'center', gap: space.md, marginBottom: space.lg },
  invitation: { ...looks.body, textAlign: 'center', marginTop: space.xs, marginBottom: space.xxxl },
});
