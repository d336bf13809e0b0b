/** The number pads of Arabic phones have digits of their own, and so do Japanese keyboards. */
export const withWesternDigits = (code: string): string =>
  code.replace(/[\u0660-\u0669\u06f0-\u06f9\uff10-\uff19]/g, (digit) => String(digit.charCodeAt(0) % 16));
