import {
  AuthError,
  GraphNodeError,
  NotFoundError,
  PermissionError,
  RetryError,
  ServiceError,
} from '../../../core/errors';
import { logger } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import type { Trace } from '../../../core/trace';
import { serviceGuid } from '../../../protocol/ids';
import { fittingTitle } from '../../../protocol/service/values';
import {
  addAtEnd,
  boxesOf,
  extractResourceHashDiff,
  extractResourceHashes,
  taskGroupBlock,
  taskGroupsIn,
  ticksSince,
} from '../../../qdml';
import { ACCOUNT_LIMITS_REF, CoreEntityTypes, PERSONAL_USER_CONTEXT } from '../../contracts/constants';
import type {
  ExecutionResult,
  GraphChangeOp,
  MutatorContext,
  NodeRecord,
  NodeRef,
} from '../../contracts/graph';
import { isMissing } from '../../engine/mutations/outcomes';
import {
  event,
  fetchContainer,
  genAttachmentCreateOps,
  genNoteCreate,
  genNoteMoveToTrashOps,
  getContainerForCreate,
  getNoteParentID,
  getNoteSize,
  type NoteCreationParams,
  noteCreationParams,
  orderInMilliseconds,
  portsForNote,
  seededNoteID,
  tagSwap,
  validateAccountLimits,
} from '../builders';
import { NoteConflictLogger } from '../noteConflictLogger';
import { commandPolicyOfNote } from '../policies';
import { MembershipPrivilege } from '../types/membership';
import {
  checkCount,
  GenericMutatorResultsSchema,
  into,
  link,
  modify,
  mutator,
  need,
  needAllowed,
  needLimits,
  plain,
  ref,
  remove,
  update,
} from './common';

const allowedNote = needAllowed('Note', commandPolicyOfNote);

/** Changes fields without checking the user's rights. */
export async function genNoteFieldsUpdate(
  trc: Trace,
  ctx: MutatorContext,
  id: string,
  fields: Record<string, unknown>,
): Promise<ExecutionResult> {
  return plain(update(ctx, await need(trc, ctx, ref('Note', id), 'Missing note for update'), fields));
}

const isOwnContent = (note: NodeRecord) => ({
  'is-content-owner': note.syncContexts.includes(PERSONAL_USER_CONTEXT),
});
const limitsUpdate = (node: ReturnType<typeof validateAccountLimits>): GraphChangeOp => ({
  changeType: 'Node:UPDATE',
  nodeRef: ACCOUNT_LIMITS_REF,
  node,
});

/** A note that is in the lists already stays there, though there is no room for it. */
export const limitsForNewNote = (trc: Trace, ctx: MutatorContext): Promise<NodeRecord> =>
  ctx.isOptimisticRerun ? needLimits(trc, ctx) : checkCount(trc, ctx, 'Note', 'userNoteCount');

/** Whether a new note takes the place of others. If it's refused, these stay. */
const isMove = ({ sourceNoteID, notesToTrash }: Record<string, unknown>): boolean =>
  Boolean(sourceNoteID ?? notesToTrash);

const noteCreate = mutator({
  needs: { noteContent: 'string' },
  /**
   * `textOf` is the note whose text this is, if it can't go there: the new note gets the files and tasks that it shows.
   * `noteFiles` has its files, in case it has left the device.
   */
  takes: { ...noteCreationParams, textOf: 'ID', noteFiles: 'unknown' },
  derives: { copyCount: 'number' },
  answers: GenericMutatorResultsSchema,
  staysWhenRefused: (note) => !isMove(note),
  /**
   * If the user may no longer write into the notebook, the note goes into one of their own, with the id to which all
   * later changes of a deleted note go.
   */
  instead({ container, noteSeed, noteGenID, owner: _, ...note }, error, ids) {
    const made = Object.entries(ids).find(([kind]) => kind.startsWith('Note|'))?.[1];
    if (!container || !made || isMove(note) || !isPlaceClosed(error)) return null;
    const id = noteSeed ? seededNoteID(noteSeed, made[2]) : (noteGenID?.[1] ?? made[1]);
    return { name: 'noteCreate', params: { ...note, noteSeed: heirSeed(id) } };
  },
  async init(trc, ctx, { textOf, noteContent, noteFiles }, stored) {
    const source = textOf && (await ctx.fetchEntity(trc, ref('Note', textOf)));
    if (source) stored.noteFiles = await filesShown(trc, ctx, source, noteContent);
    else if (noteFiles) stored.noteFiles = shownIn(noteContent, noteFiles as ShownFile[]);
  },
  async execute(trc, ctx, params) {
    const limits = await limitsForNewNote(trc, ctx);
    const sizes = {
      prevNoteContentSize: 0,
      newNoteContentSize: params.noteContent.length,
      prevNoteResourceSize: 0,
    };
    const amount = validateAccountLimits(limits, sizes, ctx.isOptimisticRerun);
    const result: ExecutionResult = { results: { result: null }, ops: [limitsUpdate(amount)] };
    const { textOf, noteFiles, copyCount: _, ...given } = params;
    const { noteID, owner } = await genNoteCreate(trc, ctx, given as NoteCreationParams, result);
    if (textOf) {
      const ownerID = await ctx.resolveOwnerRef(trc, owner);
      await takeShownAlong(trc, ctx, textOf, params, { noteID, owner: ownerID }, result);
      if (params.noteSeed === heirSeed(textOf)) result.ops.push(textOfHeir(ctx, noteID, params));
    }
    result.results.result = noteID;
    return result;
  },
});

