import { createContext, useContext } from 'react';

/** The user in whose app a screen is drawn, and the state of the account with which it was entered. */
export const LoggedInContext = createContext<{ initialAuthState?: string; userID: string }>({ userID: '' });
/** The user who owns whatever is created now. Pass it on: when it is saved, somebody else may be signed in. */
export const useOwner = (): number | undefined => Number(useContext(LoggedInContext).userID) || undefined;
