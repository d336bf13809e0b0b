import { createContext, useContext } from 'react';

/** The user in whose app a screen is drawn, and the state of the account with which it was entered. */
export const LoggedInContext = createContext<{ initialAuthState?: string; userID: string }>({ userID: '' });
/** Whose things are made now. Pass it on with them: who has signed in by the time they are saved mustn't get them. */
export const useOwner = (): number | undefined => Number(useContext(LoggedInContext).userID) || undefined;
