import type { Node as PMNode } from 'prosemirror-model';
import type { EditorView } from 'prosemirror-view';
import { uuid } from '../../../../core/ids';
import { parseQdml, renameTaskGroups, taskGroupsIn } from '../../../../qdml';
import { insertBlocks, isEmptyDoc, writingStart } from '../../core/blocks';
import { Reader } from '../../core/reader';
import type { Editor } from '../../editor';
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
      // A template may be inserted into the same note twice, so its groups need new ids.
      const ids = new Map(taskGroupsIn(qdml).map((id) => [id, uuid()]));
      editor.tasks.keep(
        taskGroups.map(({ noteLevelID: id, children, ...group }) => ({
          ...group,
          noteLevelID: ids.get(id) ?? id,
          // Tasks get new ids when they are inserted into the text.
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

/** When the text of a template is undone or redone, so is the title that came with it. */
export function titleAfterUndo(editor: Editor): void {
  const { titleOfTemplate: title, isEmpty, head } = editor;
  const [before, after] = isEmpty ? [title, ''] : ['', title];
  if (title && head.title.value === before) head.write(after);
}

/** Fills an empty note in one undo step. In any other note, the text is inserted below the caret. */
function fill({ state, dispatch }: EditorView, blocks: PMNode[]): void {
  if (!isEmptyDoc(state.doc)) {
    insertBlocks(blocks)(state, dispatch);
    return;
  }
  const tr = state.tr.replaceWith(0, state.doc.content.size, blocks);
  dispatch(tr.setSelection(writingStart(tr.doc)).scrollIntoView());
}
