/** How mutators create an attachment, whose data come to them as JSON. */
import { MalformedDataError } from '../../core/errors';
import { validateSchemaType } from '../../core/fieldTypes';
import type { Trace } from '../../core/trace';
import type { ExecutionResult, IdTuple, MutatorContext, NodeRef } from '../contracts/graph';
import { link, modify, ref } from './mutators/common';
import { withGivenId } from './newNote';

/**
 * A question mark at the end marks a field that may be null. Required fields must stay in step
 * with AttachmentCreateData, because parsed entries are cast to that type after this check.
 */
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
  /**
   * Goes into the upload op, which is how the file's bytes are found; the node itself doesn't hold
   * this id.
   */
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

function parseJson(text: string, name: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // Replaces the parser's own error, so that callers meet the same error type for broken JSON as
    // for a wrong shape. The name tells which input was at fault.
    throw new MalformedDataError(`${name} is not JSON`);
  }
}

/**
 * One bad entry fails the whole list. An empty list passes and gives no attachments.
 */
export function parseAndValidateAttachmentCreateData(text: string): AttachmentCreateData[] {
  const list = parseJson(text, 'AttachmentCreateData');
  if (!Array.isArray(list)) throw new MalformedDataError('AttachmentCreateData is not a list');
  for (const entry of list)
    for (const [field, type] of Object.entries(AttachmentCreateDataSchema)) {
      // An entry that is null is read as if all its fields were absent, and an absent field is
      // checked as null. For [null], the first check is therefore filename against null, and no
      // property is read from null itself.
      const value = (entry as Record<string, unknown> | null)?.[field];
      validateSchemaType(type, `AttachmentCreateData.${field}`, value === undefined ? null : value);
    }
  return list as AttachmentCreateData[];
}

export function processApplicationData(text: string | null | undefined): {
  applicationData?: Record<string, string>;
  applicationDataKeys?: string[];
} {
  // Missing or empty text gives neither field, so spreading the result adds nothing. The text
  // {"a":"1"} gives the data { a: "1" } and the keys ["a"].
  if (!text) return {};
  const applicationData = parseJson(text, 'ApplicationData');
  validateSchemaType('map<string>', 'ApplicationData', applicationData);
  return {
    applicationData: applicationData as Record<string, string>,
    applicationDataKeys: Object.keys(applicationData as object),
  };
}

/**
 * Adds to the result it is given and returns only the new attachment's id. The caller must make
 * sure that the note exists or is created by earlier ops.
 */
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
  // The node gets only the keys of the application data, and the values travel in the upload op.
  // Keys from dataFrom win over those of applicationData.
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
  // Only the upload is put off when isLate is set. The node and its link still go into the
  // ordinary ops, so the attachment shows in the note before its file is sent.
  if (isLate) result.lateOps ??= [];
  // In the usual case the upload stands before the op that creates the node. Both carry the same
  // id tuple.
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
  // The two kinds use separate ports on the note, but the attachment's own port is parent for
  // both.
  const port = isActive ? 'attachments' : 'inactiveAttachments';
  result.ops.push(modify([link(note, port, attachment, 'parent')]));
  return attachment.id;
}
