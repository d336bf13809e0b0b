/** The strict binary protocol: writes set fields alone, skips unknown ones, and trusts no size that the wire names. */
import type { StructDef, ThriftType } from './types';

export class ProtocolError extends Error {
  constructor(message: string) {
    super(message);
    this.name = 'ProtocolError';
  }
}

const VERSION = 0x8001;
export const MessageKind = { CALL: 1, REPLY: 2, EXCEPTION: 3, ONEWAY: 4 } as const;
export type MessageKind = (typeof MessageKind)[keyof typeof MessageKind];
const MAX_DEPTH = 32;
/** An empty structure takes one byte on the wire and a hundred in memory. */
const MAX_ITEMS = 1_000_000;

/**
 * Texts and bytes share code 11, so the wire can't tell them apart; the reader decides by the
 * definition.
 */
const CODES = { bool: 2, byte: 3, double: 4, i16: 6, i32: 8, i64: 10, string: 11, binary: 11 } as const;
const codeOf = (type: ThriftType): number => {
  if (typeof type === 'string') return CODES[type];
  if ('struct' in type) return 12;
  if ('map' in type) return 13;
  return 'set' in type ? 14 : 15;
};
/** The fewest bytes that a value of that kind takes, by which a claimed count is judged. */
const LEAST: Record<number, number> = {
  2: 1,
  3: 1,
  4: 8,
  6: 2,
  8: 4,
  10: 8,
  11: 4,
  12: 1,
  13: 6,
  14: 5,
  15: 5,
};

interface WireField {
  name: string;
  id: number;
  type: ThriftType;
  code: number;
}
interface Wire {
  fields: readonly WireField[];
  byId: ReadonlyMap<number, WireField>;
}
/**
 * Kept by the definition object itself, so a definition must not be changed once it has been used:
 * the old fields would still be written and read.
 */
const wires = new WeakMap<StructDef, Wire>();
function wireOf(def: StructDef): Wire {
  let wire = wires.get(def);
  if (!wire) {
    const fields = Object.entries(def).map(([name, [id, type]]) => ({ name, id, type, code: codeOf(type) }));
    wire = { fields, byId: new Map(fields.map((field) => [field.id, field])) };
    wires.set(def, wire);
  }
  return wire;
}

const encoder = new TextEncoder();
/**
 * Bytes that aren't valid UTF-8 become U+FFFD instead of throwing.
 */
const decoder = new TextDecoder();

/**
 * Collects one message in a buffer that grows. The position is never set back, so a second
 * `message()` on the same writer would return the first one's bytes, too; take a new writer for
 * each.
 */
export class Writer {
  private bytes = new Uint8Array(1024);
  private view = new DataView(this.bytes.buffer);
  private at = 0;

  /** Ask before touching `view` or `bytes`: making room may replace both. */
  private room(size: number): number {
    const at = this.at;
    if (at + size > this.bytes.length) {
      // Doubling keeps copies rare, and the needed size wins where doubling isn't enough: at 20
      // with 5000 asked for, the buffer gets 5020 bytes, not 2048.
      const next = new Uint8Array(Math.max(this.bytes.length * 2, at + size));
      next.set(this.bytes.subarray(0, at));
      this.bytes = next;
      this.view = new DataView(next.buffer);
    }
    this.at = at + size;
    return at;
  }
  private i8(value: number): void {
    const at = this.room(1);
    this.view.setInt8(at, value);
  }
  private i16(value: number): void {
    const at = this.room(2);
    this.view.setInt16(at, value);
  }
  private i32(value: number): void {
    const at = this.room(4);
    this.view.setInt32(at, value);
  }
  private string(text: string): void {
    // UTF-8 takes at most three bytes for each UTF-16 unit, so this is room for the worst case,
    // and what is left over is given back below. 'Grüße 🌍' has 8 units: 28 bytes are reserved, 12
    // are written after the length, and the position ends 16 further on.
    const start = this.room(4 + text.length * 3);
    const { written } = encoder.encodeInto(text, this.bytes.subarray(start + 4));
    this.view.setInt32(start, written);
    this.at = start + 4 + written;
  }

