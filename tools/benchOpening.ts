/** From the moment in which a long note is wanted until it can be read. */
import type { Frame, Page } from 'playwright-core';

export const LONG_NOTE = 1_000_000;
const LINE =
  '<div>Some <b>words</b> of a note &amp; more of them, so that the line breaks once or twice on a phone</div>';
export const linesOf = (size: number): string => LINE.repeat(Math.ceil(size / LINE.length));

interface Watched {
  /** Since 1970: frames have clocks of their own. */
  shownAt?: number;
}
/** Runs in each page and frame, and notes when the first lines of a text have been drawn. */
function watch(): void {
  const channel = new MessageChannel();
  channel.port1.onmessage = () => {
    (globalThis as Watched).shownAt = performance.timeOrigin + performance.now();
  };
  const look = () => {
    if (document.querySelector('[contenteditable] > :nth-child(3)')) channel.port2.postMessage(null);
    else requestAnimationFrame(look);
  };
  look();
}
/** In this page and in the frames that it opens from now on. */
export async function watchTexts(page: Page): Promise<void> {
  await page.addInitScript(watch);
  await page.evaluate(watch);
}
export const shownAt = (frame: Frame): Promise<number | undefined> =>
  frame.evaluate(() => (globalThis as Watched).shownAt);

/** From the moment in which the finger leaves its row until the first lines of the note are drawn. */
export async function measureLongNote(page: Page, row: string, title: string): Promise<number> {
  const { x, y } = (await page.locator(row, { hasText: title }).boundingBox())!;
  await page.touchscreen.tap(x + 50, y + 10);
  const start = performance.timeOrigin + performance.now();
  for (;;) {
    await page.waitForTimeout(100);
    const times = await Promise.all(page.frames().slice(1).map(shownAt));
    const shown = times.find((time) => time !== undefined);
    if (!shown) continue;
    await page.waitForTimeout(1000);
    await page.getByRole('button', { name: 'Return to previous screen' }).click();
    await page.waitForTimeout(2000);
    return shown - start;
  }
}
