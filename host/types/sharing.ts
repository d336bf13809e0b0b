export interface ShareContent {
  title?: string;
  /** An address, or "file://" and the path of a file. */
  url?: string;
  message?: string;
  /** The name that others see for the file. */
  filename?: string;
  mime?: string;
}
/** The system's own window with apps and people to share with. */
export interface ShareSheet {
  /** If it is false, hide buttons that lead there. */
  readonly isAvailable: boolean;
  /**
   * Call it while a press is handled. The content may come a little later. Resolves with "needsPress" if the device needs
   * another press for it.
   */
  open(content: ShareContent | Promise<ShareContent>): Promise<'shared' | 'dismissed' | 'needsPress'>;
}

export interface ExternalIntents {
  isEmailAvailable(): Promise<boolean>;
  /**
   * Opens an e-mail with the file. If the device can't do that, it saves the file, for the person to attach. It doesn't
   * reject if the person cancels.
   */
  sendFileByEmail(path: string, subject: string): Promise<void>;
}
