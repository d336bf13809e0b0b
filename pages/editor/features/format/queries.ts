/*
 * Answers what formatting the selection has. Each query reads the paragraph values of the editor's
 * context anew, so an answer follows the selection. Without a paragraph they read from an empty
 * object. The palette doesn't depend on the selection.
 */
import { normalColor } from '../../core/colors';
import { memberOf, single } from '../../core/queries';
import type { Editor } from '../../editor';
import { CommonEditorListStyle, CommonEditorStyleJustify } from '../../protocol';
import { textColors } from './palettes';

export function formatQueries(editor: Editor) {
  const value = () => editor.context().context.paragraph?.value ?? {};
  return {
    highlight: () => single(value().highlight),
    heading: () => single(value().heading),
    fontfamily: () => single(value().fontfamily),
    justifycenter: () => memberOf(CommonEditorStyleJustify, value().justifycenter),
    insertorderedlist: () => memberOf(CommonEditorListStyle, value().insertunorderedlist),
    forecolorpalette: () => JSON.stringify(textColors.map(normalColor)),
  };
}
