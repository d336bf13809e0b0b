export interface Device {
  isTablet: boolean;
  brand: string;
  model: string;
  /** Known once the start properties are. */
  uniqueId: string;
  name: string;
  version: string;
  buildNumber: string;
  isHighPerforming: boolean;
  /** Beside a mouse, scroll bars may take some of the width. */
  hasMouse: boolean;
  /** A screen for fingers has a keyboard on it. */
  hasTouch: boolean;
}
/** What the device knows about itself, for requests to support. */
export interface LogHelper {
  /** Lines of text, each with its break. `remoteHost` is the service that the account is on. */
  nativeLogInfo(includeOutsideAddress: boolean, remoteHost: string): Promise<string>;
}
export interface CrashReports {
  /** Keeps a crash that the device itself doesn't notice, such as a failure while a screen is drawn. */
  keep(error: Error): void;
  /** Gives the last one that nobody has taken yet; null when there is none. */
  take(): Promise<Record<string, unknown> | null>;
}
