/*
 * Listens for a shake of the device around the whole content it wraps. In an internal build a
 * shake opens or closes the debug settings; under test it starts a forced sync instead and shows
 * nothing. Elsewhere no listener is set, and the children are passed through.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { lateComponent } from '../../base/lateComponent';
import { forceDownSyncMutation, getBuildType } from '../../data';
import { host, isTesting, KitModal } from '../../kit';

const logger = createLogger('debug');
/**
 * Loaded by a dynamic import, so the debug tools aren't part of what this module loads at once.
 */
const DebugSettings = lateComponent('DebugSettings', () =>
  import('./DebugSettings').then((file) => file.DebugSettings),
);

/**
 * Logs a failure instead of throwing it, so the shake handler can start it without waiting.
 */
async function download(): Promise<void> {
  const start = Date.now();
  try {
    await forceDownSyncMutation.execute();
    logger.info(`ForceDownsync completed in ${Date.now() - start} ms`);
  } catch (error) {
    logger.error('ForceDownsync error:', error);
  }
}

/** Shaking the device opens the tools of those who build the app. */
export function DeviceShakeHandler({ children }: { children?: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  const isUnderTest = isTesting();
  const isActive = isUnderTest || getBuildType() === 'Internal';
  useEffect(() => {
    if (!isActive) return;
    // Toggles from the previous state, so the listener needn't be set again whenever the modal
    // opens or closes.
    return host().onShake(() => (isUnderTest ? void download() : setIsOpen((was) => !was)));
  }, [isActive, isUnderTest]);
  return (
    <>
      {children}
      {isActive && isOpen && (
        <KitModal
          animationType="slide"
          accessibilityLabel="Debug settings"
          onRequestClose={() => setIsOpen(false)}
        >
          <DebugSettings />
        </KitModal>
      )}
    </>
  );
}
