export interface Clipboard {
  /**
   * Call it while a press is handled; the text itself may come later. Resolves with false if the device needs another press
   * for that: then show a button that copies the text. Rejects if there is no text to copy.
   */
  setText(text: string | Promise<string>): Promise<boolean>;
}
