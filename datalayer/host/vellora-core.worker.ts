/**
 * The data layer's first moment. Browsers keep the compiled form of what a worker imports while it runs, not of the file it
 * begins with; so this one only sends for the program, and for the store's files, which open meanwhile.
 */
const scope = self as unknown as {
  onmessage: ((event: MessageEvent) => void) | null;
  postMessage(message: unknown): void;
};
const first = new Promise<MessageEvent>((resolve) => {
  scope.onmessage = resolve;
});
// The start tells of a failure.
import('../../host/worker/sqlite').then((file) => file.persistentSql()).catch(() => {});
Promise.all([first, import('./program')]).then(
  ([message, { run }]) => run(message),
  (error) => first.then(() => scope.postMessage({ started: false, error: String(error) })),
);
