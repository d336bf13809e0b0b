import { deleteSelection } from 'prosemirror-commands';
import type { Node as PMNode } from 'prosemirror-model';
import { countText, escapeText, QDMLUtil } from '../../../../qdml';
import { insertBlocks } from '../../core/blocks';
import type { Editor } from '../../core/editor';
import { N } from '../../core/schema';
import type { PageFunctions } from '../../protocol';
import { removeClip } from '../objects/clips';

/** Where a place of the old text is in the new one: behind a change, it moves along with what follows it. */
function placeIn(old: PMNode, now: PMNode, place: number): number {
  const start = old.content.findDiffStart(now.content);
  const end = old.content.findDiffEnd(now.content);
  return start === null || !end || place <= start ? place : Math.max(start, place + end.b - end.a);
}

export const textFunctions = (editor: Editor) =>
  ({
    setContent(content, format, list = [], focus = false, saved = Number.POSITIVE_INFINITY) {
      if (editor.writtenRevision > saved || !editor.arrivals.canTakeText()) return false;
      const top = scrollY;
      const { doc, selection } = editor.view.state;
      const hadText = editor.isEditable;
      editor.resources.update(list);
      editor.sendTasks();
      const qdml = format === 'plain' ? QDMLUtil.plainTextQdmlWithLines(escapeText(content)) : content;
      editor.load(qdml, true);
      // The user may have touched the text just as the app sent the new one, or come back to it from a dialog.
      if (hadText) editor.placeCaret(placeIn(doc, editor.view.state.doc, selection.head));
      scrollTo(0, top);
      if (focus) editor.focus('notebody');
      return true;
    },
    snapshot: () => editor.snapshot(),
    countInfo: () => countText(editor.qdml()),
    delete: (wholeClip, from) => void editor.run(wholeClip ? removeClip : deleteSelection, 'delete', from),
    insertHorizontalRule: (from) =>
      void editor.run(insertBlocks([N.rule.create()]), 'inserthorizontalrule', from),
  }) satisfies Partial<PageFunctions>;
