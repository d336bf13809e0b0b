import { Fragment, type Node as PMNode } from 'prosemirror-model';
import { type Command, TextSelection } from 'prosemirror-state';
import { N, schema } from '../../core/schema';

const lineText = (node: PMNode): string =>
  node.textBetween(0, node.content.size, '\n', (leaf) => (leaf.type === N.hard_break ? '\n' : ''));

export const toggleCode: Command = (state, dispatch) => {
  const { $from, $to } = state.selection;
  const range = $from.blockRange($to);
  if (!range) return false;
  let content: PMNode[];
  if ($from.parent.type === N.code) {
    if (!$from.sameParent($to)) return false;
    content = $from.parent.textContent
      .split('\n')
      .map((line) => N.paragraph.create(null, line ? schema.text(line) : null));
  } else {
    const lines: string[] = [];
    for (let i = range.startIndex; i < range.endIndex; i++) {
      const line = range.parent.child(i);
      if (line.type !== N.paragraph) return false;
      lines.push(lineText(line));
    }
    const text = lines.join('\n');
    content = [N.code.create(null, text ? schema.text(text) : null)];
  }
  const { tr } = state;
  tr.replaceWith(range.start, range.end, content);
  // A note that ends in code would leave no line to go on writing.
  const after = range.start + Fragment.from(content).size;
  if (content[0]!.type === N.code && after === tr.doc.content.size) tr.insert(after, N.paragraph.create());
  tr.setSelection(TextSelection.near(tr.doc.resolve(Math.min($from.pos, after - 1)), 1));
  dispatch?.(tr.scrollIntoView());
  return true;
};
