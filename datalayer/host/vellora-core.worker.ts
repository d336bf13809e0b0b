/**
 * Starts the data layer. Browsers cache the compiled form of modules that a worker imports while it is running, but not
 * of its first file. So this file only loads the program and SQLite. The store's files are opened as soon as they belong to
 * this page.
 */
import sqliteAddress from '@sqlite.org/sqlite-wasm/sqlite3.wasm?url';
import { AWAKE, OPEN_STORE, STORE_CHANNEL, USE_HERE } from '../../host/types/openStore';
import { openStoreFiles } from '../../host/worker/storeFiles';

const scope = self as unknown as {
  onmessage: ((event: MessageEvent) => void) | null;
  postMessage(message: unknown): void;
};
const FIRST_ANSWERS_MS = 100;
/**
 * The first thread that formats dates or numbers has to wait tens of milliseconds. This one has time for that after it has
 * answered the page's first questions. Otherwise the page would have to wait while it draws the list.
 */
function prepareFormats(): void {
  new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric' }).format(0);
  (1000).toLocaleString();
}

// SQLite is compiled while the other files are still loading.
const sqliteProgram = WebAssembly.compileStreaming(fetch(sqliteAddress));
const sqlite = import('../../host/worker/sqlite');
/** For the page, which may be too busy. While it sleeps, this worker does, too. */
function answerOtherPages(): void {
  const channel = new BroadcastChannel(STORE_CHANNEL);
  channel.onmessage = ({ data }) => data === USE_HERE && channel.postMessage(AWAKE);
}
const first = new Promise<MessageEvent>((resolve) => {
  scope.onmessage = (event) => {
    if (event.data !== OPEN_STORE) return resolve(event);
    answerOtherPages();
    // If any of this fails, the start reports it.
    const files = openStoreFiles();
    files.catch(() => {});
    sqlite.then((file) => file.persistentSql(files).list()).catch(() => {});
  };
});
sqlite.then((file) => file.loadSqlite(sqliteProgram)).catch(() => {});
const program = import('./program');
// SQLite must get the files that are open already before the program asks it for the store.
Promise.all([first, program, sqlite]).then(
  async ([message, { run }]) => {
    await run(message);
    setTimeout(prepareFormats, FIRST_ANSWERS_MS);
  },
  (error) => first.then(() => scope.postMessage({ started: false, error: String(error) })),
);
