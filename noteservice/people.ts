/** People as others see them: users with an account here, or addresses to which a share or a message was sent. */
import { type TContact, TContactType, type TIdentity } from '../protocol/service';
import type { Accounts, UserRecord } from './accounts';
import { businessOf } from './business';
import { badData, denied } from './failures';
import { isEmail } from './frontDoor';
import type { Journal } from './journal';

export interface PersonRecord {
  id: number;
  email: string;
}

export class People {
  private readonly journal: Journal;
  private readonly accounts: Accounts;
  private readonly connections: (user: UserRecord) => ReadonlySet<number>;
  constructor(journal: Journal, accounts: Accounts, connections: (user: UserRecord) => ReadonlySet<number>) {
    this.connections = connections;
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
  /** Whether the user has to do with that person. Numbers can be guessed, so only such people are named. */
  knows(user: UserRecord, person: number): boolean {
    return this.connections(user).has(person);
  }
  /** Null for a person who can't be reached. */
  ofContact({ type, id }: TContact, by: UserRecord): PersonRecord | null {
    if (type === TContactType.QUILLDEX) {
      const user = this.accounts.byID(Number(id));
      const person = user && this.ofUser(user);
      return person && this.knows(by, person.id) ? person : null;
    }
    return type === TContactType.EMAIL && isEmail(id ?? '') ? this.ofEmail(id!) : null;
  }
  /** A person with whom `by` wants to share something. */
  required(contact: TContact, by: UserRecord): PersonRecord {
    const person = this.ofContact(contact, by);
    if (!person) throw badData('Contact.id');
    if (this.isUnwanted(by, person)) throw denied('Contact.id');
    return person;
  }
  /** Whether that person has blocked the user. */
  isUnwanted(user: UserRecord, person: PersonRecord): boolean {
    const other = this.userOf(person);
    return other !== undefined && this.isBlocked(other.id, user.id);
  }

  isBlocked(by: number, other: number): boolean {
    return this.journal.table('blocked').has(`${by}/${other}`);
  }
  setBlocked(by: number, other: number, isBlocked: boolean): void {
    this.journal.commit(() => this.journal.set('blocked', `${by}/${other}`, isBlocked || null));
  }

  toService(person: PersonRecord, viewer: UserRecord): TIdentity {
    const user = this.userOf(person);
    const business = user && businessOf(user);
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
      sameBusiness: business !== undefined && business.id === businessOf(viewer)?.id,
      blocked: user !== undefined && this.isBlocked(viewer.id, user.id),
      userConnected: user !== undefined,
    };
  }
}
