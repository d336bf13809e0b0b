/** The page on which people who are signed in change their name and password. The app opens it from its settings. */
import { cut } from '../../protocol/service';
import { QDRS_USER_NAME_LEN_MAX } from '../../protocol/service/limits';
import type { UserRecord } from '../accounts/accounts';
import { html } from '../pages/html';
import { field, SENDS_FORMS, sendAppPage, sendPage, TOO_MANY_FAILURES } from '../pages/pages';
import type { Service } from '../service';
import { tell } from '../sharing/news';
import { faultInNewPassword, newPasswordFields } from './passwordReset';
import type { Visit } from './signInPages';
import { tokenOf } from './tokens';
import { endWaysIn } from './waysIn';

/** Who chooses a password sees only those fields. */
const STYLE = html`<style>summary{margin-top:1em;padding:.7em 0;color:var(--accent);cursor:pointer}form:has(+details[open]){display:none}</style>`;

function personOf({ accounts }: Service, token: string): UserRecord | undefined {
  try {
    const { id, vaultOf = id } = accounts.userOfAccountToken(token);
    return accounts.byID(vaultOf);
  } catch {
    return undefined;
  }
}

/** Signs that change the direction of the text around a name. */
const TURNING = /[\u202a-\u202e\u2066-\u2069]/g;
/** Some scripts and emoji need invisible signs, so a name may have them beside others. */
const VISIBLE = /[^\p{Z}\p{Cf}\p{Default_Ignorable_Code_Point}\u2800]/u;

/** Returns what is wrong with the name. */
function rename({ accounts, journal, people }: Service, person: UserRecord, given: string): string {
  // Notebooks are named after people, and theirs allow no other signs.
  const plain = given.replace(TURNING, '').replace(/[\p{Cc}\p{Z}]+/gu, ' ');
  const name = cut(plain, QDRS_USER_NAME_LEN_MAX).trim();
  if (!VISIBLE.test(name)) return 'Enter a name.';
  journal.commit(() => {
    const identity = `identity ${people.ofUser(person).id}`;
    for (const { id, vaultOf = id } of accounts.all()) {
      if (vaultOf === person.id) accounts.update(id, { name });
      // Chats go on with the name of which their people have heard last.
      if (journal.table(`events:${id}`).has(identity)) tell(journal, id, identity);
    }
  });
  return '';
}

/** Returns what is wrong with the passwords. All devices are signed out but the one with this token. */
function changePassword(service: Service, user: UserRecord, form: URLSearchParams, token: string): string {
  const { accounts, journal } = service;
  const fault = faultInNewPassword(form);
  if (fault) return fault;
  if (accounts.isGuessedAt(user.id)) return TOO_MANY_FAILURES;
  if (!accounts.checkPassword(user, form.get('old') ?? '')) return 'The old password is not right.';
  journal.commit(() => {
    endWaysIn(service, user.id, token);
    accounts.setPassword(user.id, form.get('password')!);
  });
  return '';
}

export const settingsPages: Record<string, (visit: Visit) => void> = {
  '/Settings.action'({ service, req, res, form }) {
    const token = tokenOf(req);
    const user = personOf(service, token);
    // By now, the browser may be signed in to another account than the one that the form shows.
    if (!user || (form && form.get('account') !== String(user.id))) {
      const text = html`<p>You are signed out here, or signed in to another account.${form && ' Nothing was changed.'} Go back to the app and open this page again.</p>`;
      return sendPage(res, 'This page has ended', text, 403);
    }
    const isForPassword = form?.has('password') ?? false;
    const fault = !form
      ? ''
      : isForPassword
        ? changePassword(service, user, form, token)
        : rename(service, user, form.get('name') ?? '');
    const done = isForPassword
      ? 'Your new password is set. All your other devices are signed out.'
      : 'Your name is saved.';
    const notice = fault ? html`<p role="alert">${fault}</p>` : form && html`<p role="status">${done}</p>`;
    const account = html`<input type="hidden" name="account" value="${user.id}">`;
    const name = service.accounts.byID(user.id)!.name;
    const limit = html`autocomplete="name" maxlength="${QDRS_USER_NAME_LEN_MAX}"`;
    const old = field('old', 'Old password', 'password', '', html`autocomplete="current-password"`);
    const passwords = html`<details${isForPassword && fault && ' open'}><summary>Choose a new password</summary>
<form method="post">${account}${old}${newPasswordFields}<button>Save</button></form></details>`;
    const elsewhere = html`<p>You sign in with another service, so you have no password here.</p>`;
    sendAppPage(
      res,
      'More Settings',
      html`${STYLE}<p>${user.email}</p>${notice}
<form method="post">${account}${field('name', 'Name', 'text', name, limit)}<button>Save</button></form>
${user.isSSO || user.password === null ? elsewhere : passwords}${SENDS_FORMS}`,
    );
  },
};
