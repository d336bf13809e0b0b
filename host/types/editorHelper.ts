/** What a page says of an attachment. */
export interface PasteboardResource {
  url?: string;
  mime?: string;
  hash?: string;
  reference?: string;
  isInk?: boolean;
  filename?: string;
  width?: number;
  height?: number;
  filesize?: number;
}
export interface CopyResult {
  plain?: string;
  html?: string;
  resources?: PasteboardResource[];
}
export interface PasteboardContent extends CopyResult {
  /** The file of each of the resources, in their order. */
  paths?: string[];
}

/** What was pasted into a page. */
export interface PastedContent {
  plain?: string;
  html?: string;
  files?: readonly Blob[];
}

export interface EditorHelper {
  readonly temporaryDirectory: string;
  /** Whether the file is a drawing of this app, which names itself in the file: see `INK_MARKER`. */
  isInkResource(path: string): Promise<boolean>;
  /** `isWritten` when the page has handed the texts to the system itself. */
  copyToPasteboard(content: CopyResult, isWritten?: boolean): Promise<void>;
  /**
   * Without `pasted` the system is asked: call it while a press is handled. Rejects when the person doesn't let the app see
   * it.
   */
  pasteboardContent(pasted?: PastedContent): Promise<PasteboardContent>;
  /** Shows the file outside the app; one that could act for its writer is saved instead. */
  actionViewIntent(path: string, mime: string): Promise<void>;
}
/** A drawing's file holds this text, in its first or last kilobytes. */
export const INK_MARKER = 'quilldex.handwriting';
