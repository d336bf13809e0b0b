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

/** Whether a link in a note may be opened. Strangers may have written it. */
export const isSafeAddress = (address: string): boolean =>
  /^(https?|mailto|tel|sms|geo|quilldex):/i.test(address.trim());

/** Adds what people leave out: "https://", or "mailto:" for an e-mail address. */
export function completeAddress(address: string): string {
  const trimmed = address.trim();
  // A name in front of a port isn't a scheme. Addresses within a page, such as "#top", stay as they are.
  const isOther =
    (/^[a-z][a-z\d+.-]*:/i.test(trimmed) && !/^[^/@]*:\d/.test(trimmed)) || /^([#/?]|$)/.test(trimmed);
  if (isOther || isSafeAddress(trimmed)) return trimmed;
  return /^[^\s/@]+@[^\s/@]+$/.test(trimmed) ? `mailto:${trimmed}` : `https://${trimmed}`;
}
