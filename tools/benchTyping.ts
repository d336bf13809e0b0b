/** From a key to the frame that shows its letter. */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { rounded, table } from './figures';
import { startServer } from './server';

const FIELDS = { quilldex: 'Quilldex', prosemirror: 'ProseMirror alone', field: 'A bare field' } as const;
const NOTES = [
  { name: 'An ordinary note', size: 3000, wanted: 25 },
  { name: 'A note of 1 MB', size: 1_000_000, wanted: 60 },
];
const KEYS = 150;

interface Typing {
  median: number;
  p95: number;
  worst: number;
}
type Field = keyof typeof FIELDS;
type TypingFigures = Record<Field, Typing>[];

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
        pressed = event.timeStamp;
        // This comes after everything that the frame has to do, drawing included.
        requestAnimationFrame(() => channel.port2.postMessage(null));
      },
      true,
    );
  });
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('End');
  await page.waitForTimeout(1000);
  for (let i = 0; i < KEYS; i++) {
    await page.keyboard.press('abcde '[i % 6]!);
    await page.waitForTimeout(60 + (i % 7));
  }
  const all = await frame.evaluate(() => (globalThis as unknown as { times: number[] }).times);
  const times = all.slice(-KEYS).sort((a, b) => a - b);
  if (times.length < KEYS) throw new Error('Not every key was seen');
  return { median: times[KEYS >> 1]!, p95: times[Math.floor(KEYS * 0.95)]!, worst: times.at(-1)! };
}

export async function measureTyping(
  open: (name: string, url: string) => Promise<Page>,
): Promise<TypingFigures> {
  const { url, close } = await startServer({
    folder: join('dist', 'bench'),
    port: 0,
    service: (_, response) => void response.writeHead(404).end(),
    config: {},
  });
  const figures: TypingFigures = [];
  try {
    for (const { size } of NOTES) {
      const all = {} as Record<Field, Typing>;
      for (const field of Object.keys(FIELDS) as Field[]) {
        const page = await open(`typing-${field}-${size}`, url);
        await page.evaluate(
          ([kind, length]) =>
            (globalThis as unknown as { bench: { write(f: string, n: number): Promise<void> } }).bench.write(
              kind as string,
              length as number,
            ),
          [field, size],
        );
        all[field] = await type(page);
        await page.context().close();
      }
      figures.push(all);
    }
    return figures;
  } finally {
    await close();
  }
}

export function reportTyping(figures: TypingFigures): string {
  const { ms, number, judged } = rounded;
  const cell = ({ median, p95 }: Typing) => `${number(median)}, ${ms(p95)} in 95 of 100`;
  const rows = NOTES.map(({ name, wanted }, i) => {
    const { quilldex, prosemirror, field } = figures[i]!;
    return [name, ms(wanted), judged(cell(quilldex), quilldex.p95, wanted), cell(prosemirror), cell(field)];
  });
  return `## Typing

From a key to the frame that shows its letter.

${table(['', 'wanted in 95 of 100', ...Object.values(FIELDS)], rows)}
`;
}
