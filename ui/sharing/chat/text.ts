const characters = [
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['"', '&quot;'],
  ["'", '&apos;'],
] as const;

/** What was typed, as it goes into the markup of a message. */
export const escapeXML = (text: string): string =>
  characters.reduce(
    (escaped, [plain, entity]) => escaped.replaceAll(plain, entity),
    text.replace(/\r\n|[\r\n]/g, '<br/>'),
  );
/** A message's markup, as people read it. */
export const decodeXML = (text: string): string =>
  characters
    .toReversed()
    .reduce((decoded, [plain, entity]) => decoded.replaceAll(entity, plain), text)
    .replaceAll('<br/>', '\n');

/** The data layer refuses longer ones. */
export const messageMaxLength = 2037;
