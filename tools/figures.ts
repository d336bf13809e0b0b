/** Writes down the results of the benchmark beside the targets. */
import { availableParallelism, cpus, loadavg } from 'node:os';

/**
 * Both are milliseconds: `ms` prints them as they are, `seconds` divides by 1000. A row is judged
 * by one of the two, usually the median; a slow worst case then shows in the text without counting
 * as a miss.
 */
export interface Times {
  median: number;
  worst: number;
}
/**
 * `reply` ends when the change is answered, `shown` when three open lists show it. Only `shown` is
 * compared with the other stores; `reply` is held against a fixed 10 ms.
 */
interface Change {
  reply: Times;
  shown: Times;
}
/**
 * Milliseconds from the start of the page to the first 500 notes. `list` is judged; `rested` is
 * printed without a target.
 */
interface Start {
  list: number;
  /** The same in a browser that was already running. */
  rested: number;
}
/** What every store can do. */
interface StoreFigures {
  /**
   * Milliseconds for storing all the notes, not a size. `report` and `lines` turn it into notes a
   * second, where more is better.
   */
  download: number;
  /** Of pages from the whole list, and of its first one. */
  byUpdated: Times & { first: number };
  byLabel: Times;
  retitle: Change;
  start: Start;
}
/**
 * `download` is left out because this side's own time stands in `Results.store`, where `report`
 * and `lines` read it.
 */
interface OwnFigures extends Omit<StoreFigures, 'download'> {
  sync: {
    open: number;
    openWith: number;
    all: number;
    queries: Times;
    /**
     * Printed without a target, so a long stretch never marks its row as missed.
     */
    holds: Times & { p99: number };
  };
  /**
   * The keys don't reach the report: only the highest median among these lists does.
   */
  smallLists: Record<string, Times>;
  idle: { time: number; told: number; calls: string[] };
  whileSending: Change;
  /** Opening another note, whose text isn't on the device. */
  openedWhileSending: Times;
  /**
   * Both in MB and judged as a sum: 180 of heap and 90 of SQLite make 270, within the 300. The
   * report prints them without `number`, so fractions would appear in full.
   */
  memory: { heap: number; sqlite: number };
  startPending: Start;
}
/** The list of notes under a finger. */
export interface ScrollFigures {
  /**
   * Has to be above 0, since `reportApp` divides `messages` by it.
   */
  frames: number;
  /** The share of frames under 17 ms. */
  inTime: number;
  slowest: number;
  /** How long the page's thread worked in a frame, however busy the machine was. */
  work: Times & { p95: number };
  /** The most rows that were in the document, in screens. */
  mounted: number;
  /** Frames in which a part of the window had no row. */
  gaps: number;
  /** Frames in which the page wrote to the data layer. */
  messages: number;
}
/** The whole app: its start on a slow phone, its list on a usual one. */
export interface AppFigures {
  /** Bytes that come before the first screen. */
  scripts: number;
  signedOut: Times;
  cold: Times;
  warm: Times;
  scrolling: ScrollFigures;
  opening: Times;
  /** The same for the first lines of a note of 1 MB. */
  openingLong: Times;
  /** From a change on one device to the screen of another. */
  elsewhere: Times;
}
/**
 * `quilldex` and `store` together describe the app's own data layer. `watermelon` and `rxdb` share
 * one shape, so that `report` and `lines` can pick the same field from each.
 */
export interface Results {
  app: AppFigures;
  quilldex: OwnFigures;
  store: { download: number; longest: number; moved: number; move: number };
  watermelon: StoreFigures;
  rxdb: StoreFigures;
}

/**
 * From 100 on a whole number with separators, below that at most one decimal: 1234.5 becomes
 * "1,235", 12.34 becomes "12.3", and 3 stays "3". Anything under 0.05 reads as "0".
 */
const number = (value: number): string =>
  value >= 100 ? Math.round(value).toLocaleString('en') : String(Math.round(value * 10) / 10);
const ms = (value: number): string => `${number(value)} ms`;
const seconds = (value: number): string => `${number(value / 1000)} s`;
/**
 * The unit comes once, at the end: "12.3, worst 45 ms".
 */
const both = ({ median, worst }: Times): string => `${number(median)}, worst ${ms(worst)}`;

/** Marks a figure that misses its target. */
const judged = (text: string, value: number, limit: number): string =>
  value <= limit ? text : `**${text}** (missed)`;

