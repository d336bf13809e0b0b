/** The sessions of devices and browsers. Each is opened by its token, of which only a digest is stored. */
import { randomBytes } from 'node:crypto';
import { MILLIS_IN_ONE_DAY as DAY, MILLIS_IN_ONE_HOUR as HOUR } from '../../core/time';
import { QDRSErrorCode } from '../../protocol/service';
import { refuse } from '../failures';
import type { Journal } from '../journal';
import { digest } from '../signIn/proofs';

const YEAR = 365 * DAY;
const MOST_TRIES = 5;
export const SHARD = 's1';
/** The device name of sessions that belong to a browser alone. */
export const BROWSER = 'browser';

interface SessionRecord {
  userID: number;
  expires: number;
  device: string;
  /** A token that is only good for entering the second factor. It ends after a few wrong codes. */
  isHalf?: boolean;
  tries?: number;
  /** The digest of the token with which the device has signed in. This one ends with it. */
  signIn?: string;
  /** The grant of the authentication platform that it came from. */
  grant?: string;
  /** The sign-in of the app that has opened a page with it. It ends with that, too. */
  openedBy?: string;
  /** Somebody has signed in on the page of a note. It opens the pages of `notes`, and nothing else. */
  isForPages?: boolean;
  notes?: readonly string[];
}

export class Sessions {
  protected readonly journal: Journal;
  protected readonly now: () => number;

  constructor(journal: Journal, now: () => number) {
    this.journal = journal;
    this.now = now;
    journal.commit(() => {
      for (const [key, session] of [...journal.table<SessionRecord>('sessions')])
        if (session.expires < now() - 30 * DAY) journal.set('sessions', key, null);
      // Those of older versions had all rights for a year.
      this.end(({ device, expires }) => device === BROWSER && expires > now() + HOUR, 'revoked');
    });
  }

  /** The token contains its expiry time. */
  newToken(
    userID: number,
    device: string,
    life = YEAR,
    more: Pick<SessionRecord, 'isHalf' | 'grant' | 'signIn' | 'openedBy' | 'isForPages' | 'notes'> = {},
  ): string {
    const expires = this.now() + life;
    const token = `S=${SHARD}:U=${userID.toString(16)}:E=${expires.toString(16)}:H=${randomBytes(24).toString('hex')}`;
    this.journal.commit(() =>
      this.journal.set('sessions', digest(token), {
        userID,
        expires,
        device,
        ...more,
      } satisfies SessionRecord),
    );
    return token;
  }
  /** What a token is derived from: its own digest, or that of the token with which the device has signed in. */
  signInOf(token: string): string {
    return this.session(token).signIn ?? digest(token);
  }
  /** Issues another token for the same device. */
  furtherToken(token: string, userID: number): string {
    const { device, grant } = this.session(token);
    return this.newToken(userID, device, this.lifeWithin(token, YEAR), {
      signIn: this.signInOf(token),
      ...(grant && { grant }),
    });
  }
  /**
   * Issues a token for the browser in which an app opens a page. Browsers send it to all servers of the same host, so it opens
   * pages alone.
   */
  pageToken(token: string): string {
    const { userID, grant } = this.session(token);
    // Whoever has read such a token gets no other for it.
    if (!this.tokenForCalls(token)) return token;
    return this.newToken(userID, BROWSER, this.lifeWithin(token, HOUR), {
      openedBy: this.signInOf(token),
      ...(grant && { grant }),
    });
  }
  /** The token, if it opens more than pages. */
  tokenForCalls(token: string): string {
    const session = this.journal.table<SessionRecord>('sessions').get(digest(token));
    return session?.openedBy || session?.isForPages ? '' : token;
  }
  /** What is derived from a browser's token doesn't outlive it. */
  lifeWithin(token: string, life: number): number {
    const { device, expires } = this.session(token);
    return device === BROWSER ? Math.min(life, expires - this.now()) : life;
  }
  session(token: string): SessionRecord {
    const session = this.journal.table<SessionRecord>('sessions').get(digest(token));
    if (!session) throw refuse(QDRSErrorCode.INVALID_AUTH, 'authenticationToken');
    if (session.expires <= this.now()) throw refuse(QDRSErrorCode.AUTH_EXPIRED, 'authenticationToken');
    return session;
  }
  /** The notes of which the token opens the pages, if it belongs to that user. */
  notesOpenedBy(token: string, userID: number): readonly string[] {
    const session = this.journal.table<SessionRecord>('sessions').get(digest(token));
    return session?.userID === userID && session.expires > this.now() ? (session.notes ?? []) : [];
  }
  isWaiting(token: string): boolean {
    const session = this.journal.table<SessionRecord>('sessions').get(digest(token));
    return session?.isHalf === true && session.expires > this.now();
  }
  /** Counts a wrong code for a token that waits for the second factor. */
  protected countWrongCode(token: string): void {
    const session = this.session(token);
    const tries = (session.tries ?? 0) + 1;
    const next = tries < MOST_TRIES ? { ...session, tries } : null;
    this.journal.commit(() => this.journal.set('sessions', digest(token), next));
  }
  revoke(token: string): void {
    const ended = digest(token);
    this.end(({ signIn, openedBy }, key) => [key, signIn, openedBy].includes(ended), 'revoked');
  }
  endGrant(grant: string): void {
    this.end((session) => session.grant === grant, 'revoked');
  }
  /** Ends all tokens of a user but those of the device that has the token `spared`. Only tests let them expire. */
  endSessions(userID: number, how: 'expired' | 'revoked', spared?: string): void {
    const signIn = spared && (this.session(spared).openedBy ?? this.signInOf(spared));
    const grant = spared && this.session(spared).grant;
    const isSpared = (session: SessionRecord, key: string) =>
      spared &&
      ([key, session.signIn, session.openedBy].includes(signIn) || (grant && session.grant === grant));
    this.end((session, key) => session.userID === userID && !isSpared(session, key), how);
  }
  /** The tokens of shares end with the sign-in that they came from. */
  private end(isMeant: (session: SessionRecord, key: string) => boolean, how: 'expired' | 'revoked'): void {
    const { journal } = this;
    journal.commit(() => {
      const ended = new Set<string>();
      for (const [key, session] of journal.table<SessionRecord>('sessions')) {
        if (!isMeant(session, key)) continue;
        ended.add(key);
        journal.set('sessions', key, how === 'revoked' ? null : { ...session, expires: this.now() - 1 });
      }
      if (how === 'revoked')
        for (const [key, { signIn = '' }] of journal.table<{ signIn?: string }>('guests'))
          if (ended.has(signIn)) journal.set('guests', key, null);
    });
  }
  /** By the digest of its token. */
  hasSession(signIn: string): boolean {
    return this.journal.table('sessions').has(signIn);
  }
  devices(userID: number): number {
    const names = new Set<string>();
    for (const session of this.journal.table<SessionRecord>('sessions').values())
      if (session.userID === userID && !session.openedBy && session.expires > this.now())
        names.add(session.device);
    return names.size;
  }
}
