import type { Node as PMNode } from 'prosemirror-model';
import { escapeText } from '../../../../qdml';
import { attribute, type NodeWriter, type TagWriter, tags } from '../../core/markup';
import { N } from '../../core/schema';

/** Spaces that markup would swallow become ones that it shows. */
export function visibleSpaces(text: string, atStart = true, atEnd = true): string {
  let shown = text
    .replaceAll('\t', '    ')
    .replace(/ {2,}/g, (spaces) => `${'\xa0'.repeat(spaces.length - 1)} `);
  if (atStart) shown = shown.replace(/^ /, '\xa0');
  if (atEnd) shown = shown.replace(/ $/, '\xa0');
  return shown;
}

export const lineTags = ({ attrs }: PMNode): [open: string, close: string] => {
  const style =
    (attrs.align ? `text-align:${attrs.align};` : '') +
    (attrs.indent ? `margin-left:${attrs.indent * 40}px;` : '');
  return tags(attrs.tag === 'caption' ? 'div' : attrs.tag || 'div', style + attrs.style, attrs.rest);
};

export const sectionTags: TagWriter = (_, { attrs }) =>
  tags(attrs.tag === 'table' ? 'div' : attrs.tag, attrs.style, attrs.rest);

export const writeRule: NodeWriter = (_, { attrs }) => `<hr${attribute('style', attrs.style)}${attrs.rest}/>`;

/** One of the texts in a line. */
export function writeText(line: PMNode, index: number): string {
  const before = index === 0 || [N.hard_break, N.todo].includes(line.child(index - 1).type as typeof N.todo);
  const after = index === line.childCount - 1 || line.child(index + 1).type === N.hard_break;
  // Lines that came out of a code block end with a sign.
  const lines = line.child(index).text!.split('\n');
  const last = lines.length - 1;
  const shown = lines.map((text, i) => escapeText(visibleSpaces(text, before || i > 0, after || i < last)));
  // A break at the very end only keeps the line open.
  return shown.join('<br/>') + (last && !lines[last] && index === line.childCount - 1 ? '<br/>' : '');
}
