/** One line of a contact card. */
export interface ContactEntry {
  /** What the card calls it: "Email", "mobile". */
  type: string;
  value: string;
}
/** What a contact card says, as the contact editor takes and gives it. */
export interface Contact {
  fullName: string;
  title: string;
  organization: string;
  phone: ContactEntry[];
  email: ContactEntry[];
  website: ContactEntry[];
  address: ContactEntry[];
  /** The type is one of `socialNetworks`. */
  social: ContactEntry[];
  notes: string;
}
export type ContactGroupName = 'phone' | 'email' | 'website' | 'address' | 'social';

/** As cards spell them. */
export const socialNetworks = ['twitter', 'Linkedin', 'Facebook'] as const;