  private value(type: ThriftType, value: unknown): void {
    if (typeof type === 'string') {
      switch (type) {
        case 'bool':
          this.i8(value ? 1 : 0);
          return;
        case 'byte':
          this.i8(value as number);
          return;
        case 'i16':
          this.i16(whole(value, 2 ** 15));
          return;
        case 'i32':
          this.i32(whole(value, 2 ** 31));
          return;
        case 'i64': {
          const at = this.room(8);
          // The limit is 2 ** 53 and not 2 ** 63, because beyond it a number no longer tells
          // neighbouring whole numbers apart.
          this.view.setBigInt64(at, BigInt(whole(value, 2 ** 53)));
          return;
        }
        case 'double': {
          const at = this.room(8);
          this.view.setFloat64(at, value as number);
          return;
        }
        case 'string':
          if (typeof value !== 'string') throw new ProtocolError('A text is expected');
          this.string(value);
          return;
        default: {
          const bytes = value as Uint8Array;
          this.i32(bytes.length);
          const at = this.room(bytes.length);
          this.bytes.set(bytes, at);
          return;
        }
      }
    }
    if ('struct' in type) return this.struct(type.struct, value as Record<string, unknown>);
    if ('map' in type) {
      const [key, item] = type.map;
      const entries = Object.entries(value as Record<string, unknown>);
      this.i8(codeOf(key));
      this.i8(codeOf(item));
      this.i32(entries.length);
      for (const [k, v] of entries) {
        // Records have only text keys, so a number goes back from its text: '7' is written as 7.
        this.value(key, key === 'string' ? k : Number(k));
        this.value(item, v);
      }
      return;
    }
    // Lists and sets look the same on the wire but for their code. Duplicates in a set are written
    // as they come.
    const inner = 'list' in type ? type.list : type.set;
    const items = value as readonly unknown[];
    this.i8(codeOf(inner));
    this.i32(items.length);
    for (const item of items) this.value(inner, item);
  }

  struct(def: StructDef, value: Readonly<Record<string, unknown>>): void {
    for (const { name, id, type, code } of wireOf(def).fields) {
      const field = value[name];
      // Only null and undefined count as unset; 0, false, '' and [] are written.
      if (field === undefined || field === null) continue;
      this.i8(code);
      this.i16(id);
      this.value(type, field);
    }
    // A 0 where the next field's code would stand ends the structure.
    this.i8(0);
  }
  message(
    name: string,
    kind: MessageKind,
    sequence: number,
    def: StructDef,
    value: Readonly<Record<string, unknown>>,
  ): Uint8Array {
    this.i32((VERSION << 16) | kind);
    this.string(name);
    this.i32(sequence);
    this.struct(def, value);
    return this.bytes.slice(0, this.at);
  }
}

/**
 * The lower limit is allowed, the upper isn't: 2 ** 15 lets -32768 to 32767 through. Fractions,
 * NaN and numbers given as text are refused.
 */
function whole(value: unknown, limit: number): number {
  if (typeof value !== 'number' || !Number.isInteger(value) || value < -limit || value >= limit)
    throw new ProtocolError(`Not a whole number in range: ${String(value)}`);
  return value;
}

/**
 * Goes through the bytes once, from front to back. After an error the position and depth stay
 * where they were, so the reader can't be used further.
 */
export class Reader {
  private readonly bytes: Uint8Array;
  private readonly view: DataView;
  private at = 0;
  private depth = 0;
  private items = 0;

