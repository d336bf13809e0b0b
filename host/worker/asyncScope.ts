/** Tells in whose work a call is made, across everything that is awaited. Browsers can't yet; Node can, so tests can. */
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
