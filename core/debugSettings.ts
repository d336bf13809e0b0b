/** A value that developers may change in the console of the worker, as in `debugSettings = { BootstrapTags: false }`. */
export const getDebugSetting = <T>(name: string, otherwise: T): T =>
  (globalThis as { debugSettings?: Record<string, T> }).debugSettings?.[name] ?? otherwise;
