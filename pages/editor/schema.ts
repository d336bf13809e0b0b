import { type DOMOutputSpec, type MarkSpec, type NodeSpec, Schema } from 'prosemirror-model';
import { tableNodes } from 'prosemirror-tables';
import { getAttribute, parseAttributes } from '../../qdml';
import { backgroundColor, isSafeAddress, safeStyle, textColor } from './colors';

/** `style`: declarations that the page doesn't handle itself. `rest`: all other attributes, as written. */
const kept = { style: { default: '' }, rest: { default: '' } };

const styled = (attrs: Record<string, string>, style: string): Record<string, string> =>
  style ? { ...attrs, style } : attrs;

export const fontFamilies: Record<string, string> = {
  'sans-serif': "'Source Sans Pro',system-ui,sans-serif",
  serif: "Georgia,'Noto Serif','Times New Roman',serif",
  'slab-serif': "'Roboto Slab',Rockwell,'Noto Serif',serif",
  monospace: "ui-monospace,Menlo,'Roboto Mono','DejaVu Sans Mono',monospace",
  script: "'Dancing Script','Snell Roundhand','Segoe Script',cursive",
  handwritten: "'Coming Soon','Bradley Hand','Segoe Print',cursive",
};

/** Attributes that say in which direction and with which numbers a block is drawn, taken from those kept as written. */
function drawn(rest: string, ...names: string[]): Record<string, string> {
  const values: Record<string, string> = {};
  for (const [name, value] of rest ? parseAttributes(rest) : [])
    if (names.includes(name) && /^[\w-]+$/.test(value)) values[name] = value;
  return values;
}

/** Without a direction of its own, a line runs as its first letters do. */
const withDirection = (rest: string) => ({ dir: 'auto', ...drawn(rest, 'dir') });

/** Lines that are drawn by what they are for. */
const lineKinds = /^(dt|dd|summary|caption|legend)$/;

const boxOf = (isChecked: boolean) => ({
  class: 'box',
  contenteditable: 'false',
  role: 'checkbox',
  'aria-checked': String(isChecked),
  tabindex: '0',
});
/** Tells check boxes which text is theirs. */
let lastTodo = 0;

const nodes: Record<string, NodeSpec> = {
  doc: { content: 'block+' },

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
        (attrs.indent ? `margin-left:${attrs.indent * 28}px;` : '');
      const heading = /^h[1-6]$/.test(attrs.tag);
      const dom = {
        ...withDirection(attrs.rest),
        ...(!heading && { class: 'p' }),
        ...(lineKinds.test(attrs.tag) && { 'data-kind': attrs.tag }),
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
          ...(attrs.style.includes('--qd-clipped-content') && { class: 'clip' }),
        },
        safeStyle(attrs.style),
      ),
      0,
    ],
  },

  list: {
    content: 'item+',
    group: 'block',
    attrs: { kind: { default: 'ul' }, ...kept },
    parseDOM: [{ tag: 'ul' }, { tag: 'ol', attrs: { kind: 'ol' } }],
    toDOM: ({ attrs }) => [
      attrs.kind,
      styled(
        { ...withDirection(attrs.rest), ...drawn(attrs.rest, 'start', 'reversed') },
        safeStyle(attrs.style),
      ),
      0,
    ],
  },

  /** `checked` null: no check box. `box`: its other attributes, as written. */
  item: {
    content: 'block+',
    defining: true,
    attrs: { checked: { default: null }, box: { default: '' }, ...kept },
    parseDOM: [{ tag: 'li' }],
    toDOM({ attrs }): DOMOutputSpec {
      if (attrs.checked === null) return ['li', 0];
      const id = `todo-${++lastTodo}`;
      return [
        'li',
        { class: attrs.checked ? 'todo done' : 'todo' },
        ['span', { ...boxOf(attrs.checked), 'aria-labelledby': id }],
        ['div', { id }, 0],
      ];
    },
  },

  /** `form`: "pre" or "qd", which is a marked `div` with one `div` for each line. */
  code: {
    content: 'text*',
    marks: '',
    group: 'block',
    code: true,
    defining: true,
    attrs: { form: { default: 'qd' }, ...kept },
    parseDOM: [{ tag: 'pre', preserveWhitespace: 'full' }],
    toDOM: () => ['pre', { spellcheck: 'false', autocapitalize: 'off' }, ['code', 0]],
  },

  rule: {
    group: 'block',
    attrs: { ...kept },
    parseDOM: [{ tag: 'hr' }],
    toDOM: () => ['div', { class: 'rule' }, ['hr']],
  },

  /** A block that the page draws and never changes: `source` is its markup. */
  locked: {
    group: 'block',
    atom: true,
    attrs: { source: { default: '' }, kind: { default: 'other' } },
    toDOM: () => ['div'],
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

  /** A check box within a line. Lists of check boxes have theirs on the item. */
  todo: {
    inline: true,
    group: 'inline',
    selectable: false,
    attrs: { checked: { default: false }, rest: { default: '' } },
    toDOM: ({ attrs }) => ['span', boxOf(attrs.checked)],
  },

  /** `reference` instead of `hash`: a placeholder of a running upload or recording. */
  media: {
    inline: true,
    group: 'inline',
    atom: true,
    draggable: true,
    attrs: { hash: { default: '' }, reference: { default: '' }, type: { default: '' }, ...kept },
    toDOM: () => ['span'],
  },

  /** A link drawn as a card. */
  richlink: {
    inline: true,
    group: 'inline',
    atom: true,
    attrs: { href: {}, title: { default: '' }, ...kept },
    toDOM: () => ['span'],
  },

  locked_inline: {
    inline: true,
    group: 'inline',
    atom: true,
    attrs: { source: { default: '' } },
    toDOM: () => ['span'],
  },

  ...tableNodes({
    tableGroup: 'block',
    cellContent: 'block+',
    cellAttributes: {
      background: { default: '' },
      valign: { default: '' },
      style: { default: '' },
      rest: { default: '' },
    },
  }),
};

