export type DevicePermission = 'microphone' | 'camera' | 'photos' | 'faceID' | 'location' | 'notifications';
/** The person can still be asked if it is "denied", but not if it is "blocked". */
export type PermissionStatus = 'unavailable' | 'denied' | 'granted' | 'blocked';

export interface Permissions {
  check(permission: DevicePermission): Promise<PermissionStatus>;
  /** Asks the person. Call it while a press is handled. */
  request(permission: DevicePermission): Promise<PermissionStatus>;
  /** Opens the app's page in the device's settings. Null if apps can't do that. */
  readonly openSettings: (() => Promise<void>) | null;
}

export interface Position {
  latitude: number;
  longitude: number;
  /** In metres; null when the device doesn't know it. */
  altitude: number | null;
}
export interface Geolocation {
  /** Times are in milliseconds. */
  getCurrentPosition(options: {
    enableHighAccuracy: boolean;
    timeout: number;
    maximumAge: number;
  }): Promise<Position>;
}
