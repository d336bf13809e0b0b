import { useState } from 'react';
import { ScrollView, StyleSheet, type TextStyle, View } from 'react-native';
import { AuthError, ServiceError } from '../../core/errors';
import { createLogger } from '../../core/logger';
import { deployment } from '../../protocol/deployment';
import { LogoImage } from '../app/Splash';
import { MultiError } from '../data/client';
import { fonts, HalcyonText, host, showAlert, useBackHandler, useSafeAreaInsets, useTheme } from '../kit';
import { brokenRule } from './accountRules';
import { loginInfoQuery, loginMutation, secondFactorMutation, signUpMutation } from './documents';
import { FormTitle, LoginField, MainButton, TextLink, text } from './fields';
import { extractEmailAndServiceHostFromInput } from './hostSuffix';

const logger = createLogger('login');
/** A name, the same in every language. */
const NAME = 'Quilldex';
type Step = 'email' | 'password' | 'create' | 'code';

const isOffline = () => host().network.isInternetReachable === false;

/** Says what went wrong in words that help; anything else is told as a failure of its own. */
function explain(error: Error): void {
  const cause = error instanceof MultiError ? (error.errorList[0] ?? error) : error;
  logger.warn('The sign-in failed', cause);
  const code = cause instanceof AuthError ? cause.errorCode : undefined;
  if (code === 'INVALID_AUTH') {
    const isCode = (cause as AuthError).parameter === 'oneTimeCode';
    showAlert(text('incorrectPassword'), text(isCode ? 'incorrectCode' : 'enteredPassword'));
  } else if (code === 'PERMISSION_DENIED')
    showAlert(text('genericLoginErrorTitle'), text('permissionDeniedLoginErrorMessage'));
  else if (cause.name === 'RetryError') showAlert(text('noConnection'), text('needInternet'));
  else if (cause instanceof ServiceError && cause.errorKey === 'User.email')
    showAlert(text('genericLoginErrorTitle'), text('genericCreateAccountErrorMessage'));
  else showAlert(text('genericLoginErrorTitle'), text('genericLoginErrorContactSupport'));
}

