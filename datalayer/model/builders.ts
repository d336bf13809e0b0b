/** Steps that several mutators share: creating, trashing and measuring notes, attachments and tags. */
import { MalformedDataError, NotFoundError, PermissionError } from '../../core/errors';
import { validateSchemaType } from '../../core/fieldTypes';
import { withoutNulls } from '../../core/immutable';
import { logger } from '../../core/logger';
import { md5 } from '../../core/md5';
import { firstStashEntry, isStashEmpty } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { heirSeed, seededNoteID, serviceGuid } from '../../protocol/ids';
import {
  attributesFromGraph,
  attributesInGraph,
  noteAttributeParams,
  noteAttributes,
} from '../../protocol/noteAttributes';
import { mostPrivate } from '../../protocol/rights';
import { fittingTitle } from '../../protocol/service/values';
import {
  CoreEntityTypes,
  PERSONAL_USER_CONTEXT,
  PERSONAL_USER_ID,
  PERSONAL_USER_REF,
  VAULT_USER_CONTEXT,
} from '../contracts/constants';
import type {
  ExecutionResult,
  GraphChangeOp,
  GraphReader,
  IdTuple,
  MutatorContext,
  NodeRecord,
  NodeRef,
  Watcher,
} from '../contracts/graph';
import { contentOf } from './blobs';
import { into, limitReached, link, modify, ref, remove, update } from './mutators/common';
import { commandPolicyOfNote, MutationPermissionContext } from './policies';
import { PROFILE_SOURCE } from './types/people';

const AttachmentCreateDataSchema = {
  filename: 'string',
  mime: 'string',
  hash: 'string',
  size: 'number',
  stagedBlobID: 'string',
  applicationData: 'map<string>?',
  url: 'string?',
  attachmentGenID: 'string[]?',
  sourceURL: 'string?',
} as const;
export interface AttachmentCreateData {
  filename: string;
  mime: string;
  hash: string;
  size: number;
  stagedBlobID: string;
  applicationData?: Record<string, string> | null;
  url?: string | null;
  /** Seed, node id and owner's user id. */
  attachmentGenID?: readonly string[] | null;
  sourceURL?: string | null;
  /** Whose application data it gets, which is read only when the file is sent. */
  dataFrom?: { id: string; syncContext: string; keys: readonly string[] };
  /** The same file in another note, if none is staged. */
  source?: { parentID: string; hash: string; remoteUrl: string };
  /** The text that shows the file has already been sent, and others may have copied it without the file. */
  isOverdue?: boolean | null;
}

/** The parameters of a new note. */
export const noteCreationParams = {
  container: 'ID',
  label: 'string',
  untitledNoteLabel: 'string',
  created: 'number',
  updated: 'number',
  ...noteAttributeParams,
  applicationData: 'map<string>',
  attachmentHashes: 'string[]',
  tags: 'ID[]',
  sourceNoteID: 'ID',
  deleteSourceNote: 'boolean',
  notesToTrash: 'ID[]',
  noteGenID: 'string[]',
  /** Determines the note's id, so that a repeated creation means the same note. */
  noteSeed: 'string',
  /** The owner of the note, since the account may have changed after the user began to write. */
  owner: 'number',
} as const;
type Given<S> = {
  [K in keyof S]?:
    | (S[K] extends 'number'
        ? number
        : S[K] extends 'boolean'
          ? boolean
          : S[K] extends `${string}[]`
            ? readonly string[]
            : S[K] extends `map${string}`
              ? Record<string, string>
              : string)
    | null;
};
export type NoteCreationParams = Given<typeof noteCreationParams> & { noteContent: string };

/** What a new note takes over from its original, beside its title, text, files, tags and reminder. */
export function attributesOf({ NodeFields }: Pick<NodeRecord, 'NodeFields'>): Record<string, unknown> {
  const { created, Attributes } = NodeFields;
  const values = attributesFromGraph(Attributes as Record<string, unknown>);
  const given = noteAttributes.flatMap(({ name, param, group }) =>
    param && group !== 'Reminder' ? [[param, values[name]]] : [],
  );
  return withoutNulls({ created, ...Object.fromEntries(given) });
}

export const getNoteParentID = (note: NodeRecord): string | null =>
  firstStashEntry(note.inputs.parent)?.srcID ?? null;

/** What is needed to find a container. Queries find it in the same way. */
export type ContainerReader = Pick<
  MutatorContext,
  'fetchEntity' | 'fetchEntities' | 'traverseGraph' | 'queryGraph'
