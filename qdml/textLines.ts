/**
 * Takes a text apart into lines, and puts it together again.
 *
 * A line is a block, an item of a list without the list below it, or bare words up to their line break. What isn't plain text,
 * such as a table, counts as one line. Ticks of check boxes are apart from their lines.
 */
import { md5 } from '../core/md5';
import { SNARFER_NOTE_HEAD, SNARFER_NOTE_TAIL } from './QDMLUtil';
import { isBlockName, parseQdml, type QdmlElement, type QdmlNode, serializeQdml } from './tree';

/** What is remembered of a line. */
export interface Mark {
  /** The same for the same words. Empty for a blank line. */
  key: string;
  /** The same for the same markup. */
  form: string;
  /** A digit for each check box. */
  ticks: string;
  /** Without ticks. Only remembered if the line was changed: otherwise the new text has it. */
  markup?: string | undefined;
  /** It wasn't there before, but both texts have it now. */
  isShared?: boolean;
}
export interface Content extends Mark {
  markup: string;
}
export interface Line extends Content {
  /** The start tags of the lists around it. */
  lists: readonly string[];
  /**
   * How many of these lists may be the same ones as around the line before. Equal tags don't tell: they may also belong to two
   * lists, one below the other.
   */
  cut: number;
  /** Where it ends in its text. */
  end: number;
}

