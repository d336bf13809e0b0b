import { deleteSelection } from 'prosemirror-commands';
import { countText, escapeText, QDMLUtil } from '../../../../qdml';
import { insertBlocks } from '../../core/blocks';
import type { Editor } from '../../core/editor';
import { N } from '../../core/schema';
import type { PageFunctions } from '../../protocol';
import { removeClip } from '../objects/clips';

export const textFunctions = (editor: Editor) =>
  ({
    setContent(content, format, list = [], focus = false) {
      const top = scrollY;
      const caret = editor.view.hasFocus() && editor.view.state.selection.head;
      editor.resources.update(list);
      editor.sendTasks();
      editor.load(format === 'plain' ? QDMLUtil.plainTextQdmlWithLines(escapeText(content)) : content);
      // Somebody may have touched the text just as the app sent the new one.
      if (caret !== false) editor.placeCaret(caret);
      scrollTo(0, top);
      if (focus) editor.focus('notebody');
    },
    snapshot: () => editor.snapshot(),
    countInfo: () => countText(editor.qdml()),
    delete: (wholeClip, from) => void editor.run(wholeClip ? removeClip : deleteSelection, 'delete', from),
    insertHorizontalRule: (from) =>
      void editor.run(insertBlocks([N.rule.create()]), 'inserthorizontalrule', from),
  }) satisfies Partial<PageFunctions>;
