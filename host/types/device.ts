export interface Device {
  isTablet: boolean;
  brand: string;
  model: string;
  uniqueId: string;
  name: string;
  version: string;
  buildNumber: string;
  isHighPerforming: boolean;
}
export interface CrashReports {
  didCrashLastRun(): boolean;
  report(): Promise<Record<string, unknown>>;
}
