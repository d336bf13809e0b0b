import { decodeEntities } from './entities';

/** The attributes of a start tag, in order, with their values as text. */
export function parseAttributes(attributes: string): [name: string, value: string][] {
  const result: [string, string][] = [];
  if (attributes.length < 2) return result;
  for (const [, name, double, single, bare] of attributes.matchAll(
    /([^\s=/>"']+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+)))?/g,
  ))
    result.push([name!, decodeEntities(double ?? single ?? bare ?? '')]);
  return result;
}

export const getAttribute = (attributes: string, name: string): string | undefined =>
  parseAttributes(attributes).find(([key]) => key.toLowerCase() === name)?.[1];

/**
 * The declarations of a `style` attribute in order, markers such as `--qd-id` included. The browser's own parser
 * drops what it doesn't know, so it can't be used for text that is to be written again.
 */
export function parseStyle(style: string): [property: string, value: string][] {
  const result: [string, string][] = [];
  // A "(" that nothing closes is a character like any other. Looking for the end of each would take too long.
  const open = style.indexOf('(', style.lastIndexOf(')') + 1);
  const shape = open < 0 ? style : style.slice(0, open) + style.slice(open).replaceAll('(', ' ');
  for (const { 0: match, index } of shape.matchAll(/(?:[^;"'(]|"[^"]*"|'[^']*'|\([^)]*\)|["'(])+/g)) {
    const declaration = style.slice(index, index + match.length);
    const colon = declaration.indexOf(':');
    const name = declaration.slice(0, colon).trim();
    if (colon > 0 && name) result.push([name.toLowerCase(), declaration.slice(colon + 1).trim()]);
  }
  return result;
}

export const writeStyle = (declarations: readonly (readonly [string, string])[]): string =>
  declarations.map(([name, value]) => `${name}:${value};`).join('');
