/** Searches on the device: in the data layer as people have it, and its engine beside others. */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { Service } from '../noteservice';
import { benchUser, fillAccount } from './benchAccount';
import { rounded, type Times, table } from './figures';
import { startServer } from './server';

const SEARCH_NOTES = 10_000;
const ENGINES = { quilldex: 'Quilldex', fts5: 'SQLite FTS5', minisearch: 'MiniSearch' } as const;

/**
 * Times are in milliseconds and `memory` is in megabytes. A `memory` of 0 is reported as not
 * measured.
 */
interface EngineFigures {
  index: number;
  word: Times;
  phrase: Times;
  beginning: Times;
  replace: Times;
  memory: number;
}
interface SearchFigures {
  indexing: { time: number; lists: Times };
  searching: { results: Times; suggestions: Times; fresh: Times };
  engines: Record<keyof typeof ENGINES, EngineFigures>;
}

/**
 * The caller names the type of the answer, and nothing checks it at run time.
 */
type Call = <T>(page: Page, name: string, ...args: unknown[]) => Promise<T>;

/**
 * Takes the figures in two pages, one after the other: first each engine by itself, then the data
 * layer with a downloaded account. The first browser context is closed before the second page
 * opens, so the two never compete for the machine.
 */
export async function measureSearch(
  folder: string,
  open: (name: string, url: string) => Promise<Page>,
  call: Call,
): Promise<SearchFigures> {
  const service = new Service({ dataDir: join(folder, 'search-service') });
  const data = fillAccount(service, SEARCH_NOTES);
  const site = join('dist', 'bench');
  // Replaces whatever an earlier run left under this name in the served folder.
  writeFileSync(join(site, 'data.json'), '{}');
  const { url, close } = await startServer({ folder: site, port: 0, service: service.handle, config: {} });
  try {
    const engines = {} as SearchFigures['engines'];
    const beside = await open('engines', url);
    // Each engine is awaited before the next one starts, so that they don't slow each other down.
    for (const name of Object.keys(ENGINES) as (keyof typeof ENGINES)[])
      engines[name] = await call(beside, 'engine', name);
    await beside.context().close();

    const page = await open('search', url);
    await call(page, 'open', 'quilldex');
    // The steps on this page build on each other: the account is downloaded, then its indexing is
    // timed, and only then is it searched.
    await call(page, 'firstDownload', benchUser.email, benchUser.password, SEARCH_NOTES);
    const indexing = await call<SearchFigures['indexing']>(page, 'indexing', SEARCH_NOTES);
    const ids = data.notes.slice(0, 20).map(({ id }) => id);
    const searching = await call<SearchFigures['searching']>(page, 'searching', ids);
    await page.context().close();
    return { indexing, searching, engines };
  } finally {
    // The server is closed also when a measurement throws. The service's data stays in `folder`,
    // which belongs to the caller.
    await close();
  }
}

export function reportSearch({ indexing, searching, engines }: SearchFigures): string {
  const { both, judged, number, seconds } = rounded;
  const { results, suggestions, fresh } = searching;
  // This comes from the comparison of the engines, not from the page that holds the downloaded
  // account.
  const { memory } = engines.quilldex;
  // `judged` gets the text to show, the bare number behind it and the limit, the last two in the
  // same unit: "1 min" is 60,000 ms. Lists are held to their worst time, but results, suggestions
  // and new titles to their median.
  const own = [
    [
      'Everything is in the index, after the download',
      '1 min',
      judged(seconds(indexing.time), indexing.time, 60_000),
    ],
    ['A list asked for meanwhile', '50 ms', judged(both(indexing.lists), indexing.lists.worst, 50)],
    ['Results', '100 ms', judged(both(results), results.median, 100)],
    ['Suggestions', '50 ms', judged(both(suggestions), suggestions.median, 50)],
    ['A new title is found', '1 s', judged(both(fresh), fresh.median, 1000)],
    ['Memory of the engine', '150 MB', judged(`${number(memory)} MB`, memory, 150)],
  ];
  // The columns follow the order of the keys in `ENGINES`, and the headings come from the values
  // of the same object, so the two stay in step.
  const all = Object.keys(ENGINES).map((name) => engines[name as keyof typeof ENGINES]);
  const row = (name: string, read: (figures: EngineFigures) => string) => [name, ...all.map(read)];
  return `## Searches on the device

With ${number(SEARCH_NOTES)} notes, without the service.

${table(['', 'wanted', 'measured'], own)}

The engine beside others, in the same worker of the same browser, with ${number(SEARCH_NOTES)} made-up notes of 250 words. MiniSearch
knows no phrases.

${table(
  ['', ...Object.values(ENGINES)],
  [
    row('All notes indexed', ({ index }) => seconds(index)),
    row('A word', ({ word }) => both(word)),
    row('Two words in a row', ({ phrase }) => both(phrase)),
    row('The first four letters', ({ beginning }) => both(beginning)),
    row('A note replaced, and found', ({ replace }) => both(replace)),
    row('Memory', ({ memory }) => (memory ? `${number(memory)} MB` : 'not measured')),
  ],
)}
`;
}
