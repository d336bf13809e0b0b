// Draws the pictures inside the hint animations anew: node ui/kit/gallery/hints.mjs
import { writeFile } from 'node:fs/promises';
import { chromium as browsers } from 'playwright-core';
import { createServer } from 'vite';

const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
await server.listen();
const { chromium } = await server.ssrLoadModule('/tools/chromium.ts');
const browser = await browsers.launch(chromium);
/**
 * Three pixels to a point: the note of 219 x 260 is saved as 657 x 780. The five frames with their
 * gaps take 1784 points, so they fit the height without scrolling.
 */
const page = await browser.newPage({ viewport: { width: 400, height: 1900 }, deviceScaleFactor: 3 });
const address = `http://localhost:${server.httpServer.address().port}/ui/kit/gallery/index.html?page=hintPictures`;

// Written at the end: the page reloads with each new file.
const files = new Map();
for (const theme of ['Light', 'Dark']) {
  await page.goto(`${address}&theme=${theme}`);
  await page.waitForTimeout(1200);
  for (const name of ['navigation', 'results', 'note', 'field', 'found']) {
    // These two fill a phone screen and are saved as JPEG, where `omitBackground` would have no
    // effect. 'navigation' in the light theme becomes `navigation-light.jpg`.
    const isFullScreen = name === 'navigation' || name === 'results';
    const file = `ui/kit/theme/hints/${name}-${theme.toLowerCase()}.${isFullScreen ? 'jpg' : 'png'}`;
    const format = isFullScreen ? { type: 'jpeg', quality: 55 } : { omitBackground: true };
    // `name` must equal the `id` of a `Frame` in hints.tsx, which passes it on as its test id.
    files.set(file, await page.getByTestId(name).screenshot(format));
  }
}
for (const [file, bytes] of files) await writeFile(file, bytes);
await browser.close();
process.exit(0);
