export interface Contact {
  name: string;
  emails: readonly string[];
}
export interface Contacts {
  /**
   * Lets the person choose contacts in the device's own window. The app never sees the others. Call it while a press is
   * handled. Resolves with an empty list if the person cancels.
   */
  pick(): Promise<Contact[]>;
}
