/*
 * Turns the editor's node tree into markup. `blocks` goes through the children of a node, `child`
 * decides whether one is a caption or may stand bare, and `block` writes it, coming back to
 * `blocks` for nested ones; `inline` writes the text and marks of a line. For a node that
 * `isWrapper` accepts, `tags` around the joined `child` texts gives the same as `block`, so a
 * single child can be written anew. Whether a line stands bare depends on the one before it, so a
 * change there can alter this one's markup too. The writer keeps no state between calls.
 */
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
  /**
   * Changes only check boxes and attachments.
   */
  private readonly html: boolean;

  constructor(findMedia: FindMedia, html = false) {
    this.findMedia = findMedia;
    this.html = html;
  }

  blocks(parent: PMNode): string {
    let out = '';
    let group = '';
    parent.forEach((node, _, index) => {
      // Rows in a row with the same group share one element: `thead`, `tbody`, `tbody` gives one
      // `<thead>` and one `<tbody>` with two rows.
      if (parent.type === N.table && (index === 0 || node.attrs.group !== group)) {
        if (index) out += `</${group}>`;
        group = node.attrs.group;
        out += `<${group}>`;
      }
      out += this.child(parent, index);
    });
    // The group stays empty for parents other than tables and for a table without rows, so nothing
    // is closed then.
    return group ? `${out}</${group}>` : out;
  }

  /** One of the blocks in another one. */
  child(parent: PMNode, index: number): string {
    const node = parent.child(index);
    if (index === 0 && isCaptioned(parent)) return this.caption(node);
    return this.block(node, mayBeBare(parent, index));
  }

  /** Whether the text of a block is its tags around the texts of its children, so that each can be written alone. */
  isWrapper(node: PMNode): boolean {
    // With two groups there are tags between the rows, which one opening and one closing text
    // can't hold. A table without rows is refused too, so `tags` can count on a first row.
    if (node.type === N.table) return new Set(node.content.content.map((row) => row.attrs.group)).size === 1;
    if (node.type === N.section) return !isCaptioned(node);
    return [N.list, N.item, N.table_row, N.table_cell, N.table_header].includes(node.type as typeof N.list);
  }

  /** What stands before and behind the children of a block. */
  tags(node: PMNode): [open: string, close: string] {
    const { attrs } = node;
    switch (node.type) {
      case N.section:
        // A section with the tag `table` that lacks its caption or its table is written as a
        // `div`.
        return tags(attrs.tag === 'table' ? 'div' : attrs.tag, attrs.style, attrs.rest);
      case N.list:
        return tags(attrs.kind, attrs.style, attrs.rest);
      case N.item: {
        const [open, close] = tags('li', attrs.style, attrs.rest);
        // Null means an item without a box, while false is a box that isn't checked.
        return [open + (attrs.checked === null ? '' : this.todo(attrs.checked, attrs.box)), close];
      }
      case N.table: {
        const [open, close] = tableTags(node);
        const { group } = node.firstChild!.attrs;
        return [`${open}<${group}>`, `</${group}>${close}`];
      }
      case N.table_row:
        return tags('tr', attrs.style, attrs.rest);
      case N.table_cell:
      case N.table_header: {
        // Values held as attributes come before the remaining style. In CSS the later declaration
        // wins if both name the same property.
        const style =
          (attrs.background ? `background-color:${attrs.background};` : '') +
          (attrs.valign ? `vertical-align:${attrs.valign};` : '');
        const spans =
          (attrs.colspan > 1 ? ` colspan="${attrs.colspan}"` : '') +
          (attrs.rowspan > 1 ? ` rowspan="${attrs.rowspan}"` : '');
        return tags(node.type === N.table_cell ? 'td' : 'th', style + attrs.style, spans + attrs.rest);
      }
      default:
        // Ask `isWrapper` before calling this, since paragraphs, code, rules and locked blocks end
        // here.
        throw new Error(`No tags for ${node.type.name}`);
    }
  }

  /** `bare`: text may stand without an element, if it did so before. */
  block(node: PMNode, bare = false): string {
    const { attrs } = node;
    switch (node.type) {
      case N.paragraph: {
        // An empty line needs the break, or it would have no height and no content to read back.
        const content = this.inline(node) || '<br/>';
        if (bare && isBare(node)) return content;
        // An indent of 2 becomes `margin-left:80px;`.
        const style =
          (attrs.align ? `text-align:${attrs.align};` : '') +
          (attrs.indent ? `margin-left:${attrs.indent * 40}px;` : '');
        // A caption outside its table becomes a `div`, as does a paragraph without a tag.
        const [open, close] = tags(
          attrs.tag === 'caption' ? 'div' : attrs.tag || 'div',
          style + attrs.style,
          attrs.rest,
        );
        return open + content + close;
      }
      case N.code:
        return this.code(node);
      case N.rule:
        return `<hr${attribute('style', attrs.style)}${attrs.rest}/>`;
      case N.locked:
        // Goes out exactly as it was kept, without escaping.
        return attrs.source;
      case N.table: {
        const [open, close] = tableTags(node);
        return open + this.blocks(node) + close;
      }
      default: {
        if (isCaptioned(node)) {
          const [open, close] = tableTags(node.lastChild!);
          const caption = this.caption(node.firstChild!);
          return open.replace('>', `>${caption}`) + this.blocks(node.lastChild!) + close;
        }
        const [open, close] = this.tags(node);
        return open + this.blocks(node) + close;
      }
    }
  }

  private caption(line: PMNode): string {
    return wrap('caption', line.attrs.style, line.attrs.rest, this.inline(line) || '<br/>');
  }

  private todo(checked: boolean, rest = ''): string {
    // HTML has its own element for this. The further attributes in `rest` are left out there.
    if (this.html) return `<input type="checkbox"${checked ? ' checked=""' : ''}>`;
    return `<qd-todo checked="${checked}"${rest}/>`;
  }

  private code(node: PMNode): string {
    const { form, style, rest } = node.attrs;
    if (form === 'pre') return wrap('pre', style, rest, escapeText(node.textContent));
    // Outside `pre`, line ends and runs of blanks would collapse. So `a`, an empty line and `b`
    // become three `div` elements, the middle one with a break.
    const lines = node.textContent
      .split('\n')
      .map((line) => `<div>${escapeText(visibleSpaces(line)) || '<br/>'}</div>`);
    // A style of its own replaces the marker and the looks together.
    return wrap('div', style || `--qd-codeblock:true;${codeLooks}`, rest, lines.join(''));
  }

  /** Neighbours share the elements of the marks that they have in common. */
  inline(parent: PMNode): string {
    let out = '';
    let open: readonly Mark[] = [];
    // Closes from the innermost mark down to the first difference, then opens what is new. From
    // bold and italic to bold and strike it writes `</i><s>`. Only marks equal from the outermost
    // on are shared, so their order matters.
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
        // A blank would also be swallowed behind a break or a check box, so text there counts as
        // the start of a line.
        const before =
          index === 0 || [N.hard_break, N.todo].includes(parent.child(index - 1).type as typeof N.todo);
        const after = index === parent.childCount - 1 || parent.child(index + 1).type === N.hard_break;
        markup = escapeText(visibleSpaces(node.text!, before, after));
      } else if (node.type === N.hard_break) {
        // A break at the end of a line only keeps the line open, so one that is to show needs a second.
        markup = index === parent.childCount - 1 ? '<br/><br/>' : '<br/>';
      } else if (node.type === N.todo) markup = this.todo(attrs.checked, attrs.rest);
      else if (node.type === N.media) {
        const media = this.findMedia(node);
        // Leaves before `turnTo`, so a running upload writes nothing and the marks around it stay
        // open.
        if (!media) return;
        const type = escapeAttribute(media.type);
        markup = `<qd-media hash="${escapeAttribute(media.hash)}" type="${type}"${attribute('style', attrs.style)}${attrs.rest}`;
        // An HTML parser ignores the slash in the tag of an unknown element and would put all that
        // follows inside it.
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
      // Must come before the markup is added, since it closes and opens the elements around it.
      turnTo(node.marks);
      out += markup;
    });
    // Closes the marks still open at the end of the line.
    turnTo([]);
    return out;
  }
}

