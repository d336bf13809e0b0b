/**
 * Reads from the graph what the index needs about a note or a message. Texts that aren't on the device yet are left
 * out.
 */
import { createLogger } from '../../../core/logger';
import { firstStashEntry } from '../../../core/stash';
import type { Trace } from '../../../core/trace';
import { attributesFromGraph, type IndexedAttributes } from '../../../protocol/noteAttributes';
import { TaskStatus } from '../../../protocol/tasks';
import { nameByText } from '../../../qdml';
import { CoreEntityTypes, PERSONAL_USER_REF } from '../../contracts/constants';
import { type GraphReader, type NodeRecord, type NodeRef, StorageChangeType } from '../../contracts/graph';
import type { ReindexationIds } from './bootstrapper';
import type { SearchStorageChangeEvent } from './events';

const logger = createLogger('search');
const { Note, Notebook, Workspace, Stack, Tag, Attachment, Profile } = CoreEntityTypes;
const Task = 'Task';

export interface SearchContainerInfo {
  notebook?: NodeRecord;
  workspace?: NodeRecord;
  /** The stack's name. */
  stack?: string;
}
export interface ExtractedAttachment {
  recognitionData?: string;
  filename: string;
  mime: string;
}
export interface ExtractedTask {
  label: string;
  taskCompleted: boolean;
}
/**
 * An event together with the node that it is about. The field `note` is set by extractNote and
 * stays absent for messages.
 */
export interface ExtractedSearchRecord extends SearchStorageChangeEvent {
  data: readonly [NodeRecord];
  note?: ExtractedNote;
}
interface ExtractedNote extends IndexedAttributes {
  qdmlContent?: string;
  containerInfo: SearchContainerInfo;
  /**
   * Null stands for a tag whose node the graph didn't return. The list is passed on unfiltered, so
   * its users must cope with the gaps.
   */
  tags: readonly (NodeRecord | null)[];
  attachments: readonly ExtractedAttachment[];
  tasks: readonly ExtractedTask[];
  created: number;
  updated: number;
  title: string;
  author?: string;
  creatorId?: string;
  lastEditorId?: string;
}

interface NoteFields {
  created: number;
  updated: number;
  Attributes?: Record<string, unknown>;
}
/** Leaves out values that are empty, zero or missing. */
const filled = <T extends object>(values: T) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value)) as {
    /**
     * The keys become optional because a falsy value takes its key with it: { author: '',
     * creatorId: 'x' } becomes { creatorId: 'x' }. Don't pass a number or a flag through here if
     * its 0 or false has a meaning.
     */
    [K in keyof T]?: NonNullable<T[K]>;
  };
/**
 * A port that the node doesn't have gives an empty list, so callers needn't check for it.
 */
const endsOf = (node: NodeRecord, port: string): string[] =>
  Object.values(node.outputs[port] ?? {}).map(({ dstID }) => dstID);

export class SearchExtractor {
  /**
   * Limits how many attachments of a note are read at all, whether they have recognition data or
   * not.
   */
  static readonly maxRecognitionFilesPerNote = 10;
  static readonly maxTasksPerNote = 1000;
  private readonly noteContentField = 'content.content';
  private readonly recognitionField = 'recognition.content';
  private readonly graph: GraphReader;

  constructor(graph: GraphReader) {
    this.graph = graph;
  }