nodes.table = {
  ...nodes.table!,
  /** `columns`: the `colgroup` or `col` elements as written. */
  attrs: { columns: { default: '' }, ...kept },
  toDOM: ({ attrs }) => [
    'div',
    { class: 'table' },
    ['table', styled(drawn(attrs.rest, 'dir'), safeStyle(attrs.style)), ['tbody', 0]],
  ],
};
/** `group`: the part of the table that the row is in, such as "thead". */
nodes.table_row = { ...nodes.table_row!, attrs: { group: { default: 'tbody' }, ...kept } };

const cellDOM =
  (tag: string): NodeSpec['toDOM'] =>
  ({ attrs }) => {
    const style =
      safeStyle(attrs.style) +
      (attrs.background ? `background-color:${backgroundColor(attrs.background)};` : '') +
      (attrs.valign ? `vertical-align:${attrs.valign};` : '') +
      (attrs.colwidth?.[0] ? `width:${attrs.colwidth.reduce((a: number, b: number) => a + b, 0)}px;` : '');
    const dom: Record<string, string> = {};
    if (attrs.colspan !== 1) dom.colspan = attrs.colspan;
    if (attrs.rowspan !== 1) dom.rowspan = attrs.rowspan;
    return [tag, styled(dom, style), 0];
  };
nodes.table_cell = { ...nodes.table_cell!, toDOM: cellDOM('td') };
nodes.table_header = { ...nodes.table_header!, toDOM: cellDOM('th') };

const simple = (...tags: string[]): MarkSpec => ({
  parseDOM: tags.map((tag) => ({ tag })),
  toDOM: () => [tags[0]!, 0],
});

/** From the outermost to the innermost. */
const marks: Record<string, MarkSpec> = {
  link: {
    attrs: { href: {}, rest: { default: '' } },
    inclusive: false,
    toDOM: ({ attrs }) => [
      'a',
      isSafeAddress(attrs.href) ? { href: attrs.href, rel: 'noreferrer', draggable: 'false' } : {},
      0,
    ],
  },
  highlight: {
    attrs: { value: {} },
    toDOM: ({ attrs }) => ['span', { class: 'hl', 'data-hl': attrs.value }, 0],
  },
  color: {
    attrs: { value: {} },
    toDOM: ({ attrs }) => ['span', { style: `color:${textColor(attrs.value)}` }, 0],
  },
  family: {
    attrs: { value: {} },
    toDOM: ({ attrs }) => ['span', { style: `font-family:${fontFamilies[attrs.value] ?? 'inherit'}` }, 0],
  },
  /** In px. */
  size: {
    attrs: { value: {} },
    toDOM: ({ attrs }) => ['span', { style: `font-size:calc(var(--px) * ${attrs.value})` }, 0],
  },
  /** Any other inline element. */
  span: {
    attrs: { tag: { default: 'span' }, ...kept },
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
};

export const schema = new Schema({ nodes, marks });

type NodeName =
  | 'doc'
  | 'paragraph'
  | 'section'
  | 'list'
  | 'item'
  | 'code'
  | 'rule'
  | 'locked'
  | 'hard_break'
  | 'todo'
  | 'media'
  | 'richlink'
  | 'locked_inline'
  | 'table'
  | 'table_row'
  | 'table_cell'
  | 'table_header';
type MarkName =
  | 'link'
  | 'highlight'
  | 'color'
  | 'family'
  | 'size'
  | 'span'
  | 'bold'
  | 'italic'
  | 'underline'
  | 'strike'
  | 'sup'
  | 'sub';

export const N = schema.nodes as Record<NodeName, (typeof schema.nodes)[string]>;
export const M = schema.marks as Record<MarkName, (typeof schema.marks)[string]>;
