import { createContext, type ReactNode, useCallback, useMemo, useState } from 'react';
import { lateComponent } from '../../base/lateComponent';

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

const JexMigrationCongrats = lateComponent('JexMigrationCongrats', () =>
  import('./JexMigrationCongrats').then((file) => file.JexMigrationCongrats),
);
const JexMigrationSwitchAccountsModal = lateComponent('JexMigrationSwitchAccountsModal', () =>
  import('./JexMigrationSwitchAccountsModal').then((file) => file.JexMigrationSwitchAccountsModal),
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
      {jexVisible &&
        (isCongratulated && isSSO ? (
          <JexMigrationSwitchAccountsModal next={() => setJexVisible(false)} />
        ) : (
          <JexMigrationCongrats next={() => (isSSO ? setIsCongratulated(true) : setJexVisible(false))} />
        ))}
    </JexContext.Provider>
  );
}
