/** People as others see them: users with an account here, or addresses to which a share or a message was sent. */
import { type TContact, TContactType, type TIdentity } from '../../protocol/service';
import { badData, denied } from '../failures';
import type { Journal } from '../journal';
import { isEmail } from '../mail/mailAddress';
import type { Accounts, UserRecord } from './accounts';
import { businessOf } from './business';

export interface PersonRecord {
  id: number;
  email: string;
}

export class People {
  private readonly journal: Journal;
  private readonly accounts: Accounts;
  private readonly connections: (user: UserRecord) => ReadonlySet<number>;
  private readonly byEmail = new Map<string, PersonRecord>();
  constructor(journal: Journal, accounts: Accounts, connections: (user: UserRecord) => ReadonlySet<number>) {
    this.connections = connections;
    this.journal = journal;
    this.accounts = accounts;
    for (const person of this.records.values()) this.byEmail.set(person.email, person);
  }

  private get records(): ReadonlyMap<string, PersonRecord> {
    return this.journal.table<PersonRecord>('people');
  }
  byID(id: number): PersonRecord | undefined {
    return this.records.get(String(id));
  }
  /** Somebody who is named elsewhere. If a damaged line has cost the record, the address is empty. */
  known(id: number): PersonRecord {
    return this.byID(id) ?? { id, email: '' };
  }
  user(id: number): UserRecord | undefined {
    return this.accounts.byID(id);
  }
  /**
   * The user behind an address. The account may be newer than the share, and counts only once the address is confirmed.
   */
  userOf({ email }: Pick<PersonRecord, 'email'>): UserRecord | undefined {
    const user = this.accounts.find(email);
    return user?.isUnconfirmed ? undefined : user;
  }
  ofEmail(given: string): PersonRecord {
    const email = given.trim().toLowerCase();
    const known = this.byEmail.get(email);
    if (known) return known;
    return this.journal.commit(() => {
      const person = { id: this.journal.numbers.next(), email };
      this.journal.set('people', String(person.id), person);
      this.byEmail.set(email, person);
      this.journal.onUndo(() => this.byEmail.delete(email));
      return person;
    });
  }
  ofUser({ email }: UserRecord): PersonRecord {
    return this.ofEmail(email);
  }
  /** Whether the user has to do with that person. Numbers can be guessed, so only such people are named. */
  knows(user: UserRecord, person: number): boolean {
    return this.connections(user).has(person);
  }
  /** Null for a person who can't be reached. Asking makes no record of the address. */
  addressOf({ type, id }: TContact, by: UserRecord): string | null {
    if (type === TContactType.QUILLDEX) {
      const user = this.accounts.byID(Number(id));
      return user && this.knows(by, this.ofUser(user).id) ? user.email : null;
    }
    return type === TContactType.EMAIL && isEmail(id ?? '') ? id! : null;
  }
  /** A person with whom `by` wants to share something. */
  required(contact: TContact, by: UserRecord): PersonRecord {
    const email = this.addressOf(contact, by);
    if (email === null) throw badData('Contact.id');
    if (this.isUnwanted(by, { email })) throw denied('Contact.id');
    return this.ofEmail(email);
  }
  /** Whether that person has blocked the user. */
  isUnwanted(user: UserRecord, person: Pick<PersonRecord, 'email'>): boolean {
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
