/** How mutators create a note, and what it takes over from another one. */
import { NotFoundError, PermissionError } from '../../core/errors';
import { withoutNulls } from '../../core/immutable';
import { logger } from '../../core/logger';
import { md5 } from '../../core/md5';
import { firstStashEntry } from '../../core/stash';
import type { Trace } from '../../core/trace';
import { heirSeed, isHeirSeed, seededNoteID } from '../../protocol/ids';
import {
  attributesFromGraph,
  attributesInGraph,
  noteAttributeParams,
  noteAttributes,
} from '../../protocol/noteAttributes';
import { fittingTitle } from '../../protocol/service/values';
import {
  CoreEntityTypes,
  PERSONAL_USER_ID,
  PERSONAL_USER_REF,
  VAULT_USER_CONTEXT,
} from '../contracts/constants';
import type { ExecutionResult, IdTuple, MutatorContext, NodeRecord } from '../contracts/graph';
import { getContainerForCreate, getNoteParentID } from './containers';
import { getAccountProfileRef, link, modify, ref, remove } from './mutators/common';
import { genNoteMoveToTrashOps } from './noteTrash';
import { commandPolicyOfNote, MutationPermissionContext } from './policies';
import { PROFILE_SOURCE } from './types/people';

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

/**
 * Whether a note outside of the business was made by somebody else, such as a guest in a shared notebook. Guests can choose its id
 * so that it looks like the heir of a private note, and would then read the last words for that. So it counts as an heir only in
 * `place`, the notebook where the words are to go anyway.
 */
export const isOfOthers = (note: NodeRecord | null, userID: number, place?: string): boolean => {
  const creator = firstStashEntry(note?.outputs.creator)?.dstID;
  if (!note || !creator || note.syncContexts.includes(VAULT_USER_CONTEXT)) return false;
  return creator !== `Profile:${PROFILE_SOURCE.User}:${userID}` && getNoteParentID(note) !== place;
};

/**
 * Uses an id that was made beforehand. It is only valid in the account for which it was made: if the notebook there is gone, the
 * change is refused as for one that is closed.
 */
export function withGivenId(
  made: IdTuple,
  given: readonly string[] | null | undefined,
  who: string,
): IdTuple {
  if (!given) return made;
  const [seed, id, owner] = given;
  if (String(made[2]) !== owner)
    throw new PermissionError(
      `${who} picked a different owner (${made[2]}) from the one passed in to the mutator (${owner})`,
    );
  return [seed!, id!, made[2], made[3]];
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
  // If a guest has made the note with this id, take the next one: what is written later looks for its note in the same way.
  while (isHeirSeed(noteSeed) && (await isTaken(noteSeed!))) noteSeed = heirSeed(idFrom(noteSeed!));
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
