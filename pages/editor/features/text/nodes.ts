import type { NodeSpec } from 'prosemirror-model';
import { safeStyle } from '../../core/colors';
import { namedAs } from '../../core/names';
import { drawn, kept, styled, withDirection } from '../../core/specs';

/** Elements that are drawn in a way of their own. */
const lineKinds = /^(dt|dd|summary|caption|legend)$/;
const roles: Record<string, string> = { dt: 'term', dd: 'definition' };

export const textNodes = {
  /**
   * Every line of text: `tag` is the element it came in, such as "div", "h1" or "dt", or "" for text that stands in its parent without an
   * element of its own. `spare`: the line that the page offers below the last block, which isn't part of the text as long
   * as it is empty.
   */
  paragraph: {
    content: 'inline*',
    group: 'block',
    attrs: {
      tag: { default: 'div' },
      align: { default: '' },
      indent: { default: 0 },
      spare: { default: false },
      ...kept,
    },
    parseDOM: [
      ...['h1', 'h2', 'h3', 'h4', 'h5', 'h6'].map((tag) => ({ tag, attrs: { tag } })),
      { tag: 'p' },
      { tag: 'div' },
    ],
    toDOM({ attrs }) {
      const style =
        safeStyle(attrs.style) +
        (attrs.align ? `text-align:${attrs.align};` : '') +
        (attrs.indent ? `margin-left:min(${attrs.indent * 28}px, 50vw);` : '');
      const heading = /^h[1-6]$/.test(attrs.tag);
      const dom = {
        ...withDirection(attrs.rest),
        ...(!heading && { class: 'p' }),
        ...(lineKinds.test(attrs.tag) && { 'data-kind': attrs.tag }),
        ...(roles[attrs.tag] && { role: roles[attrs.tag]! }),
      };
      return [heading ? attrs.tag : 'div', styled(dom, style), 0];
    },
  },

  /** A block around blocks; with the tag "table" a table and its title. */
  section: {
    content: 'block+',
    group: 'block',
    attrs: { tag: { default: 'div' }, ...kept },
    parseDOM: [{ tag: 'blockquote', attrs: { tag: 'blockquote' } }],
    toDOM: ({ attrs }) => [
      attrs.tag === 'blockquote' ? 'blockquote' : 'section',
      styled(
        {
          ...drawn(attrs.rest, 'dir'),
          ...(attrs.style.includes('--qd-clipped-content') && { class: 'clip', ...namedAs('clip') }),
        },
        safeStyle(attrs.style),
      ),
      0,
    ],
  },

  rule: {
    group: 'block',
    attrs: { ...kept },
    parseDOM: [{ tag: 'hr' }],
    toDOM: () => ['div', { class: 'rule' }, ['hr']],
  },

  text: { group: 'inline' },

  hard_break: {
    inline: true,
    group: 'inline',
    selectable: false,
    linebreakReplacement: true,
    parseDOM: [{ tag: 'br' }],
    toDOM: () => ['br'],
  },
} satisfies Record<string, NodeSpec>;
