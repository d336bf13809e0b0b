/** The state of the stream of changes, for support and tests. */
import { GraphQLBoolean } from 'graphql';
import type { Plugin, ResolverEntry } from '../contracts/plugins';
import { operation, schemaToGraphQLType } from '../engine/surface/types';
import { CONNECTION_PATH, type ConnectionInfo } from '../sync/stream/connection';
import type { VantleEventManager } from '../sync/stream/manager';

/** Null until the account's stream has been started. */
export function vantleManagerPlugin(current: () => VantleEventManager | null): Plugin {
  // Asks for the manager at each use instead of keeping it, because it may not exist yet when the
  // plugin is created. Until then the status query and both mutations fail with this error.
  const started = (): VantleEventManager => {
    const manager = current();
    if (!manager) throw new Error('Vantle not yet initialized');
    return manager;
  };
  const vantleStatus: ResolverEntry = {
    type: schemaToGraphQLType(
      { enabled: 'boolean', offline: 'boolean', nextAttempt: 'timestamp', lastConnection: 'timestamp' },
      'VantleStatusResult',
      false,
    ),
    args: {},
    async resolve(_parent, _args, { trc, watcher }) {
      const manager = started();
      // The connection's state comes from storage and the enabled flag from the manager itself.
      // The watcher is passed on with the read of the stored part.
      const stored = await manager
        .getStorage()
        .getSyncState<Partial<ConnectionInfo>>(trc, watcher, CONNECTION_PATH);
      // Before anything is stored, lastAttempt is undefined and therefore not 200, so the stream
      // counts as offline and both times are 0.
      return {
        enabled: manager.isEnabled(),
        offline: stored?.lastAttempt !== 200,
        nextAttempt: stored?.backoff ?? 0,
        lastConnection: stored?.lastConnection ?? 0,
      };
    },
  };
  const clearVantleBackoff: ResolverEntry = {
    type: GraphQLBoolean,
    args: {},
    async resolve(_parent, _args, { trc }) {
      await started().clearBackoff(trc);
      // Read after the clearing has finished, so the answer tells whether the manager is still
      // backing off: false means that the wait is over.
      return started().isBackingOff;
    },
  };
  const testOverrideNewEntityServiceKillSwitch: ResolverEntry = operation(
    GraphQLBoolean,
    { disable: 'boolean' },
    ({ disable }, { trc }) => started().overrideKillSwitch(trc, disable),
  );
  return {
    name: 'vantleManagerPlugin',
    defineQueries: () => ({ vantleStatus }),
    defineMutators: () => ({ clearVantleBackoff, testOverrideNewEntityServiceKillSwitch }),
  };
}
