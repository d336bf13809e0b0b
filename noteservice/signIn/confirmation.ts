/**
 * Confirms email addresses by a link that is mailed to them. Until then, nothing that was shared with an address can be
 * opened, and nothing is sent in its name.
 */
import type { UserRecord } from '../accounts/accounts';
import { personOfLetter } from '../mail/letters';
import { sendWhatWaits } from '../mail/outgoing';
import { html } from '../pages/html';
import { ask, field, sendPage, TOO_MANY_FAILURES } from '../pages/pages';
import type { Service } from '../service';
import type { Visit } from './signInPages';

export function confirmAddress(service: Service, userID: number): void {
  const { accounts, messages } = service;
  const user = accounts.byID(userID);
  if (!user?.isUnconfirmed) return;
  const { isUnconfirmed: _, ...confirmed } = user;
  accounts.replace(confirmed);
  messages.tellAll(confirmed);
  sendWhatWaits(service, confirmed);
}

/** People who sign in with another provider only have a password there. */
const knowsPassword = ({ accounts }: Service, user: UserRecord, password: string): boolean =>
  user.password === null
    ? (user.identities ?? []).some((name) => accounts.checkIdentity(name, user.email, password))
    : accounts.checkPassword(user, password);

export const confirmationPages: Record<string, (visit: Visit) => void> = {
  /** Also asks for the password: the account may bear the address of another person, who gets the mail. */
  '/ConfirmAddress.action'(visit) {
    const { service, res, form } = visit;
    const user = personOfLetter(visit, 'address');
    if (!user) return;
    const { accounts } = service;
    const isGuessedAt = accounts.isGuessedAt(user.id, user.password === null ? user.identities : []);
    if (form && !isGuessedAt && knowsPassword(service, user, form.get('password') ?? '')) {
      service.journal.commit(() => {
        accounts.tickets.take('address', visit.query.get('ticket') ?? '');
        confirmAddress(service, user.id);
      });
      service.letters.delete(`address ${user.id}`);
      return sendPage(res, 'Your address is confirmed', html`<p>Go back to the app.</p>`);
    }
    ask(
      res,
      'Confirm your address',
      `Is ${user.email} yours, and have you made an account with it? Then enter its password. Otherwise close this page.`,
      field('password', 'Password', 'password', '', html`autocomplete="current-password"`),
      'Confirm',
      form ? (isGuessedAt ? TOO_MANY_FAILURES : 'The password is not right.') : '',
    );
  },
};
