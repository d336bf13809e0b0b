/** What the lock knows of the app's moves between front and background. Each event replaces the whole record. */
export interface PasscodeAppState {
  readonly appState: 'foreground' | 'background' | 'shadowed' | 'logging';
  /** The lock has been passed since the app last came forward. */
  readonly hasValidatedViaPinlock: boolean;
  readonly timeSinceClosed?: number;
  readonly timeSinceShadowed?: number;
}

const outcomes = {
  foreground_on_authorized: ['foreground', true],
  background_off_nonauthorized: ['background', false],
  background_off_authorized: ['background', true],
  foreground_off_nonauthorized: ['foreground', false],
  foreground_on_authorizing: ['logging', false],
  shadowed_on_nonauthorized: ['shadowed', false],
  shadowed_on_authorized: ['shadowed', true],
} as const satisfies Record<string, readonly [PasscodeAppState['appState'], boolean]>;
export type PasscodeAppEventType = keyof typeof outcomes;

export function afterEvent(
  record: PasscodeAppState,
  { type, time = Date.now() }: { type: string; time?: number },
): PasscodeAppState {
  if (!Object.hasOwn(outcomes, type)) return record;
  const [appState, hasValidatedViaPinlock] = outcomes[type as PasscodeAppEventType];
  return {
    appState,
    hasValidatedViaPinlock,
    ...(appState === 'shadowed' ? { timeSinceShadowed: time } : { timeSinceClosed: time }),
  };
}