export const contentHash = (note: NodeRecord | null): string | null =>
  (note?.NodeFields.content as { hash?: string } | undefined)?.hash || null;
export const isLaterRun = (ctx: MutatorContext): boolean => !ctx.isOptimistic || ctx.isOptimisticRerun;

const noteDelete = mutator({
  needs: { note: 'ID' },
  derives: { seenHash: 'string?' },
  async init(trc, ctx, { note }, stored) {
    stored.seenHash = contentHash(await ctx.fetchEntity(trc, ref('Note', note)));
  },
  async execute(trc, ctx, { note: id, seenHash }) {
    const result = plain();
    if (isLaterRun(ctx)) {
      const note = await ctx.fetchEntity(trc, ref('Note', id));
      // Another device may have been faster.
      if (note && note.NodeFields.deleted !== null) return result;
      const present = contentHash(note);
      // Another user has gone on writing since: the user can't have meant to delete what they haven't seen.
      if (seenHash && present && present !== seenHash) return result;
    }
    await genNoteMoveToTrashOps(trc, ctx, ref('Note', id), result.ops);
    return result;
  },
});

async function genNoteRestoreOps(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRecord,
): Promise<GraphChangeOp[]> {
  const parentID = getNoteParentID(note);
  // The notebook may have been deleted for good since. Then the note goes where new notes go.
  const container =
    (parentID && (await fetchContainer(trc, ctx, parentID))) || (await getContainerForCreate(trc, ctx, null));
  if (!container)
    throw parentID
      ? new NotFoundError(parentID, 'Parent not found')
      : new GraphNodeError(note.id, note.type, 'Missing parent!');
  const back = update(ctx, note, { deleted: null });
  // The service restores it to where it is now, since it may have been moved meanwhile.
  if (!ctx.isOptimistic && container.id === parentID) return [back];
  return [
    back,
    modify([], [into(note, 'parent')]),
    modify([link(container, 'children', note, 'parent')]),
    await tagSwap(trc, ctx, note, 'refs', 'refsInTrash'),
  ];
}

const noteRestore = mutator({
  needs: { note: 'ID' },
  derives: { noteContent: 'string?', noteLabel: 'string?', noteFiles: 'unknown' },
  async init(trc, ctx, { note: id }, stored) {
    const note = await ctx.fetchEntity(trc, ref('Note', id));
    const text = note && (await ctx.fetchText(trc, note));
    if (!text) return;
    stored.noteContent = text;
    stored.noteLabel = note.label;
    stored.noteFiles = await filesShown(trc, ctx, note, text);
  },
  async execute(trc, ctx, { note: id, noteContent, noteLabel, noteFiles }) {
    if (isLaterRun(ctx)) {
      const present = await ctx.fetchEntity(trc, ref('Note', id));
      // Another device may have been faster.
      if (present?.NodeFields.deleted === null) return plain();
      if (!present && noteContent) {
        // It has been deleted for good elsewhere.
        const result = plain();
        const heir = await heirOf(trc, ctx, id);
        if (await ctx.fetchEntity(trc, ref('Note', heir[1]!))) return result;
        await genHeir(trc, ctx, id, heir, { noteContent, label: noteLabel ?? null, noteFiles }, result);
        return result;
      }
    }
    const note = await allowedNote(trc, ctx, id, 'canRestoreFromTrash', 'cannot restore from trash');
    return plain(...(await genNoteRestoreOps(trc, ctx, note)));
  },
});

const noteSetLabel = mutator({
  needs: { note: 'ID' },
  takes: { label: 'string', untitledNoteLabel: 'string' },
  async execute(trc, ctx, { note: given, label, untitledNoteLabel }) {
    let id = given;
    if (isLaterRun(ctx) && !(await ctx.fetchEntity(trc, ref('Note', id)))) {
      // The note has been deleted for good elsewhere. The text that was written here is in a new note, which gets this
      // title.
      const heir = (await heirOf(trc, ctx, id))[1]!;
      if (await ctx.fetchEntity(trc, ref('Note', heir))) id = heir;
    }
    const title = fittingTitle(label || untitledNoteLabel || '');
    const present = isLaterRun(ctx) ? await ctx.fetchEntity(trc, ref('Note', id)) : null;
    // An earlier try may have arrived before the note was moved to the trash.
    if (present?.NodeFields.deleted && present.label === title) return plain();
    const note = await allowedNote(trc, ctx, id, 'canEditLabel', 'cannot edit label');
    const result = plain(
      update(ctx, note, { label: title, updated: ctx.thriftTimestamp, isUntitled: !label }),
    );
    if (ctx.isOptimistic) result.ops.push(...(await relabelMemberships(trc, ctx, note, title)));
    return result;
  },
});

