// MD5 (RFC 1321): the digest by which the service names note texts and attachment files.
import { toHex } from './hex';

/**
 * "| 0" wraps each constant to a signed 32-bit number: the first, 3614090360, becomes -680876936.
 */
const T = new Int32Array(64);
for (let i = 0; i < 64; i++) T[i] = Math.floor(Math.abs(Math.sin(i + 1)) * 2 ** 32) | 0;
/**
 * Four shifts for each round, used in turn. Step 17 is in round 1 and takes index 5, a shift of 9.
 */
const SHIFT = [7, 12, 17, 22, 5, 9, 14, 20, 4, 11, 16, 23, 6, 10, 15, 21];
const encoder = new TextEncoder();

/** Computes the digest piece by piece, for files that don't fit into memory at once. */
export class Md5 {
  private a = 0x67452301;
  private b = 0xefcdab89 | 0;
  private c = 0x98badcfe | 0;
  private d = 0x10325476;
  /**
   * Counts all bytes so far. Its low six bits say how many of them wait in `rest` for a full
   * block.
   */
  private length = 0;
  private readonly rest = new Uint8Array(64);
  private readonly words = new Int32Array(16);

  update(data: Uint8Array): this {
    let at = 0;
    // With 60 bytes held and 10 new ones, 4 complete the block and the other 6 are held for the
    // next call.
    const held = this.length & 63;
    this.length += data.length;
    if (held) {
      const take = Math.min(64 - held, data.length);
      this.rest.set(data.subarray(0, take), held);
      if (held + take < 64) return this;
      this.block(this.rest, 0);
      at = take;
    }
    for (; at + 64 <= data.length; at += 64) this.block(data, at);
    this.rest.set(data.subarray(at));
    return this;
  }

  /**
   * Pads through update, which changes the state, so an instance gives its digest once and takes
   * no data afterwards.
   */
  digest(): Uint8Array {
    const length = this.length;
    // Fills up to a multiple of 64 with room for the 8-byte length: 3 bytes get a tail of 61, and
    // 60 bytes get 68, which adds a block.
    const tail = new Uint8Array(((length & 63) < 56 ? 56 : 120) - (length & 63) + 8);
    tail[0] = 0x80;
    const view = new DataView(tail.buffer);
    // The length in bits takes 64 bits, low half first. The shift loses the upper bits, which the
    // next line writes.
    view.setUint32(tail.length - 8, length << 3, true);
    view.setUint32(tail.length - 4, Math.floor(length / 2 ** 29), true);
    this.update(tail);
    const out = new DataView(new ArrayBuffer(16));
    for (const [i, word] of [this.a, this.b, this.c, this.d].entries()) out.setInt32(i * 4, word, true);
    return new Uint8Array(out.buffer);
  }

  private block(data: Uint8Array, at: number): void {
    const w = this.words;
    for (let i = 0; i < 16; i++, at += 4)
      w[i] = data[at]! | (data[at + 1]! << 8) | (data[at + 2]! << 16) | (data[at + 3]! << 24);
    let { a, b, c, d } = this;
    for (let i = 0; i < 64; i++) {
      let f: number;
      let g: number;
      const round = i >> 4;
      if (round === 0) {
        f = (b & c) | (~b & d);
        g = i;
      } else if (round === 1) {
        f = (d & b) | (~d & c);
        g = (5 * i + 1) & 15;
      } else if (round === 2) {
        f = b ^ c ^ d;
        g = (3 * i + 5) & 15;
      } else {
        f = c ^ (b | ~d);
        g = (7 * i) & 15;
      }
      // The sum of four 32-bit numbers is still exact as a double, so wrapping once at the end is
      // enough.
      const sum = (a + f + T[i]! + w[g]!) | 0;
      const shift = SHIFT[(round << 2) | (i & 3)]!;
      a = d;
      d = c;
      c = b;
      b = (b + ((sum << shift) | (sum >>> (32 - shift)))) | 0;
    }
    this.a = (this.a + a) | 0;
    this.b = (this.b + b) | 0;
    this.c = (this.c + c) | 0;
    this.d = (this.d + d) | 0;
  }
}

const md5Bytes = (input: string | Uint8Array): Uint8Array =>
  new Md5().update(typeof input === 'string' ? encoder.encode(input) : input).digest();

/** Returns lower-case hex. Text is read as UTF-8. */
export const md5 = (input: string | Uint8Array): string => toHex(md5Bytes(input));