/** Lists that are nested deeper belong to the line of the item above them. */
const DEEPEST = 40;
/** Longer start tags are hashed once for their list: a stranger may have written some of millions of letters. */
const LONGEST_TAGS = 200;
const BOX = /<qd-todo\b([^<>]*?)\/>/g;
export const CHECKED = /(?<!\s)\s+checked=["']?(true|false)["']?/;
/** With a name if it ends a line. */
const TAG = /<(br\b|\/(?:div|h\d|li|p|t[dh])\b)?[^<>]*>/g;
/** Of a line without an element. Some programs write `<br clear="all"/>`. */
const LAST_BREAK = /<br\b[^<>]*\/>$/;
/** Anything but plain text. */
export const OBJECT =
  /<(?!\/?(?:a|b|big|br|code|del|div|em|font|h[1-6]|i|ins|kbd|li|mark|ol|p|qd-todo|s|small|span|strike|strong|sub|sup|u|ul)[\s/>])|--qd-/;

/** Other programs write lines without an element. The editor gives them one as soon as something is written below. */
export const withElement = (markup: string): string =>
  LAST_BREAK.test(markup) && !markup.startsWith('<li')
    ? `<div>${markup.replace(LAST_BREAK, '') || '<br/>'}</div>`
    : markup;

export const textOf = (markup: string): string =>
  markup
    .replace(TAG, (_, name) => (name ? ' ' : ''))
    .replace(/(?:&#160;|&nbsp;|\s)+/g, ' ')
    .trim();

/** What a line has beside words. */
export const thingsIn = (markup: string): string[] =>
  markup.match(/<(?:qd-media|hr)\b[^>]*>|\p{Extended_Pictographic}/gu) ?? [];

/** `tags` stand for the start tags of all lists around it. */
export function contentOf(written: string, tags = ''): Content {
  let ticks = '';
  let markup = written.trim();
  if (markup.includes('<qd-todo'))
    markup = markup.replace(BOX, (_, attributes: string) => {
      ticks += CHECKED.exec(attributes)?.[1] === 'true' ? 1 : 0;
      return `<qd-todo${attributes.replace(CHECKED, '')}/>`;
    });
  const text = textOf(markup);
  const content = OBJECT.test(markup) ? markup : text;
  const key = content && md5(content).slice(0, 8);
  const form = md5(tags ? tags + markup : withElement(markup)).slice(0, 6);
  return { key, form, ticks, markup };
}

/** What tells the start tags of lists from others. */
function tagsWithin(around: string, tag: string): string {
  const tags = around + tag;
  return tags.length > LONGEST_TAGS ? md5(tags) : tags;
}
/** The form that a line would have with these words in these lists. */
export const formOf = (markup: string, lists: readonly string[]): string =>
  contentOf(markup, lists.reduce(tagsWithin, '')).form;

const isElement = (node: QdmlNode): node is QdmlElement => node.kind === 'element';
const isVisible = (node: QdmlNode) => isElement(node) || Boolean(node.raw.trim());
const isBlock = (node: QdmlNode): boolean =>
  isElement(node) && (isBlockName(node.name) || node.children.some(isBlock));
/** Other lists count as one line. */
const isList = (node: QdmlNode): node is QdmlElement =>
  isElement(node) &&
  /^[ou]l$/.test(node.name) &&
  node.children.some(isVisible) &&
  node.children.every((child) => (isElement(child) ? child.name === 'li' : !isVisible(child)));

/** How many of the lists are the same ones, from the outermost on. */
export function countShared(lists: readonly string[], others: readonly string[]): number {
  const end = lists.findIndex((tag, depth) => tag !== others[depth]);
  return end < 0 ? lists.length : end;
}

/** The lines of the last text. Most of them also stand in the next one, and working them out takes time. */
let known = new Map<string, Content>();
const MOST_KNOWN = 20_000;

export function linesIn(text: string): Line[] {
  const { children, hasRoot, contentStart } = parseQdml(text);
  const head = contentOf(hasRoot ? text.slice(0, contentStart) : SNARFER_NOTE_HEAD);
  // It is always there, and both texts go on from it.
  const lines: Line[] = [{ ...head, key: 'head', lists: [], cut: 0, end: contentStart }];
  const last = known;
  known = new Map();
  const add = (written: string, end: number, lists: readonly string[] = [], tags = '', cut = 0) => {
    const name = tags + written;
    const content = known.get(name) ?? last.get(name) ?? contentOf(written, tags);
    if (known.size < MOST_KNOWN) known.set(name, content);
    lines.push({ ...content, lists, cut, end });
  };
  const addList = (list: QdmlElement, around: readonly string[], tagsAround: string) => {
    const lists = [...around, `<${list.name}${list.attributes}>`];
    const tags = tagsWithin(tagsAround, lists.at(-1)!);
    const isLikeLast = countShared(lists, lines.at(-1)!.lists) === lists.length;
    let cut = isLikeLast ? around.length : lists.length;
    for (const [i, { attributes, children, ...item }] of list.children.filter(isElement).entries()) {
      const visible = children.filter(isVisible);
      const end =
        lists.length < DEEPEST ? visible.findLastIndex((node) => !isList(node)) + 1 : visible.length;
      // A list may begin deeper than with its first level.
      if (end || attributes || i || !visible.length) {
        const own = `<li${attributes}>${serializeQdml(end ? children.slice(0, children.indexOf(visible[end - 1]!) + 1) : [])}`;
        add(own, visible[end - 1]?.end ?? visible[0]?.start ?? item.end, lists, tags, cut);
        cut = lists.length;
      }
      for (const below of visible.slice(end)) addList(below as QdmlElement, lists, tags);
    }
  };
  let run: QdmlNode[] = [];
  const endRun = () => {
    const markup = serializeQdml(run).trim();
    const isOpen = run.some((node) => node.kind !== 'comment' && isVisible(node)) && !LAST_BREAK.test(markup);
    if (markup) add(isOpen ? `${markup}<br/>` : markup, run.at(-1)!.end);
    run = [];
  };
  for (const node of children)
    if (isBlock(node)) {
      endRun();
      if (isList(node)) addList(node, [], '');
      else add(serializeQdml([node]), node.end);
    } else {
      run.push(node);
      if (isElement(node) && node.name === 'br') endRun();
    }
  endRun();
  return lines;
}

const changedIn = (mark: string) => /\t(".*)/s.exec(mark)?.[1];
const nameOf = (mark: string) => mark.split('\t', 2).join('\t');
/**
 * What to remember of a text to be able to join others with the `next` one, which was made from it: a few letters for each line,
 * and all of those that were changed.
 */
export function marksOf(text: string, next: string): string {
  const shorter = Math.min(text.length, next.length);
  let [start, same] = [0, 0];
  while (start < shorter && text.charCodeAt(start) === next.charCodeAt(start)) start++;
  while (
    same < shorter - start &&
    text.charCodeAt(text.length - same - 1) === next.charCodeAt(next.length - same - 1)
  )
    same++;
  let last = 0;
  return linesIn(text)
    .map(({ key, form, ticks, markup, end }) => {
      const isChanged = last <= text.length - same && end >= start;
      last = end;
      return [key, form, ticks, ...(isChanged ? [JSON.stringify(markup)] : [])].join('\t');
    })
    .join('\n');
}
/** The marks for two changes in one: the lines of the first text, with what either has changed. */
export function marksOfBoth(first: unknown, later: unknown): unknown {
  if (typeof first !== 'string' || typeof later !== 'string') return first;
  const changed = new Map(later.split('\n').map((mark) => [nameOf(mark), changedIn(mark)]));
  return first
    .split('\n')
    .map((mark) => {
      const markup = changedIn(mark) ? undefined : changed.get(nameOf(mark));
      return markup ? `${mark}\t${markup}` : mark;
    })
    .join('\n');
}
/** `next` has the lines that weren't changed. */
export function marksIn(marks: string, next: readonly Line[]): Mark[] {
  const present = new Map(next.map((line) => [`${line.key}\t${line.form}`, line.markup]));
  return marks.split('\n').map((mark) => {
    const [key = '', form = '', ticks = ''] = mark.split('\t', 3);
    const changed = changedIn(mark);
    return { key, form, ticks, markup: changed ? JSON.parse(changed) : present.get(nameOf(mark)) };
  });
}

export const withTicks = (markup: string, ticks: string): string => {
  let box = 0;
  return markup.replace(BOX, (_, attributes) => `<qd-todo checked="${ticks[box++] === '1'}"${attributes}/>`);
};
export function textWith(lines: readonly Line[]): string {
  let text = '';
  const open: string[] = [];
  const closeTo = (depth: number) => {
    while (open.length > depth) text += `</li></${open.pop()!.slice(1, 3)}>`;
  };
  for (const { markup, lists, ticks, cut } of lines) {
    const shared = Math.min(cut, countShared(lists, open));
    closeTo(shared);
    if (lists.length && shared === lists.length) text += '</li>';
    for (const tag of lists.slice(shared)) {
      text += open.length > shared ? `<li>${tag}` : tag;
      open.push(tag);
    }
    text += withTicks(markup, ticks);
  }
  closeTo(0);
  return text + SNARFER_NOTE_TAIL;
}
