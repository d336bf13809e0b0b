import { N } from '../../core/schema';
import type { Selected } from '../../core/selected';

export const codeContext = ({ $from }: Selected) => ({
  context: $from.parent.type === N.code ? { codeblock: {} } : {},
});
