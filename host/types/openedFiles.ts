import type { PickedDocument } from './documents';

/** Files that the user has opened with this app, from the device's own list of files. */
export interface OpenedFiles {
  /** Calls for each time the app was opened in this way, also before it was asked. Returns the end. */
  onOpen(listener: (files: readonly PickedDocument[]) => void): () => void;
}