/**
 * A Markdown table. The line of dashes is made from `head`, so the two have equally many cells,
 * but rows are neither padded nor checked. Cells aren't escaped either: a `|` in one would split
 * it. Without rows, the head and the dashes remain.
 */
export function table(head: readonly string[], rows: readonly (readonly string[])[]): string {
  const line = (cells: readonly string[]) => `| ${cells.join(' | ')} |`;
  return [line(head), line(head.map(() => '---')), ...rows.map(line)].join('\n');
}

/** How figures are written. */
export const rounded = { number, ms, seconds, both, judged };

export function reportApp(
  { scripts, signedOut, cold, warm, scrolling, opening, openingLong, elsewhere }: AppFigures,
  notes: number,
  slowdown: number,
): string {
  // `limit` is in milliseconds and fills the "wanted" cell as well, so these two can't drift
  // apart: 1200 is written as "1.2 s". The median decides.
  const time = (name: string, times: Times, limit: number) => [
    name,
    seconds(limit),
    judged(`${seconds(times.median)}, worst ${seconds(times.worst)}`, times.median, limit),
  ];
  // Rounded before it is judged, so 400,499 bytes count as 400 kB and still meet the target.
  const size = Math.round(scripts / 1000);
  const rows = [
    ['Scripts of the first screen, compressed', '400 kB', judged(`${size} kB`, size, 400)],
    time('Signed out: the first screen', signedOut, 1000),
    time('The list of notes, in a browser that was just started', cold, 3000),
    time('The list of notes, after a reload', warm, 1200),
  ];
  const { frames, inTime, slowest, work, mounted, gaps, messages } = scrolling;
  const percent = (share: number) => `${number(100 * share)} %`;
  // The "wanted" cells are plain text beside the limits in `judged`; a new target has to be
  // changed in both. For the share of frames more is better, so value and limit trade places: with
  // 0.97 in time, 0.95 <= 0.97 holds and the row passes.
  const list = [
    ['Frames under 17 ms', '95 %', judged(`${percent(inTime)} of ${number(frames)}`, 0.95, inTime)],
    ['The slowest frame', '50 ms', judged(ms(slowest), slowest, 50)],
    [
      'Work of the page in a frame',
      '17 ms in 95 of 100',
      judged(
        `${number(work.median)}, ${number(work.p95)} in 95 of 100, worst ${ms(work.worst)}`,
        work.p95,
        17,
      ),
    ],
    ['Screens of rows that exist', '5', judged(number(mounted), mounted, 5)],
    ['Frames in which a row was missing', '0', judged(String(gaps), gaps, 0)],
    ['Frames in which new rows asked for their notes', '', percent(messages / frames)],
    ['From a touch to the text of the note', '200 ms', judged(both(opening), opening.median, 200)],
    [
      'From a touch to the first lines of a note of 1 MB',
      '1 s',
      judged(both(openingLong), openingLong.median, 1000),
    ],
    [
      'From a change on one device to the screen of another',
      '1 s',
      judged(both(elsewhere), elsewhere.median, 1000),
    ],
  ];
  return `## The start of the app

With ${number(notes)} notes, on a processor that is slowed ${slowdown} times and had a load of ${number(loadavg()[0]!)} at the end.

${table(['', 'wanted', 'measured'], rows)}

## The list of notes

Flung by touch, with ${number(notes)} notes, on a processor that isn't slowed. The work of the page doesn't depend on what else
the machine does; the times of frames do.

${table(['', 'wanted', 'measured'], list)}
`;
}

