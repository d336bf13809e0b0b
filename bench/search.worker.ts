/** Full-text engines on the same notes and questions, each in a worker of its own. */
import init from '@sqlite.org/sqlite-wasm';
import MiniSearch from 'minisearch';
import { createLogger } from '../core/logger';
import { QDSearchEngineNative } from '../datalayer/search/engine/qdSearchEngine';
import { memoryFiles } from '../host/fake/files';
import loadModule, { type SearchModule } from '../host/search/clucene.generated';
import { searchEngine } from '../host/search/searchEngine';
import { round, summary, timed } from './timing';

interface Doc {
  id: string;
  title: string;
  text: string;
}
interface Engine {
  /**
   * The engines get all notes in one call and may group them as suits them, so only the total time
   * can be compared.
   */
  add(docs: readonly Doc[]): Promise<void>;
  /** The first 128 and the number of all; words, phrases in quotes and beginnings with an asterisk. */
  find(query: string): Promise<number>;
  replace(doc: Doc): Promise<void>;
  /** Megabytes. */
  memory(): number;
}
const MOST = 128;
const NOTES = 10_000;

const engines: Record<string, () => Promise<Engine>> = {
  async quilldex() {
    let module: SearchModule | undefined;
    // The loader also keeps the module in the outer variable, since memory needs its heap later.
    // It is filled by the time init has used the engine.
    const native = searchEngine(async () => {
      const wasm = await fetch(new URL('../host/search/clucene.generated.wasm', import.meta.url));
      module = await loadModule({ wasmBinary: await wasm.arrayBuffer() });
      return module;
    }, memoryFiles());
    const engine = new QDSearchEngineNative(native, createLogger('search'));
    await engine.init('index');
    const add = ({ id, title, text }: Doc) =>
      engine.addDocument({ guid: id, type: 0, version: 1, title, content: text, updated: 1 });
    return {
      async add(docs) {
        for (const doc of docs) await add(doc);
      },
      find: async (query) => (await engine.search(query, { type: 0, maxResults: MOST })).totalResultCount,
      replace: add,
      memory: () => module!.HEAPU8.length / 2 ** 20,
    };
  },
  async fts5() {
    const sqlite = await init();
    const db = new sqlite.oo1.DB(':memory:');
    // The id is stored but not searched, so a query can't match it.
    db.exec("create virtual table notes using fts5(id unindexed, title, text, tokenize = 'unicode61')");
    const insert = db.prepare('insert into notes values(?, ?, ?)');
    const add = ({ id, title, text }: Doc) => void insert.bind([id, title, text]).stepReset();
    const read = db.prepare(`select id from notes where notes match ? order by rank limit ${MOST}`);
    const count = db.prepare('select count(*) from notes where notes match ?');
    return {
      // One transaction holds all inserts. Without it each insert would be a transaction of its
      // own.
      add: async (docs) => db.transaction(() => docs.forEach(add)),
      async find(query) {
        // Quotes make FTS5 take each word as text and not as an operator. The beginning renx*
        // becomes "renx"*, with the asterisk outside so that it still means a prefix. A phrase
        // already has its quotes and stays as it is.
        const words = query.startsWith('"') ? query : query.replace(/(\w+)/g, '"$1"');
        read.bind([words]);
        // Every row is stepped through and its id read, so the time includes fetching the results.
        // The reset is needed before the statement can be bound again.
        while (read.step()) read.get(0);
        read.reset();
        // The first statement stops at MOST rows, so the number of all matches takes a second one.
        count.bind([words]).step();
        const found = count.get(0) as number;
        count.reset();
        return found;
      },
      async replace(doc) {
        // The table has no unique key, so without this the old and the new text would both be
        // found.
        db.exec({ sql: 'delete from notes where id = ?', bind: [doc.id] });
        add(doc);
      },
      memory: () => sqlite.wasm.heap8().length / 2 ** 20,
    };
  },
  async minisearch() {
    const index = new MiniSearch<Doc>({ fields: ['title', 'text'] });
    return {
      add: async (docs) => index.addAll(docs),
      async find(query) {
        const isOpen = query.endsWith('*');
        // It can't search for phrases, so their words may be anywhere in the text.
        const found = index.search(query.replace(/["*]/g, ''), { prefix: isOpen, combineWith: 'AND' });
        return found.length;
      },
      replace: async (doc) => index.replace(doc),
      memory: () => {
        // Only some browsers have this value. Elsewhere the result is 0, which means unknown and
        // not small.
        const { memory } = performance as unknown as { memory?: { usedJSHeapSize: number } };
        return (memory?.usedJSHeapSize ?? 0) / 2 ** 20;
      },
    };
  },
};

/** Few words are frequent and many are rare, as in any language. */
function makeDocs(): Doc[] {
  // The fixed start makes every engine get the same notes in each run. A different order of the
  // calls to roll would change all the texts after it.
  let state = 7;
  const roll = () => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0;
    return state / 2 ** 32;
  };
  const word = () => {
    // The power favours low ranks. A roll of 0.5 gives floor(141.4) = 141, so about half of all
    // words come from the first 141 ranks. Rank 141 is then spelled "r", "e" and "nxk3", which
    // makes "renxk3".
    const rank = Math.floor(20_000 ** roll());
    return `${'bdfgklmnprst'[rank % 12]}${'aeiou'[rank % 5]}${(rank * 7919).toString(36)}`;
  };
  const words = (count: number) => Array.from({ length: count }, word).join(' ');
  return Array.from({ length: NOTES }, (_, i) => ({
    id: `note${i}`,
    title: words(4),
    text: words(200 + Math.floor(100 * roll())),
  }));
}

async function measure(name: string) {
  const engine = await engines[name]!();
  const docs = makeDocs();
  const index = await timed(() => engine.add(docs));
  const times: Record<string, number[]> = { word: [], phrase: [], beginning: [] };
  let hits = 0;
  for (let i = 0; i < 200; i++) {
    // The last note used is 199 * 47 = 9353, below NOTES. At most 99 words are cut from a text of
    // at least 200, so the three words needed below are there.
    const words = docs[i * 47]!.text.split(' ').slice(i % 100);
    const queries = {
      word: words[0]!,
      phrase: `"${words[0]} ${words[1]}"`,
      beginning: `${words[2]!.slice(0, 4)}*`,
    };
    for (const [kind, query] of Object.entries(queries))
      times[kind]!.push(
        await timed(async () => {
          // The sum over all 600 searches shows whether engines agree on what they find. One that
          // can't search for phrases may count more.
          hits += await engine.find(query);
        }),
      );
  }
  const replaced: number[] = [];
  for (let i = 0; i < 20; i++)
    replaced.push(
      await timed(async () => {
        // No generated word starts with z, so exactly one note can match. The time covers the
        // replacement and the first search that sees it.
        await engine.replace({ ...docs[i]!, text: `${docs[i]!.text} zzfresh${i}` });
        if ((await engine.find(`zzfresh${i}`)) !== 1) throw new Error(`${name} misses a new word`);
      }),
    );
  return {
    index: round(index),
    word: summary(times.word!),
    phrase: summary(times.phrase!),
    beginning: summary(times.beginning!),
    replace: summary(replaced),
    memory: Math.round(engine.memory()),
    hits,
  };
}

// An unknown name fails inside measure, so it too comes back as an error message.
self.onmessage = ({ data }: MessageEvent<string>) =>
  measure(data).then(
    (figures) => self.postMessage({ figures }),
    (error) => self.postMessage({ error: String(error?.stack ?? error) }),
  );
