/**
 * Notes in the browser: the page that a link shows, and earlier versions. All who can read a note can see them.
 */
import type { ServerResponse } from 'node:http';
import { qdmlToPlainText } from '../qdml';
import type { UserRecord } from './accounts';
import type { Desk } from './desk';
import { HttpFailure } from './failures';
import type { NoteRecord } from './library';
import { escapeHtml, sendPage } from './pages';
import type { Service } from './service';
import { openSharedNote } from './shares';
import type { Visit } from './signInPages';
import { slotOf, tokenOf } from './tokens';

const paragraphs = (qdml: string): string =>
  qdmlToPlainText(qdml)
    .split('\n')
    .map((text) => `<p>${escapeHtml(text)}</p>`)
    .join('');
/** `above` is HTML. */
export const showNote = (
  res: ServerResponse,
  { title, content }: Pick<NoteRecord, 'title' | 'content'>,
  above = '',
) => sendPage(res, title, above + paragraphs(content));

/** The app, which is at the root of the same origin, opens the address that it finds in `link`. */
const openInApp = (address: string): string =>
  `<form action="/"><input type="hidden" name="link" value="${escapeHtml(address)}"><button>Open in the app</button></form>`;

/** Finds a note in the user's own account, in that of their business, or among the notes shared with them. */
function findNote(service: Service, token: string, user: UserRecord, guid: string): [Desk, NoteRecord] {
  const desks = [
    () => service.desk(token),
    () => service.deskAt(token, 'business'),
    () => openSharedNote(service, user.id, guid),
  ];
  for (const open of desks)
    try {
      const desk = open();
      return [desk, desk.note(guid)];
    } catch {
      // The user mustn't learn whether it exists elsewhere.
    }
  throw new HttpFailure(404, {}, 'There is no such note, or it is not shared with you');
}

/** Returns whether the path is one of these pages. */
export function notePages(visit: Visit, path: string): boolean {
  const { service, req, res, query } = visit;
  const linked = /^\/nl\/\d+\/([\w-]+)\/?$/.exec(path)?.[1];
  const isVersions = /^(\/business\/dispatch)?\/NoteVersions\.action$/.test(path);
  if (req.method !== 'GET' || (!linked && !isVersions)) return false;
  const token = tokenOf(req, slotOf(req));
  let user: UserRecord;
  try {
    user = service.accounts.userOf(token);
  } catch {
    const login = new URLSearchParams({ targetUrl: `${path}?${query}` });
    const up = '../'.repeat(path.split('/').length - 2) || './';
    res.writeHead(303, { location: `${up}Login.action?${login}` });
    res.end();
    return true;
  }
  const [{ library }, note] = findNote(service, token, user, linked ?? query.get('guid') ?? '');
  if (linked) {
    showNote(res, note, openInApp(service.accounts.urls().webApiUrlPrefix + path.slice(1)));
    return true;
  }
  const versions = library.versionsOf(note.guid);
  const shown = versions.find(({ usn }) => String(usn) === query.get('version'));
  const when = (time: number) => new Date(time).toLocaleString(user.preferredLanguage.replace('_', '-'));
  if (shown) {
    const back = `<p><a href="?guid=${note.guid}">All versions</a></p>`;
    const text = paragraphs(library.contentOfVersion(note.guid, shown.usn));
    sendPage(res, shown.title, `<p>As it was on ${escapeHtml(when(shown.updated))}</p>${back}${text}`);
    return true;
  }
  const rows = versions.map(
    ({ usn, title, updated }) =>
      `<p><a href="?guid=${note.guid}&amp;version=${usn}">${escapeHtml(when(updated))}</a><br>${escapeHtml(title)}</p>`,
  );
  sendPage(res, note.title, rows.reverse().join('') || '<p>There is no earlier version yet.</p>');
  return true;
}
