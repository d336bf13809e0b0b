import { steadyNow } from '../../core/time';
import { Emitter } from '../events';
import {
  type EventSourceClient,
  type Http,
  type HttpRequest,
  type HttpResponse,
  type Network,
  NetworkFailure,
} from '../types';

const TIMEOUT_MS = 60_000;
/**
 * After this time without any data from the service, the user is told that it can't be reached. Calls go on waiting, since
 * it may only be slow.
 */
const TELLING_SILENCE_MS = 10_000;
/** The assumed speed of a request's body while its progress isn't known. */
export const LEAST_BYTES_PER_MS = 4;
/** The progress is known for bodies of at least this size. */
const LARGE_BODY = 50_000;
/** How much the system may have taken over without having sent it yet. */
const UNSENT_BYTES = 500_000;

async function readAll(response: Response, onPart: (downloaded: number) => void): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  let size = 0;
  const reader = response.body?.getReader();
  for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
    parts.push(part.value);
    size += part.value.length;
    onPart(size);
  }
  if (parts.length === 1) return parts[0]!;
  const bytes = new Uint8Array(size);
  let at = 0;
  for (const part of parts) {
    bytes.set(part, at);
    at += part.length;
  }
  return bytes;
}

type Answer = Omit<HttpResponse, 'text'>;
interface News {
  /** Something was sent or has arrived. */
  onSign(): void;
  onAllSent(): void;
  onProgress(downloaded: number, total: number): void;
}
async function exchange(
  url: string,
  { method, headers = {}, body, withCredentials }: HttpRequest,
  signal: AbortSignal,
  { onSign, onProgress }: News,
): Promise<Answer> {
  const response = await fetch(url, {
    method,
    headers,
    credentials: withCredentials ? 'include' : 'omit',
    cache: 'no-store',
    signal,
    ...(body !== undefined && { body: body as string | Uint8Array<ArrayBuffer> }),
  });
  onSign();
  // The length in the header is that of the compressed answer, so it can't be used for the progress.
  const isPacked = response.headers.has('content-encoding');
  const total = isPacked ? 0 : Number(response.headers.get('content-length') ?? 0);
  const bytes = await readAll(response, (downloaded) => {
    onSign();
    onProgress(downloaded, total);
  });
  const { status, statusText } = response;
  return { status, statusText, headers: Object.fromEntries(response.headers), body: bytes };
}
/** Does the same for a large body, and reports its progress. `fetch` can't, so a slow network would look like none. */
function exchangeLarge(
  url: string,
  { method, headers = {}, body, withCredentials = false }: HttpRequest,
  signal: AbortSignal,
  { onSign, onAllSent, onProgress }: News,
): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open(method, url);
    request.responseType = 'arraybuffer';
    request.withCredentials = withCredentials;
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    signal.addEventListener('abort', () => {
      request.abort();
      reject(signal.reason);
    });
    request.upload.onprogress = onSign;
    request.upload.onload = onAllSent;
    request.onprogress = ({ loaded, total }) => {
      onSign();
      onProgress(loaded, total);
    };
    request.onerror = () => reject(new Error('Failed to send'));
    request.onload = () => {
      const { status, statusText, response } = request;
      const lines = request.getAllResponseHeaders().trim().split('\r\n');
      const answered = Object.fromEntries(lines.map((line) => line.split(/: ?(.*)/, 2)));
      resolve({ status, statusText, headers: answered, body: new Uint8Array(response as ArrayBuffer) });
    };
    request.send(body as string | Uint8Array<ArrayBuffer>);
  });
}

