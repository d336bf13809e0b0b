/** Addresses that lead into the app. Their forms are known outside, so none of them may change. */
import { deployment } from '../../../protocol/deployment';

const SCHEME = 'quilldex:';
export const isServiceHost = (hostname: string): boolean =>
  hostname === deployment.serviceHost || hostname.endsWith(`.${deployment.serviceHost}`);

/** An address taken apart: `parts` begins with what follows the first slash. */
function read(address: string) {
  if (!URL.canParse(address)) return null;
  const { protocol, hostname, pathname, searchParams } = new URL(address);
  const parts = pathname.split('/').slice(1);
  const isWeb = protocol === 'https:' || protocol === 'http:';
  return {
    isApp: protocol === SCHEME,
    isService: isWeb && isServiceHost(hostname),
    /** Not one of the hosts beside it. */
    isMainHost: hostname === deployment.serviceHost,
    parts,
    searchParams,
  };
}

interface NoteLink {
  userId: string;
  shardId: string;
  guid: string;
}
export function noteLinkOf(address: string): NoteLink | null {
  const { isApp, isService, parts = [] } = read(address) ?? {};
  const [first, second = '', third = '', fourth = '', fifth = ''] = parts;
  if (isApp && first === 'view' && parts.length >= 4) return { userId: second, shardId: third, guid: fourth };
  if (isService && first === 'shard' && third === 'nl' && parts.length >= 5)
    return { userId: fourth, shardId: second, guid: fifth };
  return null;
}

/** The id of the space that the address leads to. */
export function spaceLinkOf(address: string): string | null {
  const { isApp, isService, isMainHost, parts = [] } = read(address) ?? {};
  if (isApp && parts[0] === 'space' && parts.length >= 4) return parts[3]!;
  if (isService && isMainHost && parts[0] === 'shard' && parts[2] === 'space' && parts.length >= 5)
    return parts[4]!;
  return null;
}

interface SharedNoteLink {
  guid: string;
  shareKey: string;
  isTemplate: boolean;
  /** Asks for a copy, which the service's own pages make. */
  isRequestToSave: boolean;
}
export function sharedNoteLinkOf(address: string): SharedNoteLink | null {
  const { isService, parts = [], searchParams } = read(address) ?? {};
  if (!isService || parts[0] !== 'shard' || parts[2] !== 'sh' || parts.length < 5) return null;
  return {
    guid: parts[3]!,
    shareKey: parts[4]!,
    isTemplate: searchParams?.get('displayMode') === 'template',
    isRequestToSave: searchParams?.get('requestSave') === 'true',
  };
}

/** Stands for another address, which the service knows. */
export function isShortenedLink(address: string): boolean {
  const { isService, parts = [] } = read(address) ?? {};
  return isService === true && parts[0] === 'l' && parts.length >= 2;
}

/** Of the app's own scheme. Besides leading somewhere, such an address can begin something. */
export const isOwnScheme = (address: string): boolean => read(address)?.isApp === true;

/** Leads to something that the app shows. Nothing begins with it, so anybody may have written it. */
export const isAppLink = (address: string): boolean =>
  noteLinkOf(address) !== null ||
  spaceLinkOf(address) !== null ||
  sharedNoteLinkOf(address) !== null ||
  isShortenedLink(address);
