/*
 * Writes table nodes back as markup. The table's own tags are made in one place, with the column
 * markup directly behind the opening tag, and the writers for whole, plain and captioned tables
 * build on them. Rows are grouped into parts by the group that each row carries.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { tags, wrap } from '../../core/markup';
import type { NodeWriter, TagWriter, Writer } from '../../core/writer';
import { N } from '../../schema';

/** A table with a caption is a section that contains both, since a table can only contain rows. */
export const isCaptioned = (node: PMNode): boolean =>
  node.type === N.section &&
  node.attrs.tag === 'table' &&
  node.childCount === 2 &&
  node.firstChild!.attrs.tag === 'caption' &&
  node.lastChild!.type === N.table;

function tableTags(table: PMNode): [open: string, close: string] {
  const { columns, style, rest } = table.attrs;
  const [open, close] = tags('table', style, rest);
  // Column markup is only written while it describes as many columns as the first row spans. After
  // a column is added or removed, it would no longer fit.
  return [open + (columnCount(columns) === widthOf(table) ? columns : ''), close];
}

/**
 * "<colgroup" also begins with "<col", so it is subtracted again: a colgroup with two cols gives 3
 * - 1 = 2.
 */
const columnCount = (columns: string) =>
  columns.split('<col').length - 1 - (columns.split('<colgroup').length - 1);

/**
 * Adds up the spans of the first row, so cells with colspan 2 and 1 give 3. A table without rows
 * has width 0.
 */
function widthOf(table: PMNode): number {
  let width = 0;
  table.firstChild?.forEach((cell) => {
    width += cell.attrs.colspan;
  });
  return width;
}

/** The tags of a table whose rows are all in one part of it. */
export const wholeTableTags: TagWriter = (_, node) => {
  const [open, close] = tableTags(node);
  const { group } = node.firstChild!.attrs;
  return [`${open}<${group}>`, `</${group}>${close}`];
};

export const rowTags: TagWriter = (_, { attrs }) => tags('tr', attrs.style, attrs.rest);

export const cellTags: TagWriter = (_, { type, attrs }) => {
  // These two were taken out of the style on reading and are put back in front of what remains of
  // it.
  const style =
    (attrs.background ? `background-color:${attrs.background};` : '') +
    (attrs.valign ? `vertical-align:${attrs.valign};` : '');
  const spans =
    (attrs.colspan > 1 ? ` colspan="${attrs.colspan}"` : '') +
    (attrs.rowspan > 1 ? ` rowspan="${attrs.rowspan}"` : '');
  return tags(type === N.table_cell ? 'td' : 'th', style + attrs.style, spans + attrs.rest);
};

export const writeTable: NodeWriter = (writer, table) => {
  const [open, close] = tableTags(table);
  return open + writeRows(writer, table) + close;
};

function writeRows(writer: Writer, table: PMNode): string {
  let out = '';
  let group = '';
  table.forEach((row, _, index) => {
    // Opens a new part whenever the group changes: rows in thead, tbody, tbody give two parts. The
    // first row has no part before it to close.
    if (index === 0 || row.attrs.group !== group) {
      if (index) out += `</${group}>`;
      group = row.attrs.group;
      out += `<${group}>`;
    }
    out += writer.child(table, index);
  });
  return `${out}</${group}>`;
}

export const writeCaption: NodeWriter = (writer, line) =>
  wrap('caption', line.attrs.style, line.attrs.rest, writer.inline(line) || '<br/>');

/** A table with its title, which stands between the table's tags. */
export function writeCaptioned(writer: Writer, section: PMNode): string {
  const [open, close] = tableTags(section.lastChild!);
  const caption = writeCaption(writer, section.firstChild!);
  return open.replace('>', `>${caption}`) + writeRows(writer, section.lastChild!) + close;
}
