/**
 * Notes as web pages. Everybody who can read a note can see its page, and everybody who has the address can see that of a
 * public note. Earlier versions are for the owner, and for colleagues who may change the note.
 */
import { QDRS_GUID_LEN_MAX } from '../../protocol/service/limits';
import type { UserRecord } from '../accounts/accounts';
import { type Desk, publicKeyOf } from '../desk';
import { HttpFailure } from '../failures';
import type { Library, NoteRecord, ResourceRecord } from '../library';
import { desksOf } from '../search/places';
import type { Service } from '../service';
import type { Visit } from '../signIn/signInPages';
import { tokensOf } from '../signIn/tokens';
import { type Html, html } from './html';
import { noteHtml } from './noteHtml';
import { nameOfNote } from './noteNames';
import { sendFile, sendPage } from './pages';
import { withTasks } from './tasksInText';

/** Longer than a thick book. Nobody else is served while a page is made, so it ends there. */
const LONGEST_PAGE = 2_000_000;
const TOO_LONG = html`<p>The rest of this note is too long for a page. Open it in the app.</p>`;
const NO_PUBLIC_NOTE = 'There is no such note, or it is no longer public';

/** The relative path from this page to the root of the service. It also works behind a server that adds to the path. */
const upFrom = (path: string): string => '../'.repeat(path.split('/').length - 2) || './';

/** Files that were removed from the note are only for people who can see its earlier versions. */
const filesOf = (library: Library, note: NoteRecord, seesEarlier = false) =>
  note.resources.map((guid) => library.resource(guid)).filter(({ active }) => active || seesEarlier);

const NOTE_PATH = /\/(?:nl|sh)\/[\w-]+\/[\w-]+\/?$/;

interface Place {
  /** The path of the page that shows the text. */
  path: string;
  /** The path of the note's own page. The addresses of its files begin with it. */
  notePath: string;
  /** The files that the visitor may see. */
  files: readonly ResourceRecord[];
}
/** A text of the note as HTML. The present one has tasks, which are those of the note `tasksOf`. */
function article(
  { service, req }: Visit,
  content: string,
  { path, notePath, files }: Place,
  tasksOf?: string,
): Html {
  const up = upFrom(path);
  const own = service.accounts.urls().webApiUrlPrefix!;
  const begin = content.slice(0, LONGEST_PAGE);
  const text = noteHtml(tasksOf === undefined ? begin : withTasks(service, tasksOf, begin), {
    resources: files,
    files: up + notePath.slice(1),
    link(address) {
      if (!/^(https?:\/\/|mailto:|tel:)/i.test(address) || !URL.canParse(address)) return null;
      const { href, host, pathname } = new URL(address);
      const isOwn = href.startsWith(own);
      // Other pages of the service do what their address says, such as signing the reader in as somebody else.
      if ((isOwn || host === req.headers.host) && !NOTE_PATH.test(pathname)) return null;
      return isOwn ? up + href.slice(own.length) : address;
    },
  });
  return html`<article dir="auto">${text}</article>${begin.length < content.length && TOO_LONG}`;
}

/** The note, or with `hash` one of its files. */
function show(
  visit: Visit,
  note: NoteRecord,
  { hash, above, ...place }: Place & { hash: string | undefined; above?: Html },
): true {
  const { service, res } = visit;
  if (hash === undefined) {
    const text = html`${above}${article(visit, note.content, place, note.guid)}`;
    const name = nameOfNote(note);
    // A note without a title is named after its first words, which are in the text already.
    if (name === note.title) sendPage(res, name, text);
    else sendPage(res, name, text, 200, html``);
    return true;
  }
  const file = place.files.find((one) => one.hash === hash);
  if (!file) throw new HttpFailure(404);
  return sendFile(res, service.files.read(hash), file.mime);
}

/** The app, which is at the root of the same origin, opens the address that it finds in `link`. */
const openInApp = (address: string): Html =>
  html`<form action="/"><input type="hidden" name="link" value="${address}"><button>Open in the app</button></form>`;

