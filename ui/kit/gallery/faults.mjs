// Lists texts that are hard to read (under 4.5 to 1) and controls that are hard to touch (under 44 points) on the pages
// of the gallery: node ui/kit/gallery/faults.mjs [page...]
import { chromium as browsers } from 'playwright-core';
import { createServer } from 'vite';

/**
 * Port 0 lets the system pick a free port, so the real number can be read from the server only
 * once it listens.
 */
const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
await server.listen();
const address = `http://localhost:${server.httpServer.address().port}/ui/kit/gallery/index.html`;
/**
 * Vite loads the launch options because they are in a TypeScript file, which it translates first.
 */
const { chromium } = await server.ssrLoadModule('/tools/chromium.ts');
const browser = await browsers.launch(chromium);
const page = await browser.newPage({ viewport: { width: 390, height: 844 }, hasTouch: true });

/**
 * Runs inside the browser: `page.evaluate` sends the source text of this function, not its
 * surroundings. The helpers must therefore stay inside it, and the result must be plain data,
 * which is why the set becomes an array.
 */
function findFaults() {
  // Takes the numbers out of a computed colour. 'rgb(0, 0, 0)' has three, so its opacity falls
  // back to 1, while 'rgba(0, 0, 0, 0)' gives 0.
  const parse = (colour) => {
    const [r = 0, g = 0, b = 0, a = 1] = (colour.match(/[\d.]+/g) ?? []).map(Number);
    return { r, g, b, a };
  };
  const over = (top, under) => {
    const mix = (channel) => top[channel] * top.a + under[channel] * (1 - top.a);
    return { r: mix('r'), g: mix('g'), b: mix('b'), a: 1 };
  };
  // Relative luminance as WCAG defines it, from 0 for black to 1 for white.
  const light = ({ r, g, b }) => {
    const [x, y, z] = [r, g, b].map((value) => {
      const part = value / 255;
      return part <= 0.03928 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * x + 0.7152 * y + 0.0722 * z;
  };
  /** What lies under the text, from the page up to the view that holds it. */
  const ground = (element) => {
    // Gathered from the text upwards and then reversed, because colours must be laid on from the
    // bottom: white first, the text's own element last.
    const above = [];
    for (let view = element; view; view = view.parentElement) above.push(view);
    return above
      .reverse()
      .reduce(
        (under, view) => over(parse(getComputedStyle(view).backgroundColor), under),
        parse('rgb(255,255,255)'),
      );
  };
  const isOff = (element) => element.closest('[aria-disabled=true], [aria-hidden=true], :disabled') !== null;
  // A set, so that the same message from many rows is printed once per page and theme.
  const faults = new Set();
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let text = walker.nextNode(); text; text = walker.nextNode()) {
    const element = text.parentElement;
    const box = element.getBoundingClientRect();
    if (
      !text.data.trim() ||
      !box.width ||
      !element.checkVisibility({ visibilityProperty: true }) ||
      isOff(element)
    )
      continue;
    if (element.closest('script, style')) continue;
    const under = ground(element);
    // Opacity fades a whole subtree and the computed value of a child does not include it, so the
    // values are multiplied: 0.5 inside 0.5 leaves 0.25. Text left under 0.05 counts as unseen.
    let opacity = 1;
    for (let view = element; view; view = view.parentElement)
      opacity *= Number(getComputedStyle(view).opacity);
    if (opacity < 0.05) continue;
    const colour = parse(getComputedStyle(element).color);
    const [a, b] = [light(over({ ...colour, a: colour.a * opacity }, under)), light(under)];
    // Black on white gives 1.05 / 0.05, or 21. The grey #777777 on white reaches about 4.48 and is
    // listed, though rounding prints it as 4.5.
    const contrast = (Math.max(a, b) + 0.05) / (Math.min(a, b) + 0.05);
    if (contrast < 4.5) faults.add(`${contrast.toFixed(1)} to 1: "${text.data.slice(0, 40)}"`);
  }
  const controls =
    '[role=button], [role=radio], [role=switch], [role=tab], [role=checkbox], button, input, a';
  for (const control of document.querySelectorAll(controls)) {
    const { width, height } = control.getBoundingClientRect();
    // A little under 44, so that a fraction lost in layout is not reported. Either side being too
    // short is enough.
    if (!width || isOff(control) || (width >= 43.9 && height >= 43.9)) continue;
    const name = control.getAttribute('aria-label') ?? control.textContent;
    faults.add(
      `${Math.round(width)} x ${Math.round(height)}: ${control.getAttribute('role') ?? control.tagName} "${name.slice(0, 40)}"`,
    );
  }
  return [...faults];
}

await page.goto(address);
// The names below are read from the rows of the index, so these must have been drawn. The long
// limit leaves time for Vite's first build of the page.
await page.waitForSelector('[role=button]', { timeout: 60_000 });
const wanted = process.argv.slice(2);
const names = wanted.length
  ? wanted
  : (await page.locator('[role=button]').allInnerTexts()).map((name) => name.trim());
for (const name of names)
  for (const theme of ['Light', 'Dark']) {
    await page.goto(`${address}?page=${name}&theme=${theme}`);
    await page.waitForTimeout(900);
    for (const fault of await page.evaluate(findFaults)) console.log(`${name}, ${theme}: ${fault}`);
  }
await browser.close();
await server.close();
process.exit(0);
