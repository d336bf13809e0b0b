import { limitAccents } from '../core/words';
import { decodeEntities, escapeText } from './entities';
import { Scanner } from './scanner';
import { TASK_GROUP_SIGN } from './taskGroup';
import { isBlockName } from './tree';

/** Elements whose contents aren't text for people. */
const silent = new Set(['style', 'script', 'title', 'qd-crypt']);

/** A character that never occurs in a text. */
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

/** The first lines side by side. They show better than the first words what a template is for. */
export function qdmlToOutline(qdml: string, length: number): string {
  const lines = qdmlToPlainText(qdml, length)
    .split(/(?<!\s)\s*\n\s*/)
    .filter(Boolean)
    .join(' · ');
  // Ends with a whole word.
  return lines.length > length ? `${lines.slice(0, length).replace(/[\s.,:;·]*\s\S*$/, '')}…` : lines;
}

/** Keeps the dot between two paragraphs at the end of a line, so that no line begins with it. */
export const withDotsAtLineEnds = (text: string): string => text.replaceAll(' · ', '\u00a0· ');

/** Each character counts as a word in Chinese and Japanese. */
export const eachWord =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]|[\p{L}\p{N}][\p{L}\p{N}\p{M}'’-]*/gu;
export function countText(qdml: string): { words: number; charsWithSpaces: number } {
  const text = qdmlToPlainText(qdml);
  return { words: text.match(eachWord)?.length ?? 0, charsWithSpaces: [...text.replaceAll('\n', '')].length };
}

/** Of the first words that rows show. Notes without a title are named after them, so all programs must read as many. */
export const SNIPPET_LENGTH = 160;
/** How far into a snippet a searched word may be, to be visible in a row of a list. */
const IN_SIGHT = 40;
const LONGEST_SEARCHED = 200_000;

/**
 * The first words on one line, with a dot between paragraphs, list items and table cells. Headings of tables are left out.
 * With searched words, the snippet begins where one of them is, even in such a heading.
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
  // Splits letters from their accents, so that a word without accents also finds the one with them.
  const apart = limitAccents(text).normalize('NFD');
  const at = placeOf(apart, searched);
  if (at <= IN_SIGHT) return text;
  const before = apart.slice(at - IN_SIGHT, at);
  const start = /(?:\n| · )(?!.*(?:\n| · ))/su.exec(before);
  if (start) return apart.slice(at - IN_SIGHT + start.index + start[0].length).normalize();
  return `… ${apart.slice(at - before.replace(/^\S*\s/, '').length).normalize()}`;
}
/** Looks for the beginnings of words first, and for long words before short ones. */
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

/** A longer heading is shown. The limit also keeps the search short. */
const LONGEST_HEAD = 2000;
/** Whether the row consists of headings only, and the next row doesn't begin with one. */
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
  /** How many elements with the same name as the skipped one are open within it. */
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
      // The notice that stands for tasks. Copied tasks have the same marker, but are a list.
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
