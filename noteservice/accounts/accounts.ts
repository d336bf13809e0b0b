/** The accounts. Passwords are stored only as digests. The tokens that open an account are in `sessions.ts`. */
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import { withWesternDigits } from '../../core/digits';
import { MILLIS_IN_ONE_MINUTE as MINUTE } from '../../core/time';
import { deployment } from '../../protocol/deployment';
import {
  QDRSErrorCode,
  type TAuthenticationResult,
  TServiceLevel,
  type TUser,
  type TUserUrls,
} from '../../protocol/service';
import { QDRS_USER_PASSWORD_LEN_MAX, QDRS_USER_PASSWORD_LEN_MIN } from '../../protocol/service/limits';
import { refuse } from '../failures';
import type { Journal } from '../journal';
import { Mistakes, Tickets } from '../signIn/proofs';
import { type Limits, limitsOf } from './accountLimits';
import { businessOf, type Membership } from './business';
import type { FirstRun } from './experiments';
import { Sessions, SHARD } from './sessions';
import { nextMonth } from './uploads';

/** Per hour, from all senders: a try takes the password. */
const MOST_CODES = 10;

export interface UserRecord {
  id: number;
  username: string;
  email: string;
  name: string;
  salt: string;
  /** Null if the account can't be used with a password. */
  password: string | null;
  created: number;
  updated: number;
  serviceLevel: number;
  timezone: string;
  preferredLanguage: string;
  reminderEmailConfig: number;
  /** Only those that aren't the same for everybody. */
  limits: Partial<Limits>;
  secondFactor?: { phone: string; code: string };
  /** The user's organisation signs them in. */
  isSSO?: boolean;
  /** How far the account has moved to the authentication platform. */
  zirMigrationState?: number;
  /** The identities at other providers that may sign in, as `provider:address`. */
  identities?: string[];
  /** The user hasn't confirmed the email address yet. */
  isUnconfirmed?: boolean;
  /** When the account got another address than it was made with. */
  movedAt?: number;
  /** Raised to end the access tokens of all apps. */
  accessTokensSince?: number;
  business?: Membership;
  /** The user whose business identity this is. */
  vaultOf?: number;
  /** The digest of the picture, which is kept among the files. */
  portrait?: { hash: string; updated: number };
  /** Only accounts that were signed up for in the app have one. */
  firstRun?: FirstRun;
  /** The user knows the app from an older version for phones. */
  hasUsedOldApp?: boolean;
}

/** Whether a password is allowed, wherever it is chosen. */
export const isPassword = ({ length }: string): boolean =>
  length >= QDRS_USER_PASSWORD_LEN_MIN && length <= QDRS_USER_PASSWORD_LEN_MAX;
const hashPassword = (password: string, salt: string): string =>
  scryptSync(password, Buffer.from(salt, 'hex'), 32, { N: 4096 }).toString('hex');
type KeptPassword = Pick<UserRecord, 'salt' | 'password'>;
function keptPassword(password: string | null): KeptPassword {
  const salt = randomBytes(16).toString('hex');
  return { salt, password: password === null ? null : hashPassword(password, salt) };
}

const namesOf = ({ email, username }: UserRecord) => [email.toLowerCase(), username.toLowerCase()];

export class Accounts extends Sessions {
  readonly tickets: Tickets;
  private readonly mistakes: Mistakes;
  private readonly baseUrl: string;
  /** The ids of all who have a name or address, and of some who had it before. */
  private readonly named = new Map<string, Set<number>>();

  constructor(journal: Journal, baseUrl: string, now: () => number) {
    super(journal, now);
    this.baseUrl = baseUrl;
    this.tickets = new Tickets(journal, now);
    this.mistakes = new Mistakes(now);
    for (const user of this.all()) this.index(user);
  }

  byID(id: number): UserRecord | undefined {
    return this.journal.table<UserRecord>('users').get(String(id));
  }
  find(nameOrEmail: string): UserRecord | undefined {
    const wanted = nameOrEmail.trim().toLowerCase();
    for (const id of this.named.get(wanted) ?? []) {
      const user = this.byID(id);
      if (user && !user.vaultOf && namesOf(user).includes(wanted)) return user;
    }
    return undefined;
  }
  private index(user: UserRecord): void {
    for (const name of namesOf(user)) this.named.set(name, (this.named.get(name) ?? new Set()).add(user.id));
  }
  byIdentity(identity: string): UserRecord | undefined {
    return this.all().find((user) => user.identities?.includes(identity));
  }
  all(): UserRecord[] {
    return [...this.journal.table<UserRecord>('users').values()];
  }

