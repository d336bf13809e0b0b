import type { Mark } from 'prosemirror-model';
import { escapeAttribute } from '../../../../qdml';
import { attribute } from '../../core/markup';
import { M } from '../../core/schema';
import { fontFamilies, highlightColors } from './marks';

export function elementOf({ type, attrs }: Mark): [tag: string, attributes: string] {
  switch (type) {
    case M.link:
      return ['a', ` href="${escapeAttribute(attrs.href)}"${attrs.rest}`];
    case M.highlight:
      return [
        'span',
        attribute(
          'style',
          `--qd-highlight:${attrs.value};background-color:${attrs.source || highlightColors[attrs.value]};`,
        ),
      ];
    case M.color:
      return ['span', attribute('style', `color:${attrs.source || attrs.value};`)];
    case M.family:
      return ['span', attribute('style', `font-family:${fontFamilies[attrs.value]};`)];
    case M.size:
      return ['span', attribute('style', `font-size:${attrs.source || `${attrs.value}px`};`)];
    case M.span:
      return [attrs.tag, attribute('style', attrs.style) + attrs.rest];
    default:
      return [{ bold: 'b', italic: 'i', underline: 'u', strike: 's' }[type.name] ?? type.name, ''];
  }
}
