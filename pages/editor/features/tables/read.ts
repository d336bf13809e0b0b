/*
 * Turns a table element of the markup into editor nodes, or gives null if the table can't be taken
 * over. One walk through the element collects rows, column markup, a caption and blocks that stand
 * before the rows, and each cell is read on the way. The result is a bare table, or a section in
 * which a title or other blocks precede it. Rows, cells and titles are tied to their source
 * elements through the reader.
 */
import type { Mark, Node as PMNode } from 'prosemirror-model';
import { parseAttributes, type QdmlElement, type QdmlNode, serializeQdml } from '../../../../qdml';
import { normalColor } from '../../core/colors';
import { type Attributes, attributesOf, isVisible } from '../../core/markup';
import type { BlockReader, Reader } from '../../core/reader';
import { N } from '../../schema';

/** The area that a table's cells may span together, as a multiple of their number. */
const maxSpan = 20;

function readTable(
  reader: Reader,
  element: QdmlElement,
  attributes: Attributes,
  marks: readonly Mark[],
): PMNode | null {
  const rows: PMNode[] = [];
  let columns = '';
  // Turns false for good at the first visible content that has no place in the result. The table
  // is then refused, unless the reader is foreign.
  let known = true;
  let caption: QdmlElement | undefined;
  /** Blocks in the place of a caption. They are shown above the table. */
  const above: QdmlElement[] = [];
  // Rows directly in the table count as part of a tbody. Inside a part, the recursion passes on
  // that part's name, which each row keeps as its group.
  const read = (nodes: readonly QdmlNode[], group = 'tbody') => {
    for (const node of nodes) {
      if (node.kind !== 'element') known &&= !isVisible(node);
      else if (/^(tbody|thead|tfoot)$/.test(node.name)) read(node.children, node.name);
      else if (node.name === 'caption' && !caption && !rows.length) caption = node;
      else if (node.name === 'colgroup' || node.name === 'col') columns += serializeQdml([node]);
      else if (node.name === 'tr') {
        const cells = node.children.flatMap((cell) =>
          cell.kind === 'element' && (cell.name === 'td' || cell.name === 'th')
            ? [readCell(reader, cell, marks, isHuge)]
            : [],
        );
        if (!cells.length) continue;
        const row = N.table_row.create({ group, ...reader.keep(attributesOf(node)) }, cells);
        reader.setSource(row, node);
        rows.push(row);
      } else if (!rows.length && reader.isBlock(node)) above.push(node);
      else known = false;
    }
  };
  // Has to be set before the walk starts, since `read` uses it for each cell. It is decided for
  // the table as a whole.
  const isHuge = coversTooMuch(element);
  read(element.children);
  if (!rows.length || (!known && !reader.foreign)) return null;
  const table = N.table.create({ columns: reader.foreign ? '' : columns, ...reader.keep(attributes) }, rows);
  if (!caption && !above.length) return table;
  const blocks = reader.blocks([...(caption?.children ?? []), ...above], marks);
  // Only a caption that yields a single paragraph, with no other blocks above the table, can
  // become a title. Anything else goes into a plain section.
  if (!caption || above.length || reader.foreign || blocks.length > 1 || blocks[0]!.type !== N.paragraph)
    return N.section.create(null, [...blocks, table]);
  const title = N.paragraph.create(
    { tag: 'caption', ...reader.keep(attributesOf(caption)) },
    blocks[0]!.content,
  );
  reader.setSource(title, caption);
  const { end } = element.children[element.children.length - 1]!;
  // The table's source starts behind the caption, so that it doesn't overlap the title's. No row
  // is cut off, since a caption is only accepted before the first row.
  reader.sources.set(table, { start: caption.end, end, contentStart: caption.end, contentEnd: end });
  return N.section.create({ tag: 'table' }, [title, table]);
}

function readCell(reader: Reader, element: QdmlElement, marks: readonly Mark[], isHuge: boolean): PMNode {
  const { style, other } = attributesOf(element);
  const attribute = (name: string) => other.find(([key]) => key === name)?.[1];
  const span = (name: string) => (isHuge ? 1 : spanOf(attribute(name)));
  let background = attribute('bgcolor') ?? '';
  let valign = isVerticalAlignment(attribute('valign')) ? attribute('valign')! : '';
  // Takes background and vertical alignment out of the style. They override the attributes read
  // above, and the last valid declaration wins. A background with a url stays in the style.
  const rest = style.filter(([name, value]) => {
    if (/^background(-color)?$/.test(name) && !value.includes('url')) background = value;
    else if (name === 'vertical-align' && isVerticalAlignment(value)) valign = value;
    else return true;
    return false;
  });
  // Must follow the filter above, which fills `rest`. What has a field of its own is left out
  // here, so that it isn't kept twice.
  const kept = reader.keep({
    style: rest,
    other: other.filter(([name]) => !/^(colspan|rowspan|bgcolor|valign)$/.test(name)),
  });
  const cell = (element.name === 'th' ? N.table_header : N.table_cell).create(
    {
      colspan: span('colspan'),
      rowspan: span('rowspan'),
      background: reader.foreign || !background ? '' : normalColor(background),
      valign,
      ...kept,
    },
    reader.blocks(element.children, marks),
  );
  reader.setSource(cell, element);
  return cell;
}

const isVerticalAlignment = (value = '') => /^(top|middle|bottom)$/.test(value);

/**
 * Limits a span to 1 to 1000: a missing value, "0", "-3" and "abc" all give 1, and "5000" gives
 * 1000.
 */
const spanOf = (value = '1'): number => Math.min(Math.max(Number.parseInt(value, 10) || 1, 1), 1000);

/** A few cells that claim to span thousands of rows and columns would keep the browser busy for minutes. */
function coversTooMuch(table: QdmlElement): boolean {
  let cells = 0;
  let covered = 0;
  const read = (nodes: readonly QdmlNode[]) => {
    for (const node of nodes) {
      if (node.kind !== 'element') continue;
      // Doesn't descend into cells, so a table nested in one isn't counted.
      if (/^(tbody|thead|tfoot|tr)$/.test(node.name)) read(node.children);
      else if (node.name === 'td' || node.name === 'th') {
        const attributes = Object.fromEntries(parseAttributes(node.attributes));
        cells++;
        covered += spanOf(attributes.colspan) * spanOf(attributes.rowspan);
      }
    }
  };
  read(table.children);
  // Both limits must be exceeded. Two cells of 30 by 20 cover 1200, more than 1000 and 40, so all
  // spans become 1. With 100 cells, 1200 is fine, since their limit is 2000.
  return covered > 1000 && covered > maxSpan * cells;
}

export const readTableBlock: BlockReader = (reader, element, attributes, marks) => {
  const table = element.name === 'table' && readTable(reader, element, attributes, marks);
  return table ? [table] : null;
};
