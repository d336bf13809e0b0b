/**
 * The notation of field types: a base name, with "[]" for a list, "map<base>" for a map and "?" for "may be null"; a
 * list of texts for one of them ("?" in it allows null); a record for a nested schema.
 */
import { InvalidParameterError } from './errors';
import { isRecord } from './immutable';

export type FieldType = string | readonly string[] | { readonly [field: string]: FieldType };
export type Schema = { readonly [field: string]: FieldType };

/**
 * EntityRef and unknown both come out as unknown, so code that reads such a field has to narrow it
 * first.
 */
type BaseValue<T> = T extends 'number' | 'int' | 'timestamp'
  ? number
  : T extends 'boolean'
    ? boolean
    : T extends 'string' | 'ID' | 'url'
      ? string
      : unknown;
/** The type of the values that have a field type, from its notation. */
export type ValueOf<T> = T extends `${infer U}?`
  ? ValueOf<U> | null
  : T extends `${infer U}[]`
    ? BaseValue<U>[]
    : T extends `map<${infer U}>`
      ? Record<string, BaseValue<U>>
      : T extends readonly (infer U)[]
        ? U extends '?'
          ? null
          : U
        : T extends Schema
          ? { -readonly [K in keyof T]: ValueOf<T[K]> }
          : BaseValue<T>;

type ParsedType = { isNullable: boolean } & (
  | { kind: 'scalar' | 'list' | 'map'; base: string }
  | { kind: 'enum'; values: readonly string[] }
  | { kind: 'record'; fields: Schema }
);

/**
 * A name added here also needs a case in fitsBase, whose default accepts any value, and in
 * defaultForType, which otherwise falls back to an empty text.
 */
const BASES = new Set([
  'ID',
  'EntityRef',
  'string',
  'number',
  'int',
  'boolean',
  'timestamp',
  'url',
  'unknown',
]);
/**
 * Keeps one result per notation text. Callers share that object and must not change it. Texts that
 * fail to parse throw and leave no entry.
 */
const parsed = new Map<string, ParsedType>();

export function parseFieldType(type: FieldType): ParsedType {
  if (Array.isArray(type))
    return { kind: 'enum', values: type.filter((v) => v !== '?'), isNullable: type.includes('?') };
  if (typeof type !== 'string') return { kind: 'record', fields: type as Schema, isNullable: false };
  const known = parsed.get(type);
  if (known) return known;
  // Group 1 is the base of a map, group 2 that of a scalar or list. "map<int>?" gives kind map,
  // base int and null allowed; "int[]" fills groups 2 and 3. Nested forms such as "int[][]" don't
  // match and throw.
  const match = /^(?:map<(\w+)>|(\w+)(\[\])?)(\?)?$/.exec(type);
  const base = match?.[1] ?? match?.[2];
  if (!match || !base || !BASES.has(base)) throw new InvalidParameterError(`Unknown field type ${type}`);
  // The base unknown allows null even without "?".
  const made: ParsedType = {
    kind: match[1] ? 'map' : match[3] ? 'list' : 'scalar',
    base,
    isNullable: match[4] === '?' || base === 'unknown',
  };
  parsed.set(type, made);
  return made;
}

/**
 * Also tests each part of a list or map. There null fails for every base but unknown, even if the
 * field itself is nullable.
 */
function fitsBase(base: string, value: unknown): boolean {
  switch (base) {
    case 'ID':
    case 'string':
    case 'url':
      return typeof value === 'string';
    case 'number':
    case 'timestamp':
      // NaN is refused but infinity passes. For int, Number.isInteger refuses both.
      return typeof value === 'number' && !Number.isNaN(value);
    case 'int':
      return Number.isInteger(value);
    case 'boolean':
      return typeof value === 'boolean';
    case 'EntityRef':
      return isRecord(value) && typeof value.id === 'string' && typeof value.type === 'string';
    default:
      return true;
  }
}

/** Says why a value doesn't fit the type. Null if it does. */
export function misfit(type: FieldType, name: string, value: unknown): string | null {
  // Parsing comes first, so a bad notation throws even when the value is absent.
  const t = parseFieldType(type);
  // Undefined counts as null. A nested record is never nullable, so it has to be present.
  if (value === null || value === undefined) return t.isNullable ? null : `${name} is missing`;
  switch (t.kind) {
    case 'enum':
      return t.values.includes(value as string) ? null : `${name} must be one of ${t.values.join(', ')}`;
    case 'list':
      return Array.isArray(value) && value.every((v) => fitsBase(t.base, v))
        ? null
        : `${name} must be a list of ${t.base}`;
    case 'map':
      return isRecord(value) && Object.values(value).every((v) => fitsBase(t.base, v))
        ? null
        : `${name} must be a map of ${t.base}`;
    case 'record': {
      if (!isRecord(value)) return `${name} must be a record`;
      // The first misfit ends the search and carries its full path, as in "note.size must be of
      // type int". Fields that the schema doesn't name are ignored.
      for (const field in t.fields) {
        const wrong = misfit(t.fields[field]!, `${name}.${field}`, value[field]);
        if (wrong) return wrong;
      }
      return null;
    }
    default:
      return fitsBase(t.base, value) ? null : `${name} must be of type ${t.base}`;
  }
}

export function validateSchemaType(type: FieldType, name: string, value: unknown): void {
  const wrong = misfit(type, name, value);
  if (wrong) throw new InvalidParameterError(wrong);
}

/** The value of a field that was never set. */
export function defaultForType(type: FieldType): unknown {
  const t = parseFieldType(type);
  if (t.kind === 'record') {
    const made: Record<string, unknown> = {};
    for (const field in t.fields) made[field] = defaultForType(t.fields[field]!);
    return made;
  }
  if (t.isNullable) return null;
  // Nullable types have already returned, so ['a', 'b'] gives 'a' while ['a', '?'] gives null.
  if (t.kind === 'enum') return t.values[0] ?? null;
  if (t.kind === 'list') return [];
  if (t.kind === 'map') return {};
  if (t.base === 'boolean') return false;
  if (t.base === 'number' || t.base === 'int' || t.base === 'timestamp') return 0;
  return t.base === 'EntityRef' ? null : '';
}
