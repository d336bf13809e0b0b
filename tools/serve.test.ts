/*
 * Tests the built server as a process of its own, judging it by its output, its exit code and the
 * files it leaves alone. `start` runs `dist/server/serve.js` on a free port with a given data
 * folder, so the build must exist beforehand. The first test starts several on one folder, a link
 * to it and a copy; the second listens on all interfaces.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, mkdtempSync, readdirSync, rmSync, statSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

/** Runs what `npm start` does, and resolves with what it says until it runs or has ended. */
function start(dataDir: string, host = '127.0.0.1'): Promise<{ child: ChildProcess; said: string }> {
  const env = { ...process.env, PORT: '0', DATA_DIR: dataDir, HOST: host };
  const child = spawn(process.execPath, [join('dist', 'server', 'serve.js')], { env });
  onTestFinished(() => void child.kill('SIGKILL'));
  let said = '';
  return new Promise((done) => {
    for (const stream of [child.stdout, child.stderr])
      stream.on('data', (data) => {
        said += data;
        // The server prints this line last, so the address and any notice about https are already
        // in `said`.
        if (said.includes('Ctrl-C')) done({ child, said });
      });
    // Unlike `exit`, `close` waits for the output streams, so a refusal is read in full.
    child.once('close', () => done({ child, said }));
  });
}

const newFolder = () => {
  const folder = mkdtempSync(join(tmpdir(), 'serve-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
};

test('a data folder belongs to one service until that ends, even if it is killed', async () => {
  const root = newFolder();
  const dataDir = join(root, 'data');
  const link = join(root, 'link');
  // The target is relative to the link's own folder, so this is the same data under another path.
  symlinkSync('data', link);
  const first = await start(dataDir);
  expect(first.said).toContain('Address');
  expect(first.said).not.toContain('https');
  const records = () => readdirSync(dataDir).map((name) => [name, statSync(join(dataDir, name)).mtimeMs]);
  const before = records();

  const second = await start(link);
  expect(second.said).toContain('Quilldex is already running with the data in');
  expect(second.child.exitCode).toBe(1);
  // Equal names and times show that the refused start wrote nothing.
  expect(records()).toEqual(before);
  const copy = join(root, 'copy');
  cpSync(dataDir, copy, { recursive: true });
  expect((await start(copy)).said).toContain('Address');

  // SIGKILL can't be caught, so the service has no chance to tidy up.
  first.child.kill('SIGKILL');
  await once(first.child, 'exit');
  expect((await start(dataDir)).said).toContain('Address');
});

test('who serves other devices hears that they need https', async () => {
  expect((await start(newFolder(), '0.0.0.0')).said).toContain('only over https');
});
