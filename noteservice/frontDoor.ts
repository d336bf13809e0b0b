/** Decides whether a request may come in and how much it may bring, before any of it is looked at. */
import type { IncomingMessage } from 'node:http';
import { HttpFailure } from './failures';
import type { Service } from './service';
import { guestDesk } from './shares';
import { tokenOf } from './tokens';

const MAX_BODY_BYTES = 64 * 1024 * 1024;
/** For forms, sign-ins and reports. Without an account, more is never needed. */
const MAX_STRANGER_BYTES = 64 * 1024;
/** Calls carry their token in the body, near its beginning. */
const TOKEN = /S=\w+:[\w=:]+/;

function isKnown(service: Service, token: string): boolean {
  try {
    return guestDesk(service, token) !== null || Boolean(service.accounts.session(token));
  } catch {
    return false;
  }
}

/** Whether a page of another origin has sent the request, possibly with this browser's cookie. */
export function isFromElsewhere({ headers }: IncomingMessage): boolean {
  const site = headers['sec-fetch-site'];
  if (site !== undefined) return site !== 'same-origin' && site !== 'none';
  const { origin, host } = headers;
  return origin !== undefined && (!URL.canParse(origin) || new URL(origin).host !== host);
}

export async function readBody(service: Service, req: IncomingMessage): Promise<Uint8Array> {
  const parts: Buffer[] = [];
  let size = 0;
  let most = isKnown(service, tokenOf(req)) ? MAX_BODY_BYTES : MAX_STRANGER_BYTES;
  for await (const part of req as AsyncIterable<Buffer>) {
    size += part.length;
    parts.push(part);
    if (size > most && most < MAX_BODY_BYTES) {
      const begin = Buffer.concat(parts).toString('latin1', 0, MAX_STRANGER_BYTES);
      if (isKnown(service, TOKEN.exec(begin)?.[0] ?? '')) most = MAX_BODY_BYTES;
    }
    if (size > most) throw new HttpFailure(413, { connection: 'close' });
  }
  return Buffer.concat(parts);
}
