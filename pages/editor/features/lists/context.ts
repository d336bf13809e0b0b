/*
 * Tells which list commands apply: each needs text, and outdent also a list or an indented line.
 */
import type { Selected } from '../../core/selected';
import { listDepth } from './commands';

export const listContext = ({ $from, inText }: Selected) => ({
  enabled: {
    indent: inText,
    outdent: inText && (listDepth($from) > 0 || $from.parent.attrs.indent > 0),
    insertorderedlist: inText,
    insertunorderedlist: inText,
    inserttodolist: inText,
  },
});
