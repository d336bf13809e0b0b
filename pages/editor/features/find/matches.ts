import type { Node as PMNode } from 'prosemirror-model';
import { type EditorState, Plugin, PluginKey, type Transaction } from 'prosemirror-state';
import { Decoration, DecorationSet } from 'prosemirror-view';
import { placesOfWords } from '../../../../core/words';
import { qdmlToPlainText } from '../../../../qdml';
import { M, N, schema } from '../../schema';
import { addressOf } from '../links/addresses';
import { linkAt } from '../links/commands';

interface Match {
  from: number;
  to: number;
  /** The match is within a card or the like. The whole card is marked, and never changed. */
  isLocked?: boolean;
}

interface FindState {
  words: readonly string[];
  matchCase: boolean;
  /**
   * Whether these are the words of the search that led to the note. They are only marked, and only where that search has
   * found them.
   */
  accent: boolean;
  matches: readonly Match[];
  index: number;
  decorations: DecorationSet;
  /** The matches of each line, so that after a keystroke only the changed line is searched. */
  cache: WeakMap<PMNode, readonly Match[]>;
}

type Change =
  { words: readonly string[]; matchCase: boolean; accent?: boolean; index?: number } | { index: number };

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

/** Marking more matches would only slow the page down. The others are still counted and can be reached. */
const maxMarks = 1000;

/** A letter whose accents are separate characters, or a Korean one in its parts, as file names on a Mac have them. */
const letters = /[\u1100-\u1112][\u1161-\u1175][\u11a8-\u11c2]?|\P{M}\p{M}+|İ/gu;

const accents = /[\u0300-\u036f]/g;
/** Printed characters, and how they are typed. */
const signs: Record<string, string> = { '\xa0': ' ', '‘': "'", '’': "'", '“': '"', '”': '"', '„': '"' };
const printedSigns = new RegExp(`[${Object.keys(signs).join('')}]`, 'g');

/** What has to be the same. */
interface Exactness {
  case: boolean;
  accents: boolean;
}

/** Replaces printed characters by typed ones, and makes different ways to write an accent equal. */
function folded(text: string, exact: Exactness): string {
  const plain = text.replace(printedSigns, (sign) => signs[sign]!).normalize('NFC');
  const bare = exact.accents ? plain : plain.normalize('NFD').replace(accents, '').normalize('NFC');
  return exact.case ? bare : bare.replaceAll('İ', 'i').toLowerCase();
}

/**
 * The text in the form that is compared. `places` has the offset of each character in the line, unless they are all the
 * same.
 */
function comparable(text: string, exact: Exactness): { within: string; places?: number[] } {
  const within = folded(text, exact);
  if (within.length === text.length && !/\p{M}/u.test(text)) return { within };
  const places: number[] = [];
  let all = '';
  let at = 0;
  const add = (part: string, isOne: boolean) => {
    const shown = folded(part, exact);
    for (let i = 0; i < shown.length; i++) places.push(at + (isOne ? 0 : i));
    all += shown;
    at += part.length;
  };
  for (const { 0: letter, index } of text.matchAll(letters)) {
    add(text.slice(at, index), false);
    add(letter, true);
  }
  add(text.slice(at), false);
  return { within: all, places: [...places, at] };
}

function search(text: string, { words, matchCase, accent }: FindState): Match[] {
  if (accent)
    return placesOfWords(text, words)
      .map(({ start, end }) => ({ from: start, to: end }))
      .sort((a, b) => a.from - b.from);
  const found: Match[] = [];
  for (const word of words) {
    // If somebody types an accent, it must match.
    const exact = { case: matchCase, accents: matchCase || word.normalize('NFD').search(accents) >= 0 };
    const { within, places } = comparable(text, exact);
    const placeOf = (at: number) => (places ? places[at]! : at);
    const wanted = folded(word, exact);
    for (let at = within.indexOf(wanted); at !== -1; at = within.indexOf(wanted, at + wanted.length))
      found.push({ from: placeOf(at), to: placeOf(at + wanted.length) });
  }
  return words.length > 1 ? found.sort((a, b) => a.from - b.from) : found;
}

function searchBlock(node: PMNode, state: FindState): Match[] {
  if (node.isTextblock) {
    const text = node.textBetween(0, node.content.size, '\ufffc', '\ufffc');
    return search(text, state).map(({ from, to }) => ({ from: from + 1, to: to + 1 }));
  }
  const isFound = search(qdmlToPlainText(node.attrs.source), state).length > 0;
  return isFound ? [{ from: 0, to: node.nodeSize, isLocked: true }] : [];
}

function withMatches(state: FindState, doc: PMNode): FindState {
  const matches: Match[] = [];
  if (state.words.length)
    doc.descendants((node, pos) => {
      if (!node.isTextblock && (node.type !== N.locked || node.attrs.kind === 'hidden')) return true;
      let found = state.cache.get(node);
      if (!found) state.cache.set(node, (found = searchBlock(node, state)));
      for (const match of found) matches.push({ ...match, from: pos + match.from, to: pos + match.to });
      return false;
    });
  return withMarks({ ...state, matches, index: Math.min(state.index, Math.max(matches.length - 1, 0)) }, doc);
}

function withMarks(state: FindState, doc: PMNode): FindState {
  const { matches, index, accent } = state;
  const first = Math.max(0, Math.min(index - maxMarks / 2, matches.length - maxMarks));
  const decorations = matches.slice(first, first + maxMarks).map(({ from, to, isLocked }, i) =>
    Decoration[isLocked ? 'node' : 'inline'](from, to, {
      class: !accent && first + i === index ? 'found current' : 'found',
    }),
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
      if (!('words' in change)) return withMarks({ ...state, index: change.index }, tr.doc);
      const words = change.words.filter(Boolean);
      const { matchCase, accent = false, index = 0 } = change;
      const next = withMatches({ ...idle, words, matchCase, accent, index, cache: new WeakMap() }, tr.doc);
      if (change.index !== undefined) return next;
      // The first match from the caret on is the current one.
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

/** Repeats the search after the text was replaced by a newer one. */
export function findAgain(before: EditorState, { tr }: EditorState): Transaction {
  const { words, matchCase, accent, index } = findKey.getState(before)!;
  return setFind(tr, { words, matchCase, accent, index });
}

export function replaceMatches(state: EditorState, replacement: string, all: boolean): Transaction {
  const { matches, index } = findKey.getState(state)!;
  const { tr } = state;
  const wanted = (all ? matches : matches.slice(index, index + 1)).filter(({ isLocked }) => !isLocked);
  const shown = new Map<number, { from: number; to: number }>();
  for (const { from } of wanted) {
    const link = linkAt(state.doc.resolve(from));
    if (link && addressOf(link.text) === link.href) shown.set(link.from, link);
  }
  for (const { from, to } of [...wanted].reverse()) {
    // Use the marks of the first letter. Links end with their text, so `marks()` wouldn't include them.
    const marks = state.doc.nodeAt(from)?.marks ?? [];
    if (replacement) tr.replaceWith(from, to, schema.text(replacement, marks));
    else tr.delete(from, to);
  }
  // If a link shows its address, it must lead to the new one.
  for (const link of shown.values()) {
    const [from, to] = [tr.mapping.map(link.from, -1), tr.mapping.map(link.to)];
    const href = addressOf(tr.doc.textBetween(from, to));
    if (href) tr.addMark(from, to, M.link.create({ href }));
  }
  return tr;
}
