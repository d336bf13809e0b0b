/** For tests: whatever can be written on the wire, odd values above all. */
import type { Chance } from '../../core/chance';
import type { StructDef, ThriftType } from './types';

interface Wishes {
  /** How many of a structure's fields are there. */
  share?: number;
  without?: ReadonlySet<string>;
  /** Texts that mean something to their readers, such as ids. */
  known?: readonly string[];
}

/**
 * The whole types stand at both ends of their ranges. For i64 the end is
 * `Number.MAX_SAFE_INTEGER`, since the reader refuses a known number beyond it. NaN is among the
 * doubles, so results can't be compared with `===`.
 */
const NUMBERS: Readonly<Record<string, readonly number[]>> = {
  byte: [0, 1, -1, 127],
  i16: [0, 1, -1, 32_767, -32_768],
  i32: [0, 1, -1, 2 ** 31 - 1, -(2 ** 31)],
  i64: [0, 1, -1, 8.7e15, -8.7e15, 1_700_000_000_000, Number.MAX_SAFE_INTEGER],
  double: [0, -1, 1e-300, 1e300, Number.NaN, Number.POSITIVE_INFINITY, 48.2],
};
/**
 * The lone surrogate can't be written as UTF-8 and comes back as U+FFFD, so a round trip doesn't
 * keep that text.
 */
const TEXTS = [
  '',
  ' ',
  'x',
  'Plans',
  'a\nb',
  '\0',
  '\ud83d',
  '\u202eabc',
  '<b>&amp;',
  'null',
  'constructor',
  'ä'.repeat(300),
];

function anyValue(type: ThriftType, chance: Chance, wishes: Wishes = {}): unknown {
  const { next, below, of } = chance;
  if (type === 'bool') return next() < 0.5;
  if (type === 'string') {
    if (wishes.known && next() < 0.5) return of(wishes.known);
    // Half a million characters now and then, far beyond the writer's first 1024 bytes.
    return next() < 0.02 ? 'long '.repeat(100_000) : of(TEXTS);
  }
  if (type === 'binary') return new Uint8Array(below(20)).fill(below(256));
  if (typeof type === 'string') return of(NUMBERS[type]!);
  const some = <T>(make: () => T) => Array.from({ length: below(3) }, make);
  const any = (inner: ThriftType) => anyValue(inner, chance, wishes);
  if ('list' in type) return some(() => any(type.list));
  // Equal numbers and texts fall together here, but two structures with the same content both
  // stay.
  if ('set' in type) return [...new Set(some(() => any(type.set)))];
  if ('struct' in type) return anyFields(type.struct, chance, wishes);
  const [key, value] = type.map;
  // Records have text keys, so a number becomes its text, and of two equal keys the later value
  // stays.
  return Object.fromEntries(some(() => [String(any(key)), any(value)]));
}
/**
 * The wishes are handed down, so a name in `without` is missing at every depth.
 */
export const anyFields = (def: StructDef, chance: Chance, wishes: Wishes = {}): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(def)
      .filter(([name]) => !wishes.without?.has(name) && chance.next() < (wishes.share ?? 0.5))
      .map(([name, [, type]]) => [name, anyValue(type, chance, wishes)]),
  );
