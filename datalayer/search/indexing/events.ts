import type { NodeRef, StorageChangeType } from '../../contracts/graph';

/** A change that concerns the index. */
export interface SearchStorageChangeEvent {
  nodeRef: NodeRef;
  localTimestamp: number;
  eventType: StorageChangeType;
}
