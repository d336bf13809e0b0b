import type { NodeSpec } from 'prosemirror-model';
import { kept } from '../../core/specs';

export const codeNodes = {
  /** `form`: "pre" or "qd", which is a marked `div` with one `div` for each line. */
  code: {
    content: 'text*',
    marks: '',
    group: 'block',
    code: true,
    defining: true,
    attrs: { form: { default: 'qd' }, ...kept },
    parseDOM: [{ tag: 'pre', preserveWhitespace: 'full' }],
    toDOM: () => ['pre', { spellcheck: 'false', autocapitalize: 'off' }, ['code', 0]],
  },
} satisfies Record<string, NodeSpec>;
