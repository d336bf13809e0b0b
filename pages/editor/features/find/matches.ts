import type { Node as PMNode } from 'prosemirror-model';
import { type EditorState, Plugin, PluginKey, type Transaction } from 'prosemirror-state';
import { Decoration, DecorationSet } from 'prosemirror-view';
import { schema } from '../../core/schema';

interface Match {
  from: number;
  to: number;
}

interface FindState {
  words: readonly string[];
  matchCase: boolean;
  /** True for the words of the search that led to the note, which are only marked. */
  accent: boolean;
  matches: readonly Match[];
  index: number;
  decorations: DecorationSet;
  /** Places within a line, so that a keystroke searches only the line that changed. */
  cache: WeakMap<PMNode, readonly Match[]>;
}

type Change = { words: readonly string[]; matchCase: boolean; accent?: boolean } | { index: number };

export const findKey = new PluginKey<FindState>('find');

const idle: FindState = {
  words: [],
  matchCase: false,
  accent: false,
  matches: [],
  index: 0,
  decorations: DecorationSet.empty,
  cache: new WeakMap(),
};

/** More marks than anyone looks at would only slow the page down; all matches count and can be reached. */
const maxMarks = 1000;

function search(line: PMNode, { words, matchCase }: FindState): Match[] {
  const found: Match[] = [];
  const text = line.textBetween(0, line.content.size, '\ufffc', '\ufffc');
  const lower = text.toLowerCase();
  const folded = !matchCase && lower.length === text.length;
  for (const word of words) {
    const wanted = folded ? word.toLowerCase() : word;
    const within = folded ? lower : text;
    for (let at = within.indexOf(wanted); at !== -1; at = within.indexOf(wanted, at + wanted.length))
      found.push({ from: at, to: at + wanted.length });
  }
  return words.length > 1 ? found.sort((a, b) => a.from - b.from) : found;
}

function withMatches(state: FindState, doc: PMNode): FindState {
  const matches: Match[] = [];
  if (state.words.length)
    doc.descendants((node, pos) => {
      if (!node.isTextblock) return true;
      let found = state.cache.get(node);
      if (!found) state.cache.set(node, (found = search(node, state)));
      for (const { from, to } of found) matches.push({ from: pos + 1 + from, to: pos + 1 + to });
      return false;
    });
  return withMarks({ ...state, matches, index: Math.min(state.index, Math.max(matches.length - 1, 0)) }, doc);
}

function withMarks(state: FindState, doc: PMNode): FindState {
  const { matches, index, accent } = state;
  const first = Math.max(0, Math.min(index - maxMarks / 2, matches.length - maxMarks));
  const decorations = matches
    .slice(first, first + maxMarks)
    .map(({ from, to }, i) =>
      Decoration.inline(from, to, { class: !accent && first + i === index ? 'found current' : 'found' }),
    );
  return { ...state, decorations: DecorationSet.create(doc, decorations) };
}

export const findPlugin = new Plugin<FindState>({
  key: findKey,
  state: {
    init: () => idle,
    apply(tr, state) {
      const change = tr.getMeta(findKey) as Change | undefined;
      if (!change) return tr.docChanged && state.words.length ? withMatches(state, tr.doc) : state;
      if ('index' in change) return withMarks({ ...state, index: change.index }, tr.doc);
      const words = change.words.filter(Boolean);
      // The first match from the caret on is the current one.
      const next = withMatches(
        { ...idle, words, matchCase: change.matchCase, accent: change.accent === true, cache: new WeakMap() },
        tr.doc,
      );
      const at = next.matches.findIndex((match) => match.from >= tr.selection.from);
      return at > 0 ? withMarks({ ...next, index: at }, tr.doc) : next;
    },
  },
  props: {
    decorations: (state) => findKey.getState(state)!.decorations,
  },
});

export const setFind = (tr: Transaction, change: Change): Transaction =>
  tr.setMeta(findKey, change).setMeta('addToHistory', false);

export function replaceMatches(state: EditorState, replacement: string, all: boolean): Transaction {
  const { matches, index } = findKey.getState(state)!;
  const { tr } = state;
  const wanted = all ? matches : matches.slice(index, index + 1);
  for (const { from, to } of [...wanted].reverse()) {
    // Those of its first letter: a link ends with its text, so the marks around the match don't hold it.
    const marks = state.doc.nodeAt(from)?.marks ?? [];
    if (replacement) tr.replaceWith(from, to, schema.text(replacement, marks));
    else tr.delete(from, to);
  }
  return tr;
}
