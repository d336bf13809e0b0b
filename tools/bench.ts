/**
 * Measures what people wait for, with 50,000 notes in a real browser. `npm run bench` writes the results to
 * `docs/figures.md`, beside our targets and the times of other stores. `npm run bench -- 5000` is a quick check that writes
 * nothing; a word names the one part to measure (`tools/run.mjs` has them all). `--json` prints one object a line.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { sleep } from '../core/promises';
import { Service } from '../noteservice';
import { type BenchData, benchUser, fillAccount } from './benchAccount';
import { APP_NOTES, measureApp, SLOWDOWN } from './benchApp';
import { openBrowser } from './benchBrowser';
import { measureDevices } from './benchDevices';
import { measureSearch, reportSearch } from './benchSearch';
import { measureTyping, reportTyping } from './benchTyping';
import { lines, type Results, report, reportApp } from './figures';
import { startServer } from './server';

type Figures = Record<string, unknown>;

const FULL = 50_000;
/** A browser is busy with itself for this long after its launch, and slows pages down by a third. */
const BROWSER_START_MS = 1000;
const isJson = process.argv.includes('--json');
const args = process.argv.slice(2).filter((argument) => argument !== '--json');
const given = Number(args.find((argument) => Number(argument)) ?? FULL);
const only = args.find((argument) => !Number(argument));
const folder = mkdtempSync(join(tmpdir(), 'bench-'));

let version = '';
class Browser {
  private readonly profile: string;
  private readonly url: string;
  private context: BrowserContext | undefined;
  constructor(name: string, url: string) {
    this.profile = join(folder, name);
    this.url = url;
  }
  /** Starts the browser again with the same profile. `started` names a store that starts with the page. */
  async open(started = '', isRested = false): Promise<Page> {
    await this.close();
    this.context = await openBrowser(this.profile);
    version = this.context.browser()?.version() ?? version;
    const page = await this.context.newPage();
    page.on('console', (message) => {
      if (message.type() === 'error') console.log(`  ${message.text()}`);
    });
    if (isRested) await sleep(BROWSER_START_MS);
    await page.goto(`${this.url}#${started}`);
    await page.waitForFunction('window.bench');
    return page;
  }
  async close(): Promise<void> {
    await this.context?.close();
    this.context = undefined;
  }
}

const call = <T>(page: Page, name: string, ...args: unknown[]): Promise<T> =>
  page.evaluate(
    ([f, a]) => (window as unknown as { bench: Record<string, (...a: unknown[]) => T> }).bench[f]!(...a),
    [name, args] as const,
  );

/** Connects to the page's worker from its first moment on. */
async function inspectWorker(page: Page) {
  const session = await page.context().newCDPSession(page);
  let last = 0;
  let worker = '';
  const ask = (method: string, params: object = {}) =>
    new Promise<Record<string, never>>((resolve) => {
      const id = ++last;
      const take = ({ message }: { message: string }) => {
        const answer = JSON.parse(message) as { id?: number; result: Record<string, never> };
        if (answer.id !== id) return;
        session.off('Target.receivedMessageFromTarget', take);
        resolve(answer.result);
      };
      session.on('Target.receivedMessageFromTarget', take);
      const message = JSON.stringify({ id, method, params });
      void session.send('Target.sendMessageToTarget', { sessionId: worker, message });
    });
  session.on('Target.attachedToTarget', (event) => {
    worker = event.sessionId;
    // SQLite's memory isn't part of the heap. Remember it, to measure it later.
    const expression = `
      self.memories = [];
      WebAssembly.Memory = new Proxy(WebAssembly.Memory, {
        construct(maker, args) {
          const made = Reflect.construct(maker, args);
          self.memories.push(made);
          return made;
        },
      });`;
    void ask('Runtime.evaluate', { expression }).then(() => ask('Runtime.runIfWaitingForDebugger'));
  });
  const options = { autoAttach: true, waitForDebuggerOnStart: true, flatten: false };
  await session.send('Target.setAutoAttach', options);
  return ask;
}

