/** How mutators create a tag, also together with the note that gets it. */
import { NotFoundError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { ExecutionResult, MutatorContext, NodeRef } from '../contracts/graph';
import { event, link, modify, ref } from './mutators/common';
import { portsForNote } from './noteTrash';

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
