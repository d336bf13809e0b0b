/** Proofs that the service issues and accepts: one-time tickets, and signed texts that need no record. */
import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { decodeBase64, decodeBase64Text, encodeBase64Url } from '../../core/base64';
import { safeParse } from '../../core/json';
import { MILLIS_IN_ONE_HOUR as HOUR } from '../../core/time';
import type { Journal } from '../journal';
import { sender } from './sender';

export const newKey = (): string => randomBytes(24).toString('hex');
export const digest = (text: string): string => createHash('sha256').update(text).digest('hex');

interface Ticket {
  kind: string;
  value: object;
  expires: number;
}
/** Each ticket can be used once, by anybody who has it. Only digests are stored. */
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
      this.journal.set('tickets', digest(`${kind} ${text}`), { kind, value, expires: this.now() + life });
    });
    return text;
  }
  /** Reads a ticket without using it up. */
  read<T extends object>(kind: string, text: string): T | null {
    const ticket = this.journal.table<Ticket>('tickets').get(digest(`${kind} ${text}`));
    return ticket && ticket.expires > this.now() ? (ticket.value as T) : null;
  }
  take<T extends object>(kind: string, text: string): T | null {
    const value = this.read<T>(kind, text);
    if (value) this.journal.commit(() => this.journal.set('tickets', digest(`${kind} ${text}`), null));
    return value;
  }
  /** Those of the kind `spared` stay. */
  endAll(userID: number, spared = ''): void {
    this.journal.commit(() => {
      for (const [key, { kind, value }] of [...this.journal.table<Ticket>('tickets')])
        if ('userID' in value && value.userID === userID && kind !== spared)
          this.journal.set('tickets', key, null);
    });
  }
}

const MOST_MISTAKES = 10;
/** From all senders together. With fewer, an attacker could make mistakes on purpose to keep the owner out. */
const MOST_OF_ALL = 200;
/** A rate limit that slows down guessing: only a limited number of wrong proofs is accepted per hour. Only in memory. */
export class Mistakes {
  /** By key, the times and senders of the latest ones. */
  private readonly known = new Map<string, { time: number; from: string }[]>();
  private readonly now: () => number;
  constructor(now: () => number) {
    this.now = now;
  }
  isFull(key: string, most = MOST_OF_ALL): boolean {
    const from = sender.getStore() ?? '';
    const recent = (this.known.get(key) ?? []).filter(({ time }) => time > this.now() - HOUR);
    return recent.length >= most || recent.filter((one) => one.from === from).length >= MOST_MISTAKES;
  }
  /** Counts a wrong proof. A right one clears the count. */
  note(key: string, isRight: boolean): void {
    if (isRight) this.known.delete(key);
    else {
      const mistake = { time: this.now(), from: sender.getStore() ?? '' };
      this.known.set(key, [...(this.known.get(key) ?? []), mistake].slice(-MOST_OF_ALL));
    }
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
  /** A text that is signed for one use isn't valid for any other. */
  sign(use: string, claims: object, life: number): string {
    const exp = Math.floor((this.now() + life) / 1000);
    const text = `${HEAD}.${encodeBase64Url(JSON.stringify({ ...claims, use, exp }))}`;
    return `${text}.${encodeBase64Url(this.mac(text))}`;
  }
  /** Returns the claims, or null if the text isn't ours or has expired. */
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
