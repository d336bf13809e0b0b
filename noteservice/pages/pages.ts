/** Plain pages of the service. They run no scripts but those in this file. */
import { createHash } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { HAND_OVER_CHANNEL } from '../../protocol/deployment';
import { fileType } from '../files';
import { type Html, html } from './html';

const STYLE = html`:root{color-scheme:light dark;--ink:#262626;--paper:#fff;--line:#ccc;--accent:#0e7c4a}
@media(prefers-color-scheme:dark){:root{--ink:#f2f2f2;--paper:#1a1a1a;--line:#595959;--accent:#34b27b}}
body{font:1rem/1.5 system-ui,sans-serif;max-width:26em;margin:clamp(1.5em,8vh,5em) auto;padding:0 min(1.5em,6vw);overflow-wrap:anywhere;color:var(--ink);background:var(--paper)}
:is(h1,h2,h3,h4,h5,h6,p,li,td,th,pre,div,blockquote){unicode-bidi:plaintext}
h1{font-size:1.5em;line-height:1.25}label{display:block;margin:1em 0 .25em}
input{font:inherit;box-sizing:border-box;width:100%;padding:.7em;border:1px solid var(--line);border-radius:8px;background:transparent;color:inherit}
button{font:inherit;font-weight:600;width:100%;min-height:48px;margin-top:1.5em;border:0;border-radius:8px;background:#0e7c4a;color:#fff}
a{color:var(--accent)}[role=alert]{color:#b3261e}@media(prefers-color-scheme:dark){[role=alert]{color:#f2b8b5}}`;
const NOTE_STYLE = html`body:has(article){max-width:42em}article p{margin:0}article :is(h2,h3){line-height:1.25;margin:.5em 0 .25em}
img{max-width:100%;height:auto;border-radius:12px}ul,ol{padding-inline-start:1.5em}li{margin:.5em 0}
li:has(>input){display:grid;grid-template-columns:1.5em 1fr;margin-inline-start:-1.5em}li>input~*{grid-column:2}
p:has(>input){padding-inline-start:1.5em;text-indent:-1.5em}
input[type=checkbox]{width:1em;height:1em;margin:.25em 0 auto;margin-inline-end:.5em;accent-color:var(--accent)}
.table{overflow-x:auto;margin:1em 0}table{border-collapse:collapse}td,th{border:1px solid var(--line);padding:.4em .6em;text-align:start;vertical-align:top;overflow-wrap:normal}
pre,.code{font-family:ui-monospace,monospace;white-space:pre-wrap;margin:1em 0;padding:.75em;border:1px solid var(--line);border-radius:8px}
blockquote{margin:1em 0;padding-inline-start:1em;border-inline-start:3px solid var(--line)}`;

/**
 * Tells the window that has opened the page to which address the page leads, since browsers don't let it see that, or
 * passes on a message.
 */
const HAND_OVER = html`const back = document.getElementById('back');
const news = back.dataset.message ?? { returnedTo: back.getAttribute('href') };
const app = window.opener ?? window.parent;
if (app !== window) app.postMessage(news, location.origin);
else {
  new BroadcastChannel('${HAND_OVER_CHANNEL}').postMessage(news);
  window.close();
}`;
/**
 * Sends a form and shows the answer in its place. If the browser did that in a frame of the app, each form would leave a step
 * in its history, on which "back" does nothing once the frame has gone. The browser's sign-in ends with the frame, also when
 * the app is closed or loaded anew.
 */
const SEND = html`if (window.parent !== window) {
  const signOut = () => navigator.sendBeacon('oxauth/end_session');
  addEventListener('pagehide', signOut);
  addEventListener('submit', async (event) => {
    event.preventDefault();
    event.submitter.disabled = true;
    try {
      const body = new URLSearchParams(new FormData(event.target));
      const answer = await fetch(location.href, { method: 'POST', body, headers: { accept: 'text/html' } });
      document.documentElement.innerHTML = await answer.text();
      scrollTo(0, 0);
    } catch {
      // The app says that the page can't be reached.
      removeEventListener('pagehide', signOut);
      location.reload();
    }
  });
}`;
/** For pages with forms that stay open in the app. */
export const SENDS_FORMS = html`<script>${SEND}</script>`;
const SCRIPTS = [HAND_OVER, SEND]
  .map(({ text }) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`)
  .join(' ');

/** `head` stands above the body. */
export function sendPage(
  res: ServerResponse,
  title: string,
  body: Html,
  status = 200,
  head = html`<h1>${title}</h1>`,
): void {
  res.writeHead(status, {
    'content-type': 'text/html; charset=utf-8',
    'cache-control': 'no-store',
    'referrer-policy': 'same-origin',
    'content-security-policy': `default-src 'none'; style-src 'unsafe-inline'; img-src 'self'; form-action 'self'; frame-ancestors 'self'; connect-src 'self'; script-src ${SCRIPTS}`,
  });
  const page = html`<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title><style>${STYLE}${NOTE_STYLE}</style></head>
<body>${head}${body}</body></html>`;
  res.end(page.text);
}

/** A page that the app opens itself: in its frame, the bar above has the title. */
export function sendAppPage(res: ServerResponse, title: string, body: Html): void {
  // In a frame, a script gets the answers to forms.
  const isFramed = ['iframe', 'empty'].includes(String(res.req.headers['sec-fetch-dest']));
  sendPage(
    res,
    title,
    body,
    200,
    isFramed ? html`<style>body{margin-top:0;padding:0 1rem}</style>` : undefined,
  );
}

export function sendFile(res: ServerResponse, data: Uint8Array, mime: string): true {
  // The browser must not run anything from a note in this origin.
  res.writeHead(200, {
    'content-type': fileType(mime),
    'content-security-policy': "default-src 'none'; sandbox",
    'x-content-type-options': 'nosniff',
    'content-disposition': 'attachment',
  });
  res.end(data);
  return true;
}

/** Ends a visit. The app that has opened the page gets the address, which is one of its own, or the message. */
export function sendBack(res: ServerResponse, address: string, message?: string): void {
  const news = message !== undefined && html` data-message="${message}"`;
  const link = html`<a id="back" href="${address}"${news}>Go back</a>`;
  sendPage(res, 'You can go back to the app', html`<p>${link}</p><script>${HAND_OVER}</script>`);
}

/** What is said to whoever has given too many wrong passwords. Even the right one is refused then. */
export const TOO_MANY_FAILURES = 'Too many failures. Try again in an hour.';

export const field = (name: string, label: string, type: string, value = '', more = html``): Html =>
  html`<label for="${name}">${label}</label><input id="${name}" name="${name}" type="${type}" value="${value}" required ${more}>`;

/** Shows a page with a form that is sent to the same address. */
export function ask(
  res: ServerResponse,
  title: string,
  text: string,
  fields: Html,
  button: string,
  wrong = '',
  below = html``,
): void {
  const notice = wrong && html`<p role="alert">${wrong}</p>`;
  sendPage(
    res,
    title,
    html`${text && html`<p>${text}</p>`}${notice}<form method="post">${fields}<button>${button}</button></form>${below}`,
  );
}
