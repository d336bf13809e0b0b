/** Functions for records that are never changed in place. Copies share all parts that the change doesn't affect. */

type Rec = Record<string, unknown>;
export const isRecord = (value: unknown): value is Rec =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !ArrayBuffer.isView(value);

export function deepFreeze<T>(value: T): T {
  if (typeof value === 'object' && value !== null && !Object.isFrozen(value) && !ArrayBuffer.isView(value)) {
    Object.freeze(value);
    for (const part of Object.values(value)) deepFreeze(part);
  }
  return value;
}

/** A deep copy of plain data that may be changed. */
export function cloneMutable<T>(value: T): T {
  if (Array.isArray(value)) return value.map(cloneMutable) as T;
  if (!isRecord(value)) return value;
  const copy: Rec = {};
  for (const key in value) copy[key] = cloneMutable(value[key]);
  return copy as T;
}

export function isEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b) || a === b) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a) || Array.isArray(b)) {
    if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false;
    return a.every((value, i) => isEqual(value, b[i]));
  }
  const keys = Object.keys(a);
  if (keys.length !== Object.keys(b).length) return false;
  return keys.every((key) => Object.hasOwn(b, key) && isEqual((a as Rec)[key], (b as Rec)[key]));
}
export const setEquals = <T>(a: ReadonlySet<T>, b: ReadonlySet<T>): boolean =>
  a.size === b.size && [...a].every((value) => b.has(value));

/** The value at a path, or the default if a step is missing. */
export function walkObjectPath<T = unknown>(from: unknown, path: readonly string[], otherwise?: T): T {
  let at = from;
  for (const key of path) {
    if (typeof at !== 'object' || at === null || !Object.hasOwn(at, key)) return otherwise as T;
    at = (at as Rec)[key];
  }
  return (at === undefined ? otherwise : at) as T;
}

/** The fields of these names alone. */
export const pick = (record: object, ...names: readonly string[]): Rec =>
  Object.fromEntries(names.map((name) => [name, (record as Rec)[name]]));
/** The same, with null for those that are absent. */
export const pickOrNull = (record: object, ...names: readonly string[]): Rec =>
  Object.fromEntries(names.map((name) => [name, (record as Rec)[name] ?? null]));

/** The fields that have a value. */
export const withoutNulls = (record: object): Rec =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value != null));

export function replaceImmutable<T>(record: T, path: readonly string[], value: unknown): T {
  if (path.length === 0) return value as T;
  const [key, ...rest] = path as [string, ...string[]];
  const old: Rec = isRecord(record) ? record : {};
  return { ...old, [key]: replaceImmutable(old[key], rest, value) } as T;
}
export function updateImmutable<T>(record: T, path: readonly string[], changes: Rec): T {
  const old = walkObjectPath(record, path);
  return replaceImmutable(record, path, { ...(isRecord(old) ? old : {}), ...changes });
}
export function deleteImmutable<T>(record: T, path: readonly string[]): T {
  const parent = walkObjectPath(record, path.slice(0, -1));
  const key = path.at(-1);
  if (key === undefined || !isRecord(parent) || !Object.hasOwn(parent, key)) return record;
  const { [key]: _, ...rest } = parent;
  return replaceImmutable(record, path.slice(0, -1), rest);
}
/** Merges records at every depth. Lists and all other values are replaced as a whole. */
export function deepUpdateImmutable<T>(base: T, changes: unknown): T {
  if (!isRecord(changes)) return changes as T;
  const old: Rec = isRecord(base) ? base : {};
  const copy: Rec = { ...old };
  for (const key in changes)
    if (changes[key] !== undefined) copy[key] = deepUpdateImmutable(old[key], changes[key]);
  return copy as T;
}
