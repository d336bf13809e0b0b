import type { PageHost } from '../../host/types';

let current: PageHost | undefined;

/** Called once at the start, before anything is drawn; tests give one that they steer. */
export function setHost(next: PageHost): void {
  current = next;
}

export function host(): PageHost {
  if (!current) throw new Error('The kit needs its host: call setHost first');
  return current;
}

export const isAndroid = (): boolean => host().os === 'android';
