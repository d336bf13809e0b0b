/*
 * Builds the one object that the converters take their parameters from. The caller's values pass
 * through, and the person's profile, the map from backing notebooks to spaces and the offline
 * marks are read once and added.
 */
import type { Trace } from '../../core/trace';
import type { GraphTransaction, LocalSettings } from '../contracts/graph';
import { OfflineContentStrategy } from '../contracts/plugins';
import { getOfflineNbsFromLocalSettings } from './offline';
import { profileRef } from './shared';
import type { AuthCache, ConverterParams } from './types';

export const BACKING_TO_SPACE = ['workspaces', 'backingNbToWs'] as const;
export const SPACE_TO_BACKING = ['workspaces', 'wsToBackingNb'] as const;

export async function makeConverterParams(given: {
  trc: Trace;
  graphTransaction: GraphTransaction;
  authCache?: AuthCache;
  personalUserId: number;
  vaultUserId: number;
  localSettings: LocalSettings;
  offlineContentStrategy: OfflineContentStrategy;
}): Promise<ConverterParams> {
  const { trc, authCache = new Map(), ...rest } = given;
  const { graphTransaction: tx, personalUserId, localSettings, offlineContentStrategy } = rest;
  // Under the selective strategy, missing or unreadable marks become an empty record, which means
  // that nothing is marked. Under other strategies `nbsMarkedOffline` is left out of the result
  // altogether.
  const marks =
    offlineContentStrategy === OfflineContentStrategy.SELECTIVE
      ? ((await getOfflineNbsFromLocalSettings(trc, localSettings, personalUserId)) ?? {})
      : undefined;
  return {
    ...rest,
    authCache,
    personalProfile: await tx.getNode(trc, null, profileRef(personalUserId)),
    backingNbToWs: (await tx.getSyncState<Record<string, string>>(trc, null, BACKING_TO_SPACE)) ?? {},
    ...(marks && { nbsMarkedOffline: marks }),
  };
}
