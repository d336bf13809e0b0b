/*
 * Feeds wrapThriftCall operations that throw a chosen failure, and compares the error that reaches
 * the caller with the expected one. The delay gate is module state of the tested code, so a new
 * one is put in place before each test, and fake timers decide when its delay is over. The table
 * covers how single failures are translated. The tests after it cover how the gate shuts, grows
 * and opens, and how a call is written into an error message.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { AccessBlockedError, AuthError, RetryError, ServiceError } from '../../../core/errors';
import { createTraceContext, setTraceSink } from '../../../core/trace';
import {
  QDRSErrorCode,
  QDRSNotFoundException,
  QDRSSystemException,
  QDRSUserException,
} from '../../../protocol/service';
import { sharedNoteToken } from '../auth/serviceToken';
import { HTTPException, NetworkException, TransportException } from './failures';
import { updateThriftBackoffManager, wrapThriftCall } from './wrapThriftCall';

const trc = createTraceContext('test');
/**
 * The names belong to the arguments by position: the token comes first, then whatever a test
 * passes as further arguments.
 */
const client = { argumentNames: () => ['authenticationToken', 'oneTimeCode', 'request'] };
/**
 * The token goes in twice, once for the wrapper itself and once as the first argument of the call,
 * as the service expects it there.
 */
const call = (outcome: unknown, token = 'tok', ...more: unknown[]) =>
  wrapThriftCall(
    trc,
    token,
    'doIt',
    client,
    async () => {
      // Whatever isn't 'fine' is thrown as it is, so a row can also throw a plain object that is
      // no Error.
      if (outcome !== 'fine') throw outcome;
      return outcome;
    },
    token,
    ...more,
  );
/**
 * Turns the rejection into a value. The rejection handler is the second argument of the same then,
 * so an unexpected success fails the test instead of being returned as the error.
 */
const failureOf = (outcome: unknown, token?: string, ...more: unknown[]): Promise<Error> =>
  call(outcome, token, ...more).then(
    () => expect.unreachable(),
    (error) => error,
  );
/**
 * The wrapper finds the status and the headers one level down, inside the transport error.
 */
const http = (status: number, headers: Record<string, string> = {}) =>
  new TransportException('', new HTTPException('text', 'u', status, headers));
const user = (errorCode: number, parameter?: string) =>
  new QDRSUserException({ errorCode, ...(parameter && { parameter }) });
const system = (errorCode: number, rateLimitDuration?: number) =>
  new QDRSSystemException({ errorCode, message: 'why', ...(rateLimitDuration && { rateLimitDuration }) });
const code = QDRSErrorCode;

// The timers are faked before the gate is made, so that it never sees the real clock. Without a
// new gate, the delay of one test would refuse the calls of the next.
beforeEach(() => {
  vi.useFakeTimers();
  updateThriftBackoffManager(16_000);
});
afterEach(() => {
  vi.useRealTimers();
  setTraceSink(null);
});

