/*
 * Turns requests about attachments, uploaded files, invitations and memberships into graph
 * operations or commands for the service. A new attachment first needs a note: the wanted one, one
 * that took over from it, or a fresh heir. Then the account's limits are checked and the
 * attachment's operations are added. Other uploads write a blob record straight into fields of
 * their parent node. The mutators built with `command` have no `execute`; they check that their
 * node exists and name the command to send.
 */
import { InvalidOperationError, InvalidParameterError, ServiceError } from '../../../core/errors';
import type { Trace } from '../../../core/trace';
import { ACCOUNT_LIMITS_REF, type CoreEntityType } from '../../contracts/constants';
import { type ExecutionResult, type MutatorContext, MutatorRemoteExecutorType } from '../../contracts/graph';
import type { BlobUploadDef } from '../../contracts/plugins';
import { apart, BLANK, insteadOf, makeHeir, noteForWords, notesOfRun, titleFrom } from '../heir';
import { genAttachmentCreateOps, processApplicationData } from '../newAttachment';
import { getNoteSize, validateAccountLimits } from '../noteSize';
import { GenericMutatorResultsSchema, mutator, need, needLimits, plain, ref, update } from './common';
import { isLaterRun } from './note';

const attachmentCreateInternal = mutator({
  isInternal: true,
  carriesFile: true,
  addsTo: ({ noteID }) => noteID as string,
  needs: {
    noteID: 'ID',
    filename: 'string',
    mime: 'string',
    hash: 'string',
    size: 'number',
    stagedBlobID: 'string',
  },
  takes: {
    applicationData: 'string',
    url: 'string',
    attachmentGenID: 'string[]',
    sourceURL: 'string',
    ...apart,
    isOverdue: 'boolean',
  },
  derives: { noteLabel: 'string?' },
  words: ['filename'],
  answers: GenericMutatorResultsSchema,
  /** The text that shows the file goes into a new note, so the file must go there, too. */
  instead: (params, error) => insteadOf({ name: 'attachmentCreateInternal', params }, error),
  whenRefused: ({ noteID: note, filename, stagedBlobID }) => ({ noteFile: { note, filename, stagedBlobID } }),
  // Keeps the note's title while the note can still be read. A later run may find it gone and then
  // needs a title for the heir. An untitled note gives an empty string, a missing one null.
  async init(trc, ctx, { noteID }, stored) {
    const note = await ctx.fetchEntity(trc, ref('Note', noteID));
    stored.noteLabel = note && titleFrom(note);
  },
  async execute(trc, ctx, { noteID, noteLabel, applicationData: text, ownTitle, lostHeirs, ...data }) {
    let noteRef = ref('Note', noteID);
    const limits = await needLimits(trc, ctx, 'Missing account limits');
    const made = plain();
    /** The owner of the note if that is made for the file. The text that shows the file will follow it there. */
    let newOwner: number | null = null;
    // Otherwise the note is taken as given. An empty `ownTitle` also marks a change that was
    // refused in its note, hence the comparison with undefined.
    if (ownTitle !== undefined || isLaterRun(ctx)) {
      // With `ownTitle` set, `standInFor` skips the wanted note even if it is still there, and
      // begins with its heirs. One lost heir makes it look through three generations per account
      // instead of two.
      const found = await noteForWords(notesOfRun(trc, ctx), noteID, { ownTitle, lostHeirs });
      if (found) noteRef = ref('Note', found);
      else {
        const label = ownTitle ?? noteLabel ?? null;
        // The heir starts with the blank text, which `isPlaceholder` later recognizes by its hash.
        const own = await makeHeir(trc, ctx, noteID, { noteContent: BLANK, label, lostHeirs }, made);
        noteRef = ref('Note', own.noteID);
        newOwner = own.owner;
      }
    }
    // The given id is only valid in the account for which it was made.
    const owner = newOwner ?? (noteRef.id === noteID ? null : await ctx.resolveOwnerRef(trc, noteRef));
    // The third part of the id names that account as text. An id that ends in "7" is dropped if
    // the note belongs to account 9. If `owner` is null, the note is the wanted one and the id
    // stays. `data` is a rest copy, so the caller's parameters keep their id.
    if (owner !== null && data.attachmentGenID?.[2] !== String(owner)) delete data.attachmentGenID;
    // A note made in this run exists only as operations in `made`, so it can't be read yet, and
    // its sizes count as zero. For an existing one, `need` throws if it is gone.
    const { contentSize, resourceSize } = newOwner
      ? { contentSize: 0, resourceSize: 0 }
      : await getNoteSize(trc, ctx, await need(trc, ctx, noteRef, 'note id listed is not valid'));
    const amount = validateAccountLimits(limits, {
      prevNoteContentSize: contentSize,
      prevNoteResourceSize: resourceSize,
      uploadResourceSize: data.size,
    });
    // The operations that make an heir come first, because the attachment refers to that note. The
    // new amounts go to the account's limits in the same result.
    const result: ExecutionResult = {
      results: { result: null },
      ops: [...made.ops, { changeType: 'Node:UPDATE', nodeRef: ACCOUNT_LIMITS_REF, node: amount }],
    };
    const { applicationData } = processApplicationData(text);
    // The raw text was taken out of `data` above, so without a processed value the attachment gets
    // no application data at all.
    const given = { ...data, ...(applicationData && { applicationData }) };
    // It becomes active once the note's text refers to it.
    result.results.result = await genAttachmentCreateOps(
      trc,
      ctx,
      given,
      result,
      noteRef,
      owner ?? noteRef,
      false,
      newOwner !== null,
    );
    return result;
  },
});

