/** Serves the built app and the local note service from one process on one port. */
import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import { createServer as createHttpServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import { extname, join, normalize } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { brotliCompressSync, constants } from 'node:zlib';
import { SERVICE_MOUNT } from '../protocol/deployment';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
};
const COMPRESSED = new Set(['.html', '.js', '.css', '.json', '.webmanifest', '.svg', '.wasm']);

export type Handler = (req: IncomingMessage, res: ServerResponse) => void | Promise<void>;
interface ServerOptions {
  folder: string;
  /** Paths of files that aren't served. */
  lacks?: string[];
  /** Compression isn't worth its time if the browser is on the same machine. */
  isCompressed?: boolean;
  port: number;
  hostname?: string;
  service: Handler;
  /** What the page is told at its start; nothing of it is in the bundle. */
  config: Record<string, unknown>;
  tls?: { cert: string; key: string } | undefined;
}

/** Null for an address that no browser would ask for. */
function pathOf(url = '/'): string | null {
  try {
    return decodeURIComponent(new URL(url, 'http://x').pathname);
  } catch {
    return null;
  }
}

const SILENCE_MS = 120_000;
/** Compressed files. They are kept when a server ends, since measurements start one after another. */
const compressed = new Map<string, { data: Buffer; time: number }>();

export function startServer({
  folder,
  lacks = [],
  isCompressed = true,
  port,
  hostname = '127.0.0.1',
  service,
  config,
  tls,
}: ServerOptions): Promise<{ url: string; close(): Promise<void> }> {
  const answer = async (req: IncomingMessage, res: ServerResponse): Promise<void> => {
    const path = pathOf(req.url);
    if (path === null) {
      res.writeHead(400).end();
      return;
    }
    if (path === SERVICE_MOUNT || path.startsWith(`${SERVICE_MOUNT}/`)) {
      req.url = (req.url ?? '').slice(SERVICE_MOUNT.length) || '/';
      return service(req, res);
    }
    res.setHeader('x-content-type-options', 'nosniff');
    res.setHeader('referrer-policy', 'no-referrer');
    // Keeps other pages from showing the app in a frame, and so leading people to press what they don't see (clickjacking).
    res.setHeader('content-security-policy', "frame-ancestors 'self'");
    if (path === '/config.json') {
      res.writeHead(200, { 'content-type': TYPES['.json'], 'cache-control': 'no-store' });
      res.end(JSON.stringify(config));
      return;
    }
    let file = join(folder, normalize(path));
    if (
      lacks.includes(path) ||
      !file.startsWith(folder) ||
      !existsSync(file) ||
      statSync(file).isDirectory()
    ) {
      if (extname(path)) {
        res.writeHead(404).end();
        return;
      }
      file = join(folder, 'index.html');
    }
    const extension = extname(file);
    res.setHeader('content-type', TYPES[extension] ?? 'application/octet-stream');
    // Names of files in this folder contain a hash of their content.
    res.setHeader(
      'cache-control',
      path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
    );
    if (isCompressed && COMPRESSED.has(extension) && /\bbr\b/.test(String(req.headers['accept-encoding']))) {
      const time = statSync(file).mtimeMs;
      let kept = compressed.get(file);
      if (kept?.time !== time) {
        const params = { [constants.BROTLI_PARAM_QUALITY]: 5 };
        kept = { data: brotliCompressSync(readFileSync(file), { params }), time };
        compressed.set(file, kept);
      }
      res.writeHead(200, { 'content-encoding': 'br', vary: 'accept-encoding' }).end(kept.data);
      return;
    }
    res.writeHead(200);
    // Also closes the file when the browser leaves, and fails here when it can't be read.
    await pipeline(createReadStream(file), res);
  };
  const listener = (req: IncomingMessage, res: ServerResponse) => {
    answer(req, res).catch((error) => {
      // The browser has gone.
      if (error.code !== 'ERR_STREAM_PREMATURE_CLOSE') console.error('A request failed', error);
      if (!res.headersSent) res.writeHead(500);
      res.end();
    });
  };
  const server = tls
    ? createHttpsServer({ cert: readFileSync(tls.cert), key: readFileSync(tls.key) }, listener)
    : createHttpServer(listener);
  // A large file may take very long on a slow network. A call only ends when nothing arrives any more.
  server.requestTimeout = 0;
  server.setTimeout(SILENCE_MS);
  return new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, hostname, () => {
      const address = server.address();
      const actual = typeof address === 'object' && address ? address.port : port;
      const shown = hostname === '127.0.0.1' || hostname === '0.0.0.0' ? 'localhost' : hostname;
      resolve({
        url: `${tls ? 'https' : 'http'}://${shown}:${actual}`,
        close: () =>
          new Promise((done) => {
            server.close(() => done());
            server.closeAllConnections();
          }),
      });
    });
  });
}
