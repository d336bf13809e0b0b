/** What is left of a screen while it isn't drawn, because many others lie over it. */
import { createContext, type RefObject, useContext, useEffect, useState } from 'react';

interface ScreenMemory {
  /** The screen isn't drawn now. If only a part of it goes, its values go, too. */
  isNeeded: boolean;
  values: Map<string, unknown>;
}
export const newScreenMemory = (): ScreenMemory => ({ isNeeded: false, values: new Map() });
export const ScreenMemoryContext = createContext(newScreenMemory());

/** A ref that has its last value again when the screen is drawn anew. */
export function useLastingRef<T>(name: string, initial: T): RefObject<T> {
  const memory = useContext(ScreenMemoryContext);
  const [ref] = useState(() => ({ current: (memory.values.get(name) as T | undefined) ?? initial }));
  useEffect(() => {
    memory.values.delete(name);
    return () => {
      if (memory.isNeeded) memory.values.set(name, ref.current);
    };
  }, [memory, name, ref]);
  return ref;
}
/** The same as a state. */
export function useLastingState<T>(name: string, initial: T) {
  const last = useLastingRef(name, initial);
  const [value, setValue] = useState(last.current);
  last.current = value;
  return [value, setValue] as const;
}
