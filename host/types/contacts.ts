export interface Contact {
  name: string;
  emails: readonly string[];
}
export interface Contacts {
  /**
   * The device's own choice among its contacts; the app never sees the others. Call it while a press is handled; none when
   * the user thinks better of it.
   */
  pick(): Promise<Contact[]>;
}
