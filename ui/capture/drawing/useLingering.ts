import { useEffect, useState } from 'react';

const LINGER_MS = 1000;

/** True as long as it is on, and a second longer. */
export function useLingering(isOn: boolean): boolean {
  const [isShown, setShown] = useState(false);
  useEffect(() => {
    if (isOn) return setShown(true);
    const timer = setTimeout(() => setShown(false), LINGER_MS);
    return () => clearTimeout(timer);
  }, [isOn]);
  return isShown;
}
