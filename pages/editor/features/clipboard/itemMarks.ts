import { Fragment, type Node as PMNode, type ResolvedPos } from 'prosemirror-model';
import { parseAttributes } from '../../../../qdml';
import { N, schema } from '../../schema';

const boxOf = (isChecked: boolean): PMNode => schema.text(isChecked ? '[x] ' : '[ ] ');

function startOf({ attrs }: PMNode): number {
  const start = parseAttributes(attrs.rest).find(([name]) => name === 'start');
  return start ? Number.parseInt(start[1], 10) || 1 : 1;
}

const indent = schema.text('\xa0'.repeat(4));
function indented(node: PMNode): PMNode {
  if (node.isLeaf || (node.isTextblock && !node.content.size)) return node;
  return node.copy(
    node.isTextblock ? node.content.addToStart(indent) : Fragment.from(node.children.map(indented)),
  );
}

/**
 * Writes the numbers, boxes and indents of lists into their lines, as they are seen, for programs that take nothing but text.
 * `$from` is where the content was cut out of the note, at `depth`: a list may have begun before.
 */
export function withItemMarks(content: Fragment, $from?: ResolvedPos, depth = 0, isInItem = false): Fragment {
  const nodes = content.content.map((node, i) => {
    const $inner = i ? undefined : $from;
    const isCut = $inner !== undefined && depth < $inner.depth;
    // Of a single task, only some of its words may be selected.
    if (node.type === N.task_group && node.childCount > 1)
      return node.copy(
        Fragment.from(
          node.children.map((task) =>
            task.copy(task.content.addToStart(boxOf(task.attrs.data.status === 'completed'))),
          ),
        ),
      );
    if (node.isTextblock)
      return node.copy(
        Fragment.from(
          node.children.map((child) => (child.type === N.todo ? boxOf(child.attrs.checked) : child)),
        ),
      );
    if (node.isLeaf) return node;
    const inner = withItemMarks(node.content, isCut ? $inner : undefined, depth + 1, node.type === N.item);
    if (node.type !== N.list) return node.copy(inner);
    const before = isCut ? $inner.index(depth + 1) : 0;
    const list = node.copy(Fragment.from(inner.content.map((item, at) => marked(node, item, before + at))));
    return isInItem ? indented(list) : list;
  });
  return Fragment.from(nodes);
}

function marked(list: PMNode, item: PMNode, place: number): PMNode {
  const { checked } = item.attrs;
  const line = item.firstChild!;
  const mark =
    checked !== null ? boxOf(checked) : list.attrs.kind === 'ol' && schema.text(`${startOf(list) + place}. `);
  if (!mark || !line.isTextblock || line.type.spec.code) return item;
  const first = line.copy(line.content.addToStart(mark));
  return item.type.create({ ...item.attrs, checked: null }, item.content.replaceChild(0, first));
}
