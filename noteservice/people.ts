/** People as others see them: users with an account here, or addresses to which a share or a message was sent. */
import { type TContact, TContactType, type TIdentity } from '../protocol/service';
import type { Accounts, UserRecord } from './accounts';
import { badData } from './failures';
import type { Journal } from './journal';

export interface PersonRecord {
  id: number;
  email: string;
}
const EMAIL = /^[^@\s]+@[^@\s]+\.[^@\s]+$/;

export class People {
  private readonly journal: Journal;
  private readonly accounts: Accounts;
  constructor(journal: Journal, accounts: Accounts) {
    this.journal = journal;
    this.accounts = accounts;
  }

  private get records(): ReadonlyMap<string, PersonRecord> {
    return this.journal.table<PersonRecord>('people');
  }
  byID(id: number): PersonRecord | undefined {
    return this.records.get(String(id));
  }
  user(id: number): UserRecord | undefined {
    return this.accounts.byID(id);
  }
  /**
   * The user behind an address. The account may be newer than the share, and counts only once the address is confirmed.
   */
  userOf({ email }: PersonRecord): UserRecord | undefined {
    const user = this.accounts.find(email);
    return user?.isUnconfirmed ? undefined : user;
  }
  ofEmail(given: string): PersonRecord {
    const email = given.trim().toLowerCase();
    for (const person of this.records.values()) if (person.email === email) return person;
    const person = { id: 5001 + this.records.size, email };
    this.journal.commit(() => this.journal.set('people', String(person.id), person));
    return person;
  }
  ofUser({ email }: UserRecord): PersonRecord {
    return this.ofEmail(email);
  }
  /** Null for somebody who can't be reached. */
  ofContact({ type, id }: TContact): PersonRecord | null {
    if (type === TContactType.QUILLDEX) {
      const user = this.accounts.byID(Number(id));
      return user ? this.ofUser(user) : null;
    }
    return type === TContactType.EMAIL && EMAIL.test(id ?? '') ? this.ofEmail(id!) : null;
  }
  required(contact: TContact): PersonRecord {
    const person = this.ofContact(contact);
    if (!person) throw badData('Contact.id');
    return person;
  }

  isBlocked(by: number, other: number): boolean {
    return this.journal.table('blocked').has(`${by}/${other}`);
  }
  setBlocked(by: number, other: number, isBlocked: boolean): void {
    this.journal.commit(() => this.journal.set('blocked', `${by}/${other}`, isBlocked || null));
  }

  toService(person: PersonRecord, viewer: UserRecord): TIdentity {
    const user = this.userOf(person);
    const isColleague = user?.business !== undefined && user.business.id === viewer.business?.id;
    return {
      id: person.id,
      contact: {
        name: user?.name || person.email,
        id: person.email,
        type: TContactType.EMAIL,
        ...(user && this.accounts.photoOf(user)),
      },
      ...(user && { userId: user.id }),
      deactivated: false,
      sameBusiness: isColleague,
      blocked: user !== undefined && this.isBlocked(viewer.id, user.id),
      userConnected: user !== undefined,
    };
  }
}
