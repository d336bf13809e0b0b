import { deleteSelection } from 'prosemirror-commands';
import { escapeText, QDMLUtil, qdmlToPlainText } from '../../../../qdml';
import { insertBlocks } from '../../core/blocks';
import type { Editor } from '../../core/editor';
import { N } from '../../core/schema';
import type { PageFunctions } from '../../protocol';

export const textFunctions = (editor: Editor) =>
  ({
    setContent(content, format, list = [], focus = false) {
      const top = scrollY;
      editor.resources.update(list);
      editor.sendTasks();
      editor.load(format === 'plain' ? QDMLUtil.plainTextQdmlWithLines(escapeText(content)) : content);
      scrollTo(0, top);
      if (focus) editor.focus('notebody');
    },
    snapshot: () => editor.snapshot(),
    countInfo() {
      const text = qdmlToPlainText(editor.qdml());
      const words = text.match(
        /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]|[\p{L}\p{N}][\p{L}\p{N}\p{M}'’-]*/gu,
      );
      return { words: words?.length ?? 0, charsWithSpaces: [...text.replaceAll('\n', '')].length };
    },
    delete: (_flag, from) => void editor.run(deleteSelection, 'delete', from),
    insertHorizontalRule: (from) =>
      void editor.run(insertBlocks([N.rule.create()]), 'inserthorizontalrule', from),
  }) satisfies Partial<PageFunctions>;
