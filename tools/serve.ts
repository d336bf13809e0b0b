/** What `npm start` runs: the app and the local note service. */
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Service } from '../noteservice';
import { demoAccount, seedDemo } from '../noteservice/demo';
import { startServer } from './server';

const root = resolve(dirname(fileURLToPath(import.meta.url)), '..', '..');
const dataDir = resolve(process.env.DATA_DIR ?? join(root, '.data'));
mkdirSync(dataDir, { recursive: true });

/** The app's key to the service, made once for each data folder unless it is given. */
function consumer(): { consumerKey: string; consumerSecret: string } {
  const path = join(dataDir, 'consumer.json');
  if (!existsSync(path)) {
    const made = { consumerKey: 'quilldex-web', consumerSecret: randomBytes(16).toString('hex') };
    writeFileSync(path, JSON.stringify(made), { mode: 0o600 });
  }
  const kept = JSON.parse(readFileSync(path, 'utf8')) as { consumerKey: string; consumerSecret: string };
  return {
    consumerKey: process.env.CONSUMER_KEY ?? kept.consumerKey,
    consumerSecret: process.env.CONSUMER_SECRET ?? kept.consumerSecret,
  };
}

const { TLS_CERT: cert, TLS_KEY: key } = process.env;
const service = new Service({ dataDir, isControlled: process.env.NOTE_SERVICE_CONTROL === '1' });
seedDemo(service);
try {
  const { url, close } = await startServer({
    folder: join(root, 'dist', 'app'),
    port: Number(process.env.PORT ?? 8080),
    hostname: process.env.HOST ?? '127.0.0.1',
    service: service.handle,
    config: { ...consumer(), buildType: process.env.BUILD_TYPE ?? 'AppStore' },
    tls: cert && key ? { cert, key } : undefined,
  });
  console.log(
    `\nQuilldex is running.\nAddress: ${url}\nE-mail: ${demoAccount.email}\nPassword: ${demoAccount.password}\n`,
  );
  console.log('Ctrl-C ends it; what you write is kept.');
  for (const signal of ['SIGINT', 'SIGTERM'] as const)
    process.on(signal, () => void close().then(() => process.exit(0)));
} catch (error) {
  const isTaken = (error as { code?: string }).code === 'EADDRINUSE';
  console.error(isTaken ? `Port ${process.env.PORT ?? 8080} is taken: name another one in PORT.` : error);
  process.exit(1);
}