/** From an address to a signed-in account. */
export function SignIn() {
  const theme = useTheme();
  const insets = useSafeAreaInsets();
  const [step, setStep] = useState<Step>('email');
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  const [code, setCode] = useState('');
  const [secondFactor, setSecondFactor] = useState<string>();
  const [serviceHost, setServiceHost] = useState<string>(deployment.serviceHost);
  const [isBusy, setIsBusy] = useState(false);
  const [isCorrecting, setIsCorrecting] = useState(false);

  const back = () => {
    if (isBusy) return;
    setPassword('');
    setCode('');
    setIsCorrecting(true);
    setStep('email');
  };
  useBackHandler(step !== 'email', back);

  const run = async (work: () => Promise<void>) => {
    if (isBusy) return;
    if (isOffline()) return showAlert(text('noConnection'), text('needInternet'));
    setIsBusy(true);
    try {
      await work();
    } catch (error) {
      explain(error as Error);
    } finally {
      setIsBusy(false);
    }
  };
  const address = extractEmailAndServiceHostFromInput(email);
  const account = { serviceHost: `https://${serviceHost}`, email: address.email };

  const next = () =>
    run(async () => {
      const chosen = address.serviceHostShort || serviceHost;
      const info = await loginInfoQuery.execute({
        email: address.email,
        serviceHost: `https://${chosen}`,
        clientName: 'Quilldex Web',
      });
      setServiceHost(chosen);
      if (info.loginStatus === 'PASSWORD') setStep('password');
      else if (info.loginStatus === 'NOT_FOUND') setStep('create');
      else if (info.loginStatus === 'INVALID_FORMAT')
        showAlert(text('invalidUsername'), text('usernamesContain'));
      else logger.warn(`LOGIN STATUS NOT SUPPORTED FOR NEXT STEP ${info.loginStatus}`);
    });
  const accept = ({ state, secondFactorTempToken }: Awaited<ReturnType<typeof loginMutation.execute>>) => {
    if (state === 'NeedTwoFactor' && secondFactorTempToken) {
      setSecondFactor(secondFactorTempToken);
      setStep('code');
    } else if (state === 'PasswordResetRequired')
      showAlert(text('genericLoginErrorTitle'), text('passwordExpiredErrorMessage'));
  };
  const logIn = () => run(async () => accept(await loginMutation.execute({ ...account, password })));
  const create = () => {
    const rule = brokenRule(address.email, password);
    if (rule) return showAlert(text(rule.title), text(rule.message));
    if (isOffline()) return showAlert(text('noConnection'), text('errorMessageNoConnectionRegistration'));
    return run(async () => accept(await signUpMutation.execute({ ...account, password })));
  };
  const confirm = () =>
    run(async () =>
      accept(
        await secondFactorMutation.execute({
          serviceHost: account.serviceHost,
          secondFactorTempToken: secondFactor ?? '',
          oneTimeCode: code.trim(),
        }),
      ),
    );

  const passwordField = (onSubmit: () => void, isNew: boolean) => (
    <LoginField
      key="password"
      autoFocus
      secureTextEntry
      value={password}
      onChangeText={setPassword}
      placeholder={text('passwordInputFieldPlaceholder')}
      autoComplete={isNew ? 'new-password' : 'current-password'}
      returnKeyType="go"
      editable={!isBusy}
      onSubmitEditing={onSubmit}
    />
  );
  const known = (
    <LoginField
      value={email}
      placeholder={text('emailInputFieldPlaceholder')}
      autoComplete="username"
      onFocus={back}
      editable={!isBusy}
      style={styles.known}
    />
  );
  const isFilled = password !== '' && address.email !== '';
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: theme.bgPrimaryColor }}
      contentContainerStyle={[
        styles.page,
        { paddingTop: insets.top + 64, paddingBottom: insets.bottom + 24 },
      ]}
    >
      <View style={styles.form}>
        <View style={styles.brand}>
          <LogoImage size={44} />
          <HalcyonText style={[fonts.main.bold, styles.name, { color: theme.primaryColor }]}>
            {NAME}
          </HalcyonText>
        </View>
        <HalcyonText style={[styles.invitation, { color: theme.authentication.subTitleTextColor }]}>
          {text('keepEverythingMatters')}
        </HalcyonText>
        {step === 'email' ? (
          <>
            <FormTitle>{text('loginOrSignup')}</FormTitle>
            <LoginField
              autoFocus={isCorrecting}
              value={email}
              onChangeText={setEmail}
              placeholder={text('emailInputFieldPlaceholder')}
              keyboardType="email-address"
              autoComplete="username"
              returnKeyType="next"
              editable={!isBusy}
              onSubmitEditing={next}
            />
            <MainButton
              label={text('continueButton')}
              disabled={email === ''}
              isBusy={isBusy}
              onPress={next}
            />
          </>
        ) : null}
        {step === 'password' ? (
          <>
            <FormTitle>{text('signin')}</FormTitle>
            {known}
            {passwordField(logIn, false)}
            <MainButton label={text('loginButton')} disabled={!isFilled} isBusy={isBusy} onPress={logIn} />
          </>
        ) : null}
        {step === 'create' ? (
          <>
            <FormTitle>{text('createAccount')}</FormTitle>
            {known}
            {passwordField(create, true)}
            <MainButton
              label={text('createAccountButton')}
              disabled={!isFilled}
              isBusy={isBusy}
              onPress={create}
            />
          </>
        ) : null}
        {step === 'code' ? (
          <>
            <FormTitle>{text('twoFactorTitle')}</FormTitle>
            <LoginField
              autoFocus
              value={code}
              onChangeText={setCode}
              placeholder={text('twoFactorInputFieldPlaceholder')}
              keyboardType="number-pad"
              autoComplete="one-time-code"
              returnKeyType="go"
              onSubmitEditing={confirm}
            />
            <MainButton
              label={text('confirmButton')}
              disabled={code.trim() === ''}
              isBusy={isBusy}
              onPress={confirm}
            />
            <TextLink label={text('ssoCancel')} onPress={back} />
          </>
        ) : null}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', paddingHorizontal: 24 },
  form: { width: '100%', maxWidth: 420 },
  brand: { flexDirection: 'row', alignItems: 'center', gap: 12, marginBottom: 12 },
  name: { fontSize: 34 },
  invitation: { fontSize: 18, marginBottom: 36 },
  known: { textOverflow: 'ellipsis' } as TextStyle,
});
