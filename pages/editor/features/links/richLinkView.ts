import type { NodeViewConstructor } from 'prosemirror-view';
import { el } from '../../core/dom';
import { type DriveFiles, driveIDOf } from './driveFiles';

export const richLinkView =
  (drive: DriveFiles): NodeViewConstructor =>
  ({ attrs: { href, title } }) => {
    const host = /^\w+:\/\/(?:www\.)?([^/?#]+)/.exec(href)?.[1] ?? href;
    const name = el('span', { className: 'name' }, title || href);
    const dom = el('span', { className: 'richlink' }, name, el('span', { className: 'details' }, host));
    dom.dataset.href = href;
    const id = driveIDOf(href);
    // A name that somebody has given stays.
    if (id && (!title || title === href))
      drive.name(id, (label) => {
        name.textContent = label;
      });
    return { dom };
  };
