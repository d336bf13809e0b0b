/** Who has an account, and by which tokens it is reached. Only digests of passwords and tokens are kept. */
import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';
import {
  QDRSErrorCode,
  type TAccountLimits,
  type TAuthenticationResult,
  type TUser,
  type TUserUrls,
} from '../protocol/service';
import { refuse } from './failures';
import type { Journal } from './journal';

/**
 * Milliseconds in 365 days, the life of a token unless newToken is given another.
 */
const YEAR = 365 * 86_400_000;
export const SHARD = 's1';

export interface UserRecord {
  id: number;
  username: string;
  email: string;
  name: string;
  salt: string;
  password: string;
  created: number;
  updated: number;
  serviceLevel: number;
  timezone: string;
  preferredLanguage: string;
  reminderEmailConfig: number;
  limits: TAccountLimits;
  secondFactor?: { phone: string; code: string };
}
export interface SessionRecord {
  userID: number;
  expires: number;
  device: string;
  /** A token that leads to the second factor only. */
  isHalf?: boolean;
}

/**
 * These are starting values. Each account stores its own merged copy, so a change here reaches
 * only accounts created afterwards.
 */
export const LIMITS: TAccountLimits = {
  userMailLimitDaily: 50,
  noteSizeMax: 25 * 1024 * 1024,
  resourceSizeMax: 25 * 1024 * 1024,
  userLinkedNotebookMax: 100,
  uploadLimit: 1024 * 1024 * 1024,
  userNoteCountMax: 100_000,
  userNotebookCountMax: 250,
  userTagCountMax: 100_000,
  noteTagCountMax: 100,
  userSavedSearchesMax: 100,
  noteResourceCountMax: 1000,
  userDeviceLimit: 10,
  userAdvertisedDeviceLimit: 10,
  userWorkspaceCountMax: 25,
};

/**
 * Has no salt, so the same token gives the same digest and can be looked up by it. That suits
 * tokens, which hold 24 random bytes, but not passwords, which people choose.
 */
const digest = (text: string): string => createHash('sha256').update(text).digest('hex');
/**
 * The result is 32 bytes as 64 hex digits. Other scrypt parameters would give other digests, and
 * no password stored before would match any more.
 */
const hashPassword = (password: string, salt: string): string =>
  scryptSync(password, Buffer.from(salt, 'hex'), 32, { N: 4096 }).toString('hex');

/**
 * Holds no accounts or sessions itself: each method reads the journal's tables afresh, and changes
 * go through a commit. The clock is passed in, so expiry and timestamps follow whatever time the
 * caller supplies.
 */
export class Accounts {
  private readonly journal: Journal;
  private readonly baseUrl: string;
  private readonly now: () => number;

  constructor(journal: Journal, baseUrl: string, now: () => number) {
    this.journal = journal;
    this.baseUrl = baseUrl;
    this.now = now;
  }

  byID(id: number): UserRecord | undefined {
    return this.journal.table<UserRecord>('users').get(String(id));
  }
  find(nameOrEmail: string): UserRecord | undefined {
    const wanted = nameOrEmail.trim().toLowerCase();
    for (const user of this.journal.table<UserRecord>('users').values())
      if (user.email.toLowerCase() === wanted || user.username.toLowerCase() === wanted) return user;
    return undefined;
  }
  all(): UserRecord[] {
    return [...this.journal.table<UserRecord>('users').values()];
  }

  create(given: {
    email: string;
    password: string;
    name?: string;
    username?: string;
    limits?: TAccountLimits;
  }): UserRecord {
    // Ids follow from the number of records: an empty table gives 1001, two users give 1003. This
    // stays unique only as long as no user is ever removed from the table.
    const id = 1000 + this.journal.table('users').size + 1;
    const salt = randomBytes(16).toString('hex');
    const time = this.now();
    const user: UserRecord = {
      id,
      username: given.username ?? given.email.split('@')[0]!.toLowerCase(),
      email: given.email,
      name: given.name ?? '',
      salt,
      password: hashPassword(given.password, salt),
      created: time,
      updated: time,
      serviceLevel: 1,
      timezone: 'Europe/Berlin',
      preferredLanguage: 'en_US',
      reminderEmailConfig: 1,
      limits: { ...LIMITS, ...given.limits },
    };
    this.journal.commit(() => this.save(user));
    return user;
  }
  /**
   * Only sets the record. Callers wrap it in a commit, as create and update do.
   */
  save(user: UserRecord): void {
    this.journal.set('users', String(user.id), user);
  }
  /**
   * An unknown id is ignored. The time of change always grows, even within one millisecond or if
   * the clock goes back: with 5000 stored and a clock at 5000 it becomes 5001. It is written last,
   * so a value in the change can't override it.
   */
  update(id: number, change: Partial<UserRecord>): void {
    const user = this.byID(id);
    if (user)
      this.journal.commit(() =>
        this.save({ ...user, ...change, updated: Math.max(this.now(), user.updated + 1) }),
      );
  }

