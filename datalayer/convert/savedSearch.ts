/*
 * Carries saved searches between the graph and the service. What the service sends becomes a node
 * that replaces the stored one, and a creation ends on the same path, with the service's answer as
 * the record. An update sends just the fields that differ and then stores the confirmed change,
 * while a deletion changes nothing in the graph here. Calls go out through `connectAsUser`,
 * whatever sync context is passed in.
 */
import { NotFoundError } from '../../core/errors';
import { type Trace, traceAsync } from '../../core/trace';
import type { TSavedSearch } from '../../protocol/service';
import { CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../contracts/constants';
import type { NodeChange, NodeRecord } from '../contracts/graph';
import { connectAsUser } from './contexts';
import { settlePlaceFirst } from './returns';
import { createdBefore, isGoneSince, nodeFromService, storeUpdate, withFreeName } from './shared';
import type { ConverterParams, NodeConverter } from './types';

const searchRef = (id: string) => ({ id, type: CoreEntityTypes.SavedSearch });
async function searchFromService(
  trc: Trace,
  { graphTransaction }: ConverterParams,
  syncContext: string,
  search: TSavedSearch,
): Promise<boolean> {
  const node = nodeFromService(
    searchRef(search.guid ?? ''),
    { version: search.updateSequenceNum, label: search.name, NodeFields: { query: search.query ?? '' } },
    {},
    { shortcut: {} },
  );
  return !(await graphTransaction.replaceNodeAndEdges(trc, syncContext, node));
}
const { SavedSearch } = CoreEntityTypes;
export const SavedSearchConverter = {
  nodeType: SavedSearch,
  convertGuidFromService: (guid: string) => guid,
  convertGuidToService: (id: string) => id,
  convertFromService: traceAsync(SavedSearch, searchFromService),
  createOnService: traceAsync(
    SavedSearch,
    async (
      trc,
      params: ConverterParams,
      _syncContext: string,
      node: NodeRecord<'SavedSearch'>,
      seed: string,
    ) => {
      const { noteStore, token } = connectAsUser(params);
      const { query } = node.NodeFields;
      // After a repeated try the service may report that the GUID exists. `createdBefore` then
      // gives a record with just GUID, name and version, or null if the node is already here;
      // other errors go on to the caller.
      const made: TSavedSearch | null = await noteStore
        .createSearch(trc, token, { name: node.label, query, seed })
        .catch((error) => createdBefore(trc, params, PERSONAL_USER_CONTEXT, node, error));
      // If synchronization has come to 40, a record from `createdBefore` has version 41, which
      // counts as new and is stored. It has no query, so the node's own is put in first, and the
      // query of a full answer overrides it.
      if (made && !(await isGoneSince(trc, params, PERSONAL_USER_CONTEXT, node, made.updateSequenceNum)))
        await searchFromService(trc, params, PERSONAL_USER_CONTEXT, { query, ...made });
      return true;
    },
  ),
  updateToService: traceAsync(
    SavedSearch,
    async (trc, params: ConverterParams, _syncContext: string, id: string, change: NodeChange) => {
      const tx = params.graphTransaction;
      const node = await tx.getNode(trc, null, searchRef(id));
      if (!node) throw new NotFoundError(id, `Missing saved search ${id} from local graph storage`);
      const query = change.NodeFields?.query as string | undefined;
      // The service leaves fields that aren't named as they are.
      const update: TSavedSearch = {
        ...(change.label !== undefined && change.label !== node.label && { name: change.label }),
        ...(query && query !== node.NodeFields.query && { query }),
      };
      if (Object.keys(update).length > 0) {
        await settlePlaceFirst(trc, params, node);
        const { noteStore, token } = connectAsUser(params);
        const version = await noteStore.updateSearch(trc, token, { guid: id, ...update });
        // The answer's version decides: with the node at 8, an answer of 8 stores nothing and 9
        // stores the change.
        await storeUpdate(trc, params, PERSONAL_USER_CONTEXT, node, { ...change, version });
      }
      return true;
    },
  ),
  deleteFromService: traceAsync(
    SavedSearch,
    async (trc, params: ConverterParams, _syncContext: string, ids: readonly string[]) => {
      const { noteStore, token } = connectAsUser(params);
      // An error ends the loop, when the earlier ids are already expunged.
      for (const id of ids) await noteStore.expungeSearch(trc, token, id);
      return false;
    },
  ),
  applyEdgeChangesToService: async () => false,
  async handleErrorToService(_trc, error, _params, op) {
    return withFreeName(error, SavedSearch, op);
  },
} satisfies NodeConverter;
