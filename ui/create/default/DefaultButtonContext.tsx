/*
 * Shares two layout switches among the panel's pills and puts both back to their defaults when the
 * window changes size. Without a provider the defaults hold and the setters do nothing.
 */
import { createContext, type ReactNode, useMemo, useState } from 'react';
import { useWindowDimensions } from 'react-native';

/** How the panel's pills find room for their labels; all of them look alike. */
export const DefaultButtonContext = createContext({
  showPillIcons: true,
  twoPillRows: false,
  setShowPillIcons(_isShown: boolean) {},
  setTwoPillRows(_isStacked: boolean) {},
});

export function DefaultButtonProvider({ children }: { children: ReactNode }) {
  const { width, height } = useWindowDimensions();
  const [known, setKnown] = useState({ width, height });
  const [showPillIcons, setShowPillIcons] = useState(true);
  const [twoPillRows, setTwoPillRows] = useState(false);
  // Set during rendering, so React starts over before the children render with outdated switches.
  // Storing the new size is what ends the repetition.
  if (known.width !== width || known.height !== height) {
    setKnown({ width, height });
    setShowPillIcons(true);
    setTwoPillRows(false);
  }
  const value = useMemo(
    () => ({ showPillIcons, twoPillRows, setShowPillIcons, setTwoPillRows }),
    [showPillIcons, twoPillRows],
  );
  return <DefaultButtonContext.Provider value={value}>{children}</DefaultButtonContext.Provider>;
}
