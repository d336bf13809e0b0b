/*
 * Holds the codec to the bytes of the `thrift` package, then tries it with input that is cut
 * short, claims too much or nests too deep. `Outer` and `value` are shared: the first test writes
 * them with both implementations, and later ones change single fields or bytes. A `Reader` moves
 * through its bytes once, so `message()` has to come before `struct()` wherever the bytes begin
 * with a message head; tests on bare structures leave it out. The last two tests send a call and
 * its answers through the helpers and move the point at which the writer's buffer must grow.
 */
import { createRequire } from 'node:module';
import { expect, test } from 'vitest';
import { NoteStore, QDRSUserException, UserStore } from '../service';
import { readCall, readReply, writeCall, writeFailure, writeReply } from './call';
import { Reader, Writer } from './codec';
import { define, list, map, set, struct } from './types';

/**
 * An ES module has no `require` of its own, and the package is loaded as CommonJS.
 */
const require = createRequire(import.meta.url);
const thrift = require('thrift');

const Inner = define({ created: [1, 'i64'], lat: [2, 'double'], source: [3, 'string'] });
/**
 * The writer follows the order of this definition, so `reference()` must write the same ids in the
 * same order, or the bytes differ.
 */
const Outer = define({
  id: [1, 'string'],
  hash: [3, 'binary'],
  size: [4, 'i32'],
  width: [5, 'i16'],
  updated: [6, 'i64'],
  active: [8, 'bool'],
  tags: [11, list('string')],
  inner: [12, struct(Inner)],
  counts: [13, map('string', 'i32')],
  kinds: [14, set('i32')],
  rows: [26, list(struct(Inner))],
});
/**
 * The values need the width of their types: -70000 doesn't fit 16 bits, `updated` doesn't fit 32,
 * and `id` takes more bytes than characters.
 */
const value = {
  id: 'Grüße 🌍',
  hash: new Uint8Array([1, 2, 255]),
  size: -70000,
  width: 300,
  updated: 1700000000123,
  active: true,
  tags: ['a', ''],
  inner: { created: 5, lat: 48.1234, source: 'phone' },
  counts: { x: 1, y: -2 },
  kinds: [3, 4],
  rows: [],
};

/** The same structure written by hand with the reference implementation. */
function reference(): Uint8Array {
  const chunks: Buffer[] = [];
  // The transport hands over its bytes on flush; without `out.flush()` below, `chunks` would stay
  // empty.
  const transport = new thrift.TBufferedTransport(null, (buffer: Buffer) => chunks.push(Buffer.from(buffer)));
  // The second `true` asks for strict writing, which puts the version before the name as `Writer`
  // does.
  const out = new thrift.TBinaryProtocol(transport, true, true);
  const { Thrift, Int64 } = thrift;
  const T = Thrift.Type;
  const field = (type: number, id: number, write: () => void) => {
    out.writeFieldBegin('', type, id);
    write();
    out.writeFieldEnd();
  };
  const inner = () => {
    field(T.I64, 1, () => out.writeI64(new Int64(5)));
    field(T.DOUBLE, 2, () => out.writeDouble(48.1234));
    field(T.STRING, 3, () => out.writeString('phone'));
    out.writeFieldStop();
  };
  out.writeMessageBegin('m', Thrift.MessageType.CALL, 7);
  field(T.STRING, 1, () => out.writeString(value.id));
  field(T.STRING, 3, () => out.writeBinary(Buffer.from(value.hash)));
  field(T.I32, 4, () => out.writeI32(value.size));
  field(T.I16, 5, () => out.writeI16(value.width));
  field(T.I64, 6, () => out.writeI64(new Int64(value.updated)));
  field(T.BOOL, 8, () => out.writeBool(true));
  field(T.LIST, 11, () => {
    out.writeListBegin(T.STRING, 2);
    for (const tag of value.tags) out.writeString(tag);
  });
  field(T.STRUCT, 12, inner);
  field(T.MAP, 13, () => {
    out.writeMapBegin(T.STRING, T.I32, 2);
    for (const [key, n] of Object.entries(value.counts)) {
      out.writeString(key);
      out.writeI32(n);
    }
  });
  field(T.SET, 14, () => {
    out.writeSetBegin(T.I32, 2);
    for (const n of value.kinds) out.writeI32(n);
  });
  // An empty list still has its field head, the kind of its entries and a count of 0. That is what
  // sets it apart from an unset field.
  field(T.LIST, 26, () => out.writeListBegin(T.STRUCT, 0));
  out.writeFieldStop();
  out.flush();
  return new Uint8Array(Buffer.concat(chunks));
}

test('writes and reads the bytes of the reference implementation', () => {
  const bytes = new Writer().message('m', 1, 7, Outer, value);
  const expected = reference();
  expect([...bytes]).toEqual([...expected]);
  // Reads the reference's bytes rather than the writer's, so that a mistake shared by `Writer` and
  // `Reader` can't hide.
  const reader = new Reader(expected);
  expect(reader.message()).toEqual({ name: 'm', kind: 1, sequence: 7 });
  expect(reader.struct(Outer)).toEqual(value);
});

