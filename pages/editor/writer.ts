import type { Mark, Node as PMNode } from 'prosemirror-model';
import { escapeAttribute, escapeText } from '../../qdml';
import { highlightColors } from './reader';
import { fontFamilies, M, N } from './schema';

const codeLooks =
  'font-family:monospace;font-size:14px;background-color:rgb(245, 246, 247);border-radius:6px;padding:8px;';

/** Hash and type of an attachment, nothing for a placeholder whose upload runs. */
export type FindMedia = (node: PMNode) => { hash: string; type: string } | undefined;

/**
 * Writes the editor's nodes as QDML. `html` gives text for other programs instead, which still reads back as the same
 * note.
 */
export class Writer {
  private readonly findMedia: FindMedia;
  private readonly html: boolean;

  constructor(findMedia: FindMedia, html = false) {
    this.findMedia = findMedia;
    this.html = html;
  }

  blocks(parent: PMNode): string {
    let out = '';
    parent.forEach((node, _, index) => {
      // Two pieces of bare text side by side would run together, and an empty one behind a check box would vanish.
      const before = index > 0 && isBare(parent.child(index - 1));
      const vanishes =
        index === 0 && parent.childCount > 1 && parent.attrs.checked != null && !node.content.size;
      out += this.block(node, !before && !vanishes);
    });
    return out;
  }

  /** `bare`: text may stand without an element, if it did so before. */
  block(node: PMNode, bare = false): string {
    const { attrs } = node;
    switch (node.type) {
      case N.paragraph: {
        const content = this.inline(node) || '<br/>';
        if (bare && isBare(node)) return content;
        const style =
          (attrs.align ? `text-align:${attrs.align};` : '') +
          (attrs.indent ? `margin-left:${attrs.indent * 40}px;` : '');
        return wrap(attrs.tag || 'div', style + attrs.style, attrs.rest, content);
      }
      case N.section:
        return wrap(attrs.tag, attrs.style, attrs.rest, this.blocks(node));
      case N.list:
        return wrap(attrs.kind, attrs.style, attrs.rest, this.blocks(node));
      case N.item:
        return wrap(
          'li',
          attrs.style,
          attrs.rest,
          (attrs.checked === null ? '' : this.todo(attrs.checked)) + this.blocks(node),
        );
      case N.code:
        return this.code(node);
      case N.rule:
        return `<hr${attribute('style', attrs.style)}${attrs.rest}/>`;
      case N.locked:
        return attrs.source;
      case N.table: {
        const columns = columnCount(attrs.columns) === widthOf(node) ? attrs.columns : '';
        return wrap('table', attrs.style, attrs.rest, `${columns}<tbody>${this.blocks(node)}</tbody>`);
      }
      case N.table_row:
        return wrap('tr', attrs.style, attrs.rest, this.blocks(node));
      case N.table_cell:
      case N.table_header: {
        const style =
          (attrs.background ? `background-color:${attrs.background};` : '') +
          (attrs.valign ? `vertical-align:${attrs.valign};` : '');
        const spans =
          (attrs.colspan > 1 ? ` colspan="${attrs.colspan}"` : '') +
          (attrs.rowspan > 1 ? ` rowspan="${attrs.rowspan}"` : '');
        return wrap(
          node.type === N.table_cell ? 'td' : 'th',
          style + attrs.style,
          spans + attrs.rest,
          this.blocks(node),
        );
      }
      default:
        throw new Error(`No markup for ${node.type.name}`);
    }
  }

  private todo(checked: boolean): string {
    if (this.html) return `<input type="checkbox"${checked ? ' checked=""' : ''}>`;
    return `<qd-todo checked="${checked}"/>`;
  }

  private code(node: PMNode): string {
    const { form, style, rest } = node.attrs;
    if (form === 'pre') return wrap('pre', style, rest, escapeText(node.textContent));
    const lines = node.textContent
      .split('\n')
      .map((line) => `<div>${escapeText(visibleSpaces(line)) || '<br/>'}</div>`);
    return wrap('div', style || `--qd-codeblock:true;${codeLooks}`, rest, lines.join(''));
  }

