import type { QDRSSystemException, QDRSUserException } from '../protocol/service';

/** How the next call of a method goes wrong. */
export interface Misfortune {
  /** Raised instead of doing the work. */
  exception?: QDRSUserException | QDRSSystemException | Error;
  status?: number;
  headers?: Record<string, string>;
  delay?: number;
  /** The connection breaks before the work is done, or after it: then the change is made and nobody hears of it. */
  drop?: 'before' | 'after';
}
interface Planned extends Misfortune {
  method: string;
  userID: number | null;
}

/** What tests ask the service to get wrong; each counts once. */
export class Switches {
  private planned: Planned[] = [];
  /** Asked for every call; for tests that let chance decide. */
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
