import { InternalError } from '../core/errors';
import type { ThriftComm } from '../datalayer/contracts/stores';

/** Plain answers in place of the service's methods that the note service doesn't have yet, and the calls made. */
export function stubService(answers: Record<string, unknown> = {}) {
  const calls: [method: string, ...args: unknown[]][] = [];
  const store = new Proxy(
    {},
    {
      get:
        (_target, method: string) =>
        async (_trc: unknown, _token: string, ...args: unknown[]) => {
          calls.push([method, ...args]);
          if (!(method in answers)) throw new InternalError(`No answer to ${method}`);
          const answer = answers[method];
          return typeof answer === 'function' ? answer(...args) : answer;
        },
    },
  );
  const get = () => store;
  const thriftComm = new Proxy({}, { get: () => get }) as ThriftComm;
  return { thriftComm, calls, named: (method: string) => calls.filter(([name]) => name === method) };
}
