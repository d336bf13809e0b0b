/** Measures notes, and checks them against the limits of the account. */
import { logger } from '../../core/logger';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import type { MutatorContext, NodeRecord } from '../contracts/graph';
import { contentOf } from './blobs';
import { limitReached } from './mutators/common';

interface NoteSize {
  contentSize: number;
  /**
   * Sums active and inactive attachments alike. One that is missing from the graph adds nothing.
   */
  resourceSize: number;
  /** The active ones first. Null for missing nodes. */
  attachments: (NodeRecord<'Attachment'> | null)[];
  /**
   * A set, so two active attachments with the same file give one hash, while both count in
   * `resourceSize`.
   */
  activeAttachmentHashes: Set<string>;
}
export async function getNoteSize(trc: Trace, ctx: MutatorContext, note: NodeRecord): Promise<NoteSize> {
  const idsAt = (port: string) => Object.values(note.outputs[port] ?? {}).map((edge) => edge.dstID);
  const active = new Set(idsAt('attachments'));
  // The order matters: the results are taken to match `ids` by index, both for the warning below
  // and for having the active ones first in `attachments`.
  const ids = [...active, ...idsAt('inactiveAttachments')];
  const attachments = ids.length ? await ctx.fetchEntities(trc, CoreEntityTypes.Attachment, ids) : [];
  const size: NoteSize = {
    contentSize: contentOf(note).size ?? 0,
    resourceSize: 0,
    attachments,
    activeAttachmentHashes: new Set(),
  };
  for (const [i, attachment] of attachments.entries()) {
    if (!attachment) {
      logger.warn('Missing attachment for Note->Attachment edge', { note: note.id, attachment: ids[i] });
      continue;
    }
    const data = attachment.NodeFields.data;
    // With an active attachment of 300 bytes and an inactive one of 200, the sum is 500 and the
    // set holds one hash.
    size.resourceSize += data.size;
    if (active.has(attachment.id)) size.activeAttachmentHashes.add(data.hash);
  }
  return size;
}

/**
 * A note of exactly the maximum size passes.
 */
export function validateMaxNoteSize(limits: NodeRecord<'AccountLimits'>, size: number): void {
  if (size > limits.NodeFields.Limits.noteSizeMax)
    throw limitReached('Note.size', 'noteSizeMax', 'noteSizeMax');
}

/**
 * Checks all limits, and returns the account's new uploaded amount as a partial `AccountLimits` node. What is in the lists
 * already stays there, though there is no room any more: `isShown` skips the checks.
 */
export function validateAccountLimits(
  limits: NodeRecord<'AccountLimits'>,
  sizes: {
    prevNoteContentSize: number;
    newNoteContentSize?: number;
    prevNoteResourceSize: number;
    uploadResourceSize?: number;
  },
  isShown = false,
): { NodeFields: { Counts: { userUploadedAmount: number } } } {
  const { prevNoteContentSize, newNoteContentSize, prevNoteResourceSize, uploadResourceSize = 0 } = sizes;
  const { Counts, Limits } = limits.NodeFields;
  // The text counts with its growth only, and a shorter one lowers the amount. If 1000 is uploaded
  // and the text grows from 500 to 800 with a new file of 200, the amount becomes 1000 + 300 + 200
  // = 1500.
  const grown = newNoteContentSize ? newNoteContentSize - prevNoteContentSize : 0;
  const userUploadedAmount = Counts.userUploadedAmount + grown + uploadResourceSize;
  const result = { NodeFields: { Counts: { userUploadedAmount } } };
  if (isShown) return result;
  if (userUploadedAmount > Limits.uploadLimit)
    throw limitReached('Accounting.uploadLimit', 'userUploadedLimit', 'userUploadedLimit');
  if (uploadResourceSize > Limits.resourceSizeMax)
    throw limitReached('Resource.data.size', 'resourceSizeMax', 'resourceSizeMax');
  // Unlike the uploaded amount, this takes the whole note: in the example above, with 400 of
  // earlier files, 800 + 400 + 200 = 1400.
  validateMaxNoteSize(
    limits,
    (newNoteContentSize ?? prevNoteContentSize) + prevNoteResourceSize + uploadResourceSize,
  );
  return result;
}
