/** Finds the converter of a node type, and translates ids between the service and the graph. */
import { type Trace, traceAsync } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction, LocalSettings, NodeRecord, NodeRef } from '../contracts/graph';
import { InvitationConverter } from './invitation';
import { noteLeftFile } from './leftFiles';
import { updateNodeTypeCount } from './limits';
import { MembershipConverter } from './membership';
import { MessageConverter } from './message';
import { NoteConverter } from './note';
import { NotebookConverter } from './notebook';
import { customToService } from './noteCommands';
import { handleErrorToService } from './noteFailures';
import { ProfileConverter } from './people';
import { convertProfileGuidFromService } from './profileIds';
import { BetaFeatureConverter, PromotionConverter } from './promotion';
import { ResourceConverter } from './resource';
import { SavedSearchConverter } from './savedSearch';
import { ShortcutConverter } from './shortcut';
import { StackConverter } from './stack';
import { TagConverter } from './tag';
import { ThreadConverter } from './thread';
import type { NodeConverter } from './types';
import { UserConverter } from './user';
import { WorkspaceConverter } from './workspace';

/**
 * Keeps one lookup from node type to converter as module state, built at the first lookup and
 * shared by all callers until a test replaces or clears it. The id translations and the deletion
 * hook go through getNodeConverter, so a type without a converter is no error there: its ids pass
 * through unchanged, and the hook skips the converter's share of the work. Guids of profiles that
 * come from the service take a path of their own, which needs a source type.
 */
type Table = Readonly<Record<string, NodeConverter>>;
let table: Table | null = null;

/**
 * Should two converters have the same nodeType, the later one in the list wins. The Note entry is
 * a copy of NoteConverter that gets two handlers here, so code that imports NoteConverter directly
 * doesn't see them.
 */
const builtIn = (): Table =>
  Object.fromEntries(
    [
      ResourceConverter,
      BetaFeatureConverter,
      InvitationConverter,
      MembershipConverter,
      MessageConverter,
      {
        ...NoteConverter,
        customToService: traceAsync(NoteConverter.nodeType, customToService),
        handleErrorToService: traceAsync(NoteConverter.nodeType, handleErrorToService),
      },
      NotebookConverter,
      ProfileConverter,
      PromotionConverter,
      SavedSearchConverter,
      ShortcutConverter,
      StackConverter,
      TagConverter,
      ThreadConverter,
      WorkspaceConverter,
      UserConverter,
    ].map((converter: NodeConverter) => [converter.nodeType, converter]),
  );

export function getNodeConverter(nodeType: string): NodeConverter | null {
  table ??= builtIn();
  // The table is a plain object, so without hasOwn a type named "constructor" would find what
  // objects inherit instead of giving null.
  return (Object.hasOwn(table, nodeType) && table[nodeType]) || null;
}
/**
 * Replaces the whole table, so a type that the given one lacks has no converter at all until the
 * reset.
 */
export const testOverrideConverters = (converters: Table): void => {
  table = converters;
};
export const testResetConverters = (): void => {
  table = null;
};

export function convertGuidFromService(guid: string | number, nodeType: string, source?: string): string {
  if (nodeType === CoreEntityTypes.Profile) {
    if (!source) throw new Error('Must provide a source type for converting Profile guids');
    return convertProfileGuidFromService(source, guid);
  }
  // Numbers come out as strings either way: 42 with a type that has no converter gives "42".
  return getNodeConverter(nodeType)?.convertGuidFromService(String(guid)) ?? String(guid);
}
export const convertGuidToService = (id: string, nodeType: string): string =>
  getNodeConverter(nodeType)?.convertGuidToService(id) ?? id;

/** Runs for every node that leaves the graph. */
export const onNodeDeleted =
  (localSettings: () => LocalSettings) =>
  async (trc: Trace, tx: GraphTransaction, ref: NodeRef, former: NodeRecord | null): Promise<void> => {
    // The settings are read at the time of the deletion, and only if the converter has an
    // onDelete.
    await getNodeConverter(ref.type)?.onDelete?.(trc, tx, localSettings(), ref.id);
    // Lowers the count in the first context only, so a node in two contexts is counted off once.
    // Without a former record nothing is counted.
    for (const context of former?.syncContexts.slice(0, 1) ?? [])
      await updateNodeTypeCount(trc, tx, context, ref.type, -1);
    if (former?.type === CoreEntityTypes.Attachment) await noteLeftFile(trc, tx, former);
  };
