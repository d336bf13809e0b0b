import type { MarkSpec } from 'prosemirror-model';
import { getAttribute } from '../../../../qdml';
import { safeStyle, textColor } from '../../core/colors';
import { drawn, kept, styled } from '../../core/specs';

export const fontFamilies: Record<string, string> = {
  'sans-serif': "'Source Sans Pro',system-ui,sans-serif",
  serif: "Georgia,'Noto Serif','Times New Roman',serif",
  'slab-serif': "'Roboto Slab',Rockwell,'Noto Serif',serif",
  monospace: "ui-monospace,Menlo,'Roboto Mono','DejaVu Sans Mono',monospace",
  script: "'Dancing Script','Snell Roundhand','Segoe Script',cursive",
  handwritten: "'Coming Soon','Bradley Hand','Segoe Print',cursive",
};

export function familyOf(value: string): string | undefined {
  const families = value.toLowerCase();
  return Object.keys(fontFamilies).find((name) => fontFamilies[name]!.toLowerCase() === families);
}

/** As other programs draw them; the page itself has its own for each theme. */
export const highlightColors: Record<string, string> = {
  yellow: '#ffe98a',
  red: '#f8c6c8',
  green: '#b5ebcb',
  blue: '#b5e1f7',
  purple: '#dccbf7',
  orange: '#fbd6ae',
};

export const simple = (...tags: string[]): MarkSpec => ({
  parseDOM: tags.map((tag) => ({ tag })),
  toDOM: () => [tags[0]!, 0],
});

/** How a value is written that nobody has written in another way. */
export const usualSource = (mark: string, value: string | number): string =>
  mark === 'highlight' ? highlightColors[value]! : mark === 'size' ? `${value}px` : `${value}`;
/** With the value as the note writes it, if that isn't the usual way: what isn't changed is written back that way. */
const valued = { value: {}, source: { default: '' } };

/** From the outermost to the innermost. */
export const formatMarks = {
  family: {
    attrs: { value: {} },
    toDOM: ({ attrs }) => ['span', { style: `font-family:${fontFamilies[attrs.value] ?? 'inherit'}` }, 0],
  },
  /** In px. */
  size: {
    attrs: valued,
    toDOM: ({ attrs }) => ['span', { style: `font-size:calc(var(--px) * ${attrs.value})` }, 0],
  },
  /** Within the size, so that it is as high as the letters. */
  highlight: {
    attrs: valued,
    toDOM: ({ attrs }) => ['span', { class: 'hl', 'data-hl': attrs.value }, 0],
  },
  color: {
    attrs: valued,
    toDOM: ({ attrs }) => ['span', { style: textColor(attrs.value) }, 0],
  },
  /** Any other inline element. */
  span: {
    // Neighbours of a kind that is unknown here take turns, or they would become one.
    attrs: { tag: { default: 'span' }, turn: { default: 0 }, ...kept },
    excludes: '',
    toDOM({ attrs }) {
      const face = attrs.tag === 'font' && getAttribute(attrs.rest, 'face');
      return [
        /^(code|kbd|samp|tt|small|big|cite|q|var|abbr)$/.test(attrs.tag) ? attrs.tag : 'span',
        styled(drawn(attrs.rest, 'dir'), safeStyle((face ? `font-family:${face};` : '') + attrs.style)),
        0,
      ];
    },
  },
  bold: simple('b', 'strong'),
  italic: simple('i', 'em'),
  underline: simple('u'),
  strike: simple('s', 'strike', 'del'),
  sup: { ...simple('sup'), excludes: 'sup sub' },
  sub: { ...simple('sub'), excludes: 'sup sub' },
} satisfies Record<string, MarkSpec>;
