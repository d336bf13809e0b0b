/** How long people wait for the whole app: as built, in a window of a phone's size, on a slowed processor. */
import { join, resolve } from 'node:path';
import type { BrowserContext, Page } from 'playwright-core';
import { Service } from '../noteservice';
import { benchUser, fillAccount } from './benchAccount';
import { openBrowser } from './benchBrowser';
import { measureDevices } from './benchDevices';
import { LONG_NOTE, linesOf, measureLongNote, watchTexts } from './benchOpening';
import { countMessages, measureOpening, measureScrolling } from './benchScroll';
import type { AppFigures, ScrollFigures, Times } from './figures';
import { startServer } from './server';

export const APP_NOTES = 10_000;
export const SLOWDOWN = 4;
const ROUNDS = 7;
const LONG_TITLE = 'A long note';
const LOGIN = 'input';
const ROW = '[data-testid="note-list"] [role="button"]';

function summary(times: number[]): Times {
  times.sort((a, b) => a - b);
  return { median: times[times.length >> 1]!, worst: times.at(-1)! };
}

/** Slows down the page and its worker, which would otherwise run at full speed. */
async function slowDown(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const rate = { rate: SLOWDOWN };
  await session.send('Emulation.setCPUThrottlingRate', rate);
  session.on('Target.attachedToTarget', async ({ sessionId }) => {
    const messages = [
      { id: 1, method: 'Emulation.setCPUThrottlingRate', params: rate },
      { id: 2, method: 'Runtime.runIfWaitingForDebugger' },
    ];
    for (const message of messages)
      await session
        .send('Target.sendMessageToTarget', { sessionId, message: JSON.stringify(message) })
        // A reload may have ended it already.
        .catch(() => {});
  });
  const options = { autoAttach: true, waitForDebuggerOnStart: true, flatten: false };
  await session.send('Target.setAutoAttach', options);
}

/** The time from the start of the navigation until the element is drawn and nothing covers it. */
async function shown(page: Page, selector: string, go: () => Promise<unknown>): Promise<number> {
  type Watched = { shownAt?: number };
  await page.addInitScript((wanted) => {
    const look = () => {
      const isThere = document.querySelector(wanted)?.getBoundingClientRect().height;
      if (!isThere || document.getElementById('splash')) requestAnimationFrame(look);
      else
        requestAnimationFrame(() =>
          setTimeout(() => {
            (globalThis as Watched).shownAt = performance.now();
          }),
        );
    };
    look();
  }, selector);
  await go();
  await page.waitForFunction(() => (globalThis as Watched).shownAt);
  return page.evaluate(() => (globalThis as Watched).shownAt!);
}

export async function measureApp(folder: string): Promise<AppFigures> {
  const service = new Service({ dataDir: join(folder, 'app-service') });
  fillAccount(service, APP_NOTES, true);
  const library = service.library(service.accounts.find(benchUser.email)!.id);
  const time = Date.now();
  library.commit(() =>
    library.createNote({
      title: LONG_TITLE,
      content: `<qd-note>${linesOf(LONG_NOTE)}</qd-note>`,
      created: time,
      updated: time,
    }),
  );
  // The texts of notes are what a download brings last, each with a call of its own.
  let textsAskedFor = 0;
  service.switches.chance = (method) => {
    if (method === 'getNoteWithResultSpec') textsAskedFor++;
    return undefined;
  };
  const { url, close } = await startServer({
    folder: resolve('dist/app'),
    port: 0,
    service: service.handle,
    config: { consumerKey: 'bench', consumerSecret: 'bench', buildType: 'AppStore' },
  });
  let context: BrowserContext | undefined;
  const open = async (profile: string): Promise<Page> => {
    await context?.close();
    context = await openBrowser(join(folder, profile), {
      // The measuring code runs by `eval`, which the app's policy forbids.
      bypassCSP: true,
      viewport: { width: 390, height: 844 },
      hasTouch: true,
    });
    return context.pages()[0] ?? (await context.newPage());
  };
  try {
    let page = await open('signed-out');
    const firstShown = await shown(page, LOGIN, () => page.goto(url));
    // A moment later the signed-in app is fetched, too.
    const scripts = await page.evaluate(
      (end) =>
        (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
          .filter(
            ({ name, initiatorType, startTime }) =>
              name.endsWith('.js') && initiatorType !== 'other' && startTime < end,
          )
          // What was fetched ahead comes from the browser's cache the second time.
          .reduce((sum, { transferSize, encodedBodySize }) => sum + (transferSize && encodedBodySize), 0),
      firstShown,
    );
    const settle = () => page.waitForTimeout(2500);
    await settle();
    await slowDown(page);
    const signedOut: number[] = [];
    for (let i = 0; i < ROUNDS; i++) {
      signedOut.push(await shown(page, LOGIN, () => page.reload()));
      await settle();
    }

    page = await open('signed-in');
    await page.goto(url);
    await page.getByPlaceholder('Email').fill(benchUser.email);
    await page.getByRole('button', { name: 'Continue' }).click();
    await page.getByPlaceholder('Password').fill(benchUser.password);
    await page.getByRole('button', { name: 'Log in' }).click();
    await page.getByRole('button', { name: 'New note', exact: true }).waitFor();
    // Each start comes back to the list.
    await page.getByRole('button', { name: 'Menu' }).click();
    await page.getByRole('link', { name: 'Notes', exact: true }).click();
    await page.waitForSelector(ROW);
    while (textsAskedFor < APP_NOTES) await page.waitForTimeout(1000);
    await settle();
    const cold: number[] = [];
    const warm: number[] = [];
    for (let i = 0; i < ROUNDS; i++) {
      page = await open('signed-in');
      await slowDown(page);
      cold.push(await shown(page, ROW, () => page.goto(url)));
      await settle();
      warm.push(await shown(page, ROW, () => page.reload()));
      // Which screen is open is noted a moment later, and the next start comes back to it.
      await settle();
    }

    page = await open('signed-in');
    await countMessages(page);
    await page.goto(url);
    await page.waitForSelector(ROW);
    await settle();
    const scrolling: ScrollFigures[] = [];
    for (let i = 0; i < 3; i++) scrolling.push(await measureScrolling(page));
    scrolling.sort((a, b) => a.work.p95 - b.work.p95);
    // A touch during a fling would only stop it.
    await settle();
    const opening: number[] = [];
    for (let i = 0; i < ROUNDS; i++) opening.push(await measureOpening(page));
    await watchTexts(page);
    await page.reload();
    await page.waitForSelector(ROW);
    await settle();
    const openingLong: number[] = [];
    for (let i = 0; i < ROUNDS; i++) openingLong.push(await measureLongNote(page, ROW, LONG_TITLE));
    return {
      scripts,
      signedOut: summary(signedOut),
      cold: summary(cold),
      warm: summary(warm),
      scrolling: scrolling[1]!,
      opening: summary(opening),
      openingLong: summary(openingLong),
      elsewhere: await measureDevices(join(folder, 'devices-service')),
    };
  } finally {
    await context?.close();
    await close();
  }
}
