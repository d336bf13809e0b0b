/**
 * The limit that has caused a refusal: "noteSizeMax" for "noteSizeMax=100" and for "type=LIMIT_REACHED limit=noteSizeMax".
 */
export function limitOf(errorKey: string): string | undefined {
  const words = errorKey.split(/\s+/).map((word) => word.split('='));
  return words.length > 1 ? words.find(([name]) => name === 'limit')?.[1] : words[0]?.[0];
}
