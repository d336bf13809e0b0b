// Takes pictures of every page of the gallery, screen by screen, in both themes and with larger texts:
// node ui/kit/gallery/pictures.mjs FOLDER [page...]
import { chromium as browsers } from 'playwright-core';
import { createServer } from 'vite';

/**
 * The first argument is the folder, so naming pages requires naming it too: "out empty films"
 * gives the folder out and two pages.
 */
const [folder = 'pictures', ...wanted] = process.argv.slice(2);
const variants = {
  Light: 'theme=Light',
  Dark: 'theme=Dark',
  Large: 'theme=Light&font=1.3&lang=de',
  Largest: 'theme=Dark&font=2',
};
const mostScreens = 8;

/**
 * Port 0 lets the system choose a free port, so the address can be read only after listen.
 */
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

/** Scrolls the highest scroll view down by almost its height; false at its end. */
const scrollOn = () => {
  // Runs inside the browser through evaluate, so it cannot use variables of this script. The
  // tallest scrollable div wins.
  const [view] = [...document.querySelectorAll('div')]
    .filter((div) => getComputedStyle(div).overflowY === 'auto' && div.scrollHeight > div.clientHeight + 1)
    .sort((a, b) => b.clientHeight - a.clientHeight);
  const before = view?.scrollTop;
  // The 60 left over is an overlap between pictures: a view 844 high moves from 0 to 784.
  view?.scrollBy({ top: view.clientHeight - 60, behavior: 'instant' });
  // False also when nothing scrolls, which ends the page after one picture.
  return view !== undefined && view.scrollTop > before;
};

const first = await openPage();
await first.goto(address);
await first.waitForSelector('[role=button]', { timeout: 60_000 });
const names = wanted.length
  ? wanted
  : (await first.locator('[role=button]').allInnerTexts()).map((name) => name.trim());
await first.close();

// The variants run at the same time, each in its own browser page; within a variant the gallery
// pages follow one another.
await Promise.all(
  Object.entries(variants).map(async ([variant, query]) => {
    const page = await openPage();
    for (const name of names) {
      await page.goto(`${address}?page=${name}&${query}`);
      await page.waitForTimeout(1200);
      for (let screen = 1; screen <= mostScreens; screen++) {
        // The first screen has no number: empty-Dark.png, then empty-Dark-2.png.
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
