/** Each step is undone by the one at the same place from the end, so the order matters. */
const steps = [
  ['\n', '<br/>'],
  ['&', '&amp;'],
  ['<', '&lt;'],
  ['>', '&gt;'],
  ['"', '&quot;'],
  ["'", '&apos;'],
] as const;

/** The data layer refuses longer ones. */
export const messageMaxLength = 2037;

/** Messages travel and are kept in this form; the service removes all other markup from them. */
export const escapeXML = (text: string): string =>
  steps.reduce((result, [plain, escaped]) => result.replaceAll(plain, escaped), text);
export const decodeXML = (text: string): string =>
  steps.reduceRight((result, [plain, escaped]) => result.replaceAll(escaped, plain), text);
