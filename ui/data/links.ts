import { toQueryString } from '../../core/urls';
import { deployment } from '../../protocol/deployment';
import { getHelpLocale } from '../i18n';

export const BASE_URL = `https://${deployment.serviceHost}`;
export const PRIVACY_POLICY_URL = `${BASE_URL}/privacy/policy`;
export const TERMS_OF_SERVICE_URL = `${BASE_URL}/legal/terms-of-service`;

/** The help centre in the language of the app, which isn't known yet when this module is loaded. */
const getHelpBase = (): string => `https://${deployment.helpHost}/hc/${getHelpLocale()}`;
const article = (path: string) => `${getHelpBase()}/articles/${path}`;
export const HELP_LINK = {
  get NOTIFICATIONS() {
    return article('360060663654');
  },
  get JEX_MIGRATION_CONGRATS() {
    return article('360019020593#faq-switch-accounts');
  },
  get JEX_MIGRATION_SWITCH() {
    return article('360019020593#faq-add-sso');
  },
  get AUDIO() {
    return article('208314418');
  },
  get DOCUMENTS() {
    return article('208313688');
  },
  get EMAILS() {
    return article('209005347');
  },
  get IMAGES() {
    return article('208314068');
  },
  get WEBCLIPS() {
    return article('209125877');
  },
  get SUPPORT() {
    return `${getHelpBase()}?layout=inapp`;
  },
};

export function addEncodedUrlParams(url: string, params: Parameters<typeof toQueryString>[0]): string {
  const query = toQueryString(params);
  return query ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url;
}

const parsed = (address: string): URL | null => (URL.canParse(address) ? new URL(address) : null);
export const getUrlHost = (address: string): string => parsed(address)?.hostname ?? '';
/** Scheme and host, never the name and password that an address may hold; nothing for a text without a host. */
export function getUrlOrigin(address: string): string | undefined {
  const url = parsed(address);
  return url?.host ? `${url.protocol}//${url.host}` : undefined;
}
