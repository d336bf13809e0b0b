/** People who have forgotten their password choose a new one, by a link that is mailed to them. */
import type { IncomingMessage } from 'node:http';
import { MILLIS_IN_ONE_MINUTE as MINUTE } from '../core/time';
import { isPassword, type UserRecord } from './accounts';
import { ask, escapeHtml, field, sendPage } from './pages';
import type { Service } from './service';
import type { Visit } from './signInPages';

const LIFE = 30 * MINUTE;
const KIND = 'password';

export interface ResetLink {
  ticket: string;
  sent: number;
}

/** The address or name in a form of the app, which encodes it once more; null for none. */
export async function personInForm(req: IncomingMessage, body: Uint8Array): Promise<string | null> {
  const headers = { 'content-type': req.headers['content-type'] ?? '' };
  try {
    const form = await new Response(body as Uint8Array<ArrayBuffer>, { headers }).formData();
    const given = form.get('email') ?? form.get('username');
    return (typeof given === 'string' && decodeURI(given).trim()) || null;
  } catch {
    return null;
  }
}

/** Does nothing for somebody unknown, for whom an organisation signs in, and for whoever asks again and again. */
export function mailResetLink(service: Service, nameOrEmail: string): void {
  const { accounts, resetLinks } = service;
  const user = accounts.find(nameOrEmail);
  const sent = service.now();
  if (!user || user.isSSO || (resetLinks.get(user.id)?.sent ?? 0) > sent - MINUTE) return;
  resetLinks.set(user.id, { ticket: accounts.tickets.issue(KIND, { userID: user.id }, LIFE), sent });
}

/** Whoever had got in with the old password is out, on every device and by every way. */
function setPassword(service: Service, { id }: UserRecord, password: string): void {
  const { accounts, platform, journal } = service;
  journal.commit(() => {
    accounts.setPassword(id, password);
    for (const one of accounts.all())
      if (one.id === id || one.vaultOf === id) {
        accounts.tickets.endAll(one.id);
        platform.revokeAll(one.id);
      }
  });
  service.resetLinks.delete(id);
}

/** Not through a proxy, nor from a foreign page whose name leads here. */
const isAtThisMachine = ({ socket, headers }: IncomingMessage): boolean =>
  /^(::1|(::ffff:)?127\.[\d.]+)$/.test(socket.remoteAddress ?? '') &&
  /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(headers.host ?? '') &&
  !headers.forwarded &&
  !headers['x-forwarded-for'];

const choose = (name: string, label: string) =>
  field(name, label, 'password', '', 'autocomplete="new-password" minlength="6" maxlength="64"');

export const passwordPages: Record<string, (visit: Visit) => void> = {
  '/ResetPassword.action'({ service, res, query, form }) {
    const { tickets } = service.accounts;
    const given = tickets.read<{ userID: number }>(KIND, query.get('ticket') ?? '');
    const user = given && service.accounts.byID(given.userID);
    if (!user) {
      const text = '<p>Press “Forgot password?” in the app to get a new one.</p>';
      return sendPage(res, 'This link has ended', text, 403);
    }
    const password = form?.get('password') ?? '';
    const isRepeated = form?.get('repeated') === password;
    if (isPassword(password) && isRepeated) {
      setPassword(service, user, password);
      const text =
        '<p>All your devices are signed out. Go back to the app and sign in with the new password.</p>';
      return sendPage(res, 'Your new password is set', text);
    }
    ask(
      res,
      'Choose a new password',
      `For ${escapeHtml(user.email)}. It needs 6 to 64 characters.`,
      choose('password', 'New password') + choose('repeated', 'New password again'),
      'Save',
      !form ? '' : isRepeated ? 'Choose a password of 6 to 64 characters.' : 'The two passwords differ.',
    );
  },
  /** Stands for people's inboxes, so only whoever sits at the machine may look. */
  '/mail'({ service, req, res }) {
    if (!isAtThisMachine(req)) {
      const text = '<p>It can be read only on the machine that runs this service.</p>';
      return sendPage(res, 'Mail', text, 403);
    }
    const letters = [...service.resetLinks].flatMap(([id, { ticket, sent }]) => {
      const user = service.accounts.byID(id);
      const left = Math.ceil((sent + LIFE - service.now()) / MINUTE);
      if (!user || left <= 0) return [];
      const link = `<a href="./ResetPassword.action?ticket=${ticket}">Choose a new password</a>`;
      return [
        `<p>To ${escapeHtml(user.email)}:<br>${link}<br>It works once, for ${left} more ${left === 1 ? 'minute' : 'minutes'}.</p>`,
      ];
    });
    const none = '<p>There is nothing new. Links to choose a new password show up here for half an hour.</p>';
    const about = '<p>This service sends no mail. This is what it would have sent.</p>';
    sendPage(res, 'Mail', about + (letters.reverse().join('') || none));
  },
};