/** Memberships contain the title of what is shared. */
export async function relabelMemberships(
  trc: Trace,
  ctx: MutatorContext,
  node: NodeRecord,
  label: string,
): Promise<GraphChangeOp[]> {
  const path = [
    { edge: ['outputs', 'memberships'] as ['outputs', string], type: CoreEntityTypes.Membership },
  ];
  return (await ctx.traverseGraph(trc, node, path)).map((hit) => update(ctx, hit, { label }));
}

/**
 * In later runs, leaves out notes that are already gone, those whose text has changed since the user looked, and those
 * that were taken out of the trash again.
 */
export async function stillMeant(
  trc: Trace,
  ctx: MutatorContext,
  ids: readonly string[],
  seen: Readonly<Record<string, string>> | null | undefined,
  trashed: readonly string[] = [],
): Promise<string[]> {
  const notes = await ctx.fetchEntities(trc, CoreEntityTypes.Note, ids);
  return ids.filter((id, i) => {
    const note = notes[i];
    if (!isLaterRun(ctx)) {
      if (!note) throw new NotFoundError(id, 'Missing note to expunge');
      return true;
    }
    if (note && !note.NodeFields.deleted && trashed.includes(id)) return false;
    return note && (!seen?.[id] || contentHash(note) === seen[id]);
  });
}
/** The hashes of the texts that the user sees, for later runs of a deletion. */
export async function hashesOf(trc: Trace, ctx: MutatorContext, ids: readonly string[]) {
  const notes = await ctx.fetchEntities(trc, CoreEntityTypes.Note, ids);
  return Object.fromEntries(notes.flatMap((note) => (note ? [[note.id, contentHash(note) ?? '']] : [])));
}

async function trashedAmong(trc: Trace, ctx: MutatorContext, ids: readonly string[]): Promise<string[]> {
  const notes = await ctx.fetchEntities(trc, CoreEntityTypes.Note, ids);
  return notes.flatMap((note) => (note?.NodeFields.deleted ? note.id : []));
}

const noteExpunge = mutator({
  needs: { note: 'ID' },
  expunges: ({ note }) => [note as string],
  derives: { seen: 'map<string>?', trashed: 'ID[]' },
  async init(trc, ctx, { note }, stored) {
    stored.seen = await hashesOf(trc, ctx, [note]);
    stored.trashed = await trashedAmong(trc, ctx, [note]);
  },
  async execute(trc, ctx, { note: id, seen, trashed }) {
    const [meant] = await stillMeant(trc, ctx, [id], seen, trashed);
    if (!meant) return plain();
    return plain(remove(await allowedNote(trc, ctx, id, 'canExpunge', 'cannot expunge note')));
  },
});

const notesExpunge = mutator({
  needs: { notes: 'ID[]' },
  expunges: ({ notes }) => notes as string[],
  derives: { seen: 'map<string>?', trashed: 'ID[]' },
  async init(trc, ctx, { notes }, stored) {
    stored.seen = await hashesOf(trc, ctx, notes);
    stored.trashed = await trashedAmong(trc, ctx, notes);
  },
  async execute(trc, ctx, { notes, seen, trashed }) {
    if (!notes.length) {
      logger.warn('Empty array of node ids given to expunge');
      return plain();
    }
    const meant = await stillMeant(trc, ctx, notes, seen, trashed);
    if (!meant.length) return plain();
    return plain({ changeType: 'Node:DELETE_MULTI', nodes: meant.map((id) => ref('Note', id)) });
  },
});

const noteMoveInternal = mutator({
  needs: { note: 'ID', targetContainer: 'ID' },
  async execute(trc, ctx, { note: id, targetContainer }) {
    const note = await allowedNote(trc, ctx, id, 'canMove', 'cannot move note', 'Missing note to move');
    const container = await fetchContainer(trc, ctx, targetContainer);
    if (!container) throw new NotFoundError(targetContainer, 'Container for move does not exist');
    // A note in the trash stays there when it is moved.
    const port = portsForNote(note).container;
    return plain(modify([link(container, port, note, 'parent')], [into(note, 'parent')]));
  },
});

/** Whether the service has refused a change because the user may no longer change the note. */
export const isDenied = (error: Error): boolean =>
  error instanceof PermissionError ||
  (error instanceof AuthError && error.errorCode === 'PERMISSION_DENIED') ||
  (error instanceof ServiceError && error.errorType === 'PERMISSION_DENIED');
/** Whether the service has refused a new note because its notebook is gone, or closed to the user. */
export const isPlaceClosed = (error: Error): boolean => isDenied(error) || isMissing(error);

