/*
 * Turns a media node into a `qd-media` tag, with hash and type from what `findMedia` gives.
 */
import { escapeAttribute } from '../../../../qdml';
import { attribute } from '../../core/markup';
import type { NodeWriter } from '../../core/writer';

/** Nothing for a placeholder whose upload runs. */
export const writeMedia: NodeWriter = ({ findMedia, isHtml }, node) => {
  const media = findMedia(node);
  if (!media) return '';
  const { style, rest } = node.attrs;
  const type = escapeAttribute(media.type);
  const start = `<qd-media hash="${escapeAttribute(media.hash)}" type="${type}"${attribute('style', style)}${rest}`;
  // HTML ignores the slash on such an element, so whatever follows would end up inside it.
  return start + (isHtml ? '></qd-media>' : '/>');
};
