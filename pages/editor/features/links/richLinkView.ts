/*
 * Draws link cards and sets whether Tab can reach them. A card whose address has no Drive id, or
 * whose title was chosen, is drawn once from its attributes. Any other card follows its Drive file
 * and is redrawn with what each report says, until the view is destroyed.
 */
import type { NodeViewConstructor } from 'prosemirror-view';
import { limitAccents } from '../../../../core/words';
import { el } from '../../core/dom';
import { icon } from '../../core/icons';
import type { Editor } from '../../editor';
import { type DriveFile, driveIDOf } from './driveFiles';

const setReachable = (card: HTMLElement, isReachable: boolean) => {
  if (isReachable) card.tabIndex = 0;
  else card.removeAttribute('tabindex');
};
/**
 * While the note is only read, link cards can be reached by Tab, like other links. While it is edited, they would take the
 * focus from the text.
 */
export function setReading(text: HTMLElement, isReading: boolean): void {
  for (const card of text.querySelectorAll<HTMLElement>('.richlink')) setReachable(card, isReading);
}

export const richLinkView =
  (editor: Editor): NodeViewConstructor =>
  ({ attrs: { href, title } }, view) => {
    const [, address = href, host = href] = /^\w+:\/\/(?:www\.)?(([^/?#]+).*)/.exec(href) ?? [];
    const dom = el('span', { className: 'richlink', role: 'link' });
    dom.dataset.href = href;
    setReachable(dom, !view.editable);
    const id = driveIDOf(href);
    const sign = id ? 'drive' : 'globe';
    const draw = (name: string, details: string, action: HTMLElement | '' = '') =>
      dom.replaceChildren(
        el(
          'span',
          { className: 'about' },
          el('span', { className: 'name' }, limitAccents(name)),
          el('span', { className: 'details' }, icon(sign), limitAccents(details)),
        ),
        action,
      );
    const drawFile = ({ name, isMissing, canConnect }: DriveFile) => {
      const { drive, texts } = editor;
      if (name) return draw(name, host);
      const details = isMissing ? (texts.driveFileMissing ?? 'Not found, or not shared with you') : address;
      const connect = { className: 'again', onclick: drive.connect };
      const action = canConnect ? el('button', connect, texts.connect ?? 'Connect') : '';
      draw(texts.drive ?? 'Google Drive', details, action);
    };
    // Keep a name that the user has chosen.
    if (!id || (title && title !== href)) {
      draw(title || href, host);
      return { dom };
    }
    // The card shows its address until the first report about the file.
    drawFile({ isMissing: false, canConnect: false });
    return {
      dom,
      destroy: editor.drive.follow(id, drawFile),
      // Events on the button stay out of the editor's own handling, which would otherwise take the
      // click as one on the card.
      stopEvent: ({ target }) => target instanceof Element && target.closest('button') !== null,
      ignoreMutation: () => true,
    };
  };
