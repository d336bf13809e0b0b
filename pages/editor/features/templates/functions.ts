import type { Node as PMNode } from 'prosemirror-model';
import type { EditorView } from 'prosemirror-view';
import { uuid } from '../../../../core/ids';
import { parseQdml, renameTaskGroups, taskGroupsIn } from '../../../../qdml';
import { insertBlocks, isEmptyDoc, writingStart } from '../../core/blocks';
import type { Editor } from '../../core/editor';
import { Reader } from '../../core/reader';
import type { PageFunctions } from '../../protocol';
import { placesOf, withoutHash, withPlaces } from '../attachments/media';

export const templatesFunctions = (editor: Editor) =>
  ({
    queryCreateTemplateAvailability: () => ({
      featureEnabled: editor.config.templates?.enabled === true,
      hasNoteGuid: !!editor.config.note?.guid,
      hasValidContent: !isEmptyDoc(editor.view.state.doc),
    }),
    activatePayload({ title, qdml, taskGroups = [], resources = [] }) {
      if (!editor.isEditable) return;
      // A note may take a template in twice, and tells its groups and tasks apart by their ids.
      const ids = new Map(taskGroupsIn(qdml).map((id) => [id, uuid()]));
      editor.tasks.keep(
        taskGroups.map(({ noteLevelID: id, children, ...group }) => ({
          ...group,
          noteLevelID: ids.get(id) ?? id,
          // Each gets one as it comes into the text.
          children: children.map((task) => ({ ...task, noteLevelID: '' })),
        })),
      );
      editor.resources.update(resources.map(withoutHash));
      const places = placesOf(resources);
      const blocks = new Reader(false, editor.readTasks).blocks(
        parseQdml(renameTaskGroups(qdml, ids)).children,
      );
      fill(
        editor.view,
        blocks.map((block) => withPlaces(block, places)),
      );
      if (!title || editor.head.title.value) return;
      editor.titleOfTemplate = title;
      editor.head.write(title);
    },
  }) satisfies Partial<PageFunctions>;

/** Undo takes a template's title away with its text, and redo brings both back. */
export function titleAfterUndo(editor: Editor): void {
  const { titleOfTemplate: title, isEmpty, head } = editor;
  const [before, after] = isEmpty ? [title, ''] : ['', title];
  if (title && head.title.value === before) head.write(after);
}

/** Fills an empty note in one undo step; a note with text keeps it and gets the new one below the caret. */
function fill({ state, dispatch }: EditorView, blocks: PMNode[]): void {
  if (!isEmptyDoc(state.doc)) {
    insertBlocks(blocks)(state, dispatch);
    return;
  }
  const tr = state.tr.replaceWith(0, state.doc.content.size, blocks);
  dispatch(tr.setSelection(writingStart(tr.doc)).scrollIntoView());
}
