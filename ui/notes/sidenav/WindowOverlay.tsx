import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Colors, OverlayView } from '../../kit';
import { PersonalizationOnboardingContext } from '../../onboarding/firstRun/personalization';

/** The least height of the bright part. */
const HIGHLIGHT = 59;
/** By then the drawer has stopped moving. */
const MEASURED_AFTER_MS = 1000;

const WindowOverlayContext = createContext({
  /** Where the header that stays bright begins, in the window. */
  setWindowOverlayHeight(_top: number, _height: number) {},
  removeOverlay() {},
});

/** Dims the list, except for the section that an introduction points at. */
export function WindowOverlayProvider({ children }: { children?: ReactNode }) {
  const { windowOverlay } = useContext(PersonalizationOnboardingContext);
  const [{ top, height }, setPlace] = useState({ top: 0, height: 0 });
  const list = useRef<View>(null);
  const overlay = useMemo(
    () => ({
      setWindowOverlayHeight: (inWindow: number, height: number) =>
        list.current?.measureInWindow((_, start) => setPlace({ top: inWindow - start, height })),
      removeOverlay: () => setPlace({ top: 0, height: 0 }),
    }),
    [],
  );
  const dim = { type: 'dark', color: Colors.Gray10, testId: 'window-overlay' } as const;
  return (
    <WindowOverlayContext.Provider value={overlay}>
      <View ref={list} style={{ flex: 1 }}>
        {children}
        {windowOverlay && top > 0 && (
          <>
            <OverlayView {...dim} style={[styles.dimmed, { top: 0, height: top }]} />
            <OverlayView
              {...dim}
              style={[styles.dimmed, { top: top + Math.max(HIGHLIGHT, height), bottom: 0 }]}
            />
          </>
        )}
      </View>
    </WindowOverlayContext.Provider>
  );
}

/** Measures the section's header, if an introduction points at it. */
export function useOverlayHeight(isWanted: boolean) {
  const { setWindowOverlayHeight } = useContext(WindowOverlayContext);
  const header = useRef<View>(null);
  const [layouts, setLayouts] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: measured again after every layout
  useEffect(() => {
    if (!isWanted) return;
    const timer = setTimeout(
      () => header.current?.measureInWindow((_, top, _width, height) => setWindowOverlayHeight(top, height)),
      MEASURED_AFTER_MS,
    );
    return () => clearTimeout(timer);
  }, [isWanted, layouts, setWindowOverlayHeight]);
  return { ref: header, ...(isWanted && { onLayout: () => setLayouts((count) => count + 1) }) };
}

const styles = StyleSheet.create({
  dimmed: { position: 'absolute', start: 0, end: 0, opacity: 0.85 },
});
