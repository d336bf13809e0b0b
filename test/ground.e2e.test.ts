/*
 * Puts the app through what a device and its network can do to it: a killed browser, a second
 * window, steps back, a lost or slow line, a new build in place of the old. `ownBuild` copies the
 * built app into a folder to serve from, and `replaceBuild` rewrites that copy while a page is
 * open. `onLine` stands between device and app and lets a hook delay, answer or pass on a request.
 * The old build has to be on the device before the new one comes, so `keepsApp` is awaited before
 * `replaceBuild`, within `onLine` where that is used.
 */
import { cpSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { Device, keepsApp, openApp, signedIn, startApp } from './app';

test('what was acknowledged outlives the browser, ten times in a row', async () => {
  const { device } = await signedIn();
  // The highest number that the console has reported. Later notebooks may have been written
  // without a report, so this is the least that must be there after a kill.
  let acknowledged = 0;
  for (let round = 0; round < 10; round++) {
    device.page.on('console', (message) => {
      const [, number] = /^written (\d+)$/.exec(message.text()) ?? [];
      // The maximum keeps a message that comes late or twice from lowering the count.
      if (number) acknowledged = Math.max(acknowledged, Number(number));
    });
    // The page may be gone before it answers.
    void device.page
      .evaluate(
        async (from) => {
          const { quilldex } = globalThis as unknown as {
            quilldex(text: string, vars: unknown): Promise<unknown>;
          };
          // Without an end, so that the kill comes amid the writing. A round starts far beyond the
          // last one: after 7 acknowledged, round 1 begins at 7 + 1000 + 1 = 1008, which leaves
          // room for numbers that were written but not reported.
          for (let n = from; ; n++) {
            await quilldex('mutation ($label: String!) { notebookCreate(label: $label) { result } }', {
              label: `Notebook ${n}`,
            });
            // Reached once the mutation has answered, so a number in the console stands for an
            // acknowledged notebook.
            console.log(`written ${n}`);
          }
        },
        acknowledged + 1000 * round + 1,
      )
      .catch(() => {});
    const before = acknowledged;
    await expect.poll(() => acknowledged, { interval: 5 }).toBeGreaterThan(before + 3);
    await device.kill();
    await device.open();
    await device.newNoteButton.waitFor();
    const labels = await device.ask<{ label: string }[]>('{ NotebookList { list { label } } }');
    // Further notebooks may be in the list too, as the kill can fall between a write and its
    // message.
    expect(labels.map(({ label }) => label)).toContain(`Notebook ${acknowledged}`);
  }
}, 300_000);

test('once somebody is signed in, the browser is asked not to clear away what they write', async () => {
  const { app, device } = await openApp();
  // Not awaited here: the promise is fulfilled by the sign-in below, and waiting for it now would
  // block the test.
  const isAsked = device.page.evaluate(
    () =>
      new Promise((done) => {
        // Stands in for the browser's own method and grants the wish, so the test depends on no
        // decision of the browser's.
        navigator.storage.persist = async () => {
          done(true);
          return true;
        };
      }),
  );
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  await device.enter('ann@example.com', 'secret1');
  expect(await isAsked).toBe(true);
});

test('a second window takes over when it is asked to, where the first one was', async () => {
  const { app, device } = await signedIn();
  const second = await device.page.context().newPage();
  await second.goto(app.url);
  await second.getByText('Quilldex is open in another window.').waitFor();
  // The first window leaves the home screen, so that the second can show it has come to the same
  // place and not just to the start.
  await device.page.getByRole('button', { name: 'Menu' }).click();
  await device.page.getByRole('link', { name: 'Tags', exact: true }).click();
  await device.page.getByRole('button', { name: 'New tag' }).first().waitFor();
  // The worker answers for a page that is busy, which would else be taken for one that sleeps.
  const isAnswered = second.evaluate(
    () =>
      new Promise((done) => {
        // Listens before the button is pressed, since a channel doesn't keep messages for those
        // who come later.
        new BroadcastChannel('quilldex-pages').onmessage = ({ data }) => data === 'awake' && done(true);
      }),
  );
  await second.getByRole('button', { name: 'Use here' }).click();
  expect(await isAnswered).toBe(true);
  await second.getByRole('button', { name: 'New tag' }).first().waitFor();
  await device.page.bringToFront();
  await device.page.getByText('Quilldex is open in another window.').waitFor();
});

test('a screen whose code couldn’t be fetched can be had once the network is back', async () => {
  const { app, device } = await signedIn();
  const button = (name: string) => device.page.getByRole('button', { name, exact: true });
  // The network goes before Tags is first opened, while its code is still to be fetched.
  await app.stop();
  await button('Menu').click();
  await device.page.getByRole('link', { name: 'Tags', exact: true }).click();
  await button('Try again').waitFor();
  await app.resume();
  await button('Try again').click();
  await button('New tag').first().waitFor();
});

test('a step back closes what is open, also after one that had nowhere to go', async () => {
  const { app, device } = await signedIn();
  const { page } = device;
  // Home is where there is nowhere to go.
  await page.evaluate(() => history.back());
  // The steps of the sign-in leave the history first: on the way, they would lead back to the app.
  await expect.poll(() => page.evaluate(() => history.state)).toBeNull();
  // A tab of its own has no page before the app.
  await page.goto('about:blank');
  // The wait for the page starts together with the opening, or its event could be missed. With
  // `noopener` the tab gets a history of its own, which begins with the app.
  const [tab] = await Promise.all([
    page.context().waitForEvent('page'),
    page.evaluate((url) => void open(url, '_blank', 'noopener'), app.url),
  ]);
  const drawerRow = tab.getByRole('link', { name: 'Notes' });
  // The second round shows that the drawer still closes by a step back after the first round's
  // last step had nowhere to go.
  for (let round = 0; round < 2; round++) {
    await tab.getByRole('button', { name: 'Menu' }).click();
    await drawerRow.waitFor();
    await tab.evaluate(() => history.back());
    await drawerRow.waitFor({ state: 'hidden' });
    await tab.evaluate(() => history.back());
    await expect.poll(() => tab.evaluate(() => history.state)).toBeNull();
  }
});

test('the toolbar is back when the note that is written beside its list is closed, also once there is no room for both', async () => {
  const { device } = await signedIn();
  const { page, newNoteButton, note } = device;
  // Wide enough for the list and the note side by side, unlike the 390 further down.
  await page.setViewportSize({ width: 1024, height: 768 });
  await newNoteButton.click();
  await note.waitFor();
  await newNoteButton.waitFor({ state: 'hidden' });
  await page.evaluate(() => history.back());
  await newNoteButton.waitFor();

  await device.ask(
    'mutation { noteCreate(noteContent: "<qd-note></qd-note>", untitledNoteLabel: "Untitled") { result } }',
  );
  await device.row('Untitled').click();
  await newNoteButton.waitFor({ state: 'hidden' });
  // The note is open while the room shrinks, so the step back below closes a note that was opened
  // in the other layout.
  await page.setViewportSize({ width: 390, height: 844 });
  await page.keyboard.type('Pack');
  await expect.poll(() => note.getByText('Pack').isVisible()).toBe(true);
  await page.evaluate(() => history.back());
  await newNoteButton.waitFor();
});

/** A build that a newer one takes the place of during the test. */
function ownBuild() {
  // A copy, because the test renames and rewrites files that other tests read from `dist/app`.
  const folder = mkdtempSync(join(tmpdir(), 'build-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  cpSync('dist/app', folder, { recursive: true });
  // Changes the first match only, and leaves the file as it was if there is none. That lets the
  // loop below name both users of a file without knowing which of them mentions it.
  const replace = (file: string, old: string | RegExp, text: string) =>
    writeFileSync(join(folder, file), readFileSync(join(folder, file), 'utf8').replace(old, text));
  const replaceBuild = () => {
    replace('index.html', '<title>Quilldex', '<title>Next Quilldex');
    // Gives the new build a cache name of its own, by which the tests tell it from the old one.
    replace('sw.js', /app-\w+/, 'app-next');
    // The new build has other names for these.
    for (const name of ['index', 'ThemeSettingsScreen', 'NotesSettings']) {
      const file = readdirSync(join(folder, 'assets')).find((file) => file.startsWith(`${name}-`))!;
      renameSync(join(folder, 'assets', file), join(folder, 'assets', `next-${file}`));
      // The names have to follow the renamed file, as from "/index-x.js" to "/next-index-x.js", or
      // the new build would ask for something that is gone.
      for (const user of ['index.html', 'sw.js']) replace(user, `/${file}`, `/next-${file}`);
    }
  };
  return { folder, replaceBuild };
}
test('an open page keeps its build until a reload shows the new one, which starts without a network', async () => {
  const { folder, replaceBuild } = ownBuild();
  const { app, device } = await openApp({ folder, isKept: true });
  const { page } = device;
  await keepsApp(device);
  replaceBuild();
  const hasChanged = () =>
    page.evaluate(async () => {
      // A finished change leaves no worker installing or waiting. The cache is asked for as well,
      // because the old worker alone would also pass as activated.
      const { installing, waiting, active } = await navigator.serviceWorker.ready;
      return !installing && !waiting && active?.state === 'activated' && (await caches.has('app-next'));
    });
  // Another one has come between the two.
  await page.evaluate(async () => (await caches.open('app-between')).add('/'));
  await page.evaluate(async () => void (await (await navigator.serviceWorker.ready).update()));
  await expect.poll(hasChanged, { timeout: 60_000 }).toBe(true);
  const session = await page.context().newCDPSession(page);
  // The server has the theme settings under a new name by now. With the browser's own cache empty
  // too, the open page can get the old file just from what the app has kept.
  await session.send('Network.clearBrowserCache');
  app.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  await device.signIn('ann@example.com', 'secret1');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByText('Dark mode').click();
  await page.getByRole('radio', { name: 'Dark mode' }).waitFor();

  // The browser needed the room.
  await page.evaluate(async () => {
    // Now the old build's notes settings are nowhere to be had, which is what brings up the
    // Restart button below.
    for (const name of await caches.keys()) if (name !== 'app-next') await caches.delete(name);
  });
  await device.back();
  await page.getByRole('button', { name: 'Notes', exact: true }).click();
  await page.getByRole('button', { name: 'Restart' }).click();
  await expect.poll(() => page.title()).toBe('Next Quilldex');
  for (const name of ['Return to previous screen', 'Close']) await page.getByRole('button', { name }).click();
  await app.stop();
  await page.reload();
  await device.newNoteButton.waitFor();
  expect(await page.title()).toBe('Next Quilldex');
  // A page beside the app, which has to come from the device with its own title and not be
  // answered with the app's start page.
  await page.goto(`${app.url}/legal.html`);
  expect(await page.title()).toBe('Attributions');
  await app.resume();
});

test('what the device has lost of the app comes back with the next start, but not from a newer build', async () => {
  const { folder, replaceBuild } = ownBuild();
  const { app, device } = await openApp({ folder, isKept: true });
  const { page } = device;
  await keepsApp(device);
  const html = readFileSync(join(folder, 'index.html'), 'utf8');
  // The start page and each asset it names, once, even if the page mentions it twice.
  const files = ['/', ...new Set(html.match(/\/assets\/[\w.-]+/g))];
  const [build = ''] = await page.evaluate(() => caches.keys());
  /** Those that the device had. */
  const inCache = (act: 'match' | 'delete') =>
    page.evaluate(
      async ([build, files, act]) => {
        const cache = await caches.open(build);
        // Both acts give something truthy for a file that was there, so one function can tell what
        // was found and what was removed.
        const found = await Promise.all(files.map((file) => cache[act](file)));
        return files.filter((_, i) => found[i]);
      },
      [build, files, act] as const,
    );
  // Equal lists mean that none was missing beforehand, so what is found after the reload must have
  // been put back.
  expect(await inCache('delete')).toEqual(files);
  await page.reload();
  await expect.poll(() => inCache('match')).toEqual(files);
  await app.stop();
  await page.reload();
  await page.getByPlaceholder('Email').waitFor();
  await app.resume();

  // With the start page gone from the cache, the reload below has to fetch it and gets the new
  // build's.
  await inCache('delete');
  replaceBuild();
  // The new service worker can't come yet.
  rmSync(join(folder, 'sw.js'));
  await page.reload();
  expect(await page.title()).toBe('Next Quilldex');
  // Both builds have the same worker.
  await expect.poll(() => inCache('match')).toContainEqual(expect.stringContaining('.worker-'));
  // The wait for the worker file comes first, since before the refilling this would hold by
  // itself. A new start page in the old cache would name files that this cache lacks.
  expect(await inCache('match')).not.toContain('/');
});

/**
 * Resolves to true if the hook has taken over the answer, and to false if the request is to go on
 * to the app. Until it resolves, the request waits.
 */
type Hook = (...given: Parameters<RequestListener>) => Promise<boolean>;
/** A device whose line to the app may take its time with a request, or answer it itself. */
async function onLine(app: { url: string }, takes: Hook): Promise<Device> {
  const line = createServer(async (asked, answer) => {
    if (await takes(asked, answer)) return;
    const { url = '', method, headers } = asked;
    const passedOn = request(app.url + url, { method: method!, headers }, (found) => {
      answer.writeHead(found.statusCode!, found.headers);
      found.pipe(answer);
    });
    // Sends the body along and ends the passed-on request, which would otherwise never be
    // complete, even without a body.
    asked.pipe(passedOn);
  });
  // Port 0 lets the system choose a free one, which is read from the address below. Browsers allow
  // service workers on localhost without encryption.
  await new Promise<void>((done) => line.listen(0, done));
  onTestFinished(() => void line.close());
  const device = new Device(`http://localhost:${(line.address() as AddressInfo).port}`);
  onTestFinished(() => device.close());
  await device.open();
  // The hook is already at work during this first start, so what it does from the outset also
  // affects how the app gets kept.
  await keepsApp(device);
  return device;
}
async function titleAfterReload({ page }: Device): Promise<string> {
  await page.reload();
  // The title stands in the HTML before any script has run. The field shows that the build has
  // really started, and it needs a device where nobody is signed in.
  await page.getByPlaceholder('Email').waitFor({ timeout: 10_000 });
  return page.title();
}

test('on a slow line the kept build starts, and the new one as soon as it is there', async () => {
  const { folder, replaceBuild } = ownBuild();
  const app = await startApp({ folder, isKept: true });
  onTestFinished(app.close);
  // One of the new build's files is still on its way.
  let arrive = () => {};
  const arrival = new Promise<void>((done) => {
    arrive = done;
  });
  let hasText = true;
  const device = await onLine(app, async ({ url = '' }, answer) => {
    // Held back until `arrive` is called, then passed on like any other file, as its address isn't
    // "/".
    if (url.includes('/next-index')) await arrival;
    if (url !== '/' || hasText) return false;
    // Sends the head at once and then nothing more, not even an end. The line seems to answer, but
    // the page's text doesn't come.
    answer.writeHead(200, { 'content-type': 'text/html' }).flushHeaders();
    return true;
  });
  hasText = false;
  expect(await titleAfterReload(device)).toBe('Quilldex');
  hasText = true;
  // From here the new start page arrives in full, while the script it names is still held back.
  replaceBuild();
  expect(await titleAfterReload(device)).toBe('Quilldex');
  // The next start already waits for it.
  setTimeout(arrive, 2000);
  // Each pass is another start. Nothing here counts them, so it is the test's own time limit that
  // ends a vain wait.
  while ((await titleAfterReload(device)) !== 'Next Quilldex');
});

test('the app is kept also when its first start has failed', async () => {
  const app = await startApp({ isKept: true });
  onTestFinished(app.close);
  const device = await onLine(app, async ({ url = '', headers }, answer) => {
    // Loses the file just for the page, which asks for it as a script. A fetch by the service
    // worker carries another destination and gets through.
    const isLost = url.includes('/windows-') && headers['sec-fetch-dest'] === 'script';
    if (isLost) answer.writeHead(503).end();
    return isLost;
  });
  // `onLine` has returned by now, so the app was kept. This makes sure that the start had indeed
  // failed.
  await device.page.getByText('Oops!').waitFor();
});

test('a public network’s own page isn’t kept as a file of the app', async () => {
  const { folder, replaceBuild } = ownBuild();
  const app = await startApp({ folder, isKept: true });
  onTestFinished(app.close);
  let isForeign = true;
  const device = await onLine(app, async ({ url = '' }, answer) => {
    const isTaken = isForeign && url.includes('/next-index');
    // Status 200 makes it look like a success, and the hour of `max-age` lets the browser's own
    // cache hold on to it. The content type is what differs from a script.
    const headers = { 'content-type': 'text/html', 'cache-control': 'max-age=3600' };
    if (isTaken) answer.writeHead(200, headers).end('<title>Hotel</title>');
    return isTaken;
  });
  replaceBuild();
  expect(await titleAfterReload(device)).toBe('Quilldex');
  isForeign = false;
  // Every try reloads the page, so the new build may take several starts to arrive after the
  // foreign answer.
  await expect.poll(() => titleAfterReload(device), { timeout: 40_000 }).toBe('Next Quilldex');
});
