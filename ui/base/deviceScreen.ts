let excuse: (() => void) | undefined;
/** The lock listens for as long as it is mounted. */
export function onDeviceScreen(listener: () => void): () => void {
  excuse = listener;
  return () => {
    if (excuse === listener) excuse = undefined;
  };
}

/**
 * Called right before the device covers the app with a screen of its own, such as the choice of a picture. After
 * a short stay there, the passcode isn't asked for.
 */
export const leaveForDeviceScreen = (): void => excuse?.();
