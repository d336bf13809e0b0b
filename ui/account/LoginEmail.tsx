import { useRef } from 'react';
import { recordClientEvent, userAgentString } from '../data';
import { showAlert } from '../kit';
import { alertNoConnection, isUnreachable } from './alerts';
import { loginInfoQuery } from './documents';
import { FormTitle, LoginField, MainButton } from './fields';
import { extractEmailAndServiceHostFromInput } from './hostSuffix';
import { logger } from './logger';
import { needsAccountSplit } from './platform/zirLogin';
import { text } from './texts';

const isOfPlatform = (state: string | null): boolean =>
  state === 'MIGRATE_ON_LOGIN' || state === 'MIGRATED' || state === 'MIGRATED_ZIR_ONLY';

interface Props {
  /** The address as it was typed, which may include the service's host. */
  email: string;
  setEmail(email: string): void;
  serviceHost: string;
  setServiceHost(host: string): void;
  nextStep(needsAccountSplit: boolean, isNewAccount?: boolean): void;
  /** The account's organisation signs its members in. */
  setSSO(): void;
  /** The account belongs to the authentication platform; the hint is the service's own word for who it is. */
  zirSignIn(provider: undefined, loginHint: string, host: string): void;
  /** On the first visit, the field doesn't take the focus: the keyboard would cover half of the page. */
  landing: boolean;
  /** Somebody is signing in already, in this way or another. */
  isBusy: boolean;
  run(work: () => Promise<unknown>, explain: (error: unknown) => void): void;
}

/** Asks how the account signs in, or whether it is still to be made. */
export function LoginEmail({
  email,
  setEmail,
  serviceHost,
  setServiceHost,
  nextStep,
  setSSO,
  zirSignIn,
  landing,
  isBusy,
  run,
}: Props) {
  const hasTyped = useRef(false);

  const type = (value: string) => {
    if (!hasTyped.current)
      recordClientEvent({
        category: 'login',
        action: 'start-email-input',
        label: 'login>click-start-email-input',
      });
    hasTyped.current = true;
    setEmail(value);
  };

  const ask = async () => {
    const typed = extractEmailAndServiceHostFromInput(email);
    if (!typed.email) return showAlert(text('invalidUsername'), text('errorMessageMustEnterEmail'));
    const host = typed.serviceHostShort || serviceHost;
    const clientName = await userAgentString();
    const info = await loginInfoQuery.execute({
      email: typed.email,
      serviceHost: `https://${host}`,
      clientName,
    });
    const { loginStatus, zirMigrationState, signedUsernameOrEmail } = info;
    setServiceHost(host);
    switch (loginStatus) {
      case 'NOT_FOUND':
        return nextStep(needsAccountSplit(info), true);
      case 'PASSWORD':
        // Without the hint the platform wouldn't know whom to ask for a password.
        return isOfPlatform(zirMigrationState) && signedUsernameOrEmail
          ? zirSignIn(undefined, signedUsernameOrEmail, host)
          : nextStep(needsAccountSplit(info));
      case 'SSO':
        return setSSO();
      case 'INVALID_FORMAT':
        return showAlert(text('invalidUsername'), text('usernamesContain'));
      default:
        logger.warn(`LOGIN STATUS NOT SUPPORTED FOR NEXT STEP ${loginStatus}`);
        showAlert(text('genericLoginErrorTitle'), text('genericLoginErrorContactSupport'));
    }
  };
  const proceed = () => {
    if (isBusy) return;
    recordClientEvent({ category: 'login', action: 'continue', label: 'login>continue' });
    run(ask, (error) => {
      logger.error('The service does not tell how the account signs in', error);
      if (isUnreachable(error)) alertNoConnection();
      else showAlert(text('genericLoginErrorTitle'), text('genericLoginErrorContactSupport'));
    });
  };

  return (
    <>
      <FormTitle>{text('loginOrSignup')}</FormTitle>
      <LoginField
        autoFocus={!landing}
        value={email}
        onChangeText={type}
        placeholder={text('emailInputFieldPlaceholder')}
        keyboardType="email-address"
        autoComplete="username"
        returnKeyType="next"
        editable={!isBusy}
        onSubmitEditing={proceed}
      />
      <MainButton label={text('continueButton')} disabled={email === ''} isBusy={isBusy} onPress={proceed} />
    </>
  );
}
