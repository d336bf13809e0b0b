import type { Mark, Node as PMNode } from 'prosemirror-model';
import { Plugin, PluginKey, TextSelection, type Transaction } from 'prosemirror-state';
import { RemoveMarkStep } from 'prosemirror-transform';
import type { EditorView } from 'prosemirror-view';
import { insidesOf } from '../../core/dom';
import { M } from '../../schema';

/** The range that a change has replaced, and the end of the new text. */
function exchanged({ steps, mapping }: Transaction): { from: number; to: number; end: number } | undefined {
  const [step] = steps;
  if (steps.length !== 1) return undefined;
  if (step instanceof RemoveMarkStep) return { from: step.from, to: step.to, end: step.to };
  let range: ReturnType<typeof exchanged>;
  mapping.maps[0]!.forEach((from, to, _, end) => {
    range = { from, to, end };
  });
  return range;
}

/** The link that covers this whole range of a line. */
function linkOver(doc: PMNode, from: number, to: number) {
  const link = M.link.isInSet(doc.nodeAt(from)?.marks ?? []);
  let isWhole = from < to && link !== undefined && doc.resolve(from).sameParent(doc.resolve(to));
  doc.nodesBetween(from, to, (node) => {
    isWhole &&= !node.isText || link!.isInSet(node.marks);
  });
  return isWhole ? link : undefined;
}

/** A word that the keyboard is writing in place of a link's text. */
interface Word {
  link: Mark;
  from: number;
  to: number;
  composition: number;
}
const key = new PluginKey<Word | null>('keepLinks');

/**
 * Browsers write the first letter into the link, and the next ones behind it. If the editor redrew that in between, the word
 * would begin twice. So the link is removed until the word ends.
 */
function beginWord(view: EditorView): false {
  const { doc, selection, tr } = view.state;
  const { from, to } = selection;
  const link = selection instanceof TextSelection && !view.composing && linkOver(doc, from, to);
  if (!link) return false;
  const composition = insidesOf(view).input.compositionID;
  // Undo takes both back together.
  tr.removeMark(from, to, link).setMeta('composition', composition);
  view.dispatch(tr.setMeta(key, { link, from, to, composition } satisfies Word));
  return false;
}
function endWord(view: EditorView): void {
  const word = key.getState(view.state);
  if (!word || view.composing) return;
  const { link, from, to, composition } = word;
  const { doc, tr } = view.state;
  const end = from + doc.textBetween(from, to).trimEnd().length;
  view.dispatch(tr.addMark(from, end, link).setMeta('composition', composition).setMeta(key, null));
}

/** When a keyboard corrects a word, it writes it anew, and browsers drop the link. This puts it back. */
export const keepLinks = new Plugin<Word | null>({
  key,
  state: {
    init: () => null,
    apply(tr, word) {
      const begun: Word | null | undefined = tr.getMeta(key);
      if (begun !== undefined) return begun;
      return word && { ...word, from: tr.mapping.map(word.from, -1), to: tr.mapping.map(word.to) };
    },
  },
  view(view) {
    // By then, the editor has read the word from the page.
    const end = () => endWord(view);
    document.addEventListener('compositionend', end);
    return { destroy: () => document.removeEventListener('compositionend', end) };
  },
  props: {
    handleDOMEvents: { compositionstart: beginWord },
    // Some keyboards select the old word and replace it at once, others write letter by letter.
    handleTextInput(view, from, to, text, write) {
      const { doc, storedMarks, tr } = view.state;
      const goingOn = view.composing ? undefined : M.link.isInSet(storedMarks ?? []);
      const link = from < to ? linkOver(doc, from, to) : goingOn;
      if (!link) return false;
      const words = text.trimEnd();
      if (from === to && !words) {
        view.dispatch(tr.setStoredMarks(null));
        return false;
      }
      const written = write().addMark(from, from + words.length, link);
      const isOpen = words === text && !view.composing;
      view.dispatch(isOpen ? written.addStoredMark(link) : written.removeStoredMark(M.link));
      return true;
    },
  },
  appendTransaction(transactions, { doc: old }, { doc, tr }) {
    for (const one of transactions) {
      const isWritten = one.getMeta('composition') !== undefined && one.getMeta(key) === undefined;
      const change = isWritten ? exchanged(one) : undefined;
      const link = change && linkOver(old, change.from, change.to);
      if (!link) continue;
      const { from, end } = change;
      const { length } = doc.textBetween(from, end).trimEnd();
      if (length && !doc.rangeHasMark(from, from + length, M.link)) tr.addMark(from, from + length, link);
    }
    return tr.docChanged ? tr : null;
  },
});
