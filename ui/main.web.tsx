import { AppRegistry } from 'react-native';
import { browserPageHost } from '../host/web';
import { type Ownership, takeOwnership } from '../host/web/ownership';
import { stopWorker } from '../host/web/worker';
import { App } from './app/App';
import { OpenElsewhere } from './app/OpenElsewhere';
import { startTexts } from './i18n/start';
import { setHost } from './kit';
import { typefaceReady } from './kit/theme/typeface';

const host = browserPageHost();
setHost(host);
AppRegistry.registerComponent('Halcyon', () => App);
AppRegistry.registerComponent('OpenElsewhere', () => OpenElsewhere);
const rootTag = document.getElementById('root')!;

let shown: { unmount(): void } | undefined;
function show(name: string, initialProps: object): void {
  shown = AppRegistry.runApplication(name, { rootTag, initialProps }) as unknown as typeof shown;
}

/** The store belongs to one window. The others offer to take it over, and this one gives it when asked. */
async function run(ownership: Ownership | null): Promise<void> {
  if (!ownership) return showElsewhere(async () => run(await takeOwnership(true)));
  ownership.onRequest(async () => {
    shown?.unmount();
    await stopWorker();
    // What the data layer was to this page is gone, so it begins anew when it gets the store back.
    showElsewhere(async () => {
      await takeOwnership(true);
      host.restart();
    });
  });
  const [initialProps] = await Promise.all([host.startProperties(), startTexts(host.locale), typefaceReady]);
  show('Halcyon', initialProps);
}
function showElsewhere(useHere: () => Promise<void>): void {
  const onUseHere = () => void useHere();
  show('OpenElsewhere', { onUseHere });
  host.splash.hide();
}

void takeOwnership(false).then(run);
if (import.meta.env.PROD && 'serviceWorker' in navigator) void navigator.serviceWorker.register('/sw.js');