const attachmentSetFileName = mutator({
  needs: { attachmentID: 'ID', fileName: 'string' },
  // The name is held twice, as a field and as the node's label, so both are set together.
  execute: async (_trc, ctx, { attachmentID, fileName }) =>
    plain(update(ctx, ref('Attachment', attachmentID), { filename: fileName, label: fileName })),
});

const uploadFileInternal = mutator({
  type: MutatorRemoteExecutorType.Local,
  remoteExecutor: MutatorRemoteExecutorType.Thrift,
  isInternal: true,
  carriesFile: true,
  needs: {
    parentID: 'ID',
    parentType: 'string',
    blobRef: 'string',
    mime: 'string',
    hash: 'string',
    size: 'number',
    stagedBlobID: 'string',
    fileLocation: 'string',
  },
  takes: {
    blobDef: {
      customCommandName: 'string?',
      paramIDName: 'string?',
      maxSize: 'number?',
      mimeParam: 'string?',
      fileParam: 'string?',
      allowedMimeTypes: 'string[]?',
    },
    fileGenID: 'string[]',
  },
  answers: GenericMutatorResultsSchema,
  async execute(trc, ctx, params) {
    const { parentID, parentType, blobRef, mime, hash, size, fileLocation } = params;
    const parent = { id: parentID, type: parentType };
    const [seed, fileID] = params.fileGenID ?? [];
    const remoteLocation: [string, string] =
      seed && fileID ? [seed, fileID] : await ctx.generateFileUrl(trc, parent, parentType, parentID);
    // A given `fileGenID` is used only if both of its parts are filled; otherwise a location is
    // generated. The second part makes the path: "abc" gives "/v1/f/abc". The blob record, the
    // custom command and the answer all carry this same path.
    const path = `/v1/f/${remoteLocation[1]}`;
    const def = params.blobDef as BlobUploadDef | null | undefined;
    if (!def)
      throw new InvalidOperationError(
        `Unknown blob reference for type ${parentType} with reference ${blobRef}`,
      );
    // Without a list every type is accepted, while an empty list refuses all.
    if (def.allowedMimeTypes && !def.allowedMimeTypes.includes(mime))
      throw new InvalidParameterError(
        `mime type ${mime} not allowed for type ${parentType} with reference ${blobRef}`,
      );
    // A file of exactly the maximum size passes.
    if (def.maxSize !== undefined && size > def.maxSize)
      throw new ServiceError(
        'LIMIT_REACHED',
        `${blobRef}ContentSizeMax`,
        `type=LIMIT_REACHED commandServiceExceptionParameter=${blobRef}Content.size limit=${blobRef}ContentSizeMax`,
      );
    // The result pairs the upload of the staged file with an update of its parent. The blob record
    // goes into the field that `blobRef` names. The definition may choose other fields for type
    // and location than `mime` and `filename`.
    const parentOwnerID = await ctx.resolveOwnerRef(trc, parent);
    const blob = { localChangeTimestamp: ctx.timestamp, hash, size, path, version: 1 };
    const result = plain(
      {
        changeType: 'File:UPLOAD',
        stagedBlobID: params.stagedBlobID,
        remoteFields: { parentID, parentType, parentOwnerID },
        remoteLocation,
      },
      update(ctx, parent, {
        [blobRef]: blob,
        [def.mimeParam ?? 'mime']: mime,
        [def.fileParam ?? 'filename']: fileLocation,
      }),
    );
    // Some parents also need a command of their own, in which the definition may rename the
    // parameter for the parent's id.
    if (def.customCommandName)
      result.ops.push({
        changeType: 'Custom',
        commandName: def.customCommandName,
        params: { [def.paramIDName ?? 'id']: parentID, mime, hash, size, fileName: fileLocation, url: path },
      });
    result.results.result = path;
    return result;
  },
});

/**
 * Makes an `onService` function. It reads the node first, so a missing one throws here and no
 * command is returned. The parameters are passed on as they are, and the node itself becomes the
 * command's owner.
 */
const command =
  <P extends object>(name: string, type: CoreEntityType, idParam: keyof P, missing: string) =>
  async (trc: Trace, ctx: MutatorContext, params: P) => {
    const node = await need(trc, ctx, ref(type, params[idParam] as string), missing);
    return {
      command: name,
      nodeType: type,
      params: params as Record<string, unknown>,
      owner: ref(type, node.id),
    };
  };
const attachmentSetApplicationDataEntry = mutator({
  needs: { id: 'ID', key: 'string' },
  takes: { value: 'string' },
  answers: GenericMutatorResultsSchema,
  onService: command(
    'attachmentSetAppData',
    'Attachment',
    'id',
    'Missing attachment to set application data',
  ),
});
const invitationAccept = mutator({
  needs: { invitation: 'ID' },
  answers: GenericMutatorResultsSchema,
  onService: command('AcceptInvitation', 'Invitation', 'invitation', 'Not found Invitation node'),
});
const membershipDelete = mutator({
  needs: { membership: 'ID' },
  answers: GenericMutatorResultsSchema,
  onService: command('RemoveMembership', 'Membership', 'membership', 'Not found Membership node'),
});

export const attachmentMutators = {
  attachmentCreateInternal,
  attachmentSetFileName,
  attachmentSetApplicationDataEntry,
  uploadFileInternal,
};
export const invitationMutators = { invitationAccept, membershipDelete };
