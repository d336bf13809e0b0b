import type { StringCatalogue } from './translations';

const FILLER = ` ${'x'.repeat(10)}`;

function fillerLength(n: number): number {
  if (n < 10) return n;
  return Math.floor(n < 20 ? (7 * n) / 10 : n / 2);
}

/** An English text in brackets and as long as a translation may become: it shows where a layout is too tight. */
export function pseudoText(english: string): string {
  const length = fillerLength(english.length);
  return `[${english}${FILLER.repeat(Math.ceil(length / FILLER.length)).slice(0, length)}]`;
}

export function pseudoCatalogue(english: StringCatalogue): StringCatalogue {
  return Object.fromEntries(Object.entries(english).map(([key, text]) => [key, pseudoText(text)]));
}
