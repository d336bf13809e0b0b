/*
 * Finds out whether a contact card is selected and, if the selection starts in a clip, the source
 * of the innermost one.
 */
import { parseStyle } from '../../../../qdml';
import type { Selected } from '../../core/selected';
import type { EditorContext } from '../../protocol';
import { isClip } from './clips';

export function objectContext({ $from, node }: Selected) {
  const context: Pick<EditorContext, 'contact' | 'foreigncontent'> = {};
  if (node?.attrs.kind === 'contact') context.contact = {};
  for (let depth = $from.depth; depth > 0; depth--)
    if (isClip($from.node(depth))) {
      const style = Object.fromEntries(parseStyle($from.node(depth).attrs.style));
      // Removes one single quote at either end: 'News' becomes News. Missing and empty values both
      // give undefined.
      const marker = (name: string) => style[name]?.replace(/^'|'$/g, '') || undefined;
      context.foreigncontent = {
        url: marker('--qd-clipped-source-url'),
        title: marker('--qd-clipped-source-title'),
      };
      break;
    }
  return { context };
}
