import { useRef, useState } from 'react';

/**
 * Work that a press begins, and whether it is under way. Until it has ended, another press does nothing:
 * `const [save, isSaving] = useWork(async () => ...)`.
 */
export function useWork<A extends unknown[]>(
  work: (...args: A) => Promise<unknown>,
): [begin: (...args: A) => void, isUnderWay: boolean] {
  // Two presses may come before the next drawing.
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
