import type { Node as PMNode } from 'prosemirror-model';
import type { Editor } from '../../core/editor';
import { M, N } from '../../core/schema';
import type { CommonEditorHeading } from '../../protocol';

export const headingStyle = '--qd-heading:custom;';

export function changeHeading(
  editor: Editor,
  heading: CommonEditorHeading,
  style: string | undefined,
  name: string,
  from?: string,
) {
  const isOfKind = (node: PMNode) =>
    node.type === N.paragraph &&
    (/^h\d$/.test(node.attrs.tag) ? node.attrs.tag === heading : heading === 'p');
  const done = editor.run(
    (state, dispatch) => {
      const { tr } = state;
      state.doc.descendants((node, pos) => {
        if (isOfKind(node)) {
          const own = node.attrs.style.includes('--qd-heading') ? '' : node.attrs.style;
          tr.setNodeMarkup(pos, null, { ...node.attrs, style: own + (style ?? '') });
          for (const mark of style ? [M.size, M.family, M.color] : [])
            tr.removeMark(pos, pos + node.nodeSize, mark);
        }
        return node.type !== N.paragraph;
      });
      dispatch?.(tr);
      return true;
    },
    name,
    from,
  );
  if (!done) return;
  if (style) editor.headingLooks[heading] = style;
  else delete editor.headingLooks[heading];
  reportHeadings(editor);
}

/** Looks given to all lines of one kind, by the first line that has them. */
export function headingLooksOf(doc: PMNode): Editor['headingLooks'] {
  const looks: Editor['headingLooks'] = {};
  doc.descendants((node) => {
    const { tag, style } = node.attrs;
    if (node.type === N.paragraph && style.includes('--qd-heading'))
      looks[/^h\d$/.test(tag) ? (tag as CommonEditorHeading) : 'p'] ??= style;
    return node.type !== N.paragraph;
  });
  return looks;
}

export function reportHeadings({ headingLooks, notify }: Editor): void {
  const styleOf = (tag: CommonEditorHeading) => ({ default: headingLooks[tag] === undefined });
  notify('customHeadingStyles', {
    p: styleOf('p'),
    h1: styleOf('h1'),
    h2: styleOf('h2'),
    h3: styleOf('h3'),
  });
}