/** Finds a note wherever the user can read it: in the own account, in that of the business, or in what others share. */
function findNote(service: Service, token: string, guid: string): [Desk, NoteRecord] {
  for (const desk of desksOf(service, service.desk(token, guid)))
    try {
      return [desk, desk.note(guid)];
    } catch {
      // The user mustn't learn whether it exists elsewhere.
    }
  throw new HttpFailure(404, {}, 'There is no such note, or it is not shared with you');
}

/** The id of the note that a page shows to its readers. Empty if the address has none, or something longer than an id. */
export function noteOfPage(path: string, query: URLSearchParams): string {
  const id = /^\/nl\/\d+\/([\w-]+)/.exec(path)?.[1] ?? query.get('guid') ?? '';
  return id.length <= QDRS_GUID_LEN_MAX ? id : '';
}

/** The first of the browser's sign-ins that opens the note: one that the app has set doesn't. */
function visitorOf({ service, req }: Visit, noteID: string): [UserRecord, token: string] | null {
  for (const token of tokensOf(req))
    try {
      return [service.accounts.userOfNoteToken(token, noteID), token];
    } catch {
      // The next one may.
    }
  return null;
}

/** Returns whether the path is one of these pages. */
export function notePages(visit: Visit, path: string): boolean {
  const { service, req, res, query } = visit;
  const [, notePath = '', guid = '', key, hash] = /^(\/sh\/([\w-]+)\/(\w+))(?:\/(\w+))?$/.exec(path) ?? [];
  if (notePath) {
    const owner = service.journal.table<number>('shared').get(guid);
    const library = owner === undefined ? undefined : service.library(owner);
    const note = library?.table<NoteRecord>('note').get(guid);
    if (!library || !note || note.deleted || publicKeyOf(note, library, service.people) !== key)
      throw new HttpFailure(404, {}, NO_PUBLIC_NOTE);
    return show(visit, note, { path, notePath, files: filesOf(library, note), hash });
  }
  const linked = /^(\/nl\/\d+\/[\w-]+)(?:\/(\w+)?)?$/.exec(path);
  const isVersions = /^(\/business\/dispatch)?\/NoteVersions\.action$/.test(path);
  if (req.method !== 'GET' || (!linked && !isVersions)) return false;
  const noteID = noteOfPage(path, query);
  const visitor = visitorOf(visit, noteID);
  if (!visitor) {
    const login = new URLSearchParams({ targetUrl: `${path}?${query}` });
    res.writeHead(303, { location: `${upFrom(path)}Login.action?${login}` });
    res.end();
    return true;
  }
  const [user, token] = visitor;
  const [desk, note] = findNote(service, token, noteID);
  const { library } = desk;
  // Something may have been taken out before the note was shared.
  const seesEarlier = desk.rightsToNote(note).canSeeVersionHistory;
  const files = filesOf(library, note, seesEarlier);
  if (linked) {
    const above = openInApp(service.accounts.urls().webApiUrlPrefix + linked[1]!.slice(1));
    return show(visit, note, { path, notePath: linked[1]!, files, hash: linked[2], above });
  }
  if (!seesEarlier) throw new HttpFailure(403, {}, 'You can’t see earlier versions of this note');
  const versions = library.versionsOf(note.guid);
  const shown = versions.find(({ usn }) => String(usn) === query.get('version'));
  // In the order of the user's country, but with the months and digits that fit the English words around it.
  const fitting = { calendar: 'gregory', numberingSystem: 'latn' };
  const when = (time: number) =>
    new Date(time).toLocaleString(user.preferredLanguage.replace('_', '-'), fitting);
  if (shown) {
    const back = html`<p><a href="?guid=${note.guid}">All versions</a></p>`;
    const content = library.contentOfVersion(note.guid, shown.usn);
    const text = article(visit, content, { path, notePath: `/nl/${user.id}/${note.guid}`, files });
    sendPage(res, shown.title, html`<p>As it was on ${when(shown.updated)}</p>${back}${text}`);
    return true;
  }
  const rows = versions.map(
    ({ usn, title, updated }) =>
      html`<p><a href="?guid=${note.guid}&amp;version=${usn}">${when(updated)}</a><br>${title}</p>`,
  );
  const none = html`<p>There is no earlier version yet.</p>`;
  sendPage(res, note.title, html`${rows.length ? rows.reverse() : none}`);
  return true;
}
