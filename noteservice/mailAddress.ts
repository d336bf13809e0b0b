/** An address that people type. Its length comes first: the pattern takes long for a long text. */
export const isEmail = (text: string): boolean =>
  text.length <= 255 && /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(text);