>;
export const readerOver = (graph: GraphReader, watcher: Watcher | null = null): ContainerReader => ({
  fetchEntity: (trc, node) => graph.getNode(trc, watcher, node),
  fetchEntities: (trc, type, ids) => graph.batchGetNodes(trc, watcher, type, ids),
  traverseGraph: (trc, start, path) => graph.traverseGraph(trc, watcher, start, path),
  queryGraph: (trc, type, query, args) => graph.queryGraph(trc, watcher, type, query, args),
});
/** The notebook or tag that goes on for one that the service has lost: its seed and id. */
export function placeAfter({ id, type }: NodeRef, owner: number): [seed: string, id: string] {
  const seed = md5(heirSeed(id));
  return [seed, serviceGuid(seed, owner, type)];
}
export const fetchContainer = async (
  trc: Trace,
  ctx: Pick<ContainerReader, 'fetchEntity'> & { userID?: number },
  id: string,
): Promise<NodeRecord | null> =>
  (await ctx.fetchEntity(trc, ref('Notebook', id))) ??
  (await ctx.fetchEntity(trc, ref('Workspace', id))) ??
  (await ctx.fetchEntity(trc, ref('Notebook', placeAfter(ref('Notebook', id), ctx.userID ?? 0)[1])));

/** The service decides whether a note may go there. */
export const canWriteNoteToContainer = async (
  _trc: Trace,
  _ctx: ContainerReader,
  container: NodeRecord | null,
): Promise<boolean> => container !== null;

/**
 * Where a new note goes: without a wanted place, into the default notebook. What was meant for another place, or for another
 * note, goes into a notebook of one's own instead: nothing private may go to colleagues.
 */
export async function getContainerForCreate(
  trc: Trace,
  ctx: ContainerReader,
  id: string | null | undefined,
  staysPrivate = false,
): Promise<NodeRecord | null> {
  const wanted = id ? await fetchContainer(trc, ctx, id) : null;
  if (await canWriteNoteToContainer(trc, ctx, wanted)) return wanted;
  return ((id || staysPrivate) && (await getOwnNotebook(trc, ctx))) || getDefaultNotebook(trc, ctx);
}

/** The notebook to which the user has an edge of that name. */
export async function getNotebookAt(
  trc: Trace,
  ctx: ContainerReader,
  port: 'defaultNotebook' | 'userNotebook',
): Promise<NodeRecord | null> {
  const path = [{ edge: ['outputs', port] as ['outputs', string], type: CoreEntityTypes.Notebook }];
  const [hit] = await ctx.traverseGraph(trc, PERSONAL_USER_REF, path);
  return hit ? ctx.fetchEntity(trc, hit) : null;
}
/**
 * The default notebook. If the chosen one has gone, the oldest of one's own takes over, before the service has said so:
 * nothing private may go to colleagues.
 */
export const getDefaultNotebook = async (trc: Trace, ctx: ContainerReader): Promise<NodeRecord | null> =>
  (await getNotebookAt(trc, ctx, 'defaultNotebook')) ??
  (await getOwnNotebook(trc, ctx)) ??
  (await getNotebookAt(trc, ctx, 'userNotebook'));

/** In a business, nobody else reads the notebook that the user always has. */
export const isReadByOthers = ({ syncContexts, outputs }: NodeRecord): boolean =>
  syncContexts.includes(PERSONAL_USER_CONTEXT) && !isStashEmpty(outputs.memberships);

/**
 * Whether somebody else has made a note outside of the business. Others choose the ids of what they make there. So such a note is
 * never the heir of another one, whose last words may be private, unless it lies in `place`, where these are to go.
 */
export const isOfOthers = (note: NodeRecord | null, userID: number, place?: string): boolean => {
  const creator = firstStashEntry(note?.outputs.creator)?.dstID;
  if (!note || !creator || note.syncContexts.includes(VAULT_USER_CONTEXT)) return false;
  return creator !== `Profile:${PROFILE_SOURCE.User}:${userID}` && getNoteParentID(note) !== place;
};

