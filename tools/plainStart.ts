import { spawn } from 'node:child_process';
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { type Page, chromium as playwright } from 'playwright-core';
import { sleep } from '../core/promises';
import { chromium } from './chromium';

/** How long the browser's own start goes on after it can be asked for pages. */
const BROWSER_START_MS = 1000;
const POLL_MS = 200;
const TIMEOUT_MS = 60_000;

async function until<T>(ask: () => Promise<T | undefined>): Promise<T> {
  const end = Date.now() + TIMEOUT_MS;
  for (;;) {
    const answer = await ask();
    if (answer !== undefined) return answer;
    if (Date.now() > end) throw new Error('The browser or its page never started');
    await sleep(POLL_MS);
  }
}

/** What a page that starts a store tells of it. */
export const startOf = <T>(page: Page): Promise<T> =>
  page.evaluate(() => (window as unknown as { started: Promise<T> }).started);

/**
 * Opens a page in a fresh browser as a person does. Whatever watches a page slows its start down: a test's connection costs
 * more than a tenth of a second. So this one comes when the page has set its title to "started", and reads `window.started`.
 */
export async function plainStart<T>(profile: string, url: string): Promise<T> {
  const portFile = join(profile, 'DevToolsActivePort');
  await rm(portFile, { force: true });
  const options = [
    '--headless',
    '--no-sandbox',
    '--no-first-run',
    '--password-store=basic',
    '--use-mock-keychain',
  ];
  const address = ['--remote-debugging-port=0', `--user-data-dir=${profile}`, 'about:blank'];
  const browser = spawn(chromium.executablePath ?? 'chromium', [...options, ...chromium.args, ...address], {
    stdio: 'ignore',
  });
  const gone = new Promise((resolve) => browser.once('close', resolve));
  try {
    const port = await until(async () => {
      const [line] = (await readFile(portFile, 'utf8').catch(() => '')).split('\n');
      return line || undefined;
    });
    const service = `http://127.0.0.1:${port}`;
    await sleep(BROWSER_START_MS);
    await fetch(`${service}/json/new?${encodeURIComponent(url)}`, { method: 'PUT' });
    await until(async () => {
      const pages = (await (await fetch(`${service}/json/list`)).json()) as { title: string }[];
      return pages.find(({ title }) => title === 'started');
    });
    const connection = await playwright.connectOverCDP(service);
    const page = connection
      .contexts()
      .flatMap((context) => context.pages())
      .find((one) => one.url() === new URL(url).href);
    const figures = await startOf<T>(page!);
    const session = await connection.newBrowserCDPSession();
    // The browser may be gone before it answers.
    await session.send('Browser.close').catch(() => {});
    return figures;
  } finally {
    const timer = setTimeout(() => browser.kill('SIGKILL'), 10_000);
    await gone;
    clearTimeout(timer);
  }
}
