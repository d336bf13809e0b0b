/** What the service hands out so that it can be brought back: one-time tickets, and signed texts that need no record. */
import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { decodeBase64, decodeBase64Text, encodeBase64Url } from '../core/base64';
import { safeParse } from '../core/json';
import { MILLIS_IN_ONE_HOUR as HOUR } from '../core/time';
import type { Journal } from './journal';

export const newKey = (): string => randomBytes(24).toString('hex');
export const digest = (text: string): string => createHash('sha256').update(text).digest('hex');

interface Ticket {
  value: object;
  expires: number;
}
/** Each is good for one use, by whoever has it; only digests are kept. */
export class Tickets {
  private readonly journal: Journal;
  private readonly now: () => number;
  constructor(journal: Journal, now: () => number) {
    this.journal = journal;
    this.now = now;
  }
  issue(kind: string, value: object, life: number): string {
    const text = newKey();
    this.journal.commit(() => {
      for (const [key, { expires }] of [...this.journal.table<Ticket>('tickets')])
        if (expires <= this.now()) this.journal.set('tickets', key, null);
      this.journal.set('tickets', digest(`${kind} ${text}`), { value, expires: this.now() + life });
    });
    return text;
  }
  /** What the ticket is good for, without using it up. */
  read<T extends object>(kind: string, text: string): T | null {
    const ticket = this.journal.table<Ticket>('tickets').get(digest(`${kind} ${text}`));
    return ticket && ticket.expires > this.now() ? (ticket.value as T) : null;
  }
  take<T extends object>(kind: string, text: string): T | null {
    const value = this.read<T>(kind, text);
    if (value) this.journal.commit(() => this.journal.set('tickets', digest(`${kind} ${text}`), null));
    return value;
  }
  /** Whatever was handed out for this person is good for nothing any more. */
  endAll(userID: number): void {
    this.journal.commit(() => {
      for (const [key, { value }] of [...this.journal.table<Ticket>('tickets')])
        if ('userID' in value && value.userID === userID) this.journal.set('tickets', key, null);
    });
  }
}

const MOST_MISTAKES = 10;
/** Whoever guesses has to wait: within an hour only so many wrong proofs are looked at. In memory alone. */
export class Mistakes {
  private readonly times = new Map<string, number[]>();
  private readonly now: () => number;
  constructor(now: () => number) {
    this.now = now;
  }
  isFull(key: string): boolean {
    return (this.times.get(key)?.at(-MOST_MISTAKES) ?? 0) > this.now() - HOUR;
  }
  /** Counts a proof that was wrong, and forgets the mistakes before a right one. */
  note(key: string, isRight: boolean): void {
    if (isRight) this.times.delete(key);
    else this.times.set(key, [...(this.times.get(key) ?? []), this.now()].slice(-MOST_MISTAKES));
  }
}

const HEAD = encodeBase64Url('{"alg":"HS256","typ":"JWT"}');

export class Signer {
  private readonly secret: Buffer;
  private readonly now: () => number;
  constructor(journal: Journal, now: () => number) {
    const kept = journal.table<string>('keys').get('signing') ?? randomBytes(32).toString('hex');
    if (!journal.table('keys').has('signing')) journal.commit(() => journal.set('keys', 'signing', kept));
    this.secret = Buffer.from(kept, 'hex');
    this.now = now;
  }
  private mac(text: string): Buffer {
    return createHmac('sha256', this.secret).update(text).digest();
  }
  /** A text signed for one use is good for no other. */
  sign(use: string, claims: object, life: number): string {
    const exp = Math.floor((this.now() + life) / 1000);
    const text = `${HEAD}.${encodeBase64Url(JSON.stringify({ ...claims, use, exp }))}`;
    return `${text}.${encodeBase64Url(this.mac(text))}`;
  }
  /** The claims; null when the text isn't ours, or is too old. */
  read<T extends object>(use: string, text: string): T | null {
    const [head, payload, mac, ...rest] = text.split('.');
    if (head !== HEAD || !payload || !mac || rest.length) return null;
    try {
      const own = this.mac(`${head}.${payload}`);
      const given = decodeBase64(mac);
      if (given.length !== own.length || !timingSafeEqual(given, own)) return null;
      const claims = safeParse<T & { use: string; exp: number }>(decodeBase64Text(payload));
      return claims?.use === use && claims.exp * 1000 > this.now() ? claims : null;
    } catch {
      return null;
    }
  }
}
