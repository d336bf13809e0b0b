import { RetryError } from '../../core/errors';
import type { Http } from '../../host/types';
import type { HttpClient } from '../../protocol/zir';

const NETWORK_RETRY = 30_000;

/** Plain requests; a missing network is a reason to try again, as it is for the stores. */
export const httpClient = (http: Http): HttpClient => ({
  async request(_trc, { method, url, path, headers, body }) {
    const response = await http
      .request({
        method,
        url: url + (path ?? ''),
        ...(headers && { headers }),
        ...(body !== undefined && { body }),
      })
      .catch((error: Error) => {
        throw new RetryError(`NetworkException: ${error.message}`, NETWORK_RETRY);
      });
    const { status, statusText } = response;
    return { status, statusText, headers: response.headers, result: response.text() };
  },
});