export function report(count: number, results: Results, browser: string): string {
  const { quilldex: own, store, watermelon, rxdb } = results;
  // The order must match the last two heads of the `compared` table, as each row spreads its cells
  // from this array.
  const others = [watermelon, rxdb];
  // `time` is in milliseconds: 10,000 notes in 1,600 ms are 6,250 a second.
  const perSecond = (time: number) => Math.round((count / time) * 1000);
  const rate = (time: number) => `${number(perSecond(time))} notes a second`;
  // Only the app's own column is judged. The row of stored notes hands `judged` its arguments the
  // other way round, 5000 as the value and the measured rate as the limit, because a higher rate
  // is better.
  const compared = table(
    ['', 'wanted', 'Quilldex', 'WatermelonDB 0.28', 'RxDB 17.6 (Dexie)'],
    [
      [
        'A page of 500, the newest first',
        '30 ms',
        judged(both(own.byUpdated), own.byUpdated.median, 30),
        ...others.map((o) => both(o.byUpdated)),
      ],
      [
        'A page of 500 of one notebook, by title',
        '30 ms',
        judged(both(own.byLabel), own.byLabel.median, 30),
        ...others.map((o) => both(o.byLabel)),
      ],
      [
        'One title changed, three open lists show it',
        '50 ms',
        judged(both(own.retitle.shown), own.retitle.shown.median, 50),
        ...others.map((o) => both(o.retitle.shown)),
      ],
      [
        'From the start of the page to the first 500',
        '0.7 s',
        judged(seconds(own.start.list), own.start.list, 700),
        ...others.map((o) => seconds(o.start.list)),
      ],
      [
        'The same in a browser that was running before',
        '',
        seconds(own.start.rested),
        ...others.map((o) => seconds(o.start.rested)),
      ],
      [
        'Notes stored, without the network',
        '5,000 a second',
        judged(rate(store.download), 5000, perSecond(store.download)),
        ...others.map((o) => rate(o.download)),
      ],
    ],
  );
  // The slowest list stands for all of them. At least one is needed: `Math.max` of nothing is
  // -Infinity.
  const slowest = Math.max(...Object.values(own.smallLists).map(({ median }) => median));
  // The note opened while a change is being sent is judged by its worst time, the two rows before
  // it by their medians.
  const alone = table(
    ['', 'wanted', 'measured'],
    [
      ['A change is answered', '10 ms', judged(both(own.retitle.reply), own.retitle.reply.median, 10)],
      [
        'The same while the service takes 30 s for an earlier change',
        '10 ms',
        judged(both(own.whileSending.reply), own.whileSending.reply.median, 10),
      ],
      [
        'Another note opens meanwhile, whose text isn’t on the device',
        '50 ms',
        judged(both(own.openedWhileSending), own.openedWhileSending.worst, 50),
      ],
      [
        'Spaces, notebooks by space, notebooks by stack',
        '2 ms',
        judged(`${number(slowest)} ms at most`, slowest, 2),
      ],
      [
        `A notebook with ${number(store.moved)} notes goes to another space`,
        '200 ms',
        judged(ms(store.move), store.move, 200),
      ],
      [
        'First 500 after a start with 500 unsent changes',
        '1.5 s',
        judged(seconds(own.startPending.list), own.startPending.list, 1500),
      ],
      [
        'Memory of the worker, all lists read',
        '300 MB',
        judged(
          `${own.memory.heap} MB, and ${own.memory.sqlite} MB of SQLite`,
          own.memory.heap + own.memory.sqlite,
          300,
        ),
      ],
    ],
  );
  const { sync, idle } = own;
  // Lists asked for during the download are judged by their worst time, as the target says
  // "never". In the last row requests and told lists are added up: 2 requests and one list told
  // make 3, which misses the limit of 2.
  const synced = table(
    ['', 'wanted', 'measured'],
    [
      [
        `Sign-in until the app opens, with ${sync.openWith} notes`,
        '5 s',
        judged(seconds(sync.open), sync.open, 5000),
      ],
      ['Sign-in until all notes are there', '1 min', judged(seconds(sync.all), sync.all, 60_000)],
      [
        'A list asked for meanwhile, once a second',
        'never above 100 ms',
        judged(both(sync.queries), sync.queries.worst, 100),
      ],
      [
        'The worker is busy meanwhile, at a stretch',
        '',
        `${ms(sync.holds.p99)} in 99 of 100 cases, worst ${ms(sync.holds.worst)}`,
      ],
      [
        'A synchronization that finds nothing new',
        '2 requests, no list told',
        judged(
          `${idle.calls.length} requests, ${idle.told} lists told, ${ms(idle.time)}`,
          idle.calls.length + idle.told,
          2,
        ),
      ],
    ],
  );
  // Read while the text is built, so it tells of the end of the run only if `report` is called
  // right after measuring. On Windows, Node gives 0 here.
  const load = loadavg()[0]!;
  // Apart from the figures put in, the sentences are fixed, including the numbers of notebooks and
  // tags and the remarks on how the stores work. Only the words about RxDB being ahead depend on a
  // comparison. If the benchmark's setup changes, this text has to follow.
  return `# Figures

Written by \`npm run bench\`: ${number(count)} notes, 200 notebooks and 500 tags in ${browser}, on ${availableParallelism()}
cores (${cpus()[0]?.model ?? 'unknown'}) with a load of ${number(load)} at the end of the run. Times are medians as the page
sees them, with the way to the worker and back. The other stores run as their guides set them up for browsers, on the same
notes; they hold the seven fields of a list, Quilldex the whole note.

## Lists and changes

${compared}

The pages come from all parts of a list. The other stores skip the notes before a page, so the last ones take longest;
Quilldex goes on from a stored place. RxDB has its first page of the newest after ${ms(rxdb.byUpdated.first)}${rxdb.start.list < own.start.list ? ', and is ahead at the start' : ''}.

WatermelonDB keeps everything in memory and writes it to disk at the end; Quilldex has each 150 notes on disk before it goes on.

## The data layer

${alone}

## Synchronization with the local service

${synced}
`;
}

