// Takes a picture of every screen of the app, in both themes, with larger texts and in a wide window:
// node tools/screens.mjs FOLDER
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium as browsers } from 'playwright-core';
import { createServer } from 'vite';

const [folder = 'pictures'] = process.argv.slice(2);
const phone = { width: 390, height: 844 };
/**
 * All but `fontSize` are options of the browser context. The usual size is 16 pixels, so 32
 * doubles the texts.
 */
const variants = {
  Light: { viewport: phone, colorScheme: 'light' },
  Dark: { viewport: phone, colorScheme: 'dark' },
  Large: { viewport: phone, colorScheme: 'light', fontSize: 21 },
  Largest: { viewport: phone, colorScheme: 'dark', fontSize: 32 },
  Low: { viewport: { width: 360, height: 640 }, colorScheme: 'light' },
  Wide: { viewport: { width: 1024, height: 768 }, colorScheme: 'light' },
};

/**
 * Set before the server is created, so that code loaded in this process finds a fresh folder,
 * which is deleted at the end.
 */
const dataDir = mkdtempSync(join(tmpdir(), 'screens-'));
process.env.DATA_DIR = dataDir;
const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
await server.listen();
/**
 * Port 0 lets the system choose a free port, so the real one is known only after `listen`.
 */
const address = `http://localhost:${server.httpServer.address().port}`;
/**
 * Vite loads these TypeScript modules for this plain script. This `chromium` holds launch options;
 * Playwright's own is imported as `browsers`.
 */
const { chromium } = await server.ssrLoadModule('/tools/chromium.ts');
const { demoAccount } = await server.ssrLoadModule('/noteservice/demo/index.ts');
const browser = await browsers.launch(chromium);

/**
 * A new context starts without cookies or storage, so each variant logs in again, though all share
 * one server and its data.
 */
async function takePictures(variant, { fontSize, ...options }) {
  const context = await browser.newContext({ ...options, hasTouch: true });
  if (fontSize)
    await context.addInitScript((size) => {
      // This runs in the page, so the size must be handed over as an argument. The root element
      // may not exist yet at that time, hence the `?.` and the second call once the document is
      // read.
      const grow = () => document.documentElement?.style.setProperty('font-size', `${size}px`);
      grow();
      document.addEventListener('DOMContentLoaded', grow);
    }, fontSize);
  const page = await context.newPage();
  page.on('pageerror', (error) => console.log(variant, String(error)));
  // Waits a fixed time for the screen to settle. Files are named like `4-notes-Dark.png`.
  const take = async (name) => {
    await page.waitForTimeout(900);
    await page.screenshot({ path: join(folder, `${name}-${variant}.png`) });
  };
  const press = (name) => page.getByRole('button', { name, exact: true }).first().click();
  /** Rows that are far away aren't in the document, so scroll there. */
  const follow = async (link, distance) => {
    // The wheel acts on what is under the pointer, so that goes over the list first. A negative
    // distance scrolls up.
    await page.mouse.move(150, 400);
    await page.mouse.wheel(0, distance);
    await page.getByRole('link', { name: link, exact: true }).click();
  };
  const open = async (title) => {
    await page.getByRole('button', { name: title }).first().click();
    // The note is shown in a frame, whose content can arrive after the click.
    await page.frameLocator(`iframe[title^="${title}"]`).locator('main').waitFor();
  };

  await page.goto(address);
  await page.getByPlaceholder('Email').waitFor({ timeout: 60_000 });
  await take('1-address');
  // An address other than the demo account's leads to the screen for new accounts. No password is
  // entered there, and reloading brings back the form for the address.
  await page.getByPlaceholder('Email').fill(`new-${demoAccount.email}`);
  await press('Continue');
  await page.getByPlaceholder('Password').waitFor();
  await take('2-new-account');
  await page.reload();
  await page.getByPlaceholder('Email').fill(demoAccount.email);
  await press('Continue');
  await page.getByPlaceholder('Password').waitFor();
  await take('3-password');
  await page.getByPlaceholder('Password').fill(demoAccount.password);
  await press('Log in');
  await page.getByRole('button', { name: 'New note', exact: true }).waitFor({ timeout: 60_000 });
  await take('4-notes');
  await page.mouse.move(150, 400);
  await page.mouse.wheel(0, 700);
  await take('5-notes-further-down');
  // Undoes the scrolling before the next pictures.
  await page.mouse.wheel(0, -700);
  await press('Menu');
  await take('6-drawer');
  await follow('Trash', 5000);
  await take('7-trash');
  await press('Menu');
  await follow('Notes', -5000);
  await open('Lantern evening');
  await take('8-note');
  await press('Edit');
  await take('9-note-being-written');
  await press('Done');
  // In the wide window `New note` is pressed without going back first.
  if (variant !== 'Wide') await press('Return to previous screen');
  await press('New note');
  await take('10-new-note');
  await context.close();
}

try {
  for (const [variant, options] of Object.entries(variants)) await takePictures(variant, options);
} finally {
  // Also runs when a variant fails; the folder goes last, after the server that uses it has
  // closed.
  await browser.close();
  await server.close();
  rmSync(dataDir, { recursive: true, force: true });
}
// Reached only if all variants went through; it ends the process even if something is still open.
process.exit(0);
