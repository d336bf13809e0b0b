export const strictEncodeURI = (text: string): string =>
  encodeURIComponent(text).replace(/[!'()*]/g, (c) => `%${c.charCodeAt(0).toString(16).toUpperCase()}`);

/** Turns a record into a query string, leaving out absent values. */
export const toQueryString = (values: Record<string, string | number | boolean | null | undefined>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([key, value]) => `${strictEncodeURI(key)}=${strictEncodeURI(String(value))}`)
    .join('&');

/** Notes hold what strangers wrote: they lead to nothing but this. */
export const isSafeAddress = (address: string): boolean =>
  /^(https?|mailto|tel|sms|geo|quilldex):/i.test(address.trim());

/** People leave out what every address begins with. */
export function completeAddress(address: string): string {
  const trimmed = address.trim();
  // A name in front of a port is no scheme, and what only a page of its own can lead to is no address.
  const isOther =
    (/^[a-z][a-z\d+.-]*:/i.test(trimmed) && !/^[^/@]*:\d/.test(trimmed)) || /^([#/?]|$)/.test(trimmed);
  if (isOther || isSafeAddress(trimmed)) return trimmed;
  return /^[^\s/@]+@[^\s/@]+$/.test(trimmed) ? `mailto:${trimmed}` : `https://${trimmed}`;
}
