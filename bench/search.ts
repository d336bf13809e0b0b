/** How long people wait for searches on the device, in the data layer as the app has it. */
import { withOpenWords } from '../protocol/search';
import { gql, gqlFromParts, observeV2 } from '../ui/data/client/client';
import { pause, round, summary, timed } from './timing';

const FOUND = 'results { type totalResultCount results { id label } }';
interface Group {
  type: string;
  totalResultCount: number;
  results: { id: string; label: string | null }[];
}
const notes = gqlFromParts<Group[], { text: string }>(
  `query($text: String!) {
    SearchEx(query: { searchStr: $text }, param: { resultSpec: [{ type: NOTE, maxResults: 1000 }] }, localSearchMode: Strict) { ${FOUND} }
  }`,
);
const names = gqlFromParts<Group[], { text: string }>(
  `query($text: String!) {
    SearchEx(
      query: { searchStr: $text }
      param: { resultSpec: [
        { type: NOTE, textSearchField: NAME }, { type: NOTEBOOK, textSearchField: NAME }
        { type: TAG, textSearchField: NAME }, { type: STACK, textSearchField: NAME }
      ] }
      localSearchMode: Strict
    ) { ${FOUND} }
  }`,
);
const list = gql(
  '{ NotesNotInTrash(orderBy: updated, pageInfo: { pageSize: 50 }) { count list { id label updated } } }',
);
const setLabel = gql(
  'mutation($note: String, $label: String) { noteSetLabel(note: $note, label: $label) { success } }',
);
const countOf = async (text: string) => (await notes.execute({ text }))[0]?.totalResultCount ?? 0;

/** Waits until every note is in the index, and reads a list ten times a second meanwhile. */
export async function indexing(wanted: number) {
  const start = performance.now();
  // Read the list at least once, since the index may be complete already.
  const lists = [await timed(() => list.execute())];
  let looks = 0;
  while (looks++ % 20 !== 0 || (await countOf('-xyzzy')) < wanted) {
    lists.push(await timed(() => list.execute()));
    await pause(100);
  }
  return { time: round(performance.now() - start), lists: summary(lists) };
}

export async function searching(ids: readonly string[]) {
  // As the app writes them.
  const words = ['plan budget', 's', '"river music"', 'doctor -plan', 'letter', 'tag:"school 7" paper'].map(
    withOpenWords,
  );
  const beginnings = ['pla', 'bud', 'gar', 'let', 'rec', 'tra'];
  const times = async (doc: typeof notes, texts: readonly string[]) => {
    const all: number[] = [];
    for (let i = 0; i < 30; i++) all.push(await timed(() => doc.execute({ text: texts[i % texts.length]! })));
    return summary(all);
  };
  const results = await times(notes, words);
  const suggestions = await times(names, beginnings);
  const fresh: number[] = [];
  for (const [i, note] of ids.entries())
    fresh.push(
      await timed(async () => {
        // A search that stays open and is kept up to date.
        let stop = () => {};
        const isFound = new Promise<void>((done) => {
          stop = observeV2(notes, { text: `xyzzy${i}` })(({ data }) => data?.[0]?.totalResultCount && done());
        });
        await setLabel.execute({ note, label: `xyzzy${i}` });
        await isFound;
        stop();
      }),
    );
  return { results, suggestions, fresh: summary(fresh) };
}

/** Compares our engine with others, each in a new worker. */
export async function engine(name: string): Promise<unknown> {
  const worker = new Worker(new URL('./search.worker.ts', import.meta.url), { type: 'module' });
  try {
    const answer = await new Promise<{ figures?: unknown; error?: string }>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message));
      worker.postMessage(name);
    });
    if (answer.error) throw new Error(answer.error);
    return answer.figures;
  } finally {
    worker.terminate();
  }
}
