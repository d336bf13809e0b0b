/**
 * The data layer's first moment. Browsers keep the compiled form of what a worker imports while it runs, not of the file it
 * begins with; so this one only sends for the program and for SQLite. The store's files open as soon as the page has them.
 */
import { OPEN_STORE } from '../../host/types/openStore';

const scope = self as unknown as {
  onmessage: ((event: MessageEvent) => void) | null;
  postMessage(message: unknown): void;
};
const sqlite = import('../../host/worker/sqlite');
const first = new Promise<MessageEvent>((resolve) => {
  scope.onmessage = (event) => {
    // The start tells of a failure.
    if (event.data === OPEN_STORE) sqlite.then((file) => file.persistentSql()).catch(() => {});
    else resolve(event);
  };
});
sqlite.then((file) => file.loadSqlite()).catch(() => {});
Promise.all([first, import('./program')]).then(
  ([message, { run }]) => run(message),
  (error) => first.then(() => scope.postMessage({ started: false, error: String(error) })),
);
