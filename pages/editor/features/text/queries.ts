/*
 * Answers a content query as JSON, with plain text if asked for, otherwise the note's markup.
 */
import { qdmlToPlainText } from '../../../../qdml';
import type { Editor } from '../../editor';

export const textQueries = (editor: Editor) => ({
  content({ type }: Record<string, unknown>) {
    const qdml = editor.qdml();
    return JSON.stringify({ success: true, value: type === 'plain' ? qdmlToPlainText(qdml) : qdml });
  },
});
