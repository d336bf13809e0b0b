import type { Node as PMNode } from 'prosemirror-model';
import { escapeText, visibleSpaces } from '../../../../qdml';
import { attribute, tags } from '../../core/markup';
import type { NodeWriter, TagWriter } from '../../core/writer';
import { N } from '../../schema';

export const lineTags = ({ attrs }: PMNode): [open: string, close: string] => {
  const style =
    (attrs.align ? `text-align:${attrs.align};` : '') +
    (attrs.indent ? `margin-left:${attrs.indent * 40}px;` : '');
  return tags(attrs.tag === 'caption' ? 'div' : attrs.tag || 'div', style + attrs.style, attrs.rest);
};

export const sectionTags: TagWriter = (_, { attrs }) =>
  tags(attrs.tag === 'table' ? 'div' : attrs.tag, attrs.style, attrs.rest);

export const writeRule: NodeWriter = (_, { attrs }) => `<hr${attribute('style', attrs.style)}${attrs.rest}/>`;

/** Writes one of the texts in a line. */
export function writeText(line: PMNode, index: number): string {
  const previous = index ? line.child(index - 1) : null;
  const before =
    !previous || previous.type === N.hard_break || previous.type === N.todo || !!previous.text?.endsWith(' ');
  const after = index === line.childCount - 1 || line.child(index + 1).type === N.hard_break;
  // Lines that were part of a code block contain line breaks as characters.
  const lines = line.child(index).text!.split('\n');
  const last = lines.length - 1;
  const shown = lines.map((text, i) => escapeText(visibleSpaces(text, before || i > 0, after || i < last)));
  // A break at the very end only keeps the line open.
  return shown.join('<br/>') + (last && !lines[last] && index === line.childCount - 1 ? '<br/>' : '');
}
