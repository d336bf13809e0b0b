// Takes pictures of every page of the gallery, screen by screen, in both themes and with larger texts:
// node ui/kit/gallery/pictures.mjs FOLDER [page...]
import { chromium as browsers } from 'playwright-core';
import { createServer } from 'vite';

const [folder = 'pictures', ...wanted] = process.argv.slice(2);
const variants = {
  Light: 'theme=Light',
  Dark: 'theme=Dark',
  Large: 'theme=Light&font=1.3',
  Largest: 'theme=Dark&font=2',
};
const mostScreens = 8;

const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
await server.listen();
const address = `http://localhost:${server.httpServer.address().port}/ui/kit/gallery/index.html`;
const { chromium } = await server.ssrLoadModule('/tools/chromium.ts');
const browser = await browsers.launch(chromium);

async function openPage() {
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
  return page;
}

/** Moves the page's own scroller on by almost a screen; false at its end. */
const scrollOn = () => {
  const scroller = [...document.querySelectorAll('#root *')].find(
    (element) =>
      element.scrollHeight > element.clientHeight + 1 && getComputedStyle(element).overflowY === 'auto',
  );
  const before = scroller?.scrollTop;
  scroller?.scrollBy({ top: 780, behavior: 'instant' });
  return scroller !== undefined && scroller.scrollTop > before;
};

const first = await openPage();
await first.goto(address);
await first.waitForSelector('[role=button]', { timeout: 60_000 });
const names = wanted.length
  ? wanted
  : (await first.locator('[role=button]').allInnerTexts()).map((name) => name.trim());
await first.close();

await Promise.all(
  Object.entries(variants).map(async ([variant, query]) => {
    const page = await openPage();
    for (const name of names) {
      await page.goto(`${address}?page=${name}&${query}`);
      await page.waitForTimeout(1200);
      for (let screen = 1; screen <= mostScreens; screen++) {
        await page.screenshot({ path: `${folder}/${name}-${variant}${screen > 1 ? `-${screen}` : ''}.png` });
        if (!(await page.evaluate(scrollOn))) break;
        await page.waitForTimeout(100);
      }
    }
  }),
);
await browser.close();
await server.close();
process.exit(0);