  /**
   * Follows the first parent edge and decides by its type. A note directly in a workspace gets
   * just that workspace. One in a notebook gets the notebook, with the stack's label and the
   * workspace where they can be read: a stack labelled 'Work' and no workspace give { notebook,
   * stack: 'Work' }. Without a parent, or with one that can't be read or has another type, the
   * result is empty.
   */
  async extractContainerInfo(trc: Trace, note: NodeRecord): Promise<SearchContainerInfo> {
    const parent = firstStashEntry(note.inputs.parent);
    if (!parent) return {};
    const container = await this.graph.getNode(trc, null, { id: parent.srcID, type: parent.srcType });
    if (!container) return {};
    if (parent.srcType === Workspace) return { workspace: container };
    if (parent.srcType !== Notebook) return {};
    // The edge's type is compared before the read, so an edge from a node of another type counts
    // as no edge.
    const read = async (port: string, type: string) => {
      const edge = firstStashEntry(container.inputs[port]);
      return edge?.srcType === type ? this.graph.getNode(trc, null, { id: edge.srcID, type }) : null;
    };
    const stack = await read('stack', Stack);
    const workspace = await read('parent', Workspace);
    return { notebook: container, ...(stack && { stack: stack.label }), ...(workspace && { workspace }) };
  }
  extractTags(trc: Trace, note: NodeRecord): Promise<(NodeRecord | null)[]> {
    return this.graph.batchGetNodes(trc, null, Tag, endsOf(note, 'tags'));
  }
  /**
   * Gives null for a field that isn't cached, isn't text or is empty, so that callers can treat
   * all of these as missing.
   */
  async extractCachedField(trc: Trace, ref: NodeRef, field: string): Promise<string | null> {
    const cached = await this.graph.getNodeCachedField(trc, null, ref, field);
    const value = cached?.values[field];
    return typeof value === 'string' && value ? value : null;
  }
  private async extractAttachment(trc: Trace, node: NodeRecord<'Attachment'>): Promise<ExtractedAttachment> {
    const recognitionData = await this.extractCachedField(trc, node, this.recognitionField);
    const { filename, mime } = node.NodeFields;
    logger.trace(
      `SearchExtractor: extractAttachment: id: ${node.id}; recognitionData length: ${recognitionData?.length ?? 0}; filename length: ${filename?.length ?? 0};`,
    );
    // Missing recognition data leaves its key out, while the name and the type fall back to empty
    // strings, since ExtractedAttachment requires them.
    return { ...(recognitionData && { recognitionData }), filename: filename ?? '', mime: mime ?? '' };
  }
  async extractAttachments(trc: Trace, note: NodeRecord): Promise<ExtractedAttachment[]> {
    const found = await this.existing(
      trc,
      Attachment,
      endsOf(note, 'attachments'),
      SearchExtractor.maxRecognitionFilesPerNote,
    );
    // The attachments are read side by side; Promise.all still returns them in the order of
    // `found`.
    return Promise.all(found.map((node) => this.extractAttachment(trc, node)));
  }
  async extractTasks(trc: Trace, note: NodeRecord): Promise<ExtractedTask[]> {
    const found = await this.existing(trc, Task, endsOf(note, 'tasks'), SearchExtractor.maxTasksPerNote);
    // Any status other than completed counts as open, and so does a missing one.
    return found.map(({ label, NodeFields }) => ({
      label,
      taskCompleted: NodeFields.status === TaskStatus.completed,
    }));
  }
  /** The first few of these nodes that exist. */
  private async existing<T extends string>(
    trc: Trace,
    type: T,
    ids: readonly string[],
    limit: number,
  ): Promise<NodeRecord<T>[]> {
    const found: NodeRecord<T>[] = [];
    // Reads the ids in pages as long as the limit, because nodes that don't exist leave gaps to
    // fill. With 25 ids and a limit of 10, a first page with 7 existing nodes leads to a second
    // one, from which 3 are taken; the last 5 ids aren't read.
    for (let at = 0; at < ids.length && found.length < limit; at += limit)
      for (const node of await this.graph.batchGetNodes(trc, null, type, ids.slice(at, at + limit)))
        if (node && found.length < limit) found.push(node);
    return found;
  }