/**
 * Two pieces of bare text side by side would run together, and an empty one behind a check box would vanish.
 */
export function mayBeBare(parent: PMNode, index: number): boolean {
  // Concerns an empty first line behind a box when more blocks follow. `!= null` also leaves out
  // parents that have no such attribute.
  const vanishes =
    index === 0 && parent.childCount > 1 && parent.attrs.checked != null && !parent.firstChild!.content.size;
  // Asks whether the line before could be bare, not whether it was written so. Three plain lines
  // `a`, `b`, `c` give `a<div>b</div><div>c</div>`.
  return !vanishes && (index === 0 || !isBare(parent.child(index - 1)));
}

/** A table with its title is a section, since the rows of a table are all alike. */
const isCaptioned = (node: PMNode): boolean =>
  node.type === N.section &&
  node.attrs.tag === 'table' &&
  node.childCount === 2 &&
  node.firstChild!.attrs.tag === 'caption' &&
  node.lastChild!.type === N.table;

/** Comments alone would be no line at all without an element around them. */
export const isBare = (node: PMNode): boolean =>
  node.type === N.paragraph &&
  !node.attrs.tag &&
  !node.attrs.align &&
  !node.attrs.indent &&
  !node.attrs.style &&
  !node.firstChild?.attrs.source?.startsWith('<!--');

