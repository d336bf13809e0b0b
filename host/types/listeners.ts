/** Adds a listener, and returns a function that removes it. */
export type Listeners<T> = (listener: (value: T) => void) => () => void;
