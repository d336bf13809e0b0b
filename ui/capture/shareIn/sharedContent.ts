import { completeAddress } from '../../../core/urls';
import type { SharedThing } from '../../../host/types';
import { escapeAttribute, escapeText, visibleSpaces } from '../../../qdml';
import { getUrlHost, sanitizeNoteLabel } from '../../data';
import { textsOf } from '../../i18n';

const text = textsOf('ShareExtension');

const address = String.raw`https?:\/\/[\w-]*\.[\w.~:/?#[\]!$&'()*+,;=%@-]+`;
const wholeAddress = new RegExp(`^${address}$`, 'i');
const addresses = /((?:https?:\/\/|\bwww\.)[^\s<>".,;:!?)\]'][^\s<>"]*)/gi;
/** Without the signs that end the sentence or the brackets around it. On a line of its own an address has all of its signs. */
function withoutEnd(found: string, words: string): string {
  if (words.split(/[\r\n]/).some((line) => line.trim() === found)) return found;
  const inner = found.replace(/[.,;:!?)\]'’”»…]+$/, '');
  const isBracketOpen = inner.lastIndexOf('(') > inner.lastIndexOf(')');
  return isBracketOpen && found[inner.length] === ')' ? `${inner})` : inner;
}

interface SharedPage {
  url: string;
  /** What was said of it before or after the address, as one line. */
  title: string;
  said: string;
}
function pageIn(words: string): SharedPage | null {
  const line = words.replace(/\r\n|[\r\n]/g, ' ').trim();
  const [first, last] = [line.indexOf(' '), line.lastIndexOf(' ')];
  const found = [line, line.slice(last + 1), first < 0 ? line : line.slice(0, first)].find((part) =>
    wholeAddress.test(part),
  );
  if (!found) return null;
  // A function, since the address may hold signs that mean something in a replacement.
  const without = (text: string) => text.replace(found, () => '').trim();
  return { url: withoutEnd(found, words), title: without(line), said: without(words) };
}

function withLinks(line: string): string {
  const link = (found: string) => {
    const address = withoutEnd(found, line);
    return `<a href="${escapeAttribute(completeAddress(address))}">${escapeText(address)}</a>${escapeText(found.slice(address.length))}`;
  };
  return visibleSpaces(line, true, false)
    .split(addresses)
    .map((part, i) => (i % 2 ? link(part) : escapeText(part)))
    .join('');
}
const inLines = (words: string) =>
  words
    .trim()
    .split(/\r\n|[\r\n]/)
    .map((line) => `<div>${withLinks(line) || '<br/>'}</div>`)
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

/** Words of which some are bold or the like have their lines as they were typed. */
const withLines = (html: string) =>
  /<(?!\/|(?:a|b|i|u|s|em|strong|span|font|code|small|sub|sup|mark|del|ins|img)\b)/i.test(html)
    ? html
    : html.trim().replace(/\r\n|[\r\n]/g, '<br/>');

export interface SharedContent {
  title: string;
  markup: string;
  /** What is to be clipped: the page at an address, with what was said of it, or markup that was shared itself. */
  clip?: { type: 'url' | 'html'; src: string; said?: string };
  /** Of the page, if it is one. */
  url?: string;
  /** The title didn’t come with the page. */
  isUntitled?: boolean;
}

/** What a note says of what was shared; its files come after that. */
export function contentOf({ title, text: words, url, files }: SharedThing): SharedContent {
  // A note's title takes only the beginning of a longer one.
  const isTitleWhole = sanitizeNoteLabel(title, '').length >= title.trim().length;
  const lines = [!isTitleWhole && title, words, !words.includes(url) && url].filter(Boolean).join('\n');
  const isHTML = !files.length && isHTMLContent(words);
  const page = isHTML ? null : pageIn(lines);
  const address = page?.url ?? (isHTML && wholeAddress.test(url) ? url : undefined);
  const [file] = files;
  const named =
    files.length > 1
      ? text('defaultMultipleMediaTitle')
      : file
        ? file.name
        : page
          ? page.title || getUrlHost(page.url)
          : text('defaultTextTitle');
  return {
    title: sanitizeNoteLabel(title || named, text('defaultSharedNoteTitle')),
    markup: lines.trim() && inLines(lines),
    ...(address && { url: address }),
    ...(page &&
      !files.length && { clip: { type: 'url', src: page.url, ...(page.said && { said: page.said }) } }),
    ...(isHTML && { clip: { type: 'html', src: withLines(words) } }),
    ...(page && !file && !title && !page.title && { isUntitled: true }),
  };
}
