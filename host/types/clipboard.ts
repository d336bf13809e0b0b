export interface Clipboard {
  /**
   * Call it while a press is handled; the text itself may come later. Answers false when the device wants another press
   * for that: show a button that copies what has come. Rejects when there is no text to copy.
   */
  setText(text: string | Promise<string>): Promise<boolean>;
}
