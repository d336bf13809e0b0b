/*
 * Runs the service's separation page in a `WebView` and signs in to the accounts that come out of
 * it. The page talks back by posted JSON messages, which `onMessage` sorts into closing, signing
 * in and opening help. After the sign-in the result goes to `JexContext`, from which the
 * congratulations are drawn, and the caller is told through `onLoginSuccessful`.
 */
import { useContext, useEffect } from 'react';
import { View } from 'react-native';
import { safeParse } from '../../../core/json';
import { toQueryString } from '../../../core/urls';
import { deployment } from '../../../protocol/deployment';
import { recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import {
  host,
  showAlert,
  useBackHandler,
  useLockToPortrait,
  useSafeAreaInsets,
  useTheme,
  WebView,
} from '../../kit';
import { alertNoConnection } from '../alerts';
import { loginSplitAccount } from '../documents';
import { logger, useLogLifecycleEffect } from '../logger';
import { pageLayout } from '../platform/zirLogin';
import { JexContext } from './JexContext';

const text = textsOf('JexMigration');

/** The service's sign-in page with the address filled in, which leads on to the separation. */
function buildSplitFlowLoginUrl(serviceHost: string, email = ''): string {
  // Parsing reduces the host to its bare name, without a port. A string that doesn't form a valid
  // address throws here, during the render.
  const { hostname } = new URL(`https://${serviceHost}`);
  // The target is a path with a query of its own, which has to arrive as the single value
  // `targetUrl`.
  const query = toQueryString({
    targetUrl: `/JexMigrationSplitFlow.action?layout=${pageLayout()}`,
    username: email,
    usernameImmutable: 'true',
    evaluateUsername: 'false',
  });
  return `https://${hostname}/Login.action?${query}`;
}

interface Tokens {
  businessEmail: string;
  businessToken?: string;
  personalEmail: string;
  personalToken: string;
  isSSO: boolean;
}
/**
 * Everything is optional, because the page decides what it sends; the handlers fill in defaults
 * for what is absent.
 */
interface PageMessage {
  message?: string;
  payload?: Partial<Tokens> & { url?: string };
}

interface Props {
  closeCallback(): void;
  email: string;
  /** A host's name. */
  serviceHost: string;
  /** The page itself, already signed in. */
  oAuthLoginUrl?: string | undefined;
  onLoginSuccessful?: (() => void) | undefined;
}

/** The service's page that makes two accounts out of an older business account. */
export function LoginJeXSplitFlow({
  closeCallback,
  email,
  serviceHost,
  oAuthLoginUrl,
  onLoginSuccessful,
}: Props) {
  useLogLifecycleEffect('LoginJeXSplitFlow');
  // Phones are held upright, tablets may turn.
  useLockToPortrait(!host().device.isTablet);
  useBackHandler(true, closeCallback);
  const { bgPrimaryColor } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const { triggerJexCongradulationsModal } = useContext(JexContext);
  // An address that is already signed in wins; the login page is built only without one, and
  // `email` is used just for that.
  const uri = oAuthLoginUrl ?? buildSplitFlowLoginUrl(serviceHost, email);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each page counts once
  useEffect(() => {
    recordClientEvent({
      category: 'account',
      action: 'jex-separation-login',
      label: '',
      'certified-event-id': '993',
    });
  }, [uri]);

  // Whatever is left after the tokens and the flag is gathered in `emails`; a missing address
  // becomes an empty string, a missing flag false.
  const signIn = async ({ personalToken, businessToken, isSSO = false, ...emails }: Partial<Tokens>) => {
    const { businessEmail = '', personalEmail = '' } = emails;
    const congratulate = () => triggerJexCongradulationsModal(isSSO, { businessEmail, personalEmail });
    try {
      // Thrown inside the `try`, so a missing token takes the same path as a failed login. The
      // business token may be absent, and `token2` is then left out of the call.
      if (!personalToken) throw new Error('The page gave no token for the personal account');
      await loginSplitAccount.execute({
        serviceHost: `https://${serviceHost}`,
        token1: personalToken,
        ...(businessToken && { token2: businessToken }),
      });
      // The result is stored before the caller hears of the success, so it is there when the
      // caller reacts by leaving this screen. `JexProvider` holds it.
      congratulate();
      onLoginSuccessful?.();
    } catch (error) {
      showAlert(text('loginErrorHeading'), text('loginErrorBody'));
      congratulate();
      closeCallback();
      logger.error('Failed to execute split account login', error);
    }
  };
  const openHelp = (url = '') => {
    const name = URL.canParse(url) ? new URL(url).hostname : '';
    if (name.replace(/^www\./, '') !== deployment.helpHost) return;
    host()
      .openURL(url)
      .catch((error) =>
        logger.error(`failed open help link URL: ${url} from /JexMigrationSplitFlow `, error),
      );
  };
  const onMessage = (posted: string) => {
    const given = safeParse<PageMessage>(posted);
    // It may hold the keys to two accounts, so the log gets its length alone.
    if (!given) logger.error(`failed to parse message of ${posted.length} characters`);
    // Text that can't be parsed and a message without a name close the page just as `close_event`
    // does. A name that isn't known here does nothing, so the page stays open.
    if (!given?.message || given.message === 'close_event') return closeCallback();
    if (given.message === 'login_with_split_tokens') void signIn(given.payload ?? {});
    else if (given.message === 'open_help_link') openHelp(given.payload?.url);
  };
  return (
    <View style={{ flex: 1, paddingTop: top, paddingBottom: bottom, backgroundColor: bgPrimaryColor }}>
      <WebView
        title={text('personalAccount')}
        uri={uri}
        isPrivate
        onMessage={onMessage}
        onError={() => {
          closeCallback();
          alertNoConnection();
        }}
      />
    </View>
  );
}
