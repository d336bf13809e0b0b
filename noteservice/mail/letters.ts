/** Mails, such as those with a link that proves the address. This service doesn't send them: people read them on a page. */
import type { IncomingMessage } from 'node:http';
import { MILLIS_IN_ONE_MINUTE as MINUTE } from '../../core/time';
import type { UserRecord } from '../accounts/accounts';
import { html } from '../pages/html';
import { sendPage } from '../pages/pages';
import type { Service } from '../service';
import type { Visit } from '../signIn/signInPages';
import { lettersAboutSharing, letterTo } from './sharingLetters';

/** The name of each kind is also that of the ticket in its link. */
const LETTERS = {
  password: { page: 'ResetPassword.action', text: 'Choose a new password', life: 30 * MINUTE },
  address: { page: 'ConfirmAddress.action', text: 'Confirm your address', life: 7 * 24 * 60 * MINUTE },
} as const;
type LetterKind = keyof typeof LETTERS;
/** The newest letter of each kind for each user. Only in memory, since the service doesn't write secrets to disk. */
export type Letters = Map<string, { kind: LetterKind; userID: number; ticket: string; sent: number }>;

/** Does nothing if the last letter is less than a minute old. */
export function mailLink({ accounts, letters, now }: Service, kind: LetterKind, { id }: UserRecord): void {
  const key = `${kind} ${id}`;
  const sent = now();
  if ((letters.get(key)?.sent ?? 0) > sent - MINUTE) return;
  const ticket = accounts.tickets.issue(kind, { userID: id }, LETTERS[kind].life);
  letters.delete(key);
  letters.set(key, { kind, userID: id, ticket, sent });
}

/**
 * The user to whom the letter with this ticket was sent. If there is none, shows a page that says that the link has
 * expired.
 */
export function personOfLetter({ service, res, query }: Visit, kind: LetterKind): UserRecord | null {
  const { accounts } = service;
  const given = accounts.tickets.read<{ userID: number }>(kind, query.get('ticket') ?? '');
  const user = given && accounts.byID(given.userID);
  if (user) return user;
  sendPage(res, 'This link has ended', html`<p>Ask for a new one in the app.</p>`, 403);
  return null;
}

/**
 * Whether a request comes from this machine: not through a proxy, nor from a foreign page whose name leads here (DNS
 * rebinding).
 */
export const isAtThisMachine = ({ socket, headers }: IncomingMessage): boolean =>
  /^(::1|(::ffff:)?127\.[\d.]+)$/.test(socket.remoteAddress ?? '') &&
  /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(headers.host ?? '') &&
  !headers.forwarded &&
  !headers['x-forwarded-for'];

const inWords = (minutes: number): string => {
  const [count, unit] = minutes < 120 ? [minutes, 'minute'] : [Math.floor(minutes / 60), 'hour'];
  return `${count} more ${unit}${count === 1 ? '' : 's'}`;
};

/** Replaces people's inboxes, so they are shown at this machine only. */
export function showLetters({ service, req, res }: Visit): void {
  if (!isAtThisMachine(req)) {
    const text = html`<p>It can be read only on the machine that runs this service.</p>`;
    return sendPage(res, 'Mail', text, 403);
  }
  const letters = [...service.letters.values()].flatMap(({ kind, userID, ticket, sent }) => {
    const { page, text, life } = LETTERS[kind];
    const user = service.accounts.byID(userID);
    const left = Math.ceil((sent + life - service.now()) / MINUTE);
    if (!user || left <= 0) return [];
    const link = html`<a href="./${page}?ticket=${ticket}">${text}</a>`;
    const body = html`${link}<br>It works once, for ${inWords(left)}.`;
    return [{ sent, text: letterTo([user.email], body) }];
  });
  const newestFirst = [...letters, ...lettersAboutSharing(service)].sort((a, b) => b.sent - a.sent);
  const none = html`<p>There is nothing new. Links to choose a new password or to confirm an address show up here, and what people share by mail.</p>`;
  const about = html`<p>This service sends no mail. This is what it would have sent.</p>`;
  sendPage(res, 'Mail', html`${about}${newestFirst.length ? newestFirst.map(({ text }) => text) : none}`);
}
