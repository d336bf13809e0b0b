/**
 * Firefox, steered as by WebDriver. Playwright can't steer the ones that people have, only its own, which would have to be
 * fetched. Marionette, the protocol behind WebDriver, needs no more than a socket.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished, vi } from 'vitest';
import { firefox } from '../tools/chromium';
import { shownPage } from '../tools/device';

const settings = {
  // Any free one, which Firefox writes into its profile.
  'marionette.port': 0,
  // A microphone that hears a tone, and may be used without a question.
  'media.navigator.streams.fake': true,
  'media.navigator.permission.disabled': true,
  // These would call home.
  'app.normandy.enabled': false,
  'network.captive-portal-service.enabled': false,
  'network.connectivity-service.enabled': false,
};

/** Tries until it works, as people do while a page is still changing. */
async function until<T>(work: () => T | Promise<T>): Promise<T> {
  try {
    return await vi.waitFor(work, { timeout: 40_000, interval: 50 });
  } catch (error) {
    // Unlike the browser's answer, this one knows the line of the test.
    throw new Error((error as Error).message);
  }
}

type Send = <T>(command: string, params?: object) => Promise<T>;
/** Each message comes behind its length: "12:[1,7,null,{}]". */
function talkTo(port: number): Send {
  const socket = connect(port, '127.0.0.1');
  const waiting = new Map<number, (error: { message: string } | null, result: unknown) => void>();
  let received = Buffer.alloc(0);
  socket.on('data', (data) => {
    received = Buffer.concat([received, data]);
    for (;;) {
      const start = received.indexOf(':') + 1;
      const end = start + Number.parseInt(received.toString('latin1', 0, start), 10);
      if (!start || received.length < end) return;
      const message = JSON.parse(received.toString('utf8', start, end));
      received = received.subarray(end);
      // The first one is a greeting.
      if (Array.isArray(message)) waiting.get(message[1])?.(message[2], message[3]);
    }
  });
  // The browser is killed in the end.
  socket.on('error', () => {});
  let last = 0;
  return <T>(command: string, params = {}) =>
    new Promise<T>((resolve, reject) => {
      const message = JSON.stringify([0, ++last, `WebDriver:${command}`, params]);
      waiting.set(last, (error, result) => (error ? reject(new Error(error.message)) : resolve(result as T)));
      socket.write(`${Buffer.byteLength(message)}:${message}`);
    });
}

/** A browser of the test's own. */
export async function openFirefox() {
  const profile = mkdtempSync(join(tmpdir(), 'quilldex-'));
  const lines = Object.entries(settings).map(([name, value]) => `user_pref("${name}", ${value});`);
  writeFileSync(join(profile, 'user.js'), lines.join('\n'));
  const args = ['--marionette', '--headless', '--no-remote', '--profile', profile];
  const child = spawn(firefox!, args, { stdio: 'ignore', detached: true });
  onTestFinished(async () => {
    const gone = new Promise((done) => child.once('exit', done));
    process.kill(-child.pid!, 'SIGKILL');
    await gone;
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
  });
  const port = () => Number(readFileSync(join(profile, 'MarionetteActivePort'), 'utf8'));
  const send = talkTo(await until(() => port() || Promise.reject(new Error('Firefox has chosen no port'))));
  await send('NewSession');
  await send('SetWindowRect', { width: 390, height: 844 });

  type Element = Record<string, string>;
  /** What the script finds in the page, or in the note that was entered. */
  const find = async (script: string, ...args: string[]): Promise<string> => {
    const { value } = await send<{ value: Element | null }>('ExecuteScript', {
      script: `return ${script}`,
      args,
    });
    if (!value) throw new Error(`There is no ${args}`);
    return Object.values(value)[0]!;
  };
  /** A screen may lie over others. */
  const named = (name: string) =>
    find(
      `[...document.querySelectorAll('button, input, [role=button], [role=textbox]')].findLast((one) =>
        [one.ariaLabel, one.placeholder, one.textContent].includes(arguments[0]) && one.checkVisibility())`,
      name,
    );
  return {
    open: (url: string) => send('Navigate', { url }),
    reload: () => send('Refresh'),
    sees: (name: string) => until(() => named(name)),
    reads: (pattern: string) =>
      until(() => find('document.body.innerText.match(arguments[0]) && document.body', pattern)),
    press(name: string) {
      let place = '';
      return until(async () => {
        const id = await named(name);
        const before = place;
        place = JSON.stringify(await send('GetElementRect', { id }));
        if (place !== before) throw new Error(`${name} is still moving`);
        await send('ElementClick', { id });
      });
    },
    type: (name: string, text: string) =>
      until(async () => send('ElementSendKeys', { id: await named(name), text })),
    /** Goes to whatever has the focus. */
    keys(text: string) {
      const actions = [...text].flatMap((value) => ['keyDown', 'keyUp'].map((type) => ({ type, value })));
      return send('PerformActions', { actions: [{ type: 'key', id: 'keys', actions }] });
    },
    /** What follows happens within the open note, until `leaveNote`. */
    enterNote: () =>
      until(async () =>
        send('SwitchToFrame', { element: await find('document.querySelector(arguments[0])', shownPage) }),
      ),
    leaveNote: () => send('SwitchToFrame', { id: null }),
    window: async () => (await send<{ value: string }>('GetWindowHandle')).value,
    newWindow: async () => (await send<{ handle: string }>('NewWindow', { type: 'tab' })).handle,
    showWindow: (handle: string) => send('SwitchToWindow', { handle }),
  };
}
