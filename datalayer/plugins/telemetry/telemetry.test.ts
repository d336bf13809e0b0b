import { createHmac } from 'node:crypto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RetryError } from '../../../core/errors';
import { recordEvent, recordMetric, setDimension } from '../../../core/telemetry';
import type { HttpClientAnswer, HttpClientRequest } from '../../../protocol/zir';
import { telemetryPlugins } from '.';

beforeEach(() => {
  // Just these two are replaced, so the flush delay can be skipped while the rest of the clock
  // stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
const stops: (() => Promise<void>)[] = [];
afterEach(async () => {
  // splice(0) empties the list as it hands it over, so a later test doesn't stop the same plugin
  // again. The plugins stop before the real timers return, while the clock that they set their
  // timers on is still in place.
  for (const stop of stops.splice(0)) await stop();
  vi.useRealTimers();
});

async function started(config: object) {
  const sent: HttpClientRequest[] = [];
  const answers: (number | Error)[] = [];
  const http = {
    async request(_trc: unknown, request: HttpClientRequest): Promise<HttpClientAnswer> {
      sent.push(request);
      // With nothing queued a request succeeds with 200. A queued number becomes the status of an
      // ordinary answer, and a queued Error is thrown as if no answer came.
      const status = answers.shift() ?? 200;
      if (status instanceof Error) throw status;
      return { status, statusText: '', result: '', headers: {} };
    },
  };
  const plugins = telemetryPlugins(http, { deviceIdentifier: 'd', ...config });
  for (const plugin of plugins) {
    await plugin.init?.();
    stops.push(plugin.destructor!);
  }
  const bodies = () => sent.map(({ body }) => JSON.parse(body!) as { events: Record<string, unknown>[] });
  return { plugins, sent, answers, bodies };
}
const cecConfig = { host: 'https://events.example', key: 'k', secret: 's', flushIntervalInSeconds: 15 };
const tap = (label: string) => recordEvent({ category: 'list', action: 'tap', label, row: 4 });

test('without an address nothing goes anywhere', async () => {
  const { plugins } = await started({
    cecConfig: { key: 'k' },
    metricsConfig: { host: 'https://m.example' },
  });
  expect(plugins).toEqual([]);
});

test('events go out signed, twenty at once or when the first has waited', async () => {
  const { sent, bodies } = await started({ cecConfig });
  setDimension('userTier', 'PLUS');
  // Events 0 to 19 fill a batch and leave without the clock moving. Event 20 stays behind until
  // the 15 seconds are over.
  for (let i = 0; i < 21; i++) tap(String(i));
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  await vi.advanceTimersByTimeAsync(15_000);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  setDimension('userTier', '');
  expect(bodies().map(({ events }) => events.length)).toEqual([20, 1]);
  expect(bodies()[1]!.events[0]).toMatchObject({
    label: '20',
    userTier: 'PLUS',
    attributes: JSON.stringify({ row: 4 }),
  });
  const [{ body, headers }] = sent as [HttpClientRequest];
  // The signature covers the exact text of the body, so it has to be computed from what was sent
  // and not from a newly serialized object.
  expect(headers!['X-Signature']).toBe(createHmac('sha256', 's').update(body!).digest('base64'));
});

test.each([
  [new RetryError('offline', 0), ['a', 'b']],
  [503, ['b']],
])('what could not be sent goes out later, but any answer counts as sent: %s', async (failure, labels) => {
  const { sent, answers, bodies } = await started({ cecConfig });
  answers.push(failure);
  tap('a');
  await vi.advanceTimersByTimeAsync(15_000);
  await vi.waitFor(() => expect(sent).toHaveLength(1));
  tap('b');
  await vi.advanceTimersByTimeAsync(15_000);
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(bodies()[1]!.events.map(({ label }) => label)).toEqual(labels);
});

test('metrics carry the name of their source', async () => {
  const metricsConfig = { host: 'https://m.example', clientToken: 't', source: 'phone', batchMode: false };
  const { sent } = await started({ metricsConfig });
  recordMetric({ name: 'start', ddsource: 'other' });
  // Nothing is awaited after recordMetric, so with batchMode off the request has to start within
  // that call. The configured source wins over the metric's own ddsource.
  expect(sent).toMatchObject([{ path: '/v1/input/t', body: '[{"name":"start","ddsource":"phone"}]\n' }]);
});
