import type { NodeSpec } from 'prosemirror-model';

export const objectNodes = {
  /** A block that the page draws and never changes: `source` is its markup. */
  locked: {
    group: 'block',
    atom: true,
    attrs: { source: { default: '' }, kind: { default: 'other' } },
    toDOM: () => ['div'],
  },

  locked_inline: {
    inline: true,
    group: 'inline',
    atom: true,
    attrs: { source: { default: '' } },
    toDOM: () => ['span'],
  },
} satisfies Record<string, NodeSpec>;