/** The text of a note that was created just for a file, before the text that shows the file arrives. */
const BLANK = '<qd-note></qd-note>';
/** The same for new tasks. They stay in sight if no other text follows. */
const onlyTasks = (...groups: string[]): string =>
  `<qd-note>${groups.map(taskGroupBlock).join('')}</qd-note>`;
/** Whether the note with that text was created just for what `text` shows. */
export function isPlaceholder(hash: string | null | undefined, text: string): boolean {
  const groups = taskGroupsIn(text);
  const texts = [BLANK, onlyTasks(...groups), ...groups.map((group) => onlyTasks(group))];
  return texts.some((each) => md5(each) === hash);
}

/** The seed of the note that replaces a deleted one: the same on every device and for every edit. */
export const heirSeed = (noteID: string): string => `after ${noteID}`;
/** The [seed, id, owner] of that note. */
async function heirOf(trc: Trace, ctx: MutatorContext, noteID: string): Promise<string[]> {
  const container = await getContainerForCreate(trc, ctx, null);
  if (!container) throw new NotFoundError(noteID, 'Missing note to set content');
  const owner = await ctx.resolveOwnerRef(trc, container);
  const seed = ctx.md5(heirSeed(noteID));
  return [seed, serviceGuid(seed, owner, 'Note'), String(owner)];
}

/**
 * The note for a file whose own note has been deleted for good elsewhere. It is created if it doesn't exist (`isNew`).
 */
export async function heirForFile(
  trc: Trace,
  ctx: MutatorContext,
  noteID: string,
  label: string | null | undefined,
  result: ExecutionResult,
): Promise<{ note: NodeRef; owner: number; isNew: boolean }> {
  const heir = await heirOf(trc, ctx, noteID);
  const note = ref('Note', heir[1]!);
  const isNew = !(await ctx.fetchEntity(trc, note));
  if (isNew) await genNoteCreate(trc, ctx, { label, noteContent: BLANK, noteGenID: heir }, result);
  return { note, owner: Number(heir[2]), isNew };
}

/**
 * Shows new tasks of a note that the user may no longer change in the one that gets its text. The service has kept them
 * for that.
 */
const noteKeepTasksInternal = mutator({
  isInternal: true,
  needs: { note: 'ID', taskGroupNoteLevelID: 'string', noteLabel: 'string' },
  /** Whether the text of the old note has shown the group already. */
  takes: { isShown: 'boolean' },
  async execute(trc, ctx, { note: id, taskGroupNoteLevelID: group, noteLabel: label, isShown }) {
    const result = plain();
    const heir = await heirOf(trc, ctx, id);
    const present = await ctx.fetchEntity(trc, ref('Note', heir[1]!));
    if (!present) {
      await genHeir(trc, ctx, id, heir, { noteContent: onlyTasks(group), label, noteFiles: null }, result);
      return result;
    }
    result.ops.push(copyTasks(id, present.id, [group]));
    const text = await ctx.fetchText(trc, present);
    const groups = taskGroupsIn(text ?? '');
    const isPlain = text === onlyTasks(...groups);
    // If the group is new, the text that shows it follows.
    if (!text || groups.includes(group) || !(isPlain || isShown)) return result;
    const content = isPlain ? onlyTasks(...groups, group) : addAtEnd(text, taskGroupBlock(group));
    result.ops.push({
      changeType: 'Blob:REPLACE',
      nodeRef: ref('Note', present.id),
      blob: { name: 'content', content, hash: ctx.md5(content), size: content.length },
      remoteFields: { prevNoteHash: contentHash(present), updated: ctx.thriftTimestamp },
    });
    return result;
  },
});

/** A file of the note at the time when its text was written. The device may still have it when the note is gone. */
interface ShownFile {
  filename: string;
  mime: string;
  hash: string;
  size: number;
  source: { parentID: string; hash: string; remoteUrl: string };
}
async function filesShown(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRecord,
  text: string,
): Promise<ShownFile[]> {
  if (!extractResourceHashes(text).size) return [];
  const { attachments } = await getNoteSize(trc, ctx, note);
  return shownIn(text, filesOf(note.id, attachments));
}
function shownIn(text: string, files: readonly ShownFile[]): ShownFile[] {
  const hashes = extractResourceHashes(text);
  return files.filter(({ hash }) => hashes.has(hash));
}
/** Those that the service has. */
export const filesOf = (noteID: string, attachments: readonly (NodeRecord | null)[]): ShownFile[] =>
  attachments.flatMap((attachment) => {
    if (!attachment) return [];
    const { filename, mime, data } = attachment.NodeFields as {
      filename: string;
      mime: string;
      data: { hash: string; size: number; url: string | null };
    };
    const { hash, size, url } = data;
    return url ? { filename, mime, hash, size, source: { parentID: noteID, hash, remoteUrl: url } } : [];
  });
