import { decodeEntities, escapeText } from './entities';
import { Scanner } from './scanner';
import { TASK_GROUP_SIGN } from './taskGroup';
import { isBlockName } from './tree';

/** Their content is no text for people, and neither is the notice that stands for tasks. */
const silent = new Set(['style', 'script', 'title', 'qd-crypt']);

/** Stands in no text. */
const BETWEEN_ITEMS = '\x1f';
const groups = new Set(['ul', 'ol', 'table']);
const items = new Set(['li', 'td', 'th']);

/** Contact cards say what each part means, and may keep hidden parts. */
const CARD_SIGN = 'x-quilldex:';
const cardPart = /x-quilldex:\s*(?!value)([\w-]+)/;
const hidden = /display:\s*none/;

/**
 * The text that a reader of the note sees: one line for each block, a tab between table cells, no markup. With `limit`
 * it stops soon after that many characters.
 */
export const qdmlToPlainText = (qdml: string, limit = Number.POSITIVE_INFINITY): string =>
  readText(qdml, limit, false);

/** Spaces that markup would swallow become ones that it shows. */
export function visibleSpaces(text: string, atStart = true, atEnd = true): string {
  let shown = text
    .replaceAll('\t', '    ')
    .replace(/ {2,}/g, (spaces) => `${'\xa0'.repeat(spaces.length - 1)} `);
  if (atStart) shown = shown.replace(/^ /, '\xa0');
  if (atEnd) shown = shown.replace(/ $/, '\xa0');
  return shown;
}

/** Plain words as lines of a note. */
export const linesOf = (words: string): string =>
  words &&
  `<div>${words
    .split('\n')
    .map((line) => escapeText(line) || '<br/>')
    .join('</div><div>')}</div>`;

/** The first lines side by side: they tell better than the first words what a template is for. */
export function qdmlToOutline(qdml: string, length: number): string {
  const lines = qdmlToPlainText(qdml, length)
    .split(/\s*\n\s*/)
    .filter(Boolean)
    .join(' · ');
  // Ends with a whole word.
  return lines.length > length ? `${lines.slice(0, length).replace(/[\s.,:;·]*\s\S*$/, '')}…` : lines;
}

/** For drawing: a line ends with the dot between two paragraphs, and never begins with it. */
export const withDotsAtLineEnds = (text: string): string => text.replaceAll(' · ', '\u00a0· ');

