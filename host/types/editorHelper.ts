/** An attachment as the editor's page describes it. */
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
  /** Whether the file is a drawing made with this app. Such a file contains `INK_MARKER`. */
  isInkResource(path: string): Promise<boolean>;
  /** Set `isWritten` if the page has already copied the texts itself. */
  copyToPasteboard(content: CopyResult, isWritten?: boolean): Promise<void>;
  /**
   * Returns `pasted`, or else reads the system's clipboard. Without `pasted`, call it while a press is handled. Rejects if
   * the person doesn't let the app see the clipboard.
   */
  pasteboardContent(pasted?: PastedContent): Promise<PasteboardContent>;
  /** Shows the file outside the app. Types that could run scripts are saved instead. */
  actionViewIntent(path: string, mime: string): Promise<void>;
}
/** A drawing's file holds this text, in its first or last kilobytes. */
export const INK_MARKER = 'quilldex.handwriting';
