import { Fragment, type Node as PMNode, Slice } from 'prosemirror-model';
import {
  type Command,
  type EditorState,
  NodeSelection,
  Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { CellSelection, handlePaste } from 'prosemirror-tables';
import type { EditorView } from 'prosemirror-view';
import { isSafeAddress } from '../../../../core/urls';
import {
  escapeAttribute,
  escapeText,
  isBlockName,
  type QdmlNode,
  qdmlToPlainText,
  taskGroupBlock,
} from '../../../../qdml';
import { after, isEmptyLine, isSpare, leaveObject } from '../../core/blocks';
import { nameOf } from '../../core/names';
import { Reader } from '../../core/reader';
import type { Writer } from '../../core/writer';
import type { PasteItem } from '../../protocol';
import { M, N, schema } from '../../schema';
import { type Places, withPlaces } from '../attachments/media';
import { createLink, linkAt } from '../links/commands';
import { hasTallCells, onWholeTable } from '../tables/commands';
import { copiedTasks } from '../tasks/clipboard';
import { leaveTasks, pasteTasks } from '../tasks/commands';
import { groupNode } from '../tasks/groups';
import { withItemMarks } from './itemMarks';

/** Tells our own markup, which may keep its looks, from that of other programs. */
const ownMark = '<meta name="qd-note">';

/** Blocks whose content means nothing without them. */
const needed = new Set([N.list, N.table, N.table_row, N.task_group]);

/** A single cell that was copied from a spreadsheet is pasted as text, not as a table. */
function withoutLoneCell(blocks: PMNode[]): PMNode[] {
  const [table, ...others] = blocks;
  const isLone = table?.type === N.table && table.childCount === 1 && table.firstChild!.childCount === 1;
  return isLone && !others.length ? [...table.firstChild!.firstChild!.children] : blocks;
}

/**
 * The selected content without the item, cell, quote or clip around it, if all of it is in the same one. `depth` is the
 * depth of the block that contained it.
 */
function selectedContent(selection: Selection): { content: Fragment; depth: number } {
  let { content } = selection.content();
  if (!(selection instanceof TextSelection)) return { content, depth: 0 };
  const { $from, $to } = selection;
  const shared = $from.sharedDepth($to.pos);
  // Keep the line itself, which tells code from text.
  let depth = $from.node(shared).isTextblock ? shared - 1 : shared;
  while (needed.has($from.node(depth).type)) depth--;
  for (let i = depth; i > 0; i--) content = content.firstChild!.content;
  return { content, depth };
}

export function copyOf({ selection }: EditorState, writer: Writer): { plain: string; html: string } {
  const { content: selected, depth } = selectedContent(selection);
  const last = selected.lastChild;
  const content = last && isSpare(last) ? selected.cut(0, selected.size - last.nodeSize) : selected;
  const only = content.childCount === 1 ? content.firstChild! : null;
  const blocksOf = (blocks: Fragment) => writer.blocks(N.section.create(null, rowsInTable(blocks)));
  if (selection instanceof NodeSelection && selection.node.isInline)
    return copied(writer.inline(N.paragraph.create(null, selection.node)));
  if (only?.type === N.paragraph) return copied(writer.inline(only));
  if (only?.type === N.code) {
    const code = only.textContent;
    const html = code.includes('\n')
      ? writer.block(only.type.create({ form: 'pre' }, only.content))
      : escapeText(code);
    return copied(html, code);
  }
  const cutAt = selection instanceof TextSelection ? selection.$from : undefined;
  return copied(blocksOf(content), wholeTextOf(blocksOf(withItemMarks(content, cutAt, depth))));
}
const copied = (html: string, plain = wholeTextOf(html)) => ({ plain, html: ownMark + html });

/** The text as it is, with blanks and empty lines at both ends, since these were selected, too. */
const wholeTextOf = (html: string): string =>
  qdmlToPlainText(`<div>|</div>${html.replace(/(<pre[^>]*>)\n/g, '$1')}<div>|</div>`).slice(2, -2);

const rowsInTable = (content: Fragment): Fragment =>
  content.firstChild?.type === N.table_row ? Fragment.from(N.table.create(null, content)) : content;

/** For titles and code, which take nothing but text. Some programs copy only HTML. */
export function plainOf(items: readonly PasteItem[]): string {
  const [plain, html = ''] = ['text/plain', 'text/html'].map(
    (type) => items.find((item) => item.type === type)?.value,
  );
  return plain || qdmlToPlainText(html);
}

/**
 * For a list that was copied here, only the words: the plain text also has numbers and boxes, for other programs. These may
 * give back nothing but that text, and a task has a box of its own.
 */
const wordsOf = (plain = '', html?: string): string =>
  html && (!plain || html.includes(ownMark))
    ? qdmlToPlainText(html)
    : plain.replace(/^[ \xa0]*\[[ x]\] /gm, '');

const noContent = new Set(
  'script style title template iframe object embed applet svg math noscript link meta'.split(' '),
);

const isAddress = (text: string): boolean => /^https?:\/\/\S+$/i.test(text);

/** The browser reads the HTML, however broken; only harmless elements and attributes go on from here. */
function harmless(parent: ParentNode, hasFile: HasFile): QdmlNode[] {
  const nodes: QdmlNode[] = [];
  for (const child of parent.childNodes) {
    if (child instanceof Text) nodes.push({ kind: 'text', raw: escapeText(child.data), start: 0, end: 0 });
    if (!(child instanceof Element)) continue;
    const name = child.localName;
    if (noContent.has(name) || (name === 'qd-media' && !hasFile(child.getAttribute('hash') ?? ''))) continue;
    const attributes = [...child.attributes]
      .filter(
        (a) =>
          !/^on|^(class|id|src|srcset|action|formaction)$|^data-/i.test(a.name) && /^[\w:-]+$/.test(a.name),
      )
      .filter((a) => a.name !== 'href' || isSafeAddress(a.value))
      .map((a) => ` ${a.name}="${escapeAttribute(a.value)}"`)
      .join('');
    nodes.push({ kind: 'element', name, attributes, children: harmless(child, hasFile), start: 0, end: 0 });
  }
  return nodes;
}

/**
 * Office programs write the items of a list as paragraphs that begin with the bullet or number. Made into real lists
 * here; the item's style names its list and level, and marks the bullet to be ignored.
 */
function listsOfOffice(body: HTMLElement): void {
  const open: { list: Element; level: number }[] = [];
  let previous: Element | null = null;
  for (const line of body.querySelectorAll('[style*="mso-list:"]:not(span)')) {
    const level = Number(/mso-list:[^;]*\blevel(\d+)/i.exec(line.getAttribute('style')!)?.[1] ?? 1);
    const bullet = line.querySelector('[style*="mso-list:ignore" i]');
    const isNumber = /^\s*\(?[\da-z]{1,5}[.)]/i.test(bullet?.textContent ?? '');
    bullet?.remove();
    if (line.previousElementSibling !== previous) open.length = 0;
    while (open.length && open.at(-1)!.level > level) open.pop();
    if (open.at(-1)?.level !== level) {
      const list = document.createElement(isNumber ? 'ol' : 'ul');
      const parent = open.at(-1)?.list.lastElementChild;
      if (parent) parent.append(list);
      else line.before(list);
      open.push({ list, level });
    }
    const item = document.createElement('li');
    item.append(...line.childNodes);
    open.at(-1)!.list.append(item);
    previous = open[0]!.list;
    line.remove();
  }
}

/** Other programs draw the box of an item as a picture, and say only beside it whether the item is done. */
function boxesOfOffice(body: HTMLElement): void {
  for (const item of body.querySelectorAll('li[role="checkbox"], li[aria-checked]')) {
    for (const picture of item.querySelectorAll(':scope > img[role="checkbox"]')) picture.remove();
    const box = document.createElement('input');
    box.type = 'checkbox';
    box.toggleAttribute('checked', item.ariaChecked === 'true');
    item.prepend(box);
  }
}

/** Smaller pictures are only used to count visitors or draw lines. */
const LEAST_SIZE = 24;
export const isTiny = (picture: Element): boolean =>
  ['width', 'height'].some((side) => Number.parseFloat(picture.getAttribute(side) ?? '') < LEAST_SIZE);

/** The nearest words in the same line, unless another button comes first. */
function wordsBeside(element: Element, side: 'previousSibling' | 'nextSibling'): string {
  for (let next = element[side]; next; next = next[side]) {
    if (next instanceof Element && (endsLine(next) || next.matches('button') || next.querySelector('button')))
      return '';
    const words = next.textContent?.trim();
    if (words) return words;
  }
  const parent = element.parentElement!;
  return endsLine(parent) ? '' : wordsBeside(parent, side);
}
const endsLine = ({ localName }: Element): boolean => isBlockName(localName) || /^(br|body)$/.test(localName);

/** Signs and numbers only separate buttons. A small letter goes on with a sentence that the button has begun. */
const isWithinSentence = (button: Element): boolean =>
  !button.closest('pre') &&
  (/[^·•|]$/.test(wordsBeside(button, 'previousSibling')) ||
    /^\s+\p{Ll}/u.test(button.nextSibling?.textContent ?? '')) &&
  /^[^\d·•|]/.test(wordsBeside(button, 'nextSibling'));

/** A heading of a table sorts it. */
const unfoldsOrSorts = (button: Element): boolean =>
  button.matches('h1 *, h2 *, h3 *, h4 *, h5 *, h6 *, dt *, th *, [aria-expanded]:not([aria-haspopup])');

/** Icons are mostly SVG pictures. */
const showsPicture = (button: Element): boolean =>
  [...button.querySelectorAll('img, qd-media')].some(
    (picture) => !isTiny(picture) && !/\bsvg\b/i.test(picture.getAttribute('src') ?? ''),
  );

/** Removes what only works on the web page, such as "Copy" and "Share". Other buttons are part of its text. */
function withoutButtons(body: HTMLElement): void {
  const isText = (button: Element) =>
    unfoldsOrSorts(button) || showsPicture(button) || isWithinSentence(button);
  // Of several side by side, none may be gone before all were looked at.
  for (const button of [...body.querySelectorAll('button')].filter((one) => !isText(one))) button.remove();
}

/**
 * Replaces pictures that aren't part of the markup, since nobody can fetch them. Their description stays, with a link to the
 * picture if it is on the web. Word processors only name files of the computer, which a browser can't read.
 */
function wordsOfPictures(body: HTMLElement): void {
  for (const picture of body.querySelectorAll('img:not([role="checkbox"])')) {
    const source = picture.getAttribute('src') ?? '';
    const address = /^https?:.+/i.exec(source)?.[0];
    const name = address ?? (/^(file|cid):/i.test(source) && `[${nameOf('image')}]`);
    const words = picture.getAttribute('alt')?.trim() || (!isTiny(picture) && name);
    if (!words) continue;
    // Many pages draw each emoji as a picture.
    const isEmoji = /^[\p{Extended_Pictographic}\p{Regional_Indicator}]/u.test(words);
    const shown = document.createElement(address && !isEmoji && !picture.closest('a') ? 'a' : 'span');
    if (address) shown.setAttribute('href', address);
    shown.textContent = words;
    picture.replaceWith(...(isEmoji ? [shown] : [' ', shown, ' ']));
  }
}

/** Safari writes each space beside another element as a fixed one, in an element of its own. */
function withoutFixedSpaces(body: HTMLElement): void {
  for (const spaces of body.querySelectorAll<HTMLElement>('.Apple-converted-space')) {
    const fixed = spaces.textContent!;
    if (wordsBeside(spaces, 'nextSibling')) {
      spaces.textContent = fixed.replaceAll('\xa0', ' ');
      spaces.style.whiteSpace = 'pre';
    } else spaces.replaceWith(fixed);
  }
  // The end of a line is read together with its last word.
  body.normalize();
}

/** Whether the note has this attachment. One that was copied in another note must be uploaded before it can be shown. */
type HasFile = (hash: string) => boolean;

export const namesForeignMedia = (html: string, hasFile: HasFile): boolean =>
  html.includes(ownMark) &&
  [...html.matchAll(/<qd-media\b[^>]*?\shash="(\w+)"/g)].some(([, hash = '']) => !hasFile(hash));

/** Pictures within the markup must become files, which only the app can do. */
export const holdsPictures = (html: string): boolean =>
  /<img\b(?![^>]*\srole="checkbox")[^>]*\ssrc\s*=\s*["']?data:image\//i.test(html);

export function blocksOfHtml(html: string, hasFile: HasFile = () => true): PMNode[] {
  const body = new DOMParser().parseFromString(html, 'text/html').body;
  const isForeign = !html.includes(ownMark);
  if (isForeign) withoutButtons(body);
  // Some programs wrap a table in an object. No other object can be shown.
  for (const wrapper of body.querySelectorAll('object:has(table)'))
    wrapper.replaceWith(...wrapper.childNodes);
  listsOfOffice(body);
  boxesOfOffice(body);
  wordsOfPictures(body);
  withoutFixedSpaces(body);
  const reader = new Reader(isForeign, (id, _, copied) => {
    const tasks = copied ? copiedTasks(copied) : [];
    return tasks.length ? groupNode(id, taskGroupBlock(id), tasks) : null;
  });
  return reader.blocks(harmless(body, hasFile)).map((node) =>
    // Text without an element goes on in the line into which it is pasted.
    node.type === N.paragraph && !node.attrs.tag ? N.paragraph.create(null, node.content) : node,
  );
}

/** Plain text takes over the formatting that a typed letter would get. */
function blocksOfText(
  text: string,
  { storedMarks, selection: { $from, $to, empty } }: EditorState,
): PMNode[] {
  const marks = storedMarks ?? (empty ? $from.marks() : $from.marksAcross($to)) ?? [];
  return text
    .replace(/\r\n?/g, '\n')
    .split('\n')
    .map((line) => N.paragraph.create(null, line ? schema.text(line, M.link.removeFromSet(marks)) : null));
}

/**
 * Prepares blocks for pasting. The first and last line are joined to the text around the caret, all others stay blocks. So
 * does a heading that is pasted into an empty line.
 */
export function open(blocks: PMNode[], onEmptyLine = false): Slice {
  const joins = (node?: PMNode) => (node?.type === N.paragraph ? 1 : 0);
  const staysHeading = onEmptyLine && /^h\d$/.test(blocks[0]?.attrs.tag);
  return new Slice(
    Fragment.from(blocks),
    staysHeading ? 0 : joins(blocks[0]),
    joins(blocks[blocks.length - 1]),
  );
}

/** Pastes lines and items into a list item as new items below it. Null if that isn't possible, or for a single line. */
function pasteItems({ selection, tr }: EditorState, blocks: readonly PMNode[]): Transaction | null {
  const { $from } = selection;
  const item = $from.depth > 1 ? $from.node(-1) : null;
  const isLine = ({ type }: PMNode) => type === N.paragraph;
  if (item?.type !== N.item || !isLine($from.parent) || (blocks.length === 1 && isLine(blocks[0]!)))
    return null;
  if (!blocks.every((block) => isLine(block) || block.type === N.list)) return null;
  const checked = item.attrs.checked === null ? null : false;
  const items = blocks.flatMap((block) => {
    if (block.type === N.list)
      return block.children.map((one) =>
        one.type.create({ ...one.attrs, checked: one.attrs.checked ?? checked }, one.content),
      );
    return block.content.size ? [N.item.create({ checked }, N.paragraph.create(null, block.content))] : [];
  });
  if (!items.length) return null;
  const list = Fragment.from(N.list.create(null, items));
  const isFirst = !$from.parent.content.size && $from.index(-1) === 0;
  // The text of the first item is joined to the text before the caret.
  const openStart = isLine(items[0]!.firstChild!) ? 3 : 1;
  tr.replaceSelection(new Slice(list, openStart, Slice.maxOpen(list).openEnd));
  const ticked = items[0]!.attrs.checked;
  // The item may be gone, if the selection went beyond it.
  const place = $from.before(-1);
  const isThere = place < tr.doc.content.size && tr.doc.nodeAt(place)?.type === N.item;
  if (isFirst && isThere && ticked !== null) tr.setNodeAttribute(place, 'checked', ticked);
  return tr;
}

const endsInWords = new Set([N.list, N.code, N.section]);
/**
 * Puts the caret behind the pasted text. Otherwise it would be in the line below a list, or all pasted cells would stay
 * selected, and the next letter would replace them.
 */
function caretAtEnd(tr: Transaction, last: PMNode): Transaction {
  const { doc, mapping, selection } = tr;
  if (selection instanceof CellSelection) {
    const { pos, nodeAfter } = selection.$headCell;
    return tr.setSelection(Selection.near(doc.resolve(pos + nodeAfter!.nodeSize - 1), -1));
  }
  if (!endsInWords.has(last.type)) return tr;
  let end = 0;
  mapping.maps.at(-1)?.forEach((_from, _to, _start, to) => {
    end = to;
  });
  const $behind = doc.resolve(end);
  const $edge = $behind.parent.inlineContent ? doc.resolve($behind.before()) : $behind;
  return tr.setSelection(Selection.findFrom($edge, -1, true) ?? selection);
}

export const paste =
  (
    items: readonly PasteItem[],
    hasFile: HasFile,
    places: Places = new Map(),
    wasLineEmpty = false,
  ): Command =>
  (state, dispatch) => {
    const elsewhere = leaveObject(state) ?? leaveTasks(state);
    if (elsewhere) {
      dispatch?.(
        (after(state, elsewhere, paste(items, hasFile, places, wasLineEmpty)) ?? elsewhere).scrollIntoView(),
      );
      return true;
    }
    const value = (type: PasteItem['type']) => items.find((item) => item.type === type)?.value;
    const html = value('text/html');
    const plain = value('text/plain');
    const { type, content } = state.selection.$from.parent;
    if (type === N.task) {
      dispatch?.(pasteTasks(state, wordsOf(plain, html)));
      return true;
    }
    if (type === N.code) {
      const text = plainOf(items);
      if (text) dispatch?.(state.tr.insertText(text.replace(/\r\n?/g, '\n')).scrollIntoView());
      return true;
    }
    const address = plain?.trim();
    const { empty, $from, $to } = state.selection;
    // An address becomes a link, with the selected text as its title if there is one.
    const takesLink = empty ? !html && !linkAt($from) : $from.sameParent($to);
    if (address && takesLink && isAddress(address)) {
      // If the selected text is itself an address, replace it. Otherwise the link would show the old address.
      const isExchanged = isAddress(state.doc.textBetween($from.pos, $to.pos).trim());
      const emptied = isExchanged && after(state, state.tr.deleteSelection(), paste(items, hasFile));
      if (!emptied) return createLink(address)(state, dispatch);
      dispatch?.(emptied);
      return true;
    }
    if (!html && !plain) return false;
    const isThere = (hash: string) => places.has(hash) || hasFile(hash);
    const read = html ? withoutLoneCell(blocksOfHtml(html, isThere)) : null;
    // Some programs add HTML that contains nothing a note could show.
    const isText = !read || (address && read.every(isEmptyLine));
    const blocks = isText ? blocksOfText(plain!, state) : read.map((block) => withPlaces(block, places));
    const asItems = pasteItems(state, blocks);
    if (asItems) {
      dispatch?.(asItems.scrollIntoView());
      return true;
    }
    // Text that was written in this line meanwhile is behind the caret.
    const slice = open(blocks, content.size === 0 || (wasLineEmpty && $from.parentOffset === 0));
    const last = blocks.at(-1)!;
    const intoCells: Command = (whole, done) => {
      // If cells span several rows, the library would put parts of them outside of the table.
      if (hasTallCells(whole)) return false;
      const view = {
        state: whole,
        dispatch: (tr: Transaction) => done?.(caretAtEnd(tr, last)),
      };
      return handlePaste(view as EditorView, new ClipboardEvent('paste'), slice);
    };
    if (onWholeTable(intoCells)(state, dispatch)) return true;
    dispatch?.(caretAtEnd(state.tr.replaceSelection(slice), last).scrollIntoView());
    return true;
  };
