/*
 * Turns an element with an href and the --qd-rich-link style into a card node.
 */
import { qdmlToPlainText, serializeQdml } from '../../../../qdml';
import type { InlineReader } from '../../core/reader';
import { N } from '../../schema';

export const readRichLink: InlineReader = (reader, element, { style, other }) => {
  const href = other.find(([name]) => name === 'href')?.[1];
  if (!href || !style.some(([key]) => key === '--qd-rich-link')) return null;
  const title = qdmlToPlainText(serializeQdml(element.children));
  // Left among the other attributes, the href would be written twice.
  return N.richlink.create({
    href,
    title,
    ...reader.keep({ style, other: other.filter(([key]) => key !== 'href') }),
  });
};
