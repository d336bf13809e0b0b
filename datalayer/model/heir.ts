/** The note that takes over: when a note is gone, what is still written for it goes into a note of the user's own. */
import { NotFoundError } from '../../core/errors';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import { serviceGuid } from '../../protocol/ids';
import { taskGroupBlock, taskGroupsIn } from '../../qdml';
import type { ExecutionResult, GraphChangeOp, MutatorContext, NodeRef } from '../contracts/graph';
import { takeShownAlong } from './belongings';
import { genNoteCreate, getContainerForCreate } from './builders';
import { ref } from './mutators/common';

/** The text of a note that was created just for a file, before the text that shows the file arrives. */
const BLANK = '<qd-note></qd-note>';
/** The same for new tasks. They stay in sight if no other text follows. */
export const onlyTasks = (...groups: string[]): string =>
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
export async function heirOf(trc: Trace, ctx: MutatorContext, noteID: string): Promise<string[]> {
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

/** Creates the note that replaces a deleted one, with its text, files and tasks. */
export async function genHeir(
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
export function textOfHeir(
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