/** The notebook for what has no other place in the person's own account. */
export async function getOwnNotebook(
  trc: Trace,
  ctx: ContainerReader,
  except?: string,
): Promise<NodeRecord | null> {
  const isOwn = (node: NodeRecord<'Notebook'> | null): node is NodeRecord<'Notebook'> =>
    node !== null &&
    node.id !== except &&
    node.syncContexts.includes(PERSONAL_USER_CONTEXT) &&
    node.NodeFields.isPartialNotebook !== true;
  const { Notebook } = CoreEntityTypes;
  const ids = (await ctx.queryGraph(trc, Notebook, 'Notebooks', {})).map(({ id }) => id);
  const own = (await ctx.fetchEntities(trc, Notebook, ids)).filter(isOwn);
  const notebook = mostPrivate(own, (node) => ({
    isReadByOthers: isReadByOthers(node),
    isDefault: !isStashEmpty(node.inputs.userForDefaultNotebook),
    created: Number(node.NodeFields.created),
  }));
  return notebook ?? null;
}
/** Where something goes on in its account when its notebook is gone: notes of a business can be restored only within it. */
export const getHomeOf = (
  trc: Trace,
  ctx: ContainerReader,
  { syncContexts }: Pick<NodeRecord, 'syncContexts'>,
  except?: string,
): Promise<NodeRecord | null> =>
  syncContexts.includes(VAULT_USER_CONTEXT)
    ? getNotebookAt(trc, ctx, 'userNotebook')
    : getOwnNotebook(trc, ctx, except);

/**
 * Uses an id that was made beforehand. It is only valid in the account for which it was made: if the notebook there is gone, the
 * change is refused as for one that is closed.
 */
function withGivenId(made: IdTuple, given: readonly string[] | null | undefined, who: string): IdTuple {
  if (!given) return made;
  const [seed, id, owner] = given;
  if (String(made[2]) !== owner)
    throw new PermissionError(
      `${who} picked a different owner (${made[2]}) from the one passed in to the mutator (${owner})`,
    );
  return [seed!, id!, made[2], made[3]];
}

export async function getAccountProfileRef(trc: Trace, ctx: MutatorContext): Promise<NodeRef | null> {
  const path = [{ edge: ['outputs', 'profile'] as ['outputs', string], type: CoreEntityTypes.Profile }];
  const [profile] = await ctx.traverseGraph(trc, PERSONAL_USER_REF, path);
  return profile ? { id: profile.id, type: profile.type } : null;
}

/** Some give the order as seconds, as the screens for reminders do. Kept and searched are milliseconds. */
export const orderInMilliseconds = (order: number): number =>
  Math.abs(order) < 10 ** 11 ? order * 1000 : order;

export async function genNoteCreate(
  trc: Trace,
  ctx: MutatorContext,
  params: NoteCreationParams,
  result: ExecutionResult,
  /** Whether colleagues may not see it, though the default notebook may be theirs. */
  staysPrivate = false,
): Promise<{ noteID: string; owner: NodeRecord }> {
  const container = await getContainerForCreate(trc, ctx, params.container, staysPrivate);
  if (!container) throw new NotFoundError('no valid container specified or available');
  const user = await ctx.fetchEntity(trc, PERSONAL_USER_REF);
  if (!user) throw new NotFoundError(PERSONAL_USER_ID, 'Missing user in note creation');
  if (params.owner && params.owner !== ctx.userID) throw new PermissionError('Note of another account');

  const { noteGenID } = params;
  const made = await ctx.generateID(trc, container, 'Note');
  let { noteSeed } = params;
  const idFrom = (seed: string) => seededNoteID(seed, made[2]);
  const isTaken = async (seed: string) =>
    isOfOthers(await ctx.fetchEntity(trc, ref('Note', idFrom(seed))), ctx.userID);
  // What is written there later would go into the guest's note.
  while (noteSeed?.startsWith(heirSeed('')) && (await isTaken(noteSeed)))
    noteSeed = heirSeed(idFrom(noteSeed));
  const id: IdTuple = noteSeed
    ? [md5(noteSeed), idFrom(noteSeed), made[2], made[3]]
    : withGivenId(made, noteGenID, 'noteCreate');
  const note = ref('Note', id[1]);
  const attributes: Record<string, unknown> = {
    ...params,
    reminderOrder: params.reminderOrder && orderInMilliseconds(params.reminderOrder),
    // Few people give a name when they sign up: the label then has what they go by.
    author: params.author ?? user.label,
  };
  const fields: Record<string, unknown> = {
    label: fittingTitle(params.label || params.untitledNoteLabel || ''),
    created: params.created ?? ctx.thriftTimestamp,
    updated: params.updated ?? ctx.thriftTimestamp,
    isUntitled: !params.label,
    contentDownloaded: true,
    internal_shareCountProfiles: {},
    Attributes: attributesInGraph(({ param }) => (param && attributes[param]) ?? null),
  };
  // The hash and size that the service will give, so that the note doesn't seem to change when it has arrived.
  if (params.noteContent) {
    fields['content.hash'] = ctx.md5(params.noteContent);
    fields['content.size'] = params.noteContent.length;
  }

  const isNotebook = container.type === CoreEntityTypes.Notebook;
  const { ops } = result;
  ops.push({
    changeType: 'Node:CREATE',
    node: ctx.createEntity(note, fields),
    id,
    remoteFields: {
      applicationData: params.applicationData ?? null,
      attachmentHashes: params.attachmentHashes ?? [],
      notebookID: isNotebook ? container.id : null,
      workspaceID: isNotebook ? null : container.id,
      tagIDs: params.tags ?? [],
      sourceNoteID: params.sourceNoteID ?? null,
    },
    blobs: { content: { content: params.noteContent } },
  });
  ops.push(modify([link(container, 'children', note, 'parent')]));
  for (const tag of params.tags ?? []) ops.push(modify([link(note, 'tags', ref('Tag', tag), 'refs')]));
  const profile = ctx.isOptimistic ? await getAccountProfileRef(trc, ctx) : null;
  if (profile) ops.push(modify([link(note, 'creator', profile, null)]));

  const { sourceNoteID, notesToTrash } = params;
  if (params.deleteSourceNote && sourceNoteID) {
    result.lateOps ??= [];
    const allowed = await commandPolicyOfNote(sourceNoteID, new MutationPermissionContext(trc, ctx));
    if (allowed.canExpunge) result.lateOps.push(remove(ref('Note', sourceNoteID)));
    else if (allowed.canMoveToTrash)
      await genNoteMoveToTrashOps(trc, ctx, ref('Note', sourceNoteID), result.lateOps);
  }
  if (notesToTrash) result.lateOps ??= [];
  for (const old of notesToTrash ?? [])
    if ((await commandPolicyOfNote(old, new MutationPermissionContext(trc, ctx))).canMoveToTrash)
      await genNoteMoveToTrashOps(trc, ctx, ref('Note', old), result.lateOps!);
    else logger.warn(`genNoteCreate permission error: cannot move note ${old} to trash. Skipping.`);
  return { noteID: note.id, owner: container };
}

