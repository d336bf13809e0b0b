import type { QDRSSystemException, QDRSUserException } from '../protocol/service';

/** How a call is to go wrong. */
export interface Misfortune {
  /** Thrown instead of doing the work. */
  exception?: QDRSUserException | QDRSSystemException | Error;
  status?: number;
  headers?: Record<string, string>;
  delay?: number;
  /**
   * Breaks the connection before the work is done, or after it. In the second case the change is made, but the answer
   * gets lost.
   */
  drop?: 'before' | 'after';
}
interface Planned extends Misfortune {
  method: string;
  userID: number | null;
}

/** Failures that tests have ordered. Each happens once. */
export class Switches {
  private planned: Planned[] = [];
  /** Called for every call, for tests with random failures. */
  chance: ((method: string, userID: number | null) => Misfortune | undefined) | undefined;

  next(method: string, misfortune: Misfortune, userID: number | null = null): void {
    this.planned.push({ ...misfortune, method, userID });
  }
  take(method: string, userID: number | null): Misfortune | undefined {
    const at = this.planned.findIndex(
      (p) => (p.method === method || p.method === '*') && (p.userID === null || p.userID === userID),
    );
    return at >= 0 ? this.planned.splice(at, 1)[0] : this.chance?.(method, userID);
  }
  clear(): void {
    this.planned = [];
    this.chance = undefined;
  }
}
