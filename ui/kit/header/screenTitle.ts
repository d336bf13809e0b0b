import { createContext, useContext } from 'react';

export const ScreenTitleContext = createContext<string | undefined>(undefined);

/** The id for the text that names a screen: screen readers read it out when the screen opens. */
export const useScreenTitleID = (): string | undefined => useContext(ScreenTitleContext);
