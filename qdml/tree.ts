import { Scanner } from './scanner';

export interface QdmlElement {
  kind: 'element';
  /** Lower case. */
  name: string;
  /** The attributes as written; see `parseAttributes`. */
  attributes: string;
  children: QdmlNode[];
  start: number;
  end: number;
}

/** Everything that isn't an element, as written. The text of a `text` node still contains entities. */
export interface QdmlLeaf {
  kind: 'text' | 'comment' | 'cdata' | 'declaration';
  raw: string;
  start: number;
  end: number;
}

export type QdmlNode = QdmlElement | QdmlLeaf;

export interface QdmlDocument {
  source: string;
  /** What stands within the root element, or all of it when there is none. */
  children: QdmlNode[];
  /** The root's own attributes, "" mostly. */
  rootAttributes: string;
  /** Where the root's content starts and ends in the source. */
  contentStart: number;
  contentEnd: number;
  /** False when the source lacks a start or an end tag of the root. */
  hasRoot: boolean;
}

/** Elements without content. Some writers close them with a slash, some with an end tag, some not at all. */
export const emptyElements: ReadonlySet<string> = new Set(
  'area base br col embed hr img input link meta param source track wbr qd-media qd-todo'.split(' '),
);

const blockNames = new Set(
  (
    'address article aside blockquote center details dd div dl dt fieldset figcaption figure footer form h1 h2 h3 ' +
    'h4 h5 h6 header hr li main nav ol p pre section table tbody td tfoot th thead tr ul caption colgroup'
  ).split(' '),
);

export const isBlockName = (name: string): boolean => blockNames.has(name);

/** An element that a writer forgot to close ends where one of these begins. */
const impliedEnds: ReadonlyMap<string, ReadonlySet<string>> = new Map([
  ['li', new Set(['li'])],
  ['tr', new Set(['tr', 'tbody', 'tfoot'])],
  ['td', new Set(['td', 'th', 'tr', 'tbody', 'tfoot'])],
  ['th', new Set(['td', 'th', 'tr', 'tbody', 'tfoot'])],
  ['p', blockNames],
]);

/**
 * The deepest nesting that is kept, about the same as in browsers. Code that reads the tree is recursive, and a stranger may
 * have written the text.
 */
const DEEPEST = 500;

const isBlank = (node: QdmlNode) => node.kind === 'text' && !node.raw.trim();

/**
 * Reads any text. Broken markup is read as a browser would, and nothing is an error. Elements that are nested too deeply are
 * left out, but not what they contain.
 */
export function parseQdml(source: string): QdmlDocument {
  const top: QdmlElement = {
    kind: 'element',
    name: '',
    attributes: '',
    children: [],
    start: 0,
    end: source.length,
  };
  const stack: QdmlElement[] = [top];
  let current = top;
  let root: QdmlElement | undefined;
  let contentStart = 0;
  let contentEnd = source.length;
  let closed = false;
  const scanner = new Scanner(source);

  /** How many elements of each name are open, and how many of those were too deep to have a place in `stack`. */
  const open = new Map<string, number>();
  const tooDeep = new Map<string, number>();
  const count = (counts: Map<string, number>, name: string, step: 1 | -1) =>
    counts.set(name, (counts.get(name) ?? 0) + step);

  const popTo = (depth: number, end: number) => {
    if (stack.length > depth) tooDeep.clear();
    while (stack.length > depth) {
      const element = stack.pop()!;
      element.end = end;
      count(open, element.name, -1);
    }
    current = stack[stack.length - 1]!;
  };

  while (scanner.next()) {
    const { kind, name, start, end } = scanner;
    if (kind === 'open') {
      while (impliedEnds.get(current.name)?.has(name)) popTo(stack.length - 1, start);
      const isEmpty = scanner.selfClosing || emptyElements.has(name);
      if (!isEmpty && stack.length > DEEPEST) {
        count(tooDeep, name, 1);
        continue;
      }
      const element: QdmlElement = {
        kind: 'element',
        name,
        attributes: scanner.attributes.trimEnd(),
        children: [],
        start,
        end,
      };
      if (name === 'qd-note' && !root) {
        root = element;
        contentStart = end;
        if (scanner.selfClosing) contentEnd = end;
      }
      current.children.push(element);
      if (isEmpty) continue;
      stack.push(element);
      count(open, name, 1);
      current = element;
    } else if (kind === 'close') {
      const last = current.children[current.children.length - 1];
      if (emptyElements.has(name)) {
        if (last?.kind === 'element' && last.name === name && last.end === start) last.end = end;
        continue;
      }
      if (tooDeep.get(name)) {
        count(tooDeep, name, -1);
        continue;
      }
      if (!open.get(name)) continue;
      let depth = stack.length - 1;
      while (stack[depth]!.name !== name) depth--;
      popTo(depth + 1, start);
      popTo(depth, end);
      if (name === 'qd-note' && current === top) {
        closed = true;
        contentEnd = start;
        break;
      }
    } else current.children.push({ kind, raw: source.slice(start, end), start, end });
  }
  popTo(1, source.length);
  if (!root) {
    // Without a root, what declares the document still stands before its content.
    const first = top.children.find((node) => node.kind !== 'declaration' && !isBlank(node));
    const before = top.children.filter(
      (node) => node.kind === 'declaration' && (!first || node.end <= first.start),
    );
    contentStart = before[before.length - 1]?.end ?? 0;
  }
  return {
    source,
    children: root ? root.children : top.children.filter((node) => node.start >= contentStart),
    rootAttributes: root?.attributes ?? '',
    contentStart,
    contentEnd,
    hasRoot: closed,
  };
}

/** The source text of one node, exactly as it was written. */
export const sourceOf = (document: { source: string }, node: QdmlNode): string =>
  document.source.slice(node.start, node.end);

/** Writes a tree, also one that never had a source. Empty elements close themselves, all others get an end tag. */
export function serializeQdml(nodes: readonly QdmlNode[]): string {
  let out = '';
  for (const node of nodes) {
    if (node.kind !== 'element') out += node.raw;
    else if (emptyElements.has(node.name)) out += `<${node.name}${node.attributes}/>`;
    else out += `<${node.name}${node.attributes}>${serializeQdml(node.children)}</${node.name}>`;
  }
  return out;
}
