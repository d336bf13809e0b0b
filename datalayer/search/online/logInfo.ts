/** Connects a later log request to the search that it is about. */
import { encodeBase64 } from '../../../core/base64';
import { safeParse } from '../../../core/json';
import type { SearchLogInfo } from '../requests';

type Encoded = Partial<Record<'1' | '2', { str?: string }>>;

/**
 * Accepts bytes of JSON. A string throws, any other value that isn't a Uint8Array gives empty
 * texts, and JSON without the key 1 throws, while a missing key 2 just leaves searchStr empty.
 */
export function decodeSearchLogInfo(bytes: unknown): SearchLogInfo {
  if (typeof bytes === 'string') throw new Error('searchLogInfoBytes must be of type Uint8Array');
  if (!(bytes instanceof Uint8Array)) return { searchGuid: '', searchStr: '' };
  const info = safeParse<Encoded>(new TextDecoder().decode(bytes));
  if (!info?.['1']) throw new Error('Error parsing searchLogInfoBytes json');
  return { searchGuid: info['1'].str ?? '', searchStr: info['2']?.str ?? '' };
}
/**
 * Writes the same keys that decodeSearchLogInfo reads, but as Base64 text, not as bytes.
 */
export const searchLogInfoEncodeBase64 = ({ searchGuid, searchStr }: SearchLogInfo): string =>
  encodeBase64(JSON.stringify({ 1: { str: searchGuid }, 2: { str: searchStr } }));
