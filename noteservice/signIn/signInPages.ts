/** The pages on which people sign in. Each passes its proof to the app that has opened it. */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { MILLIS_IN_ONE_HOUR as HOUR, MILLIS_IN_ONE_MINUTE as MINUTE } from '../../core/time';
import type { UserRecord } from '../accounts/accounts';
import { separate } from '../accounts/business';
import { BROWSER } from '../accounts/sessions';
import { HttpFailure } from '../failures';
import { isFromElsewhere } from '../frontDoor';
import { mailLink, showLetters } from '../mail/letters';
import { isEmail } from '../mail/mailAddress';
import { type Html, html } from '../pages/html';
import { noteOfPage } from '../pages/notePages';
import { ask, field, sendBack, sendPage } from '../pages/pages';
import type { Service } from '../service';
import { confirmationPages } from './confirmation';
import { passwordPages } from './passwordReset';
import { settingsPages } from './settingsPage';
import { slotOf, tokenOf, tokensOf } from './tokens';

const PROVIDERS: Record<string, string> = { google: 'Google', apple: 'Apple' };

export interface Visit {
  service: Service;
  req: IncomingMessage;
  res: ServerResponse;
  query: URLSearchParams;
  /** The submitted form. Null while the page is only shown. */
  form: URLSearchParams | null;
}

const TWO_STEP_HELP = '/TwoStepHelp.action';
const WRONG = 'The address or the password is not right.';
/** The app passes on whatever was typed there. A field for addresses alone would refuse a user name. */
const addressAndPassword = (email: string, isFixed = false) =>
  html`${field(
    'email',
    'E-mail address',
    'text',
    email,
    html`inputmode="email" autocapitalize="none" autocomplete="username"${isFixed && ' readonly'}`,
  )}${field('password', 'Password', 'password', '', html`autocomplete="current-password"`)}`;

const SPLIT = '/JexMigrationSplitFlow.action';
/** A link back to the app that changes nothing. */
const NOT_NOW = html`<p><a href=".${SPLIT}?isOver">Not now</a></p>`;

/** Letters lead people to this service who are invited to something. */
const NO_ACCOUNT = html`<p>No account yet? <a href="/">Create one in the app</a></p>`;

/** The user who has signed in on this page. Until then, asks for what is missing and returns null. */
function signedIn(visit: Visit, title: string, text = '', below?: Html): UserRecord | null {
  const { service, res, query, form } = visit;
  const { accounts } = service;
  const askCode = (half: string, wrong = '') => {
    const code = field(
      'code',
      'Code',
      'text',
      '',
      html`inputmode="numeric" autocomplete="one-time-code" autofocus`,
    );
    const fields = html`${code}<input type="hidden" name="half" value="${half}">`;
    ask(res, title, 'Enter the code that your phone shows.', fields, 'Continue', wrong);
    return null;
  };
  const half = form?.get('half');
  if (half && accounts.isWaiting(half)) {
    const user = accounts.checkCode(half, form?.get('code') ?? '');
    if (user) return user;
    if (accounts.isWaiting(half)) return askCode(half, 'That code is not right.');
  }
  const hint = query.get('login_hint');
  const known = hint && service.signer.read<{ name: string }>('name', hint)?.name;
  const email = form?.get('email') ?? known ?? query.get('username') ?? '';
  const user = accounts.find(email);
  if (user && accounts.checkPassword(user, form?.get('password') ?? '')) {
    if (!user.secondFactor) return user;
    return askCode(accounts.newToken(user.id, 'page', HOUR, { isHalf: true }));
  }
  const wrong = half ? 'Sign in again to get another code.' : form ? WRONG : '';
  const isFixed = query.get('usernameImmutable') === 'true' && email !== '';
  ask(res, title, text, addressAndPassword(email, isFixed), 'Sign in', wrong, below);
  return null;
}

