/** Lets people who have forgotten their password choose a new one, by a link that is mailed to them. */
import type { IncomingMessage } from 'node:http';
import {
  QDRS_USER_PASSWORD_LEN_MAX as MAX,
  QDRS_USER_PASSWORD_LEN_MIN as MIN,
} from '../../protocol/service/limits';
import { isPassword, type UserRecord } from '../accounts/accounts';
import { mailLink, personOfLetter } from '../mail/letters';
import { takeBack } from '../mail/outgoing';
import { html } from '../pages/html';
import { ask, field, sendPage } from '../pages/pages';
import type { Service } from '../service';
import { confirmAddress } from './confirmation';
import type { Visit } from './signInPages';
import { endWaysIn } from './waysIn';

/** The address or name in a form from the app, which encodes it twice. Null if there is none. */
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

/** Does nothing for unknown users, and for those whose organisation signs them in. */
export function mailResetLink(service: Service, nameOrEmail: string): void {
  const user = service.accounts.find(nameOrEmail);
  if (user && !user.isSSO) mailLink(service, 'password', user);
}

/**
 * Also confirms the address, since the link came by mail. Returns whether something was taken back: another person may have
 * signed up with this address, and given it away.
 */
const setPassword = (service: Service, user: UserRecord, password: string): boolean =>
  service.journal.commit(() => {
    endWaysIn(service, user.id);
    service.accounts.setPassword(user.id, password);
    const isTakenBack = takeBack(service, user);
    confirmAddress(service, user.id);
    return isTakenBack;
  });

const choose = (name: string, label: string) =>
  field(name, label, 'password', '', html`autocomplete="new-password" minlength="${MIN}" maxlength="${MAX}"`);
export const newPasswordFields = html`${choose('password', 'New password')}${choose('repeated', 'New password again')}`;
/** What is wrong with what was typed there. */
export const faultInNewPassword = (form: URLSearchParams): string =>
  form.get('repeated') !== form.get('password')
    ? 'The two passwords differ.'
    : isPassword(form.get('password') ?? '')
      ? ''
      : `Choose a password of ${MIN} to ${MAX} characters.`;

export const passwordPages: Record<string, (visit: Visit) => void> = {
  '/ResetPassword.action'(visit) {
    const { service, res, form } = visit;
    const user = personOfLetter(visit, 'password');
    if (!user) return;
    const fault = form && faultInNewPassword(form);
    if (form && !fault) {
      const isTakenBack = setPassword(service, user, form.get('password')!);
      const text = html`<p>All your devices are signed out. Go back to the app and sign in with the new password.</p>`;
      const more = html`<p>All that was shared, published or connected to Google before this address was confirmed has ended, and no letter of that time is sent. If that was you, share it again.</p>`;
      return sendPage(res, 'Your new password is set', html`${text}${isTakenBack && more}`);
    }
    ask(
      res,
      'Choose a new password',
      `For ${user.email}. It needs ${MIN} to ${MAX} characters.`,
      newPasswordFields,
      'Save',
      fault ?? '',
    );
  },
};