  constructor(bytes: Uint8Array) {
    this.bytes = bytes;
    // The given bytes may be a part of a larger buffer; without the offset the view would read
    // from that buffer's start.
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  private take(size: number): number {
    const at = this.at;
    // Sizes come from the wire as signed numbers. A negative one would move the position
    // backwards.
    if (size < 0 || at + size > this.bytes.length) throw new ProtocolError('The message is cut short');
    this.at = at + size;
    return at;
  }
  private i32(): number {
    return this.view.getInt32(this.take(4));
  }
  private raw(): Uint8Array {
    const size = this.i32();
    const at = this.take(size);
    return this.bytes.subarray(at, at + size);
  }
  /**
   * Judges a count before any entry is read. A map from string to i32 needs at least 4 + 4 bytes
   * an entry, so 3 entries with 20 bytes left are refused. The total runs over the whole message,
   * so many small lists can't get round the limit.
   */
  private count(...codes: number[]): number {
    const count = this.i32();
    const least = codes.reduce((sum, code) => sum + (LEAST[code] ?? 1), 0);
    if (count < 0 || count * least > this.bytes.length - this.at)
      throw new ProtocolError('The message claims more than it holds');
    this.items += count;
    if (this.items > MAX_ITEMS) throw new ProtocolError('The message holds too many values');
    return count;
  }
  private nested<T>(read: () => T): T {
    if (++this.depth > MAX_DEPTH) throw new ProtocolError('The message is nested too deep');
    const value = read();
    this.depth--;
    return value;
  }

  /** The wire says of what kind a value is; the definition, how it is handed over. */
  private value(code: number, type: ThriftType | undefined): unknown {
    if (code >= 12 && code <= 15) return this.nested(() => this.container(code, type));
    switch (code) {
      case 2:
        return this.view.getInt8(this.take(1)) !== 0;
      case 3:
        return this.view.getInt8(this.take(1));
      case 4:
        return this.view.getFloat64(this.take(8));
      case 6:
        return this.view.getInt16(this.take(2));
      case 8:
        return this.i32();
      case 10: {
        const value = Number(this.view.getBigInt64(this.take(8)));
        // A field that is skipped may hold any 64-bit number, as its value is dropped.
        if (!Number.isSafeInteger(value) && type) throw new ProtocolError('A number is too large');
        return value;
      }
      case 11:
        // Bytes are copied, as `raw()` gives only a window on the message. For skipped ones the
        // length stands in, which saves decoding them.
        return type === 'binary' ? this.raw().slice() : type ? decoder.decode(this.raw()) : this.raw().length;
      default:
        throw new ProtocolError(`Unknown type ${code}`);
    }
  }
  private container(code: number, type: ThriftType | undefined): unknown {
    switch (code) {
      case 12:
        return this.struct(typeof type === 'object' && 'struct' in type ? type.struct : undefined);
      case 13: {
        const key = this.view.getInt8(this.take(1));
        const item = this.view.getInt8(this.take(1));
        const known = typeof type === 'object' && 'map' in type ? type.map : undefined;
        const made: Record<string, unknown> = {};
        for (let n = this.count(key, item); n > 0; n--) {
          const name = String(this.value(key, known?.[0]));
          const value = this.value(item, known?.[1]);
          // A plain assignment to the key `__proto__` would set the prototype instead of adding an
          // entry.
          if (known)
            Object.defineProperty(made, name, {
              value,
              enumerable: true,
              writable: true,
              configurable: true,
            });
        }
        return made;
      }
      default: {
        const item = this.view.getInt8(this.take(1));
        const known =
          typeof type === 'object'
            ? 'list' in type
              ? type.list
              : 'set' in type
                ? type.set
                : undefined
            : undefined;
        // Checked even when the list is empty. Without it, entries would be read by the wire's
        // kind and handed over as the defined one.
        if (known && codeOf(known) !== item)
          throw new ProtocolError('A list holds another kind than expected');
        const values: unknown[] = [];
        for (let n = this.count(item); n > 0; n--) {
          // Unknown entries must be read as well, since only that moves the position past them.
          const value = this.value(item, known);
          if (known) values.push(value);
        }
        return values;
      }
    }
  }

  struct(def: StructDef | undefined): Record<string, unknown> {
    const wire = def && wireOf(def);
    const made: Record<string, unknown> = {};
    for (;;) {
      const code = this.view.getInt8(this.take(1));
      if (code === 0) break;
      const id = this.view.getInt16(this.take(2));
      const field = wire?.byId.get(id);
      // A known id with another kind counts as unknown: its value is read by the wire's code and
      // dropped, and the field stays unset. If an id comes twice, the later value stays.
      const known = field?.code === code ? field : undefined;
      const value = this.value(code, known?.type);
      if (known) made[known.name] = value;
    }
    return made;
  }
  message(): { name: string; kind: MessageKind; sequence: number } {
    const head = this.i32();
    // The unsigned shift matters: the version's top bit makes `head` negative, and `>>` would
    // never give 0x8001.
    if (head >>> 16 !== VERSION) throw new ProtocolError('Not a message of this protocol');
    // The name must be read before the sequence, as each moves the position; the order in this
    // literal does that.
    return { name: decoder.decode(this.raw()), kind: (head & 255) as MessageKind, sequence: this.i32() };
  }
}