/** A sign that is a word of its own counts as one. */
const words = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]|[\p{L}\p{N}][\p{L}\p{N}\p{M}'’-]*/gu;
export function countText(qdml: string): { words: number; charsWithSpaces: number } {
  const text = qdmlToPlainText(qdml);
  return { words: text.match(words)?.length ?? 0, charsWithSpaces: [...text.replaceAll('\n', '')].length };
}

/** So far into a snippet a searched word may stand: a row shows hardly more on its first line. */
const IN_SIGHT = 40;
const LONGEST_SEARCHED = 200_000;

/**
 * The first words on one line, with a dot between paragraphs, items of a list and cells of a table, whose head says
 * nothing by itself. With searched words it begins where it shows one of them, also in such a head.
 */
export function qdmlToSnippet(qdml: string, length: number, searched: readonly string[] = []): string {
  const isSearched = searched.length > 0;
  const lines = readText(qdml, isSearched ? LONGEST_SEARCHED : 2 * length, true, isSearched)
    .split(BETWEEN_ITEMS)
    .map((part) =>
      part
        .replace(/[^\S\n]+/g, ' ')
        .replace(/\s*\n\s*/g, '\n')
        .trim(),
    )
    .filter(Boolean)
    .join(' · ');
  const text = isSearched ? passageOf(lines, searched) : lines;
  return text
    .slice(0, 2 * length)
    .replace(/(?<=[,:;])\n/g, ' ')
    .replaceAll('\n', ' · ')
    .slice(0, length);
}

function passageOf(text: string, searched: readonly string[]): string {
  // Accents are signs of their own here, so that a word without them finds the one that has them.
  const apart = text.normalize('NFD');
  const at = placeOf(apart, searched);
  if (at <= IN_SIGHT) return text;
  const before = apart.slice(at - IN_SIGHT, at);
  const start = /(?:\n| · )(?!.*(?:\n| · ))/su.exec(before);
  if (start) return apart.slice(at - IN_SIGHT + start.index + start[0].length).normalize();
  return `… ${apart.slice(at - before.replace(/^\S*\s/, '').length).normalize()}`;
}
/** The longest word says most. One that begins there is better than one in the middle of another. */
function placeOf(apart: string, searched: readonly string[]): number {
  const words = searched
    .toSorted((a, b) => b.length - a.length)
    .map((word) =>
      Array.from(word.normalize('NFD').replace(/\p{M}/gu, ''), (letter) =>
        letter.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'),
      ).join('\\p{M}*'),
    )
    .filter(Boolean);
  for (const edge of ['(?<![\\p{L}\\p{N}]\\p{M}*)', ''])
    for (const word of words) {
      const at = apart.search(new RegExp(edge + word, 'iu'));
      if (at >= 0) return at;
    }
  return -1;
}

/** A longer one says something by itself. Looking further would also take too long in a text made for that. */
const LONGEST_HEAD = 2000;
/** Whether the row that begins there has only headings, and the next one has none at its start. */
function isHeadRow(qdml: string, start: number): boolean {
  const ahead = qdml.slice(start, start + LONGEST_HEAD);
  if (!/^\s*<th\b/.test(ahead)) return false;
  const cells = ahead.match(/<(?:t[dh]|\/tr|\/table)\b/g)!;
  return /^(?:<th)+<\/tr<td/.test(cells.join(''));
}

function readText(qdml: string, limit: number, withItems: boolean, withHeads = true): string {
  let out = '';
  /** Lists and tables that are open, and where the outermost of them began. */
  let inGroups = 0;
  let groupStart = 0;
  let isNextItem = false;
  let pending = '';
  let skipped = '';
  /** How many elements of the skipped one's name are open within it. */
  let skippedWithin = 0;
  const hasTaskGroups = qdml.includes(TASK_GROUP_SIGN);
  const hasCards = qdml.includes(CARD_SIGN);
  let inPre = 0;
  /** Whether `out` ends in white space; looking at a long text that still grows would copy it each time. */
  let blank = true;
  const scanner = new Scanner(qdml);
  const write = (text: string) => {
    if (!text) return;
    if (isNextItem) pending = BETWEEN_ITEMS;
    isNextItem = false;
    if (out && pending) out += pending;
    pending = '';
    out += text;
    blank = /\s$/.test(text);
  };
  const breakLine = () => {
    if (!pending.includes('\n')) pending = '\n';
  };

  while (out.length < limit && scanner.next()) {
    const { kind, name } = scanner;
    if (skipped) {
      if (name !== skipped) continue;
      if (kind === 'open' && !scanner.selfClosing) skippedWithin++;
      else if (kind === 'close' && skippedWithin-- === 0) skipped = '';
      continue;
    }
    if (kind === 'text' || kind === 'cdata') {
      const raw = qdml.slice(scanner.start, scanner.end);
      let text = kind === 'cdata' ? raw.slice(9, -3) : decodeEntities(raw);
      if (!inPre) {
        text = text.replace(/[ \t\r\n]+/g, ' ');
        if (pending || blank) text = text.replace(/^ /, '');
      }
      write(text.replaceAll('\xa0', ' '));
    } else if (kind === 'open') {
      // Tasks that were copied bear the same sign, as a list.
      const isNotice = hasTaskGroups && name === 'div' && scanner.attributes.includes(TASK_GROUP_SIGN);
      const isSilent =
        isNotice ||
        silent.has(name) ||
        (hasCards && hidden.test(scanner.attributes)) ||
        (!withHeads && name === 'tr' && isHeadRow(qdml, scanner.end));
      if (isSilent && !scanner.selfClosing) {
        skipped = name;
        skippedWithin = 0;
        if (isBlockName(name)) breakLine();
      } else if (name === 'br') pending += '\n';
      else if (name === 'td' || name === 'th') pending ||= '\t';
      else if (isBlockName(name)) breakLine();
      if (name === 'pre' && !scanner.selfClosing) inPre++;
      if (withItems && groups.has(name) && inGroups++ === 0) groupStart = out.length;
      if (withItems && items.has(name)) isNextItem = out.length > groupStart;
      const part = hasCards && cardPart.exec(scanner.attributes)?.[1];
      if (part) {
        breakLine();
        // The name begins the card.
        isNextItem = withItems && !/^(contact|display-as)$/.test(part);
      }
    } else if (kind === 'close') {
      if (name === 'pre') inPre = Math.max(0, inPre - 1);
      if (withItems && groups.has(name) && --inGroups <= 0) {
        inGroups = 0;
        isNextItem = false;
      }
      if (name !== 'td' && name !== 'th' && isBlockName(name)) breakLine();
    }
  }
  return out.trimEnd();
}
