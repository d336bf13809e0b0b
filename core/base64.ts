/** Base64 over bytes and over UTF-8 text. Reading accepts both alphabets, with or without padding. */

const PIECE = 0x8000;

export function encodeBase64(input: string | Uint8Array): string {
  const bytes = typeof input === 'string' ? new TextEncoder().encode(input) : input;
  let binary = '';
  for (let at = 0; at < bytes.length; at += PIECE)
    binary += String.fromCharCode(...bytes.subarray(at, at + PIECE));
  return btoa(binary);
}
/** Uses the alphabet that needs no escaping in addresses, without padding. */
export const encodeBase64Url = (input: string | Uint8Array): string =>
  encodeBase64(input).replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');

/** Throws for text that isn't Base64. */
export function decodeBase64(text: string): Uint8Array {
  const binary = atob(text.replaceAll('-', '+').replaceAll('_', '/'));
  const bytes = new Uint8Array(binary.length);
  for (let i = 0; i < binary.length; i++) bytes[i] = binary.charCodeAt(i);
  return bytes;
}
/** Also throws for bytes that aren't UTF-8. */
export const decodeBase64Text = (text: string): string =>
  new TextDecoder('utf-8', { fatal: true }).decode(decodeBase64(text));
