/**
 * Idempotency: carries out changes only once, although a device may repeat them because their answers got lost. The answers
 * are remembered.
 */
import { MILLIS_IN_ONE_DAY as DAY } from '../../core/time';
import type { Service } from '../service';

/** A device that was away for longer doesn't repeat its changes. */
const REMEMBERED_MS = 90 * DAY;
interface Done<T> {
  time: number;
  answer: T;
}

/** Call it before something new is remembered, within a commit. */
export function forgetOld({ journal, now }: Pick<Service, 'journal' | 'now'>, table: string): void {
  for (const [old, { time }] of journal.table<{ time: number }>(table)) {
    if (time > now() - REMEMBERED_MS) break;
    journal.set(table, old, null);
  }
}
/** The change and its remembered answer are stored in one commit. */
export function once<T>(
  { journal, now }: Service,
  table: string,
  name: string,
  work: () => T,
  isRemembered: () => boolean = () => true,
): T {
  const done = journal.table<Done<T>>(table);
  const known = done.get(name);
  if (known) return known.answer;
  return journal.commit(() => {
    const answer = work();
    if (!isRemembered()) return answer;
    forgetOld({ journal, now }, table);
    journal.set(table, name, { time: now(), answer } satisfies Done<T>);
    return answer;
  });
}
