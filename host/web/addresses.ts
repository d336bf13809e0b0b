import { deployment, SERVICE_MOUNT } from '../../protocol/deployment';
import { addressResolver } from '../browser/addresses';

const { serviceHost } = deployment;
const resolveServiceAddress = addressResolver(location.origin, { serviceHost, mount: SERVICE_MOUNT });

/** Files that come with the app have this address on a phone. */
const APP_FILES = 'file:///android_asset/';
export const resolveAddress = (url: string): string =>
  url.startsWith(APP_FILES)
    ? `${location.origin}/${url.slice(APP_FILES.length)}`
    : resolveServiceAddress(url);

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');
/** The place must not be the beginning of a longer name. */
const addressesOf = (place: string) => new RegExp(`https?://${escaped(place)}(?![\\w-]|[.:]\\w)`, 'gi');
const serviceAddresses = addressesOf(serviceHost);
const ownAddresses = addressesOf(location.host + SERVICE_MOUNT);

/** Converts a text that leaves the app: addresses of the service become ones that any browser can open. */
export const outsideText = (text: string): string =>
  text.replace(serviceAddresses, location.origin + SERVICE_MOUNT);
/** Converts a text that comes into the app. */
export const insideText = (text: string): string => text.replace(ownAddresses, `https://${serviceHost}`);

/** Converts an address of this page's origin to the form that the app uses. */
export function appAddress(url: string): string {
  const mount = location.origin + SERVICE_MOUNT;
  if (url.startsWith(`${mount}/`)) return `https://${serviceHost}${url.slice(mount.length)}`;
  return url.startsWith(`${location.origin}/`) ? APP_FILES + url.slice(location.origin.length + 1) : url;
}

export const isOwnScheme = (url: string): boolean => /^quilldex:/i.test(url);

/**
 * Takes a value out of the page's own address, where it follows `begin`, so that the next start doesn't find it again. Null
 * if it can't be decoded, since anybody may have written it.
 */
export function takeFromHash(begin: string): string | null {
  const { hash, pathname, search } = location;
  if (!hash.startsWith(begin)) return null;
  history.replaceState(history.state, '', pathname + search);
  try {
    return decodeURIComponent(hash.slice(begin.length));
  } catch {
    return null;
  }
}
