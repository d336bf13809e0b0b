import { lazy, type ReactNode, Suspense } from 'react';
import { AppRegistry, I18nManager, StyleSheet, View } from 'react-native';
import type { StartHost, StartProperties } from '../../host/types';
import { addFacilities } from '../../host/web/facilities';
import { nextOwnership, type Ownership } from '../../host/web/ownership';
import { stopWorker } from '../../host/web/worker';
import { lastCall } from '../data/lastCall';
import { startTexts } from '../i18n/start';
import { setHost } from '../kit';
import '../kit/theme/typeface';
import '../kit/typedAhead';
import { App } from './App';
import { OpenElsewhere } from './OpenElsewhere';
import { initAppVellora } from './start';

AppRegistry.registerComponent('Halcyon', () => App);
/** Widgets of a phone's home screen start it; the app itself doesn't need its code. */
const ActionApp = lazy(async () => ({ default: (await import('./actions/ActionApp')).ActionApp }));
AppRegistry.registerComponent('HalcyonAction', () => (properties) => (
  <Suspense fallback={null}>
    <ActionApp {...(properties as StartProperties)} />
  </Suspense>
));
AppRegistry.registerComponent('OpenElsewhere', () => OpenElsewhere);

/** Everything in it is laid out from right to left. */
const Turned = ({ children }: { children: ReactNode }) => (
  <View dir="rtl" style={styles.turned}>
    {children}
  </View>
);
const styles = StyleSheet.create({ turned: { flex: 1 } });

/** Only one window can use the store. Other windows offer to take it over, and this one then releases it. */
export async function runApp(
  host: StartHost,
  first: Ownership | null,
  startProperties: ReturnType<StartHost['startProperties']>,
): Promise<void> {
  setHost(addFacilities(host));
  // The app joins this start once it is drawn, and tells of its failure.
  if (first) startProperties.then(initAppVellora).catch(() => {});
  await startTexts(host.locale);
  if (I18nManager.isRTL) AppRegistry.setWrapperComponentProvider(() => Turned);
  const rootTag = document.getElementById('root')!;
  let shown: { unmount(): void } | undefined;
  const show = (name: string, initialProps: object) => {
    shown?.unmount();
    shown = AppRegistry.runApplication(name, { rootTag, initialProps }) as unknown as typeof shown;
  };
  /** The store is in use elsewhere; resolves when this window has it. */
  const getOwnership = (): Promise<Ownership> => {
    const request = new Promise<void>((onUseHere) => show('OpenElsewhere', { onUseHere }));
    host.splash.hide();
    return nextOwnership(request);
  };
  const ownership = first ?? (await getOwnership());
  ownership.onRequest(async () => {
    // What is typed after the last call would be lost.
    (document.activeElement as HTMLElement | null)?.blur();
    await lastCall();
    // The page has lost its data layer, so it reloads once it gets the store back.
    void getOwnership().then(host.restart);
    await stopWorker();
  });
  show('Halcyon', await startProperties);
}
