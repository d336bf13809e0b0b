import { RetryError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import type { Files, Http } from '../../host/types';
import type { HttpClient } from '../../protocol/zir';

/** Sends a file from the device as the body of a request. */
export interface FileSender {
  /** Returns the text of the answer. For an error status it throws, with that text in `response.data`. */
  uploadFile(
    trc: Trace,
    request: { url: string; method: 'POST' | 'PUT'; headers: Record<string, string> },
    fileUri: string,
  ): Promise<string>;
}

const NETWORK_RETRY_MS = 30_000;

/** Plain requests. Without a network they throw a `RetryError`, like calls to the stores. */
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
        throw new RetryError(`NetworkException: ${error.message}`, NETWORK_RETRY_MS);
      });
    const { status, statusText } = response;
    return { status, statusText, headers: response.headers, result: response.text() };
  },
});

class UploadRefusal extends Error {
  readonly response: { status: number; data: string };
  constructor(status: number, data: string) {
    super(`An upload was answered with ${status}`);
    this.response = { status, data };
  }
}
export const fileSender = (http: Http, files: Pick<Files, 'readBytes'>): FileSender => ({
  async uploadFile(_trc, request, fileUri) {
    const body = await files.readBytes(fileUri);
    const response = await http.request({ ...request, body }).catch((error: Error) => {
      throw new RetryError(`NetworkException: ${error.message}`, NETWORK_RETRY_MS);
    });
    if (response.status >= 400) throw new UploadRefusal(response.status, response.text());
    return response.text();
  },
});
