import type { NodeSpec } from 'prosemirror-model';
import { kept } from '../../core/specs';

export const attachmentNodes = {
  /** `reference` instead of `hash`: a placeholder of a running upload or recording. */
  media: {
    inline: true,
    group: 'inline',
    atom: true,
    draggable: true,
    attrs: { hash: { default: '' }, reference: { default: '' }, type: { default: '' }, ...kept },
    toDOM: () => ['span'],
  },
} satisfies Record<string, NodeSpec>;
