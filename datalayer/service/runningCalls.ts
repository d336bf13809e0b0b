import { RetryError } from '../../core/errors';
import type { Http, ResourceCache } from '../../host/types';

/**
 * Network calls that the current account is waiting for. When it is closed, no caller waits any longer: what was to be
 * sent is on disk, and is sent another time.
 */
export class RunningCalls {
  private readonly waiting = new Set<(error: Error) => void>();

  giveUp(): void {
    for (const reject of [...this.waiting]) reject(new RetryError('The account was closed', 0));
  }
  private async untilGivenUp<T>(call: Promise<T>): Promise<T> {
    let reject: (error: Error) => void = () => {};
    const end = new Promise<never>((_resolve, fail) => {
      reject = fail;
    });
    this.waiting.add(reject);
    try {
      return await Promise.race([call, end]);
    } finally {
      this.waiting.delete(reject);
    }
  }

  http(http: Http): Http {
    return { request: (request) => this.untilGivenUp(http.request(request)) };
  }
  /** Also stops sending and fetching files, which takes longest. */
  resourceCache(cache: ResourceCache): ResourceCache {
    return new Proxy(cache, {
      get: (target, name) => {
        if (name === 'fetchResource' || name === 'uploadResource')
          return (...args: [never, never]) => this.untilGivenUp<unknown>(target[name](...args));
        const value: unknown = Reflect.get(target, name);
        return typeof value === 'function' ? value.bind(target) : value;
      },
    });
  }
}
