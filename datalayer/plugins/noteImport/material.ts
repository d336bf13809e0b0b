/** Collects everything that belongs to a note, for a new note that may be in another account. */
import { InternalError, RetryError } from '../../../core/errors';
import type { AuthData } from '../../contracts/auth';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { ResolverContext } from '../../contracts/plugins';
import { EXTERNAL_CONTEXT_REGEX } from '../../convert/contexts';
import { validateDB } from '../../engine/surface/requestContext';
import type { AttachmentCreateData } from '../../model/builders';
import { decodeAuthData } from '../../service/auth/authData';
import { resolveContent } from '../fields/blobs';
import { wholeNote } from '../noteFetch';
import { metadataOf, type Target } from './containers';
import { stageAttachment } from './staging';
import type { TasksExportData, TasksOfNotes } from './tasks';

const { Attachment, Note, Tag } = CoreEntityTypes;

export interface NoteMaterial {
  noteContent: string;
  tags: string[];
  tagLabelsToCreate: string[];
  attachmentDatas: AttachmentCreateData[];
  tasksData: TasksExportData | null;
  /** The new note can't have everything that belongs to the old one, which therefore must not be deleted for good. */
  isPartial: boolean;
}

const idsAt = (note: NodeRecord, port: string): string[] =>
  Object.values(note.outputs[port] ?? {}).map((edge) => edge.dstID);

/** Within an account, tags stay the same. In another one they are found by name, or created. */
async function tagsFor(context: ResolverContext, note: NodeRecord, from: string, { syncContext }: Target) {
  const ids = idsAt(note, 'tags');
  if (from === syncContext || !ids.length) return { tags: ids, tagLabelsToCreate: [], isPartial: false };
  const db = validateDB(context);
  const tags: string[] = [];
  const tagLabelsToCreate: string[] = [];
  for (const tag of await db.batchGetNodes(context, Tag, ids)) {
    if (!tag) continue;
    const { label } = tag;
    const [known] = await db.queryGraph(context, Tag, 'TagsInSyncContext', {
      syncContext,
      label,
      orderBy: 'label',
    });
    if (known) tags.push(known.id);
    else tagLabelsToCreate.push(label);
  }
  // Guests can't create tags in another user's account.
  if (!EXTERNAL_CONTEXT_REGEX.test(syncContext)) return { tags, tagLabelsToCreate, isPartial: false };
  return { tags, tagLabelsToCreate: [], isPartial: tagLabelsToCreate.length > 0 };
}

async function applicationDataOf(
  { trc, thriftComm }: ResolverContext,
  auth: AuthData,
  { id, NodeFields }: NodeRecord,
): Promise<Record<string, string>> {
  const values: Record<string, string> = {};
  const noteStore = thriftComm.getNoteStore(auth.urls.noteStoreUrl);
  for (const key of (NodeFields.applicationDataKeys as readonly string[] | null) ?? [])
    values[key] = await noteStore.getResourceApplicationDataEntry(trc, auth.token, id, key);
  return values;
}

/** Files are copied at once if they are on the device, else just before they are sent with the new note. */
async function filesFor(
  context: ResolverContext,
  note: NodeRecord,
  from: string,
  target: Target,
  newNoteID: string,
): Promise<AttachmentCreateData[]> {
  const db = validateDB(context);
  const uploader = db.getFileUploader(Note);
  const ids = idsAt(note, 'attachments');
  const staged = new Map<string, AttachmentCreateData>();
  for (const [i, attachment] of (ids.length
    ? await db.batchGetNodes(context, Attachment, ids)
    : []
  ).entries()) {
    if (!attachment) throw new InternalError(`Attachment ${ids[i]} is missing`);
    const { filename, mime, data, Attributes } = attachment.NodeFields as {
      filename: string;
      mime: string;
      data: { hash: string; size: number; url: string | null };
      Attributes?: { sourceURL?: string | null };
    };
    const { hash, size, url } = data;
    if (staged.has(hash)) continue;
    if (!url) throw new InternalError(`Attachment ${attachment.id} has no file`);
    const auth = decodeAuthData((await metadataOf(context, from)).authToken ?? '');
    const applicationData = await applicationDataOf(context, auth, attachment);
    const source = { parentID: note.id, hash, remoteUrl: url };
    const file = { filename, mime, parentID: newNoteID, parentType: Note, source };
    staged.set(hash, {
      ...(await stageAttachment(context.trc, uploader, file, target, { hash, size })),
      ...(Attributes?.sourceURL && { sourceURL: Attributes.sourceURL }),
      ...(Object.keys(applicationData).length > 0 && { applicationData }),
    });
  }
  return [...staged.values()];
}

export async function getInfoFromNote(
  context: ResolverContext,
  tasks: TasksOfNotes,
  {
    note: known,
    syncContext,
    target,
    newNoteID,
  }: { note: NodeRecord; syncContext: string; target: Target; newNoteID: string },
): Promise<NoteMaterial> {
  const note = await wholeNote(context, known);
  const noteContent = note && (await resolveContent(context, undefined, note, 'content'));
  if (!noteContent) throw new RetryError(`The text of note ${known.id} can't be had now`, 0);
  const { isPartial, ...tags } = await tagsFor(context, note, syncContext, target);
  const tasksData = await tasks.getTasksExportData(context, note);
  // Reminders aren't copied.
  const reminders = await validateDB(context).traverseGraph(context, note, [
    { edge: ['outputs', 'tasks'], type: 'Task' },
    { edge: ['outputs', 'reminders'], type: 'Reminder' },
  ]);
  const hasTasks = tasksData.tasks.length + tasksData.taskGroupNoteLevelIDs.length > 0;
  return {
    noteContent,
    ...tags,
    attachmentDatas: await filesFor(context, note, syncContext, target, newNoteID),
    tasksData: hasTasks ? tasksData : null,
    isPartial: isPartial || reminders.length > 0,
  };
}

/** The attributes that a new note takes from its original. */
export function attributesOf({ NodeFields }: NodeRecord): Record<string, unknown> {
  type Group = Record<string, unknown> | null | undefined;
  const { created, Attributes } = NodeFields as { created: number; Attributes: Record<string, unknown> };
  const { Location, Editor, Source } = Attributes as Record<string, Group>;
  const { subjectDate, contentClass } = Attributes;
  const all = {
    created,
    subjectDate,
    contentClass,
    latitude: Location?.latitude,
    longitude: Location?.longitude,
    altitude: Location?.altitude,
    placeName: Location?.placeName,
    author: Editor?.author,
    source: Source?.source,
    sourceUrl: Source?.sourceURL,
    sourceApplication: Source?.sourceApplication,
  };
  return withoutEmpty(all);
}
export const withoutEmpty = (fields: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value != null));
