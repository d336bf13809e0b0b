/** Who is editing a note, and who has it open. Only in memory: after a restart all clients ask again. */
import type { TNoteLockStatus } from '../../protocol/service';
import type { Desk } from '../desk';
import { denied } from '../failures';

const HELD_MS = 60_000;
interface Lock {
  holder: number;
  until: number;
}

export class Locks {
  private readonly held = new Map<string, Lock>();
  private readonly viewers = new Map<string, Map<number, number>>();

  /**
   * A lock ends at the very millisecond of `until`. Expired ones are removed only when somebody
   * asks, as there is no timer.
   */
  private lockOf(guid: string, now: number): Lock | undefined {
    const lock = this.held.get(guid);
    if (lock && lock.until <= now) this.held.delete(guid);
    return lock && lock.until > now ? lock : undefined;
  }
  /**
   * Asking is also what makes the user a viewer for another minute, so clients have to ask again
   * to stay in the list.
   */
  status(desk: Desk, guid: string): TNoteLockStatus {
    const { usn } = desk.note(guid);
    const now = desk.library.now();
    const viewers = this.viewers.get(guid) ?? new Map<number, number>();
    this.viewers.set(guid, viewers.set(desk.actor.id, now + HELD_MS));
    for (const [viewer, until] of viewers) if (until <= now) viewers.delete(viewer);
    const lock = this.lockOf(guid, now);
    return {
      guid,
      currentTime: now,
      noteUpdateSequenceNumber: usn,
      viewingUserIds: [...viewers.keys()],
      viewIdleExpiration: now + HELD_MS,
      holdsLock: lock?.holder === desk.actor.id,
      ...(lock && { lockHolderUserId: lock.holder, lockRenewBy: lock.until }),
    };
  }
  /**
   * The holder may call this again to get a new full minute; anybody else is refused until the
   * lock is released or runs out.
   */
  acquire(desk: Desk, guid: string): TNoteLockStatus {
    desk.note(guid, 'canUpdateMetadata');
    const now = desk.library.now();
    const lock = this.lockOf(guid, now);
    if (lock && lock.holder !== desk.actor.id) throw denied('lock');
    this.held.set(guid, { holder: desk.actor.id, until: now + HELD_MS });
    return this.status(desk, guid);
  }
  /**
   * The first status tells whether the user still holds the lock, so nobody can end another's. The
   * second one reports the note without it; the user stays a viewer.
   */
  release(desk: Desk, guid: string): TNoteLockStatus {
    const status = this.status(desk, guid);
    if (!status.holdsLock) return status;
    this.held.delete(guid);
    return this.status(desk, guid);
  }
}
