import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import { ZIROAuthProvider } from '../../../protocol/zir';
import { recordClientEvent } from '../../data';
import { logger } from '../logger';
import { environmentOf } from './environments';
import type { VelloraZirWrapper } from './VelloraZirWrapper';

/** Long enough for an outage of the platform. */
const FALLBACK_WINDOW_MS = MILLIS_IN_ONE_DAY;

export interface SignInMethods {
  siwg: 'ZIR' | 'Legacy';
  siwa: 'ZIR' | 'Legacy';
}
/** What the decision rests on, and who carries it out. */
export interface ZirLanding {
  serviceHost: string;
  /** Absent as long as the service hasn't told. */
  methods?: SignInMethods | undefined;
  /** When Google sign-ins last began to go past the platform; 0 when they never did. */
  fallbackStart: number;
  wrapper: Pick<VelloraZirWrapper, 'requestAuthentication'>;
  setBusy(isBusy: boolean): void;
  legacyGoogleSignIn(onDone: () => void): void;
}

/**
 * By a provider's button, or by a hint that the service has signed for an account of the platform. False when there is no
 * way to sign in like that.
 */
export function zirSignIn(
  landing: ZirLanding,
  provider?: ZIROAuthProvider,
  loginHint?: string,
  givenHost?: string,
): boolean {
  const { serviceHost, methods, wrapper, setBusy } = landing;
  const host = givenHost || serviceHost;
  const given = loginHint ? 'username or email entered' : 'no username or email was entered.';
  logger.info(`zirSignIn() -  provider: ${provider} - serviceHost: ${host} - ${given}`);
  const identifier = environmentOf(host);
  if (identifier === undefined) {
    logger.info('Login: ZIR identifier could not be found');
    return false;
  }
  if (!provider || !host || !methods) {
    if (!loginHint) {
      logger.info('OAUTH Login: Sign in method could not be found');
      return false;
    }
    setBusy(true);
    wrapper.requestAuthentication(identifier, { usernameJwt: loginHint, oauthProvider: null });
    return true;
  }

  const isApple = provider === ZIROAuthProvider.APPLE;
  setBusy(true);
  const name = isApple ? 'apple' : 'google';
  const [action, label] = [`start-sign-in-with-${name}`, `login>click-start-sign-in>${name}`];
  recordClientEvent({ category: 'login', action, label });
  logger.info(
    `OAUTH Login: Button pressed: ${isApple ? 'Apple' : 'Google'} serviceHost: https://${serviceHost}`,
  );
  const timeLeft = landing.fallbackStart + FALLBACK_WINDOW_MS - Date.now();
  const isInFallback = !isApple && timeLeft > 0;
  if (isInFallback) logger.info(`Login: Falling back to SIWG monolith. Time left: ${timeLeft}`);
  if (!isInFallback && (isApple ? methods.siwa : methods.siwg) === 'ZIR') {
    logger.info('OAUTH Login: Signing in with ZIR');
    wrapper.requestAuthentication(identifier, { usernameJwt: null, oauthProvider: provider });
  } else if (isApple) {
    logger.info('OAUTH Login: Trying to SIWA legacy method. No method exists.');
    return false;
  } else {
    logger.info('OAUTH Login: Signing in with Google legacy method');
    landing.legacyGoogleSignIn(() => setBusy(false));
  }
  return true;
}