export async function genNoteMoveToTrashOps(
  trc: Trace,
  ctx: MutatorContext,
  noteRef: NodeRef,
  ops: GraphChangeOp[],
  trashContainer?: NodeRef | null,
): Promise<void> {
  const note = await ctx.fetchEntity(trc, noteRef);
  if (!note) throw new NotFoundError(noteRef.id, 'Missing note to delete');
  const allowed = await commandPolicyOfNote(note.id, new MutationPermissionContext(trc, ctx));
  if (!allowed.canMoveToTrash) throw new PermissionError('Permission Denied: cannot move note to trash');

  const owner = await ctx.resolveOwnerRef(trc, note);
  const isForeign = owner !== ctx.userID && (ctx.vaultUserID === null || owner !== ctx.vaultUserID);
  if (isForeign && ctx.isOptimistic) {
    ops.push(remove(note));
    return;
  }
  ops.push(update(ctx, note, { deleted: ctx.thriftTimestamp }));
  if (!ctx.isOptimistic) return;

  const parentID = getNoteParentID(note);
  const container = trashContainer ?? (parentID ? await fetchContainer(trc, ctx, parentID) : null);
  ops.push(modify([], [into(note, 'parent')]));
  if (container?.type === CoreEntityTypes.Workspace || container?.type === CoreEntityTypes.Notebook)
    ops.push(modify([link(container, 'childrenInTrash', note, 'parent')]));
  ops.push(await tagSwap(trc, ctx, note, 'refsInTrash', 'refs'));
}

/** Containers and tags have separate ports for notes in the trash. These are the ports for this note. */
export const portsForNote = (note: NodeRecord) =>
  note.NodeFields.deleted
    ? { container: 'childrenInTrash', tag: 'refsInTrash' }
    : { container: 'children', tag: 'refs' };

/** Moves the note's tags from one of these ports to the other. */
export async function tagSwap(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRef,
  to: string,
  from: string,
): Promise<GraphChangeOp> {
  const tags = await ctx.traverseGraph(trc, note, [{ edge: ['outputs', 'tags'], type: CoreEntityTypes.Tag }]);
  return modify(
    tags.map((tag) => link(note, 'tags', tag, to)),
    tags.map((tag) => link(note, 'tags', tag, from)),
  );
}

