/** Which limit a refusal is about: "noteSizeMax" of "noteSizeMax=100" as well as of "type=LIMIT_REACHED limit=noteSizeMax". */
export function limitOf(errorKey: string): string | undefined {
  const words = errorKey.split(/\s+/).map((word) => word.split('='));
  return words.length > 1 ? words.find(([name]) => name === 'limit')?.[1] : words[0]?.[0];
}
