import { useRef, useState } from 'react';

/**
 * Runs work that begins with a press, and tells whether it is running. Further presses do nothing until it has ended: `const
 * [save, isSaving] = useWork(async () => ...)`.
 */
export function useWork<A extends unknown[]>(
  work: (...args: A) => Promise<unknown>,
): [begin: (...args: A) => void, isUnderWay: boolean] {
  // A second press may come before the component is drawn again.
  const isBusy = useRef(false);
  const [isUnderWay, setIsUnderWay] = useState(false);
  const begin = async (...args: A) => {
    if (isBusy.current) return;
    isBusy.current = true;
    setIsUnderWay(true);
    try {
      await work(...args);
    } finally {
      isBusy.current = false;
      setIsUnderWay(false);
    }
  };
  return [(...args) => void begin(...args), isUnderWay];
}
