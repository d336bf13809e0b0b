/**
 * Converts documents about things that the note store has, too. The stream tells less about them (no limits, no
 * counts), so these converters are used only if it is asked for everything.
 */

import { isRecord } from '../../../core/immutable';
import { createLogger } from '../../../core/logger';
import { firstStashEntry } from '../../../core/stash';
import { attributesInGraph } from '../../../protocol/noteAttributes';
import { CoreEntityTypes } from '../../contracts/constants';
import type { EdgeEntry, EdgePattern } from '../../contracts/graph';
import { ClientVantleTypes, VantlePrivilegeMap, VantleWorkspaceTypeMap } from '../../model/vantle';
import { getNotebookNodesAndEdges, getRecipientSettingsNodesAndEdges } from './notebooks';
import { createInitialNode, ports, upsert } from './records';
import { getShortcutNodesAndEdges } from './shortcuts';
import type { DocumentConverter, DocumentConverters } from './types';

/**
 * Each converter turns the instance of one document into a node record, with edges where the
 * document implies them, or into null if there is nothing to store. The ones written here build on
 * `createInitialNode` and pass its null on. They write nothing themselves: `tx` serves to read the
 * stored node, and documents.ts writes the result. The table at the end sorts the converters, with
 * those for notebooks and shortcuts, by node type and then by the entity type of the document.
 */
const logger = createLogger('vellora:stream');
const { EntityType } = ClientVantleTypes;
const { Attachment, Note, Notebook, SavedSearch, Shortcut, Tag, Workspace } = CoreEntityTypes;

export const getNoteNodeAndEdges: DocumentConverter = async (_trc, instance, { currentUserID }) => {
  const { attributes, ownerId, created, updated, deleted } = instance;
  // Title quality and the attribute list are read from here, so without a record there is no note
  // to build. Null makes `writeEntity` count the document as dealt with and write nothing.
  if (!isRecord(attributes)) {
    logger.warn('missing note attributes');
    return null;
  }
  // A note without a blob reference still gets a content entry, with size 0, because the fields
  // below can read from this empty record.
  const blob = isRecord(instance.blobRef) ? instance.blobRef : {};
  const initial = createInitialNode(instance);
  if (!initial) return null;
  logger.debug('Note', initial.id, initial.label);
  return upsert({
    ...initial,
    type: Note,
    NodeFields: {
      isUntitled: attributes.noteTitleQuality === 0,
      isExternal: ownerId !== currentUserID,
      isMetadata: false,
      created,
      updated,
      deleted: deleted ?? null,
      noteResourceCountMax: 0,
      noteSizeMax: 0,
      resourceSizeMax: 0,
      uploadLimit: 0,
      uploaded: 0,
      content: { hash: blob.hash || '', size: blob.size || 0, localChangeTimestamp: 0 },
      thumbnailUrl: null,
      shareUrlPlaceholder: '',
      internal_shareCountProfiles: {},
      Attributes: attributesInGraph(({ name }) => attributes[name] ?? null),
    },
    inputs: ports('parent', 'sourceNote', 'contentHandler', 'taskUserSettingsForDefaultNote'),
    outputs: ports(
      ...['attachments', 'creator', 'inactiveAttachments', 'lastEditor', 'memberships', 'shortcut', 'tags'],
      ...['noteContentInfo', 'tasks'],
    ),
  });
};

export const getSavedSearchNodesAndEdges: DocumentConverter = async (_trc, instance) => {
  const initial = createInitialNode(instance);
  const NodeFields = { query: instance.query };
  return initial && upsert({ ...initial, type: SavedSearch, NodeFields, outputs: ports('shortcut') });
};