/** A sign-in on the page of a note opens that one, and the latest of those before it. */
const MOST_NOTES = 50;
const LAST_SLOT = 9;
const SLOTS = [null, ...Array.from({ length: LAST_SLOT + 1 }, (_, slot) => slot)];
/** Starts a session for the browser, by which the service's pages recognise the user. A browser can have several. */
function remember({ service, req, res }: Visit, token: string): void {
  const user = service.accounts.userOfAnyToken(token);
  let slot = 0;
  for (; slot < LAST_SLOT; slot++) {
    const other = tokenOf(req, slot);
    try {
      if (!other || service.accounts.userOfAnyToken(other).id === user.id) break;
    } catch {
      break;
    }
  }
  const cookie = (name: string) => `${name}="${token}"; Path=/; HttpOnly; SameSite=Lax`;
  res.setHeader('set-cookie', [cookie('auth'), cookie(`auth-${slot}`)]);
}
/** Ends the sessions of all users who have signed in there. */
function forget({ service: { accounts }, req, res }: Visit): void {
  const known = SLOTS.filter((slot) => tokenOf(req, slot));
  if (!isFromElsewhere(req))
    for (const token of new Set(known.map((slot) => tokenOf(req, slot))))
      try {
        // The token may be that of an app, which goes on using it.
        if (accounts.session(token).device === BROWSER) accounts.revoke(token);
      } catch {
        // It had expired already.
      }
  const cookie = (slot: number | null) =>
    `${slot === null ? 'auth' : `auth-${slot}`}=; Path=/; Max-Age=0; HttpOnly; SameSite=Lax`;
  res.setHeader('set-cookie', known.map(cookie));
}

const pages: Record<string, (visit: Visit) => void> = {
  ...passwordPages,
  ...confirmationPages,
  ...settingsPages,
  '/mail': showLetters,
  '/oxauth/authorize'(visit) {
    const { service, res, query } = visit;
    const { platform } = service;
    const back = platform.redirectOf(query);
    if (!back) {
      sendPage(res, 'This app is not known here', html`<p>Go back to the app and try again.</p>`, 400);
      return;
    }
    const state = query.get('state') ?? '';
    const answer = (values: Record<string, string>) =>
      sendBack(res, `${back}?${new URLSearchParams({ ...values, state })}`);
    if (!platform.isComplete(query)) return answer({ error: 'invalid_request' });
    const provider = PROVIDERS[query.get('oauth_provider') ?? ''];
    const text = provider
      ? `This local service doesn’t reach ${provider}. Sign in with your password instead.`
      : '';
    const user = signedIn(visit, 'Sign in', text);
    if (!user) return;
    // The app's frame gets its answer without it, and browsers send it to all servers of the same host.
    if (visit.req.headers['sec-fetch-dest'] !== 'iframe')
      remember(visit, service.accounts.newToken(user.id, BROWSER, HOUR));
    answer({ code: platform.authorize(query, user) });
  },
  /** Replaces the page of the user's organisation. */
  '/business/sso'(visit) {
    const user = signedIn(visit, 'Sign in to your organisation');
    if (!user) return;
    const ticket = visit.service.accounts.tickets.issue('sso', { userID: user.id }, 5 * MINUTE);
    sendBack(visit.res, `quilldex://business/auth/success/${ticket}`);
  },
  '/Login.action'(visit) {
    const target = visit.query.get('targetUrl');
    const user = signedIn(visit, 'Sign in', '', target?.startsWith(SPLIT) ? NOT_NOW : NO_ACCOUNT);
    if (!user) return;
    const { accounts } = visit.service;
    // Pages that are still open go on loading pictures, and nobody is asked for each note again.
    const tokens = SLOTS.flatMap((slot) => tokensOf(visit.req, slot));
    const known = tokens.flatMap((token) => accounts.notesOpenedBy(token, user.id));
    const page = pageAt(target);
    const asked = page ? noteOfPage(page.pathname, page.searchParams) : '';
    const notes = [...new Set([asked, ...known])].slice(0, MOST_NOTES);
    remember(visit, accounts.newToken(user.id, BROWSER, HOUR, { isForPages: true, notes }));
    goTo(visit, target, user);
  },
  /** Signs the browser in when it follows a link from the app. */
  '/setAuthToken'(visit) {
    const given = visit.query.get('auth') ?? '';
    const target = visit.query.get('targetUrl');
    // Users who still need the second factor can reach the help page for it, but aren't signed in.
    if (target?.split('?')[0] === TWO_STEP_HELP && visit.service.accounts.isWaiting(given))
      return goTo(visit, target);
    const { accounts } = visit.service;
    let user: UserRecord;
    try {
      // A foreign page must not sign this browser in as another user.
      if (isFromElsewhere(visit.req)) throw new HttpFailure(403);
      user = accounts.userOfAccountToken(given);
    } catch {
      sendPage(visit.res, 'This link has ended', html`<p>Go back to the app and open it again.</p>`, 403);
      return;
    }
    remember(visit, accounts.pageToken(given));
    goTo(visit, target, accounts.tokenForCalls(given) ? user : undefined);
  },
  [TWO_STEP_HELP]({ res }) {
    sendPage(
      res,
      'Getting your code',
      html`<p>The code is the second proof that it’s you: your authenticator app shows it, or it is sent to your phone.</p>
<p>This service runs on somebody’s own machine and sends no text messages. Ask whoever set up your account for the code.</p>
<p>After five wrong codes you have to sign in with your password again.</p>`,
    );
  },
  [SPLIT](visit) {
    const { service, req, res, query, form } = visit;
    if (query.has('isOver')) return sendBack(res, 'quilldex://', JSON.stringify({ message: 'close_event' }));
    const user = service.accounts.userOfAnyToken(tokenOf(req, slotOf(req)));
    const ticket = service.accounts.tickets.read<{ userID: number }>(SPLIT, query.get('ticket') ?? '');
    if (ticket?.userID !== user.id)
      throw new HttpFailure(403, {}, 'Go back to the app and open this page again');
    const email = form?.get('email') ?? '';
    const isTaken = service.accounts.find(email) !== undefined;
    if (form && isEmail(email) && !isTaken) {
      const payload = separate(service, user, email);
      mailLink(service, 'address', user);
      sendBack(res, 'quilldex://', JSON.stringify({ message: 'login_with_split_tokens', payload }));
      return;
    }
    ask(
      res,
      'Separate your accounts',
      `${user.email} stays the address of your business account. Your own notes get an account of their own.`,
      field('email', 'Your personal e-mail address', 'email', email),
      'Separate',
      form ? 'Choose an address that has no account yet.' : '',
      NOT_NOW,
    );
  },
  '/signedIn'({ res }) {
    sendPage(res, 'Signed in', html`<p>You can go back to the app.</p>`);
  },
  '/oxauth/end_session'(visit) {
    const { service, res, query } = visit;
    forget(visit);
    const back = query.get('post_logout_redirect_uri') ?? '';
    if (service.platform.isOwn(back)) sendBack(res, back);
    else sendPage(res, 'You are signed out', html`<p>You can close this page.</p>`);
  },
};

