/** The data layer as the app has it: the same worker, the same messages, the same client. */
import { startWorker } from '../host/web/worker';
import { IPCMessageID, VelloraEvent } from '../protocol/bridge';
import { connector, gql, gqlFromParts, observeV2 } from '../ui/data/client/client';
import { VelloraWorkerIPC } from '../ui/data/client/ipc';
import { type Contender, PAGE, type Row } from './contender';
import { pause, round, summary, timed } from './timing';

let ipc: VelloraWorkerIPC;
interface Page {
  count: number;
  nextPageKey: string | null;
  list: Row[];
}
const FIELDS = 'count numPriorItems numRemainingItems nextPageKey list { id label updated }';
type PageVariables = { start?: string | null; notebook?: string };
const newest = gqlFromParts<Page, PageVariables>(
  `query($start: String) { NotesNotInTrash(orderBy: updated, pageInfo: { pageSize: ${PAGE}, startKey: $start }) { ${FIELDS} } }`,
);
const created = gqlFromParts<Page>(
  `{ NotesNotInTrash(orderBy: created, pageInfo: { pageSize: ${PAGE} }) { ${FIELDS} } }`,
);
const titles = gqlFromParts<Page, PageVariables>(
  `query($notebook: String, $start: String) {
    NotesInParent(parent: $notebook, orderBy: label, pageInfo: { pageSize: ${PAGE}, startKey: $start }) { ${FIELDS} }
  }`,
);
const screen = gqlFromParts<Page>(
  `{ NotesNotInTrash(orderBy: updated, pageInfo: { pageSize: 50 }) { count list { id label updated } } }`,
);
const setLabel = gql(
  'mutation($note: String, $label: String) { noteSetLabel(note: $note, label: $label) { success } }',
);

/** The store gives out a key with each page, with which the next one is found. */
const keys = new Map<string, (string | null)[]>();
/**
 * known[n] holds the key that opens page n, and known[0] is null for the first page. Asked for
 * start 1000 when only [null] is known, the loop runs two queries to learn the keys of pages 1 and
 * 2, and a third query then reads the list. A later call for the same page needs one query. The
 * start has to be a multiple of PAGE, since start / PAGE serves as the index.
 */
async function page(doc: typeof newest, start: number, notebook?: string): Promise<Row[]> {
  const name = notebook ?? '';
  const known = keys.get(name) ?? [null];
  keys.set(name, known);
  // Each key comes out of the answer before it, so these queries can't run side by side.
  for (let at = known.length - 1; at < start / PAGE; at++)
    known.push((await doc.execute({ start: known[at]!, notebook: notebook! })).nextPageKey);
  return (await doc.execute({ start: known[start / PAGE]!, notebook: notebook! })).list;
}

export const ours: Contender = {
  async open() {
    const velloraParams = {
      consumerKey: 'bench',
      consumerSecret: 'bench',
      deviceIdentifier: 'bench',
      deviceDescription: 'Benchmark',
    };
    const { handle } = await startWorker(
      'vellora-core.worker',
      { velloraParams },
      {
        onReachable() {},
        onEvent() {},
      },
    );
    // The client is kept for the whole module because firstDownload listens and sends messages on
    // it directly. So open has to resolve before firstDownload is called.
    ipc = new VelloraWorkerIPC(handle, 'bench');
    await ipc.init();
    // The connector gets the client only after init has resolved, so no document can run through
    // it before that.
    connector.init(ipc);
  },
  download: async () => {
    throw new Error('Notes come from the service');
  },
  byUpdated: (start) => page(newest, start),
  byLabel: (notebook, start) => page(titles, start, notebook),
  async follow(notebook, onChange) {
    // The place in this array is the list number that onChange gets: 0 for the newest, 1 for the
    // titles, 2 for the last created. The other stores keep the same order, and the retitle
    // measurement waits for exactly these three numbers. Answers without data are passed over.
    const stops = [observeV2(newest, {}), observeV2(titles, { notebook }), observeV2(created, {})].map(
      (observe, list) => observe(({ data }) => data && onChange(list, data.list)),
    );
    return () => {
      for (const stop of stops) stop();
    };
  },
  async retitle(note, label) {
    // This resolves with the answer to the mutation. When the lists show the new title is a
    // separate matter, which follow reports.
    await setLabel.execute({ note, label });
  },
};

const signInDoc = gql(
  `mutation($email: String!, $password: String!) {
    clientLogin(serviceHost: "https://www.quilldex.example", email: $email, password: $password) { state }
  }`,
);
const progress = gql('{ SyncState { progressPercent } }');
const count = gql('{ NotesNotInTrash { count } }');

