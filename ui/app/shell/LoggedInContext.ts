import { createContext } from 'react';

/** The user in whose app a screen is drawn, and the state of the account with which it was entered. */
export const LoggedInContext = createContext<{ initialAuthState?: string; userID: string }>({ userID: '' });
