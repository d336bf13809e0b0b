// How long a newcomer waits: clones this repository, types `npm start` and looks at the first page.
import { execFileSync, spawn } from 'node:child_process';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { chromium } from 'playwright-core';

const folder = mkdtempSync(join(tmpdir(), 'fresh-'));
execFileSync('git', ['clone', '-q', process.cwd(), folder]);
/**
 * The clock starts once the clone is there, so both figures cover `npm start` and the page, not
 * the copying.
 */
const start = Date.now();
const seconds = () => `${((Date.now() - start) / 1000).toFixed(1)} s`;
/**
 * `detached` gives npm a process group of its own, which the negative pid needs later to reach
 * npm's children too.
 */
const app = spawn('npm', ['start'], {
  cwd: folder,
  env: { ...process.env, PORT: '0', DATA_DIR: join(folder, '.data') },
  stdio: ['ignore', 'pipe', 'inherit'],
  detached: true,
});
/**
 * Output comes in pieces that can end anywhere, so they are joined and the whole text is searched
 * after each one.
 */
let said = '';
const address = await new Promise((found) =>
  app.stdout.on('data', (data) => {
    said += data;
    const [, url] = /^Address: (\S+)/m.exec(said) ?? [];
    if (url) found(url);
  }),
);
console.log(`${said.trim()}\n\nserving after ${seconds()}`);
const onPath = process.env.PATH.split(delimiter).map((dir) => join(dir, 'chromium'));
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? onPath.find(existsSync) });
const page = await browser.newPage({ viewport: { width: 390, height: 844 } });
await page.goto(address);
await page.getByPlaceholder('Email').waitFor();
console.log(`drawn after ${seconds()}`);
await browser.close();
// As Ctrl-C does: all of it ends, not npm alone.
process.kill(-app.pid, 'SIGTERM');
// The app keeps its data inside the folder, so the folder goes only after the app has ended.
await new Promise((done) => app.on('close', done));
rmSync(folder, { recursive: true, force: true });
