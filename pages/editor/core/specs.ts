import { parseAttributes } from '../../../qdml';

/** `style`: declarations that the page doesn't handle itself. `rest`: all other attributes, as written. */
export const kept = { style: { default: '' }, rest: { default: '' } };

export const styled = (attrs: Record<string, string>, style: string): Record<string, string> =>
  style ? { ...attrs, style } : attrs;

/** Attributes that say in which direction and with which numbers a block is drawn, taken from those kept as written. */
export function drawn(rest: string, ...names: string[]): Record<string, string> {
  const values: Record<string, string> = {};
  for (const [name, value] of rest ? parseAttributes(rest) : [])
    if (names.includes(name) && /^[\w-]+$/.test(value)) values[name] = value;
  return values;
}

/** Without a direction of its own, a line runs as its first letters do. */
export const withDirection = (rest: string) => ({ dir: 'auto', ...drawn(rest, 'dir') });
