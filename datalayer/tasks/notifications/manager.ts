/**
 * Keeps the device's notifications up to date with the reminders of one account. Each rings only once: the account
 * remembers for which time it was scheduled, and whether that has passed while the app was running. Reminders that fell
 * due while the app was closed ring at the next start.
 */

import { createLogger } from '../../../core/logger';
import { Turns } from '../../../core/promises';
import { createTraceContext, type Trace } from '../../../core/trace';
import { AuthState } from '../../contracts/auth';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord, StorageChange, StorageChangeHandler } from '../../contracts/graph';
import type { StorageAccess } from '../../contracts/plugins';
import { tableForNodeType } from '../../engine/graph/store';
import { isPersonal } from '../../model/policies';
import type { notificationManagerSNUtilityDI, ScheduledRecord } from './data';
import { ScheduledNotificationEntityTypes } from './scheduledNotification';

const logger = createLogger('vellora:notifications');
const TABLE = 'ScheduledNotifications';
const KEY = 'known';
const TIME_KEY = 'time';
const DEBOUNCE_MS = 500;
/** Timers can't be set for more than 24 days. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;
const { ScheduledNotification, Reminder, Task } = ScheduledNotificationEntityTypes;
/** Memberships decide who may write in a note. */
const FOLLOWED = new Set(
  [ScheduledNotification, Reminder, Task, CoreEntityTypes.Membership].map(tableForNodeType),
);
const NOTES = tableForNodeType(CoreEntityTypes.Note);

interface Known {
  sendAt: number;
  body: string;
  /** The note that a press opens. */
  target: string;
  hasRung?: boolean;
  /** It was due before this device knew it, so that it counts as rung. */
  isSilent?: boolean;
}
type KnownByID = Record<string, Known>;

export interface NotificationManagerDeps {
  access: Pick<StorageAccess, 'addChangeHandler' | 'getLocalKeyValStorage' | 'graph'>;
  utility: typeof notificationManagerSNUtilityDI;
  now(): number;
}

export abstract class NotificationManager implements StorageChangeHandler {
  private readonly deps: NotificationManagerDeps;
  private readonly stopListening: () => void;
  private readonly turns = new Turns();
  private timer: ReturnType<typeof setTimeout> | undefined;
  private alarm: ReturnType<typeof setTimeout> | undefined;
  private known: KnownByID = {};
  /** In the first run, the device doesn't know any more what an earlier run has scheduled. */
  private isFirstRun = true;
  /** When the app ran last. What was set on another device and fell due since is still to ring. */
  private since = 0;
  private isStopped = false;

  constructor(deps: NotificationManagerDeps) {
    this.deps = deps;
    this.stopListening = deps.access.addChangeHandler(this);
  }

  protected abstract schedule(record: ScheduledRecord): Promise<void>;
  protected abstract unschedule(id: string): void;

  async handleChangeEvents(changes: readonly StorageChange[]): Promise<void> {
    for (const { type, path, value } of changes) {
      if (path[0] === 'Auth' && path[1] === 'AuthState' && value === AuthState.NoAuth) return this.signOut();
      // A note may arrive after its tasks, and a colleague's be moved to where the user has other rights.
      const isNote = path[0] === NOTES && (type !== 'Replace' || !isPersonal(value as NodeRecord));
      if (isNote || FOLLOWED.has(path[0])) this.refreshSoon();
    }
  }
  refreshSoon(): void {
    if (this.isStopped) return;
    this.timer ??= setTimeout(() => {
      this.timer = undefined;
      void this.refresh();
    }, DEBOUNCE_MS);
  }
  refresh(): Promise<void> {
    return this.inTurn((trc) => this.run(trc));
  }
  /** Call it when another account becomes the current one. Until this one is back, none of its reminders ring. */
  stop(): void {
    this.isStopped = true;
    this.stopListening();
    clearTimeout(this.timer);
    clearTimeout(this.alarm);
    for (const [id, { hasRung }] of Object.entries(this.known)) if (!hasRung) this.unschedule(id);
  }
  private signOut(): Promise<void> {
    return this.inTurn(async (trc) => {
      clearTimeout(this.timer);
      this.timer = undefined;
      clearTimeout(this.alarm);
      for (const id of Object.keys(this.known)) this.unschedule(id);
      await this.keep(trc, {});
    });
  }

  private inTurn(work: (trc: Trace) => Promise<void>): Promise<void> {
    return this.turns.take(async () => {
      if (this.isStopped) return;
      try {
        await work(createTraceContext('notifications'));
      } catch (error) {
        if (!this.isStopped) logger.error('Notifications could not be brought up to date', error);
      }
    });
  }
  private async keep(trc: Trace, known: KnownByID, time = this.deps.now()): Promise<void> {
    this.known = known;
    const storage = this.deps.access.getLocalKeyValStorage();
    await storage.transact(trc, TABLE, async (tx) => {
      await tx.setValue(trc, TABLE, KEY, known);
      await tx.setValue(trc, TABLE, TIME_KEY, time);
    });
  }

  private async run(trc: Trace): Promise<void> {
    const { access, utility, now } = this.deps;
    const isFirstRun = this.isFirstRun;
    if (isFirstRun) {
      const storage = access.getLocalKeyValStorage();
      this.known = (await storage.getValue<KnownByID>(trc, null, TABLE, KEY)) ?? {};
      // After a first download, nothing rings that was due before.
      this.since = (await storage.getValue<number>(trc, null, TABLE, TIME_KEY)) ?? now();
    }
    const { active } = await utility.getScheduledNotifications(trc, access.graph);
    const next: KnownByID = {};
    let nextTime = Number.POSITIVE_INFINITY;
    for (const node of active) {
      const record = await utility.getNotificationData(trc, access.graph, node);
      if (!record) continue;
      const { sendAt, setAt, notification } = record;
      const { id, body, clickNotificationActionTarget: target } = notification;
      const former = this.known[id]?.sendAt === sendAt ? this.known[id] : undefined;
      const isNews = isFirstRun || former?.body !== body || former.target !== target;
      const isDue = sendAt <= now();
      const isMissed = former ? isFirstRun && !former.hasRung : sendAt > this.since && setAt < sendAt;
      // Other reminders that this device didn't know before they fell due stay silent.
      const isSilent = former ? former.isSilent : isDue && !isMissed;
      // The device changes what it has already shown without ringing again.
      const isMoved = former && !isSilent && former.target !== target;
      if (isMoved || (isDue ? isMissed : !former?.hasRung && isNews)) await this.schedule(record);
      // It was moved into the past, and must not ring at the time that it had.
      else if (isDue && this.known[id] && !former && !this.known[id].hasRung) this.unschedule(id);
      const hasRung = isDue || former?.hasRung;
      next[id] = { sendAt, body, target, ...(hasRung && { hasRung }), ...(isSilent && { isSilent }) };
      if (!isDue) nextTime = Math.min(nextTime, sendAt);
    }
    for (const id of Object.keys(this.known)) if (!next[id]) this.unschedule(id);
    this.isFirstRun = false;
    // The first run may end before the device has heard of what is new.
    if (isFirstRun) await this.keep(trc, next, this.since);
    else if (JSON.stringify(next) !== JSON.stringify(this.known)) await this.keep(trc, next);
    clearTimeout(this.alarm);
    if (nextTime < Number.POSITIVE_INFINITY)
      this.alarm = setTimeout(() => void this.refresh(), Math.min(nextTime - now() + 1, LONGEST_TIMER_MS));
  }
}
