/**
 * Notes as sanitized pages for browsers. Anybody may have written them, so only the markup that is named here remains, with no
 * attributes but the spans of cells and the first number of a list. Whatever runs the other way than the first letters of the
 * note says so, since bullets and boxes would be on the wrong side.
 */
import { directionOf } from '../../core/direction';
import {
  decodeEntities,
  getAttribute,
  isBlockName,
  isImage,
  parseQdml,
  type QdmlElement,
  type QdmlNode,
  qdmlToPlainText,
} from '../../qdml';
import type { ResourceRecord } from '../library';
import { type Html, html } from './html';

const KEPT = new Set(
  (
    'b strong i em u ins s strike del sub sup small code pre blockquote br hr h1 h2 h3 h4 h5 h6 ul ol li ' +
    'thead tbody tfoot tr td th'
  ).split(' '),
);
const VOID = new Set(['br', 'hr']);
/** Not for readers: encrypted text, the notice that stands for tasks, and parts of contact cards. */
const SILENT = new Set(['style', 'script', 'title', 'qd-crypt']);
const HIDDEN = /--qd-task-group|display:\s*none/;

/** Without spans, the values in the next cells would stand below the wrong heads. */
const spans = ['colspan', 'rowspan'];
const NUMBERS = new Map([
  ['td', spans],
  ['th', spans],
  ['ol', ['start']],
]);
const numbersOf = (element: string, attributes: string): Html[] =>
  (NUMBERS.get(element) ?? [])
    .map((name) => [name, Number(getAttribute(attributes, name))] as const)
    .flatMap(([name, number]) => (number > 1 ? html` ${name}="${number}"` : []));

/** The first letter of a block comes sooner. */
const LONGEST_BEGINNING = 200;

export interface Surroundings {
  /** The files that the text may show. */
  resources: readonly ResourceRecord[];
  /** The address below which they are, by their hashes. */
  files: string;
  /** An address that may stand on the page, or nothing. */
  link(address: string): string | null;
}

export function noteHtml(qdml: string, { resources, files, link }: Surroundings): Html {
  const byHash = new Map(resources.map((resource) => [resource.hash, resource]));
  const media = (hash: string): Html => {
    const file = byHash.get(hash);
    if (!file) return html``;
    const { mime, width, height, attributes } = file;
    const address = `${files}/${hash}`;
    const name = attributes.fileName || mime;
    if (!isImage(mime)) return html`<a href="${address}" download="${name}">${name}</a>`;
    const size = Boolean(width && height) && html` width="${width}" height="${height}"`;
    return html`<img src="${address}" alt="${name}"${size}>`;
  };
  const direction = (start?: number, end?: number) =>
    directionOf(qdmlToPlainText(qdml.slice(start, end), LONGEST_BEGINNING));
  const usual = direction();
  /** `isWithin` a block that has its direction. */
  const element = ({ name, attributes, children, start, end }: QdmlElement, isWithin: boolean): Html => {
    if (SILENT.has(name) || HIDDEN.test(attributes)) return html``;
    if (name === 'qd-media') return media(getAttribute(attributes, 'hash') ?? '');
    if (name === 'qd-todo')
      return html`<input type="checkbox" disabled${getAttribute(attributes, 'checked') === 'true' && ' checked'}>`;
    if (VOID.has(name)) return html`<${name}>`;
    const isBlock = isBlockName(name);
    const holdsBlocks = children.some((child) => child.kind === 'element' && isBlockName(child.name));
    const isTurned = !isWithin && isBlock && (KEPT.has(name) || name === 'table' || !holdsBlocks);
    const own = isTurned ? direction(start, end) : undefined;
    const dir = own && own !== usual && html` dir="${own}"`;
    const inner = write(children, isWithin || isTurned);
    if (name === 'table') return html`<div class="table"${dir}><table>${inner}</table></div>`;
    if (KEPT.has(name)) return html`<${name}${dir}${numbersOf(name, attributes)}>${inner}</${name}>`;
    if (name === 'a') {
      const address = link(getAttribute(attributes, 'href') ?? '');
      return address === null ? inner : html`<a href="${address}">${inner}</a>`;
    }
    if (attributes.includes('--qd-codeblock')) return html`<div class="code">${inner}</div>`;
    if (!isBlock) return inner;
    return holdsBlocks ? html`<div>${inner}</div>` : html`<p${dir}>${inner}</p>`;
  };
  const write = (nodes: readonly QdmlNode[], isWithin = false): Html =>
    html`${nodes.map((node) => {
      if (node.kind === 'element') return element(node, isWithin);
      if (node.kind === 'text') return decodeEntities(node.raw);
      return node.kind === 'cdata' && node.raw.slice(9, -3);
    })}`;
  return write(parseQdml(qdml).children);
}
