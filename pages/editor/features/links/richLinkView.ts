import type { NodeViewConstructor } from 'prosemirror-view';
import { el } from '../../core/dom';
import { type DriveFiles, driveIDOf } from './driveFiles';

const setReachable = (card: HTMLElement, isReachable: boolean) => {
  if (isReachable) card.tabIndex = 0;
  else card.removeAttribute('tabindex');
};
/** While somebody reads, keys reach the cards as they do other links; while he writes, they would take the caret's focus. */
export function setReading(text: HTMLElement, isReading: boolean): void {
  for (const card of text.querySelectorAll<HTMLElement>('.richlink')) setReachable(card, isReading);
}

export const richLinkView =
  (drive: DriveFiles): NodeViewConstructor =>
  ({ attrs: { href, title } }, view) => {
    const host = /^\w+:\/\/(?:www\.)?([^/?#]+)/.exec(href)?.[1] ?? href;
    const name = el('span', { className: 'name' }, title || href);
    const dom = el('span', { className: 'richlink' }, name, el('span', { className: 'details' }, host));
    dom.dataset.href = href;
    dom.role = 'link';
    setReachable(dom, !view.editable);
    const id = driveIDOf(href);
    // A name that somebody has given stays.
    if (id && (!title || title === href))
      drive.name(id, (label) => {
        name.textContent = label;
      });
    return { dom };
  };
