let excuse: (() => void) | undefined;
/** The lock listens for as long as it is mounted. */
export function onDeviceScreen(listener: () => void): () => void {
  excuse = listener;
  return () => {
    if (excuse === listener) excuse = undefined;
  };
}

/**
 * Called right before the device covers the app with a screen of its own, such as the choice of a picture. People who
 * come back from there soon aren't asked for the passcode.
 */
export const leaveForDeviceScreen = (): void => excuse?.();