export const getTagNodesAndEdges: DocumentConverter = async (trc, instance, { tx }) => {
  const initial = createInitialNode(instance);
  if (!initial) return null;
  const { id, label } = initial;
  const parentGuid = instance.parentGuid as string | null | undefined;
  // The document names only the new parent. The stored node tells which parent the tag had until
  // now.
  const stored = await tx.getNode(trc, null, { id, type: Tag });
  const former = firstStashEntry(stored?.inputs.parent)?.srcID;
  const end = { dstID: id, dstType: Tag, dstPort: 'parent' };
  // `end` names just the receiving side, so the pattern doesn't mention the former parent. With A
  // stored and B in the document, the pattern is deleted and B's edge created; with A in both,
  // only the create remains; with no parent in the document, only the delete.
  const edgesToDelete: EdgePattern[] = former && former !== parentGuid ? [end] : [];
  const edgesToCreate: EdgeEntry[] = parentGuid
    ? [{ srcID: parentGuid, srcType: Tag, srcPort: 'children', ...end }]
    : [];
  logger.debug('Tag', id, label);
  const node = {
    ...initial,
    type: Tag,
    inputs: ports('refs', 'parent'),
    outputs: ports('children', 'shortcut'),
  };
  return { ...upsert(node), edges: { edgesToCreate, edgesToDelete } };
};

export const getWorkspaceNodesAndEdges: DocumentConverter = async (trc, instance, { tx }) => {
  if (!instance.ref?.id) throw new Error('Missing workspace id');
  // `viewed` and the share counts are carried over from the stored node, since the new record is
  // written in its place.
  const stored = (await tx.getNode(trc, null, { id: instance.ref.id, type: Workspace }))?.NodeFields;
  const kind = String(instance.workspaceType);
  // A missing type becomes the string "undefined" and fails here like an unknown one. `hasOwn`
  // keeps inherited names such as "toString" from passing.
  if (!Object.hasOwn(VantleWorkspaceTypeMap, kind))
    throw new Error(`Missing workspace type: ${instance.workspaceType}`);
  const role = instance.defaultRole as number | null | undefined;
  // Role 0 counts as no role, like null, and gives null silently. A role that the map lacks also
  // gives null, but with a warning.
  const defaultRole = role ? (VantlePrivilegeMap[role] ?? null) : null;
  if (role && !defaultRole) logger.warn(`Missing defaultRole in map: ${role}`);
  const initial = createInitialNode(instance);
  return (
    initial &&
    upsert({
      ...initial,
      type: Workspace,
      NodeFields: {
        accessStatus: 'OPEN',
        created: instance.created,
        updated: instance.updated,
        description: instance.description || '',
        defaultRole,
        isSample: instance.isSample,
        notesCount: 0,
        notebooksCount: 0,
        workspaceType: VantleWorkspaceTypeMap[kind as keyof typeof VantleWorkspaceTypeMap],
        viewed: stored?.viewed ?? false,
        internal_shareCountProfiles: stored?.internal_shareCountProfiles ?? {},
      },
      outputs: ports('children', 'childrenInTrash', 'memberships', 'shortcut', 'manager'),
    })
  );
};

const getAttachmentNodeAndEdges: DocumentConverter = async () => {
  throw new Error('Unable to convert attachments');
};
/**
 * Returns null and doesn't throw, so the document counts as handled and the log entry is all that
 * comes of it.
 */
const refuse: DocumentConverter = async (_trc, { ref }) => {
  logger.error(`Clients should not receive type ${ref.type}`);
  return null;
};

export const CoreEntityVantleConverters: Readonly<Record<string, DocumentConverters>> = {
  [Attachment]: { [EntityType.ATTACHMENT]: getAttachmentNodeAndEdges },
  [Note]: {
    [EntityType.NOTE]: getNoteNodeAndEdges,
    [EntityType.NOTE_ATTACHMENTS]: refuse,
    [EntityType.NOTE_TAGS]: refuse,
  },
  [Notebook]: {
    [EntityType.NOTEBOOK]: getNotebookNodesAndEdges,
    [EntityType.RECIPIENT_SETTINGS]: getRecipientSettingsNodesAndEdges,
  },
  [SavedSearch]: { [EntityType.SAVED_SEARCH]: getSavedSearchNodesAndEdges },
  [Shortcut]: { [EntityType.SHORTCUT]: getShortcutNodesAndEdges },
  [Tag]: { [EntityType.TAG]: getTagNodesAndEdges },
  [Workspace]: { [EntityType.WORKSPACE]: getWorkspaceNodesAndEdges },
};
