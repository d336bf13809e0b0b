/**
 * Measures what people wait for, with 50,000 notes in a real browser, and writes it down beside what we want and what
 * other stores need: `npm run bench`, or `npm run bench -- 5000` for a quick look that is not written down.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, type Page, chromium as playwright } from 'playwright-core';
import { Service } from '../noteservice';
import { type BenchData, benchUser, fillAccount } from './benchAccount';
import { chromium } from './chromium';
import { startServer } from './server';

interface Times {
  median: number;
  worst: number;
}
type Figures = Record<string, unknown>;

const given = Number(process.argv[2] ?? 50_000);
const only = process.argv[3];
const folder = mkdtempSync(join(tmpdir(), 'bench-'));

class Browser {
  private readonly profile: string;
  private readonly url: string;
  private context: BrowserContext | undefined;
  constructor(name: string, url: string) {
    this.profile = join(folder, name);
    this.url = url;
  }
  /** A fresh start of the browser, on the files that the last one has left. */
  async open(): Promise<Page> {
    await this.close();
    this.context = await playwright.launchPersistentContext(this.profile, { ...chromium, headless: true });
    const page = await this.context.newPage();
    page.on('console', (message) => {
      if (message.type() === 'error') console.log(`  ${message.text()}`);
    });
    await page.goto(this.url);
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

/** What the worker holds after a collection of its garbage, SQLite's own memory with it. */
async function memory(page: Page): Promise<Record<string, number>> {
  const session = await page.context().newCDPSession(page);
  let worker = '';
  session.on('Target.attachedToTarget', (event) => {
    worker = event.sessionId;
  });
  await session.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: false,
  });
  while (!worker) await new Promise((done) => setTimeout(done, 50));
  const ask = (id: number, method: string) =>
    new Promise<Record<string, number>>((resolve) => {
      session.on('Target.receivedMessageFromTarget', ({ message }) => {
        const answer = JSON.parse(message) as { id?: number; result: Record<string, number> };
        if (answer.id === id) resolve(answer.result);
      });
      void session.send('Target.sendMessageToTarget', {
        sessionId: worker,
        message: JSON.stringify({ id, method, params: {} }),
      });
    });
  await ask(1, 'HeapProfiler.collectGarbage');
  const usage = await ask(2, 'Runtime.getHeapUsage');
  await session.detach();
  return Object.fromEntries(Object.entries(usage).map(([name, size]) => [name, Math.round(size / 2 ** 20)]));
}

async function lists(page: Page, data: BenchData): Promise<Figures> {
  const [big] = data.notebooks;
  const inBig = data.notes.filter(({ notebook }) => notebook === big);
  const byUpdated = await call<Times>(page, 'pages', data.notes.length);
  const byLabel = await call<Times>(page, 'pages', inBig.length, big);
  const ids = inBig.slice(0, 30).map(({ id }) => id);
  return { byUpdated, byLabel, retitle: await call(page, 'retitle', big, ids) };
}
async function starts(browser: Browser, name: string): Promise<Figures> {
  const all: { opened: number; list: number; rows: number }[] = [];
  for (let i = 0; i < 3; i++) all.push(await call(await browser.open(), 'start', name));
  return all.sort((a, b) => a.list - b.list)[1]!;
}

const tell = (name: string, figures: unknown): void => console.log(`${name}: ${JSON.stringify(figures)}`);

async function measure(): Promise<Record<string, Figures>> {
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
      const figures: Figures = { download: await call(page, 'download') };
      tell(name, figures);
      Object.assign(figures, await lists(page, data));
      tell(name, figures);
      figures.start = await starts(browser, name);
      await browser.close();
      tell(name, figures);
      results[name] = figures;
    }
    if (!only || only === 'quilldex') {
      const browser = browserFor('quilldex');
      const page = await browser.open();
      await call(page, 'open', 'quilldex');
      const sync = await call(page, 'firstDownload', benchUser.email, benchUser.password, given);
      const figures: Figures = { sync };
      tell('quilldex', figures);
      figures.memory = await memory(page);
      Object.assign(figures, await lists(page, data));
      figures.smallLists = await call(page, 'smallLists');
      tell('quilldex', figures);
      figures.start = await starts(browser, 'quilldex');
      tell('quilldex', figures);
      results.quilldex = figures;
    }
  } finally {
    for (const browser of browsers) await browser.close();
    await close();
  }
  return results;
}

try {
  const results = await measure();
  mkdirSync('docs', { recursive: true });
  tell('cores', availableParallelism());
  tell('all', results);
} finally {
  rmSync(folder, { recursive: true, force: true });
}
process.exit();
