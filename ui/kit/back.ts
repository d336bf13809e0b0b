import { createContext, useContext, useEffect } from 'react';
import { host } from './host';
import { useLatest } from './timing';

/** False within a screen that another one covers: a step back isn't meant for it. */
export const InFrontContext = createContext(true);

/** While active and in front, the newest handler takes the device's back step. */
export function useBackHandler(isActive: boolean, onBack: () => void): void {
  const latest = useLatest({ onBack, isInFront: useContext(InFrontContext) });
  useEffect(() => {
    if (!isActive) return;
    return host().back.addHandler(() => {
      const { onBack, isInFront } = latest.current;
      if (isInFront) onBack();
      return isInFront;
    });
  }, [isActive, latest]);
}
