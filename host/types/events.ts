export interface Events {
  emit(name: string, payload?: unknown): void;
  on(name: string, listener: (payload: never) => void): () => void;
}

/** An event that the worker sends to the page, whose `events` then emit it. */
export interface PageEvent {
  name: string;
  payload: unknown;
}
