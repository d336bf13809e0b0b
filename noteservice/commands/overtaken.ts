/**
 * After the service was put back to a backup, devices repeat the commands that it has lost. Newer changes must survive that.
 * So each entity records when its fields last changed, by the clocks of the devices that changed them.
 */
import { isEqual } from '../../core/immutable';

/** The command that is being carried out. */
export interface Cause {
  timestamp: number;
  /** The service had carried it out already, and has lost it. */
  isLost: boolean;
  /** The state that a device has brought back doesn't include this command yet. */
  isNew?: boolean;
}
export interface Times {
  /** Only for something that a device has brought back: when it had last changed by then. */
  known?: number;
  /** When it was changed last, or deleted. */
  at?: number;
  /** For each field, when it was last changed since then. */
  changed?: Readonly<Record<string, number>>;
}
type Fields = Record<string, unknown>;

/** Whether the thing, or one of its fields, has a newer state than the lost command would give it. */
export function isOvertaken(
  known: Times | undefined,
  { timestamp, isLost, isNew }: Cause,
  field?: string,
): boolean {
  const time = field === undefined ? known?.at : (known?.changed?.[field] ?? (isNew ? 0 : known?.known));
  return isLost && (time ?? 0) > timestamp;
}
/**
 * `said` are the fields that the command names. They count as changed even if they have the same values already, because a
 * later state was lost.
 */
export function changeFields(
  before: (Times & { fields: Fields }) | undefined,
  given: Fields,
  said: readonly string[],
  cause: Cause,
): Times & { fields: Fields } {
  const { timestamp } = cause;
  const fields = { ...given };
  const changed = { ...before?.changed };
  const names = before ? new Set([...Object.keys(before.fields), ...Object.keys(given)]) : [];
  for (const name of names)
    if (isOvertaken(before, cause, name)) fields[name] = before!.fields[name];
    else if (said.includes(name) || !isEqual(before!.fields[name], given[name])) changed[name] = timestamp;
  const isBack = !before && Number(given.updated) > Number(given.created);
  const known = isBack ? timestamp : before?.known;
  return { fields, changed, ...(known && { known }), at: Math.max(timestamp, before?.at ?? 0) };
}
