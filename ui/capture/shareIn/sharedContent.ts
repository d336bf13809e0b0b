import { completeAddress } from '../../../core/urls';
import type { SharedThing } from '../../../host/types';
import { escapeAttribute, escapeText, visibleSpaces } from '../../../qdml';
import { getUrlHost, sanitizeNoteLabel } from '../../data';
import { textsOf } from '../../i18n';

const text = textsOf('ShareExtension');

const address = String.raw`https?:\/\/[\w-]*\.[\w.~:/?#[\]!$&'()*+,;=%@-]+`;
const wholeAddress = new RegExp(`^${address}$`, 'i');
/** If a slash follows the name, "https://" may be missing, as in "notes.example/a". */
const addresses =
  /((?:https?:\/\/|\bwww\.|(?<![^\s(])[a-z][\w.-]*\.[a-z]{2,}(?=\/))[^\s<>".,;:!?)\]'][^\s<>"]*)/gi;
/**
 * An address, without punctuation after it that belongs to the sentence. If it has a line of its own, all of that line is
 * the address.
 */
function withoutEnd(found: string, words: string): string {
  if (words.split(/[\r\n]/).some((line) => line.trim() === found)) return found;
  const inner = found.replace(/[.,;:!?)\]'’”»…]+$/, '');
  const isBracketOpen = inner.lastIndexOf('(') > inner.lastIndexOf(')');
  return isBracketOpen && found[inner.length] === ')' ? `${inner})` : inner;
}

interface SharedPage {
  url: string;
  /** The words before or after the address, in one line. */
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
  // A function, since signs such as "$&" in the address would mean something in a replacement text.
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

/** Whether the whole text is markup that browsers know. Text that only mentions markup is shown as it was written. */
function isHTMLContent(words: string): boolean {
  const name = /^<(!doctype html|[a-z][a-z\d]*)\b[^<>]*>[\s\S]*>$/i.exec(words.trim())?.[1];
  // Any page may share something here, so only the name of the element is used.
  return (
    name !== undefined &&
    (name.startsWith('!') || !(document.createElement(name) instanceof HTMLUnknownElement))
  );
}

/** If the markup only makes words bold or the like, its line breaks count as they were typed. */
const withLines = (html: string) =>
  /<(?!\/|(?:a|b|i|u|s|em|strong|span|font|code|small|sub|sup|mark|del|ins|img)\b)/i.test(html)
    ? html
    : html.trim().replace(/\r\n|[\r\n]/g, '<br/>');

export interface SharedContent {
  title: string;
  markup: string;
  /** What to clip: the page at an address, with the words that came with it, or markup that was shared itself. */
  clip?: { type: 'url' | 'html'; src: string; said?: string };
  /** The address of the page, if one was shared. */
  url?: string;
  /** The title of the page wasn't shared, and can be taken from the page. */
  isUntitled?: boolean;
}

/** The title and text for a note about what was shared. Its files are added after that. */
export function contentOf({ title, text: words, url, files }: SharedThing): SharedContent {
  // A long title would be cut, so it also goes into the text.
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
