/**
 * The built app as people use it: each device is a browser of its own, which may be killed at any moment. All of them use
 * one server.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import {
  type Browser,
  chromium as browsers,
  type ConnectOverCDPTransport,
  type Locator,
  type Page,
} from 'playwright-core';
import { Service } from '../noteservice';
import { chromium } from './chromium';
import { startServer } from './server';

const temporary = () => mkdtempSync(join(tmpdir(), 'quilldex-'));
const remove = (folder: string) => rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/**
 * With `testEnvironment` off, a test sees the first runs and tours, but can't ask the data layer. With `isKept`, the app can
 * be opened without a network; storing its files makes the first start of a browser a third longer.
 */
export async function startApp({
  folder = resolve('dist/app'),
  testEnvironment = true,
  isKept = false,
} = {}) {
  const dataDir = temporary();
  const service = new Service({ dataDir, isControlled: true, syncInterval: 1000 });
  const start = (port: number) =>
    startServer({
      folder,
      port,
      lacks: isKept ? [] : ['/sw.js'],
      isCompressed: false,
      service: service.handle,
      config: { consumerKey: 'test', consumerSecret: 'secret', testEnvironment },
    });
  let server = await start(0);
  const { url } = server;
  return {
    service,
    url,
    /** The network is gone, for all devices. */
    stop: () => server.close(),
    async resume() {
      server = await start(Number(new URL(url).port));
    },
    async close() {
      await server.close();
      remove(dataDir);
    },
  };
}

/** The app also loads a hidden page, so that the first note opens fast. */
export const shownPage = 'iframe:not([aria-hidden])';

/** What moves the screen in front while that slides in. */
const slide =
  '[style*=translate]:not([style*="translateX(0px) translateX(0px)"], [style*="translateY(0px)"])' +
  ':has([role=group][tabindex="-1"]):not([aria-hidden=true] *)';
const endOfSlide = (page: Page, timeout?: number) =>
  page.waitForFunction((moving) => !document.querySelector(moving), slide, { timeout });

let areClicksPatient = false;
/**
 * Makes all clicks wait while a screen slides in, since they would count for what will lie there. Playwright itself takes the
 * screen for standing, because it rests for two frames first. `addLocatorHandler` would also delay keys and `waitFor`, which
 * tests use during a slide, and it hangs when two calls begin at once.
 */
function makeClicksPatient(page: Page): void {
  if (areClicksPatient) return;
  areClicksPatient = true;
  const locators: Locator = Object.getPrototypeOf(page.locator('html'));
  const { click } = locators;
  locators.click = async function (this: Locator, options = {}) {
    await this.waitFor({ timeout: options.timeout });
    await endOfSlide(this.page(), options.timeout);
    await click.call(this, options);
  };
}

/** In tests the app logs each of its steps, which takes half of the processor. This switches it off. */
function withoutTrace() {
  const place = 'Preferences:::GLOBAL';
  // The frames for notes have no storage.
  if (origin !== 'null' && !localStorage.getItem(place))
    localStorage.setItem(place, '{"debug.tracingEnabled":false}');
}

/** How tests control the browser. Over a web socket, packing the messages would take longer than the tests themselves. */
function pipeTo(child: ChildProcess): ConnectOverCDPTransport {
  const [, , errors, orders, answers] = child.stdio as unknown as [null, null, Readable, Writable, Readable];
  let said = '';
  errors.on('data', (data) => {
    said += data;
  });
  const pipe: ConnectOverCDPTransport = {
    send: (message) => void orders.write(`${JSON.stringify(message)}\0`),
    close: () => orders.end(),
  };
  let begun: Buffer[] = [];
  answers.on('data', (data: Buffer) => {
    let start = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      const message = JSON.parse(Buffer.concat([...begun, data.subarray(start, end)]).toString());
      begun = [];
      start = end + 1;
      // Lets code that waits for this message run before the next one comes.
      setImmediate(() => pipe.onmessage?.(message));
    }
    if (start < data.length) begun.push(data.subarray(start));
  });
  // A killed browser doesn't read any more.
  orders.on('error', () => {});
  child.once('exit', () => pipe.onclose?.(`The browser ended: ${said}`));
  return pipe;
}

