import { NodeSelection } from 'prosemirror-state';
import type { Editor } from '../../core/editor';
import { M, N } from '../../core/schema';
import type { PageFunctions } from '../../protocol';
import { createLink, insertCard, linkAt, unlink } from './commands';

export const linksFunctions = (editor: Editor) =>
  ({
    convertLink(toCard, from) {
      editor.run(
        (state, dispatch) => {
          const { selection, tr } = state;
          if (toCard) {
            const link = linkAt(editor.view.state.selection.$from);
            if (!link) return false;
            tr.replaceWith(link.from, link.to, N.richlink.create({ href: link.href, title: link.text }));
          } else {
            const node = selection instanceof NodeSelection && selection.node;
            if (!node || node.type !== N.richlink) return false;
            const { href, title } = node.attrs;
            const text = state.schema.text(title || href, [M.link.create({ href })]);
            tr.replaceWith(selection.from, selection.to, text);
          }
          dispatch?.(tr);
          return true;
        },
        'convertlink',
        from,
      );
    },
    createLink: (href, title, isGoogleDrive, from) =>
      void editor.run(isGoogleDrive ? insertCard(href) : createLink(href, title), 'createlink', from),
    unlink: (from) => void editor.run(unlink, 'unlink', from),
  }) satisfies Partial<PageFunctions>;
