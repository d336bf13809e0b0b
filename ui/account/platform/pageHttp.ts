/*
 * Sends the platform client's requests with `fetch`, without cookies and for ten seconds at most.
 */
import type { HttpClient } from '../../../protocol/zir';
import { host } from '../../kit';

const ANSWER_LIMIT_MS = 10_000;
/** For the authentication platform alone: everything else goes through the data layer. */
export const pageHttp: HttpClient = {
  // Rejects when the exchange fails or takes too long. A status such as 500 is returned like any
  // other, so the caller has to check it.
  async request(_trc, { method, url, path = '', headers, body }) {
    const response = await fetch(host().resolveAddress(url + path), {
      method,
      credentials: 'omit',
      signal: AbortSignal.timeout(ANSWER_LIMIT_MS),
      ...(headers && { headers }),
      ...(body !== undefined && { body }),
    });
    return {
      status: response.status,
      statusText: response.statusText,
      headers: Object.fromEntries(response.headers),
      result: await response.text(),
    };
  },
};
