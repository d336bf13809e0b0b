import type { PickedDocument } from './documents';

/** Files that the user has opened with this app from the device's file manager. */
export interface OpenedFiles {
  /** Calls the listener each time, also for files that were opened before. Returns a function that removes it. */
  onOpen(listener: (files: readonly PickedDocument[]) => void): () => void;
}
