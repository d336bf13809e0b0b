import type { NodeRef, StorageChangeType } from '../../contracts/graph';

/** A change that concerns the index. */
export interface SearchStorageChangeEvent {
  nodeRef: NodeRef;
  localTimestamp: number;
  eventType: StorageChangeType;
  /** Whether people have just made it here. They may search for it at once. */
  isUrgent?: boolean;
}
