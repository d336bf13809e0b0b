import { isLoadFailure } from '../core/errors';
import { browserStartHost } from '../host/web';
import { holdBuild, keepApp } from '../host/web/build';
import { takeOwnership } from '../host/web/ownership';
import { dropEarlyWorker, loadWorker } from '../host/web/worker';

/** The data layer's program and the app's own code come side by side: this first piece only sends for both. */
async function start(): Promise<void> {
  const host = browserStartHost();
  const startProperties = host.startProperties();
  const ownership = takeOwnership().then((mine) => {
    if (mine) loadWorker('vellora-core.worker');
    else dropEarlyWorker();
    return mine;
  });
  const [{ runApp }, mine] = await Promise.all([import('./app/windows'), ownership]);
  await runApp(host, mine, startProperties);
}
// Nothing that could draw is there, and the logo alone would stay for ever. The browser may even refuse to store anything.
start().catch((error) => {
  const reason = isLoadFailure(error) ? 'Please make sure you are connected to the internet.' : error;
  document.body.textContent = `Oops! Something went wrong. Open Quilldex again.\n${reason}`;
  // Then the next start doesn't depend on the line.
  keepApp();
});
if (import.meta.env.PROD && 'serviceWorker' in navigator) holdBuild();
