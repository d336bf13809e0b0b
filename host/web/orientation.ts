/** Browsers allow it to installed apps; elsewhere the screen turns as it likes. */
export function lockToPortrait(isLocked: boolean): void {
  const orientation = screen.orientation as ScreenOrientation & { lock?(kind: 'portrait'): Promise<void> };
  if (isLocked) orientation.lock?.('portrait').catch(() => {});
  else orientation.unlock();
}
