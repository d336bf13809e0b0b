/*
 * Lets the page replace, read, count and delete the note's text. setContent loads a whole new
 * text, and its result tells whether it was taken; the other changes run as editor commands.
 */
import { deleteSelection } from 'prosemirror-commands';
import { countText, escapeText, QDMLUtil } from '../../../../qdml';
import { insertBlocks } from '../../core/blocks';
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { N } from '../../schema';
import { removeClip } from '../objects/clips';

export const textFunctions = (editor: Editor) =>
  ({
    setContent(content, format, list = [], focus = false, saved = Number.POSITIVE_INFINITY) {
      // Without `saved`, the limit is infinite, so no written revision can exceed it and only
      // `arrivals` may still refuse the text.
      if (editor.writtenRevision > saved || !editor.arrivals.canTakeText()) return false;
      editor.resources.update(list);
      editor.sendTasks();
      // Plain text is escaped first, so that its characters aren't read as markup.
      const qdml = format === 'plain' ? QDMLUtil.plainTextQdmlWithLines(escapeText(content)) : content;
      editor.load(qdml, true);
      if (focus) editor.focus.give('notebody');
      return true;
    },
    snapshot: () => editor.snapshot(),
    countInfo: () => countText(editor.qdml()),
    delete: (wholeClip, from) => void editor.run(wholeClip ? removeClip : deleteSelection, 'delete', from),
    insertHorizontalRule: (from) =>
      void editor.run(insertBlocks([N.rule.create()]), 'inserthorizontalrule', from),
  }) satisfies Partial<PageFunctions>;
