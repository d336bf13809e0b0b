/*
 * Adds an inline atom for link cards to the schema, and a mark for ordinary links that doesn't
 * spread to text typed at its end.
 */
import type { MarkSpec, NodeSpec } from 'prosemirror-model';
import { completeAddress, isSafeAddress } from '../../../../core/urls';
import { kept } from '../../core/specs';

export const linkNodes = {
  /** A link drawn as a card. */
  richlink: {
    inline: true,
    group: 'inline',
    atom: true,
    attrs: { href: {}, title: { default: '' }, ...kept },
    toDOM: () => ['span'],
  },
} satisfies Record<string, NodeSpec>;

export const linkMarks = {
  link: {
    attrs: { href: {}, rest: { default: '' } },
    inclusive: false,
    toDOM({ attrs }) {
      const href = completeAddress(attrs.href);
      // An address that fails the check leaves the text without an href.
      return ['a', isSafeAddress(href) ? { href, rel: 'noreferrer', draggable: 'false' } : {}, 0];
    },
  },
} satisfies Record<string, MarkSpec>;
