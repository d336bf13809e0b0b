/*
 * Writes a card as an anchor; without a style of its own it gets the one that readRichLink needs.
 */
import { escapeAttribute, escapeText } from '../../../../qdml';
import { wrap } from '../../core/markup';
import type { NodeWriter } from '../../core/writer';

export const writeRichLink: NodeWriter = (_, { attrs }) => {
  const address = ` href="${escapeAttribute(attrs.href)}"${attrs.rest}`;
  return wrap('a', attrs.style || '--qd-rich-link:true;', address, escapeText(attrs.title || attrs.href));
};