const HERE = 'http://service';
/** Null if the address leads elsewhere. */
function pageAt(target: string | null): URL | null {
  const url = target?.startsWith('/') && URL.canParse(target, HERE) ? new URL(target, HERE) : null;
  return url?.origin === HERE ? url : null;
}
/** Redirects to a page of this service, and to nowhere else. `user` has just signed in. */
function goTo({ service, res }: Visit, target: string | null, user?: UserRecord): void {
  const url = pageAt(target);
  // This page hands out two sign-ins, and the browser's cookie is sent to all servers of the same host.
  if (user && url?.pathname === SPLIT)
    url.searchParams.set('ticket', service.accounts.tickets.issue(SPLIT, { userID: user.id }, HOUR));
  // Use the parsed address: a header can't contain every character.
  const path = url ? url.pathname + url.search + url.hash : '/signedIn';
  res.writeHead(303, { location: `.${path}`, 'referrer-policy': 'no-referrer' });
  res.end();
}

/** A request from a browser. `path` leaves out the account's number and the shard. */
export interface PageRequest {
  req: IncomingMessage;
  res: ServerResponse;
  url: URL;
  path: string;
  body: Uint8Array;
}

/** Returns whether the path is one of these pages. */
export function signInPages(service: Service, { req, res, url, path, body }: PageRequest): boolean {
  const identity = /^\/identity\/(\w+)$/.exec(path)?.[1];
  const page =
    identity && Object.hasOwn(PROVIDERS, identity)
      ? identityPage(identity)
      : Object.hasOwn(pages, path) && pages[path];
  if (!page) return false;
  const form = req.method === 'POST' ? new URLSearchParams(new TextDecoder().decode(body)) : null;
  page({ service, req, res, query: url.searchParams, form });
  return true;
}

/** Replaces another provider, which a local service can't reach. The proof looks like that provider's. */
const identityPage =
  (provider: string) =>
  ({ service, res, form }: Visit): void => {
    const email = (form?.get('email') ?? '').trim();
    const name = `${provider.toUpperCase()}:${email.toLowerCase()}`;
    if (isEmail(email) && service.accounts.checkIdentity(name, email, form?.get('password') ?? '')) {
      sendBack(res, `quilldex://identity/${service.identityToken(provider.toUpperCase(), email)}`);
      return;
    }
    ask(
      res,
      `Sign in with ${PROVIDERS[provider]}`,
      'This page stands for the provider, which a local service doesn’t reach.',
      addressAndPassword(email),
      'Sign in',
      form ? WRONG : '',
    );
  };
