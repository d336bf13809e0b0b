import type { DevicePermission, Geolocation, PermissionStatus, Permissions } from '../types';

type Asked = Exclude<DevicePermission, 'photos' | 'faceID'>;
const NAMES = {
  microphone: 'microphone',
  camera: 'camera',
  location: 'geolocation',
} as const;
const STATUS: Record<PermissionState | NotificationPermission, PermissionStatus> = {
  default: 'denied',
  granted: 'granted',
  prompt: 'denied',
  denied: 'blocked',
};

const position = (options: PositionOptions) =>
  new Promise<GeolocationPosition>((resolve, reject) =>
    navigator.geolocation.getCurrentPosition(resolve, ({ message }) => reject(new Error(message)), options),
  );
const tryMedia = async (wanted: MediaStreamConstraints) => {
  const stream = await navigator.mediaDevices.getUserMedia(wanted);
  for (const track of stream.getTracks()) track.stop();
};
/** Browsers ask for permission when something is first used, so each is used for a moment. */
const uses: Record<Asked, () => Promise<unknown>> = {
  microphone: () => tryMedia({ audio: true }),
  camera: () => tryMedia({ video: true }),
  location: () => position({ maximumAge: Number.POSITIVE_INFINITY }),
  notifications: () => Notification.requestPermission(),
};
const isThere: Record<Asked, boolean> = {
  microphone: 'mediaDevices' in navigator,
  camera: 'mediaDevices' in navigator,
  location: 'geolocation' in navigator,
  notifications: 'Notification' in globalThis,
};

/** Browsers list these devices even without a permission. */
const DEVICES = { microphone: 'audioinput', camera: 'videoinput' } as const;
const hasDevice = async (name: keyof typeof DEVICES): Promise<boolean> =>
  (await navigator.mediaDevices.enumerateDevices()).some(({ kind }) => kind === DEVICES[name]);

async function check(permission: DevicePermission): Promise<PermissionStatus> {
  // People choose photos one by one, in the browser's own window.
  if (permission === 'photos') return 'granted';
  if (permission === 'faceID' || !isThere[permission]) return 'unavailable';
  if (permission === 'notifications') return STATUS[Notification.permission];
  if ((permission === 'microphone' || permission === 'camera') && !(await hasDevice(permission)))
    return 'unavailable';
  try {
    return STATUS[(await navigator.permissions.query({ name: NAMES[permission] as PermissionName })).state];
  } catch {
    // This browser doesn't tell before it has asked.
    return 'denied';
  }
}

export const permissions: Permissions = {
  check,
  async request(permission) {
    const before = await check(permission);
    if (before !== 'denied') return before;
    try {
      await uses[permission as Asked]();
    } catch {
      return check(permission);
    }
    const after = await check(permission);
    // It worked just now, whatever the browser says. Only notifications don't fail when they are refused.
    return after === 'denied' && permission !== 'notifications' ? 'granted' : after;
  },
  openSettings: null,
};

export const geolocation: Geolocation = {
  async getCurrentPosition(options) {
    const { latitude, longitude, altitude } = (await position(options)).coords;
    return { latitude, longitude, altitude };
  },
};