async function missingFiles(
  trc: Trace,
  ctx: MutatorContext,
  files: unknown,
  note: NodeRecord,
): Promise<ShownFile[]> {
  if (!files) return [];
  const { attachments } = await getNoteSize(trc, ctx, note);
  const there = new Set(
    attachments.map((one) => (one?.NodeFields.data as { hash: string } | undefined)?.hash),
  );
  return (files as ShownFile[]).filter(({ hash }) => !there.has(hash));
}
export async function takeFilesAlong(
  trc: Trace,
  ctx: MutatorContext,
  files: unknown,
  { note, owner, result, isLate }: { note: NodeRef; owner: number; result: ExecutionResult; isLate: boolean },
): Promise<void> {
  for (const file of (files ?? []) as ShownFile[]) {
    const data = { ...file, stagedBlobID: '', url: file.source.remoteUrl };
    await genAttachmentCreateOps(trc, ctx, data, result, note, owner, true, isLate);
  }
}

/** Gives a note the tasks that its text shows and another note has. */
export const copyTasks = (
  sourceNoteID: string,
  noteID: string,
  taskGroupNoteLevelIDs: readonly string[],
): GraphChangeOp => ({
  changeType: 'Custom',
  commandName: 'taskCopyIntoNote',
  params: { noteID, sourceNoteID, taskGroupNoteLevelIDs },
});

/** Makes the new note known as another version of an existing one. */
export async function linkToSource(
  trc: Trace,
  ctx: MutatorContext,
  sourceID: string,
  noteID: string,
  { ops }: ExecutionResult,
): Promise<void> {
  for (const op of ops)
    if (op.changeType === 'Node:CREATE') op.remoteFields = { ...op.remoteFields, conflictSourceID: sourceID };
  const source = ref('Note', sourceID);
  if (ctx.isOptimistic && (await ctx.fetchEntity(trc, source)))
    ops.push(modify([{ ...link(source, '', ref('Note', noteID), 'sourceNote'), srcPort: null }]));
}

/** Gives a new note what its text shows, which was in another one. */
async function takeShownAlong(
  trc: Trace,
  ctx: MutatorContext,
  source: string,
  { noteContent, noteFiles }: { noteContent: string; noteFiles?: unknown },
  { noteID, owner }: { noteID: string; owner: number },
  result: ExecutionResult,
): Promise<void> {
  // Whoever can still read that one is told there where the text went.
  if (await ctx.fetchEntity(trc, ref('Note', source))) await linkToSource(trc, ctx, source, noteID, result);
  const taskGroups = taskGroupsIn(noteContent);
  if (taskGroups.length) result.ops.push(copyTasks(source, noteID, taskGroups));
  await takeFilesAlong(trc, ctx, noteFiles, { note: ref('Note', noteID), owner, result, isLate: true });
}

/** Creates the note that replaces a deleted one, with its text, files and tasks. */
async function genHeir(
  trc: Trace,
  ctx: MutatorContext,
  noteID: string,
  heir: string[],
  { noteContent, label, noteFiles }: { noteContent: string; label: string | null; noteFiles: unknown },
  result: ExecutionResult,
): Promise<void> {
  await genNoteCreate(trc, ctx, { label, noteContent, noteGenID: heir }, result);
  const made = { noteID: heir[1]!, owner: Number(heir[2]) };
  await takeShownAlong(trc, ctx, noteID, { noteContent, noteFiles }, made, result);
}

/** Another device may just have created the note that replaces a deleted one, with its own text. Then both stay. */
function textOfHeir(
  ctx: MutatorContext,
  noteID: string,
  given: { noteContent: string; prevNoteHash?: string; copyCount?: number },
): GraphChangeOp {
  const { noteContent: content, copyCount } = given;
  const hash = ctx.md5(content);
  return {
    changeType: 'Blob:REPLACE',
    nodeRef: ref('Note', noteID),
    blob: { name: 'content', content, hash, size: content.length },
    remoteFields: { prevNoteHash: given.prevNoteHash ?? hash, copyCount, updated: ctx.thriftTimestamp },
  };
}