/** Megabytes that the worker takes after a garbage collection, with the account open and its lists read. */
async function memory(page: Page, data: BenchData): Promise<{ heap: number; sqlite: number }> {
  const ask = await inspectWorker(page);
  await call(page, 'start', 'quilldex');
  await call(page, 'pages', data.notes.length);
  await ask('HeapProfiler.collectGarbage');
  const usage = (await ask('Runtime.getHeapUsage')) as Record<string, number>;
  const expression = 'Math.max(...self.memories.map((memory) => memory.buffer.byteLength))';
  const { result } = (await ask('Runtime.evaluate', { expression })) as unknown as {
    result: { value?: number };
  };
  if (!result.value) throw new Error('The memory of SQLite was not found');
  const megabytes = (bytes: number) => Math.round(bytes / 2 ** 20);
  return {
    heap: megabytes(usage.usedSize! + (usage.backingStorageSize ?? 0)),
    sqlite: megabytes(result.value),
  };
}

async function lists(page: Page, data: BenchData): Promise<Figures> {
  const [big] = data.notebooks;
  const inBig = data.notes.filter(({ notebook }) => notebook === big);
  const byUpdated = await call(page, 'pages', data.notes.length);
  const byLabel = await call(page, 'pages', inBig.length, big);
  const ids = inBig.slice(0, 20).map(({ id }) => id);
  return { byUpdated, byLabel, retitle: await call(page, 'retitle', big, ids) };
}
interface Started {
  opened: number;
  list: number;
  rows: number;
}
/** The median of three starts together with the browser, and of three in a browser that has been running for a while. */
async function starts(browser: Browser, name: string): Promise<Figures> {
  const median = async (isRested: boolean) => {
    const all: Started[] = [];
    for (let i = 0; i < 3; i++) {
      const page = await browser.open(name, isRested);
      all.push(await page.evaluate(() => (window as unknown as { started: Promise<Started> }).started));
    }
    return all.sort((a, b) => a.list - b.list)[1]!;
  };
  return { ...(await median(false)), rested: (await median(true)).list };
}

/** The app's own data layer, from the sign-in to a start with changes that were never sent. */
async function ours(browser: Browser, service: Service, data: BenchData): Promise<Figures> {
  const [big] = data.notebooks;
  const page = await browser.open();
  await call(page, 'open', 'quilldex');
  const { email, password } = benchUser;
  const figures: Figures = { sync: await call(page, 'firstDownload', email, password, data.notes.length) };
  Object.assign(figures, await lists(page, data));
  figures.smallLists = await call(page, 'smallLists');

  // The changes made above come back once from the service.
  await call(page, 'forceSync');
  const before = service.calls.length;
  const idle = await call<Figures>(page, 'idleSync', big);
  // Texts for offline use are still being downloaded in between.
  const calls = service.calls.slice(before).filter((name) => name !== 'getNoteWithResultSpec');
  figures.idle = { ...idle, calls };

  const library = service.library(service.accounts.find(email)!.id);
  const elsewhere = Array.from({ length: 20 }, (_, i) => {
    const content = `<qd-note><div>Written on another device ${i}</div></qd-note>`;
    return library.createNote({ title: `Elsewhere ${i}`, content }).guid;
  });
  await call(page, 'forceSync');

  // The service takes half a minute for each change, and the user goes on working.
  service.switches.chance = (method) => (method === 'updateNoteIfUsnMatches' ? { delay: 30_000 } : undefined);
  const inBig = data.notes.filter(({ notebook }) => notebook === big).map(({ id }) => id);
  await call(page, 'retitleMany', inBig.slice(35, 36));
  // The change is on its way by then, and the texts aren't on the device yet.
  await sleep(500);
  figures.openedWhileSending = await call(page, 'openTexts', elsewhere);
  figures.whileSending = await call(page, 'retitle', big, inBig.slice(20, 35));

  figures.start = await starts(browser, 'quilldex');
  figures.memory = await memory(await browser.open(), data);

  const last = await browser.open();
  await call(last, 'open', 'quilldex');
  service.switches.chance = (method) => (method === 'updateNoteIfUsnMatches' ? { status: 503 } : undefined);
  await call(
    last,
    'retitleMany',
    data.notes.slice(-500).map(({ id }) => id),
  );
  figures.startPending = await starts(browser, 'quilldex');
  tell('quilldex', figures);
  return figures;
}

