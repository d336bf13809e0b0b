/** Named events; a failing listener doesn't disturb the others. */
export class Emitter {
  /**
   * A listener added twice under one name is in its set once, so it is called once and removed at
   * once.
   */
  private readonly listeners = new Map<string, Set<(payload: never) => void>>();

  emit(name: string, payload?: unknown): void {
    // Goes through a copy, so a listener may remove itself or add others meanwhile. Added ones are
    // first called at the next event.
    for (const listener of [...(this.listeners.get(name) ?? [])])
      try {
        listener(payload as never);
      } catch (error) {
        console.error(`A listener of ${name} failed`, error);
      }
  }
  on(name: string, listener: (payload: never) => void): () => void {
    let listeners = this.listeners.get(name);
    if (!listeners) this.listeners.set(name, (listeners = new Set()));
    listeners.add(listener);
    return () => listeners.delete(listener);
  }
  isHeard(name: string): boolean {
    // A set stays in the map when its last listener leaves, so its size decides.
    return Boolean(this.listeners.get(name)?.size);
  }
}

/** A value that changes and can be followed. */
export class Signal<T> {
  private value: T;
  private readonly listeners = new Set<(value: T) => void>();
  constructor(value: T) {
    this.value = value;
  }
  get current(): T {
    return this.value;
  }
  set(value: T): void {
    // An object changed in place counts as the same value, so followers only hear of a new one.
    if (Object.is(value, this.value)) return;
    this.value = value;
    for (const listener of [...this.listeners]) listener(value);
  }
  /**
   * An arrow function, so it can be handed on without its signal, as fakeAudio does.
   */
  readonly onChange = (listener: (value: T) => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };
}
