import type { SharedThing } from '../../../host/types';
import { escapeAttribute, escapeText } from '../../../qdml';
import { getUrlHost, sanitizeNoteLabel } from '../../data';
import { textsOf } from '../../i18n';

const text = textsOf('ShareExtension');

const address = String.raw`https?:\/\/[\w-]*\.[\w.~:/?#[\]!$&'()*+,;=%@-]+`;
const wholeAddress = new RegExp(`^${address}$`, 'i');
const addresses = /(https?:\/\/[^\s<>"]*[^\s<>".,;:!?)\]'])/gi;

/** The page that was shared, with what was said of it before or after the address. */
function pageIn(words: string): { url: string; title: string } | null {
  const line = words.replace(/\r\n|[\r\n]/g, ' ').trim();
  const [first, last] = [line.indexOf(' '), line.lastIndexOf(' ')];
  const url = [line, line.slice(last + 1), first < 0 ? line : line.slice(0, first)].find((part) =>
    wholeAddress.test(part),
  );
  return url ? { url, title: line.replace(url, '').trim() } : null;
}

const withLinks = (line: string) =>
  line
    .split(addresses)
    .map((part, i) =>
      i % 2 ? `<a href="${escapeAttribute(part)}">${escapeText(part)}</a>` : escapeText(part),
    )
    .join('');

/** Text of which all is markup that browsers know. What only speaks of markup is read as it is. */
function isHTMLContent(words: string): boolean {
  const name = /^<(!doctype html|[a-z][a-z\d]*)\b[^<>]*>[\s\S]*>$/i.exec(words.trim())?.[1];
  // Any page may share, so nothing is built of its words here.
  return (
    name !== undefined &&
    (name.startsWith('!') || !(document.createElement(name) instanceof HTMLUnknownElement))
  );
}

export interface SharedContent {
  title: string;
  markup: string;
  /** What is to be clipped: the page at an address, or markup that was shared itself. */
  clip?: { type: 'url' | 'html'; src: string };
  /** Of the page, if it is one. */
  url?: string;
  /** The title didn’t come with the page. */
  isUntitled?: boolean;
}

/** What a note says of what was shared; its files come after that. */
export function contentOf({ title, text: words, url, files }: SharedThing): SharedContent {
  const lines = words.includes(url) ? words : [words, url].filter(Boolean).join('\n');
  const isHTML = !files.length && isHTMLContent(words);
  const page = isHTML ? null : pageIn(lines);
  const [file] = files;
  const proposed =
    files.length > 1
      ? text('defaultMultipleMediaTitle')
      : file
        ? file.name
        : title || (page ? page.title || getUrlHost(page.url) : text('defaultTextTitle'));
  return {
    title: sanitizeNoteLabel(proposed, text('defaultSharedNoteTitle')),
    markup: lines.trim()
      ? lines
          .trim()
          .split(/\r\n|[\r\n]/)
          .map((line) => `<div>${withLinks(line) || '<br/>'}</div>`)
          .join('')
      : '',
    ...(page && { url: page.url }),
    ...(page && !files.length && { clip: { type: 'url', src: page.url } }),
    ...(isHTML && { clip: { type: 'html', src: words } }),
    ...(page && !file && !title && !page.title && { isUntitled: true }),
  };
}
