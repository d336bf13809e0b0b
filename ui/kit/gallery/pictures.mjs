// Takes a picture of every page of the gallery in both themes: node ui/kit/gallery/pictures.mjs FOLDER [page...]
import { chromium as browsers } from 'playwright-core';
import { createServer } from 'vite';

const [folder = 'pictures', ...wanted] = process.argv.slice(2);
const variants = { Light: 'theme=Light', Dark: 'theme=Dark', Large: 'theme=Light&font=1.4&lang=de' };

const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
await server.listen();
const address = `http://localhost:${server.httpServer.address().port}/ui/kit/gallery/index.html`;
const { chromium } = await server.ssrLoadModule('/tools/chromium.ts');
const browser = await browsers.launch(chromium);
const page = await browser.newPage({
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: 1,
  hasTouch: true,
});
page.on(
  'console',
  (message) => /error|warning/.test(message.type()) && console.log(message.text().slice(0, 400)),
);
page.on('pageerror', (error) => console.log(String(error)));

await page.goto(address);
await page.waitForSelector('[role=button]', { timeout: 60_000 });
const names = wanted.length
  ? wanted
  : (await page.locator('[role=button]').allInnerTexts()).map((name) => name.trim());
for (const name of names)
  for (const [variant, query] of Object.entries(variants)) {
    await page.goto(`${address}?page=${name}&${query}`);
    await page.waitForTimeout(900);
    await page.screenshot({ path: `${folder}/${name}-${variant}.png` });
  }
await browser.close();
await server.close();
process.exit(0);
