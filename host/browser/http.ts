import { type EventSourceClient, type Http, type Network, NetworkFailure } from '../types';

const TIMEOUT = 60_000;
/** A body may take its time, as long as it goes at 20 KB a second. */
const SLOWEST_UPLOAD = 20;

async function readAll(response: Response, onPart: () => void): Promise<Uint8Array> {
  const parts: Uint8Array[] = [];
  let size = 0;
  const reader = response.body?.getReader();
  for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
    onPart();
    parts.push(part.value);
    size += part.value.length;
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

export function browserHttp(resolveAddress: (url: string) => string, network: Network): Http {
  return {
    async request({ method, url, headers, body, withCredentials, timeout = TIMEOUT }) {
      const abort = new AbortController();
      let timer: ReturnType<typeof setTimeout> | undefined;
      const waitFor = (time: number) => {
        clearTimeout(timer);
        timer = setTimeout(() => abort.abort(new Error('No answer in time')), time);
      };
      waitFor(timeout + (body?.length ?? 0) / SLOWEST_UPLOAD);
      let response: Response;
      let bytes: Uint8Array;
      try {
        response = await fetch(resolveAddress(url), {
          method,
          headers: headers ?? {},
          credentials: withCredentials ? 'include' : 'omit',
          cache: 'no-store',
          signal: abort.signal,
          ...(body !== undefined && { body: body as string | Uint8Array<ArrayBuffer> }),
        });
        waitFor(timeout);
        bytes = await readAll(response, () => waitFor(timeout));
      } catch (error) {
        network.report(false);
        throw new NetworkFailure(error instanceof Error ? error.message : String(error), url);
      } finally {
        clearTimeout(timer);
      }
      network.report(true);
      return {
        status: response.status,
        statusText: response.statusText,
        headers: Object.fromEntries(response.headers),
        body: bytes,
        text: () => new TextDecoder().decode(bytes),
      };
    },
  };
}

/** A stream of events that takes request headers, which the browser's own client doesn't. */
export function eventStream(url: string, headers: Record<string, string>): EventSourceClient {
  const listeners = new Map<string, ((data: string, id: string) => void)[]>();
  let onError: ((error: { status?: number; message: string }) => void) | undefined;
  const abort = new AbortController();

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
    if (data.length) for (const listener of listeners.get(name) ?? []) listener(data.join('\n'), id);
  };
  void (async () => {
    try {
      const response = await fetch(url, {
        headers: { accept: 'text/event-stream', ...headers },
        cache: 'no-store',
        signal: abort.signal,
      });
      if (!response.ok || !response.body) {
        onError?.({ status: response.status, message: response.statusText });
        return;
      }
      const reader = response.body.getReader();
      const decoder = new TextDecoder();
      let rest = '';
      for (;;) {
        const { done, value } = await reader.read();
        if (done) break;
        rest += decoder.decode(value, { stream: true });
        const events = rest.split(/\r?\n\r?\n/);
        rest = events.pop() ?? '';
        for (const event of events) dispatch(event.split(/\r?\n/));
      }
      onError?.({ message: 'The stream has ended' });
    } catch (error) {
      if (!abort.signal.aborted)
        onError?.({ message: error instanceof Error ? error.message : String(error) });
    }
  })();
  return {
    on(event, listener) {
      listeners.set(event, [...(listeners.get(event) ?? []), listener]);
    },
    onError(listener) {
      onError = listener;
    },
    close: () => abort.abort(),
  };
}
