import { toggleMark } from 'prosemirror-commands';
import type { Attrs, MarkType, Node as PMNode } from 'prosemirror-model';
import type { Command } from 'prosemirror-state';
import { parseStyle } from '../../../../qdml';
import { selectedParagraphs, setParagraphs } from '../../core/blocks';
import { pixels } from '../../core/markup';
import { M } from '../../schema';

/** Adds the mark unless all of the selection has it, as the bars show it. */
export const toggle = (type: MarkType): Command => toggleMark(type, null, { removeWhenPresent: false });

export const align = (value: 'left' | 'center' | 'right'): Command => setParagraphs(() => ({ align: value }));

export const setMark =
  (type: MarkType, attrs: Attrs | null): Command =>
  (state, dispatch) => {
    const { tr } = state;
    if (state.selection.empty) {
      if (attrs) tr.addStoredMark(type.create(attrs));
      else tr.removeStoredMark(type);
    } else
      for (const { $from, $to } of state.selection.ranges)
        if (attrs) tr.addMark($from.pos, $to.pos, type.create(attrs));
        else tr.removeMark($from.pos, $to.pos, type);
    dispatch?.(tr);
    return true;
  };

export const fontSizes = [10, 11, 12, 13, 14, 16, 18, 20, 24, 28, 32, 36, 48, 64];

const headingSizes: Record<string, number> = { h1: 22, h2: 19, h3: 17 };

/** The formatting that all lines of this kind have, unless the text has its own. */
export const lookOfLine = (
  { attrs }: PMNode,
  name: 'font-size' | 'font-family' | 'font-style' | 'font-weight' | 'text-decoration' | 'color',
): string | undefined =>
  // It is at the end of the style. Most lines have none, and a selection may contain thousands of lines.
  attrs.style ? parseStyle(attrs.style).findLast(([key]) => key === name)?.[1] : undefined;

/** Black text gets light in the dark theme, so it can be used to remove the colour of a whole line. */
export const plainColor = 'rgb(0, 0, 0)';

/** Removes a mark, or sets the `plain` value if the line's own formatting would show instead. */
export const unsetMark =
  (type: MarkType, name: 'font-family' | 'color', plain: string): Command =>
  (state, dispatch) => {
    const isCovered = selectedParagraphs(state).some(({ node }) => lookOfLine(node, name));
    return setMark(type, isCovered ? { value: plain } : null)(state, dispatch);
  };

/** The font size of text that has none of its own. */
export const naturalSize = (parent: PMNode): number =>
  pixels(lookOfLine(parent, 'font-size') ?? '') || (headingSizes[parent.attrs.tag] ?? 16);

export const stepFontSize =
  (up: boolean): Command =>
  (state, dispatch) => {
    const next = (size: number) =>
      (up ? fontSizes.find((s) => s > size) : fontSizes.findLast((s) => s < size)) ?? size;
    const { tr, selection } = state;
    if (selection.empty) {
      const { $from } = selection;
      const mark = M.size.isInSet(state.storedMarks ?? $from.marks());
      tr.addStoredMark(M.size.create({ value: next(mark?.attrs.value ?? naturalSize($from.parent)) }));
    } else
      for (const { $from, $to } of selection.ranges)
        state.doc.nodesBetween($from.pos, $to.pos, (node, pos, parent) => {
          if (!node.isText) return;
          const size = M.size.isInSet(node.marks)?.attrs.value ?? naturalSize(parent!);
          const mark = M.size.create({ value: next(size) });
          tr.addMark(Math.max(pos, $from.pos), Math.min(pos + node.nodeSize, $to.pos), mark);
        });
    dispatch?.(tr);
    return true;
  };

/** Removes all formatting, or with `keepMeaning` only what merely decorates. */
export const clearFormat =
  (keepMeaning: boolean): Command =>
  (state, dispatch) => {
    const { tr } = state;
    const types = keepMeaning
      ? [M.family, M.size, M.color, M.highlight, M.span]
      : Object.values(M).filter((type) => type !== M.link);
    for (const { $from, $to } of state.selection.ranges)
      for (const type of types) tr.removeMark($from.pos, $to.pos, type);
    for (const { node, pos } of selectedParagraphs(state)) {
      const { tag, align, indent } = node.attrs;
      const plain = { tag: /^h\d$/.test(tag) ? 'div' : tag, align: '', indent: 0 };
      tr.setNodeMarkup(pos, null, { ...(keepMeaning ? { tag, align, indent } : plain), style: '', rest: '' });
    }
    dispatch?.(tr.setStoredMarks([]));
    return true;
  };
