/**
 * Starts the data layer. Browsers cache the compiled form of modules that a worker imports while it is running, but not
 * of its first file. So this file only loads the program and SQLite. The store's files are opened as soon as they
 * belong to this page.
 */
import { OPEN_STORE } from '../../host/types/openStore';

const scope = self as unknown as {
  onmessage: ((event: MessageEvent) => void) | null;
  postMessage(message: unknown): void;
};
const sqlite = import('../../host/worker/sqlite');
const first = new Promise<MessageEvent>((resolve) => {
  scope.onmessage = (event) => {
    // If this fails, the start reports it.
    if (event.data === OPEN_STORE) sqlite.then((file) => file.persistentSql()).catch(() => {});
    else resolve(event);
  };
});
sqlite.then((file) => file.loadSqlite()).catch(() => {});
Promise.all([first, import('./program')]).then(
  ([message, { run }]) => run(message),
  (error) => first.then(() => scope.postMessage({ started: false, error: String(error) })),
);
