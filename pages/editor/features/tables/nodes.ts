/*
 * Extends the library's table nodes with attributes for colour, alignment and markup as written,
 * and draws tables and cells in its own way instead of the library's.
 */
import type { NodeSpec } from 'prosemirror-model';
import { tableNodes } from 'prosemirror-tables';
import { backgroundColor, safeStyle } from '../../core/colors';
import { drawn, kept, styled } from '../../core/specs';

const cellDOM =
  (tag: string): NodeSpec['toDOM'] =>
  ({ attrs }) => {
    // Later declarations win in CSS, so alignment and column widths override the style as written.
    // The widths of spanned columns add up: [100, 80] gives 180px.
    const style =
      (attrs.background ? backgroundColor(attrs.background) : '') +
      safeStyle(attrs.style) +
      (attrs.valign ? `vertical-align:${attrs.valign};` : '') +
      (attrs.colwidth?.[0] ? `width:${attrs.colwidth.reduce((a: number, b: number) => a + b, 0)}px;` : '');
    const dom: Record<string, string> = {};
    // A span of 1 is the default in HTML and isn't written.
    if (attrs.colspan !== 1) dom.colspan = attrs.colspan;
    if (attrs.rowspan !== 1) dom.rowspan = attrs.rowspan;
    return [tag, styled(dom, style), 0];
  };

const { table, table_row, table_cell, table_header } = tableNodes({
  tableGroup: 'block',
  cellContent: 'block+',
  cellAttributes: {
    background: { default: '' },
    valign: { default: '' },
    style: { default: '' },
    rest: { default: '' },
  },
});

export const tableNodeSpecs = {
  table: {
    ...table,
    /** `columns`: the `colgroup` or `col` elements as written. */
    attrs: { columns: { default: '' }, ...kept },
    // All rows are drawn in one `tbody`, whatever their `group`. The caption view finds the table
    // through the class of the outer element.
    toDOM: ({ attrs }) => [
      'div',
      { class: 'table' },
      ['table', styled(drawn(attrs.rest, 'dir'), safeStyle(attrs.style)), ['tbody', 0]],
    ],
  },
  /** `group`: the part of the table that the row is in, such as "thead". */
  table_row: { ...table_row, attrs: { group: { default: 'tbody' }, ...kept } },
  table_cell: { ...table_cell, toDOM: cellDOM('td') },
  table_header: { ...table_header, toDOM: cellDOM('th') },
} satisfies Record<string, NodeSpec>;
