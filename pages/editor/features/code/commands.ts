/*
 * Turns paragraphs into code and back, and indents lines within code. One paragraph corresponds to
 * one line of a code block, so both directions join or split at line breaks. Paragraphs with
 * objects stay as they are and divide the code around them.
 */
import { Fragment, type Node as PMNode } from 'prosemirror-model';
import { type Command, TextSelection } from 'prosemirror-state';
import { insertBlocks, leaveObject } from '../../core/blocks';
import { N, schema } from '../../schema';

const lineText = (node: PMNode): string =>
  node.textBetween(0, node.content.size, '\n', (leaf) => (leaf.type === N.hard_break ? '\n' : ''));

/** Code holds nothing but words: photos and the like would be lost in it. */
export const holdsObject = (line: PMNode): boolean =>
  line.children.some(({ isText, type }) => !isText && type !== N.hard_break && type !== N.todo);

export const toggleCode: Command = (state, dispatch) => {
  const tr = leaveObject(state) ?? state.tr;
  const { $from, $to, empty } = tr.selection;
  const range = $from.blockRange($to);
  if (!range) return false;
  let content: PMNode[];
  if ($from.parent.type === N.code) {
    if (!$from.sameParent($to)) return false;
    // An empty line becomes a paragraph without content, as ProseMirror allows no empty text node.
    content = $from.parent.textContent
      .split('\n')
      .map((line) => N.paragraph.create(null, line ? schema.text(line) : null));
  } else {
    const blocks = range.parent.content.content.slice(range.startIndex, range.endIndex);
    if (blocks.some(({ type }) => type !== N.paragraph)) return false;
    // There is no line to convert here, so a caret gets a new empty block and a selection is
    // refused.
    if (blocks.every(holdsObject)) return empty && insertBlocks([N.code.create()], true)(state, dispatch);
    content = [];
    let lines: string[] = [];
    const flush = () => {
      const text = lines.join('\n');
      if (lines.length) content.push(N.code.create(null, text ? schema.text(text) : null));
      lines = [];
    };
    for (const line of blocks)
      if (holdsObject(line)) {
        flush();
        content.push(line);
      } else lines.push(lineText(line));
    flush();
  }
  tr.replaceWith(range.start, range.end, content);
  // The last place inside the new content. Paragraphs "a" and "b" from 0 to 6 become code of size
  // 5, so a caret at 5 moves to 4, still behind "b".
  const end = range.start + Fragment.from(content).size - 1;
  tr.setSelection(TextSelection.near(tr.doc.resolve(Math.min($from.pos, end)), 1));
  dispatch?.(tr.scrollIntoView());
  return true;
};

/** A caret gets a tab; selected lines move as a whole. */
export const tabInCode =
  (backwards: boolean): Command =>
  ({ selection: { $from, $to, empty }, tr }, dispatch) => {
    if ($from.parent.type !== N.code) return false;
    if (empty && !backwards) tr.insertText('\t');
    else if ($from.sameParent($to)) {
      const text = $from.parent.textContent;
      const first = text.slice(0, $from.parentOffset).lastIndexOf('\n') + 1;
      // Matches at each line start, even without a blank there. In "a\nb\nc", a selection from 2
      // to 4 takes only the line at 2, because the one at 4 merely touches its end.
      const lines = [...text.matchAll(/^(\t| {1,4})?/gm)].filter(
        ({ index }) => index === first || (index > first && index < $to.parentOffset),
      );
      // Goes from the last line to the first, so that the offsets of earlier lines stay valid.
      for (const { index, 0: blank } of lines.reverse()) {
        const start = $from.start() + index;
        if (backwards) tr.delete(start, start + blank.length);
        else tr.insertText('\t', start);
      }
    }
    dispatch?.(tr.scrollIntoView());
    return true;
  };
