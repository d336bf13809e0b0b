/** Messages for the user about damaged files that had to be replaced. They are kept until the user has read them. */
import { GraphQLList } from 'graphql';
import { uuid } from '../../core/ids';
import { safeParse } from '../../core/json';
import type { Trace } from '../../core/trace';
import type { LocalSettings, Watcher } from '../contracts/graph';
import type { Plugin } from '../contracts/plugins';
import type { Rescue } from '../engine/graph/rescue';
import { GenericMutationResult } from '../engine/surface/results';
import { always, operation, schemaToGraphQLType } from '../engine/surface/types';

/**
 * Keeps a list of notices as one JSON text under a single system setting. Adding and dismissing
 * both read the whole list, change it and write it back, while the query returns it as stored. The
 * query hands its watcher to the read, and the two writers pass null since they need the list only
 * once.
 */
interface StorageNotice {
  id: string;
  /** How much of the unsent data could be copied. */
  rescued: Rescue;
}

const KEY = 'storageNotices';
/**
 * A setting that holds nothing yet counts as an empty list, so callers needn't handle null.
 */
const read = async (settings: LocalSettings, trc: Trace, watcher: Watcher | null): Promise<StorageNotice[]> =>
  safeParse<StorageNotice[]>(await settings.getSystemValue(trc, watcher, KEY)) ?? [];
const write = (settings: LocalSettings, trc: Trace, notices: readonly StorageNotice[]) =>
  settings.setSystemValue(trc, KEY, JSON.stringify(notices));

/**
 * The new notice goes to the end, so the list stays in the order in which notices were added. Its
 * fresh id is what storageNoticeDismiss later needs.
 */
export async function addStorageNotice(trc: Trace, settings: LocalSettings, rescued: Rescue): Promise<void> {
  await write(settings, trc, [...(await read(settings, trc, null)), { id: uuid(), rescued }]);
}

export const storageNoticesPlugin: Plugin = {
  name: 'StorageNotices',
  defineQueries: () => ({
    StorageNotices: {
      type: new GraphQLList(
        schemaToGraphQLType({ id: 'string', rescued: ['whole', 'partial', 'later'] }, 'StorageNotice'),
      ),
      ...always,
      args: {},
      resolve: (_parent, _args, { trc, watcher, localSettings }) => read(localSettings, trc, watcher),
    },
  }),
  defineMutators: () => ({
    storageNoticeDismiss: operation(
      GenericMutationResult,
      { id: 'string' },
      async ({ id }, { trc, localSettings }) => {
        // An id that isn't in the list removes nothing, and the answer is still a success, so
        // dismissing twice does no harm.
        const rest = (await read(localSettings, trc, null)).filter((notice) => notice.id !== id);
        await write(localSettings, trc, rest);
        return { success: true };
      },
    ),
  }),
};
