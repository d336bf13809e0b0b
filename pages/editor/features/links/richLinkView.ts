import type { Node as PMNode } from 'prosemirror-model';
import { el } from '../../core/dom';

export function richLinkView({ attrs: { href, title } }: PMNode) {
  const host = /^\w+:\/\/(?:www\.)?([^/?#]+)/.exec(href)?.[1] ?? href;
  const dom = el(
    'span',
    { className: 'richlink' },
    el('span', { className: 'name' }, title || href),
    el('span', { className: 'details' }, host),
  );
  dom.dataset.href = href;
  return { dom };
}