const attribute = (name: string, value: string) => (value ? ` ${name}="${escapeAttribute(value)}"` : '');

const tags = (tag: string, style: string, rest: string): [open: string, close: string] => [
  `<${tag}${attribute('style', style)}${rest}>`,
  `</${tag}>`,
];

/**
 * Joining the pair of tags puts the content between them.
 */
const wrap = (tag: string, style: string, rest: string, content: string) =>
  tags(tag, style, rest).join(content);

function tableTags(table: PMNode): [open: string, close: string] {
  const { columns, style, rest } = table.attrs;
  const [open, close] = tags('table', style, rest);
  // Column definitions are dropped once their number no longer fits the first row, for instance
  // after a column was added.
  return [open + (columnCount(columns) === widthOf(table) ? columns : ''), close];
}

/** Spaces that markup would swallow become ones that it shows. */
function visibleSpaces(text: string, atStart = true, atEnd = true): string {
  // Tabs go first, so that their four blanks count as a run. In a run only the last blank stays a
  // plain one, where a line can still wrap; at the end of the text it is replaced as well.
  let shown = text
    .replaceAll('\t', '    ')
    .replace(/ {2,}/g, (spaces) => `${'\xa0'.repeat(spaces.length - 1)} `);
  if (atStart) shown = shown.replace(/^ /, '\xa0');
  if (atEnd) shown = shown.replace(/ $/, '\xa0');
  return shown;
}

/**
 * The closing tag uses the first part alone. The second starts with a blank or is empty, since
 * both are joined without one.
 */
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
      // A mark without an entry here uses its own name as the tag.
      return [{ bold: 'b', italic: 'i', underline: 'u', strike: 's' }[type.name] ?? type.name, ''];
  }
}

/**
 * `<colgroup` also contains `<col`, so it is subtracted: a group with two columns gives 3 - 1 = 2.
 */
const columnCount = (columns: string) =>
  columns.split('<col').length - 1 - (columns.split('<colgroup').length - 1);

/**
 * Sums the spans of the first row, which no cell from above can reach into. Without rows the width
 * is 0.
 */
function widthOf(table: PMNode): number {
  let width = 0;
  table.firstChild?.forEach((cell) => {
    width += cell.attrs.colspan;
  });
  return width;
}
