/*
 * Describes the link or link card at the selection, and whether it can be made or converted. A
 * link counts only if it reaches the selection's end, and one whose text has a line break can't
 * become a card.
 */
import type { Selected } from '../../core/selected';
import { M, N } from '../../schema';
import { linkAt } from './commands';

export function linkContext({ state, $from, node, edit, inText, richlinks }: Selected) {
  const around = !node || M.link.isInSet(node.marks) ? linkAt($from) : null;
  const link = around && around.to >= state.selection.to ? around : undefined;
  return {
    context: {
      ...(link && { link: { text: link.text, href: link.href } }),
      ...(node?.type === N.richlink && { richlink: { href: node.attrs.href as string } }),
    },
    enabled: { createlink: inText, convertlink: edit && richlinks && !!link && !link.text.includes('\n') },
  };
}
