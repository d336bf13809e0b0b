import { createContext, type ReactNode, useCallback, useMemo, useState } from 'react';

interface JexEmails {
  personalEmail: string;
  businessEmail: string;
}
/** The result of separating a business account from the personal one. */
export const JexContext = createContext({
  jexEmails: { personalEmail: '', businessEmail: '' } as JexEmails,
  jexVisible: false,
  isSSO: true,
  setJexVisible(_isVisible: boolean) {},
  triggerJexCongradulationsModal(_isSSO: boolean, _emails: JexEmails) {},
});

/** It outlives the change of the account that follows. What the value asks for is shown by a tour. */
export function JexProvider({ children }: { children?: ReactNode }) {
  const [jexEmails, setEmails] = useState<JexEmails>({ personalEmail: '', businessEmail: '' });
  const [isSSO, setIsSSO] = useState(true);
  const [jexVisible, setJexVisible] = useState(false);
  const triggerJexCongradulationsModal = useCallback((isWithSSO: boolean, emails: JexEmails) => {
    setIsSSO(isWithSSO);
    setEmails(emails);
    setJexVisible(true);
  }, []);
  const value = useMemo(
    () => ({ jexEmails, jexVisible, isSSO, setJexVisible, triggerJexCongradulationsModal }),
    [jexEmails, jexVisible, isSSO, triggerJexCongradulationsModal],
  );
  return <JexContext.Provider value={value}>{children}</JexContext.Provider>;
}
