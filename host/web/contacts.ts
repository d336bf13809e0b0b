/*
 * Offers the browser's contact picker, or null where there is none, so that callers can tell
 * beforehand.
 */
import type { Contacts } from '../types';

interface Picked {
  name?: string[];
  email?: string[];
}
interface ContactsManager {
  select(properties: readonly string[], options: { multiple: boolean }): Promise<Picked[]>;
}

/** Some phones' browsers let people pick contacts; none ever lists them. */
const manager = (navigator as { contacts?: ContactsManager }).contacts;
export const contacts: Contacts | null = manager
  ? {
      async pick() {
        const picked = await manager.select(['name', 'email'], { multiple: true });
        // A contact may lack either field: one with the names "Ann" and "A." and no email becomes
        // "Ann" with an empty list.
        return picked.map(({ name, email }) => ({ name: name?.[0] ?? '', emails: email ?? [] }));
      },
    }
  : null;
