/*
 * Draws the stored source of a locked node as page elements, while the document keeps only that
 * source. The constructor parses it and walks the tree through `append` and `element`, which call
 * each other for nested content. Contact cards take another path: their own styles are left out,
 * empty parts are hidden and the remaining parts are marked for the page's design. Drawings made
 * on the way are collected, so that `destroy` can end them.
 */
import type { Node as PMNode } from 'prosemirror-model';
import type { NodeView } from 'prosemirror-view';
import { isSafeAddress } from '../../../../core/urls';
import { limitAccents } from '../../../../core/words';
import {
  decodeEntities,
  getAttribute,
  parseAttributes,
  parseQdml,
  parseStyle,
  type QdmlElement,
  type QdmlNode,
} from '../../../../qdml';
import { safeStyle } from '../../core/colors';
import { el } from '../../core/dom';
import { icon } from '../../core/icons';
import { namedAs } from '../../core/names';
import { Drawing, type Resources } from '../attachments/Resources';

const drawn = new Set(
  (
    'div p span b strong i em u s strike del sub sup small big code pre blockquote h1 h2 h3 h4 h5 h6 ul ol li dl dt ' +
    'dd table thead tbody tfoot tr td th caption br hr details summary figure figcaption section article'
  ).split(' '),
);

/**
 * These are left out with everything in them, whereas other unknown elements become a span that
 * still shows its content.
 */
const dropped = new Set('script style title head template object embed applet iframe svg math'.split(' '));

/** Turns phone numbers into links, since cards contain them as plain text. */
function makeCallable(line: HTMLElement): void {
  const value = line.querySelector('[data-part=value]');
  const number = value?.textContent?.replace(/[^\d+]/g, '');
  // Nothing happens without a value part or a number in it, or if the value contains a link
  // already.
  if (!value || !number || value.querySelector('a')) return;
  value.replaceChildren(el('a', { href: `tel:${number}` }, ...value.childNodes));
}

/** Draws markup that the editor doesn't change. Only harmless elements and styles become part of the page. */
export class LockedView implements NodeView {
  readonly dom: HTMLElement;
  private readonly resources: Resources;
  private readonly drawings: Drawing[] = [];
  /** The page has its own design for the parts of contact cards. */
  private readonly isContact: boolean;

  constructor(node: PMNode, resources: Resources) {
    // `resources` and `isContact` must be set before the drawing at the end, which reads both.
    this.resources = resources;
    const { source, kind } = node.attrs;
    this.isContact = kind === 'contact';
    this.dom = el(node.isInline ? 'span' : 'div', { className: `locked ${kind ?? ''}` });
    const name = kind === 'contact' ? 'contact' : kind === 'task' && 'tasks';
    if (name) for (const [key, value] of Object.entries(namedAs(name))) this.dom.setAttribute(key, value);
    // Comments are invisible.
    if (source.startsWith('<!--')) this.dom.hidden = true;
    else this.append(this.dom, parseQdml(source).children);
  }

  private append(parent: HTMLElement, nodes: readonly QdmlNode[]): void {
    // Contact cards keep their line breaks and only shrink other white space. Elsewhere, a run of
    // spaces and line breaks becomes one space.
    for (const node of nodes)
      if (node.kind === 'text')
        parent.append(
          limitAccents(decodeEntities(node.raw)).replace(this.isContact ? /[^\S\n]+/g : /\s+/g, ' '),
        );
      else if (node.kind === 'element') this.element(parent, node);
  }

  private element(parent: HTMLElement, element: QdmlElement): void {
    const { name, attributes, children } = element;
    if (dropped.has(name)) return;
    const ownStyle = getAttribute(attributes, 'style') ?? '';
    const style = this.isContact ? '' : safeStyle(ownStyle);
    if (name === 'qd-crypt') {
      parent.append(
        el('span', { className: 'crypt' }, icon('lock'), this.resources.texts.encrypted ?? 'Encrypted text'),
      );
    } else if (name === 'qd-media') {
      const all = Object.fromEntries(parseAttributes(attributes));
      const drawing = new Drawing(this.resources, {
        hash: all.hash ?? '',
        type: all.type ?? '',
        ...(this.isContact ? { style: '', rest: '' } : { style: ownStyle, rest: attributes }),
      });
      // Listed even if the part around it is left out later, so that it is still destroyed.
      this.drawings.push(drawing);
      parent.append(drawing.dom);
    } else if (name === 'qd-todo') {
      const box = el('span', { className: 'box', role: 'checkbox', ariaDisabled: 'true' });
      box.ariaChecked = String(getAttribute(attributes, 'checked') === 'true');
      // The box has no text of its own, so the element around it gives it a name.
      box.ariaLabelledByElements = [parent];
      parent.append(box);
    } else if (name === 'a') {
      const href = getAttribute(attributes, 'href') ?? '';
      // An address that is refused leaves a link without `href`, which shows its text but leads
      // nowhere.
      const link = el('a', isSafeAddress(href) ? { href, rel: 'noreferrer' } : {});
      link.style.cssText = style;
      this.append(link, children);
      parent.append(link);
    } else {
      const child = document.createElement(drawn.has(name) ? name : 'span');
      child.style.cssText = style;
      for (const span of ['colspan', 'rowspan']) {
        // A missing value gives 0 or NaN, and both fail the test below, as does 1, the default.
        const value = Number(getAttribute(attributes, span));
        if (value > 1 && value < 1000) child.setAttribute(span, String(value));
      }
      this.append(child, children);
      // Comes after the children, since an element counts as empty by its drawn content. A line
      // break has none and would vanish, so it is exempt.
      if (this.isContact && name !== 'br') {
        const declarations = Object.fromEntries(parseStyle(ownStyle));
        // Hide empty parts.
        if (declarations.display === 'none' || !(child.textContent?.trim() || child.querySelector('.media')))
          return;
        const part = declarations['x-quilldex'] ?? '';
        child.dataset.part = part;
        // Inner parts are marked before outer ones, so the value that this looks for has its
        // `data-part` by now.
        if (part === 'phone') makeCallable(child);
      }
      parent.append(child);
    }
  }

  selectNode(): void {
    this.dom.classList.add('selected');
  }

  deselectNode(): void {
    this.dom.classList.remove('selected');
  }

  /**
   * Changes to these elements must not be read back into the document.
   */
  ignoreMutation(): boolean {
    return true;
  }

  destroy(): void {
    for (const drawing of this.drawings) drawing.destroy();
  }
}