  /** Neighbours share the elements of the marks that they have in common. */
  inline(parent: PMNode): string {
    let out = '';
    let open: readonly Mark[] = [];
    const turnTo = (marks: readonly Mark[]) => {
      let same = 0;
      while (same < open.length && same < marks.length && open[same]!.eq(marks[same]!)) same++;
      for (let i = open.length; i > same; i--) out += `</${elementOf(open[i - 1]!)[0]}>`;
      for (const mark of marks.slice(same)) out += `<${elementOf(mark).join('')}>`;
      open = marks;
    };
    parent.forEach((node, _, index) => {
      const { attrs } = node;
      let markup: string;
      if (node.isText) {
        const before =
          index === 0 || [N.hard_break, N.todo].includes(parent.child(index - 1).type as typeof N.todo);
        const after = index === parent.childCount - 1 || parent.child(index + 1).type === N.hard_break;
        markup = escapeText(visibleSpaces(node.text!, before, after));
      } else if (node.type === N.hard_break) {
        // A break at the end of a line only keeps the line open, so one that is to show needs a second.
        markup = index === parent.childCount - 1 ? '<br/><br/>' : '<br/>';
      } else if (node.type === N.todo) markup = this.todo(attrs.checked);
      else if (node.type === N.media) {
        const media = this.findMedia(node);
        if (!media) return;
        const type = escapeAttribute(media.type);
        markup = `<qd-media hash="${escapeAttribute(media.hash)}" type="${type}"${attribute('style', attrs.style)}${attrs.rest}`;
        markup += this.html ? '></qd-media>' : '/>';
      } else if (node.type === N.richlink) {
        const style = attrs.style || '--qd-rich-link:true;';
        markup = wrap(
          'a',
          style,
          ` href="${escapeAttribute(attrs.href)}"${attrs.rest}`,
          escapeText(attrs.title || attrs.href),
        );
      } else markup = attrs.source;
      turnTo(node.marks);
      out += markup;
    });
    turnTo([]);
    return out;
  }
}

/** Comments alone would be no line at all without an element around them. */
const isBare = (node: PMNode) =>
  node.type === N.paragraph &&
  !node.attrs.tag &&
  !node.attrs.align &&
  !node.attrs.indent &&
  !node.attrs.style &&
  !node.firstChild?.attrs.source?.startsWith('<!--');

const attribute = (name: string, value: string) => (value ? ` ${name}="${escapeAttribute(value)}"` : '');

const wrap = (tag: string, style: string, rest: string, content: string) =>
  `<${tag}${attribute('style', style)}${rest}>${content}</${tag}>`;

/** Spaces that markup would swallow become ones that it shows. */
function visibleSpaces(text: string, atStart = true, atEnd = true): string {
  let shown = text
    .replaceAll('\t', '    ')
    .replace(/ {2,}/g, (spaces) => `${'\xa0'.repeat(spaces.length - 1)} `);
  if (atStart) shown = shown.replace(/^ /, '\xa0');
  if (atEnd) shown = shown.replace(/ $/, '\xa0');
  return shown;
}

function elementOf({ type, attrs }: Mark): [tag: string, attributes: string] {
  switch (type) {
    case M.link:
      return ['a', ` href="${escapeAttribute(attrs.href)}"${attrs.rest}`];
    case M.highlight:
      return [
        'span',
        ` style="--qd-highlight:${attrs.value};background-color:${highlightColors[attrs.value]};"`,
      ];
    case M.color:
      return ['span', attribute('style', `color:${attrs.value};`)];
    case M.family:
      return ['span', attribute('style', `font-family:${fontFamilies[attrs.value]};`)];
    case M.size:
      return ['span', ` style="font-size:${attrs.value}px;"`];
    case M.span:
      return [attrs.tag, attribute('style', attrs.style) + attrs.rest];
    default:
      return [{ bold: 'b', italic: 'i', underline: 'u', strike: 's' }[type.name] ?? type.name, ''];
  }
}

const columnCount = (columns: string) =>
  columns.split('<col').length - 1 - (columns.split('<colgroup').length - 1);

function widthOf(table: PMNode): number {
  let width = 0;
  table.firstChild?.forEach((cell) => {
    width += cell.attrs.colspan;
  });
  return width;
}