// Each row holds a name, the thrown failure and the expected error. A new gate gives 1000 ms as
// its first delay, which is the timeout of the rows whose failure brings no duration. A duration
// from the service is in seconds, so 30 becomes 30,000 ms.
test.each<[string, unknown, Error]>([
  [
    'no answer',
    new TransportException('', new NetworkException('gone', 'u')),
    new RetryError('NetworkException: gone', 30_000, 'NO_CONNECTION'),
  ],
  ['503', http(503), new RetryError('http.503', 30_000, 'SERVICE_FAILED')],
  ['501', http(501), new AccessBlockedError(501, 'text')],
  ['404', http(404), new AccessBlockedError(404, 'text')],
  ['426', http(426), new AuthError('CLIENT_NOT_SUPPORTED', 'tok', '426')],
  ['blocked', http(429, { 'x-qd-shape': 'true' }), new AccessBlockedError(429, 'text')],
  ['throttled', http(429, { 'x-qd-shape': 'True' }), new RetryError('http.429', 1000)],
  ['bad token', user(code.BAD_DATA_FORMAT, 'authenticationToken'), new AuthError('BAD_AUTH_TOKEN', 'tok')],
  ['bad data', user(code.BAD_DATA_FORMAT, 'x'), new ServiceError('BAD_DATA_FORMAT', 'x', undefined, 2)],
  [
    'closed business account',
    user(code.PERMISSION_DENIED, 'businessUserStatus'),
    new AuthError('BUSINESS_ACCOUNT_DEACTIVATED', 'tok', 'businessUserStatus'),
  ],
  ['denied', system(code.PERMISSION_DENIED), new AuthError('PERMISSION_DENIED', 'tok')],
  [
    'missing argument',
    user(code.DATA_REQUIRED, 'authenticationToken'),
    new ServiceError('DATA_REQUIRED', 'authenticationToken', undefined, 5),
  ],
  [
    'old password',
    user(code.AUTH_EXPIRED, 'password'),
    new AuthError('PASSWORD_RESET_REQUIRED', 'tok', 'password'),
  ],
  ['expired', system(code.AUTH_EXPIRED), new AuthError('AUTH_EXPIRED', 'tok')],
  ['shard', system(code.SHARD_UNAVAILABLE), new RetryError('SHARD_UNAVAILABLE', 15_000, 'SERVICE_FAILED')],
  ['30 seconds', system(code.RATE_LIMIT_REACHED, 30), new RetryError('RATE_LIMIT_REACHED', 30_000)],
  ['0 seconds', system(code.RATE_LIMIT_REACHED, 0), new RetryError('RATE_LIMIT_REACHED', 1000)],
  ['refused rate', user(code.RATE_LIMIT_REACHED), new RetryError('RATE_LIMIT_REACHED', 1000)],
  ['quota', system(code.QUOTA_REACHED), new ServiceError('QUOTA_REACHED', '', 'why', 7)],
  [
    'a code without a name',
    user(30, 'x'),
    new ServiceError('QDRSUserException', 'x', 'errorCode=30 parameter=x', 30),
  ],
  [
    'a code without a row',
    system(code.INTERNAL_ERROR),
    new ServiceError(
      'QDRSSystemException',
      '',
      'errorCode=4 message=why rateLimitDuration=undefined',
      code.INTERNAL_ERROR,
    ),
  ],
  [
    'not found',
    new QDRSNotFoundException({ key: 'k' }),
    new ServiceError('QDRSNotFoundException', '', 'identifier=undefined key=k'),
  ],
  ['a fault of ours', new Error('ours'), new Error('ours')],
  ['something else', { errorCode: 3 }, new ServiceError('{"errorCode":3}', '', undefined, 3)],
])('%s', async (_name, failure, expected) => {
  const error = await failureOf(failure);
  expect(error).toEqual(expected);
  // Comparing two errors needn't reach fields such as timeout or errorCode, so these are compared
  // once more as plain objects.
  expect({ ...error }).toEqual({ ...expected });
});

test('a missing token is told from a refused one', async () => {
  // The exception is the same as in the row 'missing argument', which expects a ServiceError. Only
  // the token of the call differs.
  const error = await failureOf(user(code.DATA_REQUIRED, 'authenticationToken'), '');
  expect(error).toMatchObject({ name: 'AuthError', errorCode: 'INVALID_AUTH' });
});

describe('the gate', () => {
  test('shuts after a throttled call and opens with the next success', async () => {
    // This call starts while the gate is open. The gate is looked at only at the start, so the
    // throttling that follows can't refuse it.
    const slow = call('fine');
    await failureOf(http(429));
    const events = vi.fn();
    setTraceSink(events);
    // No fake time has passed, so the full 1000 ms are left. The gate refuses before tracing
    // starts, which is why the sink sees no event.
    expect(await failureOf('fine')).toEqual(new RetryError('Slowing down request', 1000));
    expect(events).not.toHaveBeenCalled();
    await slow;
    // The clock is set back.
    vi.setSystemTime(Date.now() - 86_400_000);
    // The delay has to end after 1000 ms have passed, although the date is now a day earlier than
    // when it began.
    vi.advanceTimersByTime(1000);
    await expect(call('fine')).resolves.toBe('fine');
    // The success has reset the delay, so it starts at 1000 again. The next throttled call has no
    // success before it, and doubles it to 2000.
    expect(await failureOf(http(429))).toMatchObject({ timeout: 1000 });
    vi.advanceTimersByTime(1000);
    expect(await failureOf(http(429))).toMatchObject({ timeout: 2000 });
  });
  test('keeps its longest delay within reason', async () => {
    updateThriftBackoffManager(1000);
    await failureOf(http(429));
    vi.advanceTimersByTime(1000);
    // A second failure in a row would give 2000, but the maximum holds it at 1000.
    expect(await failureOf(http(429))).toMatchObject({ timeout: 1000 });
    // 999 is below the smallest maximum, so the default is taken. The new gate is open at once,
    // though the old one had 1000 ms left.
    updateThriftBackoffManager(999);
    await expect(call('fine')).resolves.toBe('fine');
  });
});

test('an unreadable answer is described without secrets', async () => {
  const token = sharedNoteToken('tok', 'guid');
  const error = await failureOf(new Error('Unable to receive doIt: tooth'), token, '123456', {
    password: 'hunter2',
    authenticationToken: 'tok',
    title: 'plan',
  });
  expect(error).toMatchObject({ errorType: 'ThriftParseError', errorKey: 'doIt' });
  // '123456' belongs to oneTimeCode and becomes "<hidden>" as a whole argument, while the password
  // inside the request loses its key too. Both places that held the token show "<authToken>".
  expect(error.message).toMatch(
    /^Failed to parse Thrift response for call to doIt\("<authToken>","<hidden>",\{"authenticationToken":"<authToken>","title":"plan"\}\): /,
  );
});
