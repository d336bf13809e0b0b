export interface ShareContent {
  title?: string;
  /** An address, or "file://" and the path of a file. */
  url?: string;
  message?: string;
  /** What others get a file as. */
  filename?: string;
  mime?: string;
}
/** The system's own choice of apps and people. */
export interface ShareSheet {
  /** Without it, buttons that lead there stay hidden. */
  readonly isAvailable: boolean;
  /**
   * Call it while a press is handled. The content may come later, but not by much: "needsPress" when the device wants
   * another press for it.
   */
  open(content: ShareContent | Promise<ShareContent>): Promise<'shared' | 'dismissed' | 'needsPress'>;
}

export interface ExternalIntents {
  isEmailAvailable(): Promise<boolean>;
  /** Hands the file over to be sent; where the device can't do that it is saved, for the person to attach. Who thinks better of it has not failed. */
  sendFileByEmail(path: string, subject: string): Promise<void>;
}
