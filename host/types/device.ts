export interface Device {
  isTablet: boolean;
  brand: string;
  model: string;
  /** Empty until the start properties are known. */
  uniqueId: string;
  name: string;
  version: string;
  buildNumber: string;
  isHighPerforming: boolean;
  /** Beside a mouse, scroll bars may take some of the width. */
  hasMouse: boolean;
  /** Whether the device has a touch screen, and so a soft keyboard. */
  hasTouch: boolean;
}
/** What the device knows about itself, for requests to support. */
export interface LogHelper {
  /** Lines of text, each with its break. `remoteHost` is the service that the account is on. */
  nativeLogInfo(includeOutsideAddress: boolean, remoteHost: string): Promise<string>;
}
export interface CrashReports {
  /** Remembers a crash that the device itself doesn't notice, such as an error while a screen is drawn. */
  keep(error: Error): void;
  /** Returns the last crash and forgets it. Null if there is none. */
  take(): Promise<Record<string, unknown> | null>;
}
