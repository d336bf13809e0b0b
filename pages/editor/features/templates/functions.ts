import type { Node as PMNode } from 'prosemirror-model';
import type { EditorView } from 'prosemirror-view';
import { insertBlocks, isEmptyDoc } from '../../core/blocks';
import type { Editor } from '../../core/editor';
import type { PageFunctions } from '../../protocol';
import { blocksOfQdml, blocksOfText } from '../clipboard/clipboard';

export const templatesFunctions = (editor: Editor) =>
  ({
    queryCreateTemplateAvailability: () => ({
      featureEnabled: editor.config.templates?.enabled === true,
      hasNoteGuid: !!editor.config.note?.guid,
      hasValidContent: !isEmptyDoc(editor.view.state.doc),
    }),
    applyTemplate: () => editor.notify('actionDenied', { command: 'applytemplate' }),
    applyMicrotemplate(content, format) {
      if (editor.isEditable)
        fill(editor.view, format === 'plain' ? blocksOfText(content) : blocksOfQdml(content));
    },
    activatePayload(payload) {
      const { qdml, title } = (payload ?? {}) as { qdml?: unknown; title?: unknown };
      if (!editor.isEditable || typeof qdml !== 'string') return;
      fill(editor.view, blocksOfQdml(qdml));
      if (typeof title !== 'string' || editor.head.title.value) return;
      editor.head.title.value = title;
      editor.head.flush();
    },
  }) satisfies Partial<PageFunctions>;

/** Fills an empty note in one undo step; a note with text keeps it and gets the new one below the caret. */
function fill({ state, dispatch }: EditorView, blocks: PMNode[]): void {
  if (isEmptyDoc(state.doc))
    dispatch(state.tr.replaceWith(0, state.doc.content.size, blocks).scrollIntoView());
  else insertBlocks(blocks)(state, dispatch);
}
