/*
 * Writes a mark as the tag and the attribute text of an element, the reverse of `readMarks`.
 */
import type { Mark } from 'prosemirror-model';
import { escapeAttribute } from '../../../../qdml';
import { attribute } from '../../core/markup';
import { M } from '../../schema';
import { fontFamilies, usualSource } from './marks';

export function elementOf({ type, attrs }: Mark): [tag: string, attributes: string] {
  // A source that was kept is written as it was read, an empty one as the usual form of the value.
  const source = () => attrs.source || usualSource(type.name, attrs.value);
  switch (type) {
    case M.link:
      // The address is escaped here, while `rest` is already attribute text.
      return ['a', ` href="${escapeAttribute(attrs.href)}"${attrs.rest}`];
    case M.highlight:
      return ['span', attribute('style', `--qd-highlight:${attrs.value};background-color:${source()};`)];
    case M.color:
      return ['span', attribute('style', `color:${source()};`)];
    case M.family:
      return ['span', attribute('style', `font-family:${fontFamilies[attrs.value]};`)];
    case M.size:
      return ['span', attribute('style', `font-size:${source()};`)];
    case M.span:
      return [attrs.tag, attribute('style', attrs.style) + attrs.rest];
    default:
      // A mark that can be read from several tags is written with the first.
      return [type.spec.parseDOM![0]!.tag!, ''];
  }
}
