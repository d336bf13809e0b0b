import { createContext, lazy, type ReactNode, Suspense, useCallback, useMemo, useState } from 'react';

export interface JexEmails {
  personalEmail: string;
  businessEmail: string;
}
/** What follows once somebody's business account has been separated from the personal one. */
export const JexContext = createContext({
  jexEmails: { personalEmail: '', businessEmail: '' } as JexEmails,
  jexVisible: false,
  isSSO: true,
  setJexVisible(_isVisible: boolean) {},
  triggerJexCongradulationsModal(_isSSO: boolean, _emails: JexEmails) {},
});

const JexMigrationCongrats = lazy(() =>
  import('./JexMigrationCongrats').then((file) => ({ default: file.JexMigrationCongrats })),
);
const JexMigrationSwitchAccountsModal = lazy(() =>
  import('./JexMigrationSwitchAccountsModal').then((file) => ({
    default: file.JexMigrationSwitchAccountsModal,
  })),
);

export function JexProvider({ children }: { children?: ReactNode }) {
  const [jexEmails, setEmails] = useState<JexEmails>({ personalEmail: '', businessEmail: '' });
  const [isSSO, setIsSSO] = useState(true);
  const [jexVisible, setJexVisible] = useState(false);
  const [isCongratulated, setIsCongratulated] = useState(false);
  const triggerJexCongradulationsModal = useCallback((isWithSSO: boolean, emails: JexEmails) => {
    setIsSSO(isWithSSO);
    setEmails(emails);
    setIsCongratulated(false);
    setJexVisible(true);
  }, []);
  const value = useMemo(
    () => ({ jexEmails, jexVisible, isSSO, setJexVisible, triggerJexCongradulationsModal }),
    [jexEmails, jexVisible, isSSO, triggerJexCongradulationsModal],
  );
  return (
    <JexContext.Provider value={value}>
      {children}
      {jexVisible && (
        <Suspense>
          {isCongratulated && isSSO ? (
            <JexMigrationSwitchAccountsModal next={() => setJexVisible(false)} />
          ) : (
            <JexMigrationCongrats next={() => (isSSO ? setIsCongratulated(true) : setJexVisible(false))} />
          )}
        </Suspense>
      )}
    </JexContext.Provider>
  );
}