test('skips what it does not know, and keeps unset and empty apart', () => {
  const bytes = new Writer().message('m', 1, 1, Outer, { ...value, tags: undefined });
  const reader = new Reader(bytes);
  reader.message();
  expect(
    reader.struct(define({ size: [4, 'i32'], tags: [11, list('string')], rows: [26, list(struct(Inner))] })),
  ).toEqual({
    size: value.size,
    rows: [],
  });
});

test('refuses numbers and sizes that cannot be', () => {
  const write = (fields: object) => () => new Writer().message('m', 1, 1, Outer, fields as never);
  // 2 ** 40 is too much for an i32, and 32768 is one above the highest i16. 2 ** 60 would fit 64
  // bits, but is past the whole numbers that a JavaScript number holds exactly.
  expect(write({ size: 2 ** 40 })).toThrow('in range');
  expect(write({ updated: 2 ** 60 })).toThrow('in range');
  expect(write({ width: 32768 })).toThrow('in range');
  const bytes = new Writer().message('m', 1, 1, Outer, { tags: ['abc'] });
  // The head takes 13 bytes: 4 for version and kind, 4 and 1 for the name, 4 for the sequence. So
  // the first cut falls within the head, and the last takes off only the closing 0.
  for (let cut = 12; cut < bytes.length; cut++)
    expect(() => {
      const reader = new Reader(bytes.slice(0, cut));
      reader.message();
      reader.struct(Outer);
    }).toThrow();
  // A list that claims a thousand million entries in a few bytes.
  const at = bytes.length - 1 - 3 - 4 - 4;
  const lying = bytes.slice();
  // Counted from the end, `at` passes the closing 0, the three letters, their length and the count
  // itself. At 4 bytes or more for each text, the claim is far above the 8 bytes that follow.
  new DataView(lying.buffer).setInt32(at, 1_000_000_000);
  const reader = new Reader(lying);
  reader.message();
  expect(() => reader.struct(Outer)).toThrow('claims more');
});

test('refuses what would fill the memory or the stack', () => {
  // Lists within lists, in an unknown field.
  const nested = Array.from({ length: 40 }, () => [15, 0, 0, 0, 1]).flat();
  // Each group of five bytes is a list with one list in it. The 33rd goes past the limit of 32,
  // though the definition knows no field here.
  expect(() => new Reader(new Uint8Array([15, 0, 26, ...nested])).struct({})).toThrow('nested too deep');
  const count = 1_100_000;
  // Eight bytes of head, one 0 for each empty structure and one to close the outer one. The
  // claimed count thus fits the size, and only the limit on values can refuse it.
  const empty = new Uint8Array(9 + count);
  empty.set([15, 0, 26, 12]);
  new DataView(empty.buffer).setInt32(4, count);
  expect(() => new Reader(empty).struct(Outer)).toThrow('too many values');
});

test('a call and its answers', () => {
  const args = { authenticationToken: 't', guid: 'g', name: 'n' };
  const call = readCall(NoteStore, writeCall('renameNotebook', NoteStore.renameNotebook, 3, args));
  expect(call).toEqual({ name: 'renameNotebook', sequence: 3, args });
  const reply = (bytes: Uint8Array) => () => readReply('renameNotebook', NoteStore.renameNotebook, bytes);
  expect(reply(writeReply(call, NoteStore.renameNotebook, 12))()).toBe(12);
  const refusal = new QDRSUserException({ errorCode: 10, parameter: 'Notebook.name' });
  expect(reply(writeFailure(call, NoteStore.renameNotebook, refusal)!)).toThrow(QDRSUserException);
  expect(writeFailure(call, NoteStore.renameNotebook, new Error('x'))).toBeNull();
  // For a method that isn't in the service, `readCall` leaves the arguments unread and
  // `writeReply` writes an empty structure. The name is put back because `readReply` refuses an
  // answer to another call.
  const unknown = readCall(UserStore, writeCall('paint', NoteStore.renameNotebook, 3, args));
  expect(reply(writeReply({ ...unknown, name: 'renameNotebook' }, undefined, null))()).toBeUndefined();
});

test('a message may grow past its buffer at any field', () => {
  const Fields = define({
    before: [1, 'binary'],
    flag: [2, 'bool'],
    width: [3, 'i16'],
    size: [4, 'i32'],
    time: [5, 'i64'],
    place: [6, 'double'],
    hash: [7, 'binary'],
    counts: [8, map('string', 'i32')],
    rows: [9, list(struct(Inner))],
  });
  const rest = {
    flag: true,
    width: 1,
    size: 2,
    time: 3,
    place: 4.5,
    hash: new Uint8Array([7, 8]),
    counts: { a: 1 },
    rows: [{ created: 1 }],
  };
  // The bytes of `before` start at 20. With 880 of them the whole message ends at 986 and fits the
  // first 1024; with 1004 the buffer is exactly full when `flag` begins; with more, `before`
  // itself makes it grow.
  for (let length = 880; length < 1030; length++) {
    const given = { before: new Uint8Array(length).fill(9), ...rest };
    const bytes = new Writer().message('m', 1, 1, Fields, given);
    const reader = new Reader(bytes);
    reader.message();
    expect(reader.struct(Fields)).toEqual(given);
  }
});
