/**
 * What was changed since stays when devices repeat commands that the service has lost, because it was put back to a backup.
 * So each thing knows when its fields were changed last, by the clocks of those who did it.
 */
import { isEqual } from '../core/immutable';

/** The command that is being carried out. */
export interface Cause {
  timestamp: number;
  /** The service has lost it before. */
  isLost: boolean;
  /** What a device has brought back doesn't contain it. */
  isNew?: boolean;
}
export interface Times {
  /** For what a device has brought back as it was there: when that had changed last. */
  known?: number;
  /** When it was changed last, or deleted. */
  at?: number;
  /** By field, when it was changed last since then. */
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
/** `said` are fields that the command names. They may have their values already, because a later state was lost. */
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
