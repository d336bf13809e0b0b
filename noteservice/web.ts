/** What the service offers besides its stores: sign-up, files, public notes and a few plain pages. */
import type { IncomingMessage } from 'node:http';
import { deployment } from '../protocol/deployment';
import {
  faultIn,
  mend,
  NoteStore,
  QDRSNotFoundException,
  QDRSSystemException,
  QDRSUserException,
  ResourceAttributes,
} from '../protocol/service';
import { isImage } from '../qdml';
import { isPassword } from './accounts/accounts';
import { nextFirstRun } from './accounts/experiments';
import { commandService } from './commands/commands';
import { control } from './control';
import type { Desk } from './desk';
import { badData, HttpFailure, readable } from './failures';
import { templateFile } from './features/templates/files';
import { fileType } from './files';
import { firstNotebookName } from './library/firstNotebook';
import { mailLink } from './mail/letters';
import { isEmail } from './mail/mailAddress';
import { helpPage } from './pages/helpPages';
import { type Html, html } from './pages/html';
import { notePages } from './pages/notePages';
import { sendAppPage, sendFile } from './pages/pages';
import type { Service } from './service';
import { sharedNoteOfFile } from './sharing/shares';
import { identityOf } from './signIn/identities';
import { mailResetLink, personInForm } from './signIn/passwordReset';
import type { Reply } from './signIn/platform';
import { type PageRequest, signInPages } from './signIn/signInPages';
import { tokenOf } from './signIn/tokens';

/**
 * Both privacy addresses in `PAGES` show this one text, so a change here reaches both.
 */
const PRIVACY = html`<p>This service runs on a machine of your own or of somebody you know, not on the internet at large. Your notes and files are kept in a folder of that machine, as they are, and whoever runs it can read them.</p>
<p>Passwords and sign-ins are kept only in a form that can’t be turned back. Nothing is sold or passed on, and others see only what you share or publish yourself.</p>
<p>To have your account removed, ask whoever runs the service.</p>`;
const FEEDBACK = html`<p>This service runs on somebody’s own machine and collects no answers. Tell whoever runs it what you think.</p>`;
/**
 * Looked up by the exact path, so a trailing slash finds nothing here and the request goes on to
 * the later branches.
 */
const PAGES: Record<string, [title: string, text: Html]> = {
  '/legal/terms-of-service': [
    'Terms of Service',
    html`<p>This service is made for trying and testing. It comes as it is, without a promise that it is always there or that nothing is ever lost: keep a copy of what matters to you.</p>
<p>What you write stays yours. Whoever runs the service may set rules for it and end accounts.</p>`,
  ],
  '/privacy': ['Privacy', PRIVACY],
  '/privacy/policy': ['Privacy Policy', PRIVACY],
};

/**
 * Tries one branch after another and stops at the first that takes the request; the order decides
 * who wins. True means that the request has been taken, so the caller must not write to the
 * response again. False means that no branch wanted it and this function has written nothing.
 * Failures such as the 404 for a missing picture are thrown, and the caller has to turn them into
 * a response.
 */