function parseJson(text: string, name: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new MalformedDataError(`${name} is not JSON`);
  }
}

export function parseAndValidateAttachmentCreateData(text: string): AttachmentCreateData[] {
  const list = parseJson(text, 'AttachmentCreateData');
  if (!Array.isArray(list)) throw new MalformedDataError('AttachmentCreateData is not a list');
  for (const entry of list)
    for (const [field, type] of Object.entries(AttachmentCreateDataSchema)) {
      const value = (entry as Record<string, unknown> | null)?.[field];
      validateSchemaType(type, `AttachmentCreateData.${field}`, value === undefined ? null : value);
    }
  return list as AttachmentCreateData[];
}

export function processApplicationData(text: string | null | undefined): {
  applicationData?: Record<string, string>;
  applicationDataKeys?: string[];
} {
  if (!text) return {};
  const applicationData = parseJson(text, 'ApplicationData');
  validateSchemaType('map<string>', 'ApplicationData', applicationData);
  return {
    applicationData: applicationData as Record<string, string>,
    applicationDataKeys: Object.keys(applicationData as object),
  };
}

export async function genAttachmentCreateOps(
  trc: Trace,
  ctx: MutatorContext,
  data: AttachmentCreateData,
  result: ExecutionResult,
  note: NodeRef,
  owner: NodeRef | number,
  isActive: boolean,
  isLate: boolean,
): Promise<string> {
  const made = await ctx.generateID(trc, owner, 'Resource', data.hash);
  const [seed, guid, userID] = withGivenId(made, data.attachmentGenID, 'attachmentCreateInternal');
  // The first run may have been for another note, which has been deleted since.
  const id: IdTuple = [seed, guid, userID, owner];
  const attachment = ref('Attachment', id[1]);
  const { filename, mime, hash, size } = data;
  const node = ctx.createEntity(attachment, {
    label: filename,
    mime,
    filename,
    isActive,
    'data.hash': hash,
    'data.size': size,
    'data.url': data.url ?? null,
    applicationDataKeys: data.dataFrom?.keys ?? Object.keys(data.applicationData ?? {}),
    ...(data.sourceURL && { 'Attributes.sourceURL': data.sourceURL }),
  });
  if (isLate) result.lateOps ??= [];
  (isLate ? result.lateOps! : result.ops).push({
    changeType: 'Blob:UPLOAD',
    stagedBlobID: data.stagedBlobID,
    id,
    remoteFields: {
      filename,
      mimeType: mime,
      hash,
      size,
      noteID: note.id,
      attachmentID: attachment.id,
      applicationData: data.applicationData,
      sourceURL: data.sourceURL,
      ...(data.dataFrom && { dataFrom: data.dataFrom }),
      ...(data.source && { source: data.source }),
      ...((isLate || data.isOverdue) && { isOverdue: true }),
    },
  });
  result.ops.push({ changeType: 'Node:CREATE', node, id, remoteFields: { isLate } });
  const port = isActive ? 'attachments' : 'inactiveAttachments';
  result.ops.push(modify([link(note, port, attachment, 'parent')]));
  return attachment.id;
}

interface TagParams {
  name: string;
  note?: string | null;
  /** A note that may get the tag later. It can only have tags of its own account. */
  forNote?: string | null;
  /** It is meant for a note that isn't there yet. */
  isForNote?: boolean;
  creationEventLabel?: string | null;
  tagAddNoteEventLabel?: string | null;
}
export async function genTagCreate(
  trc: Trace,
  ctx: MutatorContext,
  params: TagParams,
  result: ExecutionResult,
  /** For a note that the same mutation creates: its container, and a key that tells its new tags apart. */
  newNote?: { owner: NodeRef; idKey: string },
): Promise<{ tagID: string }> {
  const noteID = newNote ? null : (params.note ?? params.forNote);
  const note = noteID ? await ctx.fetchEntity(trc, ref('Note', noteID)) : null;
  if (params.note && !newNote && !note) throw new NotFoundError(params.note, 'note id listed is not valid');
  // The share of a single note opens that note, and not the business that has the tags.
  const isOfBusiness = note?.syncContexts.includes(VAULT_USER_CONTEXT);
  const owner = newNote?.owner ?? (isOfBusiness ? null : note) ?? ctx.vaultUserID ?? ctx.userID;
  const id = await ctx.generateID(trc, owner, 'Tag', newNote?.idKey);
  const tag = ref('Tag', id[1]);

  const syncContext = id[2] === ctx.vaultUserID ? VAULT_USER_CONTEXT : PERSONAL_USER_CONTEXT;
  const isTaken = async (label: string) =>
    (await ctx.queryGraph(trc, tag.type, 'TagsInSyncContext', { syncContext, label, orderBy: 'label' })).some(
      (known) => known.id !== tag.id,
    );
  let label = params.name;
  for (let n = 1; await isTaken(label); n++) label = `${params.name}_${n}`;

  result.results.result = tag.id;
  result.ops.push({
    changeType: 'Node:CREATE',
    node: ctx.createEntity(tag, { label }),
    id,
    remoteFields: { isForNote: Boolean(newNote ?? noteID ?? params.isForNote) },
  });
  ctx.updateAnalytics({ tagCreate: event('tag', 'create', params.creationEventLabel) });
  if (params.note) {
    const port = note ? portsForNote(note).tag : 'refs';
    result.ops.push(modify([link(ref('Note', params.note), 'tags', tag, port)]));
    const dimensions = { 'tag-guid': tag.id, 'note-guid': params.note };
    ctx.updateAnalytics({
      tagAddNote: event('tag', 'apply-to-note', params.tagAddNoteEventLabel, dimensions),
    });
  }
  return { tagID: tag.id };
}

