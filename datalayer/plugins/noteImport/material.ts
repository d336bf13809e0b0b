/** Collects everything that belongs to a note, for a new note that may be in another account. */
import { InternalError, RetryError } from '../../../core/errors';
import { sleep } from '../../../core/promises';
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import { extractResourceHashes } from '../../../qdml';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { ResolverContext } from '../../contracts/plugins';
import { EXTERNAL_CONTEXT_REGEX } from '../../convert/contexts';
import { validateDB } from '../../engine/surface/requestContext';
import type { AttachmentCreateData } from '../../model/newAttachment';
import { resolveContent } from '../fields/blobs';
import { fetchAgain, wholeNote } from '../noteFetch';
import type { Target } from './containers';
import { stageAttachment } from './staging';
import type { TasksExportData, TasksOfNotes } from './tasks';

export { attributesOf } from '../../model/newNote';

const { Attachment, Note, Tag } = CoreEntityTypes;

export interface NoteMaterial {
  noteContent: string;
  tags: string[];
  tagLabelsToCreate: string[];
  attachmentDatas: AttachmentCreateData[];
  tasksData: TasksExportData | null;
  /** The new note can't have everything that belongs to the old one, which therefore must not be deleted for good. */
  isPartial: boolean;
  /** A file that the text shows hasn't come from another device in time. */
  lacksFile: boolean;
}

const idsAt = (note: NodeRecord, port: string): string[] =>
  Object.values(note.outputs[port] ?? {}).map((edge) => edge.dstID);

/** Within an account, tags stay the same. In another one they are found by name, or created. */
async function tagsFor(context: ResolverContext, note: NodeRecord, from: string, { syncContext }: Target) {
  const ids = idsAt(note, 'tags');
  if (from === syncContext || !ids.length) return { tags: ids, tagLabelsToCreate: [], isPartial: false };
  const db = validateDB(context);
  const present = await db.queryGraph(context, Tag, 'TagsInSyncContext', { syncContext, orderBy: 'label' });
  // The service doesn't tell capitals apart.
  const known = new Map(present.map(({ id, label }) => [String(label).toLowerCase(), id]));
  const tags: string[] = [];
  const tagLabelsToCreate: string[] = [];
  for (const tag of await db.batchGetNodes(context, Tag, ids)) {
    if (!tag) continue;
    const id = known.get(tag.label.toLowerCase());
    if (id) tags.push(id);
    else tagLabelsToCreate.push(tag.label);
  }
  // Guests can't create tags in another user's account.
  if (!EXTERNAL_CONTEXT_REGEX.test(syncContext)) return { tags, tagLabelsToCreate, isPartial: false };
  return { tags, tagLabelsToCreate: [], isPartial: tagLabelsToCreate.length > 0 };
}

const FILE_PATIENCE_MS = 60_000;
const FILE_CHECK_MS = 2000;
/**
 * A note's text may arrive before its files, while another device is still sending them. This waits for the files, and tells
 * whether one is still missing in the end. Those of an old text won't come any more.
 */
async function withFiles(
  context: ResolverContext,
  note: NodeRecord,
  text: string,
): Promise<{ note: NodeRecord; lacksFile: boolean }> {
  const db = validateDB(context);
  const shown = extractResourceHashes(text);
  let present = note;
  const start = Date.now();
  const isOld = start - Number(note.NodeFields.updated) > MILLIS_IN_ONE_DAY;
  for (let isFirst = true; ; isFirst = false) {
    const ids = idsAt(present, 'attachments');
    const files = ids.length ? await db.batchGetNodes(context, Attachment, ids) : [];
    const known = new Set(files.map((file) => file?.NodeFields.data?.hash));
    const lacksFile = [...shown].some((hash) => !known.has(hash));
    if (!lacksFile || Date.now() - start > FILE_PATIENCE_MS) return { note: present, lacksFile };
    if (!isFirst && isOld) return { note: present, lacksFile };
    if (!isFirst) await sleep(FILE_CHECK_MS);
    if (!(await fetchAgain(context, note))) return { note: present, lacksFile };
    present = (await db.getNode(context, note)) ?? present;
  }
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
    const { filename, mime, data, Attributes } = attachment.NodeFields;
    const { hash, size, url } = data;
    if (staged.has(hash)) continue;
    if (!url) throw new InternalError(`Attachment ${attachment.id} has no file`);
    const keys = attachment.NodeFields.applicationDataKeys ?? [];
    const source = { parentID: note.id, hash, remoteUrl: url };
    const file = { filename, mime, parentID: newNoteID, parentType: Note, source };
    staged.set(hash, {
      ...(await stageAttachment(context.trc, uploader, file, target, { hash, size })),
      ...(Attributes?.sourceURL && { sourceURL: Attributes.sourceURL }),
      ...(keys.length && { dataFrom: { id: attachment.id, syncContext: from, keys } }),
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
    isMove,
  }: { note: NodeRecord; syncContext: string; target: Target; newNoteID: string; isMove?: boolean },
): Promise<NoteMaterial> {
  const whole = await wholeNote(context, known);
  const noteContent = whole && (await resolveContent(context, undefined, whole, 'content'));
  if (!noteContent) throw new RetryError(`The text of note ${known.id} can't be had now`, 0);
  const { note, lacksFile } = await withFiles(context, whole, noteContent);
  const { isPartial, ...tags } = await tagsFor(context, note, syncContext, target);
  const tasksData = await tasks.getTasksExportData(context, note, isMove);
  const hasTasks = tasksData.tasks.length + tasksData.taskGroupNoteLevelIDs.length > 0;
  return {
    noteContent,
    ...tags,
    attachmentDatas: await filesFor(context, note, syncContext, target, newNoteID),
    tasksData: hasTasks ? tasksData : null,
    isPartial: isPartial || lacksFile,
    lacksFile,
  };
}
