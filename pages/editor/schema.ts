import { Schema } from 'prosemirror-model';
import { attachmentNodes } from './features/attachments/nodes';
import { codeNodes } from './features/code/nodes';
import { formatMarks } from './features/format/marks';
import { linkMarks, linkNodes } from './features/links/nodes';
import { listNodes } from './features/lists/nodes';
import { objectNodes } from './features/objects/nodes';
import { tableNodeSpecs } from './features/tables/nodes';
import { taskNodes } from './features/tasks/nodes';
import { textNodes } from './features/text/nodes';

/** The first block is the one that new lines are made of. */
const nodes = {
  /** `headings`: the formatting that the user has given to all headings of a kind. Null until then. */
  doc: { content: 'block+', attrs: { headings: { default: null } } },
  ...textNodes,
  ...listNodes,
  ...codeNodes,
  ...objectNodes,
  ...attachmentNodes,
  ...linkNodes,
  ...tableNodeSpecs,
  ...taskNodes,
};
/** From the outermost to the innermost. */
const marks = { ...linkMarks, ...formatMarks };

export const schema = new Schema<keyof typeof nodes, keyof typeof marks>({ nodes, marks });
export const N = schema.nodes;
export const M = schema.marks;
