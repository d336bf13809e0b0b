// Takes pictures of every page of the gallery in both themes and with large type, going down the page a screen at a
// time: node ui/kit/gallery/pictures.mjs FOLDER [page...]
import { chromium as browsers } from 'playwright-core';
import { createServer } from 'vite';

const [folder = 'pictures', ...wanted] = process.argv.slice(2);
const variants = {
  Light: 'theme=Light',
  Dark: 'theme=Dark',
  Large: 'theme=Light&font=1.3',
  Largest: 'theme=Dark&font=2',
};
const mostScreens = 4;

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

/** Scrolls the highest scroll view down by its height; false at its end. */
const goDown = () =>
  page.evaluate(() => {
    const [view] = [...document.querySelectorAll('div')]
      .filter((div) => getComputedStyle(div).overflowY === 'auto' && div.scrollHeight > div.clientHeight + 1)
      .sort((a, b) => b.clientHeight - a.clientHeight);
    const before = view?.scrollTop;
    view?.scrollBy({ top: view.clientHeight - 40, behavior: 'instant' });
    return view !== undefined && view.scrollTop > before;
  });

await page.goto(address);
await page.waitForSelector('[role=button]', { timeout: 60_000 });
const names = wanted.length
  ? wanted
  : (await page.locator('[role=button]').allInnerTexts()).map((name) => name.trim());
for (const name of names)
  for (const [variant, query] of Object.entries(variants)) {
    await page.goto(`${address}?page=${name}&${query}`);
    await page.waitForTimeout(900);
    for (let screen = 1; screen === 1 || (screen <= mostScreens && (await goDown())); screen++) {
      if (screen > 1) await page.waitForTimeout(150);
      await page.screenshot({ path: `${folder}/${name}-${variant}${screen > 1 ? screen : ''}.png` });
    }
  }
await browser.close();
await server.close();
process.exit(0);
