import type { HeldOrientation, Listeners } from '../types';

/** Browsers allow this only for installed apps. */
export function lockToPortrait(isLocked: boolean): void {
  const orientation = screen.orientation as ScreenOrientation & { lock?(kind: 'portrait'): Promise<void> };
  if (isLocked) orientation.lock?.('portrait').catch(() => {});
  else orientation.unlock();
}

/** From this value on, a side of the device clearly points upwards. If it lies flat, the last orientation stays. */
const CLEARLY_UP = 0.6;
const radians = (degrees: number | null) => ((degrees ?? 0) * Math.PI) / 180;

function orientationOf({ beta, gamma }: DeviceOrientationEvent): HeldOrientation | null {
  if (screen.orientation.type.startsWith('landscape')) return 'PORTRAIT';
  const right = -Math.cos(radians(beta)) * Math.sin(radians(gamma));
  if (right > CLEARLY_UP) return 'LANDSCAPE-LEFT';
  if (right < -CLEARLY_UP) return 'LANDSCAPE-RIGHT';
  return Math.sin(radians(beta)) > CLEARLY_UP ? 'PORTRAIT' : null;
}
export const onHeldOrientation: Listeners<HeldOrientation> = (listener) => {
  let last: HeldOrientation = 'PORTRAIT';
  const follow = (event: DeviceOrientationEvent) => {
    const now = orientationOf(event) ?? last;
    if (now !== last) listener(now);
    last = now;
  };
  addEventListener('deviceorientation', follow);
  return () => removeEventListener('deviceorientation', follow);
};
