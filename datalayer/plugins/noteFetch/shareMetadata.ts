/**
 * What a search has found out about shared notes that the user hasn't joined yet: enough to join them when one is
 * opened.
 */
export interface ShareAcceptMetadata {
  /** "s" followed by the number of the shard. */
  shardId: string;
  /** The name of the shared notebook. */
  shareName: string;
  nbGuid: string;
}

const KNOWN_SHARES_LIMIT = 1000;
const known = new Map<string, ShareAcceptMetadata>();

export function recordShareAcceptMetadata(noteID: string, metadata: ShareAcceptMetadata): void {
  known.delete(noteID);
  known.set(noteID, metadata);
  const [oldest] = known.keys();
  if (known.size > KNOWN_SHARES_LIMIT) known.delete(oldest!);
}
export const getShareAcceptMetadataForNote = (noteID: string): ShareAcceptMetadata | null =>
  known.get(noteID) ?? null;
export const forgetShareAcceptMetadata = (): void => known.clear();