const noteSetContent = mutator({
  overtakesFiles: true,
  needs: { note: 'ID', noteContent: 'string' },
  takes: {
    noteHash: 'string',
    prevNoteHash: 'string',
    graphPrevNoteHash: 'string',
    noteSize: 'number',
    editSequenceNumber: 'number',
    isInternalUpdate: 'boolean',
    nextActiveAttachments: 'string[]',
    nextTaskGroups: 'string[]',
    ownTitle: 'string',
    /** Those of the text that its writer went on from: what others have only ticked since is ticked in the new text, too. */
    boxesBefore: 'string',
    /** The ids of the additions that this text brings. They end as the change is saved. */
    additions: 'string[]',
    /** Refuses the change at once if the note has another text than that of `prevNoteHash` by now. */
    onlyIfUnchanged: 'boolean',
  },
  derives: {
    noteLabel: 'string?',
    noteFiles: 'unknown',
    /** How many copies were made of texts that this one overwrites. */
    copyCount: 'number',
    /** The ticks in a list, if nothing else was changed: they can be made again on a newer text. */
    ticks: 'map<boolean>?',
  },
  answers: { result: 'string', editSequenceNumber: 'number?' },
  // A later text replaces one that hasn't been sent yet, if it is based on that.
  rollupStrategy: {
    ifParamsMatch: [
      { prev: 'note', next: 'note' },
      { prev: 'isInternalUpdate', next: 'isInternalUpdate' },
      { prev: 'ownTitle', next: 'ownTitle' },
      { prev: 'noteHash', next: 'graphPrevNoteHash' },
      { prev: 'noteHash', next: 'prevNoteHash', isOptional: true },
    ],
    combineParams: {
      prevNoteHash: 'first',
      graphPrevNoteHash: 'first',
      boxesBefore: 'first',
      editSequenceNumber: 'last',
      nextActiveAttachments: 'last',
      nextTaskGroups: 'or',
      ticks: (held, next) => (held && next ? { ...held, ...next } : undefined),
    },
  },
  /** If the user may no longer change the note, the text goes into a new note, together with its files. */
  instead({ note, noteContent, noteLabel, ownTitle, ...seen }, error) {
    if (ownTitle !== undefined || !isDenied(error)) return null;
    const prevNoteHash = seen.prevNoteHash ?? seen.graphPrevNoteHash;
    return { name: 'noteSetContent', params: { note, noteContent, prevNoteHash, ownTitle: noteLabel ?? '' } };
  },
  /** If the caller passes only the text, this adds its hash and size, and the text that it replaces. */
  async init(trc, ctx, given, stored) {
    stored.noteHash = given.noteHash ?? ctx.md5(given.noteContent);
    stored.noteSize = given.noteSize ?? given.noteContent.length;
    const note = await ctx.fetchEntity(trc, ref('Note', given.note));
    if (given.onlyIfUnchanged && contentHash(note) !== given.prevNoteHash)
      throw new RetryError('The text has changed meanwhile', 0);
    stored.noteLabel = note?.label ?? null;
    const files = note && (await filesShown(trc, ctx, note, given.noteContent));
    if (files?.length) stored.noteFiles = files;
    const isFromPresent = note && (given.prevNoteHash ?? contentHash(note)) === contentHash(note);
    const before =
      isFromPresent && given.noteContent.includes('<qd-todo') && (await ctx.fetchText(trc, note));
    const ticks = before && ticksSince(boxesOf(before), given.noteContent);
    if (ticks) stored.ticks = ticks;
    const graphPrevNoteHash = given.graphPrevNoteHash ?? contentHash(note);
    if (graphPrevNoteHash) stored.graphPrevNoteHash = graphPrevNoteHash;
  },
  async execute(trc, ctx, params) {
    const { noteContent, graphPrevNoteHash, editSequenceNumber } = params;
    let { note: id, prevNoteHash } = params;
    const noteHash = params.noteHash!;
    const isInternalUpdate = Boolean(params.isInternalUpdate);
    if (ctx.isOptimistic && !ctx.isOptimisticRerun) {
      const data = { noteHash, prevNoteHash, graphPrevNoteHash, isInternalUpdate };
      NoteConflictLogger.logEvent(id, 'noteSetContent', data);
    }
    const result: ExecutionResult = {
      results: { result: noteHash, editSequenceNumber: editSequenceNumber ?? null },
      ops: [],
    };
    if (noteHash === prevNoteHash && !editSequenceNumber) {
      logger.info('Hash of note did not change, skipping update:', { note: id, noteHash });
      return result;
    }
    const missing = 'Missing note to set content';
    // Another device may have moved the note to the trash after this was written. The text brings it back.
    const isApart = params.ownTitle !== undefined;
    let present = isLaterRun(ctx) && !isApart ? await ctx.fetchEntity(trc, ref('Note', id)) : null;
    if (isApart || (isLaterRun(ctx) && !present && !isInternalUpdate)) {
      // The note has been deleted for good elsewhere, so the text goes into a new note.
      const heir = await heirOf(trc, ctx, id);
      id = heir[1]!;
      present = await ctx.fetchEntity(trc, ref('Note', id));
      if (!present) {
        const label = params.ownTitle ?? params.noteLabel ?? null;
        await genHeir(
          trc,
          ctx,
          params.note,
          heir,
          { noteContent, label, noteFiles: params.noteFiles },
          result,
        );
        result.ops.push(textOfHeir(ctx, id, params));
        return result;
      }
      const missing = await missingFiles(trc, ctx, params.noteFiles, present);
      await takeFilesAlong(trc, ctx, missing, {
        note: ref('Note', id),
        owner: Number(heir[2]),
        result,
        isLate: false,
      });
      const presentHash = contentHash(present);
      if (isPlaceholder(presentHash, noteContent)) {
        prevNoteHash = presentHash!;
        const taskGroups = taskGroupsIn(noteContent);
        if (taskGroups.length) result.ops.push(copyTasks(params.note, id, taskGroups));
      }
    }
    const isBack = Boolean(present?.NodeFields.deleted);
    const note = isBack
      ? present!
      : await allowedNote(trc, ctx, id, 'canEditContent', 'cannot edit note content', missing);
    if (isBack && ctx.isOptimistic) result.ops.push(...(await genNoteRestoreOps(trc, ctx, note)));
    const limits = await needLimits(trc, ctx, 'Missing account limits');
    const size = await getNoteSize(trc, ctx, note);
    const sizes = {
      prevNoteContentSize: size.contentSize,
      newNoteContentSize: noteContent.length,
      prevNoteResourceSize: size.resourceSize,
    };
    const amount = validateAccountLimits(limits, sizes, ctx.isOptimisticRerun);
    const { nextActiveAttachments } = params;
    const hashDiff = extractResourceHashDiff(
      size.activeAttachmentHashes,
      nextActiveAttachments ? new Set(nextActiveAttachments) : noteContent,
    );
    result.ops.push({
      changeType: 'Blob:REPLACE',
      nodeRef: ref('Note', id),
      blob: {
        name: 'content',
        content: noteContent,
        hash: noteHash,
        size: params.noteSize!,
        ...(editSequenceNumber != null && { editSequenceNumber }),
      },
      remoteFields: {
        nextActiveAttachments,
        prevNoteHash,
        graphPrevNoteHash,
        hashDiff,
        copyCount: params.copyCount,
        ticks: params.ticks,
        boxesBefore: params.boxesBefore,
        updated: isInternalUpdate ? note.NodeFields.updated : ctx.thriftTimestamp,
        editSequenceNumber,
      },
    });
    result.ops.push(limitsUpdate(amount));
    if (ctx.isOptimistic) {
      if (!isInternalUpdate) result.ops.push(update(ctx, note, { updated: ctx.thriftTimestamp }));
      const byHash = new Map<string, NodeRecord>();
      for (const attachment of size.attachments)
        if (attachment) byHash.set((attachment.NodeFields.data as { hash: string }).hash, attachment);
      for (const [hash, isActive] of hashDiff) {
        const attachment = byHash.get(hash);
        if (!attachment) continue;
        const [to, from] = isActive
          ? ['attachments', 'inactiveAttachments']
          : ['inactiveAttachments', 'attachments'];
        result.ops.push(
          update(ctx, attachment, { isActive }),
          modify([link(note, to!, attachment, 'parent')], [link(note, from!, attachment, 'parent')]),
        );
      }
    }
    if (params.nextTaskGroups)
      result.ops.push({
        changeType: 'Custom',
        commandName: 'taskUpdateNoteTaskGroups',
        params: {
          noteID: id,
          taskGroups: params.nextTaskGroups,
          noteContentHash: noteHash,
          noteContentSize: params.noteSize,
        },
      });
    return result;
  },
});

