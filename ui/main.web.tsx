import { browserPageHost } from '../host/web';
import { takeOwnership } from '../host/web/ownership';
import { loadWorker } from '../host/web/worker';

/** The data layer's program and the app's own code come side by side: this first piece only sends for both. */
const host = browserPageHost();
const startProperties = host.startProperties();
const ownership = takeOwnership(false).then((mine) => {
  if (mine) loadWorker('vellora-core.worker');
  return mine;
});
void Promise.all([import('./app/windows'), ownership]).then(([{ runApp }, mine]) =>
  runApp(host, mine, startProperties),
);
if (import.meta.env.PROD && 'serviceWorker' in navigator) void navigator.serviceWorker.register('/sw.js');
