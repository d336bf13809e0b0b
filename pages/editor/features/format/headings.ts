/*
 * Gives all lines of one kind, such as `h1` or `p`, a shared look. A look is a style with the
 * `--qd-heading` marker, which tells it from formatting that a line has by itself. Looks are kept
 * in the `headings` attribute of the document, or collected from the lines as long as that isn't
 * set.
 */
import type { Node as PMNode } from 'prosemirror-model';
import type { Command } from 'prosemirror-state';
import { setParagraphs } from '../../core/blocks';
import type { Editor } from '../../editor';
import type { CommonEditorHeading } from '../../protocol';
import { M, N } from '../../schema';

export const headingStyle = '--qd-heading:custom;';

/** Looks given to all lines of one kind. */
export type HeadingLooks = Partial<Record<CommonEditorHeading, string>>;

/**
 * Every tag other than a heading counts as `p`, including `div`.
 */
const kindOf = ({ attrs }: PMNode): CommonEditorHeading => (/^h\d$/.test(attrs.tag) ? attrs.tag : 'p');

/** The formatting that was chosen here, or else that of the first line of each kind. */
export function headingLooksOf(doc: PMNode): HeadingLooks {
  if (doc.attrs.headings) return doc.attrs.headings;
  const looks: HeadingLooks = {};
  doc.descendants((node) => {
    if (node.type === N.paragraph && node.attrs.style.includes('--qd-heading'))
      looks[kindOf(node)] ??= node.attrs.style;
    return node.type !== N.paragraph;
  });
  return looks;
}

export const setHeading =
  (heading: CommonEditorHeading): Command =>
  (state, dispatch) => {
    const looks = headingLooksOf(state.doc)[heading] ?? '';
    const tag = heading === 'p' || !heading ? 'div' : heading;
    // A line that leaves a heading with a look must not take that look along, but a style without
    // the marker is kept.
    return setParagraphs((attrs) => ({
      tag,
      style: looks || (attrs.style.includes('--qd-heading') ? '' : attrs.style),
    }))(state, dispatch);
  };

/** Gives all lines of a kind the same formatting, or their normal one back. */
export const changeHeading =
  (heading: CommonEditorHeading, style: string | undefined): Command =>
  ({ doc, tr }, dispatch) => {
    doc.descendants((node, pos) => {
      if (node.type === N.paragraph && kindOf(node) === heading) {
        // An old look is dropped as a whole. The new one goes behind the line's own style, since
        // later declarations win.
        const own = node.attrs.style.includes('--qd-heading') ? '' : node.attrs.style;
        tr.setNodeMarkup(pos, null, { ...node.attrs, style: own + (style ?? '') });
        // Marks on the text would hide the new look. A reset leaves them alone. Neither step
        // changes sizes, so positions from the old document stay valid.
        for (const mark of style ? [M.size, M.family, M.color] : [])
          tr.removeMark(pos, pos + node.nodeSize, mark);
      }
      return node.type !== N.paragraph;
    });
    // There may be no such line yet.
    const { [heading]: _, ...others } = headingLooksOf(doc);
    // On a reset the kind is left out, so `reportHeadings` calls it default again.
    dispatch?.(tr.setDocAttribute('headings', style ? { ...others, [heading]: style } : others));
    return true;
  };

export function reportHeadings({ view, notify }: Editor): void {
  const looks = headingLooksOf(view.state.doc);
  const styleOf = (tag: CommonEditorHeading) => ({ default: looks[tag] === undefined });
  notify('customHeadingStyles', {
    p: styleOf('p'),
    h1: styleOf('h1'),
    h2: styleOf('h2'),
    h3: styleOf('h3'),
  });
}
