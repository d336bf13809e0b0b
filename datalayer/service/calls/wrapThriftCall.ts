/** All calls to the service's stores go through here, so that callers see only the data layer's own errors. */
import { ExponentialBackoffManager } from '../../../core/backoff';
import { RetryError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { AsyncTracePool, type Trace, traceEventEnd, traceEventStart } from '../../../core/trace';
import { toServiceToken } from '../auth/serviceToken';
import { mapFailure, textOf } from './mapFailure';

const logger = createLogger('vellora:calls');
const traces = new AsyncTracePool('ThriftRpc');

const DEFAULT_BACKOFF_MS = 16_000;
const SMALLEST_BACKOFF_MS = 1000;
/**
 * One gate serves all calls of this module, so a throttled call also holds back calls with other
 * names or tokens.
 */
let gate = new ExponentialBackoffManager(DEFAULT_BACKOFF_MS);

/** Starts again without a delay, and with another longest one. */
export function updateThriftBackoffManager(maximum: number): void {
  if (maximum < SMALLEST_BACKOFF_MS) logger.debug('Max backoff timeout value is too small. Set to default');
  // 999 gives a gate with 16,000, while 1000 is taken as it is.
  gate = new ExponentialBackoffManager(maximum < SMALLEST_BACKOFF_MS ? DEFAULT_BACKOFF_MS : maximum);
}

interface RpcClient {
  argumentNames(rpcName: string): readonly string[];
}

export async function wrapThriftCall<C extends RpcClient, R>(
  trc: Trace,
  token: string,
  rpcName: string,
  client: C,
  operation: (client: C, args: readonly unknown[]) => Promise<R>,
  ...args: unknown[]
): Promise<R> {
  const delay = gate.getDelayDuration();
  // Refuses before any trace begins, so there is nothing to end on this path.
  if (delay > 0) throw new RetryError('Slowing down request', delay);
  const sentToken = toServiceToken(token, args);

  const handle = traces.alloc(trc.testEventTracker);
  traceEventStart(handle, rpcName);
  traceEventStart(trc, rpcName);
  // Has to run exactly once for each started call, because it also gives the handle back to the
  // pool.
  const end = (failure?: string) => {
    traceEventEnd(trc, rpcName, failure);
    traceEventEnd(handle, rpcName, failure);
    traces.release(handle);
  };
  let result: R;
  try {
    result = await operation(client, args);
  } catch (failure) {
    // The traces are ended before the failure is translated.
    end(textOf(failure));
    throw mapFailure(failure, {
      token,
      rpcName,
      gate,
      // Passed as a function, so the text is built only if the mapping asks for it.
      render: () => render(rpcName, args, client.argumentNames(rpcName), sentToken),
    });
  }
  end();
  // Only a success opens the gate from here. After a failure, the gate is left to mapFailure.
  gate.resetDelay();
  return result;
}

const SECRET = /password|secret|code$|token|credential|sharekey/i;
const LOGGED_TEXT_LENGTH = 200;

/** The call as text, for finding faults: without secrets, and without whole notes. */
function render(rpcName: string, args: readonly unknown[], names: readonly string[], token: string): string {
  // Also serves as the replacer of JSON.stringify, so it sees nested fields with their own keys.
  // The token is looked for before the key is, so a token field shows "<authToken>" instead of
  // vanishing.
  const clean = (key: string, value: unknown): unknown => {
    if (value instanceof Uint8Array) return `<${value.length} bytes>`;
    if (typeof value !== 'string') return value;
    if (token && value.includes(token)) return value.replaceAll(token, '<authToken>');
    if (SECRET.test(key)) return undefined;
    return value.length > LOGGED_TEXT_LENGTH ? `${value.slice(0, LOGGED_TEXT_LENGTH)}…` : value;
  };
  // The first clean supplies the argument's name, since stringify passes an empty key at the top.
  // A long text goes through twice without harm: 250 characters become 200 and an ellipsis, and
  // the second pass cuts to the same text.
  const texts = args.map((arg, i) => JSON.stringify(clean(names[i] ?? '', arg), clean) ?? '"<hidden>"');
  return `${rpcName}(${texts.join(',')})`;
}
