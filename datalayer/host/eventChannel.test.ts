/*
 * Runs the channel starter against an in-memory graph store with faked collaborators, then drives
 * the callbacks it hands to the availability service by hand, checking argument forwarding,
 * toggling and the remembered state.
 */
import { expect, test } from 'vitest';
import { LogLevel, setLogLevel } from '../../core/logger';
import { createTraceContext, type Trace } from '../../core/trace';
import { openMemory } from '../../host/worker/sqlite';
import { GraphStore } from '../engine/graph/store';
import { coreTypes } from '../model/types';
import type { VantleGraphAccess } from '../sync/types';
import { eventChannelStarter, type ServiceAvailabilityOptions } from './eventChannel';

setLogLevel(LogLevel.OFF);

test('the channel is switched off while its service is down, and remembers whether it was up', async () => {
  const store = new GraphStore(await openMemory(), coreTypes);
  const trc = createTraceContext('test');
  const switched: boolean[] = [];
  let watcher: ServiceAvailabilityOptions<string> | undefined;
  let given: unknown[] = [];
  const start = eventChannelStarter({
    httpProvider: 'http',
    dataHelpers: 'helpers',
    // The assignment both captures the options and returns them as the service, so `watcher` is
    // also what `init` should receive last.
    newServiceAvailability: (options: ServiceAvailabilityOptions<string>) => (watcher = options),
    newEventManager: () =>
      ({
        init: async (...args: unknown[]) => {
          given = args;
        },
      }) as never,
  });
  // Read on each call, so flipping it later affects the toggle already handed over.
  let fails = false;
  const toggle = async (_t: Trace, isDisabled: boolean) => {
    if (fails) throw new Error('not now');
    switched.push(isDisabled);
  };
  const graph = store as unknown as VantleGraphAccess;
  await start(trc, 'host', 'token', 'jwt', 'client', graph, true, toggle);
  expect(given).toEqual([trc, 'host', 'token', 'jwt', graph, 'client', 'helpers', true, toggle, watcher]);

  // Availability is inverted into `isDisabled`: false gives true, true gives false.
  await watcher!.onChange(false);
  await watcher!.onChange(true);
  expect(switched).toEqual([true, false]);
  fails = true;
  // A throwing toggle must not reject `onChange`, or this await would fail the test.
  await watcher!.onChange(false);

  // Null means nothing saved yet, distinct from a saved false.
  expect(await watcher!.getLastAvailability()).toBeNull();
  await watcher!.saveLastAvailability(createTraceContext('poll'), false);
  expect(await watcher!.getLastAvailability()).toBe(false);
});
