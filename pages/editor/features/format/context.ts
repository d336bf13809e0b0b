/*
 * Works out what the formatting bars show for the selection: the marks that are on, the values
 * that the text and lines share, and which buttons are enabled. Each selected piece of text and
 * each paragraph is added to collectors, which keep a value as long as all agree. What a mark
 * doesn't say is taken from the style of the line, so the result matches what is seen. Values that
 * end as undefined are left out.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { normalColor } from '../../core/colors';
import type { Selected } from '../../core/selected';
import type { ParagraphContext } from '../../protocol';
import { M, N } from '../../schema';
import { listDepth, listKind } from '../lists/commands';
import { fontSizes, lookOfLine, naturalSize, plainColor } from './commands';
import { familyOf } from './marks';

/** The value that all of the selection has, `mixed` if there are several, or nothing. */
class Common {
  value: unknown;
  private seen = false;
  private readonly mixed: unknown;

  constructor(mixed: unknown = 'mixed') {
    this.mixed = mixed;
  }

  /**
   * `seen` is needed because undefined is a value too: no highlight followed by yellow must give
   * `mixed`, not yellow. Once the values differ, later ones can't bring a single value back.
   */
  add(value: unknown) {
    if (!this.seen) this.value = value;
    else if (this.value !== value) this.value = this.mixed;
    this.seen = true;
  }
}

function paragraphContext({ state, isRightToLeft }: Selected): ParagraphContext {
  const { selection, doc } = state;
  const marks = {
    bold: M.bold,
    italic: M.italic,
    underline: M.underline,
    strikethrough: M.strike,
    superscript: M.sup,
    subscript: M.sub,
  };
  // Starts with everything on, and each piece of text turns off the marks it lacks. So bold stays
  // on only if all pieces are bold.
  const on = Object.fromEntries(Object.keys(marks).map((name) => [name, true])) as ParagraphContext['state'];
  // Different sizes leave no entry, and different headings give an empty string. The others become
  // `mixed`.
  const values = {
    highlight: new Common(),
    forecolor: new Common(),
    fontfamily: new Common(),
    fontsize: new Common(undefined),
    heading: new Common(''),
    insertunorderedlist: new Common(),
    justifycenter: new Common(),
  };
  let some = false;
  const text = (set: PMNode['marks'], parent: PMNode) => {
    some = true;
    for (const [name, type] of Object.entries(marks))
      if (!type.isInSet(set)) on[name as keyof typeof on] = false;
    values.highlight.add(M.highlight.isInSet(set)?.attrs.value);
    const color = lookOfLine(parent, 'color');
    const ownColor = M.color.isInSet(set)?.attrs.value ?? (color && normalColor(color));
    // On a line with its own colour, black stands for a removed colour and is reported as none. On
    // other lines black is reported like any colour.
    values.forecolor.add(color && ownColor === plainColor ? undefined : ownColor);
    const family = M.family.isInSet(set)?.attrs.value ?? familyOf(lookOfLine(parent, 'font-family') ?? '');
    values.fontfamily.add(family ?? 'sans-serif');
    values.fontsize.add(M.size.isInSet(set)?.attrs.value ?? naturalSize(parent));
  };
  /** The side on which lines without an alignment begin. It is found only once, since that is slow. */
  let start: 'left' | 'right' | undefined;
  const line = (node: PMNode, pos: number) => {
    const { tag, align } = node.attrs;
    start ??= isRightToLeft(pos + 1) ? 'right' : 'left';
    values.heading.add(/^h\d$/.test(tag) ? tag : 'p');
    values.justifycenter.add(align || start);
    const $pos = doc.resolve(pos);
    const depth = listDepth($pos);
    values.insertunorderedlist.add(depth ? listKind($pos.node(depth)) : 'none');
  };
  if (selection.empty) {
    // Stored marks come first, since they apply to the next typed letter even if the text around
    // has others.
    text(state.storedMarks ?? selection.$from.marks(), selection.$from.parent);
    if (selection.$from.parent.type === N.paragraph) line(selection.$from.parent, selection.$from.before());
  } else
    for (const { $from, $to } of selection.ranges)
      doc.nodesBetween($from.pos, $to.pos, (node, pos, parent) => {
        // The bounds are made relative to the text node: for "one two" at position 1, a selection
        // from 4 to 8 takes `slice(3, 7)`, which is " two".
        if (node.isText) {
          // Ignore blanks at the edges. They keep their formatting when the words get another one.
          const selected = node.text!.slice(Math.max(0, $from.pos - pos), $to.pos - pos);
          if (selected.trim()) text(node.marks, parent!);
        } else if (node.type === N.paragraph) line(node, pos);
      });
  // If only blanks or no text was selected, nothing has turned the marks off, so it is done here.
  if (!some) for (const name of Object.keys(on)) on[name as keyof typeof on] = false;
  const value = Object.fromEntries(
    Object.entries(values).flatMap(([name, common]) =>
      common.value === undefined ? [] : [[name, common.value]],
    ),
  );
  return { state: on, value };
}

export function formatContext(selected: Selected) {
  const { $from, node, inText } = selected;
  // Code and selected blocks get no paragraph context at all, so users of it must expect it to be
  // missing.
  const hasLooks = !$from.parent.type.spec.code && !node?.isBlock;
  const paragraph = hasLooks ? paragraphContext(selected) : undefined;
  // Missing if several sizes are selected.
  const size = paragraph?.value.fontsize;
  // The size buttons stop at the ends of the list, at 64 and 10. If the size is missing, both stay
  // enabled within text, since each piece is stepped from its own size.
  return {
    context: paragraph ? { paragraph } : {},
    enabled: {
      bold: inText,
      italic: inText,
      underline: inText,
      strikethrough: inText,
      superscript: inText,
      subscript: inText,
      forecolor: inText,
      highlight: inText,
      fontsizeincrease: inText && !(size && size >= fontSizes.at(-1)!),
      fontsizedecrease: inText && !(size && size <= fontSizes[0]!),
      simplifyformat: inText,
      removeformat: inText,
    },
  };
}
