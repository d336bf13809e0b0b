/*
 * Answers queries about the attachments in the current document, each as a JSON string.
 */
import { isImage } from '../../../../qdml';
import type { Editor } from '../../editor';
import type { CommonEditorResource, ResourceViewAs, ResourceViewAsOptions } from '../../protocol';
import { eachMedia, referenceOf } from './media';

export const attachmentQueries = (editor: Editor) => ({
  resources() {
    const all: unknown[] = [];
    eachMedia(editor.view.state.doc, (node) => all.push(editor.resourceOf(node)));
    return JSON.stringify(all);
  },
  resourceviewas({ reference }: Record<string, unknown>) {
    let found: CommonEditorResource = {};
    // If several nodes share the reference, the last one counts.
    eachMedia(editor.view.state.doc, (node) => {
      if (referenceOf(node) === reference) found = editor.resourceOf(node);
    });
    // The first option is also the default: an image without a `viewAs` of its own is reported as
    // 'image', another file as 'attachment'.
    const options: ResourceViewAs[] = isImage(found.mime) ? ['image', 'attachment'] : ['attachment'];
    return JSON.stringify({ current: found.viewAs ?? options[0]!, options } satisfies ResourceViewAsOptions);
  },
});
