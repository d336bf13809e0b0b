/*
 * Holds the two forms that follow the step for the address: signing in with a password, and
 * creating an account. Both draw their fields through `Credentials` and leave the address, the
 * password and the actual request to the parent, which passes them in as props. Creating an
 * account also checks the rules for accounts before the parent is called, and shows the terms,
 * whose links open a page over the form.
 */
import { useState } from 'react';
import { type TextStyle, View } from 'react-native';
import { BASE_URL, TERMS_OF_SERVICE_URL } from '../data';
import { I18NTable, translate } from '../i18n';
import {
  FormattedMessage,
  HalcyonText,
  type HalcyonTextInputProps,
  showAlert,
  space,
  useTheme,
  WebView,
} from '../kit';
import { brokenRule } from './accountRules';
import { alertNoConnection } from './alerts';
import { FormTitle, LoginField, MainButton, TextLink } from './fields';
import { logger } from './logger';
import { ServicePage } from './ServicePage';
import { text } from './texts';
import { useTypedUnseen } from './useTypedUnseen';

/** `ref` is that of the field for the password. */
interface FormProps extends Pick<HalcyonTextInputProps, 'ref'> {
  /** From the step before, to which the field leads back. */
  email: string;
  password: string;
  setPassword(password: string): void;
  /**
   * Called as soon as the address field gets the focus, so it must do no more than change the
   * step.
   */
  goBack(): void;
  /**
   * While true, the password can't be edited and the main button shows that it is busy.
   */
  isActivityIndicatorVisible: boolean;
}

/**
 * The two fields that both forms share. What isn't named here, `ref` and `onKeyPress`, ends up in
 * `field` and goes to the password field only. `isNew` tells password managers whether to offer a
 * new password or fill in the stored one.
 */
function Credentials({
  email,
  password,
  setPassword,
  goBack,
  isActivityIndicatorVisible: isBusy,
  isNew,
  onSubmit,
  ...field
}: FormProps & Pick<HalcyonTextInputProps, 'onKeyPress'> & { isNew: boolean; onSubmit(): void }) {
  return (
    // Password managers look for a form.
    <View role="form">
      <LoginField
        value={email}
        placeholder={text('emailInputFieldPlaceholder')}
        keyboardType="email-address"
        autoComplete="username"
        returnKeyType="next"
        onFocus={goBack}
        // This field can't be edited, and password managers ignore it. A press leads back to the step before.
        editable={false}
        clearButtonMode="never"
        style={{ textOverflow: 'ellipsis' } as TextStyle}
      />
      <LoginField
        autoFocus
        secureTextEntry
        value={password}
        onChangeText={setPassword}
        placeholder={text('passwordInputFieldPlaceholder')}
        autoComplete={isNew ? 'new-password' : 'current-password'}
        returnKeyType="go"
        editable={!isBusy}
        onSubmitEditing={onSubmit}
        {...field}
      />
    </View>
  );
}

interface PasswordProps extends FormProps {
  onPressLogin(): void;
  requestResetPassword(): void;
}
/**
 * The submit key and the button lead to the same `onPressLogin`. Everything but the two callbacks
 * stays together in `form` and is passed on to `Credentials` whole.
 */
export function LoginPassword({ onPressLogin, requestResetPassword, ...form }: PasswordProps) {
  const { email, password, isActivityIndicatorVisible: isBusy } = form;
  return (
    <>
      <FormTitle>{text('signin')}</FormTitle>
      <Credentials {...form} isNew={false} onSubmit={onPressLogin} />
      <TextLink label={text('forgotPassword')} disabled={isBusy} onPress={requestResetPassword} />
      <MainButton
        label={text('loginButton')}
        disabled={!password || !email}
        isBusy={isBusy}
        onPress={onPressLogin}
      />
    </>
  );
}

interface CreateProps extends FormProps {
  onPressCreateAccount(): void;
}
export function LoginCreateAccount({ onPressCreateAccount, ...form }: CreateProps) {
  const { email, password, isActivityIndicatorVisible: isBusy } = form;
  const { authentication } = useTheme();
  // Both the button and the submit key come through here, so the parent hears of a new account
  // only when no rule is broken.
  const create = () => {
    const rule = brokenRule(email, password);
    // A broken rule brings the keys of its own title and message, and ends the attempt before any
    // request.
    if (rule) return showAlert(text(rule.title), text(rule.message));
    onPressCreateAccount();
  };
  // The hook sees the password as well as the key presses, and is asked for its verdict only at
  // the moment of submitting.
  const { noticeKey, isTypedUnseen } = useTypedUnseen(password);
  return (
    <>
      <FormTitle>{text('createAccount')}</FormTitle>
      <Credentials
        {...form}
        isNew
        onKeyPress={noticeKey}
        onSubmit={() => {
          // Only the submit key is held back by this; a press on the button calls `create`
          // directly.
          if (!isTypedUnseen()) create();
        }}
      />
      <HalcyonText look="detail" style={{ color: authentication.subTitleTextColor, marginTop: space.sm }}>
        {text('errorMessageMinPasswordLength')}
      </HalcyonText>
      <Terms />
      <MainButton
        label={text('createAccountButton')}
        disabled={!password || !email}
        isBusy={isBusy}
        onPress={create}
      />
    </>
  );
}

/**
 * Shows the sentence about the terms with two links in it. The translation places the links: each
 * placeholder is filled with a text in a tag, and `tags` maps the same tag names to the elements
 * that draw them. A tag renamed in one place has to be renamed in the other.
 */
function Terms() {
  const { authentication } = useTheme();
  // Undefined while no page is open. `title` is the translated text of the link and heads the
  // page; `name` is fixed English for the log.
  const [page, setPage] = useState<{ name: string; url: string; title: string }>();
  const close = () => setPage(undefined);
  // Works in two steps: the name and the address are given here, and the title comes later, from
  // the text inside the tag. A press stores all three, which opens the page.
  const link = (name: string, url: string) => (title: string) => (
    <HalcyonText onPress={() => setPage({ name, url, title })} style={{ color: authentication.actionColor }}>
      {title}
    </HalcyonText>
  );
  return (
    <>
      <FormattedMessage
        text={translate(I18NTable.Login, 'createAccountTerms', {
          TERMS_SERVICE: `<terms>${text('termsOfService')}</terms>`,
          PRIVACY_POLICY: `<privacy>${text('privacyPolice')}</privacy>`,
        })}
        tags={{
          terms: link('terms of service', TERMS_OF_SERVICE_URL),
          privacy: link('privacy policy', `${BASE_URL}/privacy`),
        }}
        style={{ color: authentication.subTitleTextColor, marginTop: space.md }}
      />
      {page && (
        <ServicePage title={page.title} onClose={close}>
          <WebView
            title={page.title}
            uri={page.url}
            onError={(error) => {
              logger.warn(`Unable to open ${page.name}:`, error);
              // Closing as well as alerting brings the user back to the form instead of leaving a
              // page that failed to load.
              close();
              alertNoConnection();
            }}
          />
        </ServicePage>
      )}
    </>
  );
}
