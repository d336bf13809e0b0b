import { createContext, useContext } from 'react';

export const ScreenTitleContext = createContext<string | undefined>(undefined);

/** The id for what tells the name of a screen: who comes to the screen with a screen reader hears it. */
export const useScreenTitleID = (): string | undefined => useContext(ScreenTitleContext);
