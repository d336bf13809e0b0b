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

/** Colours for other programs. The page has its own for each theme. */
export const highlightColors: Record<string, string> = {
  yellow: '#ffe98a',
  red: '#f8c6c8',
  green: '#b5ebcb',
  blue: '#b5e1f7',
  purple: '#dccbf7',
  orange: '#fbd6ae',
};

/** A mark without a value, by its elements. The first one is written. */
export const simple = (...tags: string[]): MarkSpec => ({
  parseDOM: tags.map((tag) => ({ tag })),
  toDOM: () => [tags[0]!, 0],
});

/** The usual way to write a value. */
export const usualSource = (mark: string, value: string | number): string =>
  mark === 'highlight' ? highlightColors[value]! : mark === 'size' ? `${value}px` : `${value}`;
/**
 * `source` is the value as the note has written it, if that isn't the usual way. Values that aren't changed are written back
 * like that.
 */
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
  /** Within the size, so that the highlight is as high as the letters. */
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
    // Neighbouring elements of an unknown kind get alternating turns. Otherwise they would be joined.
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
  underline: simple('u', 'ins'),
  strike: simple('s', 'strike', 'del'),
  sup: { ...simple('sup'), excludes: 'sup sub' },
  sub: { ...simple('sub'), excludes: 'sup sub' },
} satisfies Record<string, MarkSpec>;