  /**
   * Gathers all that a note's document needs, one read after the other. Null means that the note
   * itself is gone, which `process` turns into a deletion; missing surroundings just leave their
   * parts empty.
   */
  async extractNote(trc: Trace, event: SearchStorageChangeEvent): Promise<ExtractedSearchRecord | null> {
    const node = await this.graph.getNode(trc, null, event.nodeRef);
    if (!node) return null;
    logger.trace(`SearchExtractor: note id: ${node.id};`);
    // The default gives attributesFromGraph an object to work on if the note has no attributes.
    const { created, updated, Attributes = {} } = node.NodeFields as unknown as NoteFields;
    const attributes = attributesFromGraph(Attributes);
    const containerInfo = await this.extractContainerInfo(trc, node);
    const tags = await this.extractTags(trc, node);
    const attachments = await this.extractAttachments(trc, node);
    // Takes the first edge's id, or undefined if there is none, which `filled` leaves out below.
    const [creatorId] = endsOf(node, 'creator');
    const [lastEditorId] = endsOf(node, 'lastEditor');
    // The creator's profile is read for its label. For the last editor the id is enough.
    const creator = creatorId ? await this.graph.getNode(trc, null, { id: creatorId, type: Profile }) : null;
    const tasks = await this.extractTasks(trc, node);
    const qdmlContent = await this.extractCachedField(trc, node, this.noteContentField);
    return {
      ...event,
      data: [node],
      note: {
        ...(qdmlContent && { qdmlContent }),
        containerInfo,
        tags,
        attachments,
        tasks,
        created,
        updated,
        // People look for the name that they see.
        title: nameByText(node.label, node.NodeFields.isUntitled === true, qdmlContent ?? ''),
        ...filled({
          ...attributes,
          // The creator's own name comes first, as in the service's answers.
          author: creator?.label || attributes.author,
          creatorId,
          lastEditorId,
        }),
      },
    };
  }
  async extractMessage(trc: Trace, event: SearchStorageChangeEvent): Promise<ExtractedSearchRecord | null> {
    const node = await this.graph.getNode(trc, null, event.nodeRef);
    if (!node) return null;
    logger.trace(`SearchExtractor: message id: ${node.id};`);
    return { ...event, data: [node] };
  }
  /**
   * An id of 0 gives null, just as a missing user does.
   */
  async extractUserId(trc: Trace): Promise<number | null> {
    const user = await this.graph.getNode(trc, null, PERSONAL_USER_REF);
    return user?.NodeFields.internal_userID || null;
  }

  /**
   * Reads what the events are about, and removes them from the list. Nodes that are gone must leave the index, whatever
   * their event says.
   */
  async process(
    trc: Trace,
    events: SearchStorageChangeEvent[],
  ): Promise<(ExtractedSearchRecord | SearchStorageChangeEvent)[]> {
    const found: (ExtractedSearchRecord | SearchStorageChangeEvent)[] = [];
    // Taking all events out at once empties the caller's list before the first read, so events
    // that are added during the reads stay there for a later call.
    for (const event of events.splice(0)) {
      if (event.eventType === StorageChangeType.Undo) continue;
      // A deletion needs nothing from the graph, so the event is passed on as it is.
      if (event.eventType === StorageChangeType.Delete) found.push(event);
      else {
        const isNote = event.nodeRef.type === Note;
        const record = await (isNote ? this.extractNote(trc, event) : this.extractMessage(trc, event));
        // The event said that the node was created or changed, but it no longer exists. A copy
        // with the type changed to a deletion takes it out of the index.
        found.push(record ?? { ...event, eventType: StorageChangeType.Delete });
      }
    }
    return found;
  }
  /**
   * Lists the ids per type and all together. A type without nodes still gets an entry, with an
   * empty list.
   */
  async getIds(trc: Trace, types: readonly string[]): Promise<ReindexationIds> {
    const idsByType = new Map<string, string[]>();
    const allIds = new Set<string>();
    for (const type of types) {
      const ids = (await this.graph.getGraphNodeRefsByType(trc, null, type)).map(({ id }) => id);
      idsByType.set(type, ids);
      for (const id of ids) allIds.add(id);
    }
    return { idsByType, allIds };
  }
}
