import { expect, test } from 'vitest';
import { type Device, signedIn } from './app';

interface Routes {
  routes: Record<string, () => void>;
  close(): boolean;
}
declare const quilldexRoutes: Routes;

/** The first field that can be touched; what a note is written in is a frame that runs scripts, unlike pages to read. */
const findField = (device: Device) =>
  device.page.evaluateHandle(() => {
    // Home lies below the others, which may take a while to come, and has a pad of its own.
    const fields = document.querySelectorAll<HTMLElement>(
      'input, textarea:not([aria-label*="Scratch pad"]), [role=searchbox], iframe[sandbox=allow-scripts]',
    );
    return [...fields].find((field) => {
      const { left, top, width, height } = field.getBoundingClientRect();
      const front = document.elementFromPoint(left + width / 2, top + Math.min(height / 2, 100));
      return front !== null && field.contains(front);
    });
  });
const WORDS = 'Groceries for Sunday';
/** Where the words stand now, wherever that is. */
const isWritten = async (device: Device): Promise<boolean> => {
  const inFields = await device.page.evaluate(
    (words) =>
      [...document.querySelectorAll('input, textarea')].some((field) =>
        (field as HTMLInputElement).value.includes(words),
      ),
    WORDS,
  );
  if (inFields) return true;
  const frames = device.page.frames().slice(1);
  const texts = await Promise.all(
    frames.map((frame) => frame.evaluate(() => document.body.textContent ?? '').catch(() => '')),
  );
  return texts.some((text) => text.includes(WORDS));
};

/** The app's own texts of which not all can be read. They stand in brackets, and are as long as translations may get. */
const cutTexts = (device: Device) =>
  device.page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('#root [dir], body > div [dir]')]
      .filter((text) => {
        if (!/^\[[^[]*$/.test(text.textContent ?? '') || text.querySelector('[dir]')) return false;
        if (!text.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return false;
        const { overflow } = getComputedStyle(text);
        return (
          overflow !== 'visible' &&
          (text.scrollWidth > text.clientWidth + 1 || text.scrollHeight > text.clientHeight + 3)
        );
      })
      .map((text) => text.textContent),
  );

/** They are tried side by side, since most of the time is waiting. */
interface Size {
  width: number;
  height: number;
  keyboard: number;
  hasLongTexts?: boolean;
}
const sizes: readonly Size[] = [
  { width: 390, height: 844, keyboard: 336, hasLongTexts: true },
  { width: 390, height: 450, keyboard: 200 },
  { width: 1024, height: 400, keyboard: 180 },
  { width: 1024, height: 768, keyboard: 368 },
];
test('every screen opens at every size, and what is typed outlives the keyboard', {
  timeout: 600_000,
}, async () => {
  const devices = await Promise.all(sizes.map(() => signedIn()));
  const found = await Promise.all(sizes.map((size, i) => tryScreens(devices[i]!.device, size)));
  expect(found.flatMap(({ failed }) => failed)).toEqual([]);
  for (const { writtenIn } of found)
    expect(writtenIn).toEqual(expect.arrayContaining(['NoteEditor', 'SearchScreen', 'TagList']));
});

async function tryScreens(device: Device, { width, height, keyboard, hasLongTexts }: Size) {
  const { page } = device;
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Emulation.setTouchEmulationEnabled', { enabled: true });
  await page.setViewportSize({ width, height });
  if (hasLongTexts)
    await page.addInitScript(() =>
      Object.defineProperty(navigator, 'languages', { get: () => ['en-x-long'] }),
    );
  await page.reload();
  await page
    .getByRole('button', { name: /New note/ })
    .first()
    .waitFor();
  const names = await page.evaluate(() => Object.keys(quilldexRoutes.routes));
  expect(names).toContain('NoteEditor');
  const failed: string[] = [];
  // Home lies below all others.
  const cut = new Set(await cutTexts(device));
  const writtenIn: string[] = [];
  for (const name of names) {
    await page.evaluate((name) => quilldexRoutes.routes[name]!(), name);
    await page.waitForTimeout(800);
    if (await page.getByText(/^\[?Your notes are safe\.[x \]]*$/).isVisible())
      failed.push(`${name} can’t be shown: does its route need a sample?`);
    if (hasLongTexts)
      for (const text of await cutTexts(device)) if (!cut.has(text)) failed.push(`${name} cuts "${text}"`);
    const field = (await findField(device)).asElement();
    if (field) {
      writtenIn.push(name);
      await field.click().catch((error: Error) => {
        throw new Error(`The field of ${name} can’t be touched at ${width} x ${height}`, { cause: error });
      });
      await page.waitForTimeout(200);
      await page.keyboard.type(WORDS);
      for (const free of [height - keyboard, height]) {
        await page.setViewportSize({ width, height: free });
        await page.waitForTimeout(400);
        if (!(await isWritten(device))) failed.push(`${name} forgets what was typed at ${width} x ${free}`);
      }
    }
    while (await page.evaluate(() => quilldexRoutes.close()));
    await page.waitForTimeout(300);
    // The files of samples don't exist, which some screens say in a question that outlives them.
    const question = page.getByRole('alertdialog');
    if (await question.isVisible()) {
      await question.getByRole('button').last().click();
      await question.waitFor({ state: 'detached' });
    }
  }
  return { failed, writtenIn };
}
