import { escapeAttribute, parseAttributes, parseStyle, type QdmlElement, type QdmlNode } from '../../../qdml';

/** The place of a block in the text it was read from, and of what stands between its tags. */
export interface Source {
  start: number;
  end: number;
  contentStart?: number;
  contentEnd?: number;
}

export type Declarations = [name: string, value: string][];

export interface Attributes {
  style: Declarations;
  other: [name: string, value: string][];
}

const none: Attributes = { style: [], other: [] };

export function attributesOf(element: QdmlElement): Attributes {
  if (!element.attributes) return none;
  const all = parseAttributes(element.attributes);
  const style = all.find(([name]) => name === 'style');
  return { style: style ? parseStyle(style[1]) : [], other: all.filter((a) => a !== style) };
}

export const written = (other: [string, string][]): string =>
  other.map(([name, value]) => ` ${name}="${escapeAttribute(value)}"`).join('');

/** Pixels of a length, undefined for one that depends on its surroundings. */
export function pixels(value: string): number | undefined {
  const [, number, unit] = /^([\d.]+)(px|pt)$/i.exec(value) ?? [];
  return number ? Math.round(Number(number) * (unit?.toLowerCase() === 'pt' ? 4 / 3 : 1)) : undefined;
}

export const isVisible = (node: QdmlNode): boolean =>
  node.kind === 'element' || node.kind === 'cdata' || (node.kind === 'text' && /[^ \t\r\n]/.test(node.raw));

// Checked, since both become part of a style on the page.
export const isAlignment = (value: string) => /^(left|right|center|justify)$/.test(value);

export const attribute = (name: string, value: string) =>
  value ? ` ${name}="${escapeAttribute(value)}"` : '';

export const tags = (tag: string, style: string, rest: string): [open: string, close: string] => [
  `<${tag}${attribute('style', style)}${rest}>`,
  `</${tag}>`,
];

export const wrap = (tag: string, style: string, rest: string, content: string) =>
  tags(tag, style, rest).join(content);