  /**
   * timingSafeEqual throws for buffers of different lengths. Both are 64 hex digits here, so it
   * compares them in constant time.
   */
  checkPassword(user: UserRecord, password: string): boolean {
    return timingSafeEqual(Buffer.from(hashPassword(password, user.salt)), Buffer.from(user.password));
  }

  /** The time at which a token ends can be read from it. */
  newToken(userID: number, device: string, life = YEAR, isHalf = false): string {
    const expires = this.now() + life;
    // User 1001 appears as U=3e9. These readable parts are never parsed here: session trusts only
    // the stored record, and the random part makes the token unguessable.
    const token = `S=${SHARD}:U=${userID.toString(16)}:E=${expires.toString(16)}:H=${randomBytes(24).toString('hex')}`;
    const session: SessionRecord = { userID, expires, device, ...(isHalf && { isHalf }) };
    this.journal.commit(() => this.journal.set('sessions', digest(token), session));
    return token;
  }
  session(token: string): SessionRecord {
    // Accepts a bare token as well as auth="…". The prefix has to go first, because only then is
    // the opening quote at the start. Anything left over would change the digest, and the token
    // would be unknown.
    const plain = token.replace(/^auth=/, '').replace(/^"|"$/g, '');
    const session = this.journal.table<SessionRecord>('sessions').get(digest(plain));
    if (!session) throw refuse(QDRSErrorCode.INVALID_AUTH, 'authenticationToken');
    // A token is already over at the exact millisecond of its expiry. It gets another error code
    // than an unknown one, so a client can tell the two apart.
    if (session.expires <= this.now()) throw refuse(QDRSErrorCode.AUTH_EXPIRED, 'authenticationToken');
    return session;
  }
  /**
   * A half token is refused just like an unknown one, so code that needs a signed-in user should
   * call this and not session, which lets half tokens through.
   */
  userOf(token: string): UserRecord {
    const session = this.session(token);
    const user = session.isHalf ? undefined : this.byID(session.userID);
    if (!user) throw refuse(QDRSErrorCode.INVALID_AUTH, 'authenticationToken');
    return user;
  }
  revoke(token: string): void {
    this.journal.commit(() => this.journal.set('sessions', digest(token.replace(/^auth=/, '')), null));
  }
  /** For tests: all tokens of a user end now, or are forgotten. */
  endSessions(userID: number, how: 'expired' | 'revoked'): void {
    // One commit covers all the user's sessions. Afterwards session answers AUTH_EXPIRED for
    // expired ones and INVALID_AUTH for revoked ones.
    this.journal.commit(() => {
      for (const [key, session] of this.journal.table<SessionRecord>('sessions'))
        if (session.userID === userID)
          this.journal.set(
            'sessions',
            key,
            how === 'revoked' ? null : { ...session, expires: this.now() - 1 },
          );
    });
  }
  /**
   * Counts names, not tokens: two running sessions on "Phone" and one on "Laptop" make 2.
   */
  devices(userID: number): number {
    const names = new Set<string>();
    for (const session of this.journal.table<SessionRecord>('sessions').values())
      if (session.userID === userID && session.expires > this.now()) names.add(session.device);
    return names.size;
  }

  /**
   * Copies field by field, so that salt, password digest and second factor stay out of what
   * clients receive.
   */
  toService(user: UserRecord): TUser {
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
      serviceLevel: user.serviceLevel,
      photoUrl: '',
      attributes: {
        preferredLanguage: user.preferredLanguage,
        incomingEmailAddress: `${user.username}.notes`,
        reminderEmailConfig: user.reminderEmailConfig,
        emailAddressLastConfirmed: user.created,
        passwordUpdated: user.created,
      },
      accounting: { uploadLimit: user.limits.uploadLimit ?? 0, uploadLimitEnd: this.now() + 30 * 86_400_000 },
      accountLimits: user.limits,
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
  /**
   * Doesn't check the token, and always says that no second factor is required, so it fits only a
   * token that already opens the account.
   */
  result(user: UserRecord, token: string): TAuthenticationResult {
    return {
      authenticationToken: token,
      user: this.toService(user),
      publicUserInfo: { userId: user.id, serviceLevel: user.serviceLevel, shardId: SHARD },
      urls: this.urls(),
      secondFactorRequired: false,
    };
  }
}
