/*
 * Keeps the device upright as long as at least one mounted user asks for it. The module counts
 * these users, and the host hears only of the first lock and the last release.
 */
import { type ReactNode, useEffect } from 'react';
import { host } from '../../base/host';
import { useTraitCollection } from '../environment';

/** How many of the views that are shown need it. */
let locks = 0;

/**
 * With two views locked, removing one leaves the count at 1 and the lock in place.
 */
export function useLockToPortrait(isLocked: boolean): void {
  useEffect(() => {
    if (!isLocked) return;
    if (++locks === 1) host().lockToPortrait(true);
    return () => {
      if (--locks === 0) host().lockToPortrait(false);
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
  // With `disableOnTablets` the lock still applies if either dimension is compact.
  useLockToPortrait(!disableOnTablets || isHorizontalSizeCompact || isVerticalSizeCompact);
  return children;
}
