/*
 * Reports an empty `codeblock` entry if the selection starts in code.
 */
import type { Selected } from '../../core/selected';
import { N } from '../../schema';

export const codeContext = ({ $from }: Selected) => ({
  context: $from.parent.type === N.code ? { codeblock: {} } : {},
});
