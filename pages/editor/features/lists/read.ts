/*
 * Reads lists, items and check boxes from parsed markup into nodes. Lists are built item by item,
 * and a check box that begins an item's first line moves from the line to the item. Meanwhile
 * reader.sources records the range of the markup that an item came from. It is keyed by node, so
 * each step that replaces a node here also has to carry its range over.
 */
import { Fragment, type Mark, type Node as PMNode } from 'prosemirror-model';
import { parseAttributes, type QdmlElement, type QdmlNode, writeStyle } from '../../../../qdml';
import { type Attributes, attributesOf, isVisible, written } from '../../core/markup';
import type { BlockReader, InlineReader, Reader } from '../../core/reader';
import { N } from '../../schema';

function readList(
  reader: Reader,
  element: QdmlElement,
  attributes: Attributes,
  marks: readonly Mark[],
): PMNode {
  const items: PMNode[] = [];
  /** Blocks that stand directly in the list. They belong to the item before them, whose index they have here. */
  const below: { blocks: PMNode[]; end: number }[] = [];
  for (const child of element.children) {
    if (child.kind !== 'element') {
      if (isVisible(child)) items.push(N.item.create(null, reader.bareParagraph([child], marks)));
    } else if (child.name === 'li') items.push(readItem(reader, child, marks));
    else if (items.length && reader.isBlock(child)) {
      // After two items, blocks go to index 1, and later ones join them there until another item
      // comes.
      const added = (below[items.length - 1] ??= { blocks: [], end: 0 });
      // An element around thousands of blocks gives more than one call can take.
      for (const block of reader.block(child, marks)) added.blocks.push(block);
      added.end = child.end;
    } else items.push(readItem(reader, { ...child, name: 'li', attributes: '', children: [child] }, marks));
  }
  // Items without such blocks leave holes, which forEach skips. The copy is a new node, so it
  // takes over the source entry, with its end moved behind the last added block.
  below.forEach(({ blocks, end }, i) => {
    const item = items[i]!;
    const whole = item.copy(item.content.append(Fragment.from(blocks)));
    const source = reader.sources.get(item);
    if (source) reader.sources.set(whole, { ...source, end, contentEnd: end });
    items[i] = whole;
  });
  // The schema wants at least one item, so an empty list gets one with an empty line.
  if (!items.length) items.push(N.item.create(null, N.paragraph.create({ tag: '' })));
  // One to six digits pass, such as 12; a sign or a word doesn't. For foreign markup this is all
  // that is kept.
  const start = attributes.other.filter(([name, value]) => name === 'start' && /^\d{1,6}$/.test(value));
  const looks = reader.foreign ? { rest: written(start) } : reader.keep(attributes);
  return N.list.create({ kind: element.name, ...looks }, items);
}

/** A check box at the start of the first line, however deep, is the item's own. */
function readItem(reader: Reader, element: QdmlElement, marks: readonly Mark[]): PMNode {
  const { children } = element;
  const blocks = reader.blocks(children, marks);
  const first = blocks[0]!;
  const todo = first.type === N.paragraph ? first.firstChild : null;
  // Null means that there is no box, false that it is empty.
  const checked = todo?.type === N.todo ? todo.attrs.checked : null;
  let box = '';
  let contentStart = children[0]?.start;
  if (checked !== null) {
    box = todo!.attrs.rest;
    const rest = first.copy(first.content.cut(1));
    // A first line that held nothing but the box goes, unless it has a tag or is the only block,
    // as an item can't be empty.
    if (rest.content.size || rest.attrs.tag || blocks.length === 1) blocks[0] = rest;
    else blocks.shift();
    // Only a box that stands directly in the item is apart from the text behind it.
    const at = children.findIndex(isVisible);
    const element = children[at]!;
    contentStart = isCheckBox(element) ? element.end : undefined;
    // The line without its box is a new node too. Its range begins at the element behind the box
    // and ends where the old line did.
    const source = reader.sources.get(first);
    const behind = children[at + 1];
    if (isCheckBox(element) && source && behind && source.end > element.end)
      reader.sources.set(rest, { start: reader.placeOf([behind]).start, end: source.end });
  }
  const item = N.item.create({ checked, box, ...reader.keep(attributesOf(element)) }, blocks);
  const { start, end } = element;
  reader.sources.set(item, { start, end, contentStart, contentEnd: children[children.length - 1]?.end });
  return item;
}

const isCheckBox = (node: QdmlNode): boolean =>
  node.kind === 'element' &&
  (node.name === 'qd-todo' || (node.name === 'input' && /type\s*=\s*["']?checkbox/i.test(node.attributes)));

export const isChecked = (element: QdmlElement): boolean => {
  const checked = parseAttributes(element.attributes).find(([name]) => name === 'checked');
  // A bare attribute counts as ticked; the value false doesn't.
  return checked !== undefined && checked[1] !== 'false';
};

export const readListBlock: BlockReader = (reader, element, attributes, marks) => {
  if (element.name === 'ul' || element.name === 'ol') return [readList(reader, element, attributes, marks)];
  // An item outside a list gets a list of its own.
  return element.name === 'li' ? [N.list.create(null, readItem(reader, element, marks))] : null;
};

/** A check box within a line. */
export const readTodo: InlineReader = ({ foreign }, element, { style, other }) => {
  if (!isCheckBox(element)) return null;
  // The node holds the tick itself, so keeping it here as well could contradict it later.
  const rest = other.filter(([key]) => key !== 'checked' && key !== 'type');
  if (style.length) rest.push(['style', writeStyle(style)]);
  return N.todo.create({ checked: isChecked(element), rest: foreign ? '' : written(rest) });
};
