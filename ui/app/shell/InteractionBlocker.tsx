/*
 * Counts the open requests to block touches and tells the components below whether there are none.
 * Outside the provider, touches count as enabled.
 */
import { createContext, type ReactNode, useCallback, useContext, useMemo, useState } from 'react';

const InteractionsContext = createContext({
  setInteractionsEnabled: (_enable: boolean): void => {},
  interactionsEnabled: true,
});
export const useInteractionsEnabled = () => useContext(InteractionsContext).interactionsEnabled;
export const useSetInteractionsEnabled = () => useContext(InteractionsContext).setInteractionsEnabled;

/** Blocks touches as long as any component requests it. */
export function DisableInteractionsProvider({ children }: { children: ReactNode }) {
  const [disables, setDisables] = useState(0);
  // Calls must come in pairs: false, false, true leaves 1, still blocked. A surplus true stops at
  // 0 and can't cancel a later request.
  const setInteractionsEnabled = useCallback(
    (enable: boolean) => setDisables((count) => Math.max(0, count + (enable ? -1 : 1))),
    [],
  );
  const value = useMemo(
    () => ({ setInteractionsEnabled, interactionsEnabled: disables === 0 }),
    [setInteractionsEnabled, disables],
  );
  return <InteractionsContext.Provider value={value}>{children}</InteractionsContext.Provider>;
}
