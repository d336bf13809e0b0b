import { useEffect, useLayoutEffect, useRef } from 'react';
import { View } from 'react-native';

/** For each open overlay who had the focus before it, and before those under it. */
const interrupted: (HTMLElement | null)[][] = [];

/**
 * Takes the focus when a modal or sheet opens: a stray Enter must press neither what is behind nor its first button.
 * Whoever had the focus gets it back in the end, unless something else has taken it by then.
 */
export function FocusHolder() {
  const holder = useRef<View>(null);
  const before = useRef<(HTMLElement | null)[]>([]);
  useLayoutEffect(() => {
    const view = holder.current as unknown as HTMLElement;
    before.current = [document.activeElement as HTMLElement | null, ...(interrupted.at(-1) ?? [])];
    interrupted.push(before.current);
    // It may still lie below the window, which a browser would scroll to it.
    view.focus({ preventScroll: true });
  }, []);
  useEffect(
    () => () => {
      interrupted.splice(interrupted.indexOf(before.current), 1);
      const { activeElement, body } = document;
      // What opened a question may have gone: a menu closes before it asks.
      const last = before.current.find((element) => element !== body && element?.isConnected);
      if (activeElement === body) last?.focus({ preventScroll: true });
    },
    [],
  );
  return <View ref={holder} tabIndex={-1} style={{ position: 'absolute', outlineWidth: 0 }} />;
}
