import { AsyncLocalStorage } from 'node:async_hooks';

/** The network address from which the present request comes. */
export const sender = new AsyncLocalStorage<string>();
