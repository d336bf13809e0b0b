/** Requests for help. They may bring long logs, so each is a file for whoever runs the service. */
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Service } from '../service';
import type { UserRecord } from './accounts';

const MOST_KEPT = 50;

export function keepTicket({ dataDir, now, newKey }: Service, { email }: UserRecord, ticket: object): void {
  const folder = join(dataDir, 'support');
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  // Their names begin with the time.
  const oldest = readdirSync(folder)
    .sort()
    .slice(0, 1 - MOST_KEPT);
  for (const name of oldest) rmSync(join(folder, name));
  const path = join(folder, `${now()}-${newKey()}.json`);
  try {
    writeFileSync(path, JSON.stringify({ from: email, ...ticket }), { mode: 0o600 });
  } catch (error) {
    rmSync(path, { force: true });
    throw error;
  }
  console.log(`${email} asks for help: ${path}`);
}