/** One person's browser. Its profile is kept when the browser ends. */
export class Device {
  readonly profile = temporary();
  readonly url: string;
  private process: ChildProcess | undefined;
  private browser: Browser | undefined;
  page!: Page;

  constructor(url: string) {
    this.url = url;
  }

  async open(): Promise<void> {
    const args = [
      ...chromium.args,
      '--headless=new',
      '--no-sandbox',
      // As in browsers with windows: true widths of letters, and a process of its own for the editor's frame.
      '--font-render-hinting=none',
      '--site-per-process',
      '--no-first-run',
      '--remote-debugging-pipe',
      // The suggestions below the address bar are pages, too, and take a fifth of each start.
      '--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup',
      '--window-size=390,844',
      `--user-data-dir=${this.profile}`,
      'about:blank',
    ];
    this.process = spawn(chromium.executablePath!, args, {
      detached: true,
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    });
    this.browser = await browsers.connectOverCDP(pipeTo(this.process));
    const [context] = this.browser.contexts();
    await context!.addInitScript(withoutTrace);
    this.page = context!.pages()[0] ?? (await context!.newPage());
    await this.page.setViewportSize({ width: 390, height: 844 });
    makeClicksPatient(this.page);
    await this.page.goto(this.url);
    // The browser may have opened it behind another one, and the app begins when it is seen.
    await this.page.bringToFront();
  }
  /** Ends the browser without a warning, as a system does that needs memory. */
  async kill(): Promise<void> {
    const child = this.process!;
    const gone = new Promise((done) => child.once('exit', done));
    process.kill(-child.pid!, 'SIGKILL');
    await gone;
    await this.browser?.close().catch(() => {});
  }
  async close(): Promise<void> {
    await this.kill();
    remove(this.profile);
  }

  /** The browser notices that the network is back. */
  async reconnect(): Promise<void> {
    await this.page.evaluate(() => {
      for (const name of ['offline', 'online']) dispatchEvent(new Event(name));
    });
  }

