export interface StartProperties {
  nativeAppStartTime: number;
  testEnvironment: boolean;
  consumerKey: string;
  consumerSecret: string;
  debug: boolean;
  buildType: string;
  ipcRendererID: string;
  keychainAccessGroup?: string;
  turboModulesEnabled?: boolean;
  /** The address for events and measurements. Without it, none are sent. */
  cecConfig?: Record<string, unknown>;
  measurementConfig?: Record<string, unknown>;
  metricsConfig?: Record<string, unknown>;
  intentData?: Record<string, unknown> | null;
  command?: string | null;
  remoteConfig?: Record<string, string>;
}

export interface WorkerHandle {
  postMessage(text: string): void;
  onMessage(listener: (text: string) => void): () => void;
}
export interface WorkerStarter {
  /** Resolves when the worker has reported itself initialised, rejects on a failure or after a time limit. */
  start(program: string, payload: unknown): Promise<WorkerHandle>;
}
