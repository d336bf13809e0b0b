import { Readability } from '@mozilla/readability';
import { decodeEntities, escapeAttribute, escapeText, Scanner } from '../../qdml';
import { Writer } from '../editor/core/writer';
import { blocksOfHtml, isTiny } from '../editor/features/clipboard/clipboard';
import { N } from '../editor/schema';
import type { ClippedFile, ClipSource } from './protocol';

/** If a page has more pictures, most of them are decorations. */
const MOST_PICTURES = 50;

const hashOf = (index: number) => `picture${index}`;
const mediaOf = /<qd-media\b[^>]*?\shash="picture(\d+)"[^>]*?(?:\/>|>\s*<\/qd-media>)/g;

/** A page with more elements would keep a phone busy for many seconds. */
const MOST_ELEMENTS = 300_000;
/** If these elements aren't closed, browsers open them again in each new block: at most three that are equal. */
const FORMATS = new Set('b big code em font i s small strike strong tt u'.split(' '));
/**
 * Throws if the page would get too large. It is built in the thread that draws the app, and twelve kilobytes from a stranger
 * may become half a million elements.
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

/** `Readability` asks the document for its address. A parsed document would name ours. */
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

/** Notes have no gaps between their lines, so paragraphs are separated by empty lines. */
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

/**
 * Notes have no formulas, so one becomes the words from which it was made. Its drawing is often a picture that can't be had,
 * or letters that `Readability` takes for hidden ones.
 */
function spellFormulas(page: Document, isShared: boolean): void {
  for (const formula of page.querySelectorAll('math')) {
    const own = formula.parentElement!;
    // Of a formula and its drawing beside it, `Readability` leaves one. Shared markup has both.
    if (isShared && own.parentElement?.matches('span, mjx-container'))
      for (const beside of [own.previousElementSibling, own.nextElementSibling])
        if (beside?.matches('[aria-hidden="true"]')) beside.remove();
    const source = formula.querySelector('annotation[encoding="application/x-tex"]')?.textContent;
    formula.replaceWith((source || formula.getAttribute('alttext') || formula.textContent || '').trim());
  }
}

/** Many pages draw each emoji as a picture, and describe it by the emoji itself. */
const EMOJI = /^[\p{Extended_Pictographic}\p{Regional_Indicator}][^\p{L}\p{N}\s]*$/u;
/** Shorter ones hold the place of a picture that a script would load. */
const PICTURE_WITHIN = /^data:image\/(?!svg)[\w.+-]+;base64,.{400}/i;
/** The address of a picture; empty if it has none that can be had. Some are only named among several sizes. */
function addressOf(picture: Element, baseURI: string): string {
  const size = picture.getAttribute('srcset')?.trim().split(/,?\s+/)[0];
  const addresses = [picture.getAttribute('src'), size].flatMap((source) =>
    source && URL.canParse(source, baseURI) ? new URL(source, baseURI).href : [],
  );
  const find = (kind: RegExp) => addresses.find((address) => kind.test(address));
  return find(/^https?:/) ?? find(PICTURE_WITHIN) ?? '';
}

export interface Clip {
  title: string;
  /** Addresses of the pictures, in the order in which the markup names them. */
  pictures: string[];
  /** What the page says of each picture. */
  descriptions: string[];
  markup: string;
}

/** The readable part of a page, as the markup of a note. Nothing of the page runs, and nothing is fetched. */
export function clipOf({ html, address, title }: Omit<ClipSource, 'source'>): Clip {
  checkSize(html);
  const page = parsePage(html, address);
  const { baseURI } = page;
  const name = page.querySelector('title')?.textContent?.trim();
  spellFormulas(page, !address);
  const whole = page.body.innerHTML;
  // `Readability` changes the page.
  const article = address ? new Readability(page).parse() : null;
  const content = new DOMParser().parseFromString(article?.content || whole, 'text/html');
  const pictures: string[] = [];
  const descriptions: string[] = [];
  for (const picture of content.querySelectorAll('img')) {
    const url = addressOf(picture, baseURI);
    if (!url || isTiny(picture) || EMOJI.test(picture.alt)) continue;
    let index = pictures.indexOf(url);
    if (index < 0 && pictures.length < MOST_PICTURES) index = pictures.push(url) - 1;
    if (index < 0) continue;
    descriptions[index] ||= picture.alt.trim();
    const media = content.createElement('qd-media');
    media.setAttribute('hash', hashOf(index));
    media.setAttribute('type', 'image/png');
    picture.replaceWith(media);
  }
  for (const picture of content.querySelectorAll('img'))
    if (picture.alt.trim()) picture.removeAttribute('src');
    else picture.remove();
  // Of frames, `Readability` leaves only those with videos.
  for (const video of article ? content.querySelectorAll('iframe[src]') : []) {
    const link = content.createElement('a');
    link.setAttribute('href', video.getAttribute('src')!);
    link.textContent = video.getAttribute('title') || link.getAttribute('href');
    video.replaceWith(link);
  }
  for (const link of content.querySelectorAll('a[href]')) {
    const href = link.getAttribute('href')!;
    if (URL.canParse(href, baseURI)) link.setAttribute('href', new URL(href, baseURI).href);
  }
  separateParagraphs(content);
  const blocks = blocksOfHtml(content.body.innerHTML, (hash) => hash.startsWith('picture'));
  const writer = new Writer(({ attrs }) => ({ hash: attrs.hash, type: attrs.type }));
  const markup = writer.blocks(N.section.create(null, blocks));
  if (!decodeEntities(markup.replace(/<(?!qd-media)[^>]*>/g, '')).trim()) throw new Error('Nothing to read');
  return { title: name || article?.title || title, pictures, descriptions, markup };
}

/** Puts the files that have arrived into the markup, and the descriptions of all others. */
export const withFiles = (
  { markup, descriptions }: Pick<Clip, 'markup' | 'descriptions'>,
  files: readonly (ClippedFile | null | undefined)[],
): string =>
  markup.replace(mediaOf, (_, index: string) => {
    const file = files[Number(index)];
    return file
      ? `<qd-media hash="${escapeAttribute(file.hash)}" type="${escapeAttribute(file.mime)}"/>`
      : escapeText(descriptions[Number(index)] ?? '');
  });

/**
 * Marks markup as taken from a page. Quotes in the address and title are removed, since they would end the style's value.
 */
export function clipped(markup: string, address: string, title: string): string {
  const source = address.replace(/['"\\]/g, (letter) => `%${letter.charCodeAt(0).toString(16)}`);
  const name = title.replace(/['"\\]/g, '');
  const style = `--qd-clipped-content:fullPage;--qd-clipped-source-url:'${source}';--qd-clipped-source-title:'${name}';`;
  return `<div style="${escapeAttribute(style)}">${markup}</div>`;
}
