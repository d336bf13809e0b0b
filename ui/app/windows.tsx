import { AppRegistry } from 'react-native';
import type { PageHost } from '../../host/types';
import { lockToPortrait } from '../../host/web/orientation';
import { type Ownership, takeOwnership } from '../../host/web/ownership';
import { stopWorker } from '../../host/web/worker';
import { startTexts } from '../i18n/start';
import { setHost, setOrientationLock } from '../kit';
import '../kit/theme/typeface';
import { App } from './App';
import { OpenElsewhere } from './OpenElsewhere';

AppRegistry.registerComponent('Halcyon', () => App);
AppRegistry.registerComponent('OpenElsewhere', () => OpenElsewhere);

/** The store belongs to one window. The others offer to take it over, and this one gives it when asked. */
export async function runApp(
  host: PageHost,
  first: Ownership | null,
  startProperties: ReturnType<PageHost['startProperties']>,
): Promise<void> {
  setHost(host);
  setOrientationLock(lockToPortrait);
  const rootTag = document.getElementById('root')!;
  let shown: { unmount(): void } | undefined;
  const show = (name: string, initialProps: object) => {
    shown = AppRegistry.runApplication(name, { rootTag, initialProps }) as unknown as typeof shown;
  };
  const showElsewhere = (useHere: () => Promise<void>) => {
    const onUseHere = () => void useHere();
    show('OpenElsewhere', { onUseHere });
    host.splash.hide();
  };
  const run = async (ownership: Ownership | null): Promise<void> => {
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
    const [initialProps] = await Promise.all([startProperties, startTexts(host.locale)]);
    show('Halcyon', initialProps);
  };
  await run(first);
}
