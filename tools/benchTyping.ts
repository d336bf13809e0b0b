/** How long a text takes to be drawn, and each letter that is typed into it. */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { LONG_NOTE, shownAt, watchTexts } from './benchOpening';
import { rounded, table } from './figures';
import { startServer } from './server';

/**
 * The order here is the order of the headings. `reportTyping` writes its cells by hand in that
 * order, so a new or moved field must be changed there as well.
 */
const FIELDS = { quilldex: 'Quilldex', prosemirror: 'ProseMirror alone', field: 'A bare field' } as const;
/**
 * `wanted` is the limit in milliseconds for 95 of 100 keys. The long note must stay last, since
 * the report takes its table of openings from the last entry.
 */
const NOTES = [
  { name: 'An ordinary note', size: 3000, wanted: 25 },
  { name: 'A note of 1 MB', size: LONG_NOTE, wanted: 60 },
];
const KEYS = 150;
const OPENINGS = 3;

interface Typing {
  median: number;
  p95: number;
  worst: number;
}
/** Milliseconds until the first lines can be read, and until the text can be written in. */
interface Opening {
  first: number;
  whole: number;
}
type Field = keyof typeof FIELDS;
type TypingFigures = Record<Field, Typing & { opening: Opening }>[];

/**
 * Has the page write a text of this size, and returns both times counted from the moment that
 * `write` gives back. The watcher must be there first, because its script only reaches frames that
 * open later.
 */
async function fill(page: Page, field: Field, size: number): Promise<Opening> {
  await watchTexts(page);
  const begun = await page.evaluate(
    ([kind, length]) =>
      (globalThis as unknown as { bench: { write(f: string, n: number): Promise<number> } }).bench.write(
        kind as string,
        length as number,
      ),
    [field, size],
  );
  // The frame opened last holds the text. If the field has no frame of its own, this is the page
  // itself.
  const frame = page.frames().at(-1)!;
  // The timeout is set within a frame's callback and so runs after it. Adding `timeOrigin` gives a
  // time since 1970, which can be compared with times from other frames.
  const end = await frame.evaluate(
    () =>
      new Promise<number>((resolve) =>
        requestAnimationFrame(() => setTimeout(() => resolve(performance.timeOrigin + performance.now()))),
      ),
  );
  const first = await shownAt(frame);
  if (first === undefined) throw new Error('No text was seen');
  return { first: first - begun, whole: end - begun };
}

/**
 * Types into the text that `fill` has left in the page, and measures from each key to the end of
 * the frame that follows it.
 */
async function type(page: Page): Promise<Typing> {
  const frame = page.frames().at(-1)!;
  await frame.evaluate(() => {
    const times: number[] = [];
    Object.assign(globalThis, { times });
    const channel = new MessageChannel();
    let pressed = 0;
    channel.port1.onmessage = () => times.push(performance.now() - pressed);
    document.addEventListener(
      'keydown',
      (event) => {
        // The event's own time is when the key arrived, so a wait behind other work of the thread
        // counts too.
        pressed = event.timeStamp;
        // This comes after everything that the frame has to do, drawing included.
        requestAnimationFrame(() => channel.port2.postMessage(null));
      },
      true,
    );
  });
  // Puts the caret at the end of the first line. These keys are recorded as well.
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('End');
  await page.waitForTimeout(1000);
  for (let i = 0; i < KEYS; i++) {
    await page.keyboard.press('abcde '[i % 6]!);
    // The pause goes from 60 to 66 ms and round again, so the keys don't keep one fixed rhythm.
    await page.waitForTimeout(60 + (i % 7));
  }
  const all = await frame.evaluate(() => (globalThis as unknown as { times: number[] }).times);
  // Keeps the typed keys and drops the earlier ones that only moved the caret.
  const times = all.slice(-KEYS).sort((a, b) => a - b);
  if (times.length < KEYS) throw new Error('Not every key was seen');
  // Of 150 sorted times, the median is at 75 and `p95` at 142, the whole part of 142.5, which
  // leaves seven above it.
  return { median: times[KEYS >> 1]!, p95: times[Math.floor(KEYS * 0.95)]!, worst: times.at(-1)! };
}

export async function measureTyping(
  open: (name: string, url: string) => Promise<Page>,
): Promise<TypingFigures> {
  const { url, close } = await startServer({
    folder: join('dist', 'bench'),
    port: 0,
    // The fields are measured without a service, so each request to it gets a 404.
    service: (_, response) => void response.writeHead(404).end(),
    config: {},
  });
  const figures: TypingFigures = [];
  try {
    for (const { size } of NOTES) {
      const all = {} as TypingFigures[number];
      for (const field of Object.keys(FIELDS) as Field[]) {
        const openings: Opening[] = [];
        let typing: Typing | undefined;
        // Every opening gets a new page, as a second one in the same page would find things
        // already loaded. Only the third page is typed into, which sets `typing` and ends the
        // loop.
        while (!typing) {
          const page = await open(`typing-${field}-${size}-${openings.length}`, url);
          openings.push(await fill(page, field, size));
          if (openings.length === OPENINGS) typing = await type(page);
          await page.context().close();
        }
        openings.sort((a, b) => a.first - b.first);
        // The opening with the middle `first` is taken as a whole, at 3 >> 1 = 1. Its `whole`
        // belongs to the same opening and needn't be the median of its kind.
        all[field] = { ...typing, opening: openings[OPENINGS >> 1]! };
      }
      figures.push(all);
    }
    return figures;
  } finally {
    await close();
  }
}

export function reportTyping(figures: TypingFigures): string {
  const { ms, seconds, number, judged } = rounded;
  const cell = ({ median, p95 }: Typing) => `${number(median)}, ${ms(p95)} in 95 of 100`;
  const rows = NOTES.map(({ name, wanted }, i) => {
    // `measureTyping` adds one entry for each note in the order of `NOTES`, so the same index fits
    // both.
    const { quilldex, prosemirror, field } = figures[i]!;
    return [name, ms(wanted), judged(cell(quilldex), quilldex.p95, wanted), cell(prosemirror), cell(field)];
  });
  const { quilldex, prosemirror, field } = figures.at(-1)!;
  // Only the first lines have a limit, of one second. The other row shows its time without a
  // verdict.
  const openings = (['first', 'whole'] as const).map((part) => {
    const own = quilldex.opening[part];
    const [name, wanted, text] =
      part === 'first'
        ? ['Its first lines are drawn', seconds(1000), judged(seconds(own), own, 1000)]
        : ['It can be written in', '', seconds(own)];
    return [name, wanted, text, seconds(prosemirror.opening[part]), seconds(field.opening[part])];
  });
  return `## Typing

From a key to the frame that shows its letter.

${table(['', 'wanted in 95 of 100', ...Object.values(FIELDS)], rows)}

From the markup of a note of 1 MB to the screen:

${table(['', 'wanted', ...Object.values(FIELDS)], openings)}
`;
}