export async function webPages(service: Service, request: PageRequest): Promise<boolean> {
  const { req, res, url, path, body } = request;
  // Ends the response and returns true, so that a branch can answer and leave in one statement. It
  // may run once per request, since headers can't be written again after they are sent.
  const json = (value: unknown, status = 200) => {
    res.writeHead(status, { 'content-type': 'application/json' });
    res.end(JSON.stringify(value));
    return true;
  };
  const show = (title: string, text: Html) => {
    sendAppPage(res, title, text);
    return true;
  };
  // The service's own replies carry status and value together. `body` is renamed because that name
  // already holds the bytes of the request.
  const reply = ({ status, body: value }: Reply) => json(value, status);
  // A function, so that the body is decoded just in the branches that expect a form; for an upload
  // the same bytes are a file.
  const form = () => new URLSearchParams(new TextDecoder().decode(body));

  // Three outcomes: nothing means that the path is no command, a result with `file` is sent as
  // plain bytes, and anything else is a reply with a status. Commands come first and so take
  // precedence over all paths below.
  const command = await commandService(service, req, url, path, body);
  if (command && 'file' in command) return sendFile(res, command.file, 'application/octet-stream');
  if (command) return reply(command);
  const { platform } = service;
  if (path === '/.well-known/openid-configuration') return json(platform.configuration());
  if (path === '/oxauth/restv1/userinfo') return reply(platform.userInfo(req));
  if (req.method === 'POST')
    switch (path) {
      case '/oxauth/restv1/token':
        return reply(await service.steered('token', null, () => platform.token(form())));
      case '/oxauth/restv1/revoke':
        return reply(platform.revoke(form()));
      case '/ForgotPasswordJSON.action': {
        const name = await personInForm(req, body);
        if (name === null) return json(refused('forgotPasswordAction.email.required'));
        // Answer before looking for the account, so that the time it takes doesn't tell whether there is one.
        json({ success: true });
        // The response has already ended here, so whatever this finds can't change the answer. For
        // the same reason the branch returns true itself instead of calling `json` again.
        mailResetLink(service, name);
        return true;
      }
      // A refused sign-up has status 200 too; the client has to look at `success`.
      case '/CreateUserJSON.action':
        return json(signUp(service, form(), req.headers['accept-language']));
      case '/utility/upload':
        return json(await upload(service, req, url, body));
    }
  // A POST whose path matched no case above arrives here as well, so these pages see both methods.
  if (signInPages(service, request)) return true;
  if (notePages({ service, req, res, query: url.searchParams, form: null }, path)) return true;
  const known = PAGES[path];
  if (known) return show(...known);
  // Gives the address at the other end of the socket, which is that of a proxy if one stands
  // between. It differs from caller to caller, hence `no-store`.
  if (path === '/outsideAddress') {
    res.writeHead(200, { 'content-type': 'text/plain', 'cache-control': 'no-store' });
    res.end(req.socket.remoteAddress);
    return true;
  }
  const help = helpPage(path);
  if (help) return show(...help);
  if (path.startsWith('/jfe/form/')) return show('Feedback', FEEDBACK);
  if (/^\/qdclients\/(mobile|desktop)\/features_rollout\.json$/.test(path))
    return json([{ host_name: `https://${deployment.serviceHost}`, siwg_percentage: 0, siwa_enabled: true }]);
  if (path === '/sync/v1/available')
    return json(await service.steered('available', null, () => ({ available: true })));

  // For `/share/abc/res/f1.png` the place is `share/abc/`, the kind `res` and the guid `f1`: the
  // pattern has no end mark, so a file extension is ignored. For `/res/f1` the place is missing
  // and becomes an empty string.
  const asked = /^\/(business\/dispatch\/|share\/[\w-]+\/)?(res|thm\/note)\/([\w-]+)/.exec(path);
  if (asked && req.method === 'GET') {
    const [, place = '', kind, guid = ''] = asked;
    const token = tokenOf(req);
    // Templates' files are looked up first, with the desk of the token alone and regardless of the
    // place. For `thm/note` this is simply false.
    const kept = kind === 'res' && templateFile(service, service.desk(token).actor, guid);
    if (kept) return sendFile(res, service.files.read(kept.hash), kept.mime);
    // For `res` the guid names a file, for `thm/note` a note. A thumbnail is the note's first
    // active image, sent in full size; a note without one gives undefined, which becomes the 404
    // below.
    const fileAt = (desk: Desk) =>
      kind === 'res'
        ? desk.resource(guid)
        : desk
            .note(guid)
            .resources.map((one) => desk.library.resource(one))
            .find(({ active, mime }) => active && isImage(mime));
    const desk = service.deskAt(token, place);
    // Addresses of files in a singly shared note don't contain the place.
    const shared = place ? null : sharedNoteOfFile(service, desk.actor.id, guid);
    const resource = fileAt(shared ?? desk);
    if (!resource) throw new HttpFailure(404);
    return sendFile(res, service.files.read(resource.hash), resource.mime);
  }
  // These paths exist just when the service is controlled. They are asked last, so they can't take
  // a path from the branches above.
  if (service.isControlled && req.method === 'POST') {
    const done = control(service, path, body);
    if (done) return json(done);
  }
  return false;
}

const refused = (...codes: string[]) => ({ success: false, errors: codes.map((code) => ({ code })) });
/**
 * Signs up either by an `openIdPayload` or by address and password. With a payload the address
 * comes from the identity, the form's own fields are ignored, and the first obstacle is the one
 * reported. Without it the faults are collected, so a bad address and a bad password come back as
 * two codes in one answer.
 */
