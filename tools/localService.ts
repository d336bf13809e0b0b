/** The note service that runs beside the app, with its demo accounts. */
import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { Service } from '../noteservice';
import { colleagueAccount, demoAccount, secondAccount, seedDemo } from '../noteservice/demo';
import { deployment, SERVICE_MOUNT } from '../protocol/deployment';
import { claim } from './claim';

export interface LocalService {
  service: Service;
  /** What the page is told at its start. */
  config: Record<string, unknown>;
  /** The lines that tell people how to get in. */
  welcome(url: string): string;
}

/** The app's key to the service, made once for each data folder unless it is given. */
function consumer(dataDir: string): { consumerKey: string; consumerSecret: string } {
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

/** The small collector beside the service, for people who want to see what the app would report. */
function telemetry(): Record<string, unknown> {
  if (process.env.TELEMETRY !== '1') return {};
  const host = `https://telemetry.${deployment.serviceHost}`;
  return {
    cecConfig: { host, key: 'local', secret: 'local' },
    measurementConfig: { url: host, key: 'local' },
    metricsConfig: { host, clientToken: 'local' },
  };
}

const accounts = [
  [demoAccount, 'hundreds of notes, works at a library'],
  [secondAccount, 'a friend'],
  [colleagueAccount, 'a colleague at the library'],
] as const;

export async function localService(): Promise<LocalService> {
  const dataDir = resolve(process.env.DATA_DIR ?? '.data');
  mkdirSync(dataDir, { recursive: true });
  if (!(await claim(dataDir))) {
    console.error(
      `Quilldex is already running with the data in ${dataDir}: end it first, or name another folder in DATA_DIR.`,
    );
    process.exit(1);
  }
  const service = new Service({ dataDir, isControlled: process.env.NOTE_SERVICE_CONTROL === '1' });
  seedDemo(service);
  return {
    service,
    config: { ...consumer(dataDir), buildType: process.env.BUILD_TYPE ?? 'AppStore', ...telemetry() },
    welcome: (url) =>
      `Address: ${url}
Sign in as
${accounts.map(([{ email, password }, who]) => `  ${email}, password ${password} (${who})`).join('\n')}
Mail that the service would send: ${url}${SERVICE_MOUNT}/mail`,
  };
}
