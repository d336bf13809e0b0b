/*
 * Lets the app create, convert and remove links. Changes to the note run as commands through the
 * editor. After a card for a Google Drive file was made, `nameCard` waits for the file's name and
 * fills it in later.
 */
import { NodeSelection } from 'prosemirror-state';
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { M, N } from '../../schema';
import { createLink, insertCard, linkAt, unlink } from './commands';
import { driveIDOf } from './driveFiles';

/** Puts the name of a new card's file into the text, for lists, searches and people who can't see the drive. */
function nameCard({ drive, view }: Editor, href: string): void {
  const id = driveIDOf(href);
  if (!id) return;
  drive.follow(id, ({ name }) => {
    // Answers may come without a name, and the next one is awaited then.
    if (!name) return;
    const { doc, tr } = view.state;
    // The note may have changed before the answer, so the cards are searched by address. Titles
    // other than the address itself are kept. Setting an attribute moves nothing, so the positions
    // stay valid for several cards.
    doc.descendants(({ type, attrs: { href: address, title } }, at) => {
      if (type === N.richlink && address === href && (!title || title === href))
        tr.setNodeAttribute(at, 'title', name);
    });
    // The name isn't a step of its own for Undo.
    if (tr.docChanged) view.dispatch(tr.setMeta('addToHistory', false));
  });
}

export const linksFunctions = (editor: Editor) =>
  ({
    convertLink(toCard, from) {
      // Found before the command runs, because afterwards the link is gone and its address is
      // still needed for the name.
      const link = linkAt(editor.view.state.selection.$from);
      const isDone = editor.run(
        (state, dispatch) => {
          const { selection, tr } = state;
          if (toCard) {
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
      if (isDone && toCard && link) nameCard(editor, link.href);
    },
    createLink(href, title, isGoogleDrive, from) {
      const command = isGoogleDrive ? insertCard(href) : createLink(href, title);
      if (editor.run(command, 'createlink', from) && isGoogleDrive) nameCard(editor, href);
    },
    unlink: (from) => void editor.run(unlink, 'unlink', from),
  }) satisfies Partial<PageFunctions>;
