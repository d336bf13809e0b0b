export const strictEncodeURI = (text: string): string =>
  encodeURIComponent(text).replace(/[!'()*]/g, (c) => `%${c.charCodeAt(0).toString(16).toUpperCase()}`);

/** Turns a record into a query string, leaving out absent values. */
export const toQueryString = (values: Record<string, string | number | boolean | null | undefined>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([key, value]) => `${strictEncodeURI(key)}=${strictEncodeURI(String(value))}`)
    .join('&');
