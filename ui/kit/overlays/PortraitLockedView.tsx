import { type ReactNode, useEffect } from 'react';
import { useTraitCollection } from '../environment';

let lock: (isPortraitOnly: boolean) => void = () => {};
/** The app tells how the device's orientation is locked, where it can be. */
export const setOrientationLock = (next: typeof lock) => {
  lock = next;
};

/** How many of the views that are shown need it. */
let locks = 0;

export function useLockToPortrait(isLocked: boolean): void {
  useEffect(() => {
    if (!isLocked) return;
    if (++locks === 1) lock(true);
    return () => {
      if (--locks === 0) lock(false);
    };
  }, [isLocked]);
}

export function PortraitLockedView({
  disableOnTablets = false,
  children,
}: {
  disableOnTablets?: boolean;
  children?: ReactNode;
}) {
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  useLockToPortrait(!disableOnTablets || isHorizontalSizeCompact || isVerticalSizeCompact);
  return children;
}
