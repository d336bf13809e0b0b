/*
 * Lets the app read and set the title and replace the header of the note. The header is stored in
 * the editor's configuration, from which `drawHead` then draws the whole head.
 */
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';

export const headFunctions = (editor: Editor) =>
  ({
    setTitle: (title) => editor.head.setTitle(title),
    title: () => editor.head.title.value,
    setNoteHeader(header) {
      // The record is complete: if it has no reminder, the reminder was removed.
      const {
        breadcrumbs = editor.config.note?.breadcrumbs,
        tags = editor.config.note?.tags,
        reminder,
      } = header;
      // Breadcrumbs and tags that weren't sent keep their last values.
      editor.config.note = { ...editor.config.note, breadcrumbs, tags, reminder };
      drawHead(editor);
    },
  }) satisfies Partial<PageFunctions>;

export const drawHead = ({ config: { note }, head, texts, resources }: Editor): void =>
  head.draw({ ...note }, texts, resources.locale);