const tell = (name: string, figures: unknown): void => console.error(`${name}: ${JSON.stringify(figures)}`);

async function measure(): Promise<{ results: Record<string, Figures>; browser: string }> {
  const service = new Service({ dataDir: join(folder, 'service') });
  const data = fillAccount(service, given);
  const site = join('dist', 'bench');
  writeFileSync(join(site, 'data.json'), JSON.stringify(data));
  const { url, close } = await startServer({ folder: site, port: 0, service: service.handle, config: {} });
  const results: Record<string, Figures> = {};
  const browsers: Browser[] = [];
  const browserFor = (name: string) => {
    const browser = new Browser(name, url);
    browsers.push(browser);
    return browser;
  };
  try {
    for (const name of ['watermelon', 'rxdb']) {
      if (only && only !== name) continue;
      const browser = browserFor(name);
      const page = await browser.open();
      await call(page, 'open', name);
      const figures: Figures = { download: await call(page, 'download'), ...(await lists(page, data)) };
      figures.start = await starts(browser, name);
      await browser.close();
      tell(name, figures);
      results[name] = figures;
    }
    if (!only || only === 'store') {
      const browser = browserFor('store');
      results.store = await call<Figures>(await browser.open(), 'store');
      await browser.close();
      tell('store', results.store);
    }
    if (!only || only === 'quilldex') results.quilldex = await ours(browserFor('quilldex'), service, data);
  } finally {
    for (const browser of browsers) await browser.close();
    await close();
  }
  return { results, browser: `Chromium ${version}` };
}

function write(all: Results, browser: string, searches: string): void {
  const text = `${report(given, all, browser)}\n${searches}\n${reportApp(all.app, APP_NOTES, SLOWDOWN)}`;
  if (isJson) for (const line of lines(given, all)) console.log(JSON.stringify(line));
  else console.log(`\n${text}`);
  if (given !== FULL) return;
  mkdirSync('docs', { recursive: true });
  const path = join('docs', 'figures.md');
  writeFileSync(path, text);
  // Formats the file as `npm test` expects it.
  execFileSync(process.execPath, [
    join('node_modules', '@biomejs', 'biome', 'bin', 'biome'),
    'format',
    '--write',
    path,
  ]);
}

try {
  if (only === 'devices') console.log(await measureDevices(join(folder, 'service')));
  const app = !only || only === 'app' ? await measureApp(folder) : undefined;
  if (only === 'app' && app) console.log(`\n${reportApp(app, APP_NOTES, SLOWDOWN)}`);
  const searches =
    !only || only === 'search'
      ? reportSearch(await measureSearch(folder, (name, url) => new Browser(name, url).open(), call))
      : '';
  if (only === 'search') console.log(`\n${searches}`);
  const typing =
    !only || only === 'typing'
      ? reportTyping(await measureTyping((name, url) => new Browser(name, url).open()))
      : '';
  if (only === 'typing') console.log(`\n${typing}`);
  if (!['app', 'search', 'devices', 'typing'].includes(only ?? '')) {
    const { results, browser } = await measure();
    if (app)
      write({ ...(results as unknown as Omit<Results, 'app'>), app }, browser, `${searches}\n${typing}`);
  }
} finally {
  rmSync(folder, { recursive: true, force: true });
}
process.exit();