interface Line {
  name: string;
  value: number;
  unit: string;
  /** The best time of the other stores if they can do the same, else the target. */
  reference: number;
  /** Above 1: better than the reference. */
  ratio: number;
}
/** The same figures for programs. */
export function lines(count: number, { app, quilldex: own, store, watermelon, rxdb }: Results): Line[] {
  // The ratio is turned round when less is better, so that above 1 is good in both cases: 20 ms
  // against 30 gives 1.5, and 6,000 notes a second against 5,000 gives 1.2. `value` stays
  // unrounded; only the ratio is cut to two decimals.
  const line = (name: string, value: number, reference: number, unit = 'ms', isMoreBetter = false): Line => {
    const ratio = isMoreBetter ? value / reference : reference / value;
    return { name, value, unit, reference, ratio: Math.round(ratio * 100) / 100 };
  };
  // Takes the smaller figure, so `pick` has to return something where less is better. For stored
  // notes it therefore compares the download times, and `perSecond` is applied afterwards; on
  // rates it would choose the slower store.
  const best = (pick: (of: StoreFigures) => number) => Math.min(pick(watermelon), pick(rxdb));
  const perSecond = (time: number) => Math.round((count / time) * 1000);
  // Where another store supplies the reference, a ratio below 1 means slower than that store, not
  // a missed target. The other references repeat limits from `report` and `reportApp` and have to
  // be changed along with them.
  return [
    line(
      'page of 500, newest first',
      own.byUpdated.median,
      best((o) => o.byUpdated.median),
    ),
    line(
      'page of 500 of a notebook, by title',
      own.byLabel.median,
      best((o) => o.byLabel.median),
    ),
    line(
      'title changed until lists show it',
      own.retitle.shown.median,
      best((o) => o.retitle.shown.median),
    ),
    line(
      'start to first 500',
      own.start.list,
      best((o) => o.start.list),
    ),
    line('notes stored', perSecond(store.download), perSecond(best((o) => o.download)), 'notes/s', true),
    line('change answered', own.retitle.reply.median, 10),
    line('change answered while the service hangs', own.whileSending.reply.median, 10),
    line('note opened while the service hangs', own.openedWhileSending.worst, 50),
    line('notebook moved', store.move, 200),
    line('start with 500 unsent changes', own.startPending.list, 1500),
    line('memory of the worker', own.memory.heap + own.memory.sqlite, 300, 'MB'),
    line('sign-in until the app opens', own.sync.open, 5000),
    line('sign-in until all notes are there', own.sync.all, 60_000),
    line('slowest list during the download', own.sync.queries.worst, 100),
    line('signed-out screen on a slow phone', app.signedOut.median, 1000),
    line('note list on a slow phone', app.warm.median, 1200),
    line('note list on a slow phone, first start', app.cold.median, 3000),
    line('frames of a fling in time', Math.round(100 * app.scrolling.inTime), 95, '%', true),
    line("page's work in a frame of a fling, 95 of 100", app.scrolling.work.p95, 17),
    line('touch to the text of a note', app.opening.median, 200),
    line('touch to the first lines of a note of 1 MB', app.openingLong.median, 1000),
    line('change to the screen of another device', app.elsewhere.median, 1000),
    line('requests of a synchronization without news', own.idle.calls.length, 2, 'requests'),
  ];
}
