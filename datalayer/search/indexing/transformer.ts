/** Makes documents for the engine from what was read from the graph. */
import { CoreEntityTypes } from '../../contracts/constants';
import { type NodeRecord, StorageChangeType } from '../../contracts/graph';
import { convertGuidToService } from '../../convert/registry';
import { SearchStorageEventType } from '../conversions';
import type { SearchDocument } from '../engine/document';
import { QDDocumentType } from '../engine/fields';
import type { SearchStorageChangeEvent } from './events';
import type { ExtractedSearchRecord } from './extractor';

const { Note, Notebook, Workspace, Tag, Message, Profile } = CoreEntityTypes;

/**
 * Items with type INDEX carry a document. For DELETE the guid alone is enough, so document stays
 * unset.
 */
export interface SearchLoadItem {
  type: SearchStorageEventType;
  /** The service's id. */
  guid: string;
  document?: SearchDocument;
}

/**
 * Gives undefined for a missing node, so a note without a notebook gets no notebook entry, and the
 * tag list below can drop gaps with "?? []".
 */
const named = (node: NodeRecord | null | undefined, type: string) =>
  node ? { guid: convertGuidToService(node.id, type), name: node.label } : undefined;
/**
 * A missing or empty id is passed on as it is instead of being converted.
 */
const person = (id: string | undefined) => id && convertGuidToService(id, Profile);

/**
 * Relies on the record of a note having its note part filled in, as process calls this for nodes
 * of type Note alone.
 */
function noteDocument(guid: string, { data: [node], note }: ExtractedSearchRecord): SearchDocument {
  // Takes out the parts that need another shape. What remains in fields goes into the document
  // unchanged, and since it is spread first, the keys written after it win over equal names.
  const { containerInfo, tags, attachments, tasks, qdmlContent, creatorId, lastEditorId, ...fields } = note!;
  return {
    ...fields,
    guid,
    type: QDDocumentType.NOTE,
    version: node.version,
    content: qdmlContent ?? '',
    isActive: !node.NodeFields.deleted,
    notebook: named(containerInfo.notebook, Notebook),
    space: named(containerInfo.workspace, Workspace),
    stack: containerInfo.stack,
    tags: tags.flatMap((tag) => named(tag, Tag) ?? []),
    creatorId: person(creatorId),
    lastEditorId: person(lastEditorId),
    resourceRecoTopTexts: attachments.flatMap(({ recognitionData }) => recognitionData ?? []),
    resourceFileNames: attachments.flatMap(({ filename }) => filename || []),
    resourceMimes: attachments.flatMap(({ mime }) => mime || []),
    tasks: tasks.map(({ label, taskCompleted }) => ({ content: label, isCompleted: taskCompleted })),
  };
}

export class SearchTransformer {
  /**
   * Turns a record into one item or none, in the order of the input. An error in one record
   * rejects the whole batch.
   */
  async process(
    records: readonly (ExtractedSearchRecord | SearchStorageChangeEvent)[],
  ): Promise<SearchLoadItem[]> {
    return records.flatMap((record): SearchLoadItem[] => {
      const { nodeRef, eventType } = record;
      const guid = convertGuidToService(nodeRef.id, nodeRef.type);
      // Must come before the check for data: a deletion needs nothing but the id, and a plain
      // change event has no data to offer.
      if (eventType === StorageChangeType.Delete) return [{ type: SearchStorageEventType.DELETE, guid }];
      // A change event that isn't a deletion has no content to index, so it yields nothing. After
      // this line the record is known to be an extracted one.
      if (!('data' in record)) return [];
      const [node] = record.data;
      const document: SearchDocument | null =
        nodeRef.type === Note
          ? noteDocument(guid, record)
          : nodeRef.type === Message
            ? {
                guid,
                type: QDDocumentType.MESSAGE,
                version: node.version,
                content: node.label,
                created: node.NodeFields.created as number,
                updated: node.NodeFields.created as number,
              }
            : null;
      // Nodes other than notes and messages got null above and are left out.
      return document ? [{ type: SearchStorageEventType.INDEX, guid, document }] : [];
    });
  }
}
