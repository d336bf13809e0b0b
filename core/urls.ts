/** Half an emoji, as at the end of a name that another app has cut, can't be encoded and is replaced. */
export const strictEncodeURI = (text: string): string =>
  encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\ufffd')).replace(
    /[!'()*]/g,
    (c) => `%${c.charCodeAt(0).toString(16).toUpperCase()}`,
  );

/** Turns a record into a query string, leaving out absent values. */
export const toQueryString = (values: Record<string, string | number | boolean | null | undefined>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([key, value]) => `${strictEncodeURI(key)}=${strictEncodeURI(String(value))}`)
    .join('&');

/** Every device opens these, or the app itself does. */
const common = /^(https?|mailto|tel|sms|geo|quilldex):/i;

/** Kinds of addresses that run or read something in the browser or on the device. A single letter is a drive. */
const harmful =
  /^([a-z]|about|android-app|blob|chrome|content|data|edge|file|filesystem|intent|jar|javascript|resource|shell|vbscript|view-source|[\w-]+-extension):/i;

/**
 * Whether a link in a note may be opened, by another program, too. Strangers may have written it. Browsers overlook blanks
 * and control characters in and before the name of a kind, so a name with any of them isn't one here.
 */
export const isSafeAddress = (address: string): boolean =>
  /^[a-z][a-z\d+.-]*:/i.test(address.trim()) && !harmful.test(address.trim());

/** Adds what people leave out: "https://", or "mailto:" for an e-mail address. */
export function completeAddress(address: string): string {
  const trimmed = address.trim();
  // A name in front of a port isn't a scheme. Addresses within a page, such as "#top", stay as they are.
  const isOther =
    (/^[a-z][a-z\d+.-]*:/i.test(trimmed) && !/^[^/@]*:\d{1,5}([/?#]|$)/.test(trimmed)) ||
    /^([#/?]|$)/.test(trimmed);
  if (isOther || common.test(trimmed)) return trimmed;
  return /^[^\s/@]+@[^\s/@]+$/.test(trimmed) ? `mailto:${trimmed}` : `https://${trimmed}`;
}

/** Whether somebody meant a web page or words: "htps://…" and "see: page 3" would lead to programs of these names. */
export function isMistyped(address: string): boolean {
  const complete = completeAddress(address);
  return !common.test(complete) && /^[htps]*[ht]t[a-z]{1,4}:|\s/i.test(complete);
}
