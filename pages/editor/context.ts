/*
 * Derives from an editor state what is selected and which commands can be used there, without
 * changing the state. The context is filled first, from the selected node or the surroundings of
 * the selection's start, and the enabled flags are then read partly from that context, so this
 * order has to stay. For text, each selected piece and line is fed into collectors that end up
 * with one value or a marker for differing ones.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { type EditorState, NodeSelection } from 'prosemirror-state';
import { CellSelection, cellAround, mergeCells, splitCell } from 'prosemirror-tables';
import { parseStyle } from '../../qdml';
import { isClip, linkAt, listDepth, listKind, naturalSize } from './commands';
import type {
  CommonEditorResource,
  ContextRecord,
  EditorContext,
  EnabledCommand,
  ParagraphContext,
} from './protocol';
import { M, N } from './schema';

/** Nothing, the one value of the whole selection, or `mixed`. */
class Common {
  value: unknown;
  /**
   * Tells "nothing added yet" from "undefined was added". Plain text followed by red text adds
   * undefined, then red, and must give `mixed`; without this flag it would give red.
   */
  private seen = false;
  private readonly mixed: unknown;

  constructor(mixed: unknown = 'mixed') {
    this.mixed = mixed;
  }

  /**
   * Once two values differ, the marker stays, whatever is added later.
   */
  add(value: unknown) {
    if (!this.seen) this.value = value;
    else if (this.value !== value) this.value = this.mixed;
    this.seen = true;
  }
}

function paragraphContext(state: EditorState): ParagraphContext {
  const { selection, doc } = state;
  const marks = {
    bold: M.bold,
    italic: M.italic,
    underline: M.underline,
    strikethrough: M.strike,
    superscript: M.sup,
    subscript: M.sub,
  };
  // Each format starts as on, and the first piece of text without it turns it off. So bold is on
  // only if all of the selected text is bold.
  const on = Object.fromEntries(Object.keys(marks).map((name) => [name, true])) as ParagraphContext['state'];
  const values = {
    highlight: new Common(),
    forecolor: new Common(),
    fontfamily: new Common(),
    fontsize: new Common(undefined),
    heading: new Common(''),
    insertunorderedlist: new Common(),
    justifycenter: new Common(),
  };
  // Without any text, as when only a picture is selected, nothing would turn the formats off. They
  // are cleared at the end in that case.
  let some = false;
  const text = (set: PMNode['marks'], parent: PMNode) => {
    some = true;
    for (const [name, type] of Object.entries(marks))
      if (!type.isInSet(set)) on[name as keyof typeof on] = false;
    values.highlight.add(M.highlight.isInSet(set)?.attrs.value);
    values.forecolor.add(M.color.isInSet(set)?.attrs.value);
    values.fontfamily.add(M.family.isInSet(set)?.attrs.value ?? 'sans-serif');
    values.fontsize.add(M.size.isInSet(set)?.attrs.value ?? naturalSize(parent));
  };
  const line = (node: PMNode, pos: number) => {
    const { tag, align } = node.attrs;
    // Any tag but h and one digit counts as a paragraph. An h2 and a plain line together give the
    // empty string.
    values.heading.add(/^h\d$/.test(tag) ? tag : 'p');
    values.justifycenter.add(align || 'left');
    const $pos = doc.resolve(pos);
    const depth = listDepth($pos);
    values.insertunorderedlist.add(depth ? listKind($pos.node(depth)) : 'none');
  };
  // A caret covers no text, so the formats chosen for the next letters count, or else those at its
  // place.
  if (selection.empty) {
    text(state.storedMarks ?? selection.$from.marks(), selection.$from.parent);
    if (selection.$from.parent.type === N.paragraph) line(selection.$from.parent, selection.$from.before());
  } else
    for (const { $from, $to } of selection.ranges)
      doc.nodesBetween($from.pos, $to.pos, (node, pos, parent) => {
        if (node.isText) text(node.marks, parent!);
        else if (node.type === N.paragraph) line(node, pos);
      });
  if (!some) for (const name of Object.keys(on)) on[name as keyof typeof on] = false;
  // Undefined values are left out, so a missing font size means either differing sizes or no text
  // at all.
  const value = Object.fromEntries(
    Object.entries(values).flatMap(([name, common]) =>
      common.value === undefined ? [] : [[name, common.value]],
    ),
  );
  return { state: on, value };
}

