/** Converts the stream's documents about boards to nodes and edges. Pins come as separate associations. */
import { pickOrNull } from '../../core/immutable';
import { md5 } from '../../core/md5';
import { BoardEntityTypes, ClippedTabs, CommonTabs, WidgetType } from '../../protocol/boards';
import type { NodeRecord } from '../contracts/graph';
import { link, ref } from '../model/mutators/common';
import {
  createInitialNode,
  type StreamedBlob,
  toBlobV2Fields,
  toBlobV2WithContentFields,
  upsert,
} from '../sync/stream/records';
import type { DocumentConverter, EntityInstance, NodesAndEdges } from '../sync/stream/types';

const { Board, Widget, WidgetContentConflict } = BoardEntityTypes;
const EMPTY = { hash: md5(''), size: 0, path: '', content: '' };
/**
 * Fills the gaps of a missing or partial blob. Spreading null or undefined adds nothing, so an
 * absent blob becomes EMPTY, but a property that is present with the value null still replaces the
 * default.
 */
const blobOf = (value: unknown) => ({ ...EMPTY, ...(value as Partial<StreamedBlob> | null | undefined) });

/**
 * Adds the link from the parent's port to an upserted node. Without a parent ID the node is still
 * stored, just with no edge. Nothing is put in edgesToDelete, so an older link isn't removed here.
 */
function below(instance: EntityInstance, node: NodeRecord, parentType: string, port: string): NodesAndEdges {
  const { id } = (instance.parentEntity ?? {}) as { id?: string };
  return {
    ...upsert(node),
    edges: { edgesToDelete: [], edgesToCreate: id ? [link(ref(parentType, id), port, node, 'parent')] : [] },
  };
}

/**
 * A null from createInitialNode ends the conversion with null, as in the two converters further
 * down.
 */
export const getBoardNode: DocumentConverter = async (_trc, instance) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  const node: NodeRecord = {
    ...initial,
    type: Board,
    NodeFields: {
      ...pickOrNull(instance, 'boardType', 'created', 'updated', 'calendarVersion', 'tasksVersion'),
      ...pickOrNull(instance, 'headerBGMime', 'headerBGFileName'),
      ...pickOrNull(instance, 'headerBGPreviousUploadMime', 'headerBGPreviousUploadFileName'),
      headerBG: toBlobV2Fields(blobOf(instance.headerBG)),
      headerBGPreviousUpload: toBlobV2Fields(blobOf(instance.headerBGPreviousUpload)),
      desktop: pickOrNull((instance.desktop ?? {}) as EntityInstance, 'layout'),
      mobile: pickOrNull((instance.mobile ?? {}) as EntityInstance, 'layout'),
    },
    outputs: { children: {} },
  };
  // A board is the top of its tree, so it needs no parent edge and doesn't go through below.
  return upsert(node);
};

/** Only some widgets have tabs, and each kind has different ones. */
function tabOf({ widgetType, selectedTab }: EntityInstance): string | null {
  // The tab is looked up among the keys but stored as a value, so keys and values of these objects
  // have to agree. A missing tab, or one that belongs to another kind of widget, falls back to the
  // usual one.
  const choose = (tabs: object, usual: string) =>
    Object.hasOwn(tabs, String(selectedTab)) ? String(selectedTab) : usual;
  if (widgetType === WidgetType.Clipped) return choose(ClippedTabs, ClippedTabs.WebClips);
  if (widgetType === WidgetType.Notebooks || widgetType === WidgetType.Notes)
    return choose(CommonTabs, CommonTabs.Recent);
  // Other kinds get null even if the document carries a tab.
  return null;
}
/**
 * The mobile and desktop objects are copied whole, unlike a board's, where just the layout is
 * picked. If one is missing, the result is an empty object and not null.
 */
export const getWidgetNode: DocumentConverter = async (_trc, instance) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  const node: NodeRecord = {
    ...initial,
    type: Widget,
    NodeFields: {
      ...pickOrNull(instance, 'boardType', 'widgetType', 'created', 'updated', 'isEnabled', 'softDelete'),
      mobile: { ...(instance.mobile as object | null) },
      desktop: { ...(instance.desktop as object | null) },
      selectedTab: tabOf(instance),
      content: toBlobV2WithContentFields(blobOf(instance.content)),
    },
    inputs: { parent: {} },
    outputs: { contentProvider: {}, conflicts: {} },
  };
  return below(instance, node, Board, 'children');
};
/**
 * The port has to match the name that the type definition gives for the parent edge on the
 * widget's side, here 'conflicts'.
 */
export const getWidgetContentConflictNodeAndEdges: DocumentConverter = async (_trc, instance) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  const node: NodeRecord = {
    ...initial,
    type: WidgetContentConflict,
    NodeFields: {
      ...pickOrNull(instance, 'created', 'updated'),
      content: toBlobV2WithContentFields(blobOf(instance.content)),
    },
    inputs: { parent: {} },
  };
  return below(instance, node, Widget, 'conflicts');
};