const noteSetLocation = mutator({
  needs: { note: 'ID' },
  takes: { latitude: 'number', longitude: 'number', altitude: 'number' },
  async execute(trc, ctx, { note: id, latitude, longitude, altitude }) {
    const missing = 'Missing note to set location';
    const note = await allowedNote(trc, ctx, id, 'canEditContent', 'cannot edit note content', missing);
    return plain(
      update(ctx, note, {
        'Attributes.Location.latitude': latitude ?? null,
        'Attributes.Location.longitude': longitude ?? null,
        'Attributes.Location.altitude': altitude ?? null,
      }),
    );
  },
});
const noteSetPlaceName = mutator({
  needs: { note: 'ID' },
  takes: { placeName: 'string' },
  async execute(trc, ctx, { note: id, placeName }) {
    const missing = 'Missing note to set placeName';
    const note = await allowedNote(trc, ctx, id, 'canUpdateMetadata', 'cannot edit note metadata', missing);
    return plain(update(ctx, note, { 'Attributes.Location.placeName': placeName || null }));
  },
});
const noteSetSubjectDate = mutator({
  needs: { note: 'ID' },
  takes: { date: 'number' },
  async execute(trc, ctx, { note: id, date }) {
    const missing = 'Missing note to set date';
    const note = await allowedNote(trc, ctx, id, 'canEditContent', 'cannot edit note content', missing);
    return plain(update(ctx, note, { 'Attributes.subjectDate': date ?? null }));
  },
});
const noteSetCreated = mutator({
  needs: { note: 'ID', created: 'number' },
  async execute(trc, ctx, { note: id, created }) {
    const missing = 'Missing note to set created timestamp';
    const note = await allowedNote(trc, ctx, id, 'canEditLabel', 'cannot edit note', missing);
    return plain(update(ctx, note, { created }));
  },
});