export const event = (
  category: string,
  action: string,
  label?: string | null,
  dimensions?: Record<string, unknown>,
) => ({ category, action, ...(label && { label }), ...(dimensions && { dimensions }) });

interface NoteSize {
  contentSize: number;
  resourceSize: number;
  /** The active ones first. Null for missing nodes. */
  attachments: (NodeRecord<'Attachment'> | null)[];
  activeAttachmentHashes: Set<string>;
}
export async function getNoteSize(trc: Trace, ctx: MutatorContext, note: NodeRecord): Promise<NoteSize> {
  const idsAt = (port: string) => Object.values(note.outputs[port] ?? {}).map((edge) => edge.dstID);
  const active = new Set(idsAt('attachments'));
  const ids = [...active, ...idsAt('inactiveAttachments')];
  const attachments = ids.length ? await ctx.fetchEntities(trc, CoreEntityTypes.Attachment, ids) : [];
  const size: NoteSize = {
    contentSize: contentOf(note).size ?? 0,
    resourceSize: 0,
    attachments,
    activeAttachmentHashes: new Set(),
  };
  for (const [i, attachment] of attachments.entries()) {
    if (!attachment) {
      logger.warn('Missing attachment for Note->Attachment edge', { note: note.id, attachment: ids[i] });
      continue;
    }
    const data = attachment.NodeFields.data;
    size.resourceSize += data.size;
    if (active.has(attachment.id)) size.activeAttachmentHashes.add(data.hash);
  }
  return size;
}

export function validateMaxNoteSize(limits: NodeRecord<'AccountLimits'>, size: number): void {
  if (size > limits.NodeFields.Limits.noteSizeMax)
    throw limitReached('Note.size', 'noteSizeMax', 'noteSizeMax');
}

/**
 * Checks all limits, and returns the account's new uploaded amount as a partial `AccountLimits` node. What is in the lists
 * already stays there, though there is no room any more: `isShown` skips the checks.
 */
export function validateAccountLimits(
  limits: NodeRecord<'AccountLimits'>,
  sizes: {
    prevNoteContentSize: number;
    newNoteContentSize?: number;
    prevNoteResourceSize: number;
    uploadResourceSize?: number;
  },
  isShown = false,
): { NodeFields: { Counts: { userUploadedAmount: number } } } {
  const { prevNoteContentSize, newNoteContentSize, prevNoteResourceSize, uploadResourceSize = 0 } = sizes;
  const { Counts, Limits } = limits.NodeFields;
  const grown = newNoteContentSize ? newNoteContentSize - prevNoteContentSize : 0;
  const userUploadedAmount = Counts.userUploadedAmount + grown + uploadResourceSize;
  const result = { NodeFields: { Counts: { userUploadedAmount } } };
  if (isShown) return result;
  if (userUploadedAmount > Limits.uploadLimit)
    throw limitReached('Accounting.uploadLimit', 'userUploadedLimit', 'userUploadedLimit');
  if (uploadResourceSize > Limits.resourceSizeMax)
    throw limitReached('Resource.data.size', 'resourceSizeMax', 'resourceSizeMax');
  validateMaxNoteSize(
    limits,
    (newNoteContentSize ?? prevNoteContentSize) + prevNoteResourceSize + uploadResourceSize,
  );
  return result;
}