/** Signs in and waits until every note is there. Meanwhile it asks what a person asks who looks around. */
export async function firstDownload(email: string, password: string, wanted: number) {
  const start = performance.now();
  // Zero also means that the screens aren't open yet: both measuring loops below skip their work
  // until this has a time.
  let open = 0;
  let openWith = 0;
  let isDone = false;
  // The listener is in place before the sign-in is sent, so the event can't slip by while the
  // sign-in is still being answered. It removes itself after the first match.
  const bootstrap = new Promise<void>((done) => {
    const stop = ipc.onVelloraEvent((event) => {
      if (event !== VelloraEvent.BOOTSTRAP_SYNC_FINISHED) return;
      stop();
      done();
    });
  });
  // Subscriptions, like in the app. Asking again and again would slow the download down.
  let percent: number | null | undefined;
  let seen = 0;
  const stops = [
    observeV2(progress)(({ data }) => {
      percent = data;
    }),
    observeV2(count)(({ data }) => {
      seen = data ?? 0;
    }),
  ];
  await signInDoc.execute({ email, password });
  const signedIn = performance.now() - start;

  // The app shows its screens when the progress reaches 100.
  const opening = (async () => {
    // Both conditions have to hold, the finished event and a progress of 100. The progress is
    // looked at every 10 ms, so the time can be late by about that much.
    await bootstrap;
    while (percent !== 100) await pause(10);
    // The first screen query is part of the opening time. Since open is set only after it, the
    // loops can't add their own queries to this one.
    openWith = (await screen.execute()).count;
    open = performance.now() - start;
  })();
  const queries: number[] = [];
  // It runs beside the download without being awaited and ends at its next look at isDone. The
  // pause starts after each answer, so two of these queries never overlap.
  void (async () => {
    while (!isDone) {
      if (open) queries.push(await timed(() => screen.execute()));
      await pause(1000);
    }
  })();
  // The worker answers this message at once, so the time until then tells how long its thread was busy.
  const holds: number[] = [];
  void (async () => {
    while (!isDone) {
      if (open) holds.push(await timed(() => ipc.request(IPCMessageID.RESUBSCRIBE)));
      await pause(10);
    }
  })();
  await opening;
  // There is no time limit here, so wanted must not be more than the number of notes the count can
  // reach.
  while (seen < wanted) await pause(50);
  isDone = true;
  const all = performance.now() - start;
  for (const stop of stops) stop();
  // The 99th percentile is read by position, so the times have to be in ascending order. With 250
  // of them the index is floor(247.5) = 247. Without the comparator, sort would compare the
  // numbers as text.
  holds.sort((a, b) => a - b);
  return {
    signedIn: round(signedIn),
    open: round(open),
    openWith,
    all: round(all),
    queries: summary(queries),
    holds: { ...summary(holds), p99: round(holds[Math.floor(holds.length * 0.99)]!) },
  };
}

const forceSyncDoc = gql('mutation { ForceDownsync(wait: true) { success } }');
export const forceSync = () => forceSyncDoc.execute();
/** Synchronizes when nothing is new. Counts the messages that a page with open lists gets meanwhile. */
export async function idleSync(notebook: string) {
  let told = 0;
  const stop = await ours.follow(notebook, () => told++);
  // The first answers of the three lists arrive in this pause and are left out by taking the count
  // after it. The second pause catches messages that trail behind the sync.
  await pause(500);
  const before = told;
  const time = await timed(() => forceSync());
  await pause(500);
  stop();
  return { time: round(time), told: told - before };
}

const textOf = gql('query($id: String!) { Note(id: $id) { content { content } } }');
/** Opens notes one after the other, whose texts come from the service. */
export async function openTexts(ids: readonly string[]) {
  const times: number[] = [];
  for (const id of ids) {
    let text: string | null = null;
    times.push(
      await timed(async () => {
        text = await textOf.execute({ id });
      }),
    );
    // The check stands outside the timed part, and an empty text fails it as well as null.
    if (!text) throw new Error('A note has no text');
  }
  return summary(times);
}

const MEMORY_LISTS = {
  Workspaces: gql('{ Workspaces { count list { id label } } }'),
  NotebooksParents: gql('{ NotebooksParents { list { id parent { id } childrenCount } } }'),
  NotebooksStacks: gql('{ NotebooksStacks { list { id stack { id } childrenCount } } }'),
};
export async function smallLists() {
  const found: Record<string, ReturnType<typeof summary>> = {};
  for (const [name, doc] of Object.entries(MEMORY_LISTS)) {
    const times: number[] = [];
    for (let i = 0; i < 30; i++) times.push(await timed(() => doc.execute()));
    // The first 5 of the 30 runs are dropped as warm-up, so 25 count.
    found[name] = summary(times.slice(5));
  }
  return found;
}
