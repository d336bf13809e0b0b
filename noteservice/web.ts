/** What the service offers beside its stores: sign-up, files, public notes and a few plain pages. */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { QDRSNotFoundException, QDRSSystemException, QDRSUserException } from '../protocol/service';
import { DroppedConnection, HttpFailure } from './failures';
import type { NoteRecord, ResourceRecord } from './library';
import { type Service, tokenOf } from './service';

const escapeHtml = (text: string) =>
  text.replace(
    /[&<>"']/g,
    (c) => ({ '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' })[c]!,
  );
const page = (title: string, text: string) => `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)}</title><style>body{font:16px/1.5 system-ui,sans-serif;max-width:40em;margin:2em auto;padding:0 1em}</style></head>
<body><h1>${escapeHtml(title)}</h1>${text}</body></html>`;

const PAGES: Record<string, [title: string, text: string]> = {
  '/ForgotPasswordJSON.action': [
    'Reset your password',
    '<p>This local service sends no mail. Ask whoever runs it for a new password.</p>',
  ],
  '/TwoStepHelp.action': [
    'Two-step verification',
    '<p>Enter the code that your phone shows, or one of your backup codes.</p>',
  ],
  '/terms': ['Terms', '<p>This service runs on your own machine, and so do the terms.</p>'],
  '/privacy': ['Privacy', '<p>What you write stays on the machine that runs this service.</p>'],
  '/privacy/policy': ['Privacy policy', '<p>What you write stays on the machine that runs this service.</p>'],
};

export async function webPages(
  service: Service,
  req: IncomingMessage,
  res: ServerResponse,
  url: URL,
  path: string,
  body: Uint8Array,
): Promise<boolean> {
  const json = (value: unknown, status = 200) => {
    res.writeHead(status, { 'content-type': 'application/json' });
    res.end(JSON.stringify(value));
    return true;
  };
  const html = (title: string, text: string) => {
    res.writeHead(200, {
      'content-type': 'text/html; charset=utf-8',
      'content-security-policy': "default-src 'none'; style-src 'unsafe-inline'; img-src 'self'",
    });
    res.end(page(title, text));
    return true;
  };

  if (req.method === 'POST' && path === '/CreateUserJSON.action') return json(signUp(service, body));
  if (req.method === 'POST' && path === '/utility/upload') return json(upload(service, req, url, body));
  const known = PAGES[path];
  if (known) return html(...known);
  if (path === '/setAuthToken') return html('Signed in', '<p>You can go back to the app.</p>');
  if (path === '/sync/v1/available') return json({ available: true });

  const file = /^(?:\/business\/dispatch|\/share\/[\w-]+)?\/res\/([\w-]+)$/.exec(path);
  const thumbnail = /^(?:\/business\/dispatch|\/share\/[\w-]+)?\/thm\/note\/([\w-]+)/.exec(path);
  if (req.method === 'GET' && (file || thumbnail)) {
    const library = service.library(service.accounts.userOf(tokenOf(req)).id);
    const resource = file
      ? library.resource(file[1])
      : library
          .note(thumbnail![1])
          .resources.map((guid) => library.resource(guid))
          .find((r) => r.mime.startsWith('image/'));
    if (!resource) throw new HttpFailure(404);
    sendFile(service, res, resource);
    return true;
  }
  const shared = /^\/sh\/([\w-]+)\/(\w+)$/.exec(path);
  if (shared) {
    for (const { id } of service.accounts.all()) {
      const note = service.library(id).table<NoteRecord>('note').get(shared[1]!);
      if (note?.publicKey && note.publicKey === shared[2] && !note.deleted)
        return html(note.title, escapeHtml(note.content.replace(/<[^>]+>/g, ' ')));
    }
    throw new HttpFailure(404);
  }
  if (service.isControlled && path === '/control/edit' && req.method === 'POST') {
    const { email, guid, title, content } = JSON.parse(new TextDecoder().decode(body)) as Record<
      string,
      string
    >;
    const user = service.accounts.find(email ?? '');
    if (!user) throw new HttpFailure(404);
    return json({ usn: service.library(user.id).updateNote({ guid: guid!, title, content }).usn });
  }
  return false;
}

function sendFile(service: Service, res: ServerResponse, resource: ResourceRecord): void {
  // Whatever a note carries, the browser must not run it in this origin.
  res.writeHead(200, {
    'content-type': resource.mime,
    'content-security-policy': "default-src 'none'; sandbox",
    'x-content-type-options': 'nosniff',
    'content-disposition': 'attachment',
  });
  res.end(service.files.read(resource.hash));
}

function signUp(service: Service, body: Uint8Array): unknown {
  const form = new URLSearchParams(new TextDecoder().decode(body));
  const email = (form.get('email') ?? '').trim();
  const password = form.get('password') ?? '';
  const errors: { code: string }[] = [];
  if (!/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(email)) errors.push({ code: 'registrationAction.email.invalid' });
  else if (service.accounts.find(email)) errors.push({ code: 'registrationAction.email.conflict' });
  if (password.length < 6 || password.length > 64)
    errors.push({ code: 'validation.minlength.valueTooShort' });
  if (errors.length) return { success: false, errors };
  const user = service.accounts.create({ email, password });
  service.library(user.id);
  return { success: true };
}

/** The fields stand in the address, the file is the body. */
function upload(service: Service, req: IncomingMessage, url: URL, body: Uint8Array): unknown {
  const field = (name: string) => url.searchParams.get(name) ?? undefined;
  try {
    const misfortune = service.switches.take('upload', null);
    if (misfortune?.exception) throw misfortune.exception;
    if (misfortune?.status) throw new HttpFailure(misfortune.status, misfortune.headers);
    const library = service.library(service.accounts.userOf(tokenOf(req)).id);
    const hash = service.files.write(body);
    if (field('hash') && field('hash') !== hash) throw new HttpFailure(400);
    const fileName = field('fileName');
    const sourceURL = field('sourceURL');
    const seed = field('seed');
    const resource = library.addResource({
      noteGuid: field('noteID') ?? '',
      ...(seed !== undefined && { seed }),
      data: body,
      mime: field('mime') ?? 'application/octet-stream',
      attributes: {
        ...(fileName !== undefined && { fileName }),
        ...(sourceURL !== undefined && { sourceURL }),
      },
      appData: JSON.parse(field('applicationDataFullMap') ?? '{}') as Record<string, string>,
    });
    if (misfortune?.drop === 'after') throw new DroppedConnection();
    return { data: { guid: resource.guid, updateSequenceNum: resource.usn, hash } };
  } catch (error) {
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
