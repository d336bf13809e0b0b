import type { NodeRef, StorageChangeType } from '../../contracts/graph';

/** Something has changed that the index follows. */
export interface SearchStorageChangeEvent {
  nodeRef: NodeRef;
  localTimestamp: number;
  eventType: StorageChangeType;
}
