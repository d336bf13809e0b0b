/** The group of a note that gets its new tasks. An editor shows only the groups that the note's text names. */

import { NotFoundError } from '../../core/errors';
import { uuid } from '../../core/ids';
import { md5 } from '../../core/md5';
import { Turns } from '../../core/promises';
import { addAtEnd, taskGroupBlock, taskGroupsIn } from '../../qdml';
import { CoreEntityTypes } from '../contracts/constants';
import type { ResolverContext, ResolverEntry } from '../contracts/plugins';
import { storeOf, validateDB } from '../engine/surface/requestContext';
import { operation, schemaToGraphQLType } from '../engine/surface/types';
import { ref } from '../model/mutators/common';
import { contentHash } from '../model/mutators/note';
import { recordsOf } from '../plugins/additions/records';
import { additionsOf } from '../plugins/additions/waiting';
import { resolveContent } from '../plugins/fields/blobs';
import { groupsOf, infoRef } from './taskGroups';

/** A group on its way into the text. */
async function findWaiting(context: ResolverContext, noteID: string): Promise<string | undefined> {
  const all = await recordsOf(storeOf(context), context.trc).list();
  return all.find(({ id, addition }) => addition.note === noteID && addition.markup === taskGroupBlock(id))
    ?.id;
}
/** The text gets the group as soon as it is on the device; the note lists it with its first task. */
async function addLater(context: ResolverContext, noteID: string): Promise<string> {
  const store = storeOf(context);
  const id = uuid();
  await recordsOf(store, context.trc).keep(id, { note: noteID, markup: taskGroupBlock(id) });
  additionsOf(store).waitFor();
  return id;
}
async function findOrAdd(context: ResolverContext, noteID: string): Promise<string> {
  const db = validateDB(context);
  const note = await db.getNode(context, ref(CoreEntityTypes.Note, noteID));
  if (!note) throw new NotFoundError(noteID, 'Missing note for a new task');
  const listed = groupsOf(await db.getNode(context, infoRef(noteID)));
  const text = await resolveContent(context, undefined, note, 'content');
  // An older text than the note's present one must not be written back.
  if (text === null || md5(text) !== contentHash(note))
    return listed.at(-1) ?? (await findWaiting(context, noteID)) ?? addLater(context, noteID);
  const shown = taskGroupsIn(text);
  // The list may arrive after the text.
  const last =
    listed.findLast((id) => shown.includes(id)) ?? shown.at(-1) ?? (await findWaiting(context, noteID));
  if (last) return last;
  const id = uuid();
  const noteContent = addAtEnd(text, taskGroupBlock(id));
  const before = { prevNoteHash: md5(text), textBefore: text };
  await db.runMutator(context.trc, 'noteSetContent', { note: noteID, noteContent, ...before });
  return id;
}

/** Two tasks that are created at once must not both add a group. */
const turns = new Map<string, Turns>();
export async function groupForNewTasks(context: ResolverContext, noteID: string): Promise<string> {
  const ofNote = turns.get(noteID) ?? new Turns();
  turns.set(noteID, ofNote);
  const group = ofNote.take(() => findOrAdd(context, noteID));
  const { ended } = ofNote;
  try {
    return await group;
  } finally {
    if (ofNote.ended === ended) turns.delete(noteID);
  }
}

export const taskGroupForNewTasks: ResolverEntry = {
  description:
    'The last task group that the note’s text shows. A note without one gets it, once its text is on the device.',
  ...operation(
    schemaToGraphQLType({ taskGroupNoteLevelID: 'string' }, 'TaskGroupForNewTasksResult'),
    { noteID: 'ID' },
    async ({ noteID }, context) => ({
      taskGroupNoteLevelID: await groupForNewTasks(context, noteID),
    }),
  ),
};