function signUp(service: Service, form: URLSearchParams, acceptLanguage?: string): unknown {
  const payload = form.get('openIdPayload');
  if (payload) {
    const identity = identityOf(service, payload);
    if (!identity) return refused('openid.conflict');
    const { name, email } = identity;
    if (service.accounts.byIdentity(name)) return refused('openid.already.associated');
    if (service.accounts.find(email)) return refused('openid.associate');
    return begin(service, { email, password: null, identities: [name] }, acceptLanguage);
  }
  // The address is trimmed but the password isn't, since spaces may belong to it. Missing fields
  // become empty strings and go through the same checks.
  const email = (form.get('email') ?? '').trim();
  const password = form.get('password') ?? '';
  const errors: string[] = [];
  if (!isEmail(email)) errors.push('registrationAction.email.invalid');
  else if (service.accounts.find(email)) errors.push('registrationAction.email.conflict');
  if (!isPassword(password)) errors.push('validation.minlength.valueTooShort');
  if (errors.length) return refused(...errors);
  return begin(service, { email, password }, acceptLanguage);
}
/** The first language that the browser names, with its script and country alone: any system can order and write by it. */
const FIRST_LANGUAGE = /^[a-z]{2,3}(-[a-z]{4})?(-([a-z]{2}|\d{3}))?(?![a-z\d])/i;
/**
 * Both ways of signing up end here, after their checks. The account comes first because the
 * library needs its id.
 */
function begin(
  service: Service,
  given: Parameters<Service['accounts']['create']>[0],
  acceptLanguage?: string,
): unknown {
  // `de-CH,de;q=0.9` gives `de-CH`. A missing header or `*` gives undefined, so no language is
  // set. These fields follow the spread and thus win over equal ones in `given`.
  const user = service.accounts.create({
    ...given,
    preferredLanguage: FIRST_LANGUAGE.exec(acceptLanguage ?? '')?.[0],
    isUnconfirmed: true,
    firstRun: nextFirstRun(service),
  });
  service.library(user.id, firstNotebookName(acceptLanguage));
  mailLink(service, 'address', user);
  return { success: true };
}

/**
 * Holds the entries to the same rules as `setResourceApplicationDataEntry` does for a single one.
 * One bad entry, such as `{"a": 1}`, refuses the whole map, while the text `null` counts as an
 * empty map.
 */
function applicationData(text: string): Record<string, string> {
  const data = readable(() => JSON.parse(text) as Record<string, string>);
  const type = { struct: NoteStore.setResourceApplicationDataEntry.args };
  for (const [key, value] of Object.entries(data ?? {}))
    if (typeof value !== 'string' || faultIn(type, { key, value }))
      throw badData('ResourceAttributes.applicationData');
  return data ?? {};
}

/** The fields are in the address, the file is the body. */
async function upload(service: Service, req: IncomingMessage, url: URL, body: Uint8Array): Promise<unknown> {
  const field = (name: string) => url.searchParams.get(name) ?? undefined;
  try {
    return await service.steered('upload', null, () => {
      const desk = service.desk(service.accounts.tokenForCalls(tokenOf(req)));
      // Not its text: somebody may have moved the note to the trash, from which the text with this file brings it back.
      desk.note(field('noteID'), 'canUpdateMetadata');
      // `mend` changes this object in place. What is undefined afterwards is filtered out in
      // `given`, so no attribute is passed on without a value.
      const attributes = { fileName: field('fileName'), sourceURL: field('sourceURL') };
      // Repair odd attributes: a file must not be lost because of its name.
      mend({ struct: ResourceAttributes }, attributes);
      const seed = field('seed');
      const given = {
        noteGuid: field('noteID') ?? '',
        ...(seed !== undefined && { seed }),
        data: body,
        mime: fileType(field('mime')),
        attributes: Object.fromEntries(Object.entries(attributes).filter(([, value]) => value !== undefined)),
        appData: applicationData(field('applicationDataFullMap') ?? '{}'),
      };
      const resource = desk.library.commit(() => {
        const added = desk.library.addResource(given, desk.seedUser, desk.actor.id);
        // The check is optional: a missing or empty `hash` skips it. This `HttpFailure` is none of
        // the three kinds caught below, so it leaves `upload` as an exception instead of an `err`
        // answer.
        if (field('hash') && field('hash') !== added.hash)
          throw new HttpFailure(400, {}, 'The file is not the one that was announced');
        // Only now, since a refused file must leave nothing on the disk.
        service.files.write(body);
        return added;
      });
      return { data: { guid: resource.guid, updateSequenceNum: resource.usn, hash: resource.hash } };
    });
  } catch (error) {
    // The protocol's exceptions become ordinary values, which `webPages` sends with status 200.
    // The client tells them from success by `err` in place of `data`, and `masterType` says which
    // fields to expect.
    if (error instanceof QDRSUserException)
      return {
        err: { masterType: 'QDRSUserException', errorCode: error.errorCode, parameter: error.parameter },
      };
    if (error instanceof QDRSSystemException)
      return {
        err: {
          masterType: 'QDRSSystemException',
          errorCode: error.errorCode,
          message: error.message,
          rateLimitDuration: error.rateLimitDuration,
        },
      };
    if (error instanceof QDRSNotFoundException)
      return { err: { masterType: 'QDRSNotFoundException', identifier: error.identifier, key: error.key } };
    throw error;
  }
}
