import { Readability } from '@mozilla/readability';
import { decodeEntities, escapeAttribute, Scanner } from '../../qdml';
import { N } from '../editor/core/schema';
import { Writer } from '../editor/core/writer';
import { blocksOfHtml, isTiny } from '../editor/features/clipboard/clipboard';
import type { ClippedFile, ClipSource } from './protocol';

/** A page with more has decorations among them. */
const MOST_PICTURES = 50;

const hashOf = (index: number) => `picture${index}`;
const mediaOf = /<qd-media\b[^>]*?\shash="picture(\d+)"[^>]*?(?:\/>|>\s*<\/qd-media>)/g;

/** More take a phone many seconds. */
const MOST_ELEMENTS = 300_000;
/** Browsers open again in each new block what was left open of these; of equal ones no more than three. */
const FORMATS = new Set('b big code em font i s small strike strong tt u'.split(' '));
/**
 * The page is built in the thread that draws the app, and a stranger has written it: twelve kilobytes may become half a
 * million elements. Throws before such a page is built.
 */
function checkSize(html: string): void {
  const scanner = new Scanner(html);
  const open = new Map<string, string[]>();
  let formats = 0;
  let elements = 0;
  while (scanner.next() && elements <= MOST_ELEMENTS) {
    const { kind, name, attributes } = scanner;
    if (kind === 'open') elements += FORMATS.has(name) ? 1 : 1 + formats;
    if (!FORMATS.has(name) || (kind !== 'open' && kind !== 'close')) continue;
    const own = open.get(name) ?? [];
    open.set(name, own);
    if (kind === 'close') {
      if (own.pop() !== undefined) formats--;
    } else if (own.at(-3) !== attributes || own.at(-1) !== attributes) {
      own.push(attributes);
      formats++;
    }
  }
  if (elements > MOST_ELEMENTS) throw new Error('The page is too large');
}

/** Readers ask the document where it is from; a parsed one would say that it is ours. */
function parsePage(html: string, address: string): Document {
  const page = new DOMParser().parseFromString(html, 'text/html');
  const base = page.querySelector('base[href]')?.getAttribute('href') ?? '';
  const baseURI = URL.canParse(base, address || undefined)
    ? new URL(base, address || undefined).href
    : address;
  Object.defineProperty(page, 'baseURI', { value: baseURI || 'about:blank' });
  Object.defineProperty(page, 'documentURI', { value: address || 'about:blank' });
  return page;
}

/** Notes have no gap between their lines: what a page sets apart is separated by an empty one. */
function separateParagraphs(content: Document): void {
  const isEmpty = (element: Element | null) =>
    !element?.textContent?.trim() && !element?.querySelector('img, qd-media');
  for (const paragraph of content.querySelectorAll(':is(p, ul, ol) + p')) {
    if (isEmpty(paragraph) || isEmpty(paragraph.previousElementSibling)) continue;
    const gap = content.createElement('p');
    gap.append(content.createElement('br'));
    paragraph.before(gap);
  }
}

export interface Clip {
  title: string;
  /** Addresses of the pictures, in the order in which the markup names them. */
  pictures: string[];
  markup: string;
}

/** What there is to read on a page, as the markup of a note. Nothing of the page runs, and nothing is fetched. */
export function clipOf({ html, address, title }: Omit<ClipSource, 'source'>): Clip {
  checkSize(html);
  const page = parsePage(html, address);
  const { baseURI } = page;
  const name = page.querySelector('title')?.textContent?.trim();
  const whole = page.body.innerHTML;
  // It takes the page apart.
  const article = address ? new Readability(page).parse() : null;
  const content = new DOMParser().parseFromString(article?.content || whole, 'text/html');
  const pictures: string[] = [];
  for (const picture of content.querySelectorAll('img')) {
    const source = picture.getAttribute('src') ?? '';
    const url = URL.canParse(source, baseURI) ? new URL(source, baseURI).href : '';
    if (!/^https?:/.test(url) || isTiny(picture)) continue;
    let index = pictures.indexOf(url);
    if (index < 0 && pictures.length < MOST_PICTURES) index = pictures.push(url) - 1;
    if (index < 0) continue;
    const media = content.createElement('qd-media');
    media.setAttribute('hash', hashOf(index));
    media.setAttribute('type', 'image/png');
    picture.replaceWith(media);
  }
  for (const picture of content.querySelectorAll('img')) picture.remove();
  for (const link of content.querySelectorAll('a[href]')) {
    const href = link.getAttribute('href')!;
    if (URL.canParse(href, baseURI)) link.setAttribute('href', new URL(href, baseURI).href);
  }
  separateParagraphs(content);
  const blocks = blocksOfHtml(content.body.innerHTML, (hash) => hash.startsWith('picture'));
  const writer = new Writer(({ attrs }) => ({ hash: attrs.hash, type: attrs.type }));
  const markup = writer.blocks(N.section.create(null, blocks));
  if (!decodeEntities(markup.replace(/<(?!qd-media)[^>]*>/g, '')).trim()) throw new Error('Nothing to read');
  return { title: name || article?.title || title, pictures, markup };
}

/** The markup with the files that have come; the places of all others are gone. */
export const withFiles = (markup: string, files: readonly (ClippedFile | null | undefined)[]): string =>
  markup.replace(mediaOf, (_, index: string) => {
    const file = files[Number(index)];
    return file
      ? `<qd-media hash="${escapeAttribute(file.hash)}" type="${escapeAttribute(file.mime)}"/>`
      : '';
  });

/** Marks what comes from a page. Its address and title may not end the text in which they stand. */
export function clipped(markup: string, address: string, title: string): string {
  const source = address.replace(/['"\\]/g, (letter) => `%${letter.charCodeAt(0).toString(16)}`);
  const name = title.replace(/['"\\]/g, '');
  const style = `--qd-clipped-content:fullPage;--qd-clipped-source-url:'${source}';--qd-clipped-source-title:'${name}';`;
  return `<div style="${escapeAttribute(style)}">${markup}</div>`;
}
