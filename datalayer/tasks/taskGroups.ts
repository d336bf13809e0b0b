/** The task groups of a note, in the order of its text. They are stored in a separate node. */
import type { Trace } from '../../core/trace';
import { getNoteContentInfoIDByNoteID, TaskEntityTypes } from '../../protocol/tasks';
import { CoreEntityTypes } from '../contracts/constants';
import type { ExecutionResult, GraphChangeOp, MutatorContext, NodeRecord, NodeRef } from '../contracts/graph';
import { link, modify, need, ref, update } from '../model/mutators/common';

export const infoRef = (noteID: string) =>
  ref(TaskEntityTypes.NoteContentInfo, getNoteContentInfoIDByNoteID(noteID));

export const getNoteContentInfoID = async (
  _trc: Trace,
  _ctx: MutatorContext,
  note: NodeRef,
): Promise<{ noteContentInfoID: string }> => ({ noteContentInfoID: getNoteContentInfoIDByNoteID(note.id) });

export const groupsOf = (info: NodeRecord<'NoteContentInfo'> | null): readonly string[] =>
  info?.NodeFields.taskGroupNoteLevelIDs ?? [];
/**
 * The note's groups, and those that only its tasks name. Its own list lacks one if two people have begun groups at the same
 * time, and may arrive after the tasks.
 */
export function groupsWith(
  info: NodeRecord<'NoteContentInfo'> | null,
  tasks: readonly (NodeRecord<'Task'> | null)[],
): string[] {
  const ofTasks = tasks.flatMap((task) => task?.NodeFields.taskGroupNoteLevelID || []);
  return [...new Set([...groupsOf(info), ...ofTasks])];
}

interface NewGroups {
  noteID: string;
  taskGroupNoteLevelIDs: readonly string[];
  sourceOfChange: string;
  /** The note's owner, if the note isn't in the graph yet. */
  owner?: NodeRef | number;
}
/** Replaces the note's list of groups. */
async function setGroups(
  trc: Trace,
  ctx: MutatorContext,
  { noteID, taskGroupNoteLevelIDs, sourceOfChange, owner }: NewGroups,
): Promise<GraphChangeOp[]> {
  const info = infoRef(noteID);
  const fields = {
    taskGroupNoteLevelIDs: [...taskGroupNoteLevelIDs],
    sourceOfChange,
    updated: ctx.timestamp,
  };
  if (await ctx.fetchEntity(trc, info)) return [update(ctx, info, fields)];
  const note = ref(CoreEntityTypes.Note, noteID);
  const ownerID = typeof owner === 'number' ? owner : await ctx.resolveOwnerRef(trc, owner ?? note);
  return [
    {
      changeType: 'Node:CREATE',
      node: ctx.createEntity(info, { ...fields, created: ctx.timestamp }, ownerID),
      id: ['', info.id, ownerID, owner ?? note],
    },
    modify([link(note, 'noteContentInfo', info, 'parent')]),
  ];
}

/** Adds a group at the end of the note's list, unless it is there already. */
export async function taskGroupUpsertPlanFor(
  trc: Trace,
  ctx: MutatorContext,
  noteID: string,
  taskGroupNoteLevelID: string,
  sourceOfChange: string,
  owner?: NodeRef | number,
): Promise<{ ops: GraphChangeOp[] }> {
  const known = groupsOf(await ctx.fetchEntity(trc, infoRef(noteID)));
  if (known.includes(taskGroupNoteLevelID)) return { ops: [] };
  const taskGroupNoteLevelIDs = [...known, taskGroupNoteLevelID];
  const groups = { noteID, taskGroupNoteLevelIDs, sourceOfChange, ...(owner !== undefined && { owner }) };
  return { ops: await setGroups(trc, ctx, groups) };
}

export async function taskGroupUpsertPlan(
  trc: Trace,
  ctx: MutatorContext,
  groups: NewGroups,
): Promise<ExecutionResult> {
  if (groups.owner === undefined) await need(trc, ctx, ref(CoreEntityTypes.Note, groups.noteID));
  return { results: { result: infoRef(groups.noteID).id }, ops: await setGroups(trc, ctx, groups) };
}
