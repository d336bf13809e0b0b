/*
 * Answers two table queries with strings: whether the context holds a table, and the palette as
 * JSON.
 */
import { normalColor } from '../../core/colors';
import type { Editor } from '../../editor';
import { cellColors } from './palette';

export const tableQueries = (editor: Editor) => ({
  tablealign: () => (editor.context().context.table ? 'Left' : 'null'),
  tablecellcolorpalette: () => JSON.stringify(cellColors.map(normalColor)),
});
