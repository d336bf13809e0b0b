/*
 * Brings in two unrelated things from outside the app: text settings from the server's start
 * properties, and shakes of the device. Settings are empty until the first fetch.
 */
import { Signal } from '../events';
import type { Listeners, RemoteConfig, StartHost } from '../types';

/** These settings come with the server's start configuration. */
export function remoteConfig({ startProperties }: StartHost): RemoteConfig {
  const settings = new Signal<Readonly<Record<string, string>>>({});
  return {
    getText: (name) => settings.current[name] ?? null,
    async fetchConfigFromRemote() {
      const next = (await startProperties()).remoteConfig ?? {};
      // Compared as text, so the same settings in another key order count as a change.
      if (JSON.stringify(next) !== JSON.stringify(settings.current)) settings.set(next);
    },
    onChange: settings.onChange,
  };
}

/** Includes gravity. Carrying the device stays below this value. */
const SHAKE_METERS_PER_SECOND_SQUARED = 25;
const SHAKES = 3;
const WITHIN_MS = 1000;
/** Calls back when the device is shaken. */
export const onShake: Listeners<void> = (listener) => {
  let times: number[] = [];
  const onMotion = ({ accelerationIncludingGravity: pull, timeStamp }: DeviceMotionEvent) => {
    if (Math.hypot(pull?.x ?? 0, pull?.y ?? 0, pull?.z ?? 0) < SHAKE_METERS_PER_SECOND_SQUARED) return;
    // Strong motions at 0, 400 and 900 ms call back. At 0, 600 and 1000 ms they don't: the first
    // is dropped, as 1000 isn't below the limit.
    times = [...times.filter((time) => timeStamp - time < WITHIN_MS), timeStamp];
    if (times.length < SHAKES) return;
    times = [];
    listener();
  };
  addEventListener('devicemotion', onMotion);
  return () => removeEventListener('devicemotion', onMotion);
};
