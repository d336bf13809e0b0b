import { AppRegistry } from 'react-native';
import { browserPageHost } from '../host/web';
import { type Ownership, takeOwnership } from '../host/web/ownership';
import { stopWorker } from '../host/web/worker';
import { App } from './app/App';
import { OpenElsewhere } from './app/OpenElsewhere';
import { startTexts } from './i18n/start';
import { setHost } from './kit';
import './kit/theme/typeface';

const host = browserPageHost();
setHost(host);
AppRegistry.registerComponent('Halcyon', () => App);
AppRegistry.registerComponent('OpenElsewhere', () => OpenElsewhere);
const rootTag = document.getElementById('root')!;

/** The store belongs to one window. The others offer to take it over, and this one gives it when asked. */
async function run(ownership: Ownership | null): Promise<void> {
  if (!ownership) return showElsewhere(async () => run(await takeOwnership(true)));
  ownership.onRequest(async () => {
    AppRegistry.unmountApplicationComponentAtRootTag(rootTag as never);
    await stopWorker();
    // What the data layer was to this page is gone, so it begins anew when it gets the store back.
    showElsewhere(async () => {
      await takeOwnership(true);
      host.restart();
    });
  });
  const [initialProps] = await Promise.all([host.startProperties(), startTexts(host.locale)]);
  AppRegistry.runApplication('Halcyon', { rootTag, initialProps });
}
function showElsewhere(useHere: () => Promise<void>): void {
  const onUseHere = () => void useHere();
  AppRegistry.runApplication('OpenElsewhere', { rootTag, initialProps: { onUseHere } });
  host.splash.hide();
}

void takeOwnership(false).then(run);
if (import.meta.env.PROD && 'serviceWorker' in navigator) void navigator.serviceWorker.register('/sw.js');
