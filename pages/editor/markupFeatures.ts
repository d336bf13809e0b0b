import type { BlockReader, InlineReader } from './core/reader';
import type { NodeWriter, TagWriter } from './core/writer';
import { readMedia } from './features/attachments/read';
import { writeMedia } from './features/attachments/write';
import { readCodeBlock } from './features/code/read';
import { writeCode } from './features/code/write';
import { readRichLink } from './features/links/read';
import { writeRichLink } from './features/links/write';
import { readListBlock, readTodo } from './features/lists/read';
import { itemTags, listTags, writeTodo } from './features/lists/write';
import { readLocked } from './features/objects/read';
import { readTableBlock } from './features/tables/read';
import { cellTags, rowTags, wholeTableTags, writeTable } from './features/tables/write';
import { writeTasks } from './features/tasks/clipboard';
import { sectionTags, writeRule } from './features/text/write';

/** Each is asked in this order; what none of them takes is text, a block around blocks, or locked. */
export const blockReaders: readonly BlockReader[] = [
  readLocked,
  readCodeBlock,
  readListBlock,
  readTableBlock,
];
export const inlineReaders: readonly InlineReader[] = [readTodo, readMedia, readRichLink];

/** Of the blocks that hold others, by the name of the node. */
export const tagWriters: Record<string, TagWriter> = {
  section: sectionTags,
  list: listTags,
  item: itemTags,
  table: wholeTableTags,
  table_row: rowTags,
  table_cell: cellTags,
  table_header: cellTags,
};
/** In HTML, an element that only seems to be closed would take in what follows it. */
const writeLocked: NodeWriter = ({ isHtml }, { attrs }) =>
  isHtml
    ? attrs.source.replace(
        /<(?!(?:br|hr|img|input|col)\b)([\w-]+)((?:"[^"]*"|'[^']*'|[^<>"'])*?)\/>/g,
        '<$1$2></$1>',
      )
    : attrs.source;
export const blockWriters: Record<string, NodeWriter> = {
  code: writeCode,
  rule: writeRule,
  locked: writeLocked,
  table: writeTable,
  task_group: ({ isHtml }, node) => (isHtml ? writeTasks(node) : node.attrs.source),
};
export const objectWriters: Record<string, NodeWriter> = {
  todo: (writer, { attrs }) => writeTodo(writer, attrs.checked, attrs.rest),
  media: writeMedia,
  richlink: writeRichLink,
  locked_inline: writeLocked,
};
