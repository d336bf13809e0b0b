/*
 * Tests when SyncSettingProvider pauses and restarts syncing. The functions for StartSync and
 * PauseSync write into told, at draws the provider with a given progress, and change sets another
 * network and announces it.
 */
import { expect, test } from 'vitest';
import type { NetworkType } from '../../../host/types';
import { GlobalPreferenceKeys, GlobalPreferencesContext, UserPreferences } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { SyncProgressContext } from '../../kit';
import { show } from '../../kit/testScreen';
import { SyncSettingProvider } from './SyncSettingProvider';

test('with the setting on, mobile data is spared once everything has come down', async () => {
  const told: string[] = [];
  const tell = (what: string) => () => {
    told.push(what);
    return { success: true };
  };
  testDataLayer({ StartSync: tell('start'), PauseSync: tell('pause') });
  const globalPrefs = new UserPreferences();
  globalPrefs.setValue(true, GlobalPreferenceKeys.SyncWifiOnly);
  const at = (syncPercent: number) => (
    <GlobalPreferencesContext.Provider value={{ globalPrefs }}>
      <SyncProgressContext.Provider value={{ syncPercent, loading: false } as never}>
        <SyncSettingProvider>{null}</SyncSettingProvider>
      </SyncProgressContext.Provider>
    </GlobalPreferencesContext.Provider>
  );
  const { device, redraw } = await show(at(99));
  const network = { type: 'other' as NetworkType };
  // A getter, so each read gives the type that the network object holds at that moment.
  Object.defineProperty(device.host.network, 'type', { get: () => network.type });
  const change = (type: NetworkType) => {
    network.type = type;
    // Assigning to the plain object notifies nobody, so this call follows to make the change
    // known.
    device.setReachable(true);
  };
  // A computer's browser doesn't say which network it has: that must not stop anything.
  await redraw(at(100));
  expect(told).toEqual([]);
  await redraw(at(99));
  change('cellular');
  // At 99 percent mobile data is still used; the pause comes only with 100.
  expect(told).toEqual([]);
  await redraw(at(100));
  await expect.poll(() => told).toEqual(['pause']);
  // Wi-Fi lifts the pause, and 'start' follows without a redraw by the test.
  change('wifi');
  await expect.poll(() => told).toEqual(['pause', 'start']);
});
