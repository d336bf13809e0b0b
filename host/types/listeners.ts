/** Follows a value; the answer ends it. */
export type Listeners<T> = (listener: (value: T) => void) => () => void;