  create(given: {
    email: string;
    password: string | null;
    name?: string;
    username?: string;
    limits?: Partial<Limits>;
    identities?: string[];
    isUnconfirmed?: boolean;
    preferredLanguage?: string | undefined;
    firstRun?: FirstRun;
    hasUsedOldApp?: boolean;
    /** When the account was made, if not now. */
    created?: number;
  }): UserRecord {
    return this.journal.commit(() => {
      const id = this.journal.numbers.forShortKey('users', 1001);
      const time = this.now();
      const user: UserRecord = {
        id,
        username: given.username ?? given.email.split('@')[0]!.toLowerCase(),
        email: given.email,
        name: given.name ?? '',
        ...keptPassword(given.password),
        created: given.created ?? time,
        updated: time,
        serviceLevel: 1,
        timezone: 'Europe/Berlin',
        preferredLanguage: given.preferredLanguage ?? 'en_US',
        reminderEmailConfig: 1,
        limits: given.limits ?? {},
        ...(given.identities && { identities: given.identities }),
        ...(given.isUnconfirmed && { isUnconfirmed: true }),
        ...(given.firstRun !== undefined && { firstRun: given.firstRun }),
        ...(given.hasUsedOldApp && { hasUsedOldApp: true }),
      };
      this.save(user);
      return user;
    });
  }
  save(user: UserRecord): void {
    this.journal.set('users', String(user.id), user);
    this.index(user);
  }
  update(id: number, change: Partial<UserRecord>): void {
    const user = this.byID(id);
    if (user) this.replace({ ...user, ...change });
  }
  /** Replaces the whole record: fields that `user` doesn't have are removed. */
  replace(user: UserRecord): void {
    this.journal.commit(() => this.save({ ...user, updated: Math.max(this.now(), user.updated + 1) }));
  }

  /**
   * Replaces the other provider's check. An address alone isn't enough: if there is an account with a password, that is
   * needed. Otherwise the first to sign in chooses one, which also holds if somebody signs up here with the address later,
   * until they have confirmed it.
   */
  checkIdentity(name: string, email: string, password: string): boolean {
    const kept = this.journal.table<KeptPassword>('identities').get(name);
    const user = this.find(email);
    const isOwner = user && !(kept && user.isUnconfirmed);
    if (isOwner && user.password !== null) return this.checkPassword(user, password);
    const mistakes = `identity ${name}`;
    if (this.mistakes.isFull(mistakes)) return false;
    const known = kept ?? user;
    if (known && !this.checkPassword(known, password)) {
      this.mistakes.note(mistakes, false);
      return false;
    }
    if (!known && !isPassword(password)) return false;
    if (!kept) this.journal.commit(() => this.journal.set('identities', name, keptPassword(password)));
    return true;
  }
  setPassword(id: number, password: string): void {
    this.update(id, keptPassword(password));
    this.mistakes.note(`password ${id}`, true);
  }
  /** After too many mistakes, even the right password or code is refused for a while. */
  isGuessedAt(id: number, identities: readonly string[] = []): boolean {
    return (
      this.mistakes.isFull(`password ${id}`) ||
      this.mistakes.isFull(`code ${id}`, MOST_CODES) ||
      identities.some((name) => this.mistakes.isFull(`identity ${name}`))
    );
  }
  checkPassword({ id, salt, password }: KeptPassword & { id?: number }, given: string): boolean {
    if (password === null || (id !== undefined && this.isGuessedAt(id))) return false;
    const isRight = timingSafeEqual(Buffer.from(hashPassword(given, salt)), Buffer.from(password));
    if (id !== undefined) this.mistakes.note(`password ${id}`, isRight);
    return isRight;
  }

