// Flings through the long lists of the gallery and tells how many frames came in time, how much was mounted and
// whether a gap ever showed: node ui/kit/gallery/scrolling.mjs [page...]
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium as browsers } from 'playwright-core';
import { build, createServer, preview } from 'vite';

/**
 * The first two entries of `argv` are node and the script, so page names start at index 2.
 */
const pages = process.argv.length > 2 ? process.argv.slice(2) : ['longList', 'longLocations'];
const height = 844;

// What the user gets is measured, not the development build.
const outDir = await mkdtemp(join(tmpdir(), 'gallery-'));
/**
 * Both the entry of the build and the path in the address: the preview serves the page under the
 * path it was built from.
 */
const input = 'ui/kit/gallery/index.html';
await build({ logLevel: 'error', build: { outDir, rolldownOptions: { input: [input] } } });
/**
 * Port 0 lets the system pick a free one; the loop reads it back from the server's address.
 */
const site = await preview({ logLevel: 'error', build: { outDir }, preview: { port: 0 } });
/**
 * This server listens nowhere. It is there to load a TypeScript module from the tools.
 */
const tools = await createServer({ server: { middlewareMode: true }, logLevel: 'error' });
const { chromium } = await tools.ssrLoadModule('/tools/chromium.ts');
const browser = await browsers.launch(chromium);

for (const name of pages) {
  const page = await browser.newPage({ viewport: { width: 390, height }, hasTouch: true });
  const { port } = site.httpServer.address();
  await page.goto(`http://localhost:${port}/${input}?page=${name}&theme=Light`);
  await page.waitForTimeout(1500);
  await page.evaluate(() => {
    const [list] = [...document.querySelectorAll('div')]
      .filter((div) => getComputedStyle(div).overflowY === 'auto')
      .sort((a, b) => b.scrollHeight - a.scrollHeight);
    // `frames` holds the milliseconds between frames and `rows` the greatest mounted height in
    // points, not a count of rows.
    const seen = { frames: [], rows: 0, gaps: 0, moved: 0 };
    globalThis.seen = seen;
    let last = 0;
    let place = 0;
    const look = (now) => {
      const { scrollTop, clientHeight } = list;
      // Frames in which the list stood still are left out, or the pauses between flings would
      // count as frames in time.
      if (last && scrollTop !== place) {
        seen.frames.push(now - last);
        seen.moved += Math.abs(scrollTop - place);
      }
      last = now;
      place = scrollTop;
      // Rows are placed by arithmetic: their tops tell what is covered, without asking the browser for a layout.
      const cells = [...list.querySelectorAll('div')].filter(({ style }) => style.top && style.height);
      const edges = cells.map(({ style }) => [Number.parseFloat(style.top), Number.parseFloat(style.height)]);
      const first = Math.min(...edges.map(([top]) => top));
      const end = Math.max(...edges.map(([top, size]) => top + size));
      seen.rows = Math.max(seen.rows, end - first);
      // Blank space above the first row or below the last one is a gap. With no rows mounted,
      // `first` is Infinity, so that counts too.
      if (first > scrollTop || end < scrollTop + clientHeight) seen.gaps++;
      requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  });
  const touch = await page.context().newCDPSession(page);
  const put = (type, y) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 195, y }] });
  for (let fling = 0; fling < 16; fling++) {
    // Nine moves of 60 points make 540: eleven flings go from 700 up to 160, then five from 150
    // down to 690. Both stay within the window's 844.
    const [start, step] = fling < 11 ? [700, -60] : [150, 60];
    await put('touchStart', start);
    for (let move = 1; move <= 9; move++) {
      await put('touchMove', start + move * step);
      await page.waitForTimeout(8);
    }
    await put('touchEnd');
    // The list coasts on meanwhile, so these frames are measured as well.
    await page.waitForTimeout(350);
  }
  await page.waitForTimeout(600);
  const { frames, rows, gaps, moved } = await page.evaluate(() => globalThis.seen);
  const inTime = frames.filter((time) => time < 17).length / frames.length;
  const slowest = Math.max(...frames).toFixed(0);
  console.log(
    `${name}: ${(100 * inTime).toFixed(1)} % of ${frames.length} frames under 17 ms, slowest ${slowest} ms; ` +
      `${(rows / height).toFixed(1)} screens mounted; ${gaps} frames with a gap; ${Math.round(moved)} points`,
  );
  await page.close();
}
await browser.close();
await rm(outDir, { recursive: true });
// The two servers are still open and would keep the process alive.
process.exit(0);
