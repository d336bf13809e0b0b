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
const messageMaxLength = 2037;
/** The beginning that can be sent: in the markup, some characters take the room of several. */
export function cutMessage(message: string): string {
  if (escapeXML(message).length <= messageMaxLength) return message;
  let length = 0;
  let cut = '';
  for (const character of message) {
    length += escapeXML(character).length;
    if (length > messageMaxLength) break;
    cut += character;
  }
  return cut;
}