  /** Issues a ticket that signs one device in. */
  exchangeToken(userID: number): string {
    return this.tickets.issue('exchange', { userID }, 10 * MINUTE);
  }
  /** The user, whatever the token opens. One that waits for the second factor opens nothing. */
  userOfAnyToken(token: string): UserRecord {
    const session = this.session(token);
    const user = session.isHalf ? undefined : this.byID(session.userID);
    if (!user) throw refuse(QDRSErrorCode.INVALID_AUTH, 'authenticationToken');
    const member = user.vaultOf === undefined ? undefined : this.byID(user.vaultOf);
    // Who has left the business is told so when asking for another token.
    if (member && !businessOf(member)) throw refuse(QDRSErrorCode.AUTH_EXPIRED, 'authenticationToken');
    return user;
  }
  /** The user, if the token opens more than the pages of single notes. */
  userOfAccountToken(token: string): UserRecord {
    if (this.session(token).isForPages) throw refuse(QDRSErrorCode.INVALID_AUTH, 'authenticationToken');
    return this.userOfAnyToken(token);
  }
  /** The user, if the token opens notes and files, or at least the page of `note`. One for a page that an app has opened doesn't. */
  userOfNoteToken(token: string, note?: string): UserRecord {
    const { openedBy, notes } = this.session(token);
    if (openedBy) throw refuse(QDRSErrorCode.INVALID_AUTH, 'authenticationToken');
    return note !== undefined && notes?.includes(note)
      ? this.userOfAnyToken(token)
      : this.userOfAccountToken(token);
  }
  /**
   * Checks the second factor for a token that waits for it. Returns the user and ends the token, or null for a wrong
   * code.
   */
  checkCode(token: string, code: string): UserRecord | null {
    const session = this.session(token);
    const user = this.byID(session.userID);
    if (!session.isHalf || !user?.secondFactor) return null;
    const mistakes = `code ${user.id}`;
    // Count mistakes per user: with the password one can get any number of tokens, each with its own tries.
    const typed = withWesternDigits(code).replace(/\s/g, '');
    const isRight = !this.mistakes.isFull(mistakes, MOST_CODES) && user.secondFactor.code === typed;
    this.mistakes.note(mistakes, isRight);
    if (isRight) {
      this.revoke(token);
      return user;
    }
    this.countWrongCode(token);
    return null;
  }

  /** The address of the user's picture, which is the same for their business identity. */
  photoOf({ portrait, vaultOf }: UserRecord): { photoUrl?: string; photoLastUpdated?: number } {
    const owner = vaultOf === undefined ? undefined : this.byID(vaultOf);
    if (owner) return this.photoOf(owner);
    if (!portrait) return {};
    const { hash, updated } = portrait;
    return { photoUrl: `${this.baseUrl}/shard/${SHARD}/portrait/${hash}`, photoLastUpdated: updated };
  }
  /** Who has left their business keeps an account like everybody else’s. */
  private levelOf({ business, serviceLevel }: UserRecord): number {
    return business?.isDeactivated ? TServiceLevel.BASIC : serviceLevel;
  }
  toService(user: UserRecord): TUser {
    const business = businessOf(user);
    const accountLimits = limitsOf(user);
    return {
      id: user.id,
      username: user.username,
      email: user.email,
      name: user.name,
      timezone: user.timezone,
      privilege: 1,
      created: user.created,
      updated: user.updated,
      active: true,
      shardId: SHARD,
      serviceLevel: this.levelOf(user),
      photoUrl: '',
      ...this.photoOf(user),
      ...(business && {
        businessUserInfo: {
          businessId: business.id,
          businessName: business.name,
          role: business.role,
          email: user.email,
          updated: user.updated,
          vaultUserId: business.vaultUserID,
        },
      }),
      attributes: {
        preferredLanguage: user.preferredLanguage,
        incomingEmailAddress: `${user.username}.notes@${deployment.mailDomain}`,
        reminderEmailConfig: user.reminderEmailConfig,
        ...(!user.isUnconfirmed && { emailAddressLastConfirmed: user.created }),
        passwordUpdated: user.created,
      },
      accounting: { uploadLimit: accountLimits.uploadLimit, uploadLimitEnd: nextMonth(this.now()) },
      accountLimits,
    };
  }
  urls(): TUserUrls {
    const shard = `${this.baseUrl}/shard/${SHARD}`;
    return {
      noteStoreUrl: `${shard}/notestore`,
      webApiUrlPrefix: `${shard}/`,
      userStoreUrl: `${shard}/qdrs/user`,
      utilityUrl: `${shard}/utility`,
      messageStoreUrl: `${shard}/messagestore`,
      communicationEngineUrl: `${shard}/communicationengine`,
    };
  }
  result(user: UserRecord, token: string): TAuthenticationResult {
    return {
      authenticationToken: token,
      user: this.toService(user),
      publicUserInfo: { userId: user.id, serviceLevel: this.levelOf(user), shardId: SHARD },
      urls: this.urls(),
      secondFactorRequired: false,
    };
  }
}
