/** Decides whether a request may come in and how much it may bring, before any of it is looked at. */
import type { IncomingMessage } from 'node:http';
import { COMMANDS_PATH, FILES_PATH } from '../protocol/commands';
import { Reader } from '../protocol/thrift/codec';
import { HttpFailure } from './failures';
import type { Service } from './service';
import { guestDesk } from './sharing/shares';
import { tokenOf } from './signIn/tokens';

/** For forms, sign-ins and reports. Without an account, more is never needed. */
const MAX_STRANGER_BYTES = 64 * 1024;
const MB = 1024 * 1024;
/** Nobody else is served while a request is read, so only those with files or whole texts may be long. */
const LONG: ReadonlyMap<string, number> = new Map([
  ['/utility/upload', 64 * MB],
  [FILES_PATH, 64 * MB],
  ['/cardagain', 64 * MB],
  ['/notestore createNote', 64 * MB],
  ['/notestore updateNote', 64 * MB],
  ['/utility updateNoteIfUsnMatches', 64 * MB],
  ['/utility fileSupportTicket', 16 * MB],
  [`${COMMANDS_PATH} templateCreate`, 16 * MB],
  [`${COMMANDS_PATH} taskImportIntoNote`, 16 * MB],
]);
/** How many bytes a call or command with this name may have. */
export const mostBytes = (path: string, name: string): number =>
  LONG.get(path) ?? LONG.get(`${path} ${name}`) ?? MB;
/** Calls carry their token in the body, near its beginning. */
const TOKEN = /S=\w+:[\w=:]+/;

function isKnown(service: Service, token: string): boolean {
  try {
    return guestDesk(service, token) !== null || Boolean(service.accounts.session(token));
  } catch {
    return false;
  }
}

/** Whether a page of another origin has sent the request, possibly with this browser's cookie (CSRF). */
export function isFromElsewhere({ headers }: IncomingMessage): boolean {
  const site = headers['sec-fetch-site'];
  if (site !== undefined) return site !== 'same-origin' && site !== 'none';
  const { origin, host } = headers;
  return origin !== undefined && (!URL.canParse(origin) || new URL(origin).host !== host);
}

/** The name of the call, or of the first command, stands at the beginning. */
function nameIn(begin: Buffer, path: string): string {
  if (path === COMMANDS_PATH) return /"name":"(\w+)"/.exec(begin.toString('latin1'))?.[1] ?? '';
  try {
    return new Reader(begin).message().name;
  } catch {
    return '';
  }
}

export async function readBody(service: Service, req: IncomingMessage, path: string): Promise<Uint8Array> {
  const parts: Buffer[] = [];
  let size = 0;
  let most = MAX_STRANGER_BYTES;
  for await (const part of req as AsyncIterable<Buffer>) {
    size += part.length;
    parts.push(part);
    if (size > most && most === MAX_STRANGER_BYTES) {
      const begin = Buffer.concat(parts).subarray(0, MAX_STRANGER_BYTES);
      const isMember = [tokenOf(req), TOKEN.exec(begin.toString('latin1'))?.[0] ?? ''].some((token) =>
        isKnown(service, token),
      );
      if (isMember) most = mostBytes(path, nameIn(begin, path));
    }
    if (size > most) throw new HttpFailure(413, { connection: 'close' });
  }
  return Buffer.concat(parts);
}
