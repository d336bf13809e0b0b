/** The files and tasks that a note's text shows. They go along when the text goes into another note. */
import type { Trace } from '../../core/trace';
import { getNoteContentInfoIDByNoteID, TaskEntityTypes } from '../../protocol/tasks';
import { extractResourceHashes, SNIPPET_LENGTH, taskGroupsIn } from '../../qdml';
import type { ExecutionResult, GraphChangeOp, MutatorContext, NodeRecord, NodeRef } from '../contracts/graph';
import { dataOf } from './blobs';
import type { ContainerReader } from './containers';
import { link, modify, ref } from './mutators/common';
import { genAttachmentCreateOps } from './newAttachment';
import { getNoteSize } from './noteSize';

/** A file of the note at the time when its text was written. The device may still have it when the note is gone. */
export interface ShownFile {
  filename: string;
  mime: string;
  hash: string;
  size: number;
  source: { parentID: string; hash: string; remoteUrl: string };
}
interface Shown {
  noteContent: string;
  /** Those of its files that are known. */
  noteFiles?: unknown;
}
export async function filesShown(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRecord,
  text: string,
): Promise<ShownFile[]> {
  if (!extractResourceHashes(text).size) return [];
  const { attachments } = await getNoteSize(trc, ctx, note);
  return shownIn(text, filesOf(note.id, attachments));
}
export function shownIn(text: string, files: readonly ShownFile[]): ShownFile[] {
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
export async function missingFiles(
  trc: Trace,
  ctx: MutatorContext,
  files: unknown,
  note: NodeRecord,
): Promise<ShownFile[]> {
  if (!files) return [];
  const { attachments } = await getNoteSize(trc, ctx, note);
  const there = new Set(attachments.map((one) => dataOf(one).hash));
  return (files as ShownFile[]).filter(({ hash }) => !there.has(hash));
}
export async function takeFilesAlong(
  trc: Trace,
  ctx: MutatorContext,
  files: unknown,
  {
    note,
    owner,
    result,
    isLate,
  }: { note: NodeRef; owner: NodeRef; result: ExecutionResult; isLate: boolean },
): Promise<void> {
  for (const file of (files ?? []) as ShownFile[]) {
    const data = { ...file, stagedBlobID: '', url: file.source.remoteUrl };
    await genAttachmentCreateOps(trc, ctx, data, result, note, owner, true, isLate);
  }
}

/** What stands for the first words of a note whose text has none: the names of its tasks, in their order. */
export async function snippetOfTasks(
  trc: Trace,
  ctx: Pick<ContainerReader, 'fetchEntity' | 'fetchEntities'>,
  { id, outputs }: Pick<NodeRecord, 'id' | 'outputs'>,
): Promise<string> {
  const { Task, NoteContentInfo } = TaskEntityTypes;
  const ids = Object.values(outputs.tasks ?? {}).map(({ dstID }) => dstID);
  if (!ids.length) return '';
  const info = await ctx.fetchEntity(trc, ref(NoteContentInfo, getNoteContentInfoIDByNoteID(id)));
  const groups = info?.NodeFields.taskGroupNoteLevelIDs ?? [];
  return (await ctx.fetchEntities(trc, Task, ids))
    .flatMap((task) => {
      const label = task?.label.trim();
      if (!label) return [];
      const { taskGroupNoteLevelID, sortWeight } = task!.NodeFields;
      return { label, group: groups.indexOf(taskGroupNoteLevelID), weight: sortWeight ?? '' };
    })
    .sort((a, b) => a.group - b.group || (a.weight < b.weight ? -1 : 1))
    .map(({ label }) => label)
    .join(' · ')
    .slice(0, SNIPPET_LENGTH);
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
  { noteContent, noteFiles }: Shown,
  { ops }: ExecutionResult,
): Promise<void> {
  const known = new Set(((noteFiles ?? []) as ShownFile[]).map(({ hash }) => hash));
  // Another change has still to bring them into the source, perhaps on another device.
  const filesToCome = [...extractResourceHashes(noteContent)].filter((hash) => !known.has(hash));
  for (const op of ops)
    if (op.changeType === 'Node:CREATE')
      op.remoteFields = { ...op.remoteFields, conflictSourceID: sourceID, filesToCome };
  const source = ref('Note', sourceID);
  if (ctx.isOptimistic && (await ctx.fetchEntity(trc, source)))
    ops.push(modify([{ ...link(source, '', ref('Note', noteID), 'sourceNote'), srcPort: null }]));
}

/** Gives a new note what its text shows, which was in another one. */
export async function takeShownAlong(
  trc: Trace,
  ctx: MutatorContext,
  source: string,
  shown: Shown,
  { noteID, owner }: { noteID: string; owner: NodeRef },
  result: ExecutionResult,
): Promise<void> {
  // Whoever can still read that one is told there where the text went.
  if (await ctx.fetchEntity(trc, ref('Note', source)))
    await linkToSource(trc, ctx, source, noteID, shown, result);
  const taskGroups = taskGroupsIn(shown.noteContent);
  if (taskGroups.length) result.ops.push(copyTasks(source, noteID, taskGroups));
  const copy = { note: ref('Note', noteID), owner, result, isLate: true };
  await takeFilesAlong(trc, ctx, shown.noteFiles, copy);
}
