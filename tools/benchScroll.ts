/** How smoothly the list of notes follows a finger: flings by touch, with the work of the page's thread in each frame. */
import type { CDPSession, Page } from 'playwright-core';
import type { ScrollFigures } from './figures';

const LIST = '[data-testid="note-list"]';
const MARK = 'frame of a scroll';

/** What one frame after the other was like, while the list moved. */
interface Seen {
  /** Milliseconds from the frame before. */
  frames: number[];
  /** The most rows that were in the document, in screens. */
  mounted: number;
  /** Frames in which a part of the window had no row. */
  gaps: number;
  /** Frames in which the page wrote to the data layer. */
  messages: number;
}
type Watched = { seen: Seen; isOver?: boolean; sent?: number };

/** Must run before the page is loaded. */
export async function countMessages(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const watched = globalThis as unknown as Watched;
    watched.sent = 0;
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (...args: unknown[]) {
      watched.sent!++;
      return (postMessage as (...args: unknown[]) => void).apply(this, args);
    };
  });
}

function watch([selector, mark]: readonly [string, string]): void {
  const list = document.querySelector(selector)!;
  const watched = globalThis as unknown as Watched;
  const seen: Seen = { frames: [], mounted: 0, gaps: 0, messages: 0 };
  Object.assign(watched, { seen, isOver: false });
  let last = 0;
  let place = list.scrollTop;
  let sent = watched.sent ?? 0;
  const body = list.querySelector('[style*="top: "][style*="height: "]')!.parentElement!;
  const rows = body.children as unknown as Iterable<HTMLElement>;
  // The title of the list is above the rows.
  const above = body.offsetTop;
  const look = (now: number) => {
    if (watched.isOver) return;
    performance.mark(mark);
    const { scrollTop, clientHeight } = list;
    if (last && scrollTop !== place) {
      seen.frames.push(now - last);
      if (watched.sent !== sent) seen.messages++;
      // Rows are placed by arithmetic: their tops tell what is covered, without asking the browser for a layout.
      let first = Number.POSITIVE_INFINITY;
      let end = 0;
      for (const { style } of rows) {
        const top = above + Number.parseFloat(style.top);
        first = Math.min(first, top);
        end = Math.max(end, top + Number.parseFloat(style.height));
      }
      seen.mounted = Math.max(seen.mounted, (end - first) / clientHeight);
      if (first > Math.max(scrollTop, above) || end < scrollTop + clientHeight) seen.gaps++;
    }
    sent = watched.sent ?? 0;
    last = now;
    place = scrollTop;
    requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
}

interface TraceEvent {
  name: string;
  ts: number;
  pid: number;
  tid: number;
  /** Microseconds for which the thread really ran. */
  tdur?: number;
}
async function traced(session: CDPSession, act: () => Promise<void>): Promise<TraceEvent[]> {
  const events: TraceEvent[] = [];
  session.on('Tracing.dataCollected', ({ value }) => void events.push(...(value as unknown as TraceEvent[])));
  const includedCategories = ['blink.user_timing', 'disabled-by-default-devtools.timeline'];
  await session.send('Tracing.start', {
    transferMode: 'ReportEvents',
    traceConfig: { includedCategories, excludedCategories: ['*'] },
  });
  await act();
  const complete = new Promise((done) => session.once('Tracing.tracingComplete', done));
  await session.send('Tracing.end');
  await complete;
  return events;
}
/** The work of the page's thread from each mark to the next. */
function workPerFrame(events: readonly TraceEvent[]): number[] {
  const marks = events.filter(({ name }) => name === MARK).sort((a, b) => a.ts - b.ts);
  const [{ pid, tid } = { pid: 0, tid: 0 }] = marks;
  const work = marks.map(() => 0);
  const tasks = events.filter((one) => one.name === 'RunTask' && one.pid === pid && one.tid === tid);
  tasks.sort((a, b) => a.ts - b.ts);
  let frame = -1;
  for (const { ts, tdur = 0 } of tasks) {
    // The task that draws a frame begins just before its mark.
    while (frame + 1 < marks.length && marks[frame + 1]!.ts <= ts) frame++;
    if (frame >= 0) work[frame]! += tdur / 1000;
  }
  return work;
}

/** The browser works out the finger's speed from these times, so a busy machine gets the same flings. */
async function fling(session: CDPSession, page: Page, step: number): Promise<void> {
  const start = Date.now() / 1000;
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', move: number) =>
    session.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: 195, y: (step < 0 ? 700 : 150) + move * step }],
      timestamp: start + move * 0.01,
    });
  await touch('touchStart', 0);
  for (let move = 1; move <= 8; move++) {
    await touch('touchMove', move);
    await page.waitForTimeout(8);
  }
  await touch('touchEnd', 8.5);
  await page.waitForTimeout(700);
}

/** Flings of all speeds, down the list and up again. */
const flings = [-20, -35, -50, -65, -35, -50, -65, -20, 50, 35, -50, -35];

export async function measureScrolling(page: Page): Promise<ScrollFigures> {
  const session = await page.context().newCDPSession(page);
  await page.evaluate(watch, [LIST, MARK] as const);
  const events = await traced(session, async () => {
    for (const step of flings) await fling(session, page, step);
  });
  const seen = await page.evaluate(() => {
    const watched = globalThis as unknown as Watched;
    watched.isOver = true;
    return watched.seen;
  });
  await session.detach();
  const { frames, ...rest } = seen;
  const work = workPerFrame(events).sort((a, b) => a - b);
  return {
    ...rest,
    frames: frames.length,
    inTime: frames.filter((time) => time < 17).length / frames.length,
    slowest: Math.max(...frames),
    work: {
      median: work[work.length >> 1]!,
      p95: work[Math.floor(work.length * 0.95)]!,
      worst: work.at(-1)!,
    },
  };
}

/** From the moment in which the finger leaves a row until its note can be read. */
export async function measureOpening(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 150, y: 400 }] });
  await page.waitForTimeout(60);
  const start = performance.now();
  await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  const text = page.frameLocator('iframe:not([aria-hidden])').locator('main');
  await text.getByText(/\w \w/).first().waitFor();
  const time = performance.now() - start;
  await session.detach();
  await page.waitForTimeout(700);
  await page.getByRole('button', { name: 'Return to previous screen' }).click();
  await page.waitForTimeout(700);
  return time;
}
