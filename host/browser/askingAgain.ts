import { steadyNow } from '../../core/time';
import type { Http, HttpRequest, Network, PatientHttp } from '../types';
import { LEAST_BYTES_PER_MS } from './http';

const PATIENCE_MS = 3000;

/**
 * A call without an answer lasts a minute, and all later calls wait for it. This gives up such a call and sends it again
 * when the user is waiting, or when the network has come back. Each time it gets longer to answer.
 */
export function askingAgain(http: Http, network: Network): PatientHttp {
  const running = new Set<() => void>();
  const askAgain = () => {
    for (const hurry of [...running]) hurry();
  };
  let wasReachable = network.isInternetReachable;
  network.onChange((isReachable) => {
    if (wasReachable === false) askAgain();
    wasReachable = isReachable;
  });

  /** Returns null if the call was given up. */
  const send = async (request: HttpRequest, patience: number) => {
    const abort = new AbortController();
    let lastSign = steadyNow();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const hurry = () => {
      clearTimeout(timer);
      const rest = lastSign + patience - steadyNow();
      if (rest > 0) timer = setTimeout(hurry, rest);
      else abort.abort();
    };
    running.add(hurry);
    try {
      return await http.request({
        ...request,
        signal: abort.signal,
        onSign() {
          lastSign = steadyNow();
          request.onSign?.();
        },
      });
    } catch (error) {
      if (abort.signal.aborted) return null;
      throw error;
    } finally {
      clearTimeout(timer);
      running.delete(hurry);
    }
  };
  return {
    askAgain,
    async request(request) {
      if (!request.isRepeatable && request.method !== 'GET') return http.request(request);
      for (let patience = PATIENCE_MS; ; patience *= 2) {
        const response = await send(request, patience + (request.body?.length ?? 0) / LEAST_BYTES_PER_MS);
        if (response) return response;
      }
    },
  };
}
