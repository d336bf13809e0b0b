/** Reads foreign pages for people whose browsers may not. It never reads from the network that the service is in (SSRF). */
import { lookup } from 'node:dns';
import type { IncomingMessage } from 'node:http';
import { request as plain } from 'node:http';
import { request as secure } from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import { networkInterfaces } from 'node:os';
import { headOf, LONGEST_HEAD, type PageHead } from './pageHead';

const LONGEST_MS = 15_000;
const MOST_BYTES = 10 * 1024 * 1024;
const MOST_REDIRECTS = 5;

const inner = new BlockList();
for (const range of [
  '0.0.0.0/8 10.0.0.0/8 100.64.0.0/10 127.0.0.0/8 169.254.0.0/16 172.16.0.0/12 192.0.0.0/24 192.0.2.0/24',
  '192.88.99.0/24 192.168.0.0/16 198.18.0.0/15 198.51.100.0/24 203.0.113.0/24 224.0.0.0/4 240.0.0.0/4',
]
  .join(' ')
  .split(' ')) {
  const [net, bits] = range.split('/');
  inner.addSubnet(net!, Number(bits));
}
// These contain addresses of the other kind, or are reserved for examples.
for (const [net, bits] of [
  ['2001::', 23],
  ['2001:db8::', 32],
  ['2002::', 16],
  ['3fff::', 20],
] as const)
  inner.addSubnet(net, bits, 'ipv6');
const outer = new BlockList();
outer.addSubnet('2000::', 3, 'ipv6');

/** Whether the address is in a network of this machine. A firewall may keep strangers out of it, but not this machine. */
function isBesideUs(address: string, family: 'ipv4' | 'ipv6'): boolean {
  const own = new BlockList();
  for (const { cidr, family: kind } of Object.values(networkInterfaces()).flatMap((all) => all ?? [])) {
    const [net, bits] = cidr?.split('/') ?? [];
    if (net && Number(bits)) own.addSubnet(net, Number(bits), kind === 'IPv6' ? 'ipv6' : 'ipv4');
  }
  return own.check(address, family);
}
/** Whether the address is one of the public internet, and in none of the networks that this machine is in. */
export function isPublic(address: string): boolean {
  const kind = isIP(address);
  if (!kind) return false;
  const family = kind === 6 ? 'ipv6' : 'ipv4';
  if (kind === 6 && !outer.check(address, family)) return false;
  return !inner.check(address, family) && !isBesideUs(address, family);
}

/** The page can't be read, and the caller may be told why. */
class PageRefusal extends Error {}

interface Read {
  /** The address after all redirects. */
  address: string;
  type: string;
}
export interface WebPage extends Read {
  text: string;
}
export interface WebFile extends Read {
  bytes: Buffer;
}

const kinds = {
  page: {
    accept: 'text/html,application/xhtml+xml,text/*;q=0.8',
    types: /^(text\/|application\/xhtml\+xml)/i,
  },
  // Drawings may hold scripts.
  picture: { accept: 'image/*', types: /^image\/(?!svg)/i },
};

function ask(
  url: URL,
  accept: string,
  signal: AbortSignal,
  isAllowed: typeof isPublic,
): Promise<IncomingMessage> {
  const host = url.hostname.replace(/^\[|\]$/g, '');
  // An address isn't looked up, so `checked` never sees it.
  if (isIP(host) && !isAllowed(host)) throw new PageRefusal('Not a public address');
  // Connect to the address that was checked: a second lookup could return another.
  const checked: LookupFunction = (name, options, done) =>
    lookup(name, { ...options, all: true }, (error, found) => {
      if (error) return done(error, '');
      if (!found.length || !found.every(({ address }) => isAllowed(address)))
        return done(new PageRefusal('Not a public address'), '');
      if (options.all) done(null, found);
      else done(null, found[0]!.address, found[0]!.family);
    });
  return new Promise((answer, fail) => {
    const headers = {
      Accept: accept,
      'Accept-Encoding': 'identity',
      'User-Agent': 'Mozilla/5.0 (Windows NT 6.1; Win64; x64; rv:47.0) Gecko/20100101 Firefox/47.0',
    };
    const options = { headers, signal, lookup: checked, agent: false } as const;
    (url.protocol === 'https:' ? secure : plain)(url, options, answer).on('error', fail).end();
  });
}

/** Stops after about `most` bytes, if given. */
async function bytesOf(response: IncomingMessage, most = Number.POSITIVE_INFINITY): Promise<Buffer> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of response as AsyncIterable<Buffer>) {
    size += part.length;
    if (size > MOST_BYTES) throw new PageRefusal('Too large');
    parts.push(part);
    if (size >= most) break;
  }
  return Buffer.concat(parts);
}

function textOf(bytes: Buffer, type: string): string {
  const named = /charset\s*=\s*["']?([\w-]+)/i;
  const charset = (named.exec(type) ?? named.exec(bytes.toString('latin1', 0, 1024)))?.[1];
  try {
    return new TextDecoder(charset).decode(bytes);
  } catch {
    // The page names an encoding that doesn't exist.
    return new TextDecoder().decode(bytes);
  }
}

async function read(
  address: string,
  kind: keyof typeof kinds,
  isAllowed: typeof isPublic,
  most?: number,
): Promise<WebFile> {
  const { accept, types } = kinds[kind];
  const signal = AbortSignal.timeout(LONGEST_MS);
  let next = address;
  for (let step = 0; step <= MOST_REDIRECTS; step++) {
    const url = URL.canParse(next) ? new URL(next) : null;
    if (!url || !/^https?:$/.test(url.protocol)) throw new PageRefusal('Not a web address');
    url.username = '';
    url.password = '';
    const response = await ask(url, accept, signal, isAllowed);
    const { statusCode = 0, headers } = response;
    try {
      if (statusCode >= 300 && statusCode < 400 && headers.location) {
        next = URL.canParse(headers.location, url.href) ? new URL(headers.location, url).href : '';
        continue;
      }
      const type = headers['content-type'] ?? '';
      if (statusCode !== 200) throw new PageRefusal(`The page answers ${statusCode}`);
      if (!types.test(type)) throw new PageRefusal(`Not a ${kind}`);
      if ((headers['content-encoding'] ?? 'identity') !== 'identity') throw new PageRefusal('Packed');
      return { address: url.href, type, bytes: await bytesOf(response, most) };
    } finally {
      response.destroy();
    }
  }
  throw new PageRefusal('Too many redirects');
}

export async function readPage(address: string, isAllowed = isPublic): Promise<WebPage> {
  const { bytes, ...page } = await read(address, 'page', isAllowed);
  return { ...page, text: textOf(bytes, page.type) };
}
/** What the page says of itself before its text. */
export async function readHead(address: string, isAllowed = isPublic): Promise<PageHead> {
  const { bytes, type, address: at } = await read(address, 'page', isAllowed, LONGEST_HEAD);
  return headOf(textOf(bytes, type), at);
}
export const readPicture = (address: string, isAllowed = isPublic): Promise<WebFile> =>
  read(address, 'picture', isAllowed);

/** An object, so that tests need no other site. */
export const webPages = { readPage, readHead, readPicture };
