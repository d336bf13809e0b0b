// SHA-256 (FIPS 180-4), synchronous, since the platform's own digest isn't.
import { toHex } from './hex';

/**
 * Both tables are filled once, when the module loads, and are only read afterwards.
 */
const K = new Uint32Array(64);
const H0 = new Uint32Array(8);
{
  let n = 2;
  // `i` counts the primes found while `n` tries every number from 2. It advances only when `K` is
  // written, so `H0` must be set before that.
  for (let i = 0; i < 64; n++) {
    let isPrime = true;
    for (let d = 2; d * d <= n; d++) if (n % d === 0) isPrime = false;
    if (!isPrime) continue;
    const fraction = (x: number) => (x - Math.floor(x)) * 2 ** 32;
    if (i < 8) H0[i] = fraction(Math.sqrt(n));
    K[i++] = fraction(Math.cbrt(n));
  }
}

const encoder = new TextEncoder();
const rotate = (x: number, n: number) => (x >>> n) | (x << (32 - n));

export function sha256Bytes(input: string | Uint8Array): Uint8Array {
  const data = typeof input === 'string' ? encoder.encode(input) : input;
  // Leaves room for the 0x80 byte and eight bytes of length, in whole blocks of 64: 55 bytes of
  // data give 64, but 56 give 128.
  const padded = new Uint8Array((((data.length + 8) >> 6) << 6) + 64);
  padded.set(data);
  padded[data.length] = 0x80;
  const view = new DataView(padded.buffer);
  // The length in bits takes two words. The shift below keeps only its low 32 bits, so the
  // division supplies the rest.
  view.setUint32(padded.length - 8, Math.floor(data.length / 2 ** 29));
  view.setUint32(padded.length - 4, data.length << 3);
  // A copy, since the rounds add to it and the next call needs `H0` unchanged.
  const h = H0.slice();
  const w = new Uint32Array(64);
  for (let at = 0; at < padded.length; at += 64) {
    for (let i = 0; i < 16; i++) w[i] = view.getUint32(at + i * 4);
    for (let i = 16; i < 64; i++) {
      const a = w[i - 15]!;
      const b = w[i - 2]!;
      const s0 = rotate(a, 7) ^ rotate(a, 18) ^ (a >>> 3);
      const s1 = rotate(b, 17) ^ rotate(b, 19) ^ (b >>> 10);
      // The sum may exceed 32 bits; storing it in a `Uint32Array` drops the excess.
      w[i] = w[i - 16]! + s0 + w[i - 7]! + s1;
    }
    let [a, b, c, d, e, f, g, k] = h as unknown as [
      number,
      number,
      number,
      number,
      number,
      number,
      number,
      number,
    ];
    for (let i = 0; i < 64; i++) {
      const t1 =
        (k + (rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)) + ((e & f) ^ (~e & g)) + K[i]! + w[i]!) | 0;
      const t2 = ((rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)) + ((a & b) ^ (a & c) ^ (b & c))) | 0;
      k = g;
      g = f;
      f = e;
      e = (d + t1) | 0;
      d = c;
      c = b;
      b = a;
      a = (t1 + t2) | 0;
    }
    h[0]! += a;
    h[1]! += b;
    h[2]! += c;
    h[3]! += d;
    h[4]! += e;
    h[5]! += f;
    h[6]! += g;
    h[7]! += k;
  }
  const out = new Uint8Array(32);
  const outView = new DataView(out.buffer);
  // `DataView` writes the high byte first, whatever the byte order of the device.
  for (const [i, word] of h.entries()) outView.setUint32(i * 4, word);
  return out;
}

/** Returns lower-case hex. */
export const sha256 = (input: string | Uint8Array): string => toHex(sha256Bytes(input));