const noteSetReminder = mutator({
  needs: { note: 'ID' },
  takes: { reminderTime: 'number', eventLabel: 'string' },
  async execute(trc, ctx, { note: id, reminderTime, eventLabel }) {
    const note = await need(trc, ctx, ref('Note', id), 'Missing note to set date');
    const { Reminder } = note.NodeFields.Attributes as { Reminder: { reminderOrder: number | null } };
    const action = reminderTime ? 'create-withdate' : 'create-withoutdate';
    ctx.updateAnalytics({ reminderWithDate: event('reminder', action, eventLabel, isOwnContent(note)) });
    return plain(
      update(ctx, note, {
        // 0 means a reminder without a date.
        'Attributes.Reminder.reminderTime': reminderTime || null,
        // An existing reminder keeps its place, which another device may be changing.
        ...(Reminder.reminderOrder == null && {
          'Attributes.Reminder.reminderOrder': ctx.thriftTimestamp,
        }),
      }),
    );
  },
});
const noteClearReminder = mutator({
  needs: { note: 'ID' },
  async execute(trc, ctx, { note: id }) {
    const note = await need(trc, ctx, ref('Note', id), 'Missing note to clear');
    const done = event('reminder', 'remove-reminder', note.label, isOwnContent(note));
    ctx.updateAnalytics({ removeReminder: done });
    return plain(
      update(ctx, note, {
        'Attributes.Reminder.reminderOrder': null,
        'Attributes.Reminder.reminderTime': null,
        'Attributes.Reminder.reminderDoneTime': null,
      }),
    );
  },
});
const noteSetReminderDone = mutator({
  needs: { note: 'ID' },
  takes: { reminderDoneTime: 'number' },
  execute: (trc, ctx, { note, reminderDoneTime }) =>
    // 0 reopens the reminder.
    genNoteFieldsUpdate(trc, ctx, note, { 'Attributes.Reminder.reminderDoneTime': reminderDoneTime || null }),
});
const noteSetReminderOrder = mutator({
  needs: { note: 'ID', reminderOrder: 'number' },
  execute: (trc, ctx, { note, reminderOrder }) =>
    genNoteFieldsUpdate(trc, ctx, note, {
      'Attributes.Reminder.reminderOrder': orderInMilliseconds(reminderOrder),
    }),
});
const noteSetSource = mutator({
  needs: { note: 'ID', source: 'string' },
  execute: (trc, ctx, { note, source }) =>
    genNoteFieldsUpdate(trc, ctx, note, { 'Attributes.Source.source': source }),
});
const noteSetContentClass = mutator({
  needs: { note: 'ID' },
  takes: { contentClass: 'string' },
  execute: (trc, ctx, { note, contentClass }) =>
    genNoteFieldsUpdate(trc, ctx, note, { 'Attributes.contentClass': contentClass || null }),
});

const noteUnlinkConflictBackup = mutator({
  needs: { note: 'ID', conflictNote: 'ID' },
  execute: async (_trc, _ctx, { note, conflictNote }) =>
    plain(
      modify(
        [],
        [{ ...link(ref('Note', note), '', ref('Note', conflictNote), 'sourceNote'), srcPort: null }],
      ),
    ),
});

const command =
  (name: string, missing: string) =>
  async (trc: Trace, ctx: MutatorContext, params: { note?: string; id?: string }) => {
    const note = await need(trc, ctx, ref('Note', (params.note ?? params.id)!), missing);
    return { command: name, nodeType: note.type, params, owner: ref('Note', note.id) };
  };
const noteSetSharePublic = mutator({
  needs: { note: 'ID', enable: 'boolean' },
  answers: GenericMutatorResultsSchema,
  onService: command('setShare', 'Missing note to share'),
});
const noteSendByEmail = mutator({
  standsAlone: true,
  needs: { note: 'ID', emails: 'string[]' },
  takes: { subject: 'string', message: 'string', ccSelf: 'boolean' },
  answers: GenericMutatorResultsSchema,
  onService: command('sendByEmail', 'Missing note to send by email'),
});
const noteInvite = mutator({
  needs: { note: 'ID', privilege: Object.values(MembershipPrivilege) },
  takes: { emails: 'string[]', profileIDs: 'ID[]', message: 'string' },
  answers: GenericMutatorResultsSchema,
  onService: command('NoteInvite', 'Missing note to invite'),
});
const noteSetApplicationDataEntry = mutator({
  needs: { id: 'ID', key: 'string' },
  takes: { value: 'string' },
  answers: GenericMutatorResultsSchema,
  onService: command('noteSetAppData', 'Missing note to set application data'),
});

export const noteMutators = {
  noteCreate,
  noteDelete,
  noteRestore,
  noteSetLabel,
  noteExpunge,
  noteKeepTasksInternal,
  notesExpunge,
  noteMoveInternal,
  noteSetContent,
  noteSetLocation,
  noteSetPlaceName,
  noteSetSubjectDate,
  noteSetCreated,
  noteSetReminder,
  noteClearReminder,
  noteSetReminderDone,
  noteSetReminderOrder,
  noteSetSource,
  noteSetContentClass,
  noteUnlinkConflictBackup,
  noteSetSharePublic,
  noteSendByEmail,
  noteInvite,
  noteSetApplicationDataEntry,
};
