// Takes the pictures of the README anew, of the app as `npm start` shows it: node tools/readmePictures.mjs
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium as browsers } from 'playwright-core';
import { createServer } from 'vite';

const dataDir = mkdtempSync(join(tmpdir(), 'pictures-'));
process.env.DATA_DIR = dataDir;
process.env.VITE_FEATURES = JSON.parse(readFileSync(join('tools', 'finished.json'), 'utf8')).join();
const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
await server.listen();
const { chromium } = await server.ssrLoadModule('/tools/chromium.ts');
const { demoAccount } = await server.ssrLoadModule('/noteservice/demo/index.ts');
const browser = await browsers.launch({
  ...chromium,
  // Frames would else be drawn with fewer points, and look blurred.
  args: [...(chromium.args ?? []), '--force-device-scale-factor=2'],
});
try {
  const page = await browser.newPage({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
  });
  // The code of screens comes one file at a time here, so that all takes longer than in the built app.
  page.setDefaultTimeout(120_000);
  const button = (name) => page.getByRole('button', { name, exact: true }).first();
  /** Takes a picture once everything else has come to rest. */
  const take = async (name) => {
    await page.waitForTimeout(12_000);
    const hint = page.getByText('You can email a copy');
    if (await hint.isVisible()) {
      await hint.click();
      await page.waitForTimeout(1000);
    }
    await page.screenshot({ path: join('docs', `${name}.png`) });
  };
  const goTo = async (place) => {
    await button('Menu').click();
    await page.getByRole('link', { name: place, exact: true }).click();
  };
  await page.goto(`http://localhost:${server.httpServer.address().port}`);
  await page.getByPlaceholder('Email').fill(demoAccount.email);
  await button('Continue').click();
  await page.getByPlaceholder('Password').fill(demoAccount.password);
  await button('Log in').click();
  await button('New note').waitFor();
  await goTo('Notes');
  const row = (title) => page.getByRole('button', { name: title }).first();
  // Their photos may come long after the rows.
  for (const title of ['Lantern evening', 'Kitchen: everything']) await row(title).locator('img').waitFor();
  await take('notes');
  await row('Kitchen: everything').click();
  await page.frameLocator('iframe[title^="Kitchen"]').locator('main').waitFor();
  await button('Edit').click();
  await take('editor');
  await button('Done').click();
  await button('Return to previous screen').click();
  await goTo('Home');
  await take('home');
} finally {
  await browser.close();
  await server.close();
  rmSync(dataDir, { recursive: true, force: true });
}
