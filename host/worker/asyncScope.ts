/** Tells on whose behalf code is running, across all `await`s. Node can do this, so tests use it; browsers can't yet. */
interface AsyncScope {
  run<T>(value: unknown, work: () => T): T;
  getStore(): unknown;
}
interface Modules {
  process?: { getBuiltinModule?(name: string): { AsyncLocalStorage: new () => AsyncScope } };
}
export function newAsyncScope(): AsyncScope | null {
  const hooks = (globalThis as Modules).process?.getBuiltinModule?.('node:async_hooks');
  return hooks ? new hooks.AsyncLocalStorage() : null;
}