  /** Returns while the account is still being downloaded, since a new person may not see Home before the first run. */
  async logIn(email: string, password: string): Promise<void> {
    const { page } = this;
    await page.getByPlaceholder('Email').fill(email);
    await page.getByRole('button', { name: 'Continue' }).click();
    await page.getByPlaceholder('Password').fill(password);
    await page.getByRole('button', { name: 'Log in' }).click();
    await page.getByPlaceholder('Password').waitFor({ state: 'detached' });
  }
  /** Signs in, and waits for Home. */
  async enter(email: string, password: string): Promise<void> {
    await this.logIn(email, password);
    await this.newNoteButton.waitFor();
  }
  /** Signs in, and waits for the list of all notes. */
  async signIn(email: string, password: string): Promise<void> {
    await this.enter(email, password);
    await this.showNotes();
  }
  async showNotes(): Promise<void> {
    const menu = this.page.getByRole('button', { name: 'Menu' });
    // A note that is just closing has one, too.
    await menu.nth(1).waitFor({ state: 'detached' });
    await menu.click();
    await this.page.getByRole('link', { name: 'Notes', exact: true }).click();
    await this.page.getByRole('heading', { name: /^Notes/ }).waitFor();
  }
  get newNoteButton() {
    return this.page.getByRole('button', { name: 'New note', exact: true });
  }
  /** Asks the data layer as a screen does. */
  ask<T>(text: string, vars: Record<string, unknown> = {}): Promise<T> {
    return this.page.evaluate(
      ([document, values]) =>
        (globalThis as unknown as { quilldex(t: string, v: unknown): Promise<T> }).quilldex(document, values),
      [text, vars] as const,
    );
  }
  /** Moves one finger from the first point to the last. */
  private async touch(points: { x: number; y: number }[]): Promise<void> {
    const session = await this.page.context().newCDPSession(this.page);
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints });
    for (const [i, point] of points.entries()) {
      // No finger is faster. The browser would join all points to one step.
      if (i) await new Promise((resolve) => setTimeout(resolve, 16));
      await send(i ? 'touchMove' : 'touchStart', [point]);
    }
    await send('touchEnd', []);
    await session.detach();
  }
  swipe(from: { x: number; y: number }, to: { x: number; y: number }): Promise<void> {
    const at = (step: number) => ({
      x: from.x + ((to.x - from.x) * step) / 10,
      y: from.y + ((to.y - from.y) * step) / 10,
    });
    return this.touch(Array.from({ length: 11 }, (_, step) => at(step)));
  }
  /** Touches the middle of the element, without waiting for any effect. */
  async touchOnce(target: Locator): Promise<void> {
    const { x, y, width, height } = (await target.boundingBox())!;
    await this.touchAt(x + width / 2, y + height / 2);
  }
  /** Touches whatever is at this place. */
  touchAt(x: number, y: number): Promise<void> {
    return this.touch([{ x, y }]);
  }
  /** Like `click`, but with a finger. */
  async tap(target: Locator): Promise<void> {
    // Only wait until it can be pressed. A trial click would send a real one, which Playwright hides from the app only if its
    // own listeners were there first. Otherwise the app takes the finger for the second tap of a double tap.
    await target.waitFor();
    await endOfSlide(this.page);
    await target.and(this.page.locator(':not(:disabled, [aria-disabled=true])')).hover({ trial: true });
    const page = await target.evaluateHandle(({ ownerDocument }) => ({
      isClicked: new Promise((done) =>
        ownerDocument.addEventListener('click', done, { once: true, capture: true }),
      ).then(() => true),
    }));
    await this.touchOnce(target);
    // The browser sends the click a little later. Keys that follow need the focus that it sets.
    await page.evaluate(({ isClicked }) => isClicked);
  }
  /** Makes the browser a phone: fingers make clicks, and the app knows that there is a soft keyboard. */
  async becomePhone(): Promise<void> {
    const session = await this.page.context().newCDPSession(this.page);
    await session.send('Emulation.setTouchEmulationEnabled', { enabled: true });
    await this.page.reload();
  }
  /** Shows or hides the soft keyboard, which takes the lower part of the screen. */
  async showKeyboard(isUp = true): Promise<void> {
    await this.page.setViewportSize({ width: 390, height: isUp ? 508 : 844 });
  }
  /** A row of the list. */
  row(text: string) {
    return this.page.getByRole('button', { name: text });
  }
  /**
   * Opens a note from the list. After a kill, the browser may come back with another note open: the last one that it had
   * saved.
   */
  async openNote(text: string): Promise<void> {
    const page = this.page.locator(shownPage);
    await this.row(text).or(page).first().waitFor();
    if (await page.isVisible()) await this.back();
    await this.row(text).click();
    // While it slides in, its text can already be read, but not be aimed at.
    await page.waitFor();
    await endOfSlide(this.page);
  }
  /** The text of the open note. */
  get note() {
    return this.page.frameLocator(shownPage).locator('main');
  }
  /** While a note is being written, "Done" takes the place of the arrow, and may just be appearing or leaving. */
  async back(): Promise<void> {
    const done = this.page.getByRole('button', { name: 'Done' });
    const leave = this.page.getByRole('button', { name: 'Return to previous screen' });
    const isPressed = async (button: typeof done) => {
      const place = await button
        .click({ trial: true, timeout: 3000 })
        .then(() => button.boundingBox({ timeout: 1000 }))
        .catch(() => null);
      if (!place) return false;
      // Playwright's own click could time out on a busy machine, but still be carried out later, and a second one would then
      // go back too far.
      await this.page.mouse.click(place.x + place.width / 2, place.y + place.height / 2);
      return true;
    };
    for (let tries = 0; tries < 5; tries++) {
      await done.or(leave).first().waitFor();
      if (!(await done.isVisible())) {
        if (await isPressed(leave)) return;
      } else if (await isPressed(done)) {
        // The arrow comes a little later, unless the note has closed.
        await leave.waitFor({ timeout: 3000 }).catch(() => {});
        if (!(await this.page.locator(shownPage).isVisible())) return;
      }
    }
    throw new Error('Something lies over the way back');
  }
}
