/** What the benchmark calls in the page. */
import { type Contender, fetchData, PAGE } from './contender';
import { firstDownload, forceSync, idleSync, openTexts, ours, smallLists } from './ours';
import { engine, indexing, searching } from './search';
import { pause, round, summary, timed } from './timing';
import type { write } from './typing';

let contender: Contender;
const makers: Record<string, () => Promise<Contender>> = {
  quilldex: async () => ours,
  watermelon: async () => (await import('./rivals/watermelon')).watermelon(),
  rxdb: async () => (await import('./rivals/rx')).rx(),
};

const bench = {
  /** From the start of the page to its first list. */
  async start(name: string) {
    contender = await makers[name]!();
    await contender.open();
    const opened = performance.now();
    const rows = await contender.byUpdated(0);
    return { opened: round(opened), list: round(performance.now()), rows: rows.length };
  },
  async open(name: string) {
    contender = await makers[name]!();
    await contender.open();
  },
  async download() {
    const data = await fetchData();
    return round(await timed(() => contender.download(data)));
  },
  /** Ten pages of 500, evenly spread from the first to the last. */
  async pages(count: number, notebook?: string) {
    const pageAt = (start: number) =>
      notebook ? contender.byLabel(notebook, start) : contender.byUpdated(start);
    const last = Math.floor((count - 1) / PAGE);
    const first = round(await timed(() => pageAt(0)));
    await pageAt(last * PAGE);
    const times: number[] = [];
    for (let i = 0; i < 10; i++) {
      const at = Math.round((last * i) / 9) * PAGE;
      let rows = 0;
      times.push(await timed(async () => (rows = (await pageAt(at)).length)));
      if (rows !== Math.min(PAGE, count - at)) throw new Error(`A page at ${at} has ${rows} notes`);
    }
    return { first, ...summary(times) };
  },
  /** Changes titles of notes that are in three lists, and waits until all three show them. */
  async retitle(notebook: string, ids: string[]) {
    const waiting: { label: string; lists: Set<number>; done(): void }[] = [];
    const stop = await contender.follow(notebook, (list, rows) => {
      const change = waiting.at(-1);
      if (!change?.lists.has(list) || !rows.some((row) => row.label === change.label)) return;
      change.lists.delete(list);
      if (change.lists.size === 0) change.done();
    });
    await pause(2000);
    const replies: number[] = [];
    const shown: number[] = [];
    for (const [i, id] of ids.entries()) {
      // A blank first letter keeps it on the first page by title.
      const label = `0 changed ${i} ${Math.random()}`;
      const start = performance.now();
      const all = new Promise<void>((done) => waiting.push({ label, lists: new Set([0, 1, 2]), done }));
      await contender.retitle(id, label);
      replies.push(performance.now() - start);
      await Promise.race([all, pause(20_000).then(() => Promise.reject(new Error('A list never changed')))]);
      shown.push(performance.now() - start);
      await pause(100);
    }
    stop();
    return { reply: summary(replies), shown: summary(shown) };
  },
  async retitleMany(ids: string[]) {
    await Promise.all(ids.map((id, i) => contender.retitle(id, `pending ${i}`)));
  },
  /** Measures the store without its network. */
  async store() {
    const data = await fetchData();
    const worker = new Worker(new URL('./store.worker.ts', import.meta.url), { type: 'module' });
    const answer = await new Promise<{ figures?: unknown; error?: string }>((resolve, reject) => {
      worker.onmessage = (event) => resolve(event.data);
      worker.onerror = (event) => reject(new Error(event.message));
      worker.postMessage(data);
    });
    worker.terminate();
    if (answer.error) throw new Error(answer.error);
    return answer.figures;
  },
  firstDownload,
  forceSync,
  idleSync,
  openTexts,
  smallLists,
  indexing,
  searching,
  engine,
  write: async (...of: Parameters<typeof write>) => (await import('./typing')).write(...of),
};
export type Bench = typeof bench;
Object.assign(window, { bench });

// A store that the address names starts with the page, as in the app, not when it is first used.
const wanted = location.hash.slice(1);
if (wanted) Object.assign(window, { started: bench.start(wanted) });
