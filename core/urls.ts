export const strictEncodeURI = (text: string): string =>
  encodeURIComponent(text).replace(/[!'()*]/g, (c) => `%${c.charCodeAt(0).toString(16).toUpperCase()}`);

/** A record as query text, absent values left out. */
export const toQueryString = (values: Record<string, string | number | boolean | null | undefined>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([key, value]) => `${strictEncodeURI(key)}=${strictEncodeURI(String(value))}`)
    .join('&');
