/*
 * Answers requests to copy, cut and paste, for the title as well as the text. A paste first
 * registers its files, then places the content, and last inserts those files which the content
 * didn't show. A bookmark stands for the selection where one is given, so both a paste and the
 * deleting after a cut can happen later, while the user writes on.
 */
import { deleteSelection } from 'prosemirror-commands';
import { insertBlocks } from '../../core/blocks';
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { insertResources } from '../attachments/insert';
import { eachMedia, placesOf, withoutHash } from '../attachments/media';
import { blocksOfHtml, copyOf, paste, plainOf } from './clipboard';
import { selectedMedia } from './events';

export function clipboardFunctions(editor: Editor) {
  const copy: PageFunctions['performCopy'] = (plain, html, withResources) => {
    // With the title focused, only its plain text is returned, whatever the three flags ask for.
    if (editor.head.hasFocus) return { plain: editor.head.selectedText };
    const copied = editor.view.state.selection.empty
      ? { plain: '', html: '' }
      : copyOf(editor.view.state, editor.clipboardWriter);
    return {
      ...(plain && { plain: copied.plain }),
      ...(html && { html: copied.html }),
      ...(withResources && { resources: selectedMedia(editor) }),
    };
  };

  return {
    performPaste(items, list = [], bookmark) {
      const { bookmarks, head, resources, view } = editor;
      const titlePlace = bookmark ? bookmarks.titlePlace(bookmark) : head.hasFocus && head.place;
      const { $from } = bookmarks.left(bookmark, view.state) ?? view.state.selection;
      // Titles, code and tasks can only contain text.
      const takesFiles = !titlePlace && !$from.parent.type.spec.code;
      // This comes before the paste, which asks `resources.has` which files are known.
      resources.update(list.map(withoutHash));
      const places = placesOf(list);
      const put = paste(items, resources.has, places, bookmarks.wasLineEmpty(bookmark));
      if (titlePlace) {
        const words = plainOf(items);
        if (words) head.insert(words, titlePlace);
      } else if (!bookmark) editor.run(put, 'paste');
      // The note may be read-only by now. The app keeps what isn't taken.
      else if (editor.isEditable) editor.runAt(bookmark, put);
      else throw new Error('The note can’t be changed');
      if (!list.length) return;
      // Read after the paste, so that it tells what the content brought along. If the list has
      // files A and B and the text now shows A, only B is left to insert. In titles, code and
      // tasks nothing counts as shown, so the whole list is inserted.
      const shown = new Set(takesFiles ? editor.attachments().map(({ hash }) => hash) : []);
      if (takesFiles) eachMedia(view.state.doc, ({ attrs }) => shown.add(attrs.reference));
      // Equal files have only one place.
      const left = list.filter(
        ({ hash, reference }) => !shown.has(hash) && !shown.has(places.get(hash) ?? reference),
      );
      insertResources(
        editor,
        left.map((file) => ({ ...withoutHash(file), action: 'insert', bookmark })),
      );
    },
    // Unlike `run`, this also works if the user has stopped editing since.
    insertHtml: (html) => editor.runAt(undefined, insertBlocks(blocksOfHtml(html))),
    performCopy: copy,
    performCut(plain, html, withResources) {
      // Must precede the deleting, since it reads the selection.
      const copied = copy(plain, html, withResources);
      editor.run(deleteSelection, 'cut');
      return copied;
    },
    deleteCopied(bookmark) {
      // The note may be read-only by now.
      const { bookmarks, isEditable, view } = editor;
      // If `words` finds nothing for the bookmark, nothing is deleted.
      if (isEditable && bookmarks.words(bookmark, view.state.doc)) editor.runAt(bookmark, deleteSelection);
    },
  } satisfies Partial<PageFunctions>;
}