/**
 * Without `allowed.edit` every command is off, while the context is still filled in.
 */
export function contextOf(
  state: EditorState,
  resourceOf: (node: PMNode) => CommonEditorResource,
  allowed: { edit: boolean; annotate: boolean; ink: boolean; richlinks: boolean },
): ContextRecord {
  const { selection } = state;
  const { $from } = selection;
  const node = selection instanceof NodeSelection ? selection.node : undefined;
  const context: EditorContext = {};
  const inCode = $from.parent.type === N.code;
  // A selected block, such as a divider, gets neither a code block nor a paragraph context. A
  // selected inline node still gets the latter.
  if (inCode) context.codeblock = {};
  else if (!node?.isBlock) context.paragraph = paragraphContext(state);
  const cell = cellAround($from)?.nodeAfter;
  if (cell)
    context.table = {
      value: {
        ...(cell.attrs.background && { tablecellcolor: cell.attrs.background }),
        tableverticalalign: cell.attrs.valign || 'top',
      },
    };
  if (node?.type === N.media) {
    const resource = resourceOf(node);
    // A resource without a type counts as an attachment.
    const mime = resource.mime ?? '';
    const type = mime.startsWith('image/') ? 'image' : mime === 'application/pdf' ? 'pdf' : 'attachment';
    context.resource = { ...resource, type };
  }
  if (node?.type === N.richlink) context.richlink = { href: node.attrs.href };
  if (node?.attrs.kind === 'contact') context.contact = {};
  const link = !node && linkAt($from);
  // The link must reach the end of the selection: one that ends at 8 isn't reported for a
  // selection up to 10.
  if (link && link.to >= selection.to) context.link = { text: link.text, href: link.href };
  // Goes outwards and stops at the first clip, so the innermost one counts.
  for (let depth = $from.depth; depth > 0; depth--)
    if (isClip($from.node(depth))) {
      const style = Object.fromEntries(parseStyle($from.node(depth).attrs.style));
      // Takes one single quote off each end. An absent or empty value becomes undefined.
      const marker = (name: string) => style[name]?.replace(/^'|'$/g, '') || undefined;
      context.foreigncontent = {
        url: marker('--qd-clipped-source-url'),
        title: marker('--qd-clipped-source-title'),
      };
      break;
    }

  const { edit } = allowed;
  const inText = edit && !inCode && !node?.isBlock;
  const inList = listDepth($from) > 0;
  const isInk = context.resource?.isInk === true;
  // Merging and splitting are called without a dispatch function, so they only tell whether they
  // would work. `ink` and `annotate` exclude each other, and `annotate` also needs a resource with
  // a hash.
  const enabled: Record<EnabledCommand, boolean> = {
    bold: inText,
    italic: inText,
    underline: inText,
    strikethrough: inText,
    superscript: inText,
    subscript: inText,
    forecolor: inText,
    highlight: inText,
    createlink: inText,
    convertlink: edit && allowed.richlinks && !!context.link,
    indent: inText,
    outdent: inText && (inList || $from.parent.attrs.indent > 0),
    insertorderedlist: inText,
    insertunorderedlist: inText,
    inserttodolist: inText,
    fontsizeincrease: inText,
    fontsizedecrease: inText,
    simplifyformat: inText,
    removeformat: inText,
    mergecells: edit && selection instanceof CellSelection && mergeCells(state),
    splitcells: edit && !!cell && splitCell(state),
    ink: edit && allowed.ink && isInk,
    annotate: edit && allowed.annotate && !!context.resource?.hash && !isInk,
  };
  return { context, enabled };
}