export function browserHttp(
  resolveAddress: (url: string) => string,
  network: Network,
  tellingSilence = TELLING_SILENCE_MS,
): Http {
  /** When any call last sent or received something. */
  let lastSign = 0;
  /** Returns a function that stops it. */
  const listenFor = (time: number) => {
    const begun = steadyNow();
    let told: number | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      const last = Math.max(lastSign, begun);
      const rest = last + time - steadyNow();
      // Tell of each silence once: the browser may know by now that there is a network again.
      if (rest <= 0 && told !== last) {
        told = last;
        network.report(false);
      }
      // Another call may show meanwhile that there is a network again, and that may fall silent, too.
      timer = setTimeout(look, rest > 0 ? rest : time);
    };
    look();
    return () => clearTimeout(timer);
  };
  return {
    async request(asked) {
      const { url, body, timeout = TIMEOUT_MS, signal, onSign, onProgress } = asked;
      const abort = new AbortController();
      signal?.addEventListener('abort', () => abort.abort());
      let timer: ReturnType<typeof setTimeout> | undefined;
      const waitFor = (time: number) => {
        clearTimeout(timer);
        timer = setTimeout(() => abort.abort(new Error('No answer in time')), time);
      };
      const size = body?.length ?? 0;
      const isLarge = size >= LARGE_BODY && typeof XMLHttpRequest !== 'undefined';
      const timeToSend = isLarge ? 0 : size / LEAST_BYTES_PER_MS;
      waitFor(timeout + timeToSend);
      const stopListening = listenFor(tellingSilence + timeToSend);
      let answer: Answer;
      try {
        answer = await (isLarge ? exchangeLarge : exchange)(resolveAddress(url), asked, abort.signal, {
          onSign() {
            lastSign = steadyNow();
            waitFor(timeout);
            onSign?.();
          },
          onAllSent: () => waitFor(timeout + Math.min(size, UNSENT_BYTES) / LEAST_BYTES_PER_MS),
          onProgress: (...progress) => onProgress?.(...progress),
        });
      } catch (error) {
        if (!signal?.aborted) network.report(false);
        throw new NetworkFailure(error instanceof Error ? error.message : String(error), url);
      } finally {
        clearTimeout(timer);
        stopListening();
      }
      network.report(true);
      return { ...answer, text: () => new TextDecoder().decode(answer.body) };
    },
  };
}

/** The service sends something at least every 20 seconds. A phone's connection may end without any notice. */
const LONGEST_SILENCE_MS = 60_000;

/** A stream of events with request headers, which the browser's own `EventSource` doesn't allow. Its end is reported once. */
export function eventStream(
  url: string,
  headers: Record<string, string>,
  longestSilence = LONGEST_SILENCE_MS,
): EventSourceClient {
  const events = new Emitter();
  let onError: ((error: { status?: number; message: string }) => void) | undefined;
  const abort = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const close = () => {
    clearTimeout(timer);
    abort.abort();
  };
  const fail = (error: { status?: number; message: string }) => {
    if (abort.signal.aborted) return;
    close();
    onError?.(error);
  };
  const disconnected = () => fail({ message: 'network error' });
  const waitOn = () => {
    clearTimeout(timer);
    timer = setTimeout(disconnected, longestSilence);
  };

  const dispatch = (lines: readonly string[]): void => {
    let name = 'message';
    let id = '';
    const data: string[] = [];
    for (const line of lines) {
      const at = line.indexOf(':');
      const field = at < 0 ? line : line.slice(0, at);
      const value = at < 0 ? '' : line.slice(at + 1).replace(/^ /, '');
      if (field === 'event') name = value;
      else if (field === 'data') data.push(value);
      else if (field === 'id') id = value;
    }
    if (data.length) events.emit(name, { data: data.join('\n'), id });
  };
  const read = async () => {
    waitOn();
    const response = await fetch(url, {
      headers: { accept: 'text/event-stream', ...headers },
      cache: 'no-store',
      signal: abort.signal,
    });
    if (!response.ok || !response.body) {
      fail({ status: response.status, message: response.statusText });
      return;
    }
    const reader = response.body.getReader();
    const decoder = new TextDecoder();
    let rest = '';
    for (let part = await reader.read(); part.value; part = await reader.read()) {
      waitOn();
      rest += decoder.decode(part.value, { stream: true });
      const blocks = rest.split(/\r?\n\r?\n/);
      rest = blocks.pop() ?? '';
      for (const block of blocks) if (!abort.signal.aborted) dispatch(block.split(/\r?\n/));
    }
  };
  void read().then(disconnected, disconnected);
  return {
    on(event, listener) {
      events.on(event, ({ data, id }: { data: string; id: string }) => listener(data, id));
    },
    onError(listener) {
      onError = listener;
    },
    close,
  };
}
