import type { Editor } from '../../core/editor';
import { eachMedia } from './media';

export const attachmentQueries = (editor: Editor) => ({
  resources() {
    const all: unknown[] = [];
    eachMedia(editor.view.state.doc, (node) => all.push(editor.resourceOf(node)));
    return JSON.stringify(all);
  },
  resourceviewas({ reference }: Record<string, unknown>) {
    const media = { hash: '', reference: String(reference), type: '', style: '', rest: '' };
    const { mime = '', viewAs } = editor.resources.find(media);
    const options = mime.startsWith('image/') ? ['image', 'attachment'] : ['attachment'];
    return JSON.stringify({ current: viewAs ?? options[0], options });
  },
});
